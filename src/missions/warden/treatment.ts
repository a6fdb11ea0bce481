import { signalStages } from "../../combat/companion/companion-reactions";
import type { WrackfenGame } from "../../core/game";
import type { Point } from "../../core/geometry";
import type { PlayerProfile } from "../../core/progress/profile";
import { amend, isFighting, type RunState, ruleStep } from "../../core/run-state";
import { isIntegerIn, isNumberIn, isOneOf, isRecord } from "../../core/saves/fields";
import { type AccessGrid, isWalkableCell } from "../../core/street/access-grid";
import type { Obstacle } from "../../core/street/district-layout";
import type { Sight } from "../../core/street/sight";
import { districts } from "../../core/tables";
import { operationPoints } from "../field/operation";
import { type BlockedReason, isBeforeBoss, isMissionOpen, type ObjectiveCard } from "../framework";
import { findRingSite, isSite, isSpacedFrom, researchPoints } from "../kit/sites";
import {
  advanceWork,
  areMissionsRunning,
  awaitsBuilding,
  blockedReasons,
  canFollowCards,
  escortSight,
  isScanDue,
  workBlocker,
  workCard,
} from "../kit/work";
import { decodeSignal, sayBeforeCure } from "./campaign";
import { awaitWarden } from "./recovery";
import { isOutOfTheWay, knownPoints, planWithRoom } from "./story-sites";

/** The field lab in Blackwater, where the prototype is prepared in three stages. */
export interface TreatmentMission {
  phase: "active" | "complete";
  x: number;
  z: number;
  stage: number; // stages finished
  progress: number; // seconds of work in this stage
  blocked: BlockedReason;
}

export const treatmentConfig = { radius: 2.6, threat: 4.5, seconds: 4, stages: 3, score: 1250 } as const;

export const treatmentStages = ["FILTER", "STABILIZE", "SEAL"] as const;

const labConfig = { district: districts.blackwater, firstWave: 2, margin: 2.8, scanPeriod: 3 } as const; // m, s

/** Metres from the medic's exit. */
const besideExit = [
  [7, 0],
  [-7, 0],
  [0, 7],
  [0, -7],
  [7, 7],
  [-7, -7],
] as const;

const besideHero = [0, 10, -10, 20, -20] as const; // m east

function otherPoints(run: RunState): Point[] {
  const { relay, rescue } = run;
  return [...knownPoints(relay, rescue, rescue?.exit, rescue?.task?.kit), ...researchPoints(run)];
}

/** Beside the medic's exit if there is room, else somewhere round the hero. */
export function planTreatment(
  run: RunState,
  access: AccessGrid,
  obstacles: readonly Obstacle[],
): TreatmentMission | null {
  if (run.district !== labConfig.district) return null;
  const { player } = run;
  const centre = run.rescue?.exit ?? player;
  const jobs = operationPoints(run);
  const findLab = (known: RunState): Point | null => {
    const others = otherPoints(known);
    const fits = (site: Point | null): site is Point =>
      isSite(site) &&
      isSpacedFrom(jobs, site) &&
      isOutOfTheWay(site, others) &&
      isWalkableCell(obstacles, site.x, site.z, labConfig.margin) &&
      access.route(player, site) !== null;
    const nearExit = besideExit.map(([x, z]) => access.place(centre.x + x, centre.z + z)).find(fits);
    if (nearExit) return nearExit;
    for (const aside of besideHero) {
      const site = findRingSite({ x: player.x + aside, z: player.z }, access, obstacles, jobs);
      if (fits(site)) return site;
    }
    return null;
  };
  const lab = planWithRoom(run, findLab);
  return lab && { phase: "active", x: lab.x, z: lab.z, stage: 0, progress: 0, blocked: "" };
}

export function advanceTreatment(run: RunState, dt: number, clear: Sight): "cycle" | "prepared" | undefined {
  const { treatment, district } = run;
  if (!isMissionOpen(treatment) || district !== labConfig.district || !isFighting(run) || ruleStep(dt) === 0) return;
  treatment.blocked = workBlocker(run, treatment, treatmentConfig, clear);
  if (!advanceWork(treatment, dt, treatmentConfig.seconds)) return;
  treatment.stage++;
  treatment.progress = 0;
  if (treatment.stage < treatmentConfig.stages) return "cycle";
  treatment.phase = "complete";
  run.score += treatmentConfig.score;
  return "prepared";
}

export function treatmentObjective(run: RunState): ObjectiveCard | null {
  const { treatment } = run;
  if (!isMissionOpen(treatment) || !canFollowCards(run)) return null;
  const { x, z, stage, progress, blocked } = treatment;
  const { radius, seconds, stages } = treatmentConfig;
  const work = { target: { x, z }, radius, seconds, progress, blocked, needsSight: true } as const;
  return workCard(run, { marker: "treatment", ...work }, (step) => {
    if (step === "vehicle") return ["Approach the lab on foot", "Use EXIT, then enter the cyan lab ring."];
    if (step === "cover") {
      return ["Protect the treatment lab", "Clear nearby infected. Completed work is safe."];
    }
    const title = `Treatment ${stage + 1}/${stages} / ${treatmentStages[stage].toLowerCase()}`;
    return [title, `Stay in the cyan ring. Each clear cycle takes ${treatmentConfig.seconds} seconds.`];
  });
}

