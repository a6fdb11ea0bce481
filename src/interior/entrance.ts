import type { WrackfenGame } from "../core/game";
import type { Point } from "../core/geometry";
import type { RunState } from "../core/run-state";
import { isPointWithin } from "../core/saves/fields";
import type { AccessGrid } from "../core/street/access-grid";
import type { Obstacle } from "../core/street/district-layout";
import { shopSignFor } from "../core/street/shop-signs";
import { districts } from "../core/tables";
import type { ObjectiveCard } from "../missions/framework";
import { canFollowCards, cardTo, isScanDue } from "../missions/kit/work";
import { announceResearch } from "../missions/warden/research";
import { type BreachRecord, buildingTargets, canEnterBuilding, createBreach } from "./record";

const doorConfig = {
  standOff: 0.9, // m in front of the wall
  extent: 39, // m from the street's centre
  wider: 10, // m, of a building that has a door
  deeper: 7, // m
  firstWave: 2,
  searchEvery: 2, // s
} as const;

/** What must have happened in the street, by district. */
const leads: readonly ((run: RunState) => boolean)[] = [
  ({ shopRescue }) => shopRescue?.phase === "sealed",
  ({ research, wardenCampaign }) => Boolean(research || wardenCampaign?.signal),
  ({ rescue, treatment, wardenCampaign }) =>
    rescue?.phase === "complete" && Boolean(treatment || wardenCampaign?.prototype),
  ({ coastal, wardenPursuit, wardenCampaign }) =>
    coastal?.memory === "delivered" && Boolean(wardenPursuit || wardenCampaign?.located),
  ({ rescue, wardenFinale, wardenCampaign }) =>
    rescue?.phase === "complete" && Boolean(wardenFinale || wardenCampaign?.cured),
];

/** Whether the district owes a building whose door can be marked now. */
export function breachAvailable(run: RunState): boolean {
  const { breachCampaign, breach, wave, bossSpawned, bossArrival, divinePending, district } = run;
  if (!breachCampaign || breach || wave < doorConfig.firstWave) return false;
  return !bossSpawned && !bossArrival && !divinePending && leads[district](run);
}

/** The stockroom's door in Riverside; elsewhere the front of the building nearest to the street's middle. */
export function findBreachDoor(run: RunState, obstacles: readonly Obstacle[], access: AccessGrid): Point | undefined {
  const { standOff, wider, deeper, extent } = doorConfig;
  if (run.district === districts.riverside && run.shopRescue) {
    const { x, z } = run.shopRescue.door;
    return { x, z: z + standOff };
  }
  return obstacles
    .filter(({ w, d }) => w > wider && d > deeper)
    .sort((a, b) => Math.abs(a.x) - Math.abs(b.x) || b.z - a.z)
    .map(({ x, z, d }) => ({ x, z: z + d / 2 + standOff }))
    .find(
      (front) =>
        isPointWithin(front, extent) && access.contains(front.x, front.z) && access.route(run.player, front) !== null,
    );
}

export function buildingName({ district, door }: BreachRecord): string {
  const { name } = buildingTargets[district];
  return district === districts.riverside ? (shopSignFor(door) ?? name) : name;
}

function entryAdvice(run: RunState): string {
  if (run.player.vehicle) return "Leave your vehicle to enter.";
  const way = canEnterBuilding(run)
    ? "Select ENTER or press E."
    : "Follow the mint doorway marker on foot, then select ENTER.";
  return `${way} Your street mission is held while inside.`;
}

export function breachObjective(run: RunState): ObjectiveCard | null {
  const { breach, player } = run;
  if (!breach || breach.phase === "complete" || !canFollowCards(run)) return null;
  return cardTo(run, breach.door, {
    marker: "breach",
    step: player.vehicle ? "vehicle" : "meet",
    title: `Enter ${buildingName(breach)}`,
    detail: entryAdvice(run),
  });
}

/** Marks the building's door, once in a run. */
export function updateBreach(this: WrackfenGame, dt: number): void {
  const { state: run, practice, divineMoment, graphics, supplyAccess, ui, audio } = this;
  if (practice || divineMoment || !run.breachCampaign) return;
  if (!breachAvailable(run) || !isScanDue(this, "breach", doorConfig.searchEvery, dt)) return;
  const door = findBreachDoor(run, graphics.obstacles, supplyAccess);
  if (!door) return;
  run.breach = createBreach(run.district, door);
  // A reward waits its turn: the mission that opens the building has mostly just put its own on the line.
  ui.toast(`BUILDING OPERATION / ${buildingName(run.breach).toUpperCase()} / ENTRANCE MARKED`, 1, "reward");
  audio.notify();
  announceResearch(this);
  this.saveCheckpoint();
}
