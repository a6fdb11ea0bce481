/*
 * Builds either of two classic cars from one table row that holds its paint, shape, details, wheel
 * style and turret place. The row's shape goes to assembleCar together with the details, and some
 * of those are functions that assembleCar calls with the shape to find their place on the body.
 * Only the paint is made during a build; chrome, trim, glass and lamps are shared with the other
 * classic cars. The turret is mounted last, on the assembled car.
 */
import { type Group, type Material, MeshPhysicalMaterial } from "three";
import { box, cylinder, rod } from "../../../drawing/shapes/pieces";
import { classicMaterials, mountClassicTurret } from "./classic-parts";
import { assembleCar, type CarShape, deckBand, type Fitting, onFlank, pillars, roundLamp, series } from "./coachwork";
import { buildRoadWheel } from "./road-wheel";

/**
 * Shared instances: changing one of these here would change it on the other classic cars too.
 */
const { trim, chrome, glass, headlamp, taillamp } = classicMaterials;
const coupePaint = { roughness: 0.26, metalness: 0.45, clearcoat: 1, clearcoatRoughness: 0.15 } as const;

// biome-ignore format: z, half width, shoulder, deck, floor
const chevelleShape: CarShape = {
  body: [
    [-2.5, 1.03, 0.9, 1.06, 0.36], [-1.75, 1.13, 1.08, 1.17, 0.35], [-0.8, 1.11, 1.06, 1.12, 0.35],
    [0.65, 1.1, 1.04, 1.13, 0.35], [1.7, 1.14, 1, 1.12, 0.35], [2.51, 1.04, 0.91, 1.02, 0.38],
  ],
  glasshouse: [
    [-1.62, 0.88, 1.12, 1.17, 1.07], [-0.75, 0.81, 1.52, 1.7, 1.07], [0.12, 0.8, 1.51, 1.69, 1.07], [0.93, 0.88, 1.08, 1.13, 1.07],
  ],
  arch: { axle: 1.66, height: 0.45, radius: 0.51 },
  halfTrack: 1.06,
};

// biome-ignore format: z, half width, shoulder, deck, floor
const corvetteShape: CarShape = {
  body: [
    [-2.37, 0.97, 0.8, 1.06, 0.31], [-1.6, 1.12, 0.94, 1.2, 0.3], [-0.68, 0.96, 0.77, 1.02, 0.3], [0.65, 0.91, 0.7, 1.04, 0.3],
    [1.56, 1.11, 0.83, 1.03, 0.3], [2.16, 1, 0.63, 0.86, 0.32], [2.4, 0.65, 0.53, 0.68, 0.33],
  ],
  glasshouse: [
    [-1.17, 0.73, 1.07, 1.16, 1], [-0.61, 0.72, 1.42, 1.54, 1], [0.08, 0.71, 1.42, 1.53, 1], [0.88, 0.78, 1.01, 1.05, 1],
  ],
  arch: { axle: 1.53, height: 0.45, radius: 0.51 },
  halfTrack: 1.06,
};

// biome-ignore format: one car a row
const coupes = {
  chevelle: { name: "chevelle-deep-red-paint", color: 0x7d1f29, shape: chevelleShape, fittings: chevelleFittings, wheels: "muscle", chromeArches: true, turret: { y: 1.75, z: -0.26 } },
  corvette: { name: "corvette-sunburst-yellow", color: 0xe9bb33, shape: corvetteShape, fittings: corvetteFittings, wheels: "sport", chromeArches: false, turret: { y: 1.1, z: 1.02 } },
} as const;

/**
 * A function declaration, because the table above names it while the module loads; a const arrow
 * down here would not be initialised yet. It takes the paint as a parameter so that roof and
 * pillars share the body's material.
 */
function chevelleFittings(paint: Material): Fitting[] {
  // Entries off the centre line are mirrored later, so the stripe at x = 0.44, 0.25 wide, covers
  // 0.315 to 0.565 on both sides. Plain boxes and rods have fixed coordinates and must be moved by
  // hand if the shape changes, while pillars, deckBand and onFlank follow it. The four grille bars
  // lie at y = 0.71, 0.77, 0.83 and 0.89, and reach z = 2.56, in front of the dark panel that ends
  // at 2.545.
  return [
    box(paint, [1.4, 0.055, 0.91], [0, 1.7, -0.31]),
    rod(chrome, 0.025, [0.88, 1.13, 0.93], [0.67, 1.69, 0.1]),
    rod(paint, 0.055, [0.67, 1.68, -0.7], [0.88, 1.09, -1.63]),
    ...pillars(paint, -1.62, -0.95),
    ...pillars(trim, -0.5, -0.45),
    box(chrome, [0.055, 0.065, 2.24], [1.1, 0.42, 0]),
    onFlank(box(chrome, [0.034, 0.036, 0.2], [0.01, 0.92, -0.29])),
    box(chrome, [0.23, 0.11, 0.14], [1.12, 1.18, 0.62]),
    rod(chrome, 0.018, [1.1, 1.15, 0.62], [1, 1.06, 0.66]),
    deckBand(trim, 0.44, 0.25, [0.93, 2.48]),
    deckBand(trim, 0.44, 0.25, [-2.47, -1.64]),
    ...[0.7, 0.92].flatMap((x) => roundLamp(chrome, headlamp, 0.115, [x, 0.82, 2.515])),
    box(trim, [1.16, 0.26, 0.05], [0, 0.8, 2.52]),
    ...series(4, 0.71, 0.89, (y) => box(chrome, [1.12, 0.016, 0.02], [0, y, 2.55])),
    box(chrome, [2.25, 0.13, 0.2], [0, 0.57, 2.52]),
    box(chrome, [1.7, 0.1, 0.08], [0, 0.43, 2.5]),
    box(trim, [0.09, 0.28, 0.1], [0.5, 0.55, 2.62]),
    box(chrome, [0.56, 0.23, 0.58], [0, 1.23, 1.25]),
    box(trim, [0.48, 0.14, 0.03], [0, 1.25, 1.535]),
    ...[0, 0.16].map((x) => cylinder(chrome, 0.06, 0.1, [x, 1.25, 1.56])),
    box(taillamp, [0.47, 0.16, 0.05], [0.72, 0.82, -2.51]),
    box(trim, [2, 0.22, 0.03], [0, 0.82, -2.5]),
    box(chrome, [2.22, 0.13, 0.2], [0, 0.57, -2.5]),
    rod(chrome, 0.072, [0.7, 0.36, -1.8], [0.8, 0.38, -2.58]),
  ];
}

