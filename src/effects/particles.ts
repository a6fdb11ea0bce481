import { Mesh } from "three";
import { notBuilt } from "../core/not-built";

/** Sparks, debris and purge motes. */
export class StreakParticles {
  readonly mesh = new Mesh();
  count = 0;

  emit(
    x: number,
    z: number,
    color: number,
    count: number,
    y: number,
    spread = 1,
    kind: "spark" | "debris" | "purge" = "spark",
  ): void {
    notBuilt("StreakParticles.emit");
  }

  update(dt: number): void {
    notBuilt("StreakParticles.update");
  }

  clear(): void {
    notBuilt("StreakParticles.clear");
  }

  diagnostics(): object {
    return notBuilt("StreakParticles.diagnostics", {});
  }
}
