import type { CompanionView } from "../../combat/companion/companion";
import type { Enemy } from "../../combat/enemies/enemy";
import type { WrackfenGame } from "../../core/game";
import { bearingTo, type Point, planarDistance, pointAlong } from "../../core/geometry";
import { amend, isFighting, type RunState, ruleStep } from "../../core/run-state";
import { isAbsentOr, isId, isIntegerIn, isNumberIn, isOneOf, isRecord, isSetOf } from "../../core/saves/fields";
import type { AccessGrid } from "../../core/street/access-grid";
import type { Obstacle } from "../../core/street/district-layout";
import type { Sight } from "../../core/street/sight";
import { districts, type EnemyKind, isHostile } from "../../core/tables";
import type { RadioLineId } from "../../radio/catalogue";
import {
  callCompanion,
  companionOf,
  dismissCompanion,
  holdCompanion,
  isCompanionWithin,
} from "../companion/companion-call";
import { type BlockedReason, centralStreet, isMissionOpen, type ObjectiveCard } from "../framework";
import { isSite, planNearHero } from "../kit/sites";
import {
  addProgress,
  awaitsBuilding,
  blockedReasons,
  canFollowCards,
  cardTo,
  workBlocker,
  workCard,
} from "../kit/work";
import { type CampaignOperation, sayBeforeCure } from "./campaign";
import { planCureSites } from "./cure";

/** The last rescue: break the Warden's network and his guard, reach him, beat the Cycler, bring him out. */
export interface WardenFinaleMission {
  phase: "relays" | "breach" | "connect" | "cycler" | "extract" | "complete";
  relays: [Point, Point];
  relay: number; // relays broken
  progress: number; // seconds of work on a relay or the connection
  guards: number[]; // enemy ids
  blocked: BlockedReason | "signal";
  commander?: number; // the Warden's enemy id
  guardsResolved?: true;
  fieldAid?: true;
  reunion?: number; // seconds left
}

export const finaleConfig = {
  relaySeconds: 4,
  connectSeconds: 6,
  guards: 6,
  radius: 3,
  threat: 3.5,
  score: 3000,
} as const;

const finaleDistrict = districts.turkeyPoint;
const relaysApart = 12; // m
export const reunionSeconds = 4;
const connection = { hero: 6, companion: 5 } as const; // m from the Warden

const guardKinds: readonly EnemyKind[] = ["armored", "armored", "runner", "runner", "runner", "runner"];
const guardRings = { radii: [3.2, 4.8, 6], bearings: 24, room: 1.3 } as const; // m
const guardTurn = (2 * Math.PI) / guardRings.bearings;

type FinaleEvent = "relay" | "breach" | "connect" | "linked" | "extract";

export function finaleCommander(run: RunState): Enemy | undefined {
  const id = run.wardenFinale?.commander;
  return run.zombies.find((enemy) => enemy.id === id && enemy.kind === "founder" && enemy.hp > 0);
}

function liveGuards({ wardenFinale: finale, zombies }: RunState): Enemy[] {
  return zombies.filter((enemy) => finale?.guards.includes(enemy.id) && isHostile(enemy));
}

/** Those count, too, for whom the street has no room yet. */
function guardsLeft(run: RunState): number {
  return finaleConfig.guards - (run.wardenFinale?.guards.length ?? 0) + liveGuards(run).length;
}

/** Where a guard may stand, the best place first: on his own side of the Warden, then further round on both sides. */
export function guardSpots(centre: Point, index: number): Point[] {
  const { radii, bearings } = guardRings;
  const own = ((2 * Math.PI) / finaleConfig.guards) * index;
  return radii.flatMap((radius) =>
    Array.from({ length: bearings }, (_, place) => {
      const side = place % 2 === 1 ? 1 : -1;
      return pointAlong(centre, own + side * Math.ceil(place / 2) * guardTurn, radius);
    }),
  );
}

/** Where the finale is worked on now, or leads to. */
export function finaleTarget(run: RunState): Point {
  const { wardenFinale: finale, wardenRecovery, zombies } = run;
  if (!finale) return centralStreet;
  const { phase, relays, relay } = finale;
  if (phase === "relays") return relays[Math.min(1, relay)];
  if (phase === "breach") return liveGuards(run).at(0) ?? finaleCommander(run) ?? centralStreet;
  if (phase === "extract" && wardenRecovery?.phase === "escort") return wardenRecovery.patient.exit;
  if (phase === "cycler") return zombies.find((enemy) => enemy.kind === "boss" && enemy.hp > 0) ?? centralStreet;
  return finaleCommander(run) ?? relays[1];
}

