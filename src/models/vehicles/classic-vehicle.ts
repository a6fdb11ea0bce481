import { Group } from "three";
import { notBuilt } from "../../core/not-built";
import { vehicleTable } from "../../core/tables";
import { sharedClone } from "../merging";
import { buildBlessedMotorcycle } from "./motorcycle";

const classicBuilders = {
  motorcycle: buildBlessedMotorcycle,
  chevelle: () => notBuilt("buildClassicCoupe", new Group()),
  corvette: () => notBuilt("buildClassicCoupe", new Group()),
  caddy: () => notBuilt("buildClassicCruiser", new Group()),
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
