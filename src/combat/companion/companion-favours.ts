import { type Point, planarDistance } from "../../core/geometry";
import { isFighting, type Pickup, type RunState } from "../../core/run-state";
import { aboveZero } from "../../core/saves/fields";
import type { PickupKind } from "../../core/tables";
import type { EscortRecord } from "../../missions/kit/escort";
import { survivorFor } from "../../missions/rescues/survivor";
import { ammoHeld, threatsWithin } from "../weapons/loadout";
import { type CompanionRecord, type CompanionView, isCompanionIdle, isGreeting, isInPlainView } from "./companion";

export const favourKinds = { cover: "Cover me", marrek: "Protect Marrek", supplies: "Find supplies" } as const;

export type FavourKind = keyof typeof favourKinds;

/** The one piece of help that the hero asks for in a visit. */
export interface CompanionFavour {
  kind: FavourKind;
  remaining: number; // seconds
  shots?: number; // free attacks made
  pickup?: number; // id of the marked supply
}

export const favourConfig = {
  duration: 10, // s
  range: 18, // m to a supply
  shots: 3, // free attacks
  battery: 2, // s that he must have left
  marrek: 12, // m from the hero
} as const;

/** What the hero takes for danger. Distances in metres. */
const danger = { watch: 16, near: 7, crowd: 5, close: 3, health: 0.55, toMarrek: 4 } as const;

/** Below these the hero is short of something; health as a share. */
const shortage = { health: 0.65, urgentHealth: 0.4, shield: 25, plasma: 20, rocket: 2, machinegun: 50 } as const;
const heavyWeapons = ["plasma", "rocket", "machinegun"] as const;

export function isHealthBelow({ player, upgrades }: RunState, share: number): boolean {
  return player.hp < upgrades.maxHp * share;
}

/** Idle, with battery and attacks enough to begin something. */
export function hasTimeToSpare(companion: CompanionRecord): boolean {
  return isCompanionIdle(companion) && companion.attacks > 0 && companion.remaining > favourConfig.battery;
}

function canAskFavour(run: RunState): boolean {
  const { companion } = run;
  return companion !== undefined && isFighting(run) && !companion.favourUsed && hasTimeToSpare(companion);
}

/** Marrek, while he follows the hero closely. */
function marrekNearby({ district, rescue, player }: RunState): EscortRecord | undefined {
  if (rescue?.phase !== "escort" || survivorFor(district).name !== "Marrek") return;
  return planarDistance(player, rescue) <= favourConfig.marrek ? rescue : undefined;
}

export function protectedPerson(run: RunState): EscortRecord | undefined {
  return run.companion?.favour?.kind === "marrek" ? marrekNearby(run) : undefined;
}

/** Wobbin guards somebody: his attacks are free, and he neither jams nor links. */
export function isOnWatch({ favour }: CompanionRecord): boolean {
  return favour !== undefined && favour.kind !== "supplies";
}

export function supplyWanted(run: RunState, kind: PickupKind): boolean {
  const { player } = run;
  if (kind === "health") return isHealthBelow(run, shortage.health);
  if (kind === "shield") return player.shield < shortage.shield;
  if (kind !== "transitioner" && !heavyWeapons.some((weapon) => weapon === kind)) return false;
  const runsDry = heavyWeapons.every((weapon) => ammoHeld(run, weapon) < shortage[weapon]);
  return runsDry && !player.vehicle && player.cells <= 0;
}

function bestSupply(run: RunState, accepts: (pickup: Pickup) => boolean): Pickup | undefined {
  const away = (point: Point) => planarDistance(run.player, point);
  const urgency = (pickup: Pickup) => Number(pickup.kind === "health" && isHealthBelow(run, shortage.urgentHealth));
  return run.pickups
    .filter((pickup) => supplyWanted(run, pickup.kind) && away(pickup) <= favourConfig.range && accepts(pickup))
    .sort((a, b) => urgency(b) - urgency(a) || away(a) - away(b) || a.id - b.id)[0];
}

/** Takes the visit's one favour; false when it can't be had, and then it may be asked again. */
function askFavour(run: RunState, kind: FavourKind, accepts: (pickup: Pickup) => boolean = () => true): boolean {
  const { companion } = run;
  if (!companion || !canAskFavour(run) || (kind === "marrek" && !marrekNearby(run))) return false;
  const supply = kind === "supplies" ? bestSupply(run, accepts) : undefined;
  if (kind === "supplies" && !supply) return false;
  companion.favourUsed = true;
  companion.greeting = 0;
  companion.favour = { kind, remaining: Math.min(favourConfig.duration, companion.remaining), pickup: supply?.id };
  return true;
}

function neededFavour(run: RunState, view: CompanionView): FavourKind {
  const seen = threatsWithin(run, run.zombies, danger.watch).filter((enemy) => view.visible(enemy));
  const marrek = marrekNearby(run);
  if (marrek && seen.some((enemy) => planarDistance(marrek, enemy) <= danger.toMarrek && view.clear(marrek, enemy)))
    return "marrek";
  const near = threatsWithin(run, seen, danger.near).filter((enemy) => view.clear(run.player, enemy));
  const cornered = isHealthBelow(run, danger.health) && threatsWithin(run, near, danger.close).length > 0;
  return cornered || near.length >= danger.crowd ? "cover" : "supplies";
}

/** Asks for the help that the hero needs most, and answers it when it was granted. */
export function pickFavour(run: RunState, view: CompanionView): FavourKind | undefined {
  const { companion, player } = run;
  if (!companion || !canAskFavour(run) || isGreeting(companion) || !isInPlainView(view, player, companion)) return;
  const kind = neededFavour(run, view);
  return askFavour(run, kind, (pickup) => isInPlainView(view, player, pickup)) ? kind : undefined;
}

/** The pickup that a supplies favour leads to, while it is still wanted. */
export function favourPickup(run: RunState): Pickup | undefined {
  const favour = run.companion?.favour;
  if (favour?.kind !== "supplies" || favour.remaining <= 0) return;
  return run.pickups.find((pickup) => pickup.id === favour.pickup && supplyWanted(run, pickup.kind));
}

export function tickFavour(run: RunState, dt: number): void {
  const { companion } = run;
  if (!companion?.favour) return;
  const { favour } = companion;
  favour.remaining -= dt;
  const lapsed = (favour.kind === "marrek" && !marrekNearby(run)) || (favour.kind === "supplies" && !favourPickup(run));
  if (favour.remaining < aboveZero || companion.phase !== "active" || lapsed) companion.favour = undefined;
}

/** Counts one free attack; the last one ends the favour. */
export function spendFavourShot(companion: CompanionRecord): boolean {
  const { favour } = companion;
  if (!favour || !isOnWatch(companion)) return false;
  favour.shots = (favour.shots ?? 0) + 1;
  if (favour.shots >= favourConfig.shots) companion.favour = undefined;
  return true;
}
