import { notBuilt } from "../core/not-built";
import type { RunState } from "../core/run-state";
import type { RadioLineId } from "./catalogue";

/** Whether a line still fits the situation; asked again right before it sounds. */
export function voiceLineRelevant(id: RadioLineId, run: RunState): boolean {
  return notBuilt("voiceLineRelevant", false);
}
