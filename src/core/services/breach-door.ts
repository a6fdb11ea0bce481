import type { BreachRecord } from "../../interior/record";
import type { Point } from "../geometry";

/** The marker at the building's door, and its button. */
export interface BreachDoorService {
  update(building: BreachRecord | undefined, visible: boolean, canEnter: boolean, hero: Point): void;
}
