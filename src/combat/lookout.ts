import type { Roof } from "../core/district-layout";
import type { WrackfenGame } from "../core/game";
import type { HomeRole } from "../core/home-contacts";
import { notBuilt } from "../core/not-built";
import type { RunState } from "../core/run-state";
import type { AllyCard } from "./allies";

/** The stockroom's owner, who covers the hero from a roof. */
export interface Lookout {
  rounds: number;
  roof: number | null; // index in the district's roofs
  target: number | null; // enemy id
  aim: number; // seconds left
  cooldown: number; // seconds
}

export const lookoutConfig = {
  rounds: 10,
  aim: 1.1, // s
  interval: 2.4, // s
  scan: 0.4, // s
  reach: 22, // m from the perch
  near: 16, // m from the hero
  damage: 260,
} as const;

export function lookoutPerch(roof: Roof): { x: number; y: number; z: number } {
  return notBuilt("lookoutPerch", { x: roof.x, y: roof.y, z: roof.z });
}

export function lookoutMuzzle(roof: Roof): { x: number; y: number; z: number } {
  return notBuilt("lookoutMuzzle", lookoutPerch(roof));
}

export function createLookout(contacts: readonly HomeRole[] = []): Lookout | undefined {
  return notBuilt("createLookout", undefined);
}

/** True when the stockroom rescue has just earned him. */
export function enableLookout(run: RunState): boolean {
  return notBuilt("enableLookout", false);
}

export function isValidLookout(value: unknown): value is Lookout {
  return notBuilt("isValidLookout", value === undefined);
}

export function lookoutCards(lookout: Lookout | undefined): AllyCard[] {
  return notBuilt("lookoutCards", []);
}

export function updateLookout(this: WrackfenGame, dt: number): void {
  notBuilt("updateLookout");
}
