/*
 * Maps each classic kind to its builder and passes the lookup through vehicleCache, so a caller
 * needs only the kind to get its model.
 */
import { buildBlessedMotorcycle } from "../bike/motorcycle";
import { vehicleCache } from "../vehicle-cache";
import { buildClassicCoupe } from "./classic-coupe";
import { buildClassicCruiser } from "./classic-cruiser";

const classicBuilders = {
  motorcycle: buildBlessedMotorcycle,
  chevelle: () => buildClassicCoupe("chevelle"),
  corvette: () => buildClassicCoupe("corvette"),
  caddy: buildClassicCruiser,
} as const;

export const classicVehicleModel = vehicleCache((kind: keyof typeof classicBuilders) => classicBuilders[kind]());
