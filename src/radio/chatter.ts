import type { Enemy } from "../combat/enemies/enemy";
import { vehicleArmor } from "../combat/vehicles/vehicles";
import { planarDistance } from "../core/geometry";
import { isFighting, type RunState } from "../core/run-state";
import type { Sight } from "../core/street/sight";
import { districts, type EnemyKind } from "../core/tables";
import {
  type EscortPhase,
  type EscortPoint,
  type EscortRecord,
  escortPoints,
  isAtExit,
  rescuedPeople,
  threatensEscort,
} from "../missions/kit/escort";
import { chatterLines, companionThanksLines, enemyWarnings, type RadioLineId } from "./catalogue";
import type { ChatterWindow, RadioDialogue, RadioPlay, RescueLineId } from "./dialogue";
import { isWithinWarningReach } from "./relevance";

export const chatterConfig = {
  // shares of full health or armour
  critical: 0.3,
  talkative: 0.35,
  recovered: 0.5,
  wrecked: 0.25,
  // metres from the hero
  nearby: 23,
  grappling: 2.5,
  straggling: 8,
  guarded: 12,
  companionReach: 14,
  // seconds since the last line
  relayQuiet: 3,
  quiet: 6,
  // seconds since Rovan's last line
  bossCallQuiet: 6,
  banterQuiet: 18,
  // seconds
  relayReplyWindow: 30,
  thanksWindow: 24,
  opening: { from: 1, until: 6 },
  warningsFrom: 5.5, // the opening's end: a warning queued behind it is spent unheard if its enemy dies meanwhile
  escortPressure: 3, // nearby enemies
  crowd: { from: 12, gap: 50, enemies: 6, reach: 14 },
  lull: { enemies: 8 },
  simcoe: { from: 25, kills: 15 },
  keepFighting: { from: 60, kills: 35 },
} as const;

const rescuePhases: Record<RescueLineId, EscortPhase> = {
  "survivor-found": "waiting",
  "survivor-following": "escort",
  "survivor-safe": "complete",
};

const relayPhases = { "relay-available": "available", "relay-started": "linking", "relay-complete": "complete" };

/** The street as one examination finds it. */
interface Moment {
  dialogue: RadioDialogue;
  run: RunState;
  play: RadioPlay;
  sight: Sight;
  now: number;
  health: number; // share of full
  nearby: Enemy[];
  escorts: EscortPoint[];
}

/** Answers true to end the examination: it has spoken, or it holds the channel for a line that must come first. */
type Topic = (moment: Moment) => boolean;

/** What may be spoken of, the most pressing first. */
const topics: readonly Topic[] = [
  warnOfHealth,
  warnOfArmor,
  quipAtDoorway,
  answerOskid,
  reportRelay,
  warnOfFirstSighting,
  keepQuiet,
  answerRelay,
  exclaim,
  openRun,
  reportRescue,
  thankSurvivor,
  callBackForStraggler,
  coverEscort,
  quipAtEnemy,
  callOutCycler,
  banter,
  repeatWarning,
];

const banterTopics: readonly Topic[] = [
  remarkOnScene,
  rallyFamily,
  thankCompanion,
  reassureSpecialist,
  remarkOnCrowd,
  fillLull,
];

export function healthShare(run: RunState): number {
  return run.player.hp / run.upgrades.maxHp;
}

/** Wobbin has reached the Warden, or treats him: nobody warns of him any more. */
function calmedWarden({ wardenFinale: finale, wardenRecovery: recovery }: RunState): number | undefined {
  const isListening = finale?.phase === "cycler" || finale?.phase === "extract";
  return isListening ? finale.commander : recovery?.commander;
}

/** Says the one line that the street asks for most, if any. */
export function examineStreet(dialogue: RadioDialogue, run: RunState, play: RadioPlay, sight: Sight): void {
  const calmed = calmedWarden(run);
  const nearby = run.zombies.filter(
    (enemy) => enemy.hp > 0 && enemy.id !== calmed && planarDistance(enemy, run.player) <= chatterConfig.nearby,
  );
  const health = healthShare(run);
  if (health > chatterConfig.recovered) dialogue.lowHealth = false;
  if (armorShare(run) > chatterConfig.recovered) dialogue.lowArmor = false;

  const moment = { dialogue, run, play, sight, now: run.time, health, nearby, escorts: escortPoints(run) };
  topics.some((topic) => topic(moment));
}

