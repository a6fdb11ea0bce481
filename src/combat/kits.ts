import { isKeyOf } from "../core/fields";
import { notBuilt } from "../core/not-built";
import type { Blast, Point, RunState } from "../core/run-state";
import type { WeaponKind } from "../core/tables";
import type { Enemy } from "./enemy";

export type KitId = "rifle" | "machinegun" | "rocket" | "rifle-heavy" | "machinegun-pierce" | "rocket-wide";

export interface WeaponKit {
  weapon: WeaponKind;
  title: string;
  icon: string;
  text: string;
  detail: string;
}

/** The pinning belt's slow on one enemy. */
export interface Suppression {
  time: number; // seconds of slowing left
  cooldown: number; // seconds until it can be pinned again
}

export const fieldKits: Readonly<Record<KitId, WeaponKit>> = {
  rifle: {
    weapon: "rifle",
    title: "LINEBREAKER",
    icon: "Split",
    text: "Rifle: one extra target at 60% damage.",
    detail: "Walls and fuel drums still stop the shot. No armor bypass.",
  },
  machinegun: {
    weapon: "machinegun",
    title: "PINNING BELT",
    icon: "UnfoldVertical",
    text: "Machine gun: basic infected move 45% slower for 0.5s.",
    detail: "1.8s per-target cooldown. No heavy stun or attack interruption.",
  },
  rocket: {
    weapon: "rocket",
    title: "FOCUSED WARHEAD",
    icon: "LocateFixed",
    text: "Rocket: +30% damage to one directly hit enemy.",
    detail: "The 5m blast, other targets and ammunition stay unchanged.",
  },
  "rifle-heavy": {
    weapon: "rifle",
    title: "HEAVY RECEIVER",
    icon: "Crosshair",
    text: "Rifle: +45% damage against armored and heavy infected.",
    detail: "Tradeoff: 20% slower fire, 10% less damage to other targets; no extra penetration.",
  },
  "machinegun-pierce": {
    weapon: "machinegun",
    title: "BREACH BELT",
    icon: "Split",
    text: "Machine gun: pass through to one more target at 60% damage.",
    detail: "Tradeoff: 15% less first-hit damage; replaces pinning. Walls and drums stop rounds.",
  },
  "rocket-wide": {
    weapon: "rocket",
    title: "FRAGMENTATION",
    icon: "Expand",
    text: "Rocket: 6.25m blast instead of 5m.",
    detail: "Tradeoff: 22% less damage per target; no focused bonus. Same ammo and fire rate.",
  },
};

export const kitConfig = {
  rifleFollowThrough: 0.6,
  pinningTime: 0.5,
  pinningCooldown: 1.8,
  pinningSpeed: 0.55,
  rocketBonus: 0.3,
} as const;

export function isKitId(value: unknown): value is KitId {
  return isKeyOf(value, fieldKits);
}

export function hasKit(run: RunState, id: KitId): boolean {
  return run.weaponKits?.includes(id) ?? false;
}

export function kitForWeapon(run: RunState, weapon: WeaponKind): KitId | undefined {
  return run.weaponKits?.find((id) => fieldKits[id].weapon === weapon);
}

export function offeredKits(run: RunState): KitId[] {
  return notBuilt("offeredKits", []);
}

/** Refuses an id that is unknown or not on offer. */
export function installKit(run: RunState, id: string): boolean {
  return notBuilt("installKit", false);
}

export function focusedRocketTarget(
  blast: Blast,
  enemies: readonly Enemy[],
  sight: (from: Point, to: Point) => boolean,
): Enemy | undefined {
  return notBuilt("focusedRocketTarget", undefined);
}

/** The enemy's speed factor for this step; also counts its suppression down. */
export function pinSpeed(enemy: Enemy, dt: number): number {
  return notBuilt("pinSpeed", 1);
}

export function isValidKitList(value: unknown): boolean {
  return notBuilt("isValidKitList", value === undefined);
}
