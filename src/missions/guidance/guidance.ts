import { shortcutGuidance } from "../../combat/hazards/service-alley";
import { ammoObjective, medicalObjective } from "../../combat/supplies/supply-hints";
import { isOutOfAmmo, isShortOfHeavyAmmo } from "../../combat/supplies/supply-needs";
import { isBossFight } from "../../combat/weapons/loadout";
import type { WrackfenGame } from "../../core/game";
import type { Point } from "../../core/geometry";
import type { RunState } from "../../core/run-state";
import { isOneOf } from "../../core/saves/fields";
import { breachObjective } from "../../interior/entrance";
import { requiredMissions } from "../cards";
import { coastalUnlockWave } from "../field/coastal";
import { operationConfig } from "../field/operation";
import {
  type ChecklistEntry,
  isFinaleCalling,
  isMissionOpen,
  type MarkerId,
  type MissionMarker,
  missionChecklist,
  missionMarker,
  missionObjective,
  type ObjectiveCard,
  readyForFinale,
} from "../framework";
import { missionList, missionTable } from "../mission-list";
import { offeredObjectives, type StreetMarker, waitsForBuilding } from "./objectives";

type Offers = ReadonlyMap<MissionMarker, ObjectiveCard>;

const focusConfig = { close: 3, hold: 12, nearerShare: 0.55 } as const; // m, s
const guidanceConfig = { criticalHealth: 0.35, doorReach: 10, cacheReach: 3, arrival: 8 } as const;

type TrackedMarker = StreetMarker | "shortcut";

/** Of several things tracked, the first that has a card is guided; what isn't named here comes last. */
const trackingOrder: readonly TrackedMarker[] = [
  "warden-finale",
  "pursuit",
  "operation",
  "coast",
  "afterlight",
  "detour",
  "relay",
  "survivor",
  "shop",
  "shortcut",
  "cure",
  "convoy",
  "family",
  "recovery",
  "treatment",
  "research",
];

const activeTests: Record<MissionMarker, (run: RunState) => boolean> = {
  relay: (run) => isMissionOpen(run.relay), // an expired one comes back
  survivor: (run) => isMissionOpen(run.rescue),
  family: (run) => isMissionOpen(run.family),
  shop: (run) => isMissionOpen(run.shopRescue),
  convoy: (run) => isMissionOpen(run.convoy),
  detour: (run) => isOneOf(run.detour?.phase, ["available", "opening"]),
  research: (run) => isMissionOpen(run.research),
  treatment: (run) => isMissionOpen(run.treatment),
  recovery: (run) => isMissionOpen(run.wardenRecovery),
  cure: (run) => isMissionOpen(run.wardenCure),
  afterlight: (run) => isOneOf(run.afterlight?.phase, ["survey", "uplink"]),
  coast: (run) => isMissionOpen(run.coastal) && run.wave >= coastalUnlockWave,
  operation: (run) => isMissionOpen(run.operation) && run.wave >= operationConfig.unlock,
  pursuit: (run) => isMissionOpen(run.wardenPursuit),
  "warden-finale": (run) => isMissionOpen(run.wardenFinale),
  breach: (run) => isMissionOpen(run.breach),
};

/** Whether the mission behind a marker can be tracked now; any other text is not active. */
export function isMarkerActive(run: RunState, marker: string): boolean {
  if (!run.breach && waitsForBuilding(run, marker)) return false; // there is no door to lead to yet
  return Object.entries(activeTests).some(([id, isActive]) => id === marker && isActive(run));
}

/** The open missions of which the player has heard: some are placed with the run, waves before. */
export function knownMissions(run: RunState): ChecklistEntry[] {
  return missionChecklist(run).filter(({ id }) => isMarkerActive(run, missionTable[id].marker));
}

/** Empty for whatever is no mission. */
export function markerReward(run: RunState, marker: MarkerId): string {
  const id = missionMarker(marker);
  return requiredMissions(run).find((card) => card.id === id)?.reward ?? "";
}

/** Keeps the tracker on one mission for a while, so that it doesn't flicker between near ones. */
export class MissionFocus {
  shown: MarkerId | undefined; // by the tracker, whatever chose it
  private marker: MarkerId | undefined;
  private until = 0; // run time
  private rearms = false; // the hero was sent away from somebody whom he leads, for ammunition

  choose(time: number, cards: readonly (ObjectiveCard | null)[]): ObjectiveCard | null {
    const offered = cards.filter((card) => card !== null);
    if (offered.length === 0) return null; // a pause takes every card away, but not the focus
    const atHand = offered.find((card) => card.progress !== null && card.distance <= focusConfig.close);
    const chosen = atHand ?? this.heldOrNearest(time, offered);
    if (chosen.marker !== this.marker) {
      this.marker = chosen.marker;
      this.until = time + focusConfig.hold;
    }
    return chosen;
  }

  /** The rifle alone clears no way. Once sent off the hero is led on, though the infected come and go meanwhile. */
  sendsForAmmo(led: ObjectiveCard | undefined, isNeeded: boolean): boolean {
    const isHeldUp = led?.step === "cover" || (led !== undefined && this.rearms);
    this.rearms = isHeldUp && isNeeded;
    return this.rearms;
  }

  clear(): void {
    this.shown = undefined;
    this.marker = undefined;
    this.until = 0;
    this.rearms = false;
  }

