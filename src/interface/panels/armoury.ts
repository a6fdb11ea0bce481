import { notBuilt } from "../../core/not-built";
import type { RunPhase, RunState } from "../../core/run-state";
import type { WeaponKind } from "../../core/tables";
import type { GameUi } from "../ui";

/** Until then its buttons stay out of sight. */
export const hasArmoury = notBuilt<boolean>("ui.hasArmoury", false);

export function showArmory(this: GameUi, phase: RunPhase, run: RunState): void {
  notBuilt("ui.showArmory");
}

export function armoryReserve(this: GameUi, weapon: WeaponKind, ammo: number, enabled: boolean): void {
  notBuilt("ui.armoryReserve");
}
