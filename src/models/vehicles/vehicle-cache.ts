import type { Group } from "three";
import { type VehicleKind, vehicleTable } from "../../core/tables";
import { modelCache } from "../../drawing/shapes/merging";

/** Hands out unfinished clones of models that know their name and kind. */
export function vehicleCache<Kind extends VehicleKind>(build: (kind: Kind) => Group): (kind: Kind) => Group {
  return modelCache((kind) => {
    const model = build(kind);
    model.name = vehicleTable[kind].name;
    model.userData.vehicleKind = kind;
    return model;
  });
}
