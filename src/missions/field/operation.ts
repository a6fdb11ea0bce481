import { grantWeapon, heldWeapon } from "../../combat/weapons/loadout";
import { keepFind } from "../../combat/weapons/reserve";
import type { WrackfenGame } from "../../core/game";
import { type Point, planarDistance } from "../../core/geometry";
import { isFighting, type RunState, ruleStep } from "../../core/run-state";
import { isOneOf, isRecord } from "../../core/saves/fields";
import type { AccessGrid } from "../../core/street/access-grid";
import type { Sight } from "../../core/street/sight";
import { districts } from "../../core/tables";
import { type BlockedReason, centralStreet, isMissionOpen, type ObjectiveCard } from "../framework";
import { isSite } from "../kit/sites";
import { advanceWork, canFollowCards, isValidWork, workBlocker, workCard, workSight } from "../kit/work";
import { operationTitle } from "../mission-list";
import type { ResearchMission } from "../warden/research";

/** The district's own job: fetch supplies, then defend a shelter or repair a power panel. */
export interface OperationMission {
  kind: "shelter" | "blackout";
  phase: "supplies" | "work" | "complete";
  supplies: Point;
  site: Point;
  progress: number; // seconds of work in this phase
  blocked: BlockedReason;
  announced?: true;
}

export const operationConfig = {
  unlock: 2, // wave index
  supplySeconds: 2,
  repairSeconds: 6,
  defendSeconds: 18,
  radius: 3,
  defendRadius: 5,
  threat: 3.5,
  score: 650,
} as const;

const lighthouse = { district: districts.portDover, radius: 4.5 } as const;

/** Where the site and its supplies may be, in the order tried. */
const operationSpots: readonly Point[] = [18, 30].flatMap((far) => [
  { x: 0, z: -far },
  { x: 0, z: far },
  { x: -far, z: 0 },
  { x: far, z: 0 },
]);

const operationPlan = {
  rim: 0.3, // m between the ring and every obstacle
  gap: 7, // m from the coastal mission's points
  apart: 16, // m from the supplies to the site
} as const;

export const supplyPrize = { grenades: 1, grenadeCap: 5, rockets: 6, fullScore: 150 } as const;
const stackHandsReach = 9; // m from Wobbin

type OperationEvent = "announced" | "work" | "complete";

export function operationTarget(operation: OperationMission): Point {
  return operation.phase === "supplies" ? operation.supplies : operation.site;
}

/** The points that other missions keep away from. */
export function operationPoints({ operation }: RunState): Point[] {
  return isMissionOpen(operation) ? [operation.supplies, operation.site] : [];
}

export function operationKind(district: number): OperationMission["kind"] {
  return district === districts.riverside || district === districts.turkeyPoint ? "shelter" : "blackout";
}

function siteRadius(kind: OperationMission["kind"], district: number): number {
  if (kind === "shelter") return operationConfig.defendRadius;
  return district === lighthouse.district ? lighthouse.radius : operationConfig.radius;
}

export function operationRadius({ phase, kind }: OperationMission, district: number): number {
  return phase === "work" ? siteRadius(kind, district) : operationConfig.radius;
}

export function operationSeconds({ phase, kind }: { phase?: unknown; kind?: unknown }): number {
  if (phase === "supplies") return operationConfig.supplySeconds;
  return kind === "shelter" ? operationConfig.defendSeconds : operationConfig.repairSeconds;
}

export function operationReward({ kind }: OperationMission): string {
  const { grenades, rockets } = supplyPrize;
  const supplies = kind === "shelter" ? `${grenades} grenade` : `${rockets} rockets`;
  return `${operationConfig.score} score / ${supplies} (reserve cap applies)`;
}

export function planOperation(
  district: number,
  access: AccessGrid,
  avoid: readonly Point[] = [],
): OperationMission | undefined {
  const kind = operationKind(district);
  const { rim, gap, apart } = operationPlan;
  const ring = siteRadius(kind, district) + rim;
  const spots = operationSpots.filter(
    (spot) =>
      access.contains(spot.x, spot.z) &&
      access.clearRoute(spot, spot, ring) &&
      avoid.every((point) => planarDistance(point, spot) > gap),
  );
  for (const site of spots) {
    if (!access.route(centralStreet, site)) continue;
    const supplies = spots.find((spot) => planarDistance(spot, site) >= apart && access.route(site, spot));
    if (supplies) {
      return { kind, phase: "supplies", supplies: { ...supplies }, site: { ...site }, progress: 0, blocked: "" };
    }
  }
}

function rewardOperation(run: RunState, { kind }: OperationMission): void {
  const { grenades, grenadeCap, rockets, fullScore } = supplyPrize;
  run.score += operationConfig.score;
  if (kind === "blackout") {
    if (grantWeapon(run, "rocket", rockets) === "ignored") run.score += fullScore;
  } else if (run.player.grenade < grenadeCap) run.player.grenade += grenades;
  else run.score += fullScore;
}

