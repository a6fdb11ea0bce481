import { Group } from "three";
import type { DamageClass } from "../combat/damage";
import { notBuilt } from "../core/not-built";
import type { SpacePoint } from "../core/services/graphics";

/** Tracers and hit flashes. */
export class CombatFeedback {
  readonly root = new Group();

  trace(
    from: SpacePoint,
    to: SpacePoint,
    color: number,
    width: number,
    life: number,
    travel = false,
    style?: "beam" | "bullet" | "plasma",
  ): boolean {
    return notBuilt("CombatFeedback.trace", false);
  }

  hit(id: number, at: SpacePoint, size: number, kind: DamageClass, blunted = false, exposed = false): boolean {
    return notBuilt("CombatFeedback.hit", false);
  }

  update(dt: number, reduced: boolean): void {
    notBuilt("CombatFeedback.update");
  }

  resize(height: number): void {
    notBuilt("CombatFeedback.resize");
  }

  clear(): void {
    notBuilt("CombatFeedback.clear");
  }

  diagnostics(): object {
    return notBuilt("CombatFeedback.diagnostics", {});
  }
}
