import type { CompanionView } from "../../combat/companion/companion";
import { signalStages } from "../../combat/companion/companion-reactions";
import { hostilesNear } from "../../combat/enemies/crowds";
import { clearFlankOrders, isLiveWarden } from "../../combat/enemies/entourage";
import type { WrackfenGame } from "../../core/game";
import { bearingTo, type Point, planarDistance } from "../../core/geometry";
import type { PlayerProfile } from "../../core/progress/profile";
import { amend, isFighting, type RunState, ruleStep, timerRounding } from "../../core/run-state";
import { isAbsentOr, isId, isNumberIn, isOneOf, isRecord } from "../../core/saves/fields";
import type { AccessGrid } from "../../core/street/access-grid";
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
import { isBeforeBoss, isMissionOpen, type ObjectiveCard, type ObjectiveStep } from "../framework";
import { advanceEscort, areAtExit, createFollower, type EscortRecord, rescueConfig } from "../kit/escort";
import { isValidFollower } from "../kit/valid-rescue";
import { areMissionsRunning, canFollowCards, cardTo, escortSight, isScanDue, workBlocker } from "../kit/work";
import { finaleConfig } from "./finale";
import { beginReunion } from "./reunion";

/** Wobbin treats the Warden, who then follows the hero to the medics. */
export interface WardenRecoveryMission {
  commander: number; // the Warden's enemy id
  phase: "contact" | "escort" | "complete";
  contact: number; // seconds of treatment
  patient: EscortRecord;
  fieldAid?: true;
}

export const recoveryConfig = { contact: 2.6, seconds: 2, signal: 5, score: 2000 } as const;

const recoveryDistricts = { legacy: districts.blackwater, campaign: districts.turkeyPoint } as const;
const contactThreat = { legacy: rescueConfig.threat, campaign: 1.7 } as const; // m
const contactConfig = { firstWave: 2, reach: 10, scanPeriod: 3 } as const; // m, s
const companionPost = { patient: 4, hero: 10, speed: 8 } as const; // m, m/s
const lagging = 8; // m between the Warden and the hero
const aidConfig = { reach: 10, crowd: 8, hurt: 0.5, health: 30, shield: 45, cells: 2 } as const;
const aidRing = { radius: 3, color: 0x8cebd1, life: 0.8 } as const;
const homeBanner = 4000; // ms

export function isRecoveryOpen(recovery: WardenRecoveryMission | undefined): recovery is WardenRecoveryMission {
  return isMissionOpen(recovery);
}

function formOf({ wardenCampaign }: RunState): keyof typeof recoveryDistricts {
  return wardenCampaign ? "campaign" : "legacy";
}

/** In the campaign he can only be reached once the Cycler has fallen. */
function isRecoveryDue(run: RunState): boolean {
  const form = formOf(run);
  return run.district === recoveryDistricts[form] && (form === "legacy" || run.wardenFinale?.phase === "extract");
}

/** The older story's finale waits for the Warden as long as he can be treated and nobody has brought him home. */
export function awaitWarden(run: RunState, { wardenTreatment, wardenRecovery }: PlayerProfile): void {
  const isOwed = wardenTreatment === "prepared" && wardenRecovery !== "evacuated";
  run.wardenAwaited = (isOwed && !run.wardenCampaign && run.district === recoveryDistricts.legacy) || undefined;
}

/** The Warden is moved onto the open street: beside a wall nobody could ever reach him. */
export function beginWardenRecovery(
  run: RunState,
  treatmentPrepared: boolean,
  exit: Point,
  access: Pick<AccessGrid, "place" | "route">,
): boolean {
  const { wardenRecovery, wave, zombies, player } = run;
  if (!treatmentPrepared || wardenRecovery || wave < contactConfig.firstWave) return false;
  if (!isFighting(run) || !isRecoveryDue(run)) return false;
  const warden = zombies.find(isLiveWarden);
  if (!warden || planarDistance(warden, player) > contactConfig.reach) return false;
  const place = access.place(warden.x, warden.z);
  if (!place || !access.route(place, exit)) return false;
  amend(warden, { ...place, attack: 0, intent: undefined });
  const patient = createFollower(place.x, place.z, exit);
  run.wardenRecovery = { commander: warden.id, phase: "contact", contact: 0, patient };
  run.wardenLeaveAt = undefined;
  clearFlankOrders(zombies);
  return true;
}

