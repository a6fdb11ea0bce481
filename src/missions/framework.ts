import type { Enemy } from "../combat/enemies/enemy";
import { isLiveWarden } from "../combat/enemies/entourage";
import { isBossFight } from "../combat/weapons/loadout";
import { type Point, planarDistance } from "../core/geometry";
import { killQuota, type RunState } from "../core/run-state";
import type { Sight } from "../core/street/sight";
import { districts, isHostile, lastWave } from "../core/tables";
import { missionList, missionTable, operationTitle } from "./mission-list";

/** The run's fields that hold a field mission. */
export type MissionKey =
  | "relay"
  | "rescue"
  | "family"
  | "shopRescue"
  | "convoy"
  | "detour"
  | "research"
  | "treatment"
  | "wardenRecovery"
  | "wardenCure"
  | "afterlight"
  | "coastal"
  | "operation"
  | "wardenPursuit"
  | "wardenFinale"
  | "breach";

/** What cards and tracking call a mission; often not its key. */
export type MissionMarker =
  | "relay"
  | "survivor"
  | "family"
  | "shop"
  | "convoy"
  | "detour"
  | "research"
  | "treatment"
  | "recovery"
  | "cure"
  | "afterlight"
  | "coast"
  | "operation"
  | "pursuit"
  | "warden-finale"
  | "breach";

/** Everything that the guidance can lead to. */
export type MarkerId = MissionMarker | "evac" | "kit" | "mission" | "ammo" | "memory" | "shortcut";

export type ObjectiveStep = "vehicle" | "cover" | "meet" | "wait" | "regroup" | "fetch" | "hold" | "escort";

/** Why work is paused; empty while it runs. */
export type BlockedReason = "" | "vehicle" | "distance" | "path" | "threat";

/** What the tracker shows and where it leads. */
export interface ObjectiveCard {
  marker: MarkerId;
  step: ObjectiveStep;
  title: string;
  detail: string;
  target: Point;
  distance: number; // whole metres, in a straight line
  progress: number | null; // 0..1 of a hold
  seconds?: number; // length of the hold, 4 when absent
}

export interface ChecklistEntry {
  id: MissionKey;
  title: string;
  done: boolean;
}

export interface MissionStatus {
  short: string;
  next: string;
  remaining: number; // kills still needed in this wave
  done: number;
  total: number;
}

/** What a run has brought the district. */
export interface RunSummary {
  objective: string;
  survivor: "BROUGHT TO SAFETY" | "NOT EVACUATED";
  relay: "LINK RESTORED" | "NOT RESTORED";
}

const districtObjectives: readonly string[] = [
  "EVACUATION ROUTE OPEN",
  "AMPLIFIER RECOVERED",
  "PROTOCOL BROADCAST",
  "HARBOR BOATS DEPARTED",
  "LAKESHORE REFUGE SECURED",
];

/** Where the hero waits for the Cycler. */
export const centralStreet: Readonly<Point> = { x: 0, z: 5 };

/** The districts that owe a mission before its record exists. */
const standingOrders: Partial<Record<MissionKey, readonly number[]>> = {
  relay: [0, 1, 2, 3, 4],
  rescue: [0, 1, 2, 3, 4],
  family: [0],
  shopRescue: [0],
  convoy: [1],
  coastal: [3, 4],
};

/** The campaign's mission in each district, owed until its flag has risen. */
const chapterOrders = [
  { district: districts.ironworks, key: "research", until: "signal" },
  { district: districts.blackwater, key: "treatment", until: "prototype" },
  { district: districts.portDover, key: "wardenPursuit", until: "located" },
  { district: districts.turkeyPoint, key: "wardenFinale", until: "cured" },
] as const;

function isChapterMission({ wardenCampaign: campaign, district }: RunState, key: MissionKey): boolean {
  if (!campaign || campaign.cured) return false;
  return chapterOrders.some((order) => order.district === district && order.key === key && !campaign[order.until]);
}

/** Once the Cycler is on his way the Warden can't be reached any more. */
function isWardenAwaited(run: RunState): boolean {
  return run.wardenAwaited === true && !run.wardenRecovery && isBeforeBoss(run);
}

export function isMissionAssigned(run: RunState, key: MissionKey): boolean {
  if (key === "breach") return run.breachCampaign === true;
  if (key === "wardenRecovery" && isWardenAwaited(run)) return true;
  return isChapterMission(run, key) || (standingOrders[key]?.includes(run.district) ?? run[key] !== undefined);
}

/** The record exists and is not complete. */
export function isMissionOpen<Mission extends { phase: string }>(mission: Mission | undefined): mission is Mission {
  return mission !== undefined && mission.phase !== "complete";
}

function isDone(run: RunState, key: MissionKey): boolean {
  return run[key]?.phase === "complete";
}

function isOwed(run: RunState, key: MissionKey): boolean {
  return !isDone(run, key) && isMissionAssigned(run, key);
}

export function missionChecklist(run: RunState): ChecklistEntry[] {
  return missionList
    .filter(([key]) => isMissionAssigned(run, key))
    .map(([key, { title }]) => ({
      id: key,
      title: key === "operation" ? operationTitle(run.district) : title,
      done: isDone(run, key),
    }));
}

/** Gates the district's victory. */
export function allMissionsComplete(run: RunState): boolean {
  return !missionList.some(([key]) => isOwed(run, key));
}

