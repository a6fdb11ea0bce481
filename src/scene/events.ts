import { type Camera, Vector3 } from "three";
import type { Enemy } from "../combat/enemies/enemy";
import { clampNumber, type Point } from "../core/geometry";
import type { RunState } from "../core/run-state";
import type { SpacePoint } from "../core/services/graphics";
import { enemyKindTable, type WeaponKind } from "../core/tables";
import type { BattlefieldGraphics } from "./graphics";
import { impactSurfaceDepth, isWallOpen } from "./town/buildings/impact-surfaces";

const heights = { shot: 1.4, aimMarker: 0.045 } as const; // m
const tracers = {
  bullet: { width: 0.14, life: 0.18 },
  plasma: { color: 0x43d8f5, width: 0.3, life: 0.22 },
  air: { color: 0xffe7ae, width: 0.055, life: 0.11, drop: 0.75, ahead: 1.4, clear: 5 },
} as const; // m, s
const airSparks = { color: 0xffdf9e, count: 2, spread: 0.25 } as const;
const rocketRing = { color: 0xe8bb81, life: 0.24 } as const;
const fuelBurst = { mark: 8, color: 0xffad38, count: 18, height: 0.8, spread: 1.4 } as const;
const impacts = {
  big: { mark: 9, radius: 14, ringColor: 0x8affe0, life: 0.8, sparks: 45, sparkColor: 0xafffe5, shake: 1.1 },
  small: { mark: 5, radius: 6, ringColor: 0xf4cd7e, life: 0.4, sparks: 20, sparkColor: 0xffd07d, shake: 0.45 },
} as const;
const shakes = { hit: 0.3, divine: 0.35, fuel: 0.5 } as const;

const start = new Vector3();
const end = new Vector3();
const seen = new Vector3();

function shakeAtLeast(graphics: BattlefieldGraphics, amount: number): void {
  graphics.shake = Math.max(graphics.shake, amount);
}

function layShot(x1: number, z1: number, x2: number, z2: number): void {
  start.set(x1, heights.shot, z1);
  end.set(x2, heights.shot, z2);
}

export function setAim(this: BattlefieldGraphics, x: number, z: number, visible: boolean): void {
  this.hero.aimMarker.position.set(x, heights.aimMarker, z);
  this.hero.aimMarker.visible = visible;
}

export function weaponAttack(this: BattlefieldGraphics, weapon: WeaponKind): void {
  this.combatMotion.fire(weapon);
}

export function beam(
  this: BattlefieldGraphics,
  x1: number,
  z1: number,
  x2: number,
  z2: number,
  color = 0xffe58c,
  width = 0.05,
  life = 0.09,
): void {
  layShot(x1, z1, x2, z2);
  this.layers.feedback.trace(start, end, color, width, life);
}

export function bullet(this: BattlefieldGraphics, x1: number, z1: number, x2: number, z2: number, color: number): void {
  layShot(x1, z1, x2, z2);
  this.layers.feedback.trace(start, end, color, tracers.bullet.width, tracers.bullet.life, true);
}

export function plasmaBolt(this: BattlefieldGraphics, x1: number, z1: number, x2: number, z2: number): void {
  const { color, width, life } = tracers.plasma;
  layShot(x1, z1, x2, z2);
  this.layers.feedback.trace(start, end, color, width, life, true, "plasma");
}

/** Leaves out what lies behind the camera, or so close before it that it would cross the picture as a broad bar. */
function startBefore({ matrixWorldInverse }: Camera, clear: number): void {
  const depth = -seen.copy(start).applyMatrix4(matrixWorldInverse).z;
  const endDepth = -seen.copy(end).applyMatrix4(matrixWorldInverse).z;
  if (depth < clear) start.lerp(end, clampNumber((clear - depth) / (endDepth - depth), 0, 1));
}

export function airTracer(this: BattlefieldGraphics, to: SpacePoint): void {
  const { color, width, life, drop, ahead, clear } = tracers.air;
  const { x, y, z } = this.support.helicopter.position;
  start.set(x, y - drop, z + ahead);
  end.copy(to);
  startBefore(this.camera, clear);
  if (!this.layers.feedback.trace(start, end, color, width, life)) return;
  this.layers.particles.emit(x, z + ahead, airSparks.color, airSparks.count, y - drop, airSparks.spread);
}

