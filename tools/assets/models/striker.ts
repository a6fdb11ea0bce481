import { Group, type Mesh } from "three";
import { tipForward, upTo } from "../../../src/drawing/measures";
import type { Profile } from "../../../src/drawing/shapes/loft";
import { assemble, box, cylinder, dome, mirrored, rod } from "../../../src/drawing/shapes/pieces";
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
const { fuselage, canopy, spine, nacelle }: Record<string, Profile> = {
  fuselage: [
    [-3.35, 0.05, 0.24, 0.3, 0.18], [-2.6, 0.2, 0.18, 0.36, -0.02], [-1.4, 0.44, 0.1, 0.42, -0.3], [-0.45, 0.57, 0.08, 0.46, -0.46],
    [0.65, 0.57, 0.08, 0.46, -0.48], [1.8, 0.46, 0, 0.34, -0.42], [2.6, 0.28, -0.06, 0.16, -0.28], [3.02, 0.06, -0.08, -0.03, -0.13],
  ],
  canopy: [[0.1, 0.26, 0.4, 0.66, 0.2], [0.7, 0.35, 0.36, 0.8, 0.1], [1.45, 0.34, 0.3, 0.74, 0.1], [2.15, 0.14, 0.22, 0.3, 0.1]],
  spine: [[-2.3, 0.04, 0.32, 0.39, 0.25], [-0.8, 0.2, 0.4, 0.58, 0.25], [0.14, 0.27, 0.4, 0.68, 0.2]],
  nacelle: [[-1.25, 0.04, -0.04, 0, -0.08], [-0.4, 0.24, -0.06, 0.16, -0.32], [0.6, 0.32, -0.04, 0.28, -0.38], [1.3, 0.31, -0.02, 0.28, -0.32], [1.52, 0.23, -0.02, 0.21, -0.25]],
};
const engineX = 1.5; // m

// biome-ignore format: x, leading edge, trailing edge, height, thickness
const { wings, tailplane, tailFin }: Record<string, Planform> = {
  wings: bothSides([[0, 0.98, -0.85, -0.1, 0.26], [1.5, 0.85, -0.82, -0.09, 0.22], [3.5, 0.36, -0.76, -0.07, 0.11], [3.85, 0.16, -0.62, -0.06, 0.07], [3.98, -0.1, -0.44, -0.06, 0.03]]),
  tailplane: bothSides([[0, -2.2, -3.15, 0.28, 0.11], [1.45, -2.5, -3.12, 0.36, 0.06]]),
  tailFin: [[-0.32, -2.7, -3.1, 0, 0.04], [0, -2.35, -3.22, 0, 0.09], [0.6, -2.6, -3.28, 0, 0.06], [0.85, -2.88, -3.22, 0, 0.03]],
};

const shape: readonly Mesh[] = [
  hull(olive, fuselage),
  hull(glass, canopy),
  hull(panel, spine),
  hull(panel, nacelle, engineX),
  wing(olive, wings),
  wing(olive, tailplane),
  ...fin(tailFin, [1.45, 0.36, 0], 0.48),
  cylinder(alloy, 0.17, 0.1, [engineX, -0.02, 1.54]),
];

const livery: readonly Mesh[] = [
  hullBand(rubber, fuselage, [2.62, 3.02]),
  hullBand(amber, fuselage, [2.44, 2.6]),
  hullBand(amber, fuselage, [-1.95, -1.6]),
  ...[-2.11, -1.54].map((z) => hullBand(ivory, fuselage, [z, z + 0.1])),
  ...[0.12, 0.78, 1.5].map((z) => hullBand(olive, canopy, [z, z + 0.06])),
  ...wingBands(amber, wings, [3.55, 3.98]),
  ...wingBands(ivory, wings, [3.38, 3.48]),
  ...wingBands(rubber, wings, [1.85, 3.36], [0, 0.04]),
  ...wingBands(panel, wings, [0.6, 1.25], [0.8, 1]),
  ...wingBands(panel, wings, [1.8, 2.45], [0.8, 1]),
  ...wingBands(panel, wings, [2.5, 3.34], [0.8, 1]),
  ...wingBands(panel, wings, [0.6, 0.85], [0.14, 0.55]),
  ...wingBands(panel, tailplane, [0.2, 1.36], [0.55, 1]),
  ...roundel(0.34, [2.7, 0.012, 0]),
];

const powerPlant: readonly Mesh[] = [
  hullBand(amber, nacelle, [1.3, 1.52], engineX),
  hullBand(alloy, nacelle, [0.75, 1.26], engineX),
  box(olive, [0.22, 0.12, 0.6], [engineX, 0.28, 0.4]),
  box(rubber, [0.17, 0.07, 0.04], [engineX, 0.295, 0.7]),
  ...[-1, 1].flatMap((side) =>
    upTo(3).map((stub) =>
      rod(
        rubber,
        0.035,
        [engineX + 0.26 * side, 0.1, 1.15 - 0.14 * stub],
        [engineX + 0.39 * side, 0.12, 1.03 - 0.14 * stub],
      ),
    ),
  ),
];

const aerials: readonly Mesh[] = [
  box(ivory, [0.025, 0.3, 0.14], [0, 0.72, -0.5], [-0.4, 0, 0]),
  dome(beacon, [0.07, 0.08, 0.07], [0, 0.55, -1.1]),
  dome(beacon, [0.05, 0.04, 0.1], [3.98, -0.05, -0.25]),
  rod(alloy, 0.014, [3.25, -0.07, 0.3], [3.25, -0.07, 0.95]),
];

const weapons: readonly Mesh[] = [
  rod(alloy, 0.03, [0.14, -0.16, 2.5], [0.14, -0.16, 3.35]),
  rod(rubber, 0.045, [0.2, 0.17, 2.1], [0.17, 0.1, 2.85]),
  ...round(panel, 0.19, 1.1, [0, -0.62, 0.2]),
  ...[2.25, 2.6, 2.95].flatMap((x, station) => [
    box(panel, [0.05, 0.16, 0.5], [x, -0.18, 0.1]),
    ...round(ivory, 0.085, 1.2, [x, -0.3, 0.42 - 0.09 * station]),
  ]),
];

const propeller: RotorPlan = {
  blades: 3,
  // biome-ignore format: a paddle blade
  blade: [[0.08, 0.04, -0.04, 0, 0.05], [0.5, 0.09, -0.09, 0, 0.03], [0.75, 0.075, -0.07, 0, 0.02], [0.88, 0.03, -0.03, 0, 0.015]],
  tipFrom: 0.72,
  pitch: 0.45,
  turn: tipForward,
  hub: [dome(amber, [0.15, 0.3, 0.15], [0, 0, 0])],
};

/** A twin-engined attack plane with two fins, its nose towards +z. */
export function buildStriker(version: AirframeVersion): Group {
  const fittings = version === 3 ? [livery, powerPlant, aerials, weapons] : [];
  const striker = assemble(new Group(), mirrored([shape, fittings]));
  addRotor(striker, "prop-left", [engineX, -0.02, 1.64], propeller);
  addRotor(striker, "prop-right", [-engineX, -0.02, 1.64], propeller);
  return striker;
}
