import {
  BufferGeometry,
  type Camera,
  Group,
  Light,
  type Material,
  MathUtils,
  Mesh,
  type Object3D,
  Quaternion,
  Scene,
  Vector3,
  type WebGLRenderer,
  WebGLRenderTarget,
} from "three";
import type { Enemy } from "../../combat/enemies/enemy";
import { type FinisherStyle, finisherCutTime, finisherStyle } from "../../combat/hero/finishers";
import type { Point } from "../../core/geometry";
import { enemyKindTable, type WeaponKind } from "../../core/tables";
import { zeroDelay } from "../../drawing/loading/warming";
import { upTo } from "../../drawing/measures";
import { longestStep, safeStep } from "../../drawing/pools/time-step";
import type { CrowdFamily } from "../crowd/families";
import { axes, bodyHeight, bodyWidth, turnOwn } from "../crowd/placing";
import type { TemplatePart } from "./body-split";
import { ContactSpray } from "./contact-spray";
import { hasVertices } from "./slicer";
import {
  type FinisherTemplate,
  finisherMaterial,
  finisherStyles,
  finisherTemplate,
  shadowMaterial,
  warmupMeshes,
} from "./templates";
import { woundMaterial } from "./wound-material";

/** The moment at which a finisher's cut lands. */
export interface FinisherImpact extends Point {
  weapon: WeaponKind;
  size: number;
}

interface RunningFinisher extends FinisherImpact {
  id: number; // the victim's
  style: FinisherStyle;
  template: FinisherTemplate;
  age: number; // s
  cutAt: number; // s
  heading: number; // rad
  width: number; // times the size, like the height's variation
  variation: number;
  cut: boolean;
}

/** What a piece of a body is drawn with. */
interface Slot {
  root: Group;
  body: Mesh;
  wound: Mesh;
}

/** How pieces fly: trunks topple where they stand, the rest is flung away. */
interface Flight {
  reach: number; // m
  spread: number; // sideways, as a share of the reach
  lift: number; // m/s
  spin: number; // rad/s
}

// Times are seconds, lengths metres; bodies are scaled by their size.
const finisherConfig = { lasts: 5.2, fades: 0.65, slots: 5, heatLoss: 5 } as const;
const leanConfig = { from: 0.55, tilt: 0.085, push: 0.055, backFrom: 0.18, backTo: 0.6 } as const;
const shakeConfig = { rate: 73, reach: 0.009, roll: 0.5 } as const;
const flightConfig = { slowing: 3, gravity: 3.8, topple: 0.55 } as const;
const trunkRoll = 0.08; // rad
const limbRoll = 2.2; // rad/s
const trunkFlight: Flight = { reach: 0.42, spread: 0.12, lift: 0.2, spin: 0 };
const limbFlight: Flight = { reach: 0.48, spread: 0.65, lift: 0.55, spin: 4 };
const shatteredFlight: Flight = { reach: 0.95, spread: 0.65, lift: 2.4, spin: 7 };

const facing = new Quaternion();
const scale = new Vector3();

function createSlot(flesh: Material): Slot {
  const root = new Group();
  root.name = "alley-cut-piece";
  root.visible = false;
  const body = new Mesh(new BufferGeometry(), flesh);
  const wound = new Mesh(new BufferGeometry(), flesh);
  body.castShadow = body.receiveShadow = wound.receiveShadow = true;
  root.add(body, wound);
  return { root, body, wound };
}

function flightOf({ role }: TemplatePart, style: FinisherStyle): Flight {
  if (role === "body" || role === "lower" || role === "upper") return trunkFlight;
  return style === "mace" ? shatteredFlight : limbFlight;
}

/** Leans a piece into the blow that is coming; a saw shakes it. */
function brace(piece: Object3D, { weapon, heading, age, size }: RunningFinisher, lean: number): void {
  const push = leanConfig.push * lean * size;
  piece.position.x += Math.sin(heading) * push;
  piece.position.z += Math.cos(heading) * push;
  if (weapon !== "chainsaw") return;
  const shake = Math.sin(shakeConfig.rate * age) * shakeConfig.reach * size * lean;
  piece.position.x += shake;
  piece.rotateZ(shakeConfig.roll * shake);
}

