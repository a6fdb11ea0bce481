import type { WrackfenGame } from "../../core/game";
import { bearingTo, clampNumber, type Point, planarDistance, pointAlong, smoothstep } from "../../core/geometry";
import type { AirTarget } from "../../core/run-state";
import type { SpacePoint } from "../../core/services/graphics";
import type { Roof } from "../../core/street/district-layout";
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

export const gunshipConfig = {
  reach: 30, // m
  targets: 3,
  damage: 80,
  volleyEvery: 0.16, // s
  departure: 1.2, // s
  sway: 0.65, // rad/s
} as const;
const strikeConfig = { farthest: 22, centreLimit: 44 } as const; // m
/** Where they come from and go to lies beyond the picture, or they would appear and vanish before the player's eyes. */
const flightConfig = {
  gunship: { lowest: 7, away: 40, climb: 14 },
  striker: { lowest: 7.8, away: 30, climb: 20, pass: 44 },
} as const; // m
/** How far above a thing they fly, and how near to it they begin and end their climb. */
const clearanceConfig = {
  roof: { above: 2.6, from: 12, to: 4 },
  camera: { above: 5, from: 14, to: 2 },
} as const; // m
/** What rises above the houses: the distant city's fronts on the far sides, and the landmark on the crossing's corner. */
const tallest: readonly Roof[] = [
  { x: 0, z: -104, w: 300, d: 100, y: 24.4 },
  { x: -106, z: 0, w: 100, d: 300, y: 24.4 },
  { x: -23, z: -22, w: 9, d: 9, y: 12 },
];
const headings = { coming: Math.PI / 2, home: -Math.PI / 2, beside: 0.55 } as const; // rad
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

/** How far a craft at this height has risen to pass over something, `gap` metres before it. */
function riseOver(over: keyof typeof clearanceConfig, height: number, top: number, gap: number): number {
  const { above, from, to } = clearanceConfig[over];
  return Math.max(0, top + above - height) * smoothstep((from - gap) / (from - to));
}

function heightOver({ x, z }: Point, lowest: number, ...roofLists: (readonly Roof[])[]): number {
  let rises = 0;
  for (const roofs of roofLists) {
    for (const { x: roofX, z: roofZ, y, w, d } of roofs) {
      const gap = Math.hypot(Math.max(0, Math.abs(x - roofX) - w / 2), Math.max(0, Math.abs(z - roofZ) - d / 2));
      rises += riseOver("roof", lowest, y, gap) ** 4;
    }
  }
  return lowest + rises ** 0.25; // about the highest of them, without a jerk where another roof takes over
}

/** Aircraft pass over a camera that hangs low: they would fill the picture. */
function heightOverCamera(at: Point, height: number, camera: SpacePoint | undefined): number {
  return camera ? height + riseOver("camera", height, camera.y, planarDistance(camera, at)) : height;
}

/** The gunship comes in from -x, sways beside the hero and leaves climbing the way it came, nose first. */
export function gunshipPose(hero: Point, heliTime: number, roofs: readonly Roof[], lowCamera?: SpacePoint): FlightPose {
  const { gunshipDuration, arrival } = airSupportConfig;
  const { lowest, away, climb } = flightConfig.gunship;
  const { coming, home, beside } = headings;
  const flown = clampNumber(gunshipDuration - heliTime, 0, gunshipDuration);
  const arriving = 1 - Math.min(1, flown / arrival);
  const leaving = clampNumber(1 - heliTime / gunshipConfig.departure, 0, 1);
  const sway = gunshipConfig.sway * flown;
  const far = arriving ** 2 + leaving ** 2;
  const x = hero.x - 5 + 1.5 * Math.sin(sway) - away * far;
  const z = hero.z + 1 + 1.2 * Math.cos(sway);
  return {
    x,
    y: heightOverCamera({ x, z }, heightOver({ x, z }, lowest, roofs) + climb * far, lowCamera),
    z,
    angle:
      beside +
      0.12 * Math.sin(sway) +
      (coming - beside) * smoothstep(2 * arriving) +
      (home - beside) * smoothstep(2 * leaving),
    bank: 0.1 * arriving - 0.12 * leaving,
  };
}

/** The striker crosses the street low. */
export function strikePlanePose(
  target: AirTarget,
  planeTime: number,
  roofs: readonly Roof[],
  lowCamera?: SpacePoint,
): FlightPose {
  const { lowest, pass, away, climb } = flightConfig.striker;
  const way = 1 - 2 * clampNumber(planeTime / airSupportConfig.strikeDuration, 0, 1); // 0 over the centre
  const arc = Math.cos((Math.PI / 2) * way);
  const at = pointAlong(target, target.angle, (pass / 2) * way + away * way ** 5);
  const height = heightOver(at, lowest, roofs, tallest) + 0.4 * arc + climb * way ** 10;
  return { x: at.x, y: heightOverCamera(at, height, lowCamera), z: at.z, angle: target.angle, bank: -0.08 * arc };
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
  for (const enemy of targets) {
    game.graphics.airTracer({ x: enemy.x, y: enemyKindTable[enemy.kind].size, z: enemy.z });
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
