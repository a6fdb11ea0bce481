import { Group } from "three";
import type { CompanionRecord } from "../../combat/companion";
import { notBuilt } from "../../core/not-built";
import type { Point } from "../../core/run-state";

/** The robot dog. */
export class CompanionModel {
  readonly root = new Group();

  update(companion: CompanionRecord | undefined, dt: number, reduced = false, lookAt?: Point): void {
    notBuilt("CompanionModel.update");
  }

  strike(mode: "laser" | "shock" | "ram" | "jam", from: Point, targets: readonly Point[]): void {
    notBuilt("CompanionModel.strike");
  }

  clear(): void {
    notBuilt("CompanionModel.clear");
  }

  diagnostics(): object {
    return notBuilt("CompanionModel.diagnostics", {});
  }
}
