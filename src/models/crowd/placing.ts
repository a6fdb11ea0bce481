import { Object3D, Quaternion, Vector3 } from "three";
import type { Enemy } from "../../combat/enemies/enemy";
import { type EnemyKind, enemyKindTable } from "../../core/tables";
import type { FieldCharacters } from "./characters";
import { type BodyLean, intentLean } from "./pose";
import type { ReactionSample } from "./reactions";

const pushShare = 0.45; // of a reaction, in metres
const armoredWidth = 1.15;

export const axes = { x: new Vector3(1, 0, 0), y: new Vector3(0, 1, 0), z: new Vector3(0, 0, 1) } as const;
const turn = new Quaternion();
const facing = new Quaternion();
const bodyLean: BodyLean = { lean: 0, compression: 1 };

/** Where the enemy that is being drawn stands. Good until the next is placed. */
export const placed = new Object3D();
export const reaction: ReactionSample = { x: 0, z: 0, twist: 0, compression: 1 };

export function bodyWidth(kind: EnemyKind): number {
  return enemyKindTable[kind].size * (kind === "armored" ? armoredWidth : 1);
}

/** No two bodies of a kind are quite as tall. */
export function bodyHeight({ kind, seed }: Pick<Enemy, "kind" | "seed">): number {
  return enemyKindTable[kind].size * (0.95 + (seed % 1) * 0.1);
}

/** Turns about one of the body's own axes. */
export function turnOwn(rotation: Quaternion, axis: Vector3, angle: number): Quaternion {
  return rotation.multiply(turn.setFromAxisAngle(axis, angle));
}

/** Places an enemy where it stands, with the flinch of a hit and the lean of an attack. */
export function enemyTransform(this: FieldCharacters, enemy: Enemy, heading: number, object: Object3D): void {
  const hit = this.reducedMotion ? undefined : this.reactions.sample(enemy.id, reaction);
  const { lean, compression } = intentLean(enemy, bodyLean, this.reducedMotion);
  object.position.set(enemy.x, 0, enemy.z);
  facing.setFromAxisAngle(axes.y, heading);
  if (hit) {
    const sin = Math.sin(heading);
    const cos = Math.cos(heading);
    object.position.x += hit.x * pushShare;
    object.position.z += hit.z * pushShare;
    turnOwn(facing, axes.x, hit.x * sin + hit.z * cos);
    turnOwn(facing, axes.z, hit.z * sin - hit.x * cos);
    turnOwn(facing, axes.y, hit.twist);
  }
  if (lean !== 0) turnOwn(facing, axes.x, lean);
  object.quaternion.copy(facing);
  object.scale.set(
    bodyWidth(enemy.kind),
    bodyHeight(enemy) * compression * (hit?.compression ?? 1),
    enemyKindTable[enemy.kind].size,
  );
  object.updateMatrix();
}
