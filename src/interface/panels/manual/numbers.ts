import { divineRescueConfig, rescueReach } from "../../../combat/vehicles/divine-rescue";
import { blessingTiers } from "../../../combat/vehicles/vehicles";

/** One figure of each district's row, as the panels write them: "8 / 9 / 10". */
export function tiers<Row>(rows: readonly Row[], key: keyof Row): string {
  return rows.map((row) => String(row[key])).join(" / ");
}

/** An ally's damage in the first three districts. */
export function byDistrict({ damage, perDistrict }: { damage: number; perDistrict: number }): string {
  return [0, 1, 2].map((district) => damage + district * perDistrict).join(" / ");
}

/** How far the divine rescue cleanses, by the bike's tier, and how many its two sweeps take beyond that. */
export const rescueFigures = {
  reaches: blessingTiers.map((_, tier) => rescueReach.base + tier * rescueReach.perTier).join(" / "),
  swept: 2 * divineRescueConfig.sweepSize,
} as const;