/** Owed before the boss comes; without him the Warden's rescue can't go on. */
function isOwedFirst(run: RunState, key: MissionKey): boolean {
  return isOwed(run, key) && !(key === "wardenFinale" && run.wardenFinale?.phase === "cycler");
}

/** Gates the boss's arrival. */
export function readyForFinale(run: RunState): boolean {
  return !missionList.some(([key]) => isOwedFirst(run, key));
}

export function isBeforeBoss(run: RunState): boolean {
  return !run.bossSpawned && !run.bossArrival;
}

function killsLeft({ district, wave, waveKills }: RunState): number {
  return Math.max(0, killQuota(district, wave) - waveKills);
}

export function areWavesDone(run: RunState): boolean {
  return run.wave === lastWave && killsLeft(run) === 0;
}

/** With the kills made, the hero is wanted where the Warden or the Cycler comes. */
export function isFinaleCalling(run: RunState): boolean {
  return !run.bossSpawned && areWavesDone(run) && (isWardenAwaited(run) || readyForFinale(run));
}

/** The mission behind a marker: the specialist's has one for the medic's kit and one for its exit, too. */
export function missionMarker(marker: MarkerId): MarkerId {
  return marker === "evac" || marker === "kit" ? "survivor" : marker;
}

/** Of the open ones, that to which the tracker leads. */
export function nextMission(
  run: RunState,
  open: readonly ChecklistEntry[],
  leadsTo?: MarkerId,
): ChecklistEntry | undefined {
  const shown = leadsTo && open.find(({ id }) => missionTable[id].marker === missionMarker(leadsTo));
  return shown ?? open.find(({ id }) => run[id]) ?? open.at(0);
}

type Orders = [short: string, next: string];

function districtOrders(
  run: RunState,
  remaining: number,
  checklist: ChecklistEntry[],
  done: number,
  leadsTo?: MarkerId,
): Orders {
  if (run.bossDefeated && allMissionsComplete(run)) {
    return ["DISTRICT SECURED", "District secured. Return to base or deploy to the next district."];
  }
  if (isBossFight(run)) return ["DEFEAT CYCLER", "Defeat the Cycler. Follow the red contact on the map."];
  if (run.wardenFinale?.phase === "cycler" && areWavesDone(run) && readyForFinale(run)) {
    return [
      "CYCLER INCOMING",
      "Wobbin has his maker's attention. Stay on an open street for Cycler, then return for the medical extraction.",
    ];
  }
  const tasks = `TASKS ${done}/${checklist.length}`;
  if (remaining > 0) {
    return [
      tasks,
      `Eliminate ${remaining} more infected to clear wave ${run.wave + 1} of 5. Complete every assigned field mission before the Cycler.`,
    ];
  }
  if (run.wave < lastWave) return ["CHOOSE UPGRADE", "Choose your wave-clear upgrade to continue."];
  const open = checklist.filter(({ id }) => isOwedFirst(run, id));
  const next = nextMission(run, open, leadsTo);
  if (next) {
    return [
      tasks,
      `Wave targets met. The horde keeps coming. Next: ${next.title}. Follow the mission route; all assigned tasks are required.`,
    ];
  }
  return ["CYCLER INCOMING", "Waves and field missions complete. Stay on an open street for the Cycler arrival."];
}

export function missionStatus(run: RunState, leadsTo?: MarkerId): MissionStatus {
  const checklist = missionChecklist(run);
  const remaining = killsLeft(run);
  const done = checklist.filter((entry) => entry.done).length;
  const [short, next] = districtOrders(run, remaining, checklist, done, leadsTo);
  return { short, next, remaining, done, total: checklist.length };
}

export function runSummary(run: RunState): RunSummary {
  return {
    objective: districtObjectives[run.district] ?? districtObjectives[0],
    survivor: isDone(run, "rescue") ? "BROUGHT TO SAFETY" : "NOT EVACUATED",
    relay: isDone(run, "relay") ? "LINK RESTORED" : "NOT RESTORED",
  };
}

/** The way to one behind a house can lead round the whole block, past all the others. */
function nearestHostile({ zombies, player }: RunState, clear: Sight): Enemy | undefined {
  const away = (enemy: Enemy) => planarDistance(player, enemy);
  const byDistance = zombies.filter(isHostile).sort((a, b) => away(a) - away(b));
  return byDistance.find((enemy) => clear(player, enemy)) ?? byDistance[0];
}

/** What the tracker shows when nothing else asks for the hero. */
export function missionObjective(run: RunState, clear: Sight = () => true): ObjectiveCard | null {
  const { player } = run;
  if (run.phase !== "playing" || player.hp <= 0) return null;
  const { remaining, next } = missionStatus(run);
  const card = (title: string, goal?: Point, detail = next): ObjectiveCard => {
    const target = goal ?? player;
    const distance = Math.round(planarDistance(player, target));
    return { marker: "mission", step: goal ? "meet" : "wait", title, detail, target, distance, progress: null };
  };
  const boss = run.zombies.find((enemy) => enemy.kind === "boss" && enemy.hp > 0);
  if (boss) return card("Defeat the Cycler", boss);
  if (remaining > 0) return card(`Wave ${run.wave + 1}/5 / ${remaining} infected left`, nearestHostile(run, clear));
  if (!isFinaleCalling(run)) return card("District orders");
  if (isWardenAwaited(run)) return card("District orders", run.zombies.find(isLiveWarden) ?? { ...centralStreet });
  return card(
    "Rally on the central street",
    { ...centralStreet },
    "Reach the central street. Keep some distance from the red arrival marker while the Cycler approaches.",
  );
}