function say({ dialogue, now, play }: Moment, id: RadioLineId, allowed?: () => boolean): boolean {
  return dialogue.say(id, now, () => play(id, allowed));
}

/** The window, unless its time is over or its reason gone. */
function keepOpen<Window extends ChatterWindow>(
  window: Window | undefined,
  now: number,
  reason = true,
): Window | undefined {
  return window && now <= window.until && reason ? window : undefined;
}

/** For a line that is still queued when its window closes. */
function whileOpen({ run }: Moment, { until }: ChatterWindow): () => boolean {
  return () => run.time <= until;
}

/** On foot it counts as full. */
function armorShare({ player: { vehicle }, district }: RunState): number {
  return vehicle ? vehicle.armor / vehicleArmor(vehicle.kind, district) : 1;
}

function isGrappling({ nearby, run }: Moment): boolean {
  return nearby.some(
    (enemy) => enemy.kind !== "founder" && planarDistance(enemy, run.player) <= chatterConfig.grappling,
  );
}

function feelsLikeTalking({ dialogue, now, health }: Moment): boolean {
  return health >= chatterConfig.talkative && now - dialogue.lastRovan >= chatterConfig.banterQuiet;
}

/** Oskid's own shout is warning enough while he winds up. */
function callsForWarning({ nearby, now }: Moment, kind: EnemyKind): boolean {
  if (now < chatterConfig.warningsFrom) return false;
  return nearby.some((enemy) => enemy.kind === kind && !(kind === "oskid" && enemy.intent));
}

function warnOfHealth(moment: Moment): boolean {
  if (moment.health >= chatterConfig.critical || moment.dialogue.lowHealth) return false;
  moment.dialogue.lowHealth = say(moment, "low-health");
  return moment.dialogue.lowHealth;
}

function warnOfArmor(moment: Moment): boolean {
  if (armorShare(moment.run) >= chatterConfig.wrecked || moment.dialogue.lowArmor) return false;
  moment.dialogue.lowArmor = say(moment, "armor-low");
  return moment.dialogue.lowArmor;
}

function quipAtDoorway(moment: Moment): boolean {
  const { dialogue, run, now } = moment;
  if (dialogue.pendingScene?.id !== "doorway-quip") return false;
  dialogue.pendingScene = keepOpen(dialogue.pendingScene, now);
  if (!dialogue.pendingScene || !say(moment, "doorway-quip", () => isFighting(run))) return false;
  dialogue.pendingScene = undefined;
  return true;
}

/** He is soon beaten, and nobody talks of him for long. */
function answerOskid(moment: Moment): boolean {
  const { dialogue, now, health, play } = moment;
  dialogue.pendingOskid = keepOpen(dialogue.pendingOskid, now);
  const answer = dialogue.pendingOskid;
  if (!answer || now < answer.at || health < chatterConfig.critical) return false;
  const isTimely = whileOpen(moment, answer);
  if (dialogue.sayRegardless(answer.id, now, () => play(answer.id, isTimely))) dialogue.pendingOskid = undefined;
  return true;
}

function reportRelay({ dialogue, run, now, play }: Moment): boolean {
  const report = dialogue.pendingRelay;
  if (!report) return false;
  dialogue.pendingRelay = keepOpen(report, now, run.relay?.phase === relayPhases[report.id]);
  if (!dialogue.pendingRelay || now - dialogue.last < chatterConfig.relayQuiet) return false;
  if (!dialogue.sayRegardless(report.id, now, play)) return true;
  dialogue.pendingRelay = undefined;
  if (report.id === "relay-complete") dialogue.pendingRelayReply = { until: now + chatterConfig.relayReplyWindow };
  return true;
}

function warnOfFirstSighting(moment: Moment): boolean {
  return enemyWarnings.some(
    ([kind, id]) => !moment.dialogue.calls.has(id) && callsForWarning(moment, kind) && say(moment, id),
  );
}

