import { Mesh } from "three";
import { notBuilt } from "../core/not-built";

/** Rubber left by hard braking and fast turns. */
export class TireTrails {
  readonly mesh = new Mesh();

  update(
    dt: number,
    x: number,
    z: number,
    angle: number,
    speed: number,
    turnRate: number,
    isRoadCar: boolean,
    reduced: boolean,
  ): void {
    notBuilt("TireTrails.update");
  }

  clear(): void {
    notBuilt("TireTrails.clear");
  }
}
