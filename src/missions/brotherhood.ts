import type { WrackfenGame } from "../core/game";
import type { HomeRole } from "../core/home-contacts";
import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";

export type BrotherRole = "mechanic" | "engineer" | "medic" | "family";

export type BrotherLineId =
  | "brother-marrek-found"
  | "brother-marrek-workshop"
  | "brother-marrek-keeper"
  | "brother-marrek-engine"
  | "brother-marrek-return"
  | "brother-family-wait"
  | "brother-family-work"
  | "brother-family-home"
  | "brother-corrick-return"
  | "brother-dakko-return"
  | "brother-lab-enter"
  | "brother-lab-power"
  | "brother-lab-roof"
  | "brother-lab-clear";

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

export function createBrotherhood(contacts: readonly HomeRole[] = []): Brotherhood | undefined {
  return notBuilt("createBrotherhood", undefined);
}

/** Each line is queued once in a run. */
export function queueBrotherLine(run: RunState, line: BrotherLineId): boolean {
  return notBuilt("queueBrotherLine", false);
}

export function homeContactMessages(contacts: readonly HomeRole[] = []): HomeContact[] {
  return notBuilt("homeContactMessages", []);
}

export function isValidBrotherhood(value: unknown): value is Brotherhood {
  return notBuilt("isValidBrotherhood", value === undefined);
}

export function updateBrotherhood(this: WrackfenGame, dt: number): void {
  notBuilt("updateBrotherhood");
}

export function speakRide(this: WrackfenGame): void {
  notBuilt("speakRide");
}
