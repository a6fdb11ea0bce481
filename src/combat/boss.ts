import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { Enemy } from "./enemy";

/** The marked point at which the boss is about to appear. */
export interface BossArrival {
  x: number;
  z: number;
  time: number; // seconds left
}

/** The shock wave that follows a slam of the boss's last stand. */
export interface Aftershock {
  x: number;
  z: number;
  time: number; // seconds left
}

export const bossArrivalConfig = {
  arrival: 3,
  minimumDistance: 10,
  maximumDistance: 30,
  clearance: 1.65,
  aftershock: 1.4,
  radius: 5.5,
  damage: 30,
  lastStandDivisor: 3,
} as const;

export function isBossLastStand(enemy: Enemy): boolean {
  return enemy.kind === "boss" && enemy.hp > 0 && enemy.hp <= enemy.maxHp / bossArrivalConfig.lastStandDivisor;
}

export function updateFinale(this: WrackfenGame, dt: number): void {
  notBuilt("updateFinale");
}

export function updateFinaleAid(this: WrackfenGame, dt = 0): void {
  notBuilt("updateFinaleAid");
}
