import type { WrackfenGame } from "../../core/game";
import { type Point, pointAlong } from "../../core/geometry";
import { heroSees } from "../../core/street/physics";
import { isHostile } from "../../core/tables";
import { type Enemy, hitRadius } from "../enemies/enemy";
import { drumOnRay, type FuelDrum } from "../hazards/fuel-drums";
import { hazardOnRay } from "../hazards/hazards";
import { breachBeltDamage, type KitId, kitConfig, kitDamage, kitForWeapon, pinEnemy } from "./kits";

interface ShotHit {
  enemy: Enemy;
  along: number; // m from the shot's origin
}

/** The rays of one trigger pull: one for each turn from each side. */
export interface Volley {
  damage: number; // of each ray, before the damage upgrade
  range: number;
  width: number;
  color: number;
  pierce?: boolean;
  noProps?: boolean; // passes drums and hazards, and hits as energy
  sides?: readonly number[]; // m to the right
  turns?: readonly number[]; // rad
}

type KitWeapon = "rifle" | "machinegun";

interface Ray extends Point {
  angle: number;
  damage: number;
  pierce: boolean;
  energy: boolean;
  kitWeapon?: KitWeapon; // only where kits act
  kit?: KitId;
  stop: number; // m to the wall, then to whatever ends the ray sooner
  victims: number;
}

const trace = { start: 0.8, startShare: 0.4, beamWidth: 0.13, beamLife: 0.13, wallSlack: 0.001 } as const;
const reachSlack = 0.1; // m
const followThroughKits: readonly (KitId | undefined)[] = ["rifle", "machinegun-pierce"];
const straight = [0] as const;

const ray: Ray = { x: 0, z: 0, angle: 0, damage: 0, pierce: false, energy: false, stop: 0, victims: 0 };

function byDistanceAlong(a: ShotHit, b: ShotHit): number {
  return a.along - b.along;
}

/** Finds who stands on a shot's line, reusing its records from shot to shot. */
export class ShotLineTargets {
  readonly hits: ShotHit[] = [];
  private readonly pool: ShotHit[] = [];

  get capacity(): number {
    return this.pool.length;
  }

  /** The hostiles on a line, nearest first; valid only until the next call. */
  collect(
    enemies: readonly Enemy[],
    x: number,
    z: number,
    angle: number,
    length: number,
    width: number,
  ): readonly ShotHit[] {
    const { hits, pool } = this;
    hits.length = 0;
    if (!Number.isFinite(x + z + angle + length + width) || width < 0) return hits;
    const sin = Math.sin(angle);
    const cos = Math.cos(angle);
    for (const enemy of enemies) {
      const along = (enemy.x - x) * sin + (enemy.z - z) * cos;
      if (!(along > 0 && along < length && isHostile(enemy))) continue;
      const across = Math.abs((enemy.x - x) * cos - (enemy.z - z) * sin);
      if (across >= hitRadius(enemy.kind) + width) continue;
      if (hits.length === this.capacity) pool.push({ enemy, along });
      const hit = pool[hits.length];
      hit.enemy = enemy;
      hit.along = along;
      hits.push(hit);
    }
    return hits.sort(byDistanceAlong);
  }
}

/** No wall keeps a blade, a flame or an arc from the enemy. */
export function isInReach(game: WrackfenGame, enemy: Enemy): boolean {
  return heroSees(game, enemy, reachSlack);
}

export function fireVolley(game: WrackfenGame, volley: Volley, heading: number, kitWeapon?: KitWeapon): void {
  const { sides = straight, turns = straight } = volley;
  const damage = volley.damage * game.state.upgrades.damage; // a kill by the first ray may raise it for the next shot
  for (const side of sides) {
    for (const turn of turns) game.shootRay(heading + turn, damage, volley, side, kitWeapon);
  }
}

