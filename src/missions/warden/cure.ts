import type { CompanionView } from "../../combat/companion/companion";
import type { WrackfenGame } from "../../core/game";
import { bearingTo, type Point, planarDistance } from "../../core/geometry";
import { amend, isFighting, type RunState, ruleStep } from "../../core/run-state";
import { isNumberIn, isOneOf, isRecord } from "../../core/saves/fields";
import type { AccessGrid } from "../../core/street/access-grid";
import type { Obstacle } from "../../core/street/district-layout";
import type { Sight } from "../../core/street/sight";
import { districts } from "../../core/tables";
import {
  callCompanion,
  companionOf,
  dismissCompanion,
  holdCompanion,
  isCompanionWithin,
  keepCompanionBeside,
} from "../companion/companion-call";
import { type BlockedReason, isBeforeBoss, isMissionOpen, type ObjectiveCard, type ObjectiveStep } from "../framework";
import { isSite, planNearHero } from "../kit/sites";
import {
  advanceWork,
  areMissionsRunning,
  blockedReasons,
  canFollowCards,
  escortSight,
  isScanDue,
  workBlocker,
  workCard,
} from "../kit/work";
import { knownPoints, planSitePair, planWithRoom } from "./story-sites";

/** The medical relay through which Wobbin sends his maker's calibration. */
export interface WardenCureMission {
  phase: "power" | "uplink" | "confirm" | "complete";
  power: Point;
  terminal: Point;
  progress: number; // seconds of work in this phase
  blocked: BlockedReason | "signal";
}

export const cureConfig = {
  radius: 2.6,
  threat: 5,
  powerSeconds: 6,
  uplinkSeconds: 8,
  confirmSeconds: 3,
  score: 3000,
} as const;

const cureOffsets = { first: [0, 9, -9, 18, -18, 27, -27], second: [0, 8, -8, 16, -16] } as const; // m
const cureApart = 12; // m, as stored
const cureOpening = { district: districts.blackwater, wave: 3, scanPeriod: 3 } as const;
const companionPost = { signal: 5, hero: 6, call: 7, speed: 6, rest: 65 } as const; // m, m/s, s

type CureEvent = "powered" | "transmitted" | "cured";

export function cureTarget(cure: WardenCureMission): Point {
  return cure.phase === "power" ? cure.power : cure.terminal;
}

export function cureSeconds({ phase }: { phase?: unknown }): number {
  if (phase === "power") return cureConfig.powerSeconds;
  return phase === "uplink" ? cureConfig.uplinkSeconds : cureConfig.confirmSeconds;
}

function isCureOpen({ district, wave }: RunState): boolean {
  return district === cureOpening.district && wave >= cureOpening.wave;
}

function otherPoints({ relay, rescue, coastal, treatment, research }: RunState): Point[] {
  return knownPoints(
    ...[relay, rescue, rescue?.exit, rescue?.task?.kit, treatment],
    ...[coastal?.beacon, coastal?.shore, research?.cache, research?.terminal],
  );
}

/** Room for the power point and the antenna; the finale's two relays stand like them. */
export function planCureSites(
  run: RunState,
  access: AccessGrid,
  obstacles: readonly Obstacle[],
): [Point, Point] | null {
  return planWithRoom(run, (known) => planSitePair(known, access, obstacles, otherPoints(known), cureOffsets));
}

export function planWardenCure(
  run: RunState,
  access: AccessGrid,
  obstacles: readonly Obstacle[],
): WardenCureMission | null {
  const sites = isCureOpen(run) ? planCureSites(run, access, obstacles) : null;
  if (!sites) return null;
  const [power, terminal] = sites;
  return { phase: "power", power, terminal, progress: 0, blocked: "" };
}

/** Wobbin is at work beside the antenna. */
function isCompanionCuring({ wardenCure: cure, companion }: RunState, clear: Sight): boolean {
  if (!cure || companion?.phase !== "active" || !companion.curing) return false;
  return planarDistance(companion, cure.terminal) <= companionPost.signal && clear(companion, cure.terminal);
}

