import { Group } from "three";
import { isClassicGarageVehicle, isGarageVehicle, type VehicleKind, vehicleTable } from "../../core/tables";
import { sharedClone, staticBatch } from "../merging";
import { classicVehicleModel } from "./classic-vehicle";
import { buildExoSuit } from "./exo-suit";
import { applyVehicleFinish } from "./finish";
import { roadCarModel } from "./road-car";
import { streetCarModel } from "./street-car";
import { buildTank } from "./tank";
import { buildUtilityCar } from "./utility-car";

const partBuilders = { tank: buildTank, mech: buildExoSuit, car: buildUtilityCar } as const;

const vehicleModelCache = new Map<VehicleKind, Group>();

function partModel(kind: keyof typeof partBuilders): Group {
  const cached = vehicleModelCache.get(kind);
  if (cached) return cached;
  const parts = new Group();
  partBuilders[kind](parts);
  const model = staticBatch(parts);
  model.name = vehicleTable[kind].name;
  model.userData.vehicleKind = kind;
  vehicleModelCache.set(kind, model);
  return model;
}

function unfinishedClone(kind: VehicleKind): Group {
  if (isClassicGarageVehicle(kind)) return classicVehicleModel(kind);
  if (isGarageVehicle(kind)) return roadCarModel(kind);
  return sharedClone((kind === "car" && streetCarModel()) || partModel(kind));
}

/** A model with nodes of its own. Geometry and materials belong to the kind: take it off, never free it. */
export function buildVehicleModel(kind: VehicleKind): Group {
  return applyVehicleFinish(unfinishedClone(kind));
}
