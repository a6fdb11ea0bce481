import { type Point, planarDistance } from "../geometry";
import { buildingSites } from "./district-layout";

/** Riverside's shops, by shop index. */
export const shopSigns = [
  "VELLORAN AUTO",
  "QUARRO HARDWARE",
  "PHARMACY",
  "RIVERSIDE MARKET",
  "Ilvo",
  "Simcoe Billiards",
  "Rack & Cue",
  "Skarn Patrol",
  "Vobb's Hardware",
] as const;

/** The shop indexes of each quadrant, by building slot. */
const quadrantShops = [
  { sx: -1, sz: -1, shops: [0, 8, 5] },
  { sx: 1, sz: -1, shops: [1, 6, 7] },
  { sx: -1, sz: 1, shops: [2, 4] },
  { sx: 1, sz: 1, shops: [3] },
] as const;

/** Nothing for the three buildings without a shop. */
export function shopSignIndex(sx: number, sz: number, slot: number): number | undefined {
  return quadrantShops.find((quadrant) => quadrant.sx === sx && quadrant.sz === sz)?.shops[slot];
}

/** The sign of the nearest Riverside building that has a shop. */
export function shopSignFor(point: Point): string | undefined {
  let sign: string | undefined;
  let nearest = Infinity;
  for (const site of buildingSites) {
    const index = shopSignIndex(site.sx, site.sz, site.slot);
    const distance = planarDistance(point, site);
    if (index === undefined || distance >= nearest) continue;
    sign = shopSigns[index];
    nearest = distance;
  }
  return sign;
}