/** Begins where the last attempt got to. The relays are placed as the medical relay of Blackwater is. */
export function planWardenFinale(
  run: RunState,
  access: AccessGrid,
  obstacles: readonly Obstacle[],
): WardenFinaleMission | null {
  const { wardenCampaign: campaign, district, wave } = run;
  if (!campaign?.located || campaign.cured || district !== finaleDistrict || wave < 2) return null;
  const sites = planCureSites(run, access, obstacles);
  if (!sites) return null;
  const { relays = 0, guards = false } = campaign.operation ?? {};
  return {
    phase: relays === 2 ? "breach" : "relays",
    relays: sites,
    relay: relays,
    progress: 0,
    guards: [],
    blocked: "",
    ...(guards && { guardsResolved: true }),
  };
}

/** Raises what every later attempt begins with. */
function raiseOperation({ wardenCampaign: campaign }: RunState, step: Partial<CampaignOperation>): void {
  if (campaign) campaign.operation = { relays: 2, guards: false, linked: false, ...campaign.operation, ...step };
}

function isGuardBroken(run: RunState, { commander, guardsResolved, guards }: WardenFinaleMission): boolean {
  if (commander === undefined) return false;
  return guardsResolved === true || (guards.length === finaleConfig.guards && liveGuards(run).length === 0);
}

function isConnected({ companion }: RunState, target: Point, clear: Sight): boolean {
  if (companion?.phase !== "active" || !companion.repairing) return false;
  return planarDistance(companion, target) <= connection.companion && clear(companion, target);
}

function breakRelay(run: RunState, finale: WardenFinaleMission): "relay" | "breach" {
  finale.relay++;
  finale.progress = 0;
  raiseOperation(run, { relays: finale.relay });
  if (finale.relay < finale.relays.length) return "relay";
  finale.phase = "breach";
  return "breach";
}

function enter(finale: WardenFinaleMission, phase: WardenFinaleMission["phase"]): void {
  amend(finale, { phase, progress: 0, blocked: "" });
}

export function advanceWardenFinale(run: RunState, dt: number, clear: Sight): FinaleEvent | undefined {
  const { wardenFinale: finale, wardenCampaign: campaign, district } = run;
  const step = ruleStep(dt);
  if (!isMissionOpen(finale) || !campaign || district !== finaleDistrict || !isFighting(run) || step === 0) return;
  if (finale.phase === "extract") return; // the recovery carries on
  if (finale.phase === "cycler") {
    if (!run.bossDefeated) return;
    enter(finale, "extract");
    return "extract";
  }
  if (finale.phase === "breach") {
    if (!isGuardBroken(run, finale)) return;
    raiseOperation(run, { guards: true });
    finale.guardsResolved = true;
    const event = campaign.operation?.linked ? "linked" : "connect";
    enter(finale, event === "linked" ? "cycler" : "connect");
    return event;
  }
  const target = finaleTarget(run);
  finale.blocked = workBlocker(run, target, finaleConfig, clear);
  const atRelay = finale.phase === "relays";
  if (!atRelay && !finale.blocked && !isConnected(run, target, clear)) finale.blocked = "signal";
  if (finale.blocked) return;
  if (!addProgress(finale, step, atRelay ? finaleConfig.relaySeconds : finaleConfig.connectSeconds)) return;
  if (atRelay) return breakRelay(run, finale);
  raiseOperation(run, { guards: true, linked: true });
  enter(finale, "cycler");
  return "linked";
}

/** True while this job holds Wobbin for the step. */
export function moveCompanionToMaker(run: RunState, dt: number, access: CompanionView): boolean {
  const { wardenFinale: finale, player } = run;
  const step = ruleStep(dt);
  if (finale?.phase !== "connect" || !isFighting(run) || step === 0 || player.vehicle) return false;
  const maker = finaleCommander(run);
  if (!maker || planarDistance(player, maker) > connection.hero) return false;
  const companion = companionOf(run);
  const isNear = isCompanionWithin(companion, maker, connection.companion);
  // He stands still at this work: a corner between them would keep him from his maker for good.
  const isHere = isNear && access.clear(companion, maker);
  if (!isHere && !callCompanion(companion, maker, access) && !isNear) return false;
  holdCompanion(companion, step);
  companion.repairing = companion.phase === "active";
  companion.angle = bearingTo(companion, maker);
  return true;
}

