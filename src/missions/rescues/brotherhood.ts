import { useMedic } from "../../combat/allies/allies";
import { isSpent, vehicleArmor } from "../../combat/vehicles/vehicles";
import type { WrackfenGame } from "../../core/game";
import { type Point, planarDistance } from "../../core/geometry";
import { areVoicesOff } from "../../core/presentation/street-sound";
import type { HomeRole } from "../../core/progress/home-contacts";
import { isFighting, type RunState } from "../../core/run-state";
import { isAbsentOr, isNumberIn, isOneOf, isRecord, isSetOf } from "../../core/saves/fields";
import type { AccessGrid } from "../../core/street/access-grid";
import type { Sight } from "../../core/street/sight";
import { districts } from "../../core/tables";
import { voiceLineRelevant } from "../../radio/relevance";
import { radioPlay } from "../../radio/speak";
import { isSite } from "../kit/sites";
import { areMissionsRunning, workSight } from "../kit/work";

const brotherHomeRoles = ["mechanic", "engineer", "medic", "family"] as const;
export type BrotherRole = (typeof brotherHomeRoles)[number];

const brotherLines = [
  "brother-marrek-found",
  "brother-marrek-workshop",
  "brother-marrek-keeper",
  "brother-marrek-engine",
  "brother-marrek-return",
  "brother-family-wait",
  "brother-family-work",
  "brother-family-home",
  "brother-corrick-return",
  "brother-dakko-return",
  "brother-lab-enter",
  "brother-lab-power",
  "brother-lab-roof",
  "brother-lab-clear",
] as const;
export type BrotherLineId = (typeof brotherLines)[number];

export const keeperReserve = { armor: 24, threshold: 0.18 } as const; // the latter a share of the full armour
const keeperRing = { radius: 2.4, color: 0xc6efff, life: 0.65 } as const;

export const stationConfig = {
  district: districts.portDover, // the first that may have one
  distances: [2, 4, 6], // m from the exit
  gap: 4, // m from other missions' points
  ring: 1.4, // m free of obstacles
  reach: 1.6, // m
  need: 0.65, // share of full health
} as const;

const stationBearings = [
  [0, 1],
  [1, 0],
  [-1, 0],
  [0, -1],
] as const;

const lineGap = { least: 12, most: 60 } as const; // s

/** Which of Rovan's brothers are home, what they give him and what they have to say. */
export interface Brotherhood {
  version: 1;
  home: BrotherRole[];
  keeper: "locked" | "ready" | "used"; // Marrek's armour reserve for the motorcycle
  seen: BrotherLineId[];
  pending: BrotherLineId[]; // oldest first
  nextAt: number; // seconds until the next line may be spoken
  station?: Point; // Dakko's field station
}

/** A brother's note in the garage. */
export interface HomeContact {
  name: string;
  role: HomeRole;
  message: string;
}

export function createBrotherhood(contacts: readonly HomeRole[] = []): Brotherhood {
  return {
    version: 1,
    home: brotherHomeRoles.filter((role) => contacts.includes(role)),
    keeper: contacts.includes("mechanic") ? "ready" : "locked",
    seen: [],
    pending: [],
    nextAt: lineGap.least,
  };
}

/** Each line is queued once in a run. */
export function queueBrotherLine({ brotherhood }: RunState, line: BrotherLineId): boolean {
  if (!brotherhood || brotherhood.seen.includes(line)) return false;
  brotherhood.seen.push(line);
  brotherhood.pending.push(line);
  return true;
}

export function markBrotherHome({ brotherhood }: RunState, role: BrotherRole): void {
  if (!brotherhood || brotherhood.home.includes(role)) return;
  brotherhood.home.push(role);
  if (role === "mechanic" && brotherhood.keeper === "locked") brotherhood.keeper = "ready";
}

/** The notes of those who are home, for the garage. */
export function homeContactMessages(contacts: readonly HomeRole[] = []): HomeContact[] {
  const isHome = (...roles: HomeRole[]) => roles.some((role) => contacts.includes(role));
  const notes: HomeContact[] = [];
  if (isHome("mechanic", "ranger")) {
    const role = isHome("mechanic") ? "mechanic" : "ranger";
    notes.push({ name: "Marrek", role, message: "Brother's Keeper. Built to get you home." });
  }
  if (isHome("engineer", "family")) {
    notes.push({ name: "Corrick", role: "engineer", message: "Power is on. Your way home stays open." });
  }
  if (isHome("medic", "family")) {
    notes.push({ name: "Dakko", role: "medic", message: "One more seat. Nobody gets left behind." });
  }
  return notes;
}

function isStationSpot(run: RunState, spot: Point, grid: AccessGrid): boolean {
  const { operation, coastal, detour, player } = run;
  const taken = [operation?.supplies, operation?.site, coastal?.beacon, coastal?.shore, detour];
  return (
    isSite(spot) &&
    taken.every((point) => !point || planarDistance(point, spot) >= stationConfig.gap) &&
    grid.route(player, spot) !== null &&
    grid.clearRoute(spot, spot, stationConfig.ring)
  );
}

/** On the last two shores Dakko keeps his dressing at a station beside the exit. */
export function placeMedicStation(run: RunState, grid: AccessGrid): void {
  const { brotherhood, district, rescue } = run;
  if (!brotherhood?.home.includes("medic") || brotherhood.station) return;
  if (district < stationConfig.district || rescue?.phase !== "complete") return;
  for (const metres of stationConfig.distances) {
    for (const [x, z] of stationBearings) {
      const spot = grid.place(rescue.exit.x + x * metres, rescue.exit.z + z * metres);
      if (!spot || !isStationSpot(run, spot, grid)) continue;
      brotherhood.station = spot;
      return;
    }
  }
}

