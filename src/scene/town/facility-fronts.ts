import { Group, type Material, MeshStandardMaterial } from "three";
import { notBuilt } from "../../core/not-built";
import type { MaterialFactory } from "./district-materials";

export function facilitySignAtlas(district: number): Material {
  return notBuilt("facilitySignAtlas", new MeshStandardMaterial());
}

export function facilitySlot(sx: number, sz: number, buildingSlot: number): number {
  return notBuilt("facilitySlot", 0);
}

/** The origin is the foot of the wall, and +z points out of it. */
export function buildFacilityFrontage(
  district: number,
  slot: number,
  width: number,
  height: number,
  material: MaterialFactory,
  signs: Material,
): Group {
  return notBuilt("buildFacilityFrontage", new Group());
}
