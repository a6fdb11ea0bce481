import type { WrackfenGame } from "../../core/game";
import { angleDifference, clampNumber, offHeading, type Point, planarDistance } from "../../core/geometry";
import { dailyRandom } from "../../core/progress/daily";
import type { RunState } from "../../core/run-state";
import {
  type EnemyKind,
  enemyKindTable,
  isHostile,
  type PickupKind,
  type WeaponKind,
  weaponTable,
} from "../../core/tables";
import { focusCompanion } from "../companion/companion";
import { applyKillMilestones } from "../supplies/milestones";
import { isPickupNeeded, neededDrop } from "../supplies/pickups";
import { startPlasmaCombo } from "../weapons/plasma-combo";
import type { Enemy } from "./enemy";
import { exposedBonus, exposedFraction, inBlindSide } from "./exposure";
import { disruptSummon } from "./intents";

export type DamageClass = "energy" | "heavy" | "flame" | "melee" | "round";

export const armoredConfig = {
  turnRate: 1.25, // rad/s
  halfAngle: 1.2, // rad
  damageMultiplier: 0.5,
  shownWithin: 12, // m from the hero: the arc that marks the shield
} as const;
const killDropGap = 8; // s

const leastTurnDistance = 0.001; // m
const hitConfig = { flash: 0.18, impulse: 2, finisherMargin: 0.35 } as const; // s, N s, m
const plasmaMark = { radiusPerSize: 0.65, color: 0x6edafa } as const;

const dropChances: Readonly<Record<EnemyKind, number>> = {
  walker: 0.012,
  runner: 0.012,
  armored: 0.045,
  spitter: 0.045,
  cycler: 0.045,
  charger: 0.045,
  oskid: 0.045,
  howler: 0.045,
  brute: 0.06,
  founder: 0,
  boss: 0,
};
const dropConfig = { bruteCells: 0.3, lowHealth: 0.3 } as const; // shares

const impulse = { x: 0, y: 0 };

interface Hit {
  knockback?: boolean; // pushes a survivor away, and an armoured front doesn't blunt it
  energy?: boolean; // looks like a purge, and no finisher follows
}

interface EnemyHit extends Hit {
  silent?: boolean; // no flash, sound or radio quip
  keepRecord?: boolean; // leaves the dead in the run's list, for the caller to take out
  exposed?: boolean; // finds an opening, and so takes more
  from?: Point; // where the attack comes from, for armoured fronts; else the hero
}

interface WeaponHit extends Hit {
  weapon?: WeaponKind; // else the one in hand
}

/** Decides how a hit and a death look. */
export function damageClass(weapon: WeaponKind, inVehicle: boolean, purge: boolean): DamageClass {
  if (purge || weapon === "plasma" || weapon === "saber" || weapon === "transitioner") return "energy";
  if (inVehicle || weapon === "shotgun" || weapon === "rocket") return "heavy";
  if (weapon === "flamethrower") return "flame";
  return weaponTable[weapon].melee ? "melee" : "round";
}

/** The enemy's new heading; only the armoured kind needs time to turn. */
export function turnToward(enemy: Enemy, target: Point, dt: number): number {
  const dx = target.x - enemy.x;
  const dz = target.z - enemy.z;
  if (!Number.isFinite(dt + dx + dz) || dt <= 0 || dx * dx + dz * dz < leastTurnDistance ** 2) return enemy.angle;
  const bearing = Math.atan2(dx, dz);
  if (enemy.kind !== "armored") return bearing;
  const limit = armoredConfig.turnRate * dt;
  return angleDifference(enemy.angle + clampNumber(angleDifference(bearing, enemy.angle), -limit, limit), 0);
}

function isArmoredFront(enemy: Enemy, attacker: Point): boolean {
  return enemy.kind === "armored" && offHeading(enemy, attacker) < armoredConfig.halfAngle;
}

/** What a kill leaves behind, by two rolls in [0, 1). */
export function killDrop(run: RunState, kind: EnemyKind, roll: number, pickRoll: number): PickupKind | undefined {
  if (roll >= dropChances[kind]) return;
  if (kind === "brute" && pickRoll < dropConfig.bruteCells && isPickupNeeded(run, "transitioner"))
    return "transitioner";
  if (run.player.hp >= run.upgrades.maxHp * dropConfig.lowHealth) return neededDrop(run, pickRoll);
  return isPickupNeeded(run, "grenade") ? "grenade" : undefined;
}

