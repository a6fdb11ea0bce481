import { Group } from "three";
import { notBuilt } from "../../core/not-built";
import { addBoxPart } from "../../scene/kit/parts";

export function buildPlaceholderAircraft(isPlane: boolean): Group {
  const aircraft = new Group();
  addBoxPart(aircraft, 0, 0, 0, 1.3, isPlane ? 0.8 : 1.5, isPlane ? 6 : 4, 0x53605a);
  addBoxPart(aircraft, 0, 0.3, 1.5, 0.95, 0.8, 1.2, 0x86bfc6);
  addBoxPart(aircraft, 0, isPlane ? 0 : 1, 0, 8, 0.1, isPlane ? 1.5 : 0.3, 0x39433f);
  addBoxPart(aircraft, 0, 0.3, -3, isPlane ? 3 : 0.35, 0.3, isPlane ? 0.8 : 3, 0x53605a);
  return notBuilt("buildPlaceholderAircraft", aircraft);
}
