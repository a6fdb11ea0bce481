/*
 * Maps each classic kind to its builder behind a cache. The accepted kinds are the keys of the
 * table, so a new row extends the type too.
 */
import { buildClassicCoupe } from "./classic-coupe";
import { buildClassicCruiser } from "./classic-cruiser";
import { buildBlessedMotorcycle } from "./motorcycle";
import { vehicleCache } from "./vehicle-cache";

const classicBuilders = {
  motorcycle: buildBlessedMotorcycle,
  chevelle: () => buildClassicCoupe("chevelle"),
  corvette: () => buildClassicCoupe("corvette"),
  caddy: buildClassicCruiser,
} as const;

export const classicVehicleModel = vehicleCache((kind: keyof typeof classicBuilders) => classicBuilders[kind]());
