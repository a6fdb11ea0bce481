import type { WrackfenGame } from "../../core/game";
import { type Point, planarDistance, pointAlong } from "../../core/geometry";
import type { Sight } from "../../core/street/sight";
import { isOnScreen } from "../../core/street/street-view";
import { enemyKindTable } from "../../core/tables";
import { damageFuelDrum, type FuelDrum, fuelDrumConfig } from "../hazards/fuel-drums";
import { armsReach, bodyRadius, type Enemy } from "./enemy";
import { chargeLaneLength, chargeSpeed, type EnemyIntent, endCharge, isWallStunned } from "./intents";

/** The first drum in a charger's path, and the metres that it runs before they touch. */
interface FuelContact {
  drum: FuelDrum;
  travel: number;
}

const heroReach = { onFoot: 0.55, riding: 1.4 } as const; // m
const runUp = 3; // m back along its lane, where a charge that grazes the hero still came from
const wallCrash = { probe: 2, perSize: 0.4, gap: 0.3, strikeShort: 0.08 } as const; // m
const drumCrash = { longestStep: 0.05, slack: 0.025, damage: 55 } as const; // s, m
const drumHint = { range: 18, height: 1.1 } as const; // m
const strikeRadii = { hero: 1.1, wall: 1.65, drum: 1.4 } as const; // m
const signs = [-1, 1] as const;

/** The way to a drum's flat side, for a circle at `across` and `along` that side, moving at these rates. */
function travelToSide(across: number, along: number, acrossRate: number, alongRate: number, radius: number): number {
  const { halfWidth } = fuelDrumConfig;
  const travel = (Math.sign(across) * (halfWidth + radius) - across) / acrossRate;
  return travel >= 0 && Math.abs(along + travel * alongRate) <= halfWidth ? travel : Infinity;
}

/** The way that a circle runs along a heading before it touches a drum's box; infinite if it passes. */
function travelToDrum(from: Point, heading: number, radius: number, drum: Point): number {
  const { halfWidth } = fuelDrumConfig;
  const x = from.x - drum.x;
  const z = from.z - drum.z;
  const dx = Math.sin(heading);
  const dz = Math.cos(heading);
  if (x * dx + z * dz > 0) return Infinity; // behind it
  if (Math.hypot(Math.max(0, Math.abs(x) - halfWidth), Math.max(0, Math.abs(z) - halfWidth)) <= radius) return 0;
  let travel = Math.min(travelToSide(x, z, dx, dz, radius), travelToSide(z, x, dz, dx, radius));
  for (const signX of signs) {
    for (const signZ of signs) {
      const ahead = (signX * halfWidth - x) * dx + (signZ * halfWidth - z) * dz;
      const aside = (signX * halfWidth - x) * dz - (signZ * halfWidth - z) * dx;
      if (ahead < 0 || Math.abs(aside) > radius) continue;
      travel = Math.min(travel, ahead - Math.sqrt(radius ** 2 - aside ** 2));
    }
  }
  return travel;
}

/** Sweeps a charger along its lane against the fuel drums. */
export class FuelContactTrace {
  trace(charger: Enemy, drums: readonly FuelDrum[], sight: Sight): FuelContact | null {
    const { intent } = charger;
    const lane = chargeLaneLength(intent);
    if (charger.kind !== "charger" || charger.hp <= 0 || !intent || intent.hit || lane <= 0) return null;
    let contact: FuelContact | null = null;
    for (const drum of drums) {
      const travel = travelToDrum(charger, intent.heading, bodyRadius(charger.kind), drum);
      const first: boolean = contact ? travel < contact.travel : travel <= lane;
      if (first && sight(charger, drum)) contact = { drum, travel };
    }
    return contact;
  }
}

function warnOfDrum(game: WrackfenGame, drum: FuelDrum): void {
  const run = game.state;
  game.fuelThreats.add(drum.id);
  if (game.fuelBaitExplained || run.phase !== "playing" || planarDistance(drum, run.player) >= drumHint.range) return;
  if (!isOnScreen(game.graphics.camera, drum.x, drum.z, drumHint.height)) return;
  game.fuelBaitExplained = true;
  game.ui.toast("SKARN / FUEL IN ITS PATH. KEEP CLEAR.");
}

/** True when the charge has ended on the hero. */
function runIntoHero(game: WrackfenGame, charger: Enemy, charge: EnemyIntent): boolean {
  const hero = game.state.player;
  const reach = (hero.vehicle ? heroReach.riding : heroReach.onFoot) + armsReach(charger.kind);
  if (charge.hit || planarDistance(charger, hero) >= reach) return false;
  charge.hit = true;
  game.hurt(enemyKindTable[charger.kind].damage, "charge", pointAlong(charger, charge.heading, -runUp));
  game.graphics.enemyStrike("charge", charger.x, charger.z, strikeRadii.hero);
  return endCharge(charger);
}

/** True when the charge has ended against a wall. */
function runIntoWall(game: WrackfenGame, charger: Enemy, { heading }: EnemyIntent): boolean {
  const probe = pointAlong(charger, heading, wallCrash.probe);
  const open = game.wallDistance(charger.x, charger.z, probe.x, probe.z);
  if (open >= wallCrash.perSize * enemyKindTable[charger.kind].size + wallCrash.gap) return false;
  endCharge(charger, true);
  if (isWallStunned(charger)) {
    const wall = pointAlong(charger, heading, open - wallCrash.strikeShort);
    game.graphics.enemyStrike("charge", wall.x, wall.z, strikeRadii.wall);
    game.audio.enemyCrash();
  }
  return true;
}

function runIntoDrum(game: WrackfenGame, charger: Enemy, { drum, travel }: FuelContact, dt: number): void {
  const run = game.state;
  const stride = chargeSpeed * Math.min(drumCrash.longestStep, dt) + drumCrash.slack;
  if (run.phase !== "playing" || dt <= 0 || travel > stride) return;
  endCharge(charger, true);
  game.graphics.enemyStrike("charge", drum.x, drum.z, strikeRadii.drum);
  game.audio.enemyCrash();
  if (!damageFuelDrum(drum, drumCrash.damage, run.zombies, (from, to) => game.fuelSight(from, to))) return;
  game.ui.toast("SKARN RUPTURED FUEL / CLEAR THE ORANGE RING", 1, "warning");
  game.saveCheckpoint();
}

function drumInLane(game: WrackfenGame, charger: Enemy): FuelContact | null {
  const drums = game.state.fuelDrums;
  if (!drums || game.practice || game.divineMoment) return null;
  return game.fuelContact.trace(charger, drums, (from, to) => game.fuelSight(from, to));
}

/** Warns of a drum in the lane, and ends a running charge on the first thing that it meets. */
export function stepCharge(game: WrackfenGame, charger: Enemy, charge: EnemyIntent, sees: boolean, dt: number): void {
  const contact = drumInLane(game, charger);
  if (contact?.drum.phase === "sealed") warnOfDrum(game, contact.drum);
  if (charge.phase !== "active") return;
  if ((sees && runIntoHero(game, charger, charge)) || runIntoWall(game, charger, charge)) return;
  if (contact) runIntoDrum(game, charger, contact, dt);
}
