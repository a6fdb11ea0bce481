import type { WrackfenGame } from "../../core/game";
import { type Point, planarDistance, pointAlong } from "../../core/geometry";
import { isFighting, type RunState, ruleStep } from "../../core/run-state";
import { isAbsentOr, isBoolean, isKeyOf, isRecord } from "../../core/saves/fields";
import type { AccessGrid } from "../../core/street/access-grid";
import { hasLake } from "../../core/street/district-layout";
import type { Sight } from "../../core/street/sight";
import { districts, type EnemyKind } from "../../core/tables";
import { speakInTime } from "../../radio/speak";
import { type BlockedReason, centralStreet, isMissionOpen, type ObjectiveCard } from "../framework";
import { isSite } from "../kit/sites";
import {
  advanceWork,
  areMissionsRunning,
  canFollowCards,
  isValidWork,
  workBlocker,
  workCard,
  workSight,
} from "../kit/work";
import type { ResearchMission } from "../warden/research";

/** The way to the boats: a beacon inland, then the landing on the shore. */
export interface CoastalMission {
  phase: "beacon" | "decode" | "shore" | "evacuate" | "complete";
  beacon: Point;
  shore: Point;
  progress: number; // seconds of work in this phase
  blocked: BlockedReason;
  memory?: "sealed" | "decoded" | "delivered"; // Wobbin's shore memory
  announced?: boolean;
  voyage?: "waiting" | "boarding" | "sailed";
}

export const coastalConfig = {
  beaconSeconds: 5,
  decodeSeconds: 6,
  shoreSeconds: 7,
  boardingSeconds: 14,
  boardingRadius: 7,
  radius: 3.5,
  shoreRadius: 5,
  threat: 4,
  score: 900,
} as const;

export const coastalUnlockWave = 2; // planned with the run, but shown and offered only from here on

interface CoastalStage {
  seconds: number;
  radius: number; // m
  threat: number; // m; nobody stops the boarding
  memory: NonNullable<CoastalMission["memory"]>;
  voyage: NonNullable<CoastalMission["voyage"]>;
}

const { beaconSeconds, decodeSeconds, shoreSeconds, boardingSeconds, boardingRadius, radius, shoreRadius, threat } =
  coastalConfig;

// biome-ignore format: one row a line
const coastalStages: Readonly<Record<CoastalMission["phase"], CoastalStage>> = {
  beacon: { seconds: beaconSeconds, radius, threat, memory: "sealed", voyage: "waiting" },
  decode: { seconds: decodeSeconds, radius, threat, memory: "sealed", voyage: "waiting" },
  shore: { seconds: shoreSeconds, radius: shoreRadius, threat, memory: "decoded", voyage: "waiting" },
  evacuate: { seconds: boardingSeconds, radius: boardingRadius, threat: 0, memory: "decoded", voyage: "boarding" },
  complete: { seconds: boardingSeconds, radius, threat: 0, memory: "delivered", voyage: "sailed" },
};

interface Lakeshore {
  beacons: readonly Point[]; // in the order tried
  landing: string;
  guards: readonly EnemyKind[];
  ambush: string;
  reward: string;
}

const portDover: Lakeshore = {
  beacons: [
    { x: 0, z: 20 },
    { x: -20, z: 0 },
    { x: 20, z: 0 },
    { x: 0, z: -20 },
  ],
  landing: `Stay inside the ${shoreRadius}m pier ring for ${shoreSeconds} clear seconds. Dodge within the ring; work is kept. The boat crew will send a gunship flare.`,
  guards: ["charger", "runner", "runner"],
  ambush: "PIER AMBUSH / REACH THE BOAT LANDING",
  reward: "gunship flare +1",
};

const rangerCache = { shield: 45, grenades: 1 } as const;

const turkeyPoint: Lakeshore = {
  beacons: [
    { x: 20, z: 0 },
    { x: -20, z: 0 },
    { x: 0, z: 20 },
    { x: 0, z: -20 },
  ],
  landing: `Stay inside the ${shoreRadius}m refuge ring for ${shoreSeconds} clear seconds. Dodge within the ring; work is kept. Reward: ranger cache.`,
  guards: ["cycler", "spitter"],
  ambush: "MARSH COUNTERATTACK / REACH THE REFUGE",
  reward: `ranger cache / shield +${rangerCache.shield} / grenade +${rangerCache.grenades}`,
};

const shores: readonly Point[] = [0, -18, 18].map((x) => ({ x, z: 38 }));

const coastalPlan = {
  stray: 3, // m from a place to the street beside it
  clearing: 2.8,
  rim: 0.9, // share of the ring's radius
  bearings: 8,
  openBearings: 3,
  apart: 15, // m from the beacon to the shore
} as const;

const guardDistance = 18; // m

type CoastalEvent = "decode" | "beacon" | "boarding" | "complete";

const eventOfEntering = { decode: "decode", shore: "beacon", evacuate: "boarding", complete: "complete" } as const;

