import type { WrackfenGame } from "../../core/game";
import { type Point, planarDistance } from "../../core/geometry";
import type { PlayerProfile } from "../../core/progress/profile";
import { amend, isFighting, type RunState, ruleStep } from "../../core/run-state";
import { isIntegerIn, isOneOf, isPointWithin, isRecord } from "../../core/saves/fields";
import { type AccessGrid, isWalkableCell } from "../../core/street/access-grid";
import type { Obstacle } from "../../core/street/district-layout";
import type { Sight } from "../../core/street/sight";
import { districts } from "../../core/tables";
import { operationPoints } from "../field/operation";
import type { BlockedReason, ObjectiveCard } from "../framework";
import { isSite, isSpacedFrom } from "../kit/sites";
import {
  advanceWork,
  areMissionsRunning,
  canFollowCards,
  isScanDue,
  isValidWork,
  workBlocker,
  workCard,
  workSight,
} from "../kit/work";
import { convoyStart } from "../rescues/convoy-road";
import { type ResearchMission, researchConfig } from "./research";
import { isOutOfTheWay, knownPoints, planWithRoom } from "./story-sites";

/** After the cure: three readings of the surviving signal, sent home from an antenna. */
export interface AfterlightMission {
  phase: "pending" | "survey" | "uplink" | "complete";
  sites: Point[]; // none while pending, then three cases and the antenna
  index: number; // readings done
  progress: number; // seconds of work at this site
  blocked: BlockedReason;
}

export const afterlightConfig = {
  scanSeconds: 4,
  uplinkSeconds: 8,
  radius: 2.4,
  threat: 4,
  score: 1500,
  planeCap: 2,
  overflow: 600,
} as const;

export const afterlightReadings = ["Pump-station residue", "Clinic signal log", "Emergency repeater"] as const;

export const afterlightRewardText = `1 air strike (cap ${afterlightConfig.planeCap}; surplus +${afterlightConfig.overflow} score) / ${afterlightConfig.score} score / Port Dover lead`;

const afterlightPlan = { sites: 4, apart: 10, margin: 2.6, beside: 10, outmost: 27 } as const; // m

/** In the order tried. */
const afterlightSpots: readonly (readonly [x: number, z: number])[] = [
  [0, -26],
  [26, 0],
  [0, 27],
  [-26, 0],
  [0, -13],
  [14, 0],
  [0, 14],
  [-14, 0],
  [-22, -22],
  [22, 22],
  [-22, 22],
  [22, -22],
];

/** The ends of Ironworks' main street, where the convoy will wait: two of the spots are there. */
const convoyStarts: readonly Point[] = [
  { x: 0, z: -convoyStart },
  { x: 0, z: convoyStart },
];

const afterlightScanPeriod = 3; // s

type AfterlightEvent = "reading" | "uplink" | "complete";

export function afterlightUnlocked(profile: PlayerProfile): boolean {
  return profile.wardenCure === "cured" && profile.afterlight === undefined;
}

export function createAfterlight(): AfterlightMission {
  return { phase: "pending", sites: [], index: 0, progress: 0, blocked: "" };
}

/** Where the work is now; nowhere while the sites are still to be placed. */
export function afterlightSite(afterlight: AfterlightMission): Point | undefined {
  return afterlight.sites[afterlight.index];
}

export function afterlightSeconds({ phase }: { phase?: unknown }): number {
  return phase === "survey" ? afterlightConfig.scanSeconds : afterlightConfig.uplinkSeconds;
}

/** A spot's place in the street, then the cells round it, the nearest first. Further out a convoy comes to stand for good. */
function placesNear(access: AccessGrid, x: number, z: number, reach: number): Point[] {
  const place = access.place(x, z);
  if (!place || reach === 0) return place ? [place] : [];
  const gap = (cell: Point) => planarDistance(cell, place);
  const isBeside = (cell: Point) => gap(cell) <= reach && isPointWithin(cell, afterlightPlan.outmost);
  return access.cells.filter(isBeside).sort((one, other) => gap(one) - gap(other));
}

