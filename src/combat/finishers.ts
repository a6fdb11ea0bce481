import { notBuilt } from "../core/not-built";
import type { PlayerState, Point, RunState } from "../core/run-state";
import type { CameraObstacle } from "../core/street-view";
import type { WeaponKind } from "../core/tables";
import type { Enemy } from "./enemy";

export type FinisherWeapon = "saber" | "chainsaw";
export type FinisherStyle = "sword" | "mace" | "chainsaw";

/** A running finisher; the street holds still for its length. */
export interface CombatBeat {
  x: number; // where the killed enemy stood
  z: number;
  size: number;
  remaining: number; // seconds
  duration: number;
  melee: boolean;
  weapon: FinisherWeapon;
  equipped: WeaponKind; // in hand when the beat began; an ambush may finish with another
  freeze: boolean;
  aimY: number; // height of the close-up's aim on the body
}

interface Finisher {
  style?: FinisherStyle;
  duration: number; // seconds
  cut: number; // share of the duration at which the body parts
}

const plainFinisher: Finisher = { duration: 1.05, cut: 0.32 };

const finisherTable: Readonly<Partial<Record<WeaponKind, Finisher>>> = {
  chainsaw: { style: "chainsaw", duration: 3.4, cut: 0.54 },
  saber: { style: "sword", duration: 2.8, cut: 0.46 },
  axe: { style: "sword", duration: 1.35, cut: 0.32 },
  sword: { style: "sword", duration: 1.35, cut: 0.32 },
  mace: { style: "mace", duration: 1.35, cut: 0.32 },
};

const firstBeatAt = 25; // run time

export function finisherStyle(weapon: WeaponKind): FinisherStyle | undefined {
  return finisherTable[weapon]?.style;
}

export function beatDuration(weapon: WeaponKind): number {
  return (finisherTable[weapon] ?? plainFinisher).duration;
}

export function finisherCutTime(weapon: WeaponKind): number {
  const { duration, cut } = finisherTable[weapon] ?? plainFinisher;
  return duration * cut;
}

export function heldByCombatBeat(beat: CombatBeat | undefined, player: Point, enemy: Enemy): boolean {
  return notBuilt("heldByCombatBeat", false);
}

/** Decides when a finisher may play and counts it down; not saved. */
export class CombatBeats {
  active: CombatBeat | undefined;
  nextAt = firstBeatAt;

  available(time: number): boolean {
    return !this.active && time >= this.nextAt;
  }

  clear(): void {
    this.cancel();
    this.nextAt = firstBeatAt;
  }

  cancel(): void {
    this.active = undefined;
  }

  /** The running beat, after cancelling one that no longer holds. */
  validate(player: PlayerState, enabled: boolean, divineBusy: boolean): CombatBeat | undefined {
    return notBuilt("CombatBeats.validate", undefined);
  }

  begin(
    run: RunState,
    target: Enemy,
    obstacles: readonly CameraObstacle[],
    enabled: boolean,
    visible: (from: Point, to: Point) => boolean,
    weapon: FinisherWeapon,
  ): boolean {
    return notBuilt("CombatBeats.begin", false);
  }

  update(dt: number): void {
    notBuilt("CombatBeats.update");
  }
}