function lakeshoreOf(district: number): Lakeshore {
  return district === districts.portDover ? portDover : turkeyPoint;
}

export function coastalReward(district: number): string {
  return lakeshoreOf(district).reward;
}

function isInland({ phase }: CoastalMission): boolean {
  return phase === "beacon" || phase === "decode";
}

export function coastalTarget(coastal: CoastalMission): Point {
  return isInland(coastal) ? coastal.beacon : coastal.shore;
}

export function coastalRadius({ phase }: CoastalMission): number {
  return coastalStages[phase].radius;
}

export function coastalSeconds({ phase, voyage }: Pick<CoastalMission, "phase" | "voyage">): number {
  return phase === "complete" && !voyage ? coastalConfig.shoreSeconds : coastalStages[phase].seconds;
}

function isCoastalSiteOpen(access: AccessGrid, site: Point, ring: number): boolean {
  const { clearing, rim, bearings, openBearings } = coastalPlan;
  if (!access.clearRoute(site, site, clearing)) return false;
  let open = 0;
  for (let step = 0; step < bearings; step++) {
    const edge = pointAlong(site, (2 * Math.PI * step) / bearings, rim * ring);
    if (access.contains(edge.x, edge.z) && access.clearRoute(site, edge)) open++;
  }
  return open >= openBearings;
}

/** The street beside a place, when a ring has room there. */
function siteBeside(access: AccessGrid, place: Point, ring: number): Point | undefined {
  const site = access.place(place.x, place.z);
  if (!site || !isSite(site) || planarDistance(site, place) > coastalPlan.stray) return;
  return isCoastalSiteOpen(access, site, ring) ? site : undefined;
}

export function planCoastal(
  district: number,
  access: AccessGrid,
  withMemory = false,
  withVoyage = false,
): CoastalMission | null {
  if (!hasLake(district)) return null;
  for (const inland of lakeshoreOf(district).beacons) {
    const beacon = siteBeside(access, inland, coastalConfig.radius);
    if (!beacon || !access.route(centralStreet, beacon)) continue;
    for (const edge of shores) {
      const shore = siteBeside(access, edge, coastalConfig.shoreRadius);
      if (!shore || planarDistance(beacon, shore) < coastalPlan.apart || !access.route(beacon, shore)) continue;
      const mission: CoastalMission = { phase: "beacon", beacon, shore, progress: 0, blocked: "" };
      if (!withMemory) return mission;
      return { ...mission, memory: "sealed", announced: false, ...(withVoyage && { voyage: "waiting" }) };
    }
  }
  return null;
}

/** Gives a restored lakeshore run the mission that it lacks; true when it did. */
export function ensureCoastal(run: RunState, access: AccessGrid): boolean {
  if (run.coastal) return false;
  run.coastal = planCoastal(run.district, access, true, true) ?? undefined;
  return run.coastal !== undefined;
}

function rewardCoastal(run: RunState): void {
  const { player, upgrades, district } = run;
  run.score += coastalConfig.score;
  if (lakeshoreOf(district) === portDover) {
    player.helicopters++;
    return;
  }
  player.shield = Math.min(upgrades.shieldMax, player.shield + rangerCache.shield);
  player.grenade += rangerCache.grenades;
}

function nextPhase({ phase, memory, voyage }: CoastalMission): keyof typeof eventOfEntering {
  if (phase === "beacon" && memory) return "decode";
  if (phase === "beacon" || phase === "decode") return "shore";
  return phase === "shore" && voyage ? "evacuate" : "complete";
}

export function advanceCoastal(run: RunState, dt: number, clear: Sight): CoastalEvent | undefined {
  const { coastal, wave } = run;
  if (!isMissionOpen(coastal) || wave < coastalUnlockWave || !isFighting(run) || ruleStep(dt) === 0) return;
  coastal.blocked = workBlocker(run, coastalTarget(coastal), coastalStages[coastal.phase], clear);
  if (!advanceWork(coastal, dt, coastalSeconds(coastal))) return;
  const phase = nextPhase(coastal);
  const { memory, voyage } = coastalStages[phase];
  coastal.phase = phase;
  if (coastal.memory) coastal.memory = memory;
  if (coastal.voyage) coastal.voyage = voyage;
  if (phase === "complete") rewardCoastal(run);
  else coastal.progress = 0;
  return eventOfEntering[phase];
}

/** Fills the view so that the open mission is drawn as a research site. */
export function coastalGuidance(
  coastal: CoastalMission | undefined,
  view: ResearchMission,
): ResearchMission | undefined {
  if (!isMissionOpen(coastal)) return;
  const { beacon, shore, progress, blocked } = coastal;
  view.phase = isInland(coastal) ? "cache" : "uplink";
  view.cache = beacon;
  view.terminal = shore;
  view.progress = (progress / coastalSeconds(coastal)) * (isInland(coastal) ? 2 : coastalConfig.shoreSeconds);
  view.blocked = blocked;
  return view;
}