/** A kill takes the enemy out of the run's list unless `keepRecord`, so loop over a copy. */
export function damageEnemy(this: WrackfenGame, enemy: Enemy, amount: number, hit: EnemyHit = {}): void {
  const { knockback, energy = false, silent, keepRecord, exposed = false, from = this.state.player } = hit;
  if (!isHostile(enemy)) return;
  if (this.practice?.counterplay && !this.practice.counterattack(enemy, exposed)) return;
  const blunted = amount > 0 && !knockback && isArmoredFront(enemy, from);
  enemy.hp -= amount * (blunted ? armoredConfig.damageMultiplier : 1) * (exposed ? exposedBonus.multiplier : 1);
  enemy.hit = hitConfig.flash;
  if (!silent) {
    this.graphics.hitEnemy(enemy, blunted, energy, exposed);
    this.audio.hit(blunted);
  }
  if (enemy.hp > 0) {
    if (knockback) knockBack(this, enemy);
    return;
  }
  if (!silent) this.graphics.death(enemy, energy);
  countKill(this.state, enemy);
  removeEnemy(this, enemy, keepRecord);
  if (this.practice) return;
  announceMilestones(this);
  if (!silent && !this.divineMoment) this.dialogue.defeated(enemy, this.state);
  dropSupply(this, enemy);
}

function knockBack(game: WrackfenGame, enemy: Enemy): void {
  const { player } = game.state;
  const body = game.enemyBodies.get(enemy.id);
  const distance = planarDistance(player, enemy);
  if (!body || distance === 0) return;
  impulse.x = ((enemy.x - player.x) / distance) * hitConfig.impulse;
  impulse.y = ((enemy.z - player.z) / distance) * hitConfig.impulse;
  body.applyLinearImpulse(impulse, body.getWorldCenter(), true);
}

function countKill(run: RunState, { kind }: Enemy): void {
  run.kills++;
  run.waveKills++;
  run.score += enemyKindTable[kind].score;
  if (kind === "boss") run.bossDefeated = true;
}

/** Takes an enemy's body out of the street, and its record out of the run unless that is to be kept. */
export function removeEnemy(game: WrackfenGame, enemy: Enemy, keepRecord = false): void {
  const body = game.enemyBodies.get(enemy.id);
  if (body) game.physics.destroyBody(body);
  game.enemyBodies.delete(enemy.id);
  if (keepRecord) return;
  const index = game.state.zombies.indexOf(enemy);
  if (index >= 0) game.state.zombies.splice(index, 1);
}

function announceMilestones(game: WrackfenGame): void {
  for (const count of applyKillMilestones(game.state)) {
    game.ui.killReward(game.state, count);
    game.audio.notify();
    game.requestCheckpoint();
  }
}

function dropSupply(game: WrackfenGame, enemy: Enemy): void {
  const run = game.state;
  if (run.time < game.killSupplyReadyAt) return;
  const kind = killDrop(run, enemy.kind, dailyRandom(run), dailyRandom(run));
  if (kind && game.addPickup(kind, enemy.x, enemy.z)) game.killSupplyReadyAt = run.time + killDropGap;
}

/** A hit by the hero's own weapon: it finds openings, marks its victim and may end in a finisher. */
export function damageWithWeapon(this: WrackfenGame, enemy: Enemy, amount: number, hit: WeaponHit = {}): void {
  const run = this.state;
  const { knockback, energy, weapon = run.player.weapon } = hit;
  const before = enemy.hp;
  const exposed = exposedFraction(enemy) > 0 || inBlindSide(enemy, run.player);
  this.damageEnemy(enemy, amount, { knockback, energy, exposed });
  if (enemy.hp >= before) return;
  focusCompanion(run, enemy);
  if (weapon === "flamethrower") this.graphics.burnEnemy(enemy);
  if (!this.practice) {
    if (weapon === "plasma") markWithPlasma(this, enemy);
    if (enemy.hp <= 0 && !energy && !this.divineMoment) offerFinisher(this, enemy);
    this.dialogue.snivelerEngaged(enemy, run);
  }
  if (disruptSummon(enemy, before - enemy.hp)) this.audio.tone(880, 0.14, 0.12, "triangle", 330);
}

function markWithPlasma(game: WrackfenGame, enemy: Enemy): void {
  if (!startPlasmaCombo(game.state, enemy)) return;
  game.graphics.ring(enemy.x, enemy.z, enemyKindTable[enemy.kind].size * plasmaMark.radiusPerSize, plasmaMark.color);
}

function offerFinisher(game: WrackfenGame, enemy: Enemy): void {
  const clear = (from: Point, to: Point) => game.supplyAccess.clearRoute(from, to, hitConfig.finisherMargin);
  if (game.graphics.combatBeat(game.state, enemy, clear)) game.audio.alleyFinish(game.state.player.weapon, false);
}
