import { Color, Group } from "three";
import { notBuilt } from "../../core/not-built";
import { pickupDisplay, type VehicleKind, vehicleFootprint } from "../../core/tables";
import { addBoxPart } from "../../scene/kit/parts";

export function buildVehicleModel(kind: VehicleKind): Group {
  const { halfWidth, halfLength } = vehicleFootprint(kind);
  const model = new Group();
  addBoxPart(model, 0, 0.3, 0, 2.05 * halfWidth, 0.6, 1.6 * halfLength, 0x1c2124);
  addBoxPart(model, 0, 0.75, 0, 2 * halfWidth, 0.65, 2 * halfLength, new Color(pickupDisplay(kind).color).getHex());
  addBoxPart(model, 0, 1.3, -0.2, 1.6 * halfWidth, 0.55, 0.9 * halfLength, 0x263e47);
  return notBuilt("buildVehicleModel", model);
}
