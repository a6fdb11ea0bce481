import type { HomeRole } from "../core/home-contacts";
import { notBuilt } from "../core/not-built";
import type { RunState } from "../core/run-state";
import { reinforcedWear } from "./vehicle-wear";

export type AllyRole = "mechanic" | "medic";

/** Each brother helps once a mission; one who isn't home yet is absent. */
export type Allies = Partial<Record<AllyRole, "ready" | "used">>;

/** An ally's line in the pause menu and the garage. */
export interface AllyCard {
  name: string;
  detail: string;
}

export const allyConfig = {
  wear: reinforcedWear,
  critical: 0.2, // share of health at which the dressing applies
  heal: 35,
  grace: 0.8, // s of invulnerability after it
} as const;

export function alliesFor(contacts: readonly HomeRole[] = []): Allies | undefined {
  return notBuilt("alliesFor", undefined);
}

/** The role that the specialist's rescue has just earned. */
export function readyAlly(run: RunState): AllyRole | undefined {
  return notBuilt("readyAlly", undefined);
}

export function reinforceRide(run: RunState): boolean {
  return notBuilt("reinforceRide", false);
}

/** Answers the health restored. */
export function useMedic(run: RunState): number {
  return notBuilt("useMedic", 0);
}

export function isValidAllies(value: unknown): value is Allies {
  return notBuilt("isValidAllies", value === undefined);
}

export function allyCards(allies: Allies | undefined): AllyCard[] {
  return notBuilt("allyCards", []);
}