function corvetteFittings(paint: Material): Fitting[] {
  // Order has no meaning for the overlaps; small offsets decide what shows. The glass roof panel
  // tops out at 1.5775, 1 cm above the painted roof at 1.5675, and its mirror image leaves a
  // painted strip 0.12 wide in the middle. With a height of 0.05, the hood band becomes a bulge
  // that narrows from 0.5 at its foot to 0.4 on top. The flank slots count x from the body side,
  // so 0.004 leaves them partly sunk in.
  return [
    box(paint, [1.26, 0.055, 0.74], [0, 1.54, -0.27]),
    box(glass, [0.5, 0.025, 0.57], [0.31, 1.565, -0.27]),
    rod(chrome, 0.025, [0.76, 1, 0.88], [0.6, 1.53, 0.08]),
    rod(paint, 0.055, [0.6, 1.51, -0.6], [0.74, 1.09, -1.18]),
    ...pillars(paint, -1.17, -0.62),
    ...pillars(trim, -0.62, -0.57),
    box(chrome, [0.055, 0.05, 1.9], [0.94, 0.51, -0.03]),
    rod(chrome, 0.075, [1.04, 0.38, -0.99], [1, 0.38, 0.88]),
    onFlank(box(chrome, [0.034, 0.036, 0.2], [0.01, 0.72, -0.29])),
    box(chrome, [0.2, 0.1, 0.12], [0.94, 1.1, 0.55]),
    rod(chrome, 0.018, [0.92, 1.08, 0.55], [0.82, 0.92, 0.6]),
    ...series(4, 0.56, 0.71, (y) => onFlank(box(trim, [0.02, 0.025, 0.11], [0.004, y, 0.94]))),
    box(paint, [0.43, 0.18, 0.32], [0.58, 0.99, 1.98], [-0.12, 0, 0]),
    ...[0.475, 0.685].flatMap((x) => roundLamp(chrome, headlamp, 0.085, [x, 1.01, 2.125])),
    deckBand(paint, 0, 0.5, [0.9, 1.95], 0.05),
    box(trim, [0.9, 0.17, 0.05], [0, 0.46, 2.39]),
    rod(chrome, 0.045, [0.37, 0.54, 2.44], [0.7, 0.55, 2.41]),
    rod(chrome, 0.045, [0.69, 0.55, 2.42], [1.02, 0.58, 2.17]),
    ...[0.52, 0.78].flatMap((x) => roundLamp(chrome, taillamp, 0.115, [x, 0.78, -2.38])),
    rod(chrome, 0.045, [0.34, 0.5, -2.41], [0.97, 0.54, -2.38]),
    box(trim, [0.46, 0.16, 0.03], [0, 0.62, -2.37]),
    box(trim, [1.8, 0.12, 0.1], [0, 0.35, -2.34]),
    box(paint, [1.44, 0.06, 0.24], [0, 1.07, -2.31], [0.25, 0, 0]),
    rod(chrome, 0.07, [0, 1.1, -1.9], [0, 1.19, -1.9]),
  ];
}

export function buildClassicCoupe(kind: keyof typeof coupes): Group {
  const { name, color, shape, fittings, wheels, chromeArches, turret } = coupes[kind];
  // One paint for the whole car; its name is what the finish goes by, so renaming it can change
  // the look.
  const paint = new MeshPhysicalMaterial({ name, color, ...coupePaint });
  const surfaces = { paint, glass, archTrim: chromeArches ? chrome : paint, dark: trim, caliper: paint };
  // The arch height doubles as wheel radius: assembleCar puts the wheel centres at that same
  // height, which sets the tires on y = 0.
  const wheel = buildRoadWheel(shape.arch.height, { tire: trim, metal: chrome, accent: trim }, wheels);
  const car = assembleCar(shape, surfaces, fittings(paint), wheel);
  // Added after assembleCar so that the turret follows the body and the four corners among the
  // car's children, as the tests expect.
  mountClassicTurret(car, kind, turret.y, turret.z);
  return car;
}
