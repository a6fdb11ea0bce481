import type { Group } from "three";
import { vehicleTable } from "../../core/tables";
import { sharedClone } from "../merging";
import { buildClassicCoupe } from "./classic-coupe";
import { buildClassicCruiser } from "./classic-cruiser";
import { buildBlessedMotorcycle } from "./motorcycle";

const classicBuilders = {
  motorcycle: buildBlessedMotorcycle,
  chevelle: () => buildClassicCoupe("chevelle"),
  corvette: () => buildClassicCoupe("corvette"),
  caddy: buildClassicCruiser,
} as const;

type ClassicKind = keyof typeof classicBuilders;

const classicModels = new Map<ClassicKind, Group>();

/** A clone of the kind's cached model, not yet finished. */
export function classicVehicleModel(kind: ClassicKind): Group {
  let model = classicModels.get(kind);
  if (!model) {
    model = classicBuilders[kind]();
    model.name = vehicleTable[kind].name;
    model.userData.vehicleKind = kind;
    classicModels.set(kind, model);
  }
  return sharedClone(model);
}
