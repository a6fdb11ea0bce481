import type { Camera } from "three";
import type { Point, RunState } from "../../core/run-state";
import type { ShopRescueMission } from "../../missions/shop-rescue";
import { PlannedPiece } from "./planned-piece";

/** The sealed stockroom and its shopkeeper. */
export class StockroomRescueProps extends PlannedPiece<
  [shop: ShopRescueMission | undefined, dt: number, reduced: boolean, camera: Camera, hero: Point, run: RunState]
> {}