function keepQuiet({ dialogue, now }: Moment): boolean {
  return now - dialogue.last < chatterConfig.quiet;
}

function answerRelay(moment: Moment): boolean {
  const { dialogue, run, now, health } = moment;
  const fits = run.relay?.phase === "complete" && health >= chatterConfig.talkative;
  dialogue.pendingRelayReply = keepOpen(dialogue.pendingRelayReply, now, fits);
  if (!dialogue.pendingRelayReply || !say(moment, "keep-fighting")) return false;
  dialogue.pendingRelayReply = undefined;
  return true;
}

function exclaim(moment: Moment): boolean {
  const { dialogue, now } = moment;
  dialogue.pendingSurprise = keepOpen(dialogue.pendingSurprise, now);
  // It fits any fight, and may wait for its turn: the radio's pauses are longer than its window.
  if (!dialogue.pendingSurprise || now < dialogue.pendingSurprise.at || !say(moment, "caralho")) return false;
  dialogue.pendingSurprise = undefined;
  return true;
}

function openRun(moment: Moment): boolean {
  const { from, until } = chatterConfig.opening;
  return moment.now >= from && moment.now < until && say(moment, "rescue-ready");
}

function reportRescue(moment: Moment): boolean {
  const { dialogue, run, now } = moment;
  const report = dialogue.pendingRescue;
  if (!report) return false;
  dialogue.pendingRescue = keepOpen(report, now, run.rescue?.phase === rescuePhases[report.id]);
  if (!dialogue.pendingRescue) return false;
  if (!say(moment, report.id)) return true;
  dialogue.pendingRescue = undefined;
  if (report.id === "survivor-safe") dialogue.pendingThanks = { until: now + chatterConfig.thanksWindow };
  return true;
}

function thankSurvivor(moment: Moment): boolean {
  const { dialogue, run, now, health } = moment;
  const fits = run.rescue?.phase === "complete" && health >= chatterConfig.talkative;
  dialogue.pendingThanks = keepOpen(dialogue.pendingThanks, now, fits);
  if (!dialogue.pendingThanks || !say(moment, "survivor-thanks")) return false;
  dialogue.pendingThanks = undefined;
  return true;
}

function callBackForStraggler(moment: Moment): boolean {
  const { run } = moment;
  const isLeftBehind = (person: EscortRecord) =>
    person.phase === "escort" &&
    !isAtExit(person, person) &&
    planarDistance(person, run.player) > chatterConfig.straggling;
  const isNeeded = () => rescuedPeople(run).some(isLeftBehind);
  return isNeeded() && say(moment, "survivor-wait", isNeeded);
}

function coverEscort(moment: Moment): boolean {
  const { run, nearby, escorts, sight } = moment;
  if (run.player.vehicle || !feelsLikeTalking(moment)) return false;
  const guarded = escorts.filter(({ point }) => planarDistance(point, run.player) <= chatterConfig.guarded);
  return nearby.some((enemy) => threatensEscort(enemy, guarded, sight)) && say(moment, "survivor-cover");
}

function quipAtEnemy(moment: Moment): boolean {
  const { dialogue, now, health } = moment;
  const quip = keepOpen(dialogue.pendingQuip, now, health >= chatterConfig.talkative);
  dialogue.pendingQuip = quip;
  if (!quip || isGrappling(moment)) return false;
  if (!say(moment, quip.id, whileOpen(moment, quip))) return true;
  dialogue.lastQuip = now;
  dialogue.pendingQuip = undefined;
  return true;
}

function callOutCycler(moment: Moment): boolean {
  const { dialogue, run, now, nearby, sight } = moment;
  if (now - dialogue.lastRovan < chatterConfig.bossCallQuiet) return false;
  const cycler = nearby
    .filter((enemy) => enemy.kind === "cycler" || enemy.kind === "boss")
    .sort((a, b) => planarDistance(a, run.player) - planarDistance(b, run.player))
    .find((enemy) => sight(run.player, enemy));
  if (!cycler) return false;
  const stillFacing = () =>
    isFighting(run) && run.zombies.includes(cycler) && isWithinWarningReach(cycler, run) && sight(run.player, cycler);
  return say(moment, "cycler-call", stillFacing);
}

