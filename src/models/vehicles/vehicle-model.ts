import { Group } from "three";
import { isClassicGarageVehicle, isGarageVehicle, type VehicleKind } from "../../core/tables";
import { sharedClone, staticBatch } from "../../drawing/shapes/merging";
import { classicVehicleModel } from "./cars/classic-vehicle";
import { roadCarModel } from "./cars/road-car";
import { streetCarModel } from "./cars/street-car";
import { buildUtilityCar } from "./cars/utility-car";
import { applyVehicleFinish } from "./finish";
import { buildExoSuit } from "./heavy/exo-suit";
import { buildTank } from "./heavy/tank";
import { vehicleCache } from "./vehicle-cache";

const partBuilders = { tank: buildTank, mech: buildExoSuit, car: buildUtilityCar } as const;

const partModel = vehicleCache((kind: keyof typeof partBuilders) => {
  const parts = new Group();
  partBuilders[kind](parts);
  return staticBatch(parts);
});

function unfinishedClone(kind: VehicleKind): Group {
  if (isClassicGarageVehicle(kind)) return classicVehicleModel(kind);
  if (isGarageVehicle(kind)) return roadCarModel(kind);
  const loaded = kind === "car" && streetCarModel();
  return loaded ? sharedClone(loaded) : partModel(kind);
}

/** A model with nodes of its own. Geometry and materials belong to the kind: take it off, never free it. */
export function buildVehicleModel(kind: VehicleKind): Group {
  return applyVehicleFinish(unfinishedClone(kind));
}