/** Answers the health restored. The station holds the same one dressing that Dakko brings in an emergency. */
export function useMedicStation(run: RunState, clear: Sight): number {
  const { player, brotherhood, breach } = run;
  const station = brotherhood?.station;
  if (!station || breach?.phase === "inside" || planarDistance(player, station) > stationConfig.reach) return 0;
  if (!clear(player, station)) return 0;
  const healed = useMedic(run, stationConfig.need);
  if (healed > 0) queueBrotherLine(run, "brother-dakko-return");
  return healed;
}

/** Spends Marrek's reserve on a motorcycle that is about to give out; `full` is its whole armour. */
export function applyBrothersKeeper(run: RunState, full: number): boolean {
  const { brotherhood, player } = run;
  const ride = player.vehicle;
  if (brotherhood?.keeper !== "ready" || !isFighting(run) || !(Number.isFinite(full) && full > 0)) return false;
  if (ride?.kind !== "motorcycle" || isSpent(ride) || ride.armor > keeperReserve.threshold * full) return false;
  brotherhood.keeper = "used";
  ride.armor = Math.min(full, ride.armor + keeperReserve.armor);
  queueBrotherLine(run, "brother-marrek-keeper");
  return true;
}

export function isValidBrotherhood(value: unknown): value is Brotherhood {
  if (!isRecord(value) || value.version !== 1) return false;
  const { home, keeper, seen, pending, nextAt, station } = value;
  const isHome = (role: BrotherRole) => Array.isArray(home) && home.includes(role);
  const wasSeen = (line: unknown) => Array.isArray(seen) && seen.includes(line);
  return (
    isSetOf(home, brotherHomeRoles.length, (role) => isOneOf(role, brotherHomeRoles)) &&
    isOneOf(keeper, isHome("mechanic") ? ["locked", "ready", "used"] : ["locked"]) &&
    isSetOf(seen, brotherLines.length, (line) => isOneOf(line, brotherLines)) &&
    isSetOf(pending, brotherLines.length, wasSeen) &&
    isNumberIn(nextAt, 0, lineGap.most) &&
    isAbsentOr(station, (point) => isHome("medic") && isSite(point))
  );
}

function helpInStreet(game: WrackfenGame): void {
  const { state: run, ui, audio, graphics } = game;
  const healed = useMedicStation(run, workSight(game));
  if (healed > 0) {
    ui.toast(`DAKKO / FIELD STATION / +${healed} HP / DRESSING USED`, 1, "reward");
    audio.rescueSafe();
    game.requestCheckpoint();
  }
  if (applyBrothersKeeper(run, vehicleArmor("motorcycle", run.district))) {
    const { radius, color, life } = keeperRing;
    graphics.ring(run.player.x, run.player.z, radius, color, life);
    audio.notify();
    ui.toast(`MARREK / BROTHER'S KEEPER / +${keeperReserve.armor} BIKE ARMOR / RESERVE SPENT`, 1, "reward");
    game.requestCheckpoint();
  }
}

/** A line that stopped fitting before the radio came to it waits for its next moment, unless it is heard after all. */
function takeBackUnheard({ state: run, dialogue }: WrackfenGame, brotherhood: Brotherhood): void {
  brotherhood.pending = brotherhood.pending.filter((line) => !dialogue.begun.has(line));
  for (const line of brotherhood.seen) {
    if (!dialogue.calls.has(line) || dialogue.begun.has(line) || voiceLineRelevant(line, run)) continue;
    dialogue.calls.delete(line);
    brotherhood.pending.push(line);
    brotherhood.nextAt = 0;
  }
}

/** Says the first waiting line that fits; one that the radio refuses is offered again. */
function speakNextLine(game: WrackfenGame, brotherhood: Brotherhood): void {
  if (brotherhood.nextAt > 0) return;
  const line = brotherhood.pending.find((id) => voiceLineRelevant(id, game.state));
  if (!line || !game.speak(line)) return;
  brotherhood.pending = brotherhood.pending.filter((id) => id !== line);
  brotherhood.nextAt = lineGap.least;
  game.requestCheckpoint();
}

/** Called once a frame, in the street and inside a building. */
export function updateBrotherhood(this: WrackfenGame, dt: number): void {
  const { brotherhood, breach } = this.state;
  if (!brotherhood || !areMissionsRunning(this) || this.page.hidden) return;
  brotherhood.nextAt = Math.max(0, brotherhood.nextAt - dt);
  if (breach?.phase !== "inside") helpInStreet(this);
  takeBackUnheard(this, brotherhood);
  speakNextLine(this, brotherhood);
}

/** What the radio says to a hero who has just mounted. */
export function speakRide(this: WrackfenGame): void {
  const run = this.state;
  const ride = run.player.vehicle;
  if (run.daily && ride) run.daily.usedVehicle = true;
  if (this.practice || areVoicesOff(this.settings)) return;
  this.dialogue.ride(
    run,
    radioPlay(this, () => run.player.vehicle === ride),
  );
  if (ride?.kind === "motorcycle" && run.brotherhood?.home.includes("mechanic")) {
    queueBrotherLine(run, "brother-marrek-engine");
  }
}