export function treatmentMessage(stage: PlayerProfile["wardenTreatment"]): string {
  if (stage === "prepared") {
    return "Prototype treatment secured. The Warden is still infected; reaching him safely is the next chapter.";
  }
  return stage === "medic-safe"
    ? `The Blackwater medic is safe. From wave 3 in Blackwater, secure the cyan field lab for three ${treatmentConfig.seconds}-second cycles.`
    : "Research decoded. Reach Blackwater and rescue its medic from wave 3. The medic can prepare a treatment, not an instant cure.";
}

/** Closes a restored run's lab when the profile has the prototype. */
export function completeTreatment({ treatment }: RunState, stage: PlayerProfile["wardenTreatment"]): void {
  if (!treatment || stage !== "prepared") return;
  amend(treatment, { phase: "complete", stage: treatmentConfig.stages, progress: 0, blocked: "" });
}

export function isValidTreatment(value: unknown): value is TreatmentMission {
  if (!isRecord(value) || !isSite(value)) return false;
  const { phase, stage, progress, blocked } = value;
  const { stages, seconds } = treatmentConfig;
  if (!isIntegerIn(stage, 0, stages) || !isNumberIn(progress, 0, seconds) || !isOneOf(blocked, blockedReasons)) {
    return false;
  }
  if (phase === "complete") return stage === stages && progress === 0 && blocked === "";
  return phase === "active" && stage !== stages && progress !== seconds;
}

/** How far the treatment is, once the medic's safety is counted; says where to begin while he isn't safe. */
function treatmentStage(game: WrackfenGame): PlayerProfile["wardenTreatment"] {
  const { state: run, saves, ui } = game;
  const { wardenArchive, wardenTreatment } = saves.profile();
  if (wardenArchive !== "decoded" || run.wave < labConfig.firstWave) return;
  if (wardenTreatment) return wardenTreatment;
  if (run.rescue?.phase === "complete") {
    if (!saves.rememberTreatment("medic-safe")) ui.saveStatus(true);
    return "medic-safe";
  }
  if (game.treatmentLead) return;
  game.treatmentLead = true;
  ui.toast("WARDEN TREATMENT / RESCUE THE BLACKWATER MEDIC", 1);
}

function placeLab(game: WrackfenGame): void {
  const { state: run, supplyAccess, graphics, ui, audio } = game;
  if (treatmentStage(game) !== "medic-safe") return;
  const treatment = planTreatment(run, supplyAccess, graphics.obstacles);
  if (!treatment) return;
  run.treatment = treatment;
  game.tracked.treatment = run.rescue?.phase !== "escort";
  game.tracked.research = game.treatmentLead = false;
  if (!awaitsBuilding(run)) {
    ui.toast("MEDIC SAFE / SECURE THE CYAN TREATMENT LAB", 1);
    audio.notify();
  }
  game.saveCheckpoint();
}

function securePrototype(game: WrackfenGame): void {
  const { state: run, saves, ui, audio } = game;
  const { wardenCampaign: campaign } = run;
  if (!saves.rememberTreatment("prepared")) ui.saveStatus(true);
  awaitWarden(run, saves.profile());
  if (campaign) {
    campaign.prototype = true;
    saves.rememberCampaign(campaign);
    if (decodeSignal(run, signalStages.rescue)) game.speak("wobbin-radio-save");
    saves.rememberWobbin(signalStages.rescue);
  }
  ui.toast(`PROTOTYPE SECURED / +${treatmentConfig.score} / THE WARDEN STILL NEEDS YOU`, 1, "reward");
  sayBeforeCure(game, campaign ? "maker-prototype" : "treatment-ready");
  game.speak("wobbin-stack");
  audio.rescueSafe();
  game.rescueNavigator.clear();
}

export function updateTreatment(this: WrackfenGame, dt: number): void {
  const run = this.state;
  if (!areMissionsRunning(this) || run.district !== labConfig.district) return;
  const isMissing = !run.treatment && isBeforeBoss(run);
  if (isMissing && isScanDue(this, "treatment", labConfig.scanPeriod, dt)) placeLab(this);
  if (awaitsBuilding(run)) return;
  const event = advanceTreatment(run, dt, escortSight(this));
  if (!event || !run.treatment) return;
  if (event === "prepared") securePrototype(this);
  else {
    const { stage } = run.treatment;
    this.ui.toast(`TREATMENT ${stage}/${treatmentConfig.stages} SECURED / ${treatmentStages[stage]} NEXT`);
    this.audio.notify();
  }
  this.saveCheckpoint();
}