function endCompanionCuring({ companion, time }: RunState): void {
  if (!companion?.curing) return;
  dismissCompanion(companion);
  companion.nextAt = Math.max(companion.nextAt, time + companionPost.rest);
}

export function advanceWardenCure(run: RunState, dt: number, clear: Sight): CureEvent | undefined {
  const { wardenCure: cure } = run;
  if (!isMissionOpen(cure) || !isCureOpen(run) || !isFighting(run) || ruleStep(dt) === 0) return;
  cure.blocked = workBlocker(run, cureTarget(cure), cureConfig, clear);
  if (cure.phase !== "power" && !cure.blocked && !isCompanionCuring(run, clear)) cure.blocked = "signal";
  if (!advanceWork(cure, dt, cureSeconds(cure))) return;
  if (cure.phase === "power") {
    amend(cure, { phase: "uplink", progress: 0 });
    return "powered";
  }
  if (cure.phase === "uplink") {
    amend(cure, { phase: "confirm", progress: 0 });
    return "transmitted";
  }
  cure.phase = "complete";
  run.score += cureConfig.score;
  endCompanionCuring(run);
  return "cured";
}

/** The hero covers the antenna on foot. */
function isHeroCovering({ wardenCure: cure, player }: RunState, clear: Sight): boolean {
  if (!isOneOf(cure?.phase, ["uplink", "confirm"]) || !cure || player.vehicle) return false;
  return planarDistance(player, cure.terminal) <= companionPost.hero && clear(player, cure.terminal);
}

/** True while this job holds Wobbin for the step. */
export function moveCompanionToCure(run: RunState, dt: number, access: CompanionView): boolean {
  const { wardenCure: cure } = run;
  const step = ruleStep(dt);
  if (!isFighting(run) || step === 0) return run.companion?.curing === true;
  if (!cure || !isHeroCovering(run, access.clear)) {
    endCompanionCuring(run);
    return false;
  }
  const companion = companionOf(run);
  const { terminal } = cure;
  const isHere = companion.curing && isCompanionWithin(companion, terminal, companionPost.call);
  if (!isHere && !callCompanion(companion, terminal, access)) {
    endCompanionCuring(run);
    return false;
  }
  companion.curing = true;
  holdCompanion(companion, step);
  keepCompanionBeside(companion, terminal, companionPost.speed, step, access);
  companion.angle = bearingTo(companion, terminal);
  companion.repairing = companion.phase === "active";
  return true;
}

const cureTitles = {
  power: "Restore the medical relay",
  uplink: "Send the Warden's calibration",
  confirm: "Medics are checking his response",
} as const;

const cureDetails = {
  power: `Hold the white power ring clear for ${cureConfig.powerSeconds} seconds.`,
  uplink: `Reach the antenna on foot. Cover Wobbin for ${cureConfig.uplinkSeconds} clear seconds.`,
  confirm: `Keep the link clear for ${cureConfig.confirmSeconds} seconds. The Warden is safe with the medics.`,
} as const;

function cureTexts(phase: keyof typeof cureTitles, blocked: string, step: ObjectiveStep): [string, string] {
  if (step === "vehicle") return ["The relay needs you on foot", "Use EXIT and reach the white signal ring."];
  if (step === "cover") return ["Protect the medical link", "Clear nearby infected. Your work is kept."];
  const title = blocked === "signal" ? "Wobbin is connecting" : cureTitles[phase];
  return [title, blocked === "path" ? "Follow the street route around the obstruction." : cureDetails[phase]];
}

export function wardenCureObjective(run: RunState): ObjectiveCard | null {
  const { wardenCure: cure } = run;
  if (!cure || cure.phase === "complete" || !canFollowCards(run)) return null;
  const { phase, progress, blocked } = cure;
  const work = { target: cureTarget(cure), radius: cureConfig.radius, seconds: cureSeconds(cure), progress, blocked };
  return workCard(run, { marker: "cure", ...work, needsSight: true }, (step) => cureTexts(phase, blocked, step));
}

