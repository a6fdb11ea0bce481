/*
 * Builds a simple support aircraft, plane or helicopter, out of flat-coloured pieces in code, with
 * nothing to download. The caller gets one group whose nose points to +z, and each builder fills
 * that group in place. When a downloaded airframe arrives, `loadSupportAircraft` empties this same
 * group and adds the model to it, so references to the group stay good while its children do not.
 */
import { Group } from "three";
import { tipForward } from "../../drawing/measures";
import { addNamedGroup } from "../../drawing/shapes/parts";
import { addPieces, mirrored } from "../../drawing/shapes/pieces";
import { drum, faceted, plate } from "../vehicles/armor-parts";

// biome-ignore format: by where they are
const paint = {
  fuselage: 0x53605a, cockpit: 0x86bfc6, wing: 0x728179, tail: 0x64766a, boom: 0x52635a, fin: 0x718177, blade: 0x293733, skid: 0x303b38,
} as const;

/**
 * The hull runs from z 3 at the nose to z -3.05 at the fin, and the wing tips lie at x 3.5. The
 * listed points all have a positive x.
 */
function buildPlane(plane: Group): void {
  // biome-ignore format: one part a row
  addPieces(plane, [
    faceted(paint.fuselage, [[0.08, -0.1, 3], [0.4, -0.3, 2], [0.35, 0.25, 2], [0.6, -0.1, 0.8], [0.4, 0.4, 0.8], [0.4, -0.4, 0.8], [0.6, -0.1, -0.8], [0.25, 0.3, -3], [0.25, -0.1, -3]]),
    faceted(paint.cockpit, [[0.25, 0.2, 2.1], [0.36, 0.3, 1.3], [0.2, 0.68, 1.4], [0.2, 0.66, 0.9], [0.28, 0.35, 0.3]]),
    faceted(paint.wing, [[0.5, -0.1, 1.2], [0.5, 0, 0.5], [0.5, -0.19, 0.5], [0.5, -0.1, -0.6], [3.5, -0.1, 0.1], [3.5, -0.1, -0.6]]),
    faceted(paint.tail, [[0.2, 0.2, -1.9], [0.2, 0.27, -2.5], [0.2, 0.13, -2.5], [1.55, 0.2, -2.5], [1.55, 0.2, -2.95]]),
    faceted(paint.tail, [[0.08, 0.3, -1.8], [0.08, 0.3, -2.9], [0.03, 1.35, -2.65], [0.03, 1.35, -3.05]]),
  ]);
  // Off the centre line at x 0.68, so it goes through `mirrored`, unlike the hull pieces above.
  addPieces(plane, mirrored([drum(paint.skid, 0.27, 1.3, [0.68, 0.24, -1], tipForward)]));
}

/**
 * The cabin ends at z -2 and the boom starts at z -1.9, so the two overlap and leave no gap.
 */
function buildHelicopter(helicopter: Group): void {
  // biome-ignore format: one part a row
  addPieces(helicopter, [
    faceted(paint.fuselage, [[0.3, -0.45, 2], [0.35, -0.1, 2], [0.55, -0.75, 1.1], [0.75, -0.1, 1.1], [0.5, 0.75, 0.6], [0.75, 0.2, -1], [0.55, -0.75, -0.9], [0.5, 0.75, -1], [0.22, 0.35, -2], [0.22, -0.15, -2]]),
    faceted(paint.cockpit, [[0.34, -0.08, 2], [0.72, -0.05, 1.15], [0.3, 0.4, 1.65], [0.48, 0.74, 0.62], [0.4, 0.72, 1]]),
    faceted(paint.boom, [[0.22, 0.35, -1.9], [0.22, -0.15, -1.9], [0.1, 0.3, -5.3], [0.1, 0.05, -5.3]]),
    faceted(paint.fin, [[0.1, 0.1, -4.5], [0.1, -0.1, -5.3], [0.04, 1.7, -5.15], [0.04, 1.7, -5.55]]),
    plate(paint.fin, [1.5, 0.07, 0.45], [0, 0.2, -4.2]),
    drum(paint.blade, 0.12, 0.5, [0, 0.95, 0]),
  ]);
  // Each strut is 0.8 long and leans by 0.76 rad about z. From its centre at (0.84, -0.73) the
  // lower end comes to about (1.12, -1.02), which meets the runner at (1.1, -1); changing the
  // angle or the length parts them.
  addPieces(
    helicopter,
    mirrored([
      drum(paint.skid, 0.24, 1.4, [0.55, 0.62, -0.6], tipForward),
      plate(paint.skid, [0.1, 0.1, 4.3], [1.1, -1, 0]),
      ...[-0.8, 0.8].map((z) => plate(paint.skid, [0.1, 0.8, 0.1], [0.84, -0.73, z], [0, 0, 0.76])),
    ]),
  );
  // The blades get a group of their own so that they can turn without the hull. Both are centred
  // on its origin, so a turn about y spins them in place, reaching 4 to each side.
  addPieces(addNamedGroup(helicopter, "rotor", 0, 1.15, 0), [
    plate(paint.blade, [8, 0.1, 0.28], [0, 0, 0]),
    plate(paint.blade, [0.28, 0.1, 8], [0, 0, 0]),
  ]);
}

/** Flies until the aircraft's model has loaded, and for good when it never does. */
export function buildPlaceholderAircraft(isPlane: boolean): Group {
  // No `aircraftGraphicsVersion` is set on it: a missing value lets `loadSupportAircraft` go
  // ahead, while `hasStayedPlain` answers true only for 0, which a failed load writes.
  const aircraft = new Group();
  if (isPlane) buildPlane(aircraft);
  else buildHelicopter(aircraft);
  return aircraft;
}
