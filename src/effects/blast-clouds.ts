import { Mesh } from "three";
import { notBuilt } from "../core/not-built";

/** Clouds of blasts, dust and engine smoke. */
export class BlastClouds {
  readonly mesh = new Mesh();
  count = 0;

  emit(x: number, z: number, purge: boolean): void {
    notBuilt("BlastClouds.emit");
  }

  dust(x: number, z: number, big = false): void {
    notBuilt("BlastClouds.dust");
  }

  engineSmoke(x: number, y: number, z: number, amount: number): void {
    notBuilt("BlastClouds.engineSmoke");
  }

  update(dt: number): void {
    notBuilt("BlastClouds.update");
  }

  clear(): void {
    notBuilt("BlastClouds.clear");
  }
}