/** Moves a piece on from where it was cut off, along the heading and to its side, falling. */
function fly(piece: Object3D, part: TemplatePart, finisher: RunningFinisher, since: number, side: number): void {
  const { style, heading, size } = finisher;
  const flight = flightOf(part, style);
  const ahead = (1 - Math.exp(-flightConfig.slowing * since)) * flight.reach * size;
  const aside = side * ahead * flight.spread;
  const [sin, cos] = [Math.sin(heading), Math.cos(heading)];
  piece.position.x += sin * ahead + cos * aside;
  piece.position.z += cos * ahead - sin * aside;
  piece.position.y += flight.lift * since - flightConfig.gravity * since * since;
  const isTrunk = flight === trunkFlight;
  piece.rotateX(isTrunk ? (Math.PI / 2) * Math.min(1, since / flightConfig.topple) : flight.spin * since);
  piece.rotateZ(side * (isTrunk ? trunkRoll : limbRoll * since));
}

/** Shows one killed enemy's body parting. The bodies are cut beforehand. */
export class AlleyFinishers {
  readonly root = new Group();
  /** Everything that a finisher draws with, for the shaders' warm-up. */
  readonly warmup = new Group();
  readonly shadowWarmup = new Group();
  readonly templates = new Map<`${CrowdFamily}:${FinisherStyle}`, FinisherTemplate>();
  readonly contact = new ContactSpray();
  readonly woundMaterial = woundMaterial();
  readonly slots = upTo(finisherConfig.slots).map(() => createSlot(this.woundMaterial.material));
  /** How much higher than at the victim's feet it is at a place; a building has stairs. */
  groundAt: (x: number, z: number) => number = () => 0;
  active: RunningFinisher | undefined;
  impact: FinisherImpact | undefined;

  constructor() {
    this.root.name = "alley-dismemberment";
    this.warmup.name = "alley-finisher-preparation";
    this.root.add(...this.slots.map(({ root }) => root), this.contact.root);
  }

  /** Cuts a family's body for every style of weapon, once. Each cut takes long, so the page gets a turn before it. */
  async register(family: CrowdFamily, geometry: BufferGeometry, source: Material): Promise<void> {
    if (this.templates.has(`${family}:sword`)) return;
    const material = finisherMaterial(source);
    const shadow = shadowMaterial(material);
    for (const style of finisherStyles) {
      await zeroDelay();
      const template = finisherTemplate(geometry, material, style);
      this.templates.set(`${family}:${style}`, template);
      this.warmup.add(...warmupMeshes(template, this.woundMaterial.material));
      this.shadowWarmup.add(...template.parts.map(({ surface }) => new Mesh(surface, shadow)));
    }
  }

  /** The number of lights is part of a program, so it is compiled under copies of the scene's. */
  async prepareShadows(renderer: WebGLRenderer, camera: Camera, scene: Scene): Promise<void> {
    if (!renderer.shadowMap.enabled || this.shadowWarmup.children.length === 0) return;
    const lit = new Scene();
    scene.traverseVisible((object) => {
      if (object instanceof Light) lit.add(object.clone(false));
    });
    const previous = renderer.getRenderTarget();
    const target = new WebGLRenderTarget(1, 1);
    try {
      renderer.setRenderTarget(target);
      await renderer.compileAsync(this.shadowWarmup, camera, lit);
    } finally {
      renderer.setRenderTarget(previous);
      target.dispose();
    }
  }

  /** Whether a finisher with any weapon could begin on the family now. */
  readyForCounter(family: CrowdFamily): boolean {
    return !this.active && finisherStyles.every((style) => this.templates.has(`${family}:${style}`));
  }

