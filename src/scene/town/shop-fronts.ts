import { Group, type Material, MeshStandardMaterial } from "three";
import { notBuilt } from "../../core/not-built";
import type { MaterialFactory } from "./district-materials";

export function shopSignAtlas(): Material {
  return notBuilt("shopSignAtlas", new MeshStandardMaterial());
}

export function shopInteriorMaterial(): Material {
  return notBuilt("shopInteriorMaterial", new MeshStandardMaterial());
}

/** The origin is the foot of the wall, and +z points out of it. */
export function createShopFacade(
  index: number,
  width: number,
  height: number,
  material: MaterialFactory,
  signs: Material,
  interior?: Material,
): Group {
  return notBuilt("createShopFacade", new Group());
}
