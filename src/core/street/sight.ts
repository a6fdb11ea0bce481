import type { Point } from "../geometry";

/** Whether nothing stands between two points; the game hands it to the rules. */
export type Sight = (from: Point, to: Point) => boolean;
