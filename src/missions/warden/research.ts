import { signalStages } from "../../combat/companion/companion-reactions";
import type { WrackfenGame } from "../../core/game";
import { type Point, planarDistance } from "../../core/geometry";
import { amend, isFighting, type RunState, ruleStep } from "../../core/run-state";
import { isOneOf, isRecord } from "../../core/saves/fields";
import type { AccessGrid } from "../../core/street/access-grid";
import type { Obstacle } from "../../core/street/district-layout";
import type { Sight } from "../../core/street/sight";
import { districts } from "../../core/tables";
import { speakInTime } from "../../radio/speak";
import { type BlockedReason, isBeforeBoss, isMissionOpen, type ObjectiveCard } from "../framework";
import { isSite, planNearHero } from "../kit/sites";
import {
  advanceWork,
  areMissionsRunning,
  awaitsBuilding,
  canFollowCards,
  cardTo,
  escortSight,
  isScanDue,
  isValidWork,
  workBlocker,
  workCard,
} from "../kit/work";
import { decodeSignal, sayBeforeCure } from "./campaign";
import { knownPoints, planSitePair, planWithRoom } from "./story-sites";

/** A case to recover, then a terminal to hold. The pursuit is one too, and other missions are drawn as one. */
export interface ResearchMission {
  phase: "cache" | "uplink" | "complete";
  cache: Point;
  terminal: Point;
  progress: number; // seconds of work in this phase
  blocked: BlockedReason;
}

export const researchConfig = { radius: 2.4, threat: 4, cacheSeconds: 2, uplinkSeconds: 8, score: 750 } as const;

const researchOffsets = { first: [0, 9, -9, 18, -18], second: [0] } as const; // m
const researchApart = 12; // m, as stored
const researchDistrict = districts.ironworks; // the campaign's; without one any district may have it
const pursuitDistrict = districts.portDover;
const scanPeriod = 3; // s

type ResearchEvent = "carrying" | "decoded";
type PursuitEvent = "carrying" | "located";

export function researchTarget(research: ResearchMission): Point {
  return research.phase === "cache" ? research.cache : research.terminal;
}

function researchSeconds(phase: unknown): number {
  return phase === "cache" ? researchConfig.cacheSeconds : researchConfig.uplinkSeconds;
}

export function completeResearch(research: ResearchMission): void {
  amend(research, { phase: "complete", progress: researchConfig.uplinkSeconds, blocked: "" });
}

function otherPoints({ relay, rescue, coastal, family, convoy }: RunState): Point[] {
  return [
    ...knownPoints(relay, rescue, rescue?.exit, rescue?.task?.kit, coastal?.beacon, coastal?.shore, convoy),
    ...(convoy?.route ?? []),
    ...(isMissionOpen(family) ? family.members : []),
  ];
}

export function planResearch(
  run: RunState,
  access: AccessGrid,
  obstacles: readonly Obstacle[],
  startAtUplink = false,
): ResearchMission | null {
  const pair = planWithRoom(run, (known) =>
    planSitePair(known, access, obstacles, otherPoints(known), researchOffsets),
  );
  if (!pair) return null;
  const [cache, terminal] = pair;
  return { phase: startAtUplink ? "uplink" : "cache", cache, terminal, progress: 0, blocked: "" };
}

export function advanceResearch(
  run: RunState,
  dt: number,
  clear: Sight,
  research = run.research,
): ResearchEvent | undefined {
  if (!isMissionOpen(research) || !isFighting(run) || ruleStep(dt) === 0) return;
  research.blocked = workBlocker(run, researchTarget(research), researchConfig, clear);
  if (!advanceWork(research, dt, researchSeconds(research.phase))) return;
  if (research.phase === "cache") {
    amend(research, { phase: "uplink", progress: 0 });
    return "carrying";
  }
  completeResearch(research);
  run.score += researchConfig.score;
  return "decoded";
}

function workPoint({ phase, cache, terminal, progress, blocked }: ResearchMission) {
  const target = phase === "cache" ? cache : terminal;
  return { target, radius: researchConfig.radius, seconds: researchSeconds(phase), progress, blocked };
}