/** One hitscan ray of a volley, from `side` metres to the hero's right. */
export function shootRay(
  this: WrackfenGame,
  angle: number,
  damage: number,
  volley: Volley,
  side: number,
  kitWeapon?: KitWeapon,
): void {
  const run = this.state;
  const { range, width, color, pierce = false, noProps = false } = volley;
  const sin = Math.sin(angle);
  const cos = Math.cos(angle);
  ray.x = run.player.x + cos * side;
  ray.z = run.player.z - sin * side;
  const wall = this.wallDistance(ray.x, ray.z, ray.x + sin * range, ray.z + cos * range, this.shotSurface);
  ray.angle = angle;
  ray.damage = damage;
  ray.pierce = pierce;
  ray.energy = noProps;
  ray.kitWeapon = run.player.vehicle || this.practice ? undefined : kitWeapon;
  ray.kit = ray.kitWeapon && kitForWeapon(run, ray.kitWeapon);
  ray.stop = wall;
  ray.victims = 0;

  const hitsProps = !this.practice && !noProps;
  const drum = hitsProps && run.fuelDrums ? drumOnRay(run.fuelDrums, ray, angle, wall, width) : undefined;
  const hazard = hitsProps ? hazardOnRay(run, this.hazardSites, ray, angle, wall, width) : undefined;
  const hazardAlong = hazard?.along ?? Infinity;
  const hits = this.shotTargets.collect(run.zombies, ray.x, ray.z, angle, wall, width);
  hitEnemies(this, hits, Math.min(drum?.along ?? Infinity, hazardAlong));
  if (drum && (pierce || (drum.along < ray.stop && drum.along <= hazardAlong))) {
    hitDrum(this, drum.drum);
    if (!pierce) ray.stop = drum.along;
  }
  if (hazard && (pierce || hazard.along <= ray.stop)) {
    this.damageStreetHazard(hazard.hazard, damage);
    if (!pierce) ray.stop = hazard.along;
  }
  drawRay(this, color, ray.stop >= wall - trace.wallSlack);
}

/** The share of its damage that the ray still carries. */
function followThrough(): number {
  return ray.victims > 0 && followThroughKits.includes(ray.kit) ? kitConfig.rifleFollowThrough : 1;
}

/** `cover` is the distance to the first drum or hazard, which shields those behind it from a bullet. */
function hitEnemies(game: WrackfenGame, hits: readonly ShotHit[], cover: number): void {
  const mostVictims = followThroughKits.includes(ray.kit) ? 2 : 1;
  for (const { enemy, along } of hits) {
    if (!ray.pierce && along > cover) return;
    hitEnemy(game, enemy);
    ray.victims++;
    if (ray.pierce || ray.victims < mostVictims) continue;
    ray.stop = along;
    return;
  }
}

function hitEnemy(game: WrackfenGame, enemy: Enemy): void {
  const run = game.state;
  if (run.player.vehicle) {
    game.damageEnemy(enemy, ray.damage, { knockback: ray.pierce, energy: ray.energy });
    return;
  }
  const before = enemy.hp;
  const kitFactor = ray.kitWeapon ? kitDamage(run, ray.kitWeapon, enemy) : 1;
  game.damageWithWeapon(enemy, ray.damage * followThrough() * kitFactor, { knockback: ray.pierce, energy: ray.energy });
  if (ray.kit === "machinegun" && enemy.hp < before) pinEnemy(enemy);
}

/** A drum takes one hit from a trigger pull, however many rays cross it. */
function hitDrum(game: WrackfenGame, drum: FuelDrum): void {
  if (game.shotDrums.has(drum.id)) return;
  game.shotDrums.add(drum.id);
  game.damageDrum(drum, ray.damage * followThrough() * (ray.kit === "machinegun-pierce" ? breachBeltDamage : 1));
}

function drawRay({ graphics, state, shotSurface }: WrackfenGame, color: number, reachedWall: boolean): void {
  const { x: x1, z: z1 } = pointAlong(ray, ray.angle, Math.min(trace.start, trace.startShare * ray.stop));
  const { x: x2, z: z2 } = pointAlong(ray, ray.angle, ray.stop);
  if (state.player.weapon === "plasma" && !state.player.vehicle) {
    graphics.plasmaBolt(x1, z1, x2, z2);
  } else if (ray.pierce) {
    graphics.beam(x1, z1, x2, z2, color, trace.beamWidth, trace.beamLife);
  } else {
    graphics.bullet(x1, z1, x2, z2, color);
    if (reachedWall && shotSurface.hit) graphics.wallHit(shotSurface.x, shotSurface.z, shotSurface.nx, shotSurface.nz);
  }
}
