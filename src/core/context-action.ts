import { notBuilt } from "./not-built";
import type { RunState } from "./run-state";

/** What the context button means now. */
export interface ContextAction {
  action: "vehicle" | "breach-enter" | "transitioner" | "";
  label: string;
  name: string; // also the intent that a press sends
  icon: string;
  disabled: boolean;
}

export function contextAction(run: RunState, nearbyVehicle: string | null): ContextAction {
  return notBuilt("contextAction", { action: "", label: "", name: "", icon: "", disabled: true });
}
