import { Group, type Mesh } from "three";
import { quarterTurn, upTo } from "../../../src/drawing/measures";
import type { Profile } from "../../../src/drawing/shapes/loft";
import { assemble, box, cylinder, dome, mirrored, ring, rod } from "../../../src/drawing/shapes/pieces";
import {
  type AirframeVersion,
  addRotor,
  bothSides,
  fin,
  hull,
  hullBand,
  type Planform,
  type RotorPlan,
  round,
  roundel,
  surfaces,
  wing,
  wingBands,
} from "./airframe";

const { olive, panel, glass, alloy, rubber, amber, ivory, beacon } = surfaces;

// biome-ignore format: z, half width, waist, top, bottom
const { fuselage, canopy, spine, engine }: Record<string, Profile> = {
  fuselage: [
    [-5.1, 0.07, 0.46, 0.56, 0.36], [-4.2, 0.15, 0.42, 0.6, 0.24], [-2.7, 0.27, 0.34, 0.64, 0.02], [-1.7, 0.62, 0.32, 0.76, -0.38],
    [-0.85, 0.93, 0.42, 0.86, -0.64], [0.35, 0.93, 0.42, 0.84, -0.68], [0.9, 0.76, 0, 0.44, -0.66], [1.7, 0.6, -0.16, 0.14, -0.56],
    [2.3, 0.38, -0.24, -0.02, -0.46], [2.62, 0.1, -0.27, -0.19, -0.35],
  ],
  canopy: [
    [0.3, 0.58, 0.3, 0.92, 0], [0.8, 0.6, 0.2, 0.93, -0.1], [1.25, 0.55, 0.05, 0.66, -0.2], [1.75, 0.46, -0.05, 0.5, -0.25],
    [2.22, 0.24, -0.1, 0.04, -0.25],
  ],
  spine: [[-2.6, 0.06, 0.56, 0.66, 0.5], [-1.4, 0.24, 0.8, 1.02, 0.6], [-0.3, 0.34, 0.84, 1.12, 0.6], [0.3, 0.36, 0.82, 1.03, 0.6], [0.6, 0.2, 0.84, 0.94, 0.7]],
  engine: [[-1.7, 0.14, 0.84, 0.98, 0.7], [-1.2, 0.22, 0.88, 1.1, 0.62], [-0.3, 0.23, 0.9, 1.13, 0.62], [0.15, 0.19, 0.92, 1.11, 0.72]],
};
const engineX = 0.42; // m

// biome-ignore format: x, leading edge, trailing edge, height, thickness
const { stubWings, tailplane, tailFin, endPlate }: Record<string, Planform> = {
  stubWings: bothSides([[0, 0.42, -0.72, 0.16, 0.2], [2.05, 0.16, -0.56, 0.02, 0.11]]),
  tailplane: bothSides([[0, -3.6, -4.25, 0.44, 0.09], [1.1, -3.8, -4.22, 0.44, 0.05]]),
  tailFin: [[-0.55, -4.95, -5.2, 0, 0.05], [0, -4.3, -5.15, 0, 0.15], [1.25, -5.05, -5.5, 0, 0.08]],
  endPlate: [[-0.18, -3.9, -4.25, 0, 0.03], [0, -3.75, -4.28, 0, 0.05], [0.34, -4.05, -4.36, 0, 0.03]],
};

const shape: readonly Mesh[] = [
  hull(olive, fuselage),
  hull(glass, canopy),
  hull(olive, spine),
  hull(panel, engine, engineX),
  wing(olive, stubWings),
  wing(olive, tailplane),
  ...fin(tailFin, [0, 0.46, 0], 0.85),
  rod(alloy, 0.14, [0, 1, -0.3], [0, 1.42, -0.3]),
  dome(panel, [0.2, 0.2, 0.22], [0, -0.64, 1.5]),
  rod(rubber, 0.05, [1, -1.05, -1.2], [1, -1.05, 1.3]),
  rod(rubber, 0.05, [1, -1.05, 1.29], [1, -0.88, 1.66]),
  ...[-0.75, 0.8].map((z) => rod(alloy, 0.04, [0.55, -0.5, z], [1, -1.05, z])),
];

const livery: readonly Mesh[] = [
  hullBand(rubber, fuselage, [2.36, 2.62]),
  hullBand(amber, fuselage, [2.2, 2.34]),
  hullBand(panel, fuselage, [-1.75, -1.25]),
  hullBand(amber, fuselage, [-3.15, -2.8]),
  ...[-3.31, -2.74].map((z) => hullBand(ivory, fuselage, [z, z + 0.1])),
  ...[0.3, 0.82, 1.24, 1.8].map((z) => hullBand(olive, canopy, [z, z + 0.06])),
  ...wingBands(amber, stubWings, [1.85, 2.05]),
  ...wingBands(panel, stubWings, [0.9, 1.85], [0.8, 1]),
  ...wingBands(panel, tailplane, [0.2, 1.05], [0.55, 1]),
  ...fin(endPlate, [1.1, 0.44, 0], 0.14),
  ...roundel(0.24, [1.42, 0.145, -0.1]),
];

