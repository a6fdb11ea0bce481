import { vehicleArmor } from "../../combat/vehicles/vehicles";
import { clampNumber } from "../../core/geometry";
import type { RunState } from "../../core/run-state";
import { type VehicleKind, vehicleTable } from "../../core/tables";

const lowFraction = 0.2;
const localGroups = new Intl.NumberFormat(undefined, { numberingSystem: "latn" });

const armorLabels: Partial<Record<VehicleKind, string>> = {
  mech: "MECH ARMOR",
  tank: "TANK ARMOR",
  motorcycle: "BIKE ARMOR",
};

const divineStatuses = {
  ready: { state: "ready", text: "1/1", label: "Divine Intervention: one rescue when bike armor or fuel is exhausted" },
  spent: { state: "spent", text: "0/1", label: "Divine Intervention: rescue spent" },
} as const;

/** One row of the vitals. */
export interface MeterReading {
  label: string;
  value: string; // as displayed
  current: number;
  maximum: number;
  fraction: number;
  low: boolean;
}

export function twoDigits(count: number): string {
  return String(Math.floor(count)).padStart(2, "0");
}

/** In groups as the player's language has them, but in the digits of all that stands beside it. */
export function groupedCount(count: number): string {
  return localGroups.format(count);
}

export function clockText(seconds: number): string {
  return `${twoDigits(seconds / 60)}:${twoDigits(seconds % 60)}`;
}

/** Taken upwards, so that nothing reads "0s" while it still runs. */
export function secondsText(seconds: number): string {
  return `${Math.ceil(seconds)}s`;
}

export function meterReading(label: string, value: number, maximum: number, clock = false): MeterReading {
  const capacity = Number.isFinite(maximum) ? Math.max(0, maximum) : 0;
  const amount = Number.isFinite(value) ? clampNumber(value, 0, capacity) : 0;
  const current = Math.ceil(amount);
  const fraction = capacity > 0 ? amount / capacity : 0;
  return {
    label,
    value: clock ? clockText(current) : `${current} / ${Math.ceil(capacity)}`,
    current,
    maximum: Math.ceil(capacity),
    fraction,
    low: fraction <= lowFraction,
  };
}

export function hudMeters({ player, upgrades, district }: RunState): Record<"primary" | "secondary", MeterReading> {
  if (!player.vehicle) {
    return {
      primary: meterReading("HP", player.hp, upgrades.maxHp),
      secondary: meterReading("SHIELD", player.shield, upgrades.shieldMax),
    };
  }
  const { kind, armor, time } = player.vehicle;
  return {
    primary: meterReading(armorLabels[kind] ?? "CAR ARMOR", armor, vehicleArmor(kind, district)),
    secondary: meterReading("FUEL", time, vehicleTable[kind].duration, true),
  };
}

/** Only the motorcycle has one. */
export function divineStatus({ player: { vehicle } }: RunState): (typeof divineStatuses)["ready" | "spent"] | null {
  if (vehicle?.kind !== "motorcycle") return null;
  return vehicle.divineUsed ? divineStatuses.spent : divineStatuses.ready;
}
