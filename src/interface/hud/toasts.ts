import { notBuilt } from "../../core/not-built";
import type { ToastKind } from "../../core/services/ui";
import type { GameUi } from "../ui";

export function toast(this: GameUi, text: string, priority = 0, kind?: ToastKind): void {
  notBuilt("ui.toast");
}

export function banner(this: GameUi, text: string, milliseconds?: number): void {
  notBuilt("ui.banner");
}

export function clearTransient(this: GameUi): void {
  notBuilt("ui.clearTransient");
}
