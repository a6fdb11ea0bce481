import { Group } from "three";
import { notBuilt } from "../../core/not-built";
import type { VehicleKind } from "../../core/tables";

export function buildVehicleModel(kind: VehicleKind): Group {
  return notBuilt("buildVehicleModel", new Group());
}
