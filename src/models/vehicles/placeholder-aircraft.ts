/*
 * Puts together a simple plane or helicopter from plates and drums, with the nose towards +z. Each
 * builder fills the group it is given, and the choice between them rests on a single flag.
 */
import { Group } from "three";
import { addNamedGroup } from "../../scene/kit/parts";
import { addPairs, addParts, drum, plate } from "./armor-parts";

const paint = { fuselage: 0x53605a, cockpit: 0x86bfc6, tail: 0x64766a, blade: 0x293733, skid: 0x303b38 } as const;

function buildPlane(plane: Group): void {
  addParts(plane, [
    plate(paint.fuselage, [1.2, 0.8, 6], [0, 0, 0]),
    plate(paint.cockpit, [0.95, 0.8, 0.8], [0, 0.2, 1.3]),
    plate(0x728179, [7, 0.18, 1.35], [0, -0.1, 0.3]),
    plate(paint.tail, [3.1, 0.13, 0.8], [0, 0.2, -2.4]),
    plate(paint.tail, [0.15, 1.5, 0.8], [0, 0.6, -2.6]),
  ]);
}

function buildHelicopter(helicopter: Group): void {
  addParts(helicopter, [
    plate(paint.fuselage, [1.5, 1.5, 4], [0, 0, 0]),
    plate(paint.cockpit, [0.95, 0.8, 0.8], [0, 0.4, 1.65]),
    plate(0x52635a, [0.4, 0.4, 4], [0, 0.1, -3.5]),
    plate(0x718177, [0.2, 1.8, 0.8], [0, 0.8, -5]),
    drum(paint.blade, 0.12, 0.5, [0, 0.95, 0]),
  ]);
  // Modelled on the +x side. The struts lean outwards by 0.56 rad, which brings their lower ends
  // to about x 1.11 and y -1.02, at the skid.
  addPairs(helicopter, [
    plate(paint.skid, [0.1, 0.1, 4.3], [1.1, -1, 0]),
    ...[-0.8, 0.8].map((z) => plate(paint.skid, [0.1, 0.8, 0.1], [0.9, -0.68, z], [0, 0, 0.56])),
  ]);
  // The blades cross at the group's own origin, so turning it about y spins them in place on top
  // of the mast.
  addParts(addNamedGroup(helicopter, "rotor", 0, 1.15, 0), [
    plate(paint.blade, [8, 0.1, 0.28], [0, 0, 0]),
    plate(paint.blade, [0.28, 0.1, 8], [0, 0, 0]),
  ]);
}

/** Flies until the aircraft's model has loaded, and for good when it never does. */
export function buildPlaceholderAircraft(isPlane: boolean): Group {
  const aircraft = new Group();
  if (isPlane) buildPlane(aircraft);
  else buildHelicopter(aircraft);
  return aircraft;
}
