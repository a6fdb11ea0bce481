import type { WrackfenGame } from "../../core/game";
import { distanceAhead, distanceAside, type Point, planarDistance } from "../../core/geometry";
import { type RunState, ruleStep } from "../../core/run-state";
import type { AccessGrid } from "../../core/street/access-grid";
import type { Sight } from "../../core/street/sight";
import { hostilesNear } from "../enemies/crowds";
import type { Enemy } from "../enemies/enemy";
import { igniteBarrel } from "./ground-fire";
import { districtBlastScale } from "./hazards";

/** A red barrel: it goes off only while a crowd stands around it. */
export interface FuelDrum {
  id: number;
  x: number;
  z: number;
  hp: number;
  phase: "sealed" | "burning" | "spent";
  fuse: number; // seconds
}

export const fuelDrumConfig = {
  capacity: 8,
  hp: 55,
  maxHit: 20,
  minimum: 6, // hostiles near it
  radius: 9, // m
  fuse: 1.2, // s
  chainFuse: 0.65, // s
  damage: 460,
  playerDamage: 18,
  bodyRadius: 0.48, // m, for shots
  halfWidth: 0.45, // m, for walking
} as const;

const crowdRadius = fuelDrumConfig.radius - 1;
const rimFalloff = 0.4; // share of the damage lost at the rim
const explosionsPerStep = 2;
const drumSpacing = 3.5; // m

/** Automatic aim shoots no drum this near the hero, and none while a hostile is upon him. */
export const drumAimConfig = { safeDistance: fuelDrumConfig.radius + 2, pressed: 5 } as const; // m

// biome-ignore format: a pair for each arm of the crossing
const drumPoints: readonly Point[] = [
  { x: -4, z: -15 }, { x: -4, z: -20 },
  { x: 4, z: 19 }, { x: 4, z: 24 },
  { x: -20, z: 4 }, { x: -25, z: 4 },
  { x: 20, z: -4 }, { x: 25, z: -4 },
];

export function placeFuelDrums(access: AccessGrid, player: Point): FuelDrum[] {
  const drums: FuelDrum[] = [];
  for (const { x, z } of drumPoints) {
    const spot = access.place(x, z);
    if (!spot || planarDistance(spot, player) < fuelDrumConfig.radius) continue;
    if (drums.some((drum) => planarDistance(drum, spot) < drumSpacing)) continue;
    drums.push({ id: drums.length, ...spot, hp: fuelDrumConfig.hp, phase: "sealed", fuse: 0 });
  }
  return drums;
}

function crowdNearDrum(drum: FuelDrum, enemies: readonly Enemy[], sight: Sight): boolean {
  return hostilesNear(drum, enemies, crowdRadius, sight).length >= fuelDrumConfig.minimum;
}

/** Without a crowd a drum holds, one hit from burning. */
function reseal(drum: FuelDrum): void {
  drum.phase = "sealed";
  drum.hp = 1;
}

/** True when the drum starts burning. */
export function damageFuelDrum(
  drum: FuelDrum,
  amount: number,
  enemies: readonly Enemy[],
  sight: Sight,
  chain = false,
): boolean {
  if (drum.phase !== "sealed" || !Number.isFinite(amount) || amount <= 0) return false;
  drum.hp = Math.max(0, drum.hp - Math.min(amount, fuelDrumConfig.maxHit));
  if (drum.hp > 0) return false;
  if (!crowdNearDrum(drum, enemies, sight)) {
    reseal(drum);
    return false;
  }
  drum.phase = "burning";
  drum.fuse = chain ? fuelDrumConfig.chainFuse : fuelDrumConfig.fuse;
  return true;
}

/** An explosion counts as one hit on every drum that it reaches. */
export function igniteDrumsInRadius(
  drums: readonly FuelDrum[],
  centre: Point,
  radius: number,
  sight: Sight,
  enemies: readonly Enemy[],
): void {
  for (const drum of drums) {
    if (planarDistance(centre, drum) > radius || !sight(centre, drum)) continue;
    damageFuelDrum(drum, fuelDrumConfig.hp, enemies, sight, true);
  }
}

