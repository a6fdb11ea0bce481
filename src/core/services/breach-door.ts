import type { BreachRecord } from "../../interior/record";

/** The marker at the building's door, and its button. */
export interface BreachDoorService {
  update(building: BreachRecord | undefined, visible: boolean, canEnter: boolean): void;
}