type Texts = [title: string, detail: string];

export function finaleTexts(run: RunState, { phase, relay, commander }: WardenFinaleMission): Texts {
  if (phase === "relays") {
    const title = `Break command relay ${relay + 1}/2`;
    return [
      title,
      `Approach the white relay on foot. Keep it clear for ${finaleConfig.relaySeconds} seconds; work is saved.`,
    ];
  }
  if (phase === "breach") {
    return commander === undefined
      ? ["Find his command post", "Return to the central street. Wobbin is drawing his command post into view."]
      : [
          `Separate his guard / ${guardsLeft(run)} remaining`,
          "Eliminate his six marked guards. Do not shoot the Warden.",
        ];
  }
  if (phase === "connect") {
    return [
      "Cover Wobbin / Reach his maker",
      `Stay near his ice-blue ring on foot. Cover Wobbin for ${finaleConfig.connectSeconds} clear seconds. This connection is not the cure.`,
    ];
  }
  return [
    run.bossSpawned ? "Defeat Cycler / Protect the rescue" : "Finish district work / Cycler next",
    "His maker is still infected. Defeat Cycler, then return for treatment and medical extraction.",
  ];
}

export function finaleObjective(run: RunState): ObjectiveCard | null {
  const { wardenFinale: finale } = run;
  if (!isMissionOpen(finale) || !canFollowCards(run)) return null;
  const { phase, progress, blocked } = finale;
  const target = finaleTarget(run);
  if (phase === "extract") {
    if (run.wardenRecovery) return null; // its own card leads
    return cardTo(run, target, {
      marker: "warden-finale",
      step: "meet",
      title: "Return to Wobbin's maker",
      detail: "Cycler is down. Reach the Warden on foot for treatment, then escort him to medical EVAC.",
    });
  }
  if (phase === "cycler" && !run.bossSpawned) return null; // the district's own orders lead to him
  const { radius, relaySeconds, connectSeconds } = finaleConfig;
  const texts = finaleTexts(run, finale);
  const seconds = phase === "relays" ? relaySeconds : connectSeconds;
  if (phase === "relays" || phase === "connect") {
    return workCard(run, { marker: "warden-finale", target, radius, seconds, progress, blocked }, () => texts);
  }
  const [title, detail] = texts;
  return cardTo(run, target, { marker: "warden-finale", step: "meet", title, detail, seconds });
}

/** Which guards and whose command a phase needs. */
function hasSoundCast({ phase, relay, progress, guards, commander, guardsResolved }: Record<string, unknown>): boolean {
  const { relaySeconds, connectSeconds } = finaleConfig;
  const count = Array.isArray(guards) ? guards.length : 0;
  if (phase === "relays") {
    const isAlone = commander === undefined && count === 0 && guardsResolved === undefined;
    return isAlone && relay !== 2 && progress !== relaySeconds && isNumberIn(progress, 0, relaySeconds);
  }
  if (relay !== 2) return false;
  if (phase === "breach") return progress === 0 && (commander !== undefined || count === 0);
  if (commander === undefined || (count < finaleConfig.guards && !guardsResolved)) return false;
  return phase === "connect" ? progress !== connectSeconds : progress === 0;
}

export function isValidWardenFinale(value: unknown): value is WardenFinaleMission {
  if (!isRecord(value) || !Array.isArray(value.relays) || !Array.isArray(value.guards)) return false;
  const { phase, relays, relay, progress, guards, blocked, commander, guardsResolved, fieldAid, reunion } = value;
  return (
    isOneOf(phase, ["relays", "breach", "connect", "cycler", "extract", "complete"]) &&
    relays.length === 2 &&
    relays.every(isSite) &&
    planarDistance(relays[0], relays[1]) >= relaysApart &&
    isIntegerIn(relay, 0, 2) &&
    isNumberIn(progress, 0, finaleConfig.connectSeconds) &&
    isSetOf(guards, finaleConfig.guards, isId) &&
    isOneOf(blocked, [...blockedReasons, "signal"]) &&
    isAbsentOr(commander, (id) => isId(id) && !guards.includes(id)) &&
    isAbsentOr(guardsResolved, (flag) => flag === true) &&
    isAbsentOr(fieldAid, (flag) => flag === true && isOneOf(phase, ["extract", "complete"])) &&
    isAbsentOr(reunion, (left) => isNumberIn(left, 0, reunionSeconds) && phase === "complete") &&
    hasSoundCast(value)
  );
}