/** Burns the fuses down and answers the drums that explode; any beyond two wait for the next step. */
export function updateBurningDrums(
  drums: readonly FuelDrum[],
  dt: number,
  enemies: readonly Enemy[],
  sight: Sight,
): FuelDrum[] {
  const exploding: FuelDrum[] = [];
  const elapsed = ruleStep(dt);
  if (elapsed === 0) return exploding;
  for (const drum of drums) {
    if (drum.phase !== "burning") continue;
    drum.fuse = Math.max(0, drum.fuse - elapsed);
    if (drum.fuse > 0) continue;
    if (!crowdNearDrum(drum, enemies, sight)) reseal(drum);
    else if (exploding.length < explosionsPerStep) {
      drum.phase = "spent";
      exploding.push(drum);
    }
  }
  return exploding;
}

/** The nearest unspent drum on a shot line. */
export function drumOnRay(
  drums: readonly FuelDrum[],
  origin: Point,
  angle: number,
  length: number,
  width: number,
): { drum: FuelDrum; along: number } | undefined {
  let nearest: { drum: FuelDrum; along: number } | undefined;
  for (const drum of drums) {
    const along = distanceAhead(origin, angle, drum);
    if (drum.phase === "spent" || along <= 0 || along >= (nearest?.along ?? length)) continue;
    if (distanceAside(origin, angle, drum) < fuelDrumConfig.bodyRadius + width) nearest = { drum, along };
  }
  return nearest;
}

/** The drum, or one that it would set off, stands too near the hero. */
function endangersHero(drum: FuelDrum, drums: readonly FuelDrum[], hero: Point): boolean {
  return drums.some(
    (other) =>
      other.phase !== "spent" &&
      planarDistance(drum, other) <= fuelDrumConfig.radius &&
      planarDistance(hero, other) < drumAimConfig.safeDistance,
  );
}

/** The drum that automatic aim should shoot: in a crowd, and safely far from the hero. */
export function pickFuelDrumTarget(
  run: RunState,
  range: number,
  sight: Sight,
  onScreen: (drum: FuelDrum) => boolean,
): FuelDrum | undefined {
  const { player, zombies, fuelDrums = [] } = run;
  if (hostilesNear(player, zombies, drumAimConfig.pressed, sight).length > 0) return;
  let best: FuelDrum | undefined;
  let largest = fuelDrumConfig.minimum - 1;
  for (const drum of fuelDrums) {
    if (drum.phase !== "sealed" || planarDistance(player, drum) > range) continue;
    if (endangersHero(drum, fuelDrums, player) || !onScreen(drum) || !sight(player, drum)) continue;
    const crowd = hostilesNear(drum, zombies, crowdRadius, sight).length;
    if (crowd <= largest) continue;
    largest = crowd;
    best = drum;
  }
  return best;
}

export function damageDrum(this: WrackfenGame, drum: FuelDrum, damage: number): void {
  if (!damageFuelDrum(drum, damage, this.state.zombies, (from, to) => this.fuelSight(from, to))) return;
  this.ui.toast("FUEL IGNITED / KEEP CLEAR");
  this.audio.notify();
  this.saveCheckpoint();
}

function explode(game: WrackfenGame, drum: FuelDrum, sight: Sight): void {
  const run = game.state;
  const { radius, damage, playerDamage } = fuelDrumConfig;
  for (const enemy of hostilesNear(drum, run.zombies, radius, sight)) {
    const falloff = 1 - (rimFalloff * planarDistance(drum, enemy)) / radius;
    game.damageEnemy(enemy, damage * districtBlastScale(run) * falloff, { knockback: true, silent: true });
  }
  if (planarDistance(drum, run.player) < radius && sight(drum, run.player)) game.hurt(playerDamage, "barrel", drum);
  igniteDrumsInRadius(run.fuelDrums ?? [], drum, radius, sight, run.zombies);
  game.blastStreetHazards(drum, radius, damage);
  game.graphics.fuelExplosion(drum.x, drum.z, igniteBarrel(run, drum, sight));
  game.audio.fuelExplosion();
  game.impactVibration("blast", drum, radius);
}

export function updateFuelDrums(this: WrackfenGame, dt: number): void {
  const run = this.state;
  if (!run.fuelDrums || this.practice || run.phase !== "playing" || this.divineControlsLocked) return;
  const sight: Sight = (from, to) => this.fuelSight(from, to);
  const due = updateBurningDrums(run.fuelDrums, dt, run.zombies, sight);
  for (const drum of due) {
    // The first explosion of a step may have taken the second one's crowd.
    if (crowdNearDrum(drum, run.zombies, sight)) explode(this, drum, sight);
    else reseal(drum);
  }
  if (due.length > 0) this.saveCheckpoint();
}