function coastalTexts({ phase, memory }: CoastalMission, district: number): [title: string, detail: string] {
  if (phase === "evacuate") {
    return [
      "Cover the boarding crew",
      `Fight inside the ${boardingRadius}m landing ring for ${boardingSeconds} seconds while the crew boards. Leave to recover; boarding progress is saved.`,
    ];
  }
  if (phase === "decode") {
    return [
      "Recover Wobbin's shore memory",
      `Stay inside this ${radius}m teal ring for ${decodeSeconds} clear seconds. Dodge if needed; decoded work is kept.`,
    ];
  }
  if (phase === "shore") return ["Open the evacuation landing", lakeshoreOf(district).landing];
  return [
    "Restore the shore beacon",
    memory
      ? `Stay inside the ${radius}m teal ring for ${beaconSeconds} clear seconds, then the ${decodeSeconds}-second memory decode. Dodge within the ring; work is kept.`
      : `Stay inside the ${radius}m teal ring for ${beaconSeconds} clear seconds. Dodge within the ring; work is kept.`,
  ];
}

export function coastalObjective(run: RunState): ObjectiveCard | null {
  const { coastal, wave, district } = run;
  if (!isMissionOpen(coastal) || wave < coastalUnlockWave || !canFollowCards(run)) return null;
  const { progress, blocked } = coastal;
  const place = { target: coastalTarget(coastal), radius: coastalRadius(coastal) };
  return workCard(run, { marker: "coast", ...place, seconds: coastalSeconds(coastal), progress, blocked }, (step) => {
    if (step === "vehicle") return ["Approach on foot", "Exit the ride to work on the signal."];
    if (step !== "cover") return coastalTexts(coastal, district);
    return ["Clear the coast signal", "Clear infected near the marker. Work already done is kept."];
  });
}

function isCoastalPhase(value: unknown): value is CoastalMission["phase"] {
  return isKeyOf(value, coastalStages);
}

export function isValidCoastal(value: unknown): value is CoastalMission {
  if (!isRecord(value) || !isCoastalPhase(value.phase) || !isAbsentOr(value.announced, isBoolean)) return false;
  const { phase, beacon, shore, memory, voyage } = value;
  const stage = coastalStages[phase];
  if (memory === undefined ? phase === "decode" || voyage !== undefined : memory !== stage.memory) return false;
  if (voyage === undefined ? phase === "evacuate" : voyage !== stage.voyage) return false;
  if (!isSite(beacon) || !isSite(shore) || planarDistance(beacon, shore) < coastalPlan.apart) return false;
  const seconds = coastalSeconds({ phase, voyage: voyage === undefined ? undefined : stage.voyage });
  return isValidWork(value, seconds, phase === "complete");
}

function spawnGuards(game: WrackfenGame): void {
  for (const kind of lakeshoreOf(game.state.district).guards) game.spawnEnemy(kind, guardDistance);
}

const coastalReports: Record<CoastalEvent, (game: WrackfenGame, coastal: CoastalMission) => void> = {
  decode(game) {
    game.ui.toast("WOBBIN / MEMORY FRAGMENT FOUND / HOLD THE TEAL SIGNAL", 1);
    game.audio.notify();
    game.speak("wobbin-chirp");
  },
  beacon(game, { memory }) {
    spawnGuards(game);
    game.ui.toast(lakeshoreOf(game.state.district).ambush, 1);
    game.audio.notify();
    if (memory) game.speak("coast-decoded");
  },
  boarding(game, coastal) {
    game.ui.toast(`EVACUATION / COVER THE CREW / STAY IN THE ${boardingRadius}M LANDING RING`, 1);
    spawnGuards(game);
    game.audio.notify();
    speakInTime(game, "coast-boarding", () => coastal.phase === "evacuate");
  },
  complete(game, { memory }) {
    const { score } = coastalConfig;
    const reward = coastalReward(game.state.district).toUpperCase();
    game.ui.toast(`LAKESHORE EVACUATION OPEN / +${score} / ${reward}`, 1, "reward");
    game.audio.rescueSafe();
    game.scans.campaign = 0; // the Warden's trail is marked at once, before the tracker leads elsewhere
    if (memory) game.speak("coast-delivered");
  },
};

/** Tells of Wobbin's memory once the radio has room for it. */
function announceMemory(game: WrackfenGame, coastal: CoastalMission): void {
  if (game.state.wave < coastalUnlockWave || !coastal.memory || coastal.phase !== "beacon" || coastal.announced) return;
  coastal.announced = game.speak("coast-memory");
}

export function updateCoastal(this: WrackfenGame, dt: number): void {
  const { coastal } = this.state;
  if (!coastal || !areMissionsRunning(this)) return;
  announceMemory(this, coastal);
  const event = advanceCoastal(this.state, dt, workSight(this));
  if (!event) return;
  this.tracked.coast = event !== "complete";
  coastalReports[event](this, coastal);
  this.rescueNavigator.clear();
  this.saveCheckpoint();
}
