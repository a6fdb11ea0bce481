import { CylinderGeometry, type Group } from "three";
import { addNamedGroup } from "../../scene/kit/parts";
import { place, sides, upTo } from "../../scene/town/pieces";
import { tipForward, tipSideways } from "../../scene/town/shapes";
import { addPieces, bentTube, box, cylinder, dome, mirrored, type Pieces, pin, ring, rod, solid } from "../pieces";
import { classicMaterials } from "./classic-parts";
import { roundLamp } from "./coachwork";
import { barrel, gunmetal, lacquer, panel, pressed } from "./heavy-parts";
import { buildTrackBelt } from "./track-belt";

const { chrome, trim, glass, headlamp, taillamp } = classicMaterials;
const paint = lacquer("tank-olive-paint", 0x55682e, 0.6);
const beltCentre = { x: 1.5, y: 0.49 } as const; // m
const gunHeight = 1.65; // m
const glacis = [0.303, 0, 0] as const; // rad

function roadWheel(radius: number, z: number): Pieces {
  const { y } = beltCentre;
  return [
    pin(trim, radius, 0.56, [1.55, y, z]),
    ring(chrome, 0.72 * radius, 0.028, [1.83, y, z]).rotateY(Math.PI / 2),
    pin(chrome, 0.24 * radius, 0.1, [1.83, y, z]),
    upTo(3).map((spoke) => box(chrome, [0.04, 1.44 * radius, 0.055], [1.83, y, z], [(spoke * Math.PI) / 3, 0, 0])),
  ];
}

// biome-ignore format: one part a row
const hullParts = (): Pieces => [
  pressed(paint, [[1.15, 0.3, 1.6], [1.15, 0.3, -1.8], [1.4, 0.6, 2.13], [1.4, 0.97, 2.17], [1.4, 0.95, -2.15], [1.4, 1.2, 1.35], [1.3, 1.3, 1.15], [1.4, 1.2, -2.15], [1.3, 1.3, -2.05]]),
  box(trim, [1.3, 0.3, 0.08], [0, 0.79, 2.14]),
  [0.7, 0.79, 0.88].map((y) => box(chrome, [1.3, 0.028, 0.05], [0, y, 2.18])),
  panel(chrome, [2.3, 0.15, 0.2], [0, 0.54, 2.14]),
  box(trim, [0.8, 0.05, 0.6], [0, 1.135, 1.68], glacis),
  upTo(4).map((slat) => box(chrome, [0.72, 0.03, 0.04], [0, 1.23 - 0.044 * slat, 1.48 + 0.14 * slat], glacis)),
  box(trim, [0.92, 0.04, 0.74], [0, 1.3, -1.58]),
  upTo(6).map((slat) => box(chrome, [0.04, 0.06, 0.66], [-0.37 + 0.15 * slat, 1.32, -1.58])),
];

// biome-ignore format: one part a row
const hullPairs = (): Pieces => [
  box(trim, [0.5, 0.76, 3.6], [1.48, beltCentre.y, 0]),
  [-0.84, 0, 0.84].map((z) => roadWheel(0.38, z)),
  [-1.68, 1.68].map((z) => roadWheel(0.36, z)),
  upTo(4).map((skirt) => panel(paint, [0.62, 0.2, 0.9], [1.54, 1.12, -1.4 + 0.93 * skirt], [0, 0, -0.2])),
  rod(chrome, 0.022, [1.86, 1.06, -1.8], [1.86, 1.06, 1.8]),
  upTo(8).map((bolt) => barrel(chrome, 0.035, 0.04, [1.66, 1.2, -1.63 + 0.465 * bolt], [0, 0, -0.2])),
  panel(gunmetal, [0.62, 0.3, 0.44], [1, 1.08, 1.96]),
  [0.86, 1.14].map((x) => roundLamp(chrome, headlamp, 0.125, [x, 1.08, 2.19])),
  box(taillamp, [0.2, 0.12, 0.06], [1.2, 1.08, -2.15]),
  box(trim, [0.1, 0.28, 0.12], [0.74, 0.6, 2.22]),
  panel(gunmetal, [0.53, 0.22, 0.78], [0.8, 1.34, -1.58]),
  pin(paint, 0.22, 0.8, [0.62, 1.02, -2.22]),
  [0.38, 0.86].map((x) => barrel(chrome, 0.235, 0.05, [x, 1.02, -2.22], tipSideways)),
];

