import { Group } from "three";
import { notBuilt } from "../core/not-built";
import type { AirTarget, Blast } from "../core/run-state";
import { rotorDownwash } from "../effects/aircraft";
import { buildPlaceholderAircraft } from "../models/vehicles/placeholder-aircraft";
import type { BattlefieldGraphics } from "./graphics";

/** The gunship, its downwash and the striker. The root is in the scene. */
export class SupportView {
  readonly root = new Group();
  readonly helicopter = buildPlaceholderAircraft(false);
  readonly plane = buildPlaceholderAircraft(true);
  readonly downwash = rotorDownwash();
}

export function setAirSupport(
  this: BattlefieldGraphics,
  heliTime: number,
  planeTime: number,
  heroX: number,
  heroZ: number,
  target: AirTarget,
  blasts: readonly Blast[],
): void {
  notBuilt("setAirSupport");
}
