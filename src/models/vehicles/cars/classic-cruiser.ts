/*
 * Builds the one long classic car, with its own pearl roof cap, tail fins and whitewall wheels.
 * Its four extra materials and its profiles are made once, when the module loads, while the meshes
 * are made during the build. The wheel is finished first, then assembleCar joins shape, surfaces
 * and details and copies the wheel to each corner. The shared turret goes on at the end, over the
 * hood.
 */
import { type Group, MeshPhysicalMaterial, MeshStandardMaterial, TorusGeometry } from "three";
import { quarterTurn } from "../../../drawing/measures";
import type { Profile } from "../../../drawing/shapes/loft";
import { assemble, box, cylinder, dome, mirrored, type Pieces, pin, rod, solid } from "../../../drawing/shapes/pieces";
import { classicMaterials, mountClassicTurret } from "./classic-parts";
import {
  assembleCar,
  type CarShape,
  deckBand,
  type Fitting,
  lofted,
  onDeck,
  onFlank,
  roundLamp,
  series,
} from "./coachwork";
import { buildRoadWheel } from "./road-wheel";

const { trim, chrome, glass, headlamp, taillamp } = classicMaterials;

// biome-ignore format: one material a row
const { jade, pearl, whitewall, armor } = {
  jade: new MeshPhysicalMaterial({ name: "caddy-jade-metallic", color: 0x367d78, metalness: 0.55, roughness: 0.24, clearcoat: 1, clearcoatRoughness: 0.12 }),
  pearl: new MeshPhysicalMaterial({ name: "caddy-pearl-roof", color: 0xe8ece4, metalness: 0.22, roughness: 0.3, clearcoat: 0.8 }),
  whitewall: new MeshStandardMaterial({ name: "caddy-whitewalls", color: 0xe8e4d7, roughness: 0.82 }),
  armor: new MeshStandardMaterial({ name: "caddy-road-armor", color: 0x303c3c, metalness: 0.75, roughness: 0.48 }),
};

// biome-ignore format: z, half width, shoulder, deck, floor
const cruiserShape: CarShape = {
  body: [
    [-2.98, 1.06, 0.97, 1.09, 0.39], [-2.55, 1.2, 1.05, 1.16, 0.37], [-1.87, 1.21, 1.09, 1.18, 0.36], [-0.85, 1.18, 1.07, 1.16, 0.36],
    [0.83, 1.17, 1.04, 1.14, 0.36], [1.9, 1.2, 1.04, 1.13, 0.37], [2.97, 1.13, 0.98, 1.06, 0.4],
  ],
  glasshouse: [
    [-1.57, 0.95, 1.13, 1.18, 1.1], [-0.97, 0.88, 1.6, 1.79, 1.1], [-0.1, 0.88, 1.61, 1.8, 1.1], [0.66, 0.96, 1.1, 1.16, 1.1],
  ],
  arch: { axle: 1.91, height: 0.46, radius: 0.52 },
  halfTrack: 1.18,
};

// biome-ignore format: z, half width, shoulder, top, base
const roofCap: Profile = [
  [-1.05, 0.89, 1.73, 1.82, 1.71], [-0.86, 0.9, 1.76, 1.84, 1.72], [-0.11, 0.9, 1.76, 1.84, 1.72], [0.04, 0.87, 1.7, 1.8, 1.69],
];
// biome-ignore format: z, half width, shoulder, top, base
const tailFin: Profile = [
  [-3.01, 0.048, 1.62, 1.66, 0.94], [-2.69, 0.06, 1.59, 1.65, 0.99], [-1.72, 0.045, 1.22, 1.29, 1.03], [-0.94, 0.028, 1.1, 1.15, 1.01],
];

/**
 * The fin's rows are centred on x = 0, and lofted moves them out to 1.13; mirroring gives the
 * second fin. The chrome rods along its upper edge repeat the heights of its rows, such as 1.3
 * over 1.29 at z = -1.72, so change both together. Eight upright grille bars start at x = 0 in
 * steps of 0.14; the first stands alone and seven are mirrored, which makes 15. They sit 2 mm
 * ahead of the level bars, which keeps the front faces from coinciding. The onDeck piece counts y
 * from the hood.
 */
