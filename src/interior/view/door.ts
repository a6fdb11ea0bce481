import "./door.css";
import { BoxGeometry, Group, Mesh, MeshBasicMaterial, Sprite, SpriteMaterial } from "three";
import { clampNumber, type Point, planarDistance } from "../../core/geometry";
import type { BreachDoorService } from "../../core/services/breach-door";
import { fillLabel, fillRect, paintTexture } from "../../drawing/surfaces/canvas";
import { renderIcons } from "../../interface/icons";
import { html } from "../../interface/markup";
import { findIn, setHiddenIfChanged, setLabelIfChanged, setMarkup } from "../../interface/writers";
import { buildingName } from "../entrance";
import { type BreachRecord, entryConfig } from "../record";

const mint = 0xa6e4cf;
const frame = { height: 2.8, jambs: [-1, 1], jamb: [0.09, 2.8, 0.12], lintel: [2.1, 0.09, 0.12] } as const; // m
const label = { height: 3.6, scale: [6, 1.2], order: 12 } as const; // m
const board = { width: 768, height: 154, middle: 384, widest: 730, ground: "#12352ef0", ink: "#aff0d6" } as const; // px

function paintBoard(name: string) {
  const { width, height, middle, widest, ground, ink } = board;
  return paintTexture(width, height, (brush) => {
    fillRect(brush, ground, 0, 0, width, height);
    fillLabel(brush, name.toUpperCase(), "bold 40px Arial", ink, middle, 62, widest);
    fillLabel(brush, "BUILDING OPERATION / ENTER", "bold 28px Arial", ink, middle, 115, widest);
  });
}

function createButton(press: () => void): HTMLButtonElement {
  const button = document.createElement("button");
  button.type = "button";
  button.className = "breach-entry";
  button.hidden = true;
  setMarkup(button, html`<i data-breach-door-icon="door-open" aria-hidden="true"></i><span>Enter building</span>`);
  renderIcons(button, "data-breach-door-icon");
  button.addEventListener("click", press);
  findIn(document, "#ui").append(button);
  return button;
}

/** The empty frame that marks the building's door in the street, with the button that goes in. */
export class BreachDoor implements BreachDoorService {
  readonly root = new Group();
  readonly label: Sprite;
  readonly button: HTMLButtonElement;
  labelText = "";

  constructor(press: () => void) {
    this.button = createButton(press);
    const material = new MeshBasicMaterial({ color: mint });
    const jambs = frame.jambs.map((x) => {
      const jamb = new Mesh(new BoxGeometry(...frame.jamb), material);
      jamb.position.set(x, frame.height / 2, 0);
      return jamb;
    });
    const lintel = new Mesh(new BoxGeometry(...frame.lintel), material);
    lintel.position.y = frame.height;

    // A picture from the start: a material that gets its first one later needs another shader.
    const map = paintBoard("");
    this.label = new Sprite(new SpriteMaterial({ map, depthTest: false, depthWrite: false, toneMapped: false }));
    this.label.position.y = label.height;
    this.label.scale.set(...label.scale, 1);
    this.label.renderOrder = label.order;

    this.root.name = "building-operation-doorway";
    this.root.visible = false;
    this.root.add(...jambs, lintel, this.label);
  }

  update(building: BreachRecord | undefined, visible: boolean, canEnter: boolean, hero: Point): void {
    this.root.visible = visible && building?.phase === "available";
    setHiddenIfChanged(this.button, !(this.root.visible && canEnter));
    if (!building) return;
    this.root.position.set(building.door.x, 0, building.door.z);
    // At the door the label would hide the hero, and the button says the same: it fades over the last metre before.
    this.label.material.opacity = clampNumber(planarDistance(hero, building.door) - entryConfig.reach, 0, 1);
    const name = buildingName(building);
    if (name !== this.labelText) this.rename(name);
  }

  private rename(name: string): void {
    this.labelText = name;
    const text = `Enter ${name}`;
    setLabelIfChanged(this.button, text);
    findIn(this.button, "span").textContent = text;
    this.label.material.map?.dispose();
    this.label.material.map = paintBoard(name);
  }
}
