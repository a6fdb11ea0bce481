import { Color, MathUtils, Quaternion, Vector3 } from "three";
import type { DamageClass } from "../../combat/enemies/damage";
import type { Enemy } from "../../combat/enemies/enemy";
import { type Point, planarDistance } from "../../core/geometry";
import { enemyKindTable } from "../../core/tables";
import { safeStep } from "../../drawing/pools/time-step";
import { type CrowdBatch, writeBody } from "./batch";
import type { FieldCharacters } from "./characters";
import { crowdFamily } from "./families";
import { axes, bodyHeight, bodyWidth, placed, reaction, turnOwn } from "./placing";
import { crowdMorphTargetCount, crowdPose, standFrame } from "./pose";
import { recoilAmount } from "./reactions";

// Times are seconds, lengths metres.
const remainsConfig = { most: 24, lasts: 4, purgedLasts: 0.65, nearest: 0.001, roll: 0.3 } as const;
const fallConfig = { time: 0.42, bulkyTime: 0.6, slide: 0.42, heavySlide: 0.85, rest: 0.18, leastScale: 0.01 } as const;
const bulkySize = 1.2;
const halfHeight = 1; // m, for an enemy of size 1

/** How a killed body falls. */
export interface RemainsMotion extends Point {
  // The way it is pushed, of unit length.
  side: number; // rad
  heavy: boolean;
}

/** A dead enemy as it was drawn last. */
export interface RemainsRecord {
  zombie: Enemy;
  age: number;
  purged: boolean;
  stained: boolean; // the ground under it
  motion: RemainsMotion;
  pose: Float64Array;
  rotation: Quaternion;
  scale: Vector3;
  heading: number;
  offsetX: number;
  offsetZ: number;
}

export function remainsMotion(enemy: Enemy, killer: Point, kind: DamageClass): RemainsMotion {
  const distance = planarDistance(enemy, killer);
  const pushed = distance >= remainsConfig.nearest;
  return {
    x: pushed ? (enemy.x - killer.x) / distance : -Math.sin(enemy.angle),
    z: pushed ? (enemy.z - killer.z) / distance : -Math.cos(enemy.angle),
    side: Math.sin(enemy.seed * 17.3 + enemy.id) * remainsConfig.roll,
    heavy: kind === "heavy" || kind === "melee",
  };
}

const fall = { x: 0, y: 0, z: 0, pitch: 0, roll: 0, scale: 1, settle: 0 };

/** Where a body lies by now; good until the next call. `settle` goes from 0 to 1 as it comes to rest. */
export function remainsFall(
  { x, z, side, heavy }: RemainsMotion,
  age: number,
  size: number,
  purged: boolean,
  reduced: boolean,
): Readonly<typeof fall> {
  const { lasts, purgedLasts } = remainsConfig;
  const { leastScale } = fallConfig;
  const since = safeStep(age);
  const share = Math.min(1, since / (size > bulkySize ? fallConfig.bulkyTime : fallConfig.time));
  const fallen = reduced ? 1 : MathUtils.smoothstep(share, 0, 1);
  const slide = reduced ? 0 : fallen * (heavy ? fallConfig.heavySlide : fallConfig.slide);
  fall.x = x * slide;
  fall.y = fallConfig.rest * size * fallen;
  fall.z = z * slide;
  fall.pitch = (Math.PI / 2) * fallen;
  fall.roll = reduced ? 0 : side * Math.sin(share * Math.PI);
  fall.scale = Math.max(leastScale, purged ? 1 - since / purgedLasts : Math.min(1, lasts - since));
  fall.settle = fallen;
  return fall;
}

const middle = { x: 0, z: 0, left: 1, rests: false };

