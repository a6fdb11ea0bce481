import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { BlastKind, Point } from "../core/run-state";

/** The colour of the ring that warns of a blast. */
export const blastWarningColors: Record<BlastKind, number> = {
  grenade: 0xe8d087,
  bomb: 0xe8d087,
  air: 0xe8d087,
  rocket: 0xe8d087,
  acid: 0xb6d05b,
  slam: 0xf77d71,
};

/** With a thrower the ordnance itself is drawn; without one a ring warns of it. */
export function queueBlast(
  this: WrackfenGame,
  x: number,
  z: number,
  fuse: number,
  radius: number,
  damage: number,
  kind: BlastKind,
  from?: Point,
): void {
  const flight = from && { fromX: from.x, fromZ: from.z, duration: fuse };
  this.blasts.push({ x, z, time: fuse, radius, damage, kind, ...flight });
  if (!from) this.graphics.ring(x, z, radius, blastWarningColors[kind], fuse);
}

export function updateBlasts(this: WrackfenGame, dt: number): void {
  notBuilt("updateBlasts");
}