export function wardenCureMessage(cured: boolean): string {
  return cured
    ? "Blackwater confirms: the Warden is cured. Wobbin sent his maker's calibration; the medics reversed this infection. One life restored, not a cure for everyone yet. Stack hands."
    : "The Warden is safe, but still infected. In Blackwater from wave 4, restore the white medical relay, then cover Wobbin at its antenna. The medics need his maker's calibration to finish the treatment.";
}

/** Closes a restored run's relay once the Warden is cured. */
export function completeCure(run: RunState, cured: boolean): void {
  if (!cured) return;
  const { wardenCure: cure } = run;
  if (cure) amend(cure, { phase: "complete", progress: cureConfig.confirmSeconds, blocked: "" });
  endCompanionCuring(run);
}

export function isValidWardenCure(value: unknown): value is WardenCureMission {
  if (!isRecord(value) || !isSite(value.power) || !isSite(value.terminal)) return false;
  const { phase, power, terminal, progress, blocked } = value;
  const reasons = phase === "power" ? blockedReasons : [...blockedReasons, "signal"];
  if (!isOneOf(phase, ["power", "uplink", "confirm", "complete"]) || !isOneOf(blocked, reasons)) return false;
  if (planarDistance(power, terminal) < cureApart || !isNumberIn(progress, 0, cureSeconds(value))) return false;
  const isFull = progress === cureSeconds(value);
  return phase === "complete" ? isFull && blocked === "" : !isFull;
}

function placeCure(game: WrackfenGame): void {
  const { state: run, saves, supplyAccess, graphics, ui, audio } = game;
  const { wardenRecovery, wardenCure } = saves.profile();
  if (wardenRecovery !== "evacuated" || wardenCure === "cured") return;
  const cure = planNearHero(run, (nearby) => planWardenCure(nearby, supplyAccess, graphics.obstacles));
  if (!cure) return;
  run.wardenCure = cure;
  game.tracked.cure = run.rescue?.phase !== "escort";
  game.rescueNavigator.clear();
  ui.toast("WARDEN / ONE LAST SIGNAL / MEDICAL RELAY MARKED", 1);
  game.speak("cure-ready");
  audio.notify();
  game.saveCheckpoint();
}

const cureReports: Record<CureEvent, (game: WrackfenGame) => void> = {
  powered(game) {
    game.ui.toast("POWER RESTORED / REACH THE WHITE ANTENNA", 1);
    game.audio.notify();
    game.speak("wobbin-chirp");
  },
  transmitted({ ui, audio }) {
    ui.toast("CALIBRATION RECEIVED / MEDICS CHECKING HIS RESPONSE", 1);
    audio.notify();
  },
  cured(game) {
    const { ui, audio, saves } = game;
    game.tracked.cure = false;
    game.wardenCured = true;
    if (!saves.rememberCure()) ui.saveStatus(true);
    ui.banner("WARDEN CURED\nSTACK HANDS");
    ui.toast(`BLACKWATER CONFIRMS / HIS INFECTION IS GONE / +${cureConfig.score}`, 1, "reward");
    audio.rescueSafe();
    game.speak("cure-confirmed");
    game.speak("wobbin-stack");
  },
};

export function updateCure(this: WrackfenGame, dt: number): void {
  const run = this.state;
  if (run.wardenCampaign || !areMissionsRunning(this) || !isCureOpen(run)) return;
  const isMissing = !run.wardenCure && isBeforeBoss(run);
  if (isMissing && isScanDue(this, "cure", cureOpening.scanPeriod, dt)) placeCure(this);
  const event = advanceWardenCure(run, dt, escortSight(this));
  if (!event) return;
  cureReports[event](this);
  this.rescueNavigator.clear();
  this.saveCheckpoint();
}
