import { isAbsentOr, isNumberIn, isOneOf, isPointWithin, isRecord, isSetOf } from "../core/fields";
import type { WrackfenGame } from "../core/game";
import type { HomeRole } from "../core/home-contacts";
import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";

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

export function homeContactMessages(contacts: readonly HomeRole[] = []): HomeContact[] {
  return notBuilt("homeContactMessages", []);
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
    isAbsentOr(station, (point) => isHome("medic") && isPointWithin(point, 39))
  );
}

export function updateBrotherhood(this: WrackfenGame, dt: number): void {
  notBuilt("updateBrotherhood");
}

export function speakRide(this: WrackfenGame): void {
  notBuilt("speakRide");
}
