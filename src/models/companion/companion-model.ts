import { Group } from "three";
import type { CompanionRecord } from "../../combat/companion";
import { notBuilt } from "../../core/not-built";
import type { Point } from "../../core/run-state";
import { addBoxPart } from "../../scene/kit/parts";

/** The robot dog. */
export class CompanionModel {
  readonly root = new Group();

  constructor() {
    addBoxPart(this.root, 0, 0.7, 0, 0.45, 0.36, 1.1, 0xd9b84a);
    addBoxPart(this.root, 0, 0.95, 0.65, 0.3, 0.26, 0.42, 0x80d4e2);
    for (const z of [-0.4, 0.4]) addBoxPart(this.root, 0, 0.28, z, 0.5, 0.56, 0.12, 0x22292d);
    this.root.visible = false;
  }

  update(companion: CompanionRecord | undefined, dt: number, reduced = false, lookAt?: Point): void {
    this.root.visible = companion !== undefined && companion.phase !== "away";
    this.root.position.set(companion?.x ?? 0, 0, companion?.z ?? 0);
    this.root.rotation.y = companion?.angle ?? 0;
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
