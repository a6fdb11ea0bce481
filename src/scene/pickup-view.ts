import { notBuilt } from "../core/not-built";
import type { Pickup } from "../core/run-state";
import type { BattlefieldGraphics } from "./graphics";

export function syncPickups(this: BattlefieldGraphics, pickups: readonly Pickup[]): void {
  notBuilt("syncPickups");
}

export function clearPickups(this: BattlefieldGraphics): void {
  notBuilt("clearPickups");
}
