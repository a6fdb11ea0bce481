import { Group } from "three";
import type { Enemy } from "../combat/enemy";
import { notBuilt } from "../core/not-built";

/** The waves, debris and acid of special attacks. */
export class SpecialAttackResponse {
  readonly root = new Group();

  strike(kind: "slam" | "acid" | "summon" | "charge", x: number, z: number, radius: number): boolean {
    return notBuilt("SpecialAttackResponse.strike", false);
  }

  telegraph(enemies: readonly Enemy[]): void {
    notBuilt("SpecialAttackResponse.telegraph");
  }

  update(dt: number, reduced: boolean): void {
    notBuilt("SpecialAttackResponse.update");
  }

  clear(): void {
    notBuilt("SpecialAttackResponse.clear");
  }

  diagnostics(): object {
    return notBuilt("SpecialAttackResponse.diagnostics", {});
  }
}