export function flame(this: BattlefieldGraphics, x: number, z: number, angle: number, reach: number): void {
  this.layers.flames.emit(x, z, angle, reach, this.lowQuality);
}

/** The shot met the physics wall; its mark goes on the face that is seen there, if there is one. */
export function wallHit(this: BattlefieldGraphics, x: number, z: number, normalX: number, normalZ: number): void {
  const { impactSurfaces } = this.world;
  if (isWallOpen(impactSurfaces, x, z, normalX, normalZ)) return;
  const depth = impactSurfaceDepth(impactSurfaces, x, z, normalX, normalZ);
  this.layers.ballistics.wall(
    x + normalX * depth,
    z + normalZ * depth,
    normalX,
    normalZ,
    this.lowQuality,
    this.reduced,
  );
}

export function burnEnemy(this: BattlefieldGraphics, enemy: Enemy): void {
  this.layers.fuelFire.burn(enemy);
}

export function ring(
  this: BattlefieldGraphics,
  x: number,
  z: number,
  radius: number,
  color: number,
  life = 0.45,
  subtle = false,
): void {
  this.layers.rings.emit(x, z, radius, color, life, subtle);
}

export function spark(this: BattlefieldGraphics, x: number, z: number, color: number, count = 5, height = 1): void {
  this.layers.particles.emit(x, z, color, count, height);
}

export function impact(this: BattlefieldGraphics, x: number, z: number, big = false): void {
  const { mark, radius, ringColor, life, sparks, sparkColor, shake } = big ? impacts.big : impacts.small;
  this.layers.battleMarks.emit(x, z, mark, big);
  this.layers.blastClouds.emit(x, z, big);
  this.ring(x, z, radius, ringColor, life, true);
  this.spark(x, z, sparkColor, sparks);
  shakeAtLeast(this, shake);
}

export function rocketExplosion(this: BattlefieldGraphics, x: number, z: number, radius: number): void {
  this.layers.fuelFire.explode(x, z, []);
  this.ring(x, z, radius, rocketRing.color, rocketRing.life);
  this.layers.battleMarks.emit(x, z, radius);
}

export function fuelExplosion(this: BattlefieldGraphics, x: number, z: number, landings: readonly Point[]): void {
  const { mark, color, count, height, spread } = fuelBurst;
  this.layers.fuelFire.explode(x, z, landings);
  this.layers.battleMarks.emit(x, z, mark);
  if (this.reduced) return;
  this.layers.particles.emit(x, z, color, count, height, spread);
  shakeAtLeast(this, shakes.fuel);
}

export function hitShake(this: BattlefieldGraphics): void {
  shakeAtLeast(this, shakes.hit);
}

export function enemyStrike(
  this: BattlefieldGraphics,
  kind: "slam" | "acid" | "summon" | "charge",
  x: number,
  z: number,
  radius: number,
): void {
  this.layers.enemyEffects.strike(kind, x, z, radius);
  if (kind === "slam" || kind === "charge") this.hitShake();
}

export function companionStrike(
  this: BattlefieldGraphics,
  mode: "laser" | "shock" | "ram" | "jam",
  from: Point,
  targets: readonly Point[],
): void {
  this.layers.companion.strike(mode, from, targets);
}

export function lookoutShot(this: BattlefieldGraphics, run: RunState, enemy: Enemy): void {
  this.renderLookout(run, 0);
  this.layers.lookout.shot(end.set(enemy.x, enemyKindTable[enemy.kind].size, enemy.z), this.reduced);
}

export function divineArrival(this: BattlefieldGraphics, x: number, z: number): void {
  this.layers.divineStorm.arrive(x, z);
}

export function divineIntervention(
  this: BattlefieldGraphics,
  x: number,
  z: number,
  radius: number,
  targets: readonly Enemy[],
): void {
  this.layers.divineStorm.trigger(x, z, radius, targets, this.reduced);
  this.layers.divineStorm.flyover(x, z, radius);
  if (!this.reduced) shakeAtLeast(this, shakes.divine);
}

export function divineSweep(this: BattlefieldGraphics, side: number, targets: readonly Enemy[]): void {
  this.layers.divineStorm.sweep(side, targets);
}

export function restoreDivineFlyover(
  this: BattlefieldGraphics,
  x: number,
  z: number,
  radius: number,
  age: number,
): void {
  this.layers.divineStorm.flyover(x, z, radius, age);
}