const cruiserFittings = (): Fitting[] => [
  lofted(pearl, roofCap),
  rod(chrome, 0.028, [0.96, 1.13, 0.66], [0.8, 1.73, -0.02]),
  rod(chrome, 0.022, [0.89, 1.15, -0.5], [0.88, 1.74, -0.5]),
  rod(pearl, 0.052, [0.82, 1.75, -0.98], [0.95, 1.13, -1.57]),
  rod(chrome, 0.02, [0.96, 1.15, 0.66], [0.91, 1.17, -1.55]),
  rod(chrome, 0.02, [-0.84, 1.72, 0.05], [0.84, 1.72, 0.05]),
  rod(chrome, 0.022, [-0.94, 1.15, 0.67], [0.94, 1.15, 0.67]),
  lofted(jade, tailFin, 1.13),
  box(jade, [0.14, 0.42, 0.5], [1.105, 0.87, -2.76]),
  rod(chrome, 0.018, [1.13, 1.67, -3.01], [1.13, 1.66, -2.69]),
  rod(chrome, 0.018, [1.13, 1.66, -2.69], [1.13, 1.3, -1.72]),
  box(taillamp, [0.075, 0.35, 0.06], [1.13, 1.4, -3.02]),
  box(chrome, [0.045, 0.07, 2.76], [1.18, 0.5, 0]),
  rod(chrome, 0.016, [1.21, 1.03, -2.55], [1.185, 1.02, 0]),
  rod(chrome, 0.016, [1.185, 1.02, 0], [1.205, 1.02, 2.1]),
  rod(chrome, 0.016, [1.205, 1.02, 2.1], [1.16, 0.98, 2.78]),
  box(armor, [0.045, 0.3, 1.48], [1.183, 0.77, -0.25]),
  onFlank(box(chrome, [0.034, 0.036, 0.22], [0.015, 0.96, -0.4])),
  box(chrome, [0.22, 0.12, 0.12], [1.18, 1.24, 0.45]),
  rod(chrome, 0.018, [1.16, 1.2, 0.45], [1.08, 1.08, 0.5]),
  box(trim, [2.17, 0.32, 0.05], [0, 0.8, 2.989]),
  ...series(5, 0.67, 0.93, (y) => box(chrome, [2.12, 0.016, 0.02], [0, y, 3.02])),
  ...series(8, 0, 0.98, (x) => box(chrome, [0.016, 0.29, 0.02], [x, 0.8, 3.022])),
  ...[0.76, 1.01].flatMap((x) => roundLamp(chrome, headlamp, 0.128, [x, 0.95, 3.01])),
  box(chrome, [2.42, 0.15, 0.2], [0, 0.55, 3]),
  box(chrome, [0.14, 0.19, 0.5], [1.17, 0.55, 2.82]),
  box(armor, [1.85, 0.12, 0.22], [0, 0.41, 2.98]),
  box(trim, [0.11, 0.3, 0.12], [0.73, 0.56, 3.1]),
  deckBand(chrome, 0, 0.05, [0.86, 2.79], 0.015),
  onDeck(box(chrome, [0.04, 0.1, 0.16], [0, 0.05, 2.8], [-0.4, 0, 0])),
  box(chrome, [2.4, 0.15, 0.2], [0, 0.55, -3]),
  box(chrome, [0.2, 0.3, 0.44], [1.1, 0.6, -2.88]),
  cylinder(taillamp, 0.07, 0.04, [1.1, 0.62, -3.1]),
  box(trim, [1.7, 0.18, 0.03], [0, 0.8, -2.98]),
  ...series(3, 0.75, 0.85, (y) => box(chrome, [1.66, 0.014, 0.02], [0, y, -2.997])),
  rod(chrome, 0.055, [0.9, 0.38, -2.49], [0.9, 0.39, -3.07]),
];

/**
 * Dresses one face of the wheel, with x running along the axle; mirroring adds the other face, so
 * the same wheel fits either side of the car. A torus lies around z by default, hence the quarter
 * turn about y. Its ring covers radii from 0.299 to 0.401, outside the chrome dome of 0.285 and
 * within the wheel's 0.46.
 */
const wheelDressing = (): Pieces => [
  solid(whitewall, new TorusGeometry(0.35, 0.051, 6, 32), [0.115, 0, 0], [0, quarterTurn, 0]),
  dome(chrome, [0.06, 0.285, 0.285], [0.15, 0, 0]),
  pin(jade, 0.08, 0.03, [0.2, 0, 0]),
];

export function buildClassicCruiser(): Group {
  const wheel = buildRoadWheel(cruiserShape.arch.height, { tire: trim, metal: chrome, accent: jade }, "cruiser");
  // Has to happen before assembleCar, which clones the wheel: parts added to it later would not
  // reach the four copies.
  assemble(wheel, mirrored(wheelDressing()));
  // Unlike the coupes, the calipers take the armor material and not the paint.
  const surfaces = { paint: jade, glass, archTrim: chrome, dark: trim, caliper: armor };
  const car = assembleCar(cruiserShape, surfaces, cruiserFittings(), wheel);
  // The kind chooses the guns: "caddy" gets a pair and a mast.
  mountClassicTurret(car, "caddy", 1.18, 1.19);
  return car;
}
