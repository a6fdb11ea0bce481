import {
  BoxGeometry,
  type BufferGeometry,
  CylinderGeometry,
  Group,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  RingGeometry,
} from "three";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import type { Blast } from "../../core/run-state";
import { quarterTurn, type Triple } from "../../drawing/measures";
import { drawOrder } from "../../drawing/pools/instance-pool";
import { makeSlots } from "../../drawing/pools/slots";
import { markMaterial, signMaterial } from "../../drawing/shapes/ground-shapes";

const markerConfig = { slots: 5, color: 0xffd16a, steady: 0.65, blinkRate: 9 } as const; // rad/s
const dropConfig = { seconds: 0.55, lowest: 0.4, fall: 7.4 } as const; // m

function crossOf(...bar: Triple): BufferGeometry {
  return mergeGeometries([0, quarterTurn].map((turn) => new BoxGeometry(...bar).rotateY(turn)));
}

const targetShape = mergeGeometries([
  new RingGeometry(2.1, 2.18, 32).rotateX(-quarterTurn).translate(0, 0.09, 0),
  crossOf(1.3, 0.025, 0.06).translate(0, 0.095, 0),
]);

function buildBomb(): Group {
  const body = new Mesh(
    new CylinderGeometry(0.1, 0.15, 0.62, 6),
    new MeshStandardMaterial({ color: 0x8c997d, metalness: 0.45, roughness: 0.6 }),
  );
  body.castShadow = true;
  const fins = new Mesh(new BoxGeometry(0.48, 0.22, 0.05), new MeshBasicMaterial({ color: 0xffd48a }));
  fins.position.y = 0.3;
  const streak = new Mesh(new CylinderGeometry(0.04, 0.1, 1.1, 6), markMaterial(0.55, 0xffe6ac));
  streak.position.y = 0.95;
  streak.renderOrder = drawOrder.light;
  return new Group().add(body, fins, streak);
}

function buildSlot(bomb: Group) {
  const material = signMaterial(markerConfig.steady, markerConfig.color);
  const target = new Mesh(targetShape, material);
  target.renderOrder = drawOrder.signs;
  const group = new Group().add(target, bomb);
  group.visible = false;
  return { group, material, bomb };
}

/** Target rings and falling bombs of an air strike. */
export class AirstrikeMarkers {
  readonly root = new Group();
  readonly slots: readonly ReturnType<typeof buildSlot>[];

  constructor() {
    const bomb = buildBomb();
    this.slots = makeSlots(markerConfig.slots, () => buildSlot(bomb.clone()));
    this.root.name = "airstrike-markers";
    this.root.add(...this.slots.map(({ group }) => group));
  }

  update(blasts: readonly Blast[], reduced: boolean): void {
    const { slots } = this;
    let used = 0;
    for (const { kind, time, x, z } of blasts) {
      if (kind !== "air" || time <= 0 || used === slots.length) continue;
      const { group, material, bomb } = slots[used++];
      group.position.set(x, 0, z);
      material.opacity = reduced ? markerConfig.steady : 0.55 + 0.15 * Math.sin(markerConfig.blinkRate * time);
      bomb.visible = !reduced && time <= dropConfig.seconds;
      bomb.position.y = dropConfig.lowest + dropConfig.fall * (time / dropConfig.seconds) ** 0.8;
    }
    for (let index = 0; index < slots.length; index++) slots[index].group.visible = index < used;
  }
}
