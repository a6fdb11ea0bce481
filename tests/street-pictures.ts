import {
  Box2,
  Box3,
  type Camera,
  CanvasTexture,
  InstancedMesh,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  PlaneGeometry,
  Raycaster,
  Sprite,
  Vector2,
  Vector3,
} from "three";
import { expect, test } from "vitest";
import type { Enemy } from "../src/combat/enemies/enemy";
import { type Point, planarDistance } from "../src/core/geometry";
import { homeRoles } from "../src/core/progress/home-contacts";
import type { GameSettings } from "../src/core/saves/settings";
import { isOnScreen, projectToView } from "../src/core/street/street-view";
import { type EnemyKind, enemyKindTable } from "../src/core/tables";
import { meshesOf } from "../src/drawing/shapes/meshes";
import { cameraLens } from "../src/scene/camera/street-camera";
import { Bot } from "./bot";
import { type DrawnStreet, openDrawnStreet } from "./drawn-street";

/** Far from what a sound street shows, so that only what a player would notice counts. */
const limits = {
  label: 0.25, // of the picture
  aircraft: 0.03, // of the picture, in the first and the last one that shows it
  offCentre: 0.6, // of the way from the picture's centre to its border
  stride: 1, // m from one picture to the next, twice what the quickest ride makes
} as const;

/** They make an entrance before the player's eyes. */
const announced: readonly EnemyKind[] = ["boss", "founder", "oskid"];

const wholePicture = new Box2(new Vector2(-1, -1), new Vector2(1, 1));
const covered = new Box2();
const corner = new Vector3();
const seen = new Vector2();
const sight = new Raycaster();

/** The share of the picture that a thing's box covers. */
function coverage({ geometry, matrixWorld }: Mesh | Sprite, camera: Camera): number {
  if (!geometry.boundingBox) geometry.computeBoundingBox();
  const { min, max } = geometry.boundingBox ?? new Box3();
  covered.makeEmpty();
  for (const x of [min.x, max.x]) {
    for (const y of [min.y, max.y]) {
      for (const z of [min.z, max.z]) {
        corner.set(x, y, z).applyMatrix4(matrixWorld).applyMatrix4(camera.matrixWorldInverse);
        corner.z = Math.min(corner.z, -cameraLens.near); // what is behind the camera would be mirrored
        corner.applyMatrix4(camera.projectionMatrix);
        covered.expandByPoint(seen.set(corner.x, corner.y));
      }
    }
  }
  const { x, y } = covered.intersect(wholePicture).getSize(seen);
  return (x * y) / 4;
}

/** Whether nothing of the town stands between the camera and a body's middle. */
function isInView({ graphics: { camera, world } }: DrawnStreet, { kind, x, z }: Enemy): boolean {
  const height = enemyKindTable[kind].size;
  if (!isOnScreen(camera, x, z, height)) return false;
  sight.ray.origin.copy(camera.position);
  sight.ray.lookAt(corner.set(x, height, z));
  sight.far = corner.distanceTo(camera.position);
  return sight.intersectObject(world.root).length === 0;
}

/** All that is drawn, but for the town. */
function shownOver(scene: Object3D, town: Object3D): Object3D[] {
  const things: Object3D[] = [];
  for (const layer of scene.children) if (layer !== town) layer.traverseVisible((thing) => things.push(thing));
  return things;
}

/** Names and signs are flat, unlit and painted. */
function isLabel(thing: Object3D): thing is Mesh | Sprite {
  if (thing instanceof Sprite) return thing.material.map instanceof CanvasTexture;
  if (!(thing instanceof Mesh) || thing instanceof InstancedMesh) return false;
  const { geometry, material } = thing;
  const isUnlitPlane = geometry instanceof PlaneGeometry && material instanceof MeshBasicMaterial;
  return isUnlitPlane && material.map instanceof CanvasTexture;
}

function isSomewhere(thing: Object3D): boolean {
  const instances = thing instanceof InstancedMesh ? thing.instanceMatrix.array.slice(0, 16 * thing.count) : [];
  return thing.matrixWorld.elements.every(Number.isFinite) && instances.every(Number.isFinite);
}

function nameOf({ name, parent }: Object3D): string {
  return name || (parent ? nameOf(parent) : "something");
}

/** Looks at every picture from now on, and counts what a player would call impossible. */
function countFaults(street: DrawnStreet): Map<string, number> {
  const { game, graphics } = street;
  const faults = new Map<string, number>();
  const count = (fault: string) => faults.set(fault, (faults.get(fault) ?? 0) + 1);
  const { helicopter, plane } = graphics.support;
  const aircraft = [
    { name: "the gunship", model: helicopter, isShown: false, share: 0 },
    { name: "the striker", model: plane, isShown: false, share: 0 },
  ];
  let places = new Map<string, Point>();

  graphics.renderer.render = (scene, camera) => {
    const { phase, player, companion, zombies } = game.state;
    const before = places;
    places = new Map();
    if (phase !== "playing") return; // a ride that is chosen after a wave comes down where there is room
    const hero = projectToView(graphics.camera, player.x, player.z, 1);
    if (Math.max(Math.abs(hero.x), Math.abs(hero.y)) > limits.offCentre) count("the camera loses the hero");

    places.set("the hero", { x: player.x, z: player.z });
    if (companion?.phase === "active") places.set("Wobbin", { x: companion.x, z: companion.z });
    for (const enemy of zombies) {
      const { id, kind, x, z } = enemy;
      const name = `${kind} ${id}`;
      places.set(name, { x, z });
      if (before.size === 0 || before.has(name) || announced.includes(kind)) continue;
      if (isInView(street, enemy)) count("an infected appears");
    }
    for (const [name, place] of places) {
      if (planarDistance(place, before.get(name) ?? place) > limits.stride) count(`${name} leaps`);
    }

    for (const craft of aircraft) {
      const { name, model, isShown, share } = craft;
      craft.isShown = model.visible;
      craft.share = model.visible ? Math.max(...meshesOf(model).map((part) => coverage(part, camera))) : 0;
      if (craft.isShown === isShown || Math.max(share, craft.share) < limits.aircraft) continue;
      count(`${name} ${craft.isShown ? "appears" : "vanishes"}`);
    }

    for (const thing of shownOver(scene, graphics.world.root)) {
      if (!isSomewhere(thing)) count(`${nameOf(thing)} is nowhere`);
      if (isLabel(thing) && coverage(thing, camera) > limits.label) count(`${nameOf(thing)} hides the picture`);
    }
  };
  return faults;
}

const windows = {
  desktop: { width: 1280, height: 720 },
  "phone held upright": { width: 390, height: 844, touch: true },
  "phone held sideways": { width: 844, height: 390, touch: true },
} as const;

/** A minute of play in each district. Every window has a test file of its own: one for all would end long after the others. */
export function testPictures(
  device: keyof typeof windows,
  ...streets: [district: number, cameraDistance: GameSettings["cameraDistance"]][]
): void {
  test.each(streets)(
    `in district %i, on a ${device}, nobody appears out of thin air or leaps, and no label hides the picture`,
    async (district, cameraDistance) => {
      const profile = { homeContacts: [...homeRoles] }; // so that all come who can
      const settings = { quality: "low", cameraDistance } as const;
      const street = await openDrawnStreet({ district, profile, settings }, windows[device]);
      const faults = countFaults(street);
      await new Bot(street.game, { busy: true, tended: true }).play(60);
      expect([...faults]).toEqual([]);
    },
  );
}