/**
 * Four places, each with a way from the one before. While other missions are open few of the spots have room, and the signal
 * would be there only once those are done: then places beside them serve, too.
 */
export function planAfterlightSites(run: RunState, access: AccessGrid, obstacles: readonly Obstacle[]): Point[] | null {
  const jobs = operationPoints(run);
  const { sites: wanted, apart, margin, beside } = afterlightPlan;
  const starts = run.district === districts.ironworks ? convoyStarts : [];
  const planWithin = (reach: number) =>
    planWithRoom(run, ({ relay, rescue, shopRescue, convoy, coastal, detour }) => {
      const people = [rescue, rescue?.exit, shopRescue?.door, convoy];
      const others = knownPoints(relay, ...people, coastal?.beacon, coastal?.shore, detour, ...starts);
      const sites: Point[] = [];
      const hasRoom = (site: Point) =>
        isSite(site) &&
        isSpacedFrom(jobs, site) &&
        isSpacedFrom(sites, site, apart) &&
        isOutOfTheWay(site, others) &&
        isWalkableCell(obstacles, site.x, site.z, margin) &&
        access.route(sites.at(-1) ?? run.player, site) !== null;
      for (const [x, z] of afterlightSpots) {
        const site = placesNear(access, x, z, reach).find(hasRoom);
        if (site) sites.push({ ...site });
        if (sites.length === wanted) return sites;
      }
      return null;
    });
  return planWithin(0) ?? planWithin(beside);
}

function grantReward(run: RunState): void {
  const { score, planeCap, overflow } = afterlightConfig;
  run.score += score;
  if (run.player.planes < planeCap) run.player.planes++;
  else run.score += overflow;
}

export function advanceAfterlight(run: RunState, dt: number, clear: Sight): AfterlightEvent | undefined {
  const { afterlight } = run;
  const site = afterlight && afterlightSite(afterlight);
  if (!site || afterlight.phase === "complete" || !isFighting(run) || ruleStep(dt) === 0) return;
  afterlight.blocked = workBlocker(run, site, afterlightConfig, clear);
  if (!advanceWork(afterlight, dt, afterlightSeconds(afterlight))) return;
  if (afterlight.phase === "uplink") {
    afterlight.phase = "complete";
    grantReward(run);
    return "complete";
  }
  afterlight.index++;
  afterlight.progress = 0;
  if (afterlight.index < afterlightReadings.length) return "reading";
  afterlight.phase = "uplink";
  return "uplink";
}

/** Fills the view so that open readings are drawn as a research site. */
export function afterlightGuidance(
  afterlight: AfterlightMission | undefined,
  view: ResearchMission,
): ResearchMission | undefined {
  const site = afterlight && afterlightSite(afterlight);
  if (!site || afterlight.phase === "complete") return;
  const { sites, progress, blocked } = afterlight;
  const atCase = afterlight.phase === "survey";
  view.phase = atCase ? "cache" : "uplink";
  view.cache = site;
  view.terminal = sites[sites.length - 1];
  view.progress = atCase ? (progress / afterlightConfig.scanSeconds) * researchConfig.cacheSeconds : progress;
  view.blocked = blocked;
  return view;
}

export function afterlightObjective(run: RunState): ObjectiveCard | null {
  const { afterlight } = run;
  const target = afterlight && afterlightSite(afterlight);
  if (!target || afterlight.phase === "complete" || !canFollowCards(run)) return null;
  const { phase, index, progress, blocked } = afterlight;
  const work = { target, radius: afterlightConfig.radius, seconds: afterlightSeconds(afterlight), progress, blocked };
  return workCard(run, { marker: "afterlight", ...work }, (step) => {
    if (step === "vehicle") return ["Approach on foot", "Use EXIT. The sampler needs Rovan on foot."];
    if (step === "cover") {
      return ["Protect the signal reading", "Clear the violet ring. Collected readings and work are kept."];
    }
    if (phase === "uplink") {
      return [
        "Transmit to the Warden",
        `Hold the antenna for ${afterlightConfig.uplinkSeconds} clear seconds. Wobbin and the Warden are comparing the readings at the workshop.`,
      ];
    }
    return [
      `Reading ${index + 1}/${afterlightReadings.length} / ${afterlightReadings[index]}`,
      `Follow the violet route. Hold the case for ${afterlightConfig.scanSeconds} clear seconds. The Warden is cured, but this signal is still active.`,
    ];
  });
}

