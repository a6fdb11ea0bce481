import { type Group, MeshPhysicalMaterial, MeshStandardMaterial } from "three";
import { vehicleTable } from "../../../src/core/tables";
import { box, cylinder, pin, rod } from "../../../src/drawing/shapes/pieces";
import {
  assembleCar,
  type CarShape,
  deckBand,
  type Fitting,
  lofted,
  onDeck,
  roundLamp,
  series,
} from "../../../src/models/vehicles/cars/coachwork";
import { buildRoadWheel } from "../../../src/models/vehicles/cars/road-wheel";

// The game finishes a material by its name, and leaves the glowing ones alone.
// biome-ignore format: one material a row
const { paint, panel, glass, armor, dark, steel, headlamp, redLamp, blueLamp } = {
  paint: new MeshPhysicalMaterial({ name: "interceptor-paint", color: 0x27496b, metalness: 0.45, roughness: 0.34, clearcoat: 0.8, clearcoatRoughness: 0.18 }),
  panel: new MeshStandardMaterial({ name: "interceptor-white-panels", color: 0xdfe3df, metalness: 0.15, roughness: 0.45 }),
  glass: new MeshPhysicalMaterial({ name: "glass", color: 0x26332f, metalness: 0.06, roughness: 0.12, clearcoat: 1 }),
  armor: new MeshStandardMaterial({ name: "interceptor-armor", color: 0x3b444a, metalness: 0.6, roughness: 0.5 }),
  dark: new MeshStandardMaterial({ name: "tires-and-grilles", color: 0x111419, roughness: 0.92 }),
  steel: new MeshStandardMaterial({ name: "interceptor-steel", color: 0x9aa7ae, metalness: 0.85, roughness: 0.34 }),
  headlamp: new MeshStandardMaterial({ name: "headlamps", color: 0xfff1cd, emissive: 0xffe4a6 }),
  redLamp: new MeshStandardMaterial({ name: "red-lamps", color: 0xc42c28, emissive: 0xf01c14 }),
  blueLamp: new MeshStandardMaterial({ name: "blue-lamps", color: 0x2f7dff, emissive: 0x1c6cff }),
};

// biome-ignore format: z, half width, shoulder, deck, floor
const shape: CarShape = {
  body: [
    [-2.15, 1, 1.02, 1.17, 0.46], [-1.8, 1.09, 1.13, 1.24, 0.42], [-0.8, 1.08, 1.13, 1.23, 0.4],
    [0.7, 1.08, 1.11, 1.22, 0.4], [1.45, 1.1, 1.09, 1.19, 0.4], [1.95, 1.06, 1, 1.11, 0.42], [2.15, 0.98, 0.94, 1.03, 0.46],
  ],
  glasshouse: [
    [-1.62, 0.88, 1.2, 1.25, 1.14], [-1.2, 0.88, 1.6, 1.74, 1.14], [0.25, 0.87, 1.6, 1.74, 1.14], [0.92, 0.9, 1.17, 1.22, 1.14],
  ],
  arch: { axle: 1.36, height: 0.48, radius: 0.54 },
  halfTrack: 1.04,
};

const cabin: readonly Fitting[] = [
  // biome-ignore format: z, half width, shoulder, top, base
  lofted(panel, [[-1.3, 0.84, 1.66, 1.73, 1.63], [-1.15, 0.88, 1.67, 1.78, 1.62], [0.2, 0.87, 1.67, 1.78, 1.62], [0.36, 0.83, 1.66, 1.72, 1.63]]),
  rod(paint, 0.05, [0.87, 1.17, 0.92], [0.8, 1.67, 0.3]),
  rod(paint, 0.07, [0.85, 1.2, -1.6], [0.79, 1.66, -1.22]),
  box(paint, [0.06, 0.5, 0.13], [0.865, 1.42, -0.4]),
  ...series(3, 1.32, 1.54, (y) => box(armor, [0.04, 0.05, 0.8], [0.89, y, -0.85])),
  ...series(3, 0, 1, (up) => box(armor, [1.5, 0.03, 0.12], [0, 1.36 + 0.24 * up, -1.55 + 0.2 * up])),
  box(armor, [0.2, 0.17, 0.1], [1.14, 1.3, 0.62]),
  rod(dark, 0.025, [1.1, 1.26, 0.62], [0.98, 1.14, 0.68]),
  box(dark, [1.44, 0.05, 0.22], [0, 1.8, 0.12]),
  box(redLamp, [0.3, 0.1, 0.2], [0.54, 1.86, 0.12]),
  box(blueLamp, [0.3, 0.1, 0.2], [0.22, 1.86, 0.12]),
];