  private heldOrNearest(time: number, cards: readonly ObjectiveCard[]): ObjectiveCard {
    const nearest = cards.reduce((best, card) => (card.distance < best.distance ? card : best));
    const held = cards.find((card) => card.marker === this.marker);
    return held && (time < this.until || nearest.distance > focusConfig.nearerShare * held.distance) ? held : nearest;
  }
}

function trackedCard(game: WrackfenGame, offers: Offers, alley: ObjectiveCard | null): ObjectiveCard | undefined {
  const tracked = { ...game.tracked, detour: game.state.detour?.tracked, shortcut: game.shortcutWorking };
  for (const marker of [...trackingOrder, ...offers.keys()]) {
    const card = marker === "shortcut" ? alley : offers.get(marker);
    if (card && tracked[marker]) return card;
  }
}

function supplyCards(game: WrackfenGame): { medical?: ObjectiveCard; ammo?: ObjectiveCard } {
  const run = game.state;
  const distance = (to: Point) => game.supplyGuidanceRoutes.distance(game.supplyAccess, run.player, to, run.time);
  const reachable = (to: Point) => Number.isFinite(distance(to));
  return { medical: medicalObjective(run, reachable, distance), ammo: ammoObjective(run, reachable, distance) };
}

/** The ring in which the hero stands, and which he has to hold, or to clear first. */
function heldRing(offers: Offers): ObjectiveCard | undefined {
  return [...offers.values()].find(
    ({ step, progress, distance }) =>
      isOneOf(step, ["hold", "cover"]) && (progress !== null || distance <= focusConfig.close),
  );
}

/** The hero is at the mission that comes next, or has been led to it and has only a few steps left. */
function isArriving({ missionFocus }: WrackfenGame, offers: Offers, next: ObjectiveCard | null): boolean {
  // A building's door doesn't count: some come out of it for ammunition.
  if (!next || ![...offers.values()].includes(next)) return false;
  if (next.marker === "warden-finale" && next.step === "meet") return false; // guards and Cycler: nobody arrives at them
  return next.distance <= (next.marker === missionFocus.shown ? guidanceConfig.arrival : focusConfig.close);
}

function extractionCard({ wardenFinale }: RunState, offers: Offers): ObjectiveCard | undefined {
  if (wardenFinale?.phase === "extract") return offers.get("recovery") ?? offers.get("warden-finale");
}

function chooseObjective(game: WrackfenGame): ObjectiveCard | null {
  const run = game.state;
  const { criticalHealth, doorReach, cacheReach } = guidanceConfig;
  const offers: Offers = offeredObjectives(game);
  const focus = game.missionFocus.choose(run.time, [...offers.values()]);
  const escort = missionList.find(([key]) => run[key]?.phase === "escort"); // of several, the first is guided
  const led = escort && offers.get(escort[1].marker);
  const { medical, ammo } = supplyCards(game);
  const resupply = isOutOfAmmo(run) ? ammo : undefined;
  const leavesForAmmo = game.missionFocus.sendsForAmmo(led, resupply !== undefined);
  const extraction = extractionCard(run, offers);
  const door = breachObjective(run);
  const cache = offers.get("detour");
  const isCalled = isFinaleCalling(run); // what is optional could hold him up for good
  const record = isCalled ? null : game.memoryDiscovery.guidance(run);
  const alley = isCalled ? null : shortcutGuidance(run, game.shortcutLayout, game.shortcutWorking);
  const errand =
    (door && door.distance < doorReach && door) ||
    (cache && cache.distance <= cacheReach && cache) ||
    trackedCard(game, offers, alley) ||
    door;
  const next = errand ?? (isBossFight(run) ? missionObjective(run) : focus);
  // Supplies that can wait are fetched before the way, or after it, but don't hide the call to the Cycler.
  const hasTime = !(isCalled && readyForFinale(run)) && !isArriving(game, offers, next);
  // By rank: the first card wins.
  return (
    (leavesForAmmo && resupply) ||
    led ||
    (run.player.hp < criticalHealth * run.upgrades.maxHp && medical) ||
    resupply ||
    extraction ||
    heldRing(offers) || // its count stays before him while he can fire
    (hasTime && isShortOfHeavyAmmo(run) && ammo) ||
    errand ||
    (hasTime && (medical ?? ammo)) ||
    next ||
    (!escort && (record ?? alley)) ||
    missionObjective(run, (from, to) => game.supplyAccess.leadsStraight(from, to))
  );
}

/** Picks the one thing that the tracker and the camera lead to, and finds the way there. */
export function updateRescueGuidance(this: WrackfenGame): void {
  const { state: run, graphics, ui } = this;
  if (run.wardenFinale?.reunion) {
    ui.updateRescue(null);
    return;
  }
  const card = this.practice ? null : chooseObjective(this);
  if (card) this.missionFocus.shown = card.marker;
  graphics.cameraObjective = card?.target;
  const route = this.rescueNavigator.update(run.time, run.player, card);
  const onScreen = (point?: Point) => point && graphics.screenPoint(point.x, point.z);
  const direction = onScreen(route?.points[1] ?? card?.target);
  const hero = card ? onScreen(run.player) : undefined;
  ui.updateRescue(card, direction, hero, route, card ? markerReward(run, card.marker) : "");
}
