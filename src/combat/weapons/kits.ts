import { planarDistance } from "../../core/geometry";
import type { Blast, RunState } from "../../core/run-state";
import { isKeyOf } from "../../core/saves/fields";
import type { Sight } from "../../core/street/sight";
import { isHeavy, isHostile, type WeaponKind } from "../../core/tables";
import { type Enemy, hitRadius, isFlankKind } from "../enemies/enemy";
import { ammoHeld } from "./loadout";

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

const heavyReceiver = { interval: 1.25, againstHeavy: 1.45, againstOthers: 0.9 } as const; // factors
export const breachBeltDamage = 0.85;

/** A rocket's radius in metres, and the factor on its damage. */
interface RocketBlast {
  readonly radius: number;
  readonly damage: number;
  readonly focused?: true;
}

export const plainRocket: RocketBlast = { radius: 5, damage: 1 };
const focusedRocket: RocketBlast = { ...plainRocket, focused: true };
const wideRocket: RocketBlast = { radius: 6.25, damage: 0.78 };

const directHitSlack = 0.2; // m
const lastKitWave = 3;
const kitIds = Object.keys(fieldKits).filter(isKitId);

export function isKitId(value: unknown): value is KitId {
  return isKeyOf(value, fieldKits);
}

export function hasKit(run: RunState, id: KitId): boolean {
  return run.weaponKits?.includes(id) ?? false;
}

export function kitForWeapon(run: RunState, weapon: WeaponKind): KitId | undefined {
  return run.weaponKits?.find((id) => fieldKits[id].weapon === weapon);
}

/** The kits that the upgrade screen may offer: for guns that have none yet and aren't empty. */
export function offeredKits(run: RunState): KitId[] {
  if (run.phase !== "upgrade" || run.wave > lastKitWave) return [];
  return kitIds.filter((id) => {
    const { weapon } = fieldKits[id];
    return !kitForWeapon(run, weapon) && (weapon === "rifle" || ammoHeld(run, weapon) > 0);
  });
}

/** Refuses an id that is unknown or not on offer. */
export function installKit(run: RunState, id: string): boolean {
  if (!isKitId(id) || !offeredKits(run).includes(id)) return false;
  run.weaponKits ??= [];
  run.weaponKits.push(id);
  return true;
}

/** The factor on the time between the hand weapon's shots. */
export function kitFireInterval(run: RunState): number {
  return run.player.weapon === "rifle" && hasKit(run, "rifle-heavy") ? heavyReceiver.interval : 1;
}

/** The factor on a gun's damage to this enemy. */
export function kitDamage(run: RunState, weapon: WeaponKind, enemy: Enemy): number {
  const kit = kitForWeapon(run, weapon);
  if (kit === "rifle-heavy") return isHeavy(enemy.kind) ? heavyReceiver.againstHeavy : heavyReceiver.againstOthers;
  return kit === "machinegun-pierce" ? breachBeltDamage : 1;
}

export function rocketBlast(run: RunState): RocketBlast {
  if (hasKit(run, "rocket-wide")) return wideRocket;
  return hasKit(run, "rocket") ? focusedRocket : plainRocket;
}

/** The enemy whom a focused warhead hit directly. */
export function focusedRocketTarget(blast: Blast, enemies: readonly Enemy[], sight: Sight): Enemy | undefined {
  if (blast.kind !== "rocket" || !blast.focused) return;
  return enemies
    .filter((enemy) => isHostile(enemy) && planarDistance(blast, enemy) <= hitRadius(enemy.kind) + directHitSlack)
    .sort((a, b) => planarDistance(blast, a) - planarDistance(blast, b) || a.id - b.id)
    .find((enemy) => sight(blast, enemy));
}

/** True when the slow began. */
export function pinEnemy(enemy: Enemy): boolean {
  if (enemy.hp <= 0 || !isFlankKind(enemy) || (enemy.suppression?.cooldown ?? 0) > 0) return false;
  enemy.suppression = { time: kitConfig.pinningTime, cooldown: kitConfig.pinningCooldown };
  return true;
}

/** The enemy's speed factor for this step; also counts its suppression down. */
export function pinSpeed(enemy: Enemy, dt: number): number {
  const { suppression } = enemy;
  if (!suppression) return 1;
  const elapsed = Number.isFinite(dt) ? Math.max(0, dt) : 0;
  suppression.time = Math.max(0, suppression.time - elapsed);
  suppression.cooldown = Math.max(0, suppression.cooldown - elapsed);
  if (suppression.cooldown === 0) enemy.suppression = undefined;
  return suppression.time > 0 && isFlankKind(enemy) ? kitConfig.pinningSpeed : 1;
}

/** Known kits, no two for one gun. */
export function isValidKitList(value: unknown): boolean {
  if (!Array.isArray(value) || !value.every(isKitId)) return false;
  return new Set(value.map((id) => fieldKits[id].weapon)).size === value.length;
}
