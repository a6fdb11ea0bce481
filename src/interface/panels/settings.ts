import { notBuilt } from "../../core/not-built";
import type { RunPhase } from "../../core/run-state";
import type { SettingsTab } from "../../core/services/ui";
import type { GameUi } from "../ui";

export function showSettings(this: GameUi, phase: RunPhase, tab: SettingsTab = "controls"): void {
  notBuilt("ui.showSettings");
}