// biome-ignore format: one part a row
const turretParts = (): Pieces => [
  barrel(gunmetal, 0.88, 0.2, [0, 1.35, 0]),
  pressed(paint, [[0.42, 1.42, 0.95], [0.85, 1.42, 0.4], [0.8, 1.48, -1.1], [0.48, 1.62, 1.08], [1.04, 1.62, 0.42], [0.97, 1.62, -1.33], [0.4, 1.96, 0.72], [0.8, 1.96, 0.3], [0.78, 1.96, -1.25]]),
  panel(gunmetal, [0.62, 0.46, 0.5], [0, 1.66, 0.98]),
  barrel(glass, 0.33, 0.14, [0.36, 2.05, -0.45]),
  [2, 2.13].map((y) => barrel(chrome, 0.36, 0.035, [0.36, y, -0.45])),
  dome(paint, [0.33, 0.1, 0.33], [0.36, 2.14, -0.45]),
  panel(gunmetal, [0.26, 0.18, 0.39], [-0.5, 2.05, 0.1]),
  box(glass, [0.2, 0.1, 0.04], [-0.5, 2.07, 0.29]),
  box(gunmetal, [0.34, 0.06, 0.5], [-0.5, 2, -0.55]),
  panel(gunmetal, [1.5, 0.3, 0.3], [0, 1.76, -1.42]),
  rod(gunmetal, 0.016, [-0.6, 1.9, -0.95], [-0.6, 3.15, -0.95]),
];

// biome-ignore format: one part a row
const turretPairs = (): Pieces => [
  box(gunmetal, [0.17, 0.06, 1.76], [0.14, 1.99, -0.26]),
  upTo(3).map((tube) => barrel(chrome, 0.085, 0.36, [0.98, 1.8, -0.2 + 0.21 * tube], [0, 0, -0.62])),
  upTo(3).map((tube) => barrel(gunmetal, 0.062, 0.38, [0.98, 1.8, -0.2 + 0.21 * tube], [0, 0, -0.62])),
  upTo(5).map((vent) => box(gunmetal, [0.05, 0.22, 0.06], [0.9, 1.8, -1.1 + 0.13 * vent], [0, 0, 0.5])),
  bentTube(chrome, 0.02, [[0.36, 1.64, 1.08], [0.52, 1.64, 1.05], [1, 1.64, 0.48], [1.04, 1.64, 0.2], [0.99, 1.64, -1.25]]),
];

// biome-ignore format: one part a row
const gunParts = (): Pieces => [
  solid(gunmetal, new CylinderGeometry(0.14, 0.18, 3.1, 16), [0, gunHeight, 2], tipForward),
  cylinder(chrome, 0.2, 0.5, [0, gunHeight, 2.3]),
  [1.28, 3.36].map((z) => cylinder(chrome, 0.19, 0.07, [0, gunHeight, z])),
  panel(chrome, [0.45, 0.36, 0.4], [0, gunHeight, 3.6]),
  [3.53, 3.67].map((z) => box(gunmetal, [0.47, 0.2, 0.08], [0, gunHeight, z])),
  cylinder(gunmetal, 0.125, 0.012, [0, gunHeight, 3.803]),
];

export function buildTank(root: Group): void {
  addPieces(root, hullParts(), mirrored(hullPairs()));
  const turret = addNamedGroup(root, "heavy-turret", 0, 0, 0);
  addPieces(turret, turretParts(), mirrored(turretPairs()));
  addPieces(addNamedGroup(turret, "heavy-barrel", 0, 0, 0), gunParts());
  for (const side of sides) place(root, buildTrackBelt(side), [side * beltCentre.x, beltCentre.y, 0]);
}