const plating: readonly Fitting[] = [
  ...[-0.39, 0.39].flatMap((z) => [
    box(panel, [0.06, 0.5, 0.74], [1.09, 0.82, z]),
    box(paint, [0.02, 0.1, 0.72], [1.116, 0.82, z]),
    ...[0.63, 1.01].flatMap((y) => [-0.3, 0.3].map((along) => pin(steel, 0.022, 0.02, [1.124, y, z + along]))),
  ]),
  box(armor, [0.2, 0.12, 1.6], [1.08, 0.44, 0]),
  deckBand(panel, 0, 0.9, [0.95, 2.12]),
  deckBand(armor, 0, 0.56, [1.15, 1.75], 0.05),
  ...series(4, 1.27, 1.63, (z) => onDeck(box(dark, [0.4, 0.015, 0.05], [0, 0.052, z]))),
];

const noseAndTail: readonly Fitting[] = [
  box(dark, [1.86, 0.27, 0.05], [0, 0.82, 2.15]),
  ...series(3, 0.74, 0.9, (y) => box(steel, [0.96, 0.016, 0.02], [0, y, 2.18])),
  ...[0.6, 0.82].flatMap((x) => roundLamp(steel, headlamp, 0.105, [x, 0.83, 2.17])),
  box(armor, [2.14, 0.22, 0.24], [0, 0.54, 2.16]),
  box(armor, [0.08, 0.72, 0.14], [0.42, 0.76, 2.3], [-0.08, 0, 0]),
  ...[0.66, 1.06].map((y) => rod(steel, 0.04, [-0.42, y, 2.3], [0.42, y, 2.3])),
  rod(steel, 0.035, [0.42, 0.68, 2.32], [1.04, 0.68, 2.22]),
  box(armor, [2.14, 0.2, 0.22], [0, 0.55, -2.17]),
  box(dark, [1.86, 0.22, 0.03], [0, 0.9, -2.15]),
  box(redLamp, [0.44, 0.14, 0.04], [0.67, 0.9, -2.165]),
  box(panel, [0.44, 0.14, 0.02], [0, 0.9, -2.165]),
  cylinder(steel, 0.06, 0.2, [0.7, 0.41, -2.18]),
  onDeck(box(armor, [1.7, 0.05, 0.22], [0, 0.06, -2.03], [0.3, 0, 0])),
  rod(dark, 0.008, [0.7, 1.22, -1.8], [0.72, 2, -1.95]),
];

const roofGun: readonly Fitting[] = [
  rod(armor, 0.34, [0, 1.77, -0.62], [0, 1.86, -0.62]),
  box(dark, [0.16, 0.2, 0.24], [0, 1.94, -0.62]),
  box(steel, [0.22, 0.2, 0.72], [0, 2.1, -0.6]),
  box(armor, [0.16, 0.2, 0.3], [0.2, 2.05, -0.68]),
  box(armor, [0.34, 0.36, 0.04], [0.27, 2.08, -0.32], [-0.2, 0.4, 0]),
  rod(dark, 0.065, [0, 2.11, -0.25], [0, 2.11, 0.2]),
  rod(steel, 0.036, [0, 2.11, 0.2], [0, 2.11, 0.66]),
  box(dark, [0.12, 0.09, 0.14], [0, 2.11, 0.68]),
];

export function buildInterceptor(): Group {
  const wheel = buildRoadWheel(shape.arch.height, { tire: dark, metal: steel, accent: dark }, "muscle");
  const surfaces = { paint, glass, archTrim: armor, dark, caliper: armor };
  const car = assembleCar(shape, surfaces, [...cabin, ...plating, ...noseAndTail, ...roofGun], wheel);
  car.name = vehicleTable.car.name;
  return car;
}