const powerPlant: readonly Mesh[] = [
  hullBand(alloy, engine, [0.02, 0.15], engineX),
  hullBand(olive, engine, [-0.75, -0.15], engineX),
  cylinder(rubber, 0.15, 0.04, [engineX, 0.92, 0.15]),
  dome(alloy, [0.07, 0.07, 0.14], [engineX, 0.92, 0.17]),
  rod(alloy, 0.135, [engineX, 0.84, -1.6], [0.56, 0.88, -2]),
  rod(rubber, 0.11, [0.5, 0.863, -1.83], [0.564, 0.881, -2.01]),
  ...upTo(4).map((slot) => box(rubber, [0.2, 0.03, 0.045], [engineX, 1.11, -0.84 - 0.1 * slot])),
  rod(panel, 0.05, [0, 0.66, -2.5], [0, 0.61, -4.4]),
  rod(alloy, 0.07, [-0.2, 1.15, -5], [0.2, 1.15, -5]),
];

const cabin: readonly Mesh[] = [
  ...[-0.55, -0.02].map((z) => box(glass, [0.06, 0.26, 0.4], [0.895, 0.54, z], [0, 0, 0.16])),
  dome(glass, [0.11, 0.11, 0.06], [0, -0.64, 1.69]),
  ring(alloy, 0.105, 0.016, [0, -0.64, 1.705]),
  rod(alloy, 0.014, [0.3, -0.1, 2.1], [0.3, -0.1, 2.85]),
  box(ivory, [0.025, 0.26, 0.14], [0, 0.95, -2.1], [-0.4, 0, 0]),
  dome(beacon, [0.07, 0.08, 0.07], [0, 1.04, -1.35]),
  dome(beacon, [0.05, 0.05, 0.09], [2.07, 0.03, -0.1]),
  dome(beacon, [0.05, 0.06, 0.08], [0, 1.73, -5.25]),
];

const ringOf = (count: number, radius: number) =>
  upTo(count).map((step) => [Math.cos, Math.sin].map((wave) => radius * wave((2 * Math.PI * step) / count)));

const weapons: readonly Mesh[] = [
  dome(rubber, [0.17, 0.15, 0.22], [0, -0.54, 2.15]),
  ...[-0.52, -0.6].map((y) => rod(alloy, 0.026, [0.04, y, 2.2], [0.04, y, 3.15])),
  cylinder(rubber, 0.09, 0.07, [0, -0.56, 3.02]),
  ...[1.25, 1.82].map((x) => box(panel, [0.08, 0.24, 0.55], [x, -0.08, -0.12])),
  cylinder(panel, 0.23, 1.3, [1.25, -0.36, 0.15]),
  cylinder(alloy, 0.24, 0.12, [1.25, -0.36, 0.76]),
  ...[[0, 0], ...ringOf(6, 0.145)].map(([x, y]) => cylinder(rubber, 0.055, 0.02, [1.25 + x, y - 0.36, 0.82])),
  ...[1.71, 1.93].flatMap((x) => round(ivory, 0.07, 1.25, [x, -0.24, 0.05])),
];

const mainRotor: RotorPlan = {
  blades: 4,
  // biome-ignore format: a blade with a swept tip
  blade: [[0.5, 0.06, -0.06, 0, 0.05], [0.85, 0.11, -0.15, 0.01, 0.04], [3.6, 0.11, -0.13, 0.07, 0.03], [3.9, -0.06, -0.18, 0.08, 0.02]],
  tipFrom: 3.5,
  pitch: 0.06,
  turn: [0, 0, 0],
  hub: [rod(alloy, 0.24, [0, -0.06, 0], [0, 0.05, 0]), dome(alloy, [0.17, 0.13, 0.17], [0, 0.06, 0])],
  root: [box(alloy, [0.5, 0.08, 0.14], [0.42, 0, 0]), rod(alloy, 0.018, [0.3, 0, 0.1], [0.2, -0.28, 0.08])],
};

const tailRotor: RotorPlan = {
  blades: 2,
  // biome-ignore format: a plain blade
  blade: [[0.05, 0.05, -0.05, 0, 0.03], [0.72, 0.07, -0.08, 0, 0.02]],
  tipFrom: 0.52,
  pitch: 0.2,
  turn: [0, 0, -quarterTurn],
  hub: [rod(rubber, 0.07, [0, -0.2, 0], [0, 0.05, 0])],
};

/** A tandem-seat helicopter, its nose towards +z. */
export function buildGunship(version: AirframeVersion): Group {
  const fittings = version === 3 ? [livery, powerPlant, cabin, weapons] : [];
  const gunship = assemble(new Group(), mirrored([shape, fittings]));
  addRotor(gunship, "rotor", [0, 1.45, -0.3], mainRotor);
  addRotor(gunship, "tail-rotor", [0.24, 1.15, -5], tailRotor);
  return gunship;
}
