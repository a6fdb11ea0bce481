import type { WrackfenGame } from "../../core/game";
import { type Point, planarDistance, pointAlong } from "../../core/geometry";
import { type RunState, ruleStep } from "../../core/run-state";
import { aboveZero, isKeyOf, isListOf, isNumberIn, isPointWithin, isRecord } from "../../core/saves/fields";
import type { Sight } from "../../core/street/sight";
import { isHostile } from "../../core/tables";
import type { Enemy } from "../enemies/enemy";

type FireSource = "barrel" | "flame";

export interface FirePatch {
  x: number;
  z: number;
  radius: number;
  remaining: number; // seconds
  dps: number;
  source: FireSource;
}

/** Burning ground; it never hurts the hero. */
export interface GroundFire {
  patches: FirePatch[];
  tick: number; // seconds gathered toward the next burn
}

export const groundFireConfig = {
  capacity: 24,
  tick: 0.2, // s
  barrelLife: 5.6, // s
  flameLife: 3.2, // s
  barrelDps: 48,
  flameDps: 36,
  maxDps: 240,
  barrelDpsPerDistrict: 0.2, // share
} as const;

const fireSources: Record<FireSource, { radius: number; life: number }> = {
  barrel: { radius: 2.1, life: groundFireConfig.barrelLife },
  flame: { radius: 1.25, life: groundFireConfig.flameLife },
};

/** Where a drum's fuel lands; `first` is the heading of a ring's first point. */
const barrelRings = [
  { count: 1, distance: 0, first: 0 },
  { count: 4, distance: 3.1, first: 0 },
  { count: 8, distance: 6.4, first: 0.22 },
] as const;

const mergeShare = Math.sqrt(0.65); // of the radius, within which new fire feeds an old patch
const rounding = 1e-8; // s
const deathsShownPerStep = 4;

function fireStrength(run: RunState, source: FireSource): number {
  const { flameDps, barrelDps, barrelDpsPerDistrict } = groundFireConfig;
  return source === "flame" ? flameDps * run.upgrades.damage : barrelDps * (1 + barrelDpsPerDistrict * run.district);
}

/** Answers the patch that was lit or refreshed. */
export function igniteGround(run: RunState, point: Point, source: FireSource, sight: Sight): FirePatch | undefined {
  if (!isPointWithin(point)) return;
  const { radius, life } = fireSources[source];
  const dps = Math.min(groundFireConfig.maxDps, fireStrength(run, source));
  run.groundFire ??= { patches: [], tick: 0 };
  const { patches } = run.groundFire;
  const burning = patches.find(
    (patch) => patch.source === source && planarDistance(patch, point) < mergeShare * radius && sight(point, patch),
  );
  if (burning) {
    burning.remaining = life;
    burning.dps = Math.max(burning.dps, dps);
    return burning;
  }
  if (patches.length >= groundFireConfig.capacity) {
    const dying = patches.reduce((least, patch) => (patch.remaining < least.remaining ? patch : least));
    patches.splice(patches.indexOf(dying), 1);
  }
  const patch = { x: point.x, z: point.z, radius, remaining: life, dps, source };
  patches.push(patch);
  return patch;
}

/** Lights the points that an explosion's fuel can fly to, and answers them. */
export function spillFuel(run: RunState, centre: Point, points: readonly Point[], sight: Sight): Point[] {
  return points.filter((point) => sight(centre, point) && igniteGround(run, point, "barrel", sight));
}

export function igniteBarrel(run: RunState, centre: Point, sight: Sight): Point[] {
  const points = barrelRings.flatMap(({ count, distance, first }) =>
    Array.from({ length: count }, (_, step) => pointAlong(centre, first + (2 * Math.PI * step) / count, distance)),
  );
  return spillFuel(run, centre, points, sight);
}

function hottestPatchUnder(enemy: Enemy, patches: readonly FirePatch[], sight: Sight): FirePatch | undefined {
  let hottest: FirePatch | undefined;
  for (const patch of patches) {
    if (patch.dps > (hottest?.dps ?? 0) && planarDistance(patch, enemy) < patch.radius && sight(patch, enemy)) {
      hottest = patch;
    }
  }
  return hottest;
}

/** Five times a second; overlapping patches don't add up. */
export function burnGround(
  run: RunState,
  dt: number,
  sight: Sight,
  hit: (enemy: Enemy, amount: number, patch: FirePatch) => void,
): void {
  const fire = run.groundFire;
  const { tick } = groundFireConfig;
  if (!fire?.patches.length) return;
  fire.tick += ruleStep(dt);
  if (fire.tick < tick - rounding) return;
  fire.tick = Math.max(0, fire.tick - tick);
  for (const enemy of run.zombies.filter(isHostile)) {
    const patch = hottestPatchUnder(enemy, fire.patches, sight);
    if (patch) hit(enemy, patch.dps * Math.min(tick, patch.remaining), patch);
  }
  for (const patch of fire.patches) patch.remaining -= tick;
  fire.patches = fire.patches.filter((patch) => patch.remaining > rounding);
  if (fire.patches.length === 0) fire.tick = 0;
}

function isFireSource(value: unknown): value is FireSource {
  return isKeyOf(value, fireSources);
}

function isValidPatch(value: unknown): boolean {
  if (!isRecord(value) || !isFireSource(value.source)) return false;
  const { radius, life } = fireSources[value.source];
  return (
    isPointWithin(value) &&
    value.radius === radius &&
    isNumberIn(value.remaining, aboveZero, life) &&
    isNumberIn(value.dps, aboveZero, groundFireConfig.maxDps)
  );
}

export function isValidGroundFire(value: unknown): value is GroundFire {
  return (
    isRecord(value) &&
    isListOf(value.patches, groundFireConfig.capacity, isValidPatch) &&
    isNumberIn(value.tick, 0, groundFireConfig.tick) &&
    value.tick !== groundFireConfig.tick
  );
}

/** Burns the enemies who stand in a fire patch, silently and with few death effects however many fall. */
export function stepGroundFire(game: WrackfenGame, dt: number): void {
  if (game.state.phase !== "playing") return;
  let deathsShown = 0;
  burnGround(
    game.state,
    dt,
    (from, to) => game.fuelSight(from, to),
    (enemy, amount, patch) => {
      const lethal = enemy.hp <= amount;
      game.damageEnemy(enemy, amount, { silent: true, from: patch });
      game.graphics.burnEnemy(enemy);
      if (lethal && enemy.hp <= 0 && deathsShown++ < deathsShownPerStep) game.graphics.death(enemy, false);
    },
  );
}