function isCompanionDelivering({ companion, wardenRecovery }: RunState, clear: Sight): boolean {
  if (companion?.phase !== "active" || !wardenRecovery) return false;
  const { patient } = wardenRecovery;
  return planarDistance(companion, patient) <= recoveryConfig.signal && clear(companion, patient);
}

function deliverTreatment(run: RunState, recovery: WardenRecoveryMission, step: number, clear: Sight) {
  const { patient } = recovery;
  const reach = { radius: recoveryConfig.contact, threat: contactThreat[formOf(run)] };
  patient.blocked = workBlocker(run, patient, reach, clear);
  if (patient.blocked || !isCompanionDelivering(run, clear)) return;
  recovery.contact += step;
  if (recovery.contact < recoveryConfig.seconds - timerRounding) return;
  amend(recovery, { contact: recoveryConfig.seconds, phase: "escort" });
  patient.phase = "escort";
  patient.angle = bearingTo(patient, run.player); // as he has looked at him until now
  patient.path = [{ x: run.player.x, z: run.player.z }];
  return "treated";
}

export function advanceWardenRecovery(run: RunState, dt: number, clear: Sight): "treated" | "evacuated" | undefined {
  const { wardenRecovery: recovery, zombies, district, companion } = run;
  const step = ruleStep(dt);
  const form = formOf(run);
  if (!isRecoveryOpen(recovery) || district !== recoveryDistricts[form] || !isFighting(run) || step === 0) return;
  const { patient } = recovery;
  const warden = zombies.find((enemy) => enemy.id === recovery.commander && enemy.kind === "founder");
  if (!warden) return;
  if (recovery.phase === "contact") return deliverTreatment(run, recovery, step, clear);
  const pace = { patient, score: recoveryConfig.score, health: 0, coveredAdvance: form === "campaign" };
  const event = advanceEscort(run, step, clear, pace);
  amend(warden, { x: patient.x, z: patient.z, angle: patient.angle });
  if (event !== "saved") return;
  recovery.phase = "complete";
  clearFlankOrders(zombies);
  if (companion) dismissCompanion(companion);
  return "evacuated";
}

/** Wobbin only walks straight ahead, so a corner can keep him from the Warden for good. */
function isCompanionHeldUp(run: RunState, { patient, phase }: WardenRecoveryMission, clear: Sight): boolean {
  if (phase !== "contact" || run.companion?.phase !== "active") return false;
  return planarDistance(run.player, patient) <= recoveryConfig.contact && !isCompanionDelivering(run, clear);
}

/** True while this job holds Wobbin for the step. */
export function moveCompanionToWarden(run: RunState, dt: number, access: CompanionView): boolean {
  const { wardenRecovery: recovery, player } = run;
  if (!isRecoveryOpen(recovery)) return false;
  const step = ruleStep(dt);
  if (!isFighting(run) || step === 0) return true;
  const { patient } = recovery;
  const companion = companionOf(run);
  const anchor = planarDistance(player, patient) <= companionPost.patient ? patient : player;
  const isHere = isCompanionWithin(companion, player, companionPost.hero);
  const isMissing = !isHere || isCompanionHeldUp(run, recovery, access.clear);
  if (isMissing && !callCompanion(companion, anchor, access)) return true;
  holdCompanion(companion, step);
  keepCompanionBeside(companion, anchor, companionPost.speed, step, access);
  companion.angle = bearingTo(companion, patient);
  return true;
}

/** Help from the medics for a hard extraction: once on the way to the Warden, and once on the way back. */
export function applyFieldAid(run: RunState): boolean {
  const { wardenCampaign, wardenFinale: finale, wardenRecovery: recovery, bossDefeated, player, upgrades } = run;
  if (!wardenCampaign || finale?.phase !== "extract" || !isRecoveryDue(run)) return false;
  if (!bossDefeated || !isFighting(run)) return false;
  const stage = recovery?.phase === "escort" ? recovery : finale;
  if (stage.fieldAid || (stage === recovery && planarDistance(player, recovery.patient) > aidConfig.reach))
    return false;
  const isHurt = player.hp < aidConfig.hurt * upgrades.maxHp;
  if (!isHurt && hostilesNear(player, run.zombies, aidConfig.reach).length < aidConfig.crowd) return false;
  stage.fieldAid = true;
  player.hp = Math.max(player.hp, Math.min(upgrades.maxHp, player.hp + aidConfig.health));
  player.shield = Math.max(player.shield, Math.min(upgrades.shieldMax, player.shield + aidConfig.shield));
  if (player.cells < aidConfig.cells) player.cells++;
  return true;
}

