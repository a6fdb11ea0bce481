import type { InteriorState } from "./record";

/** The lab's step with which Corrick and Dakko set out across the street below. */
export const crossingStep = 3;
export const coveredThreats = 4; // in the street, before the roof may be left

export function clearedThreats({ enemies }: InteriorState): number {
  let cleared = 0;
  for (const { sector, hp } of enemies) if (sector && hp <= 0) cleared++;
  return cleared;
}

/** They are on their way, or across already. */
export function haveBrothersSetOut({ personal, objective }: InteriorState): boolean {
  return personal === true && objective >= crossingStep;
}