function banter(moment: Moment): boolean {
  return feelsLikeTalking(moment) && banterTopics.some((topic) => topic(moment));
}

function remarkOnScene(moment: Moment): boolean {
  const { dialogue, run, now, nearby } = moment;
  const scene = dialogue.pendingScene;
  if (!scene) return false;
  const hasSubject = (enemies: Enemy[]) =>
    scene.id !== "warden-entourage" || enemies.some((enemy) => enemy.kind === "founder" && enemy.hp > 0);
  dialogue.pendingScene = keepOpen(scene, now, hasSubject(nearby));
  if (!dialogue.pendingScene || isGrappling(moment)) return false;
  if (!say(moment, scene.id, () => isFighting(run) && run.time <= scene.until && hasSubject(run.zombies))) return false;
  dialogue.pendingScene = undefined;
  return true;
}

function rallyFamily(moment: Moment): boolean {
  const { run, nearby, escorts } = moment;
  if (run.family?.phase !== "escort" || nearby.length < chatterConfig.escortPressure) return false;
  return escorts.filter(({ kind }) => kind === "person").length >= 2 && say(moment, "family-together");
}

function thankCompanion(moment: Moment): boolean {
  const { dialogue, run, now } = moment;
  const dog = run.companion;
  const atHand =
    dog?.phase === "active" && !dog.curing && planarDistance(dog, run.player) <= chatterConfig.companionReach;
  dialogue.pendingCompanion = keepOpen(dialogue.pendingCompanion, now, atHand);
  if (!dialogue.pendingCompanion || isGrappling(moment)) return false;
  if (!say(moment, companionThanksLines[dialogue.companionIndex % companionThanksLines.length])) return false;
  dialogue.lastCompanion = now;
  dialogue.companionIndex++;
  dialogue.pendingCompanion = undefined;
  return true;
}

function reassureSpecialist(moment: Moment): boolean {
  const pressed = moment.run.rescue?.phase === "escort" && moment.nearby.length >= chatterConfig.escortPressure;
  return pressed && say(moment, "survivor-cover");
}

function remarkOnCrowd(moment: Moment): boolean {
  const { dialogue, run, now, nearby } = moment;
  const { from, gap, enemies, reach } = chatterConfig.crowd;
  if (now <= from || now - dialogue.lastHorde < gap) return false;
  if (nearby.filter((enemy) => planarDistance(enemy, run.player) <= reach).length < enemies) return false;

  const special = specialCrowdLine(moment);
  const next = chatterLines[dialogue.hordeIndex % chatterLines.length];
  const said = [special, next].find((id) => id && say(moment, id));
  if (!said) return false;
  dialogue.lastHorde = now;
  dialogue.lastAmbient = said;
  if (said === next) dialogue.hordeIndex++;
  return true;
}

function specialCrowdLine({ dialogue, run, escorts }: Moment): RadioLineId | undefined {
  const { simcoe, keepFighting } = chatterConfig;
  if (run.district === districts.riverside && run.kills >= simcoe.kills && !dialogue.calls.has("simcoe"))
    return "simcoe";
  if (run.kills >= keepFighting.kills && escorts.length > 0 && dialogue.lastAmbient !== "keep-fighting")
    return "keep-fighting";
}

function fillLull(moment: Moment): boolean {
  const { run, now, nearby } = moment;
  if (nearby.length > chatterConfig.lull.enemies) return false;
  const isEarned = ({ from, kills }: { from: number; kills: number }) => now > from && run.kills >= kills;
  if (run.district === districts.riverside && isEarned(chatterConfig.simcoe) && say(moment, "simcoe")) return true;
  return isEarned(chatterConfig.keepFighting) && say(moment, "keep-fighting");
}

function repeatWarning(moment: Moment): boolean {
  return enemyWarnings.some(([kind, id]) => callsForWarning(moment, kind) && say(moment, id));
}