/** The first step after the unlock only announces the job. A shelter is defended amid the infected. */
export function advanceOperation(run: RunState, dt: number, clear: Sight): OperationEvent | undefined {
  const { operation, district, wave } = run;
  const isRunning = isMissionOpen(operation) && wave >= operationConfig.unlock && isFighting(run);
  if (!isRunning || ruleStep(dt) === 0) return;
  if (!operation.announced) {
    operation.announced = true;
    return "announced";
  }
  const isDefence = operation.kind === "shelter" && operation.phase === "work";
  const ring = { radius: operationRadius(operation, district), threat: isDefence ? 0 : operationConfig.threat };
  operation.blocked = workBlocker(run, operationTarget(operation), ring, clear);
  if (!advanceWork(operation, dt, operationSeconds(operation))) return;
  if (operation.phase === "supplies") {
    operation.phase = "work";
    operation.progress = 0;
    return "work";
  }
  operation.phase = "complete";
  rewardOperation(run, operation);
  return "complete";
}

/** Fills the view so that the operation is drawn as a research site. */
export function operationGuidance(operation: OperationMission, view: ResearchMission): ResearchMission {
  const { phase, supplies, site, progress, blocked } = operation;
  const isFetching = phase === "supplies";
  view.phase = isFetching ? "cache" : phase === "complete" ? "complete" : "uplink";
  view.cache = supplies;
  view.terminal = site;
  view.progress = (progress / operationSeconds(operation)) * (isFetching ? 2 : 8);
  view.blocked = blocked;
  return view;
}

function workDetail({ phase, kind }: OperationMission, district: number): string {
  if (phase === "supplies")
    return `Hold the amber supply case for ${operationConfig.supplySeconds} clear seconds. Then follow the marked street route.`;
  if (kind === "shelter") {
    return `Stay in the ${operationConfig.defendRadius}m shelter ring for ${operationConfig.defendSeconds} seconds and fight. Nearby infected do not stop the timer. Leave to recover; progress is kept.`;
  }
  return district === lighthouse.district
    ? `Stay inside the ${lighthouse.radius}m amber lighthouse ring for ${operationConfig.repairSeconds} clear seconds. Dodge within the ring; clear nearby infected. Work is kept.`
    : `Hold the amber power panel for ${operationConfig.repairSeconds} clear seconds. Clear nearby infected, then resume. Work is kept.`;
}

function workTitle({ phase, kind }: OperationMission, district: number): string {
  if (phase !== "supplies") return operationTitle(district);
  return kind === "shelter" ? "Collect the shelter battery" : "Recover the replacement fuse";
}

export function operationObjective(run: RunState): ObjectiveCard | null {
  const { operation, district, wave } = run;
  if (!isMissionOpen(operation) || wave < operationConfig.unlock || !canFollowCards(run)) return null;
  const { progress, blocked } = operation;
  const place = { target: operationTarget(operation), radius: operationRadius(operation, district) };
  const seconds = operationSeconds(operation);
  return workCard(run, { marker: "operation", ...place, seconds, progress, blocked }, (step) => {
    if (step === "vehicle") return ["Work on foot", "Exit the ride to start."];
    const title = step === "cover" ? "Clear the work area" : workTitle(operation, district);
    return [title, workDetail(operation, district)];
  });
}

export function isValidOperation(value: unknown): value is OperationMission {
  if (!isRecord(value)) return false;
  const { kind, phase, supplies, site, announced } = value;
  if (!isOneOf(kind, ["shelter", "blackout"]) || !isOneOf(phase, ["supplies", "work", "complete"])) return false;
  if (!isSite(supplies) || !isSite(site) || planarDistance(supplies, site) < operationPlan.apart) return false;
  if (announced !== true && !(announced === undefined && phase === "supplies")) return false;
  return isValidWork(value, operationSeconds(value), phase === "complete");
}

/** Wobbin celebrates when he is there to see it. */
function isCompanionBeside({ state, graphics }: WrackfenGame): boolean {
  const { companion, player } = state;
  return (
    companion?.phase === "active" &&
    planarDistance(companion, player) <= stackHandsReach &&
    graphics.companionVisible(companion)
  );
}

const operationReports: Record<OperationEvent, (game: WrackfenGame, operation: OperationMission) => void> = {
  announced({ ui, audio, state }) {
    ui.toast(`REQUIRED / ${operationTitle(state.district).toUpperCase()} / AMBER CASE MARKED`, 1);
    audio.notify();
  },
  work({ ui, audio }, { kind }) {
    const next =
      kind === "shelter"
        ? "BATTERY SECURED / DEFEND THE AMBER SHELTER RING"
        : "FUSE SECURED / REPAIR THE AMBER POWER PANEL";
    ui.toast(next, 1);
    audio.notify();
  },
  complete(game, operation) {
    const { ui, audio, state } = game;
    game.tracked.operation = false;
    ui.toast(`${operationTitle(state.district)} / ${operationReward(operation)}`.toUpperCase(), 1, "reward");
    audio.rescueSafe();
    if (isCompanionBeside(game)) game.speak("wobbin-stack");
  },
};

export function updateOperation(this: WrackfenGame, dt: number): void {
  const { operation } = this.state;
  if (this.practice || !operation) return;
  const held = heldWeapon(this.state.player);
  const event = advanceOperation(this.state, dt, workSight(this));
  if (!event) return;
  keepFind(this, held); // the reward may have come to hand
  operationReports[event](this, operation);
  this.rescueNavigator.clear();
  this.saveCheckpoint();
}
