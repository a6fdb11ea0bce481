import { Mesh } from "three";
import { notBuilt } from "../../core/not-built";

export interface LakeWater {
  mesh: Mesh;
  update(time: number, reducedMotion: boolean): void;
}

export function createLakeWater(district: number, memory = false): LakeWater {
  return notBuilt("createLakeWater", { mesh: new Mesh(), update() {} });
}
