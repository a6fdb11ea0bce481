import { Group } from "three";
import { notBuilt } from "../../core/not-built";

export function buildPlaceholderAircraft(isPlane: boolean): Group {
  return notBuilt("buildPlaceholderAircraft", new Group());
}