type CardRow = [target: Point, step: ObjectiveStep, title: string, detail: string];

function contactRow({ wardenCampaign, companion, player }: RunState, patient: EscortRecord): CardRow {
  if (patient.blocked === "path") {
    return [patient, "meet", "Reach him around the obstruction", "Follow the street to the ice-blue ring."];
  }
  if (planarDistance(player, patient) <= recoveryConfig.contact) {
    const title = companion?.phase === "active" ? "Let Wobbin deliver the treatment" : "Wobbin is coming";
    return [patient, "hold", title, "Keep nearby infected away. No weapon or extra button needed."];
  }
  const title = wardenCampaign ? "Deliver Dakko's treatment" : "Wobbin recognizes his maker";
  return [
    patient,
    "meet",
    title,
    `Approach the ice-blue ring on foot. Stay beside him for ${recoveryConfig.seconds} seconds.`,
  ];
}

function escortRow({ player }: RunState, patient: EscortRecord): CardRow {
  const { exit, blocked } = patient;
  if (blocked === "path" || blocked === "distance") {
    return [patient, "regroup", "Return to the Warden", "He stopped. Go back to him along the street."];
  }
  if (areAtExit(patient, player)) {
    return [
      exit,
      "hold",
      "Secure his evacuation",
      `Stay together in mint EVAC. Keep it clear for ${rescueConfig.seconds} seconds.`,
    ];
  }
  if (planarDistance(player, patient) >= lagging) {
    return [patient, "wait", "Let the Warden catch up", "The treatment is working. Stay close to keep him following."];
  }
  return [exit, "escort", "Bring him home", "Lead the Warden to mint EVAC. Stay on foot and keep him close."];
}

function recoveryRow(run: RunState, { phase, patient }: WardenRecoveryMission): CardRow {
  if (run.player.vehicle) {
    return [patient, "vehicle", "The Warden needs you on foot", "Use EXIT, then return to him."];
  }
  if (patient.blocked === "threat") {
    return [patient, "cover", "Protect the Warden", "Clear infected beside him. The treatment is safe."];
  }
  return phase === "contact" ? contactRow(run, patient) : escortRow(run, patient);
}

export function wardenRecoveryObjective(run: RunState): ObjectiveCard | null {
  const { wardenRecovery: recovery } = run;
  if (!isRecoveryOpen(recovery) || !canFollowCards(run)) return null;
  const [target, step, title, detail] = recoveryRow(run, recovery);
  const inContact = recovery.phase === "contact" && step !== "vehicle" && step !== "cover";
  const seconds = inContact ? recoveryConfig.seconds : rescueConfig.seconds;
  const done = recovery.phase === "contact" ? recovery.contact : recovery.patient.progress;
  return cardTo(
    run,
    target,
    { marker: "recovery", step, title, detail, seconds },
    step === "hold" ? done / seconds : null,
  );
}

export function recoveryHelpText(): string {
  return `Prototype secured. In Blackwater from wave 3, approach the Warden on foot. Wobbin delivers it after ${recoveryConfig.seconds} clear seconds. Escort him to mint EVAC; stay together for ${rescueConfig.seconds} clear seconds. He cannot be harmed by your weapons.`;
}

/** Takes the Warden out of a restored run once he has been evacuated. */
export function completeRecovery(run: RunState, evacuated: boolean): void {
  if (!evacuated) return;
  clearFlankOrders(run.zombies);
  if (run.wardenFinale?.reunion) return;
  run.zombies = run.zombies.filter((enemy) => enemy.kind !== "founder");
  run.wardenLeaveAt = undefined;
  const { wardenRecovery: recovery } = run;
  if (!recovery) return;
  amend(recovery, { phase: "complete", contact: recoveryConfig.seconds });
  const { seconds } = rescueConfig;
  amend(recovery.patient, { phase: "complete", progress: seconds, path: [], blocked: "" });
}

