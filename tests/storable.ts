import type { RunState } from "../src/core/run-state";
import { brokenRule } from "../src/core/saves/valid-run";

/** The run as it would be stored now. Throws when it could not be. */
export function storedCopy(run: RunState): RunState {
  const stored: RunState = JSON.parse(JSON.stringify(run));
  const broken = brokenRule(stored);
  if (broken)
    throw new Error(`The run can't be saved ${run.time.toFixed(1)} s into district ${run.district}: ${broken}`);
  return stored;
}
