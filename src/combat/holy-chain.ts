import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";

export interface HolyChainAttack {
  target: number; // enemy id
  x: number; // where the chain ends
  z: number;
  elapsed: number; // seconds since the wind-up began
  struck: boolean;
}

/** The motorcycle's chain of light, which lashes out at heavy kinds by itself. */
export interface HolyChainState {
  cooldown: number; // seconds
  scan: number; // seconds
  attack?: HolyChainAttack;
}

export const holyChainConfig = { windup: 0.32, duration: 0.86, scan: 0.15, initial: 1.2 } as const; // s

export function isValidHolyChain(value: unknown): value is HolyChainState {
  return notBuilt("isValidHolyChain", value === undefined);
}

export function updateHolyChain(this: WrackfenGame, dt: number): void {
  notBuilt("updateHolyChain");
}