  /** Takes over a killed enemy's body; false changes nothing. */
  begin(
    family: CrowdFamily | "founder",
    enemy: Pick<Enemy, "id" | "kind" | "x" | "z" | "hp" | "seed" | "angle">,
    weapon: WeaponKind,
    heading = enemy.angle,
    cutAt = finisherCutTime(weapon),
  ): boolean {
    const { id, kind, x, z, hp, seed } = enemy;
    const style = finisherStyle(weapon);
    if (!style || this.active || hp > 0 || family === "founder" || kind === "founder" || kind === "boss") return false;
    const template = this.templates.get(`${family}:${style}`);
    if (!template) return false;
    this.clear();
    const { size } = enemyKindTable[kind];
    this.active = {
      id,
      weapon,
      style,
      template,
      x,
      z,
      heading,
      size,
      age: 0,
      cutAt,
      cut: false,
      width: bodyWidth(kind) / size,
      variation: bodyHeight(enemy) / size,
    };
    for (const [index, { surface, wound }] of template.parts.entries()) {
      const slot = this.slots[index];
      slot.root.visible = true;
      slot.body.geometry = surface;
      slot.body.material = template.material;
      slot.wound.geometry = wound;
      const variants = surface.getAttribute("crowdVariant");
      for (let vertex = 0; vertex < variants.count; vertex++) variants.setX(vertex, seed % 1);
      variants.needsUpdate = true;
    }
    this.pose(this.active);
    return true;
  }

  update(dt: number, reducedMotion = false): void {
    if (reducedMotion) this.clear();
    const { active } = this;
    const step = safeStep(dt, longestStep);
    if (!active || step === 0) return;
    active.age += step;
    if (!active.cut && active.age >= active.cutAt) {
      const { weapon, x, z, size } = active;
      active.cut = true;
      this.impact = { weapon, x, z, size };
    }
    if (active.age >= finisherConfig.lasts) this.clear();
    else this.pose(active);
  }

  private pose(finisher: RunningFinisher): void {
    const { template, weapon, x, z, heading, age, cutAt, cut, size, width, variation } = finisher;
    scale.set(width, variation, 1).multiplyScalar(size);
    const since = Math.max(0, age - cutAt);
    const lean =
      MathUtils.smoothstep(age, leanConfig.from * cutAt, cutAt) *
      (1 - MathUtils.smoothstep(since, leanConfig.backFrom, leanConfig.backTo));
    turnOwn(facing.setFromAxisAngle(axes.y, heading), axes.x, leanConfig.tilt * lean);
    this.woundMaterial.cutEnergy.value = weapon === "saber" ? 1 : 0;
    this.woundMaterial.cutHeat.value = cut ? Math.exp(-finisherConfig.heatLoss * since) : 0;
    this.contact.update(age - cutAt, x, scale.y * template.contactHeight, z, heading, weapon === "saber", size);
    const fade = Math.min(1, (finisherConfig.lasts - age) / finisherConfig.fades);
    for (const [index, part] of template.parts.entries()) {
      const { root, wound } = this.slots[index];
      root.position.copy(part.center).multiply(scale).applyQuaternion(facing);
      root.position.x += x;
      root.position.z += z;
      root.quaternion.copy(facing);
      root.scale.copy(scale).multiplyScalar(fade);
      wound.visible = cut && hasVertices(part.wound);
      if (!cut) {
        brace(root, finisher, lean);
        continue;
      }
      fly(root, part, finisher, since, index % 2 === 1 ? 1 : -1);
      const { position } = root;
      position.y = Math.max(position.y, this.groundAt(position.x, position.z) + part.floor * size);
    }
  }

  /** The cut, once. */
  takeImpact(): FinisherImpact | undefined {
    const { impact } = this;
    this.impact = undefined;
    return impact;
  }

  clear(): void {
    this.active = this.impact = undefined;
    this.contact.clear();
    this.woundMaterial.cutHeat.value = 0;
    for (const { root } of this.slots) root.visible = false;
  }

  diagnostics(): object {
    const { active, slots, templates } = this;
    return {
      victim: active?.id,
      weapon: active?.weapon,
      cut: active?.cut ?? false,
      age: active?.age ?? 0,
      parts: active?.template.parts.length ?? 0,
      capacity: slots.length,
      templates: templates.size,
    };
  }
}