/** Where the middle of a dead body is by now, and how much is left of it; good until the next call. */
export function remainsMiddle(body: RemainsRecord, reduced: boolean): Readonly<typeof middle> {
  const { zombie, age, purged, motion } = body;
  const { size } = enemyKindTable[zombie.kind];
  const { x, z, pitch, scale, settle } = remainsFall(motion, age, size, purged, reduced);
  const reach = halfHeight * size * scale * Math.sin(pitch);
  middle.x = zombie.x + x + reach * motion.x;
  middle.z = zombie.z + z + reach * motion.z;
  middle.left = scale;
  middle.rests = settle === 1;
  return middle;
}

/** Keeps a killed enemy's body, as it stood, for `drawRemains` to drop. */
export function death(
  this: FieldCharacters,
  enemy: Enemy,
  purged: boolean,
  killer: Point = { x: enemy.x + Math.sin(enemy.angle), z: enemy.z + Math.cos(enemy.angle) },
  kind: DamageClass = "round",
): void {
  const family = crowdFamily(enemy.kind);
  if (family === "founder") return;
  const batch = this.crowds.get(family);
  const gait = this.gait.get(enemy.id);
  const pose = new Float64Array(batch?.pose.length ?? crowdMorphTargetCount);
  const recoil = this.reducedMotion ? 0 : recoilAmount(this.reactions.sample(enemy.id, reaction));
  crowdPose(
    pose,
    enemy,
    gait?.phase ?? enemy.seed,
    gait?.stride ?? 0,
    batch?.strikeFrame,
    batch?.recoilFrame,
    recoil,
    this.reducedMotion,
  );
  const heading = gait?.heading ?? enemy.angle;
  this.enemyTransform(enemy, heading, placed);
  if (this.remains.length >= remainsConfig.most) this.remains.shift();
  this.remains.push({
    zombie: { ...enemy },
    age: 0,
    purged,
    stained: false,
    motion: remainsMotion(enemy, killer, kind),
    pose,
    rotation: placed.quaternion.clone(),
    scale: placed.scale.clone(),
    heading,
    offsetX: placed.position.x - enemy.x,
    offsetZ: placed.position.z - enemy.z,
  });
}

/** Ages the bodies and drops those whose time is over. */
export function advanceRemains(this: FieldCharacters, dt: number): void {
  this.finishers.update(dt, this.reducedMotion);
  const step = safeStep(dt);
  if (step === 0 || this.remains.length === 0) return;
  for (const body of this.remains) body.age += step;
  const { lasts, purgedLasts } = remainsConfig;
  this.remains = this.remains.filter(({ age, purged }) => age < (purged ? purgedLasts : lasts));
}

const settled = new Quaternion();
const tipped = new Quaternion();
const tipAxis = new Vector3();
const remainsTints = { plain: new Color(0x92928a), purged: new Color(0x9affe2) } as const;

/** Adds a body to its family's batch, as far as it has fallen. */
export function drawRemains(batch: CrowdBatch, body: RemainsRecord, reduced: boolean): void {
  const { zombie, age, purged, motion, rotation, scale, heading, offsetX, offsetZ } = body;
  const { size } = enemyKindTable[zombie.kind];
  const { x, y, z, pitch, roll, scale: left, settle } = remainsFall(motion, age, size, purged, reduced);
  const still = 1 - settle;
  placed.position.set(zombie.x + x + offsetX * still, y, zombie.z + z + offsetZ * still);
  settled.copy(rotation).slerp(tipped.setFromAxisAngle(axes.y, heading), settle);
  // About an axis on the ground, so that the head falls the way the body is pushed.
  tipped.setFromAxisAngle(tipAxis.set(motion.z, 0, -motion.x), pitch);
  placed.quaternion.copy(turnOwn(settled.premultiply(tipped), axes.z, roll));
  placed.scale.set(bodyWidth(zombie.kind), bodyHeight(zombie), size).lerp(scale, still).multiplyScalar(left);
  placed.updateMatrix();
  const { pose } = batch;
  for (let frame = 0; frame < pose.length; frame++) pose[frame] = body.pose[frame] * still;
  pose[standFrame] += settle;
  writeBody(batch, placed.matrix, zombie, purged ? remainsTints.purged : remainsTints.plain);
}
