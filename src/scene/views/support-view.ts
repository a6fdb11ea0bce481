import { Group } from "three";
import { type FlightPose, gunshipPose, strikePlanePose } from "../../combat/support/air-support";
import type { AirTarget, Blast } from "../../core/run-state";
import { rotorDownwash, spinAircraftRotors } from "../../models/aircraft/aircraft-rotors";
import { buildPlaceholderAircraft } from "../../models/aircraft/placeholder-aircraft";
import type { BattlefieldGraphics } from "../graphics";

/** The gunship, its downwash and the striker. The root is in the scene. */
export class SupportView {
  readonly root = new Group();
  readonly helicopter = buildPlaceholderAircraft(false);
  readonly plane = buildPlaceholderAircraft(true);
  readonly downwash = rotorDownwash();

  constructor() {
    this.helicopter.visible = this.plane.visible = this.downwash.visible = false;
    this.root.add(this.helicopter, this.plane, this.downwash);
  }
}

function fly(aircraft: Group, { x, y, z, angle, bank }: FlightPose): void {
  aircraft.position.set(x, y, z);
  aircraft.rotation.set(0, angle, bank);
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
  const { time, reduced } = this;
  const { helicopter, plane, downwash } = this.support;
  helicopter.visible = heliTime > 0;
  plane.visible = planeTime > 0;
  downwash.visible = helicopter.visible && !reduced;
  if (helicopter.visible) {
    fly(helicopter, gunshipPose({ x: heroX, z: heroZ }, heliTime, this.roofs, this.combatCamera.lowPlace("gunship")));
    spinAircraftRotors(helicopter, time, false, reduced);
    downwash.position.setX(helicopter.position.x).setZ(helicopter.position.z);
    downwash.material.uniforms.time.value = time;
  }
  if (plane.visible) {
    fly(plane, strikePlanePose(target, planeTime, this.roofs, this.combatCamera.lowPlace("striker")));
    spinAircraftRotors(plane, time, true, reduced);
  }
  this.layers.supportEffects.update(blasts, reduced);
}