export function isValidWardenRecovery(value: unknown): value is WardenRecoveryMission {
  if (!isRecord(value) || !isId(value.commander) || !isNumberIn(value.contact, 0, recoveryConfig.seconds)) return false;
  const { phase, contact, patient, fieldAid } = value;
  if (!isOneOf(phase, ["contact", "escort", "complete"]) || !isValidFollower(patient)) return false;
  if (!isAbsentOr(fieldAid, (flag) => flag === true && phase !== "contact")) return false;
  if (phase === "contact") return contact !== recoveryConfig.seconds && patient.phase === "waiting";
  return contact === recoveryConfig.seconds && patient.phase === phase;
}

function findWarden(game: WrackfenGame): void {
  const { state: run, saves, supplyAccess, ui } = game;
  const { wardenTreatment, wardenRecovery } = saves.profile();
  if (wardenRecovery === "evacuated") {
    game.wardenEvacuated = true; // in another tab
    run.wardenAwaited = undefined;
    return;
  }
  const exit = run.rescue?.exit;
  if (!exit || !beginWardenRecovery(run, wardenTreatment === "prepared", exit, supplyAccess)) return;
  game.tracked.recovery = true;
  game.tracked.research = game.tracked.treatment = false;
  game.rescueNavigator.clear();
  ui.clearTransient();
  ui.toast("WOBBIN / REACH HIS MAKER ON FOOT", 1);
  game.speak("wobbin-save", () => !game.wardenEvacuated);
  game.saveCheckpoint();
}

function placeWardenBody({ enemyBodies }: WrackfenGame, { commander, patient }: WardenRecoveryMission): void {
  enemyBodies.get(commander)?.setPosition({ x: patient.x, y: patient.z });
}

function giveFieldAid(game: WrackfenGame): void {
  const { ui, graphics, audio, state } = game;
  const { x, z } = state.player;
  ui.toast("WOBBIN / EXTRACTION RESERVE / MEDICAL AID + CELL", 1, "reward");
  graphics.ring(x, z, aidRing.radius, aidRing.color, aidRing.life);
  audio.pickup();
  game.saveCheckpoint();
}

function reportTreatment(game: WrackfenGame): void {
  game.ui.toast("WARDEN STABILIZED / ESCORT TO EVAC", 1);
  game.audio.rescueJoined();
  game.speak("survivor-cover");
  game.speak("survivor-following");
}

/** The end of the campaign. */
function cureWarden(game: WrackfenGame): void {
  const { state: run, saves, ui } = game;
  const { wardenCampaign: campaign, wardenFinale: finale } = run;
  if (!campaign || !finale) return;
  amend(finale, { phase: "complete", progress: 0, blocked: "" });
  campaign.cured = true;
  run.score += finaleConfig.score;
  game.wardenCured = true;
  if (!saves.rememberCure() || !saves.rememberCampaign(campaign)) ui.saveStatus(true);
  saves.rememberWobbin(signalStages.rescue);
  ui.banner("HIS MAKER IS HOME\nSTACK HANDS", homeBanner);
  game.speak("cure-confirmed");
  beginReunion(game);
}

function bringWardenHome(game: WrackfenGame): void {
  const { state: run, saves, ui, audio } = game;
  game.wardenEvacuated = true;
  game.tracked.recovery = false;
  if (!saves.rememberWardenRecovery()) ui.saveStatus(true);
  if (run.wardenCampaign) cureWarden(game);
  else game.withdrawWarden(`WARDEN EVACUATED / +${recoveryConfig.score}`);
  audio.rescueSafe();
  if (!run.wardenCampaign) game.speak("warden-safe");
  game.speak("wobbin-stack");
}

export function updateWardenRecovery(this: WrackfenGame, dt: number): void {
  const run = this.state;
  if (!areMissionsRunning(this) || this.wardenEvacuated || !isRecoveryDue(run)) return;
  const mayBegin = !run.wardenRecovery && (run.wardenCampaign !== undefined || isBeforeBoss(run));
  if (mayBegin && isScanDue(this, "recovery", contactConfig.scanPeriod, dt)) findWarden(this);
  const event = advanceWardenRecovery(run, dt, escortSight(this));
  if (isRecoveryOpen(run.wardenRecovery)) placeWardenBody(this, run.wardenRecovery);
  if (event !== "treated" && applyFieldAid(run)) giveFieldAid(this);
  if (!event) return;
  if (event === "treated") reportTreatment(this);
  else bringWardenHome(this);
  this.rescueNavigator.clear();
  this.saveCheckpoint();
}
