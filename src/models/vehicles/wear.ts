import type { Object3D } from "three";
import { notBuilt } from "../../core/not-built";
import type { VehicleKind } from "../../core/tables";

export function engineSmokePoint(kind: VehicleKind): readonly [number, number, number] {
  return notBuilt("engineSmokePoint", [0, 1, 0] as const);
}

/** Shows a ridden vehicle's damage. */
export class VehicleWear {
  attach(model: Object3D): void {
    notBuilt("VehicleWear.attach");
  }

  update(armor: number): { readonly smoke: number } {
    return notBuilt("VehicleWear.update", { smoke: 0 });
  }

  release(): void {
    notBuilt("VehicleWear.release");
  }

  diagnostics(): object {
    return notBuilt("VehicleWear.diagnostics", {});
  }
}