export function afterlightMessage(mapped: boolean): string {
  return mapped
    ? "Three readings matched a repeating signal near Port Dover. The Warden and Wobbin are tracing it from the workshop. This is a lead, not a cure for the wider outbreak."
    : "His maker is home. On the next new mission, recover three signal readings, then send them to the workshop. Wobbin and the Warden want to learn why Dem-T is still spreading.";
}

/** Closes a restored run's readings once the signal is mapped. */
export function completeAfterlight(run: RunState, mapped: boolean): void {
  const { afterlight } = run;
  if (!mapped || !afterlight) return;
  if (afterlight.phase === "pending") {
    run.afterlight = undefined;
    return;
  }
  const { uplinkSeconds } = afterlightConfig;
  const index = afterlightReadings.length;
  amend(afterlight, { phase: "complete", index, progress: uplinkSeconds, blocked: "" });
}

export function isValidAfterlight(value: unknown): value is AfterlightMission {
  if (!isRecord(value) || !Array.isArray(value.sites)) return false;
  const { phase, sites, index, progress, blocked } = value;
  if (phase === "pending") return sites.length === 0 && index === 0 && progress === 0 && blocked === "";
  if (!isOneOf(phase, ["survey", "uplink", "complete"]) || sites.length !== afterlightPlan.sites) return false;
  const areApart = sites.every(
    (site, at) => isSite(site) && isSpacedFrom(sites.slice(0, at), site, afterlightPlan.apart),
  );
  const last = afterlightReadings.length;
  const isInOrder = phase === "survey" ? isIntegerIn(index, 0, last - 1) : index === last;
  return areApart && isInOrder && isValidWork(value, afterlightSeconds(value), phase === "complete");
}

function placeReadings(game: WrackfenGame, afterlight: AfterlightMission): void {
  const { state: run, supplyAccess, navigationObstacles, ui, audio } = game;
  const sites = planAfterlightSites(run, supplyAccess, navigationObstacles);
  if (!sites) return;
  amend(afterlight, { sites, phase: "survey" });
  game.tracked.afterlight = true;
  ui.toast("WARDEN / THE SIGNAL IS STILL OUT THERE. THREE READINGS MARKED.", 1);
  audio.notify();
  game.speak("wobbin-chirp");
  game.rescueNavigator.clear();
  game.saveCheckpoint();
}

function reportAfterlight(game: WrackfenGame, event: AfterlightEvent, { index }: AfterlightMission): void {
  const { ui, audio, saves } = game;
  if (event === "complete") {
    if (!saves.rememberAfterlight()) ui.saveStatus(true);
    game.tracked.afterlight = false;
    ui.toast("AFTERLIGHT / PORT DOVER LEAD CONFIRMED / REWARD SECURED", 1, "reward");
    audio.rescueSafe();
    game.speak("wobbin-stack");
    return;
  }
  const next =
    event === "uplink"
      ? "THREE READINGS SECURED / TRANSMIT TO THE WORKSHOP"
      : `READING ${index}/${afterlightReadings.length} SECURED / NEXT VIOLET CASE MARKED`;
  ui.toast(next, 1);
  audio.pickup();
  game.speak("wobbin-chirp");
}

export function updateAfterlight(this: WrackfenGame, dt: number): void {
  const run = this.state;
  const { afterlight } = run;
  if (!afterlight || afterlight.phase === "complete" || !areMissionsRunning(this)) return;
  if (afterlight.phase === "pending") {
    if (run.wave >= 1 && isScanDue(this, "afterlight", afterlightScanPeriod, dt)) placeReadings(this, afterlight);
    return;
  }
  const event = advanceAfterlight(run, dt, workSight(this));
  if (!event) return;
  reportAfterlight(this, event, afterlight);
  this.rescueNavigator.clear();
  this.saveCheckpoint();
}
