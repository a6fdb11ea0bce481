import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { Point, RunState } from "../core/run-state";
import type { AccessGrid } from "./access-grid";
import type { Enemy } from "./enemy";
import type { Sight } from "./sight";

/** A red barrel: it goes off only while a crowd stands around it. */
export interface FuelDrum {
  id: number;
  x: number;
  z: number;
  hp: number;
  phase: "sealed" | "burning" | "spent";
  fuse: number; // seconds
}

export const fuelDrumConfig = {
  capacity: 8,
  hp: 55,
  maxHit: 20,
  minimum: 6, // hostiles near it
  radius: 9, // m
  fuse: 1.2, // s
  chainFuse: 0.65, // s
  damage: 460,
  playerDamage: 18,
  bodyRadius: 0.48, // m, for shots
  halfWidth: 0.45, // m, for walking
} as const;

export function placeFuelDrums(access: AccessGrid, player: Point): FuelDrum[] {
  return notBuilt("placeFuelDrums", []);
}

/** True when the drum starts burning. */
export function damageFuelDrum(
  drum: FuelDrum,
  amount: number,
  enemies: readonly Enemy[],
  sight: Sight,
  chain = false,
): boolean {
  return notBuilt("damageFuelDrum", false);
}

/** The nearest unspent drum on a shot line. */
export function drumOnRay(
  drums: readonly FuelDrum[],
  origin: Point,
  angle: number,
  length: number,
  width: number,
): { drum: FuelDrum; along: number } | undefined {
  return notBuilt("drumOnRay", undefined);
}

/** The drum that automatic aim should shoot: in a crowd, and safely far from the hero. */
export function pickFuelDrumTarget(
  run: RunState,
  range: number,
  sight: Sight,
  onScreen: (drum: FuelDrum) => boolean,
): FuelDrum | undefined {
  return notBuilt("pickFuelDrumTarget", undefined);
}

export function damageDrum(this: WrackfenGame, drum: FuelDrum, damage: number): void {
  if (!damageFuelDrum(drum, damage, this.state.zombies, (from, to) => this.fuelSight(from, to))) return;
  this.ui.toast("FUEL IGNITED / KEEP CLEAR");
  this.audio.notify();
  this.saveCheckpoint();
}

export function updateFuelDrums(this: WrackfenGame, dt: number): void {
  notBuilt("updateFuelDrums");
}