export function researchObjective(run: RunState): ObjectiveCard | null {
  const { research } = run;
  if (!isMissionOpen(research) || !canFollowCards(run)) return null;
  return workCard(run, { marker: "research", ...workPoint(research), needsSight: true }, (step) => {
    if (step === "vehicle") {
      return ["Approach on foot", "Use EXIT. The marked case and terminal need Rovan on foot."];
    }
    if (step === "cover") {
      return ["Clear the research site", "Keep infected outside the violet ring. Progress is safe."];
    }
    return research.phase === "cache"
      ? ["Recover the Warden's notes", `Enter the violet ring and stay for ${researchConfig.cacheSeconds} seconds.`]
      : [
          "Secure the research uplink",
          `Reach the violet terminal. Hold it clear for ${researchConfig.uplinkSeconds} seconds.`,
        ];
  });
}

export function isValidResearch(value: unknown): value is ResearchMission {
  if (!isRecord(value)) return false;
  const { phase, cache, terminal } = value;
  return (
    isOneOf(phase, ["cache", "uplink", "complete"]) &&
    isSite(cache) &&
    isSite(terminal) &&
    planarDistance(cache, terminal) >= researchApart &&
    isValidWork(value, researchSeconds(phase), phase === "complete")
  );
}

/** With the campaign the transmitter needs no translation. */
function isResearchDue(run: RunState): boolean {
  const { research, wardenCampaign, companion, wave } = run;
  if (research || wave < 1 || !isBeforeBoss(run)) return false;
  return wardenCampaign !== undefined || companion?.decoded === signalStages.rescue;
}

/** Tells of the marked case: its own marker in the street, or the door of the building that holds it. */
export function announceResearch(game: WrackfenGame): void {
  const { research } = game.state;
  if (research?.phase === "cache") speakInTime(game, "archive-found", () => research.phase === "cache");
}

/** Asks the hero to keep the notes, for as long as he carries them. */
function mindNotes(game: WrackfenGame): void {
  game.speak("archive-carried", () => game.state.research?.phase === "uplink");
}

function placeResearch(game: WrackfenGame): void {
  const { state: run, supplyAccess, graphics, ui, audio } = game;
  const { wardenArchive } = game.saves.profile();
  if (wardenArchive === "decoded") return;
  const isCarried = wardenArchive === "carrying";
  const research = planNearHero(run, (nearby) => planResearch(nearby, supplyAccess, graphics.obstacles, isCarried));
  if (!research) return;
  run.research = research;
  game.tracked.research = run.rescue?.phase !== "escort";
  if (isCarried) mindNotes(game);
  else if (run.breach || !run.breachCampaign) announceResearch(game);
  if (!awaitsBuilding(run)) {
    ui.toast("WARDEN / LOST RESEARCH MARKED", 1);
    audio.notify();
  }
  game.saveCheckpoint();
}

/** In the campaign Wobbin recognizes the hand that built him. */
function recognizeMaker(game: WrackfenGame): void {
  const { state: run, saves } = game;
  const { wardenCampaign: campaign } = run;
  if (!campaign) return;
  campaign.signal = true;
  saves.rememberCampaign(campaign);
  if (decodeSignal(run, signalStages.maker)) game.speak("wobbin-radio-maker");
  saves.rememberWobbin(Math.max(signalStages.maker, run.companion?.decoded ?? 0));
}

export function updateResearch(this: WrackfenGame, dt: number): void {
  const run = this.state;
  const { wardenCampaign: campaign } = run;
  if (!areMissionsRunning(this) || (campaign && (run.district !== researchDistrict || campaign.cured))) return;
  if (isResearchDue(run) && isScanDue(this, "research", scanPeriod, dt)) placeResearch(this);
  if (awaitsBuilding(run)) return;
  const event = advanceResearch(run, dt, escortSight(this));
  if (!event) return;
  if (!this.saves.rememberResearch(event)) this.ui.saveStatus(true);
  if (event === "decoded") recognizeMaker(this);
  if (event === "carrying") mindNotes(this);
  else this.speak("archive-decoded");
  const next =
    event === "carrying"
      ? "RESEARCH SECURED / REACH THE VIOLET UPLINK"
      : `RESEARCH DECODED / +${researchConfig.score} / BLACKWATER TREATMENT LEAD`;
  this.ui.toast(next, 1);
  this.audio.notify();
  this.rescueNavigator.clear();
  this.saveCheckpoint();
}