/** The last chapter opens once the refuge is safe. */
export function placeFinale(game: WrackfenGame): void {
  const { state: run, supplyAccess, graphics } = game;
  const { coastal, rescue } = run;
  if (run.wardenFinale || run.wave < 3 || coastal?.phase !== "complete" || rescue?.phase !== "complete") return;
  const finale = planNearHero(run, (nearby) => planWardenFinale(nearby, supplyAccess, graphics.obstacles));
  if (!finale) return;
  run.wardenFinale = finale;
  if (!awaitsBuilding(run)) game.ui.toast("FINAL RESCUE / BREAK TWO WHITE COMMAND RELAYS", 1);
  if (!finale.guardsResolved) sayBeforeCure(game, "maker-network"); // it sends the hero to his guards
  game.saveCheckpoint();
}

function summonWarden(game: WrackfenGame, finale: WardenFinaleMission): Enemy | undefined {
  const run = game.state;
  if (finale.commander !== undefined) return finaleCommander(run);
  const warden = game.spawnEnemy("founder");
  if (!warden) return;
  finale.commander = warden.id;
  run.founderSpawned = true;
  run.wardenLeaveAt = undefined;
  game.ui.wardenArrival();
  game.audio.enemyAlert("founder");
  game.speak("warden-warning");
  return warden;
}

function summonGuard(game: WrackfenGame, warden: Enemy, index: number, clear: Sight): Enemy | undefined {
  const { zombies } = game.state;
  const isTaken = (spot: Point) =>
    zombies.some((enemy) => enemy !== warden && planarDistance(enemy, spot) < guardRings.room);
  for (const spot of guardSpots(warden, index)) {
    if (!clear(warden, spot) || isTaken(spot)) continue;
    const guard = game.spawnEnemy(guardKinds[index], undefined, spot);
    if (guard) return guard;
  }
}

/** Draws the Warden and his six guards into the street, as many at a time as it has room for. */
export function summonCommand(game: WrackfenGame, clear: Sight): void {
  const run = game.state;
  const { wardenFinale: finale } = run;
  if (finale?.phase !== "breach" || awaitsBuilding(run)) return;
  const { commander, guards } = finale;
  const before = guards.length;
  const warden = summonWarden(game, finale);
  if (warden && !finale.guardsResolved) {
    while (guards.length < finaleConfig.guards) {
      const guard = summonGuard(game, warden, guards.length, clear);
      if (!guard) break;
      guards.push(guard.id);
    }
  }
  if (finale.commander !== commander || guards.length > before) game.saveCheckpoint();
}

const finaleReports: Record<FinaleEvent, [toast: string, line: RadioLineId]> = {
  relay: ["COMMAND RELAY 1/2 DISABLED / SECOND WHITE RELAY MARKED", "wobbin-chirp"],
  breach: ["NETWORK EXPOSED / SEPARATE THE WARDEN FROM HIS SIX GUARDS", "wobbin-chirp"],
  connect: ["GUARDS DOWN / REACH THE ICE-BLUE RING / COVER WOBBIN", "wobbin-maker"],
  linked: ["WOBBIN HAS HIS ATTENTION / DEFEAT CYCLER BEFORE EXTRACTION", "maker-linked"],
  extract: ["CYCLER DOWN / RETURN TO THE WARDEN / TREAT AND ESCORT HIM TO EVAC", "maker-extract"],
};

export function stepFinale(game: WrackfenGame, dt: number, clear: Sight): void {
  const { state: run, ui, audio, saves } = game;
  const event = advanceWardenFinale(run, dt, clear);
  if (!event) return;
  const [toast, line] = finaleReports[event];
  ui.toast(toast, 1);
  audio.notify();
  game.rescueNavigator.clear();
  sayBeforeCure(game, line);
  if (event === "linked" && run.companion) dismissCompanion(run.companion);
  if (run.wardenCampaign) saves.rememberCampaign(run.wardenCampaign);
  game.saveCheckpoint();
}
