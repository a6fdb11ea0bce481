import { Group, type Material, Mesh, MeshStandardMaterial, PlaneGeometry } from "three";
import { notBuilt } from "../../core/not-built";
import type { MaterialFactory } from "./district-materials";

export function landmarkAtlas(district: number): Material {
  return notBuilt("landmarkAtlas", new MeshStandardMaterial());
}

export function landmarkBoard(width: number, height: number, band: "name" | "map" | "story", atlas: Material): Mesh {
  return notBuilt("landmarkBoard", new Mesh(new PlaneGeometry(width, height), atlas));
}

export function buildLandmark(district: number, material: MaterialFactory, atlas: Material): Group {
  return notBuilt("buildLandmark", new Group());
}
