import { Group } from "three";
import { notBuilt } from "../../core/not-built";
import type { MaterialFactory } from "./district-materials";

export function buildRoofLandmark(
  district: number,
  slot: number,
  width: number,
  depth: number,
  material: MaterialFactory,
): Group {
  return notBuilt("buildRoofLandmark", new Group());
}