/** The Warden's listening station at Port Dover. */
export function planPursuit(run: RunState, access: AccessGrid, obstacles: readonly Obstacle[]): ResearchMission | null {
  const { wardenCampaign: campaign, district, wave } = run;
  if (!campaign?.prototype || campaign.located || district !== pursuitDistrict || wave < 2) return null;
  return planResearch(run, access, obstacles);
}

export function advancePursuit(run: RunState, dt: number, clear: Sight): PursuitEvent | undefined {
  const { wardenCampaign: campaign, wardenPursuit, district, coastal } = run;
  if (!campaign?.prototype || !wardenPursuit || district !== pursuitDistrict || coastal?.memory !== "delivered") return;
  const event = advanceResearch(run, dt, clear, wardenPursuit);
  if (event !== "decoded") return event;
  campaign.located = true;
  return "located";
}

export function pursuitObjective(run: RunState): ObjectiveCard | null {
  const { wardenPursuit: pursuit, coastal } = run;
  if (!isMissionOpen(pursuit) || !canFollowCards(run)) return null;
  const point = workPoint(pursuit);
  if (coastal?.memory !== "delivered") {
    return cardTo(run, point.target, {
      marker: "pursuit",
      step: "wait",
      title: "Deliver Wobbin's shore memory",
      detail: "Finish the teal shore mission first. Its memory is the missing frequency.",
      seconds: point.seconds,
    });
  }
  const atStation = pursuit.phase === "uplink";
  const title = atStation ? "Trace his command signal" : "Recover the listening-station receiver";
  return workCard(run, { marker: "pursuit", ...point }, (step) => {
    if (step === "vehicle") return [title, "Approach the violet marker on foot."];
    if (step === "cover") return [title, "Clear nearby infected. Your work is kept."];
    const detail = atStation
      ? `Keep the station clear for ${researchConfig.uplinkSeconds} seconds. Wobbin is locating his maker, not curing him.`
      : "Recover the receiver on foot, then reach the marked listening station.";
    return [title, detail];
  });
}

/** Marks the station once the shore memory has given away its frequency. */
export function placePursuit(game: WrackfenGame): void {
  const { state: run, supplyAccess, graphics } = game;
  if (run.wardenPursuit || run.coastal?.memory !== "delivered") return;
  const pursuit = planNearHero(run, (nearby) => planPursuit(nearby, supplyAccess, graphics.obstacles));
  if (!pursuit) return;
  run.wardenPursuit = pursuit;
  if (!awaitsBuilding(run)) game.ui.toast("WARDEN / LISTENING STATION MARKED / TRACE HIS SIGNAL", 1);
  game.speak("wobbin-save");
  game.saveCheckpoint();
}

export function stepPursuit(game: WrackfenGame, dt: number, clear: Sight): void {
  const { state: run, ui, audio, saves } = game;
  const event = advancePursuit(run, dt, clear);
  if (!event) return;
  if (event === "located") {
    ui.toast("WARDEN LOCATED / TURKEY POINT / KEEP THE PROTOTYPE SAFE", 1);
    if (run.wardenCampaign) saves.rememberCampaign(run.wardenCampaign);
    sayBeforeCure(game, "maker-shore");
    game.speak("wobbin-rovan-promise");
  } else {
    ui.toast("RECEIVER SECURED / REACH THE LISTENING STATION", 1);
    game.speak("wobbin-chirp");
  }
  audio.notify();
  game.rescueNavigator.clear();
  game.saveCheckpoint();
}
