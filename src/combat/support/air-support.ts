import type { WrackfenGame } from "../../core/game";
import { bearingTo, clampNumber, type Point, planarDistance, pointAlong } from "../../core/geometry";
import type { AirTarget } from "../../core/run-state";
import { enemyKindTable, isHeavy } from "../../core/tables";
import { crowdWorth, hostilesNear } from "../enemies/crowds";
import type { Enemy } from "../enemies/enemy";

export interface FlightPose {
  x: number;
  y: number;
  z: number;
  angle: number;
  bank: number;
}

export const airSupportConfig = { gunshipDuration: 12, strikeDuration: 3, arrival: 0.8 } as const; // s

const gunshipConfig = { reach: 30, targets: 3, damage: 80, volleyEvery: 0.16, departure: 1.2 } as const; // m, s
const strikeConfig = { farthest: 22, centreLimit: 44, pass: 44 } as const; // m
const bombConfig = { offsets: [-8, -4, 0, 4, 8], limit: 46, firstFuse: 1, fuseStep: 0.18 } as const; // m, s
const clusterConfig = { reach: 24, radius: 6, healthCap: 430, halvedAt: 32 } as const; // m

function keepWithin({ x, z }: Point, limit: number): Point {
  return { x: clampNumber(x, -limit, limit), z: clampNumber(z, -limit, limit) };
}

/** The hostile around whom bombs would do the most; nearer ones count for more. */
function clusterTarget(hero: Point, enemies: readonly Enemy[]): Enemy | undefined {
  const { reach, radius, healthCap, halvedAt } = clusterConfig;
  const candidates = hostilesNear(hero, enemies, reach);
  let best: Enemy | undefined;
  let highest = 0;
  for (const enemy of candidates) {
    const score =
      crowdWorth(hostilesNear(enemy, candidates, radius), healthCap) / (1 + planarDistance(hero, enemy) / halvedAt);
    if (score <= highest) continue;
    highest = score;
    best = enemy;
  }
  return best;
}

/** A line across the hero's line of fire, on the densest cluster or else the aim point. */
export function airStrikeAim(hero: Point, enemies: readonly Enemy[], aimPoint: Point): AirTarget {
  const point = clusterTarget(hero, enemies) ?? aimPoint;
  const heading = bearingTo(hero, point);
  const centre = pointAlong(hero, heading, Math.min(strikeConfig.farthest, planarDistance(hero, point)));
  return { ...keepWithin(centre, strikeConfig.centreLimit), angle: heading + Math.PI / 2 };
}

/** The strike's bombs with their fuses. */
export function bombLine(target: AirTarget): { x: number; z: number; time: number }[] {
  return bombConfig.offsets.map((offset, index) => ({
    ...keepWithin(pointAlong(target, target.angle, offset), bombConfig.limit),
    time: bombConfig.firstFuse + bombConfig.fuseStep * index,
  }));
}

/** The gunship comes in from -x, sways beside the hero and leaves climbing the way it came. */
export function gunshipPose(hero: Point, heliTime: number): FlightPose {
  const { gunshipDuration, arrival } = airSupportConfig;
  const flown = clampNumber(gunshipDuration - heliTime, 0, gunshipDuration);
  const arriving = 1 - Math.min(1, flown / arrival);
  const leaving = clampNumber(1 - heliTime / gunshipConfig.departure, 0, 1);
  const sway = 0.65 * flown;
  return {
    x: hero.x - 5 + 1.5 * Math.sin(sway) - 7 * (arriving + leaving),
    y: 7 + 1.2 * arriving + 2 * leaving,
    z: hero.z + 1 + 1.2 * Math.cos(sway),
    angle: 0.55 + 0.12 * Math.sin(sway),
    bank: 0.1 * arriving - 0.12 * leaving,
  };
}

export function strikePlanePose(target: AirTarget, planeTime: number): FlightPose {
  const flown = clampNumber(1 - planeTime / airSupportConfig.strikeDuration, 0, 1);
  const arc = Math.sin(Math.PI * flown);
  const { x, z } = pointAlong(target, target.angle, strikeConfig.pass * (flown - 0.5));
  return { x, y: 7.8 + 0.4 * arc, z, angle: target.angle, bank: -0.08 * arc };
}

/** Heavy kinds first, then the nearest; walls hide nobody from above. */
export function gunshipTargets(enemies: readonly Enemy[], hero: Point): Enemy[] {
  const heavy = (enemy: Enemy) => Number(isHeavy(enemy.kind));
  return hostilesNear(hero, enemies, gunshipConfig.reach)
    .sort((a, b) => heavy(b) - heavy(a) || planarDistance(hero, a) - planarDistance(hero, b))
    .slice(0, gunshipConfig.targets);
}

function fireVolley(game: WrackfenGame): void {
  const { zombies, player, upgrades } = game.state;
  const targets = gunshipTargets(zombies, player);
  const muzzle = gunshipPose(player, game.heliTime);
  for (const enemy of targets) {
    game.graphics.airTracer(muzzle, { x: enemy.x, y: enemyKindTable[enemy.kind].size, z: enemy.z });
    game.damageEnemy(enemy, gunshipConfig.damage * upgrades.damage);
  }
  if (targets.length > 0) game.audio.shot();
}

export function updateAir(this: WrackfenGame, dt: number): void {
  this.heliTime = Math.max(0, this.heliTime - dt);
  this.planeTime = Math.max(0, this.planeTime - dt);
  this.heliShot -= dt;
  if (this.divineControlsLocked || this.heliTime <= gunshipConfig.departure || this.heliShot > 0) return;
  this.heliShot = gunshipConfig.volleyEvery;
  fireVolley(this);
}
