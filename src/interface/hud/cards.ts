import { notBuilt } from "../../core/not-built";
import type { RunPhase, RunState } from "../../core/run-state";
import type { ScreenPoint } from "../../core/services/graphics";
import type { RadioLineId } from "../../radio/catalogue";
import type { GameUi } from "../ui";

export function killReward(this: GameUi, run: RunState, kills: number): void {
  notBuilt("ui.killReward");
}

export function wardenArrival(this: GameUi): void {
  notBuilt("ui.wardenArrival");
}

export function wardenContact(this: GameUi, warden: ScreenPoint | null, distance: number, phase: RunPhase): void {
  notBuilt("ui.wardenContact");
}

export function bossBearing(this: GameUi, boss: ScreenPoint | null, hero: ScreenPoint): void {
  notBuilt("ui.bossBearing");
}

export function divineCue(
  this: GameUi,
  phase: "slow" | "hold" | "strike" | "return" | "guardians" | null,
  progress = 0,
): void {
  notBuilt("ui.divineCue");
}

export function combatCaption(this: GameUi, id: RadioLineId | null, part = 0, text?: string): void {
  notBuilt("ui.combatCaption");
}

export function hurt(this: GameUi): void {
  notBuilt("ui.hurt");
}
