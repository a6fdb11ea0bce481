import { notBuilt } from "./not-built";
import type { RunState } from "./run-state";

export function isValidRun(value: unknown): value is RunState {
  return notBuilt("isValidRun", value === undefined);
}
