import type { Allies } from "../combat/allies";
import { notBuilt } from "../core/not-built";
import type { PlayerState, Point, RunState, RunUpgrades, WeaponRack } from "../core/run-state";
import type { EnemyKind } from "../core/tables";

/** Metres in the building's own frame: x east, y up, z south. */
export interface InteriorPoint {
  x: number;
  y: number;
  z: number;
}

export interface InteriorEnemy {
  id: number;
  kind: EnemyKind;
  x: number;
  z: number;
  height: number; // of the floor under it
  angle: number;
  hp: number;
  maxHp: number;
  hit: number; // seconds of hit flash left
  attack: number; // seconds until it may strike again
  seed: number;
  awake: boolean;
  fall: number; // seconds since its death
  sector?: true; // down in the street, shot from the roof
  stagger?: number; // seconds left
  strike?: number; // seconds of wind-up left
}

export interface InteriorItem extends InteriorPoint {
  id: number;
  kind: "tool" | "health" | "shield" | "sniper" | "ammo";
  taken: boolean;
}

export interface InteriorProjectile extends InteriorPoint {
  vx: number;
  vy: number;
  vz: number;
  age: number; // seconds
  kind: "grenade" | "rocket" | "plasma";
}

export interface InteriorMine extends InteriorPoint {
  armed: number; // seconds since it was placed
}

/** Everything inside the building; its own point is the hero's feet. */
export interface InteriorState extends InteriorPoint {
  yaw: number; // 0 looks towards -z
  pitch: number;
  clock: number; // seconds played inside
  objective: number; // index of the current step
  work: number; // seconds held on that step
  secured: boolean;
  scope: boolean;
  sniperAmmo: number;
  clip: number;
  reload: number; // seconds left
  cooldown: number; // seconds left
  invulnerable: number; // seconds left
  enemies: InteriorEnemy[];
  items: InteriorItem[];
  projectiles: InteriorProjectile[];
  mines: InteriorMine[];
  patient: InteriorPoint;
  joined: boolean;
  kills: number;
  shots: number;
  wave: number; // 1 once the stair runner has been sent
  failed: boolean;
  hint: string;
  personal?: true; // the brothers' lab
  powered?: boolean;
  crossing?: number; // 0..1 of the brothers' way below the roof
}

/** What a failed attempt is rolled back to. */
export interface BreachCheckpoint {
  interior: InteriorState;
  player: PlayerState;
  rack?: WeaponRack;
  upgrades?: RunUpgrades;
  killMilestones?: RunState["killMilestones"];
  plasmaCoreSpent?: boolean;
  allies?: Allies;
  kills: number;
  waveKills: number;
  score: number;
}

/** The district's building operation. */
export interface BreachRecord {
  version: 1;
  district: number;
  phase: "available" | "inside" | "complete";
  door: Point; // on the street
  interior?: InteriorState;
  checkpoint?: BreachCheckpoint;
  rewarded?: true;
}

/** Rolls a failed attempt back to its checkpoint. */
export function retryBreach(run: RunState): boolean {
  return notBuilt("retryBreach", false);
}

export function isValidBreach(value: unknown, district: number): value is BreachRecord {
  return notBuilt("isValidBreach", value === undefined);
}
