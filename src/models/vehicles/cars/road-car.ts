/*
 * Builds the road cars as three.js groups out of tables of numbers. A kind picks its row in
 * roadCars, which holds a shape, a wheel style and a function that lists the fittings for a given
 * set of materials. buildRoadCar runs that function, makes a wheel to the size of the arch, hands
 * both to assembleCar and then hangs the gun turret on the result. The fitting lists share smaller
 * lists for grille, doors and tail, and give x as zero or more, so a detail beside the centre line
 * is written down once. Lengths are in metres, with z pointing to the nose.
 */
import { CylinderGeometry, ExtrudeGeometry, type Group, type Material } from "three";
import { isPonyCar } from "../../../core/tables";
import { type Triple, tipForward } from "../../../drawing/measures";
import { mirroredRing } from "../../../drawing/shapes/loft";
import { addNamedGroup } from "../../../drawing/shapes/parts";
import { assemble, box, cylinder, mirrored, outlineShape, pin, ring, rod, solid } from "../../../drawing/shapes/pieces";
import { addGunMast } from "../gun-mast";
import { vehicleCache } from "../vehicle-cache";
import { assembleCar, type CarShape, deckBand, type Fitting, onDeck, onFlank, pillars, series } from "./coachwork";
import { type RoadCarKind, type RoadCarMaterials, roadCarMaterials } from "./road-car-materials";
import { buildRoadWheel, type WheelStyle } from "./road-wheel";

// biome-ignore format: z, half width, shoulder, deck, floor
const ponyShape: CarShape = {
  body: [
    [-2.46, 0.97, 0.9, 1.08, 0.39], [-2.04, 1.12, 1.03, 1.17, 0.36], [-1.48, 1.17, 1.12, 1.22, 0.36],
    [-0.4, 1.08, 1.07, 1.15, 0.36], [0.73, 1.1, 1.04, 1.17, 0.36], [1.5, 1.15, 1.02, 1.12, 0.36],
    [2.25, 1.06, 0.87, 1, 0.39], [2.48, 0.95, 0.81, 0.89, 0.42],
  ],
  glasshouse: [
    [-1.68, 0.81, 1.1, 1.18, 1.08], [-0.75, 0.87, 1.49, 1.7, 1.06], [0.05, 0.84, 1.5, 1.69, 1.06], [0.95, 0.86, 1.07, 1.14, 1.06],
  ],
  arch: { axle: 1.55, height: 0.465, radius: 0.52 },
  halfTrack: 1.1,
};

// biome-ignore format: z, half width, shoulder, deck, floor
const bullittShape: CarShape = {
  ...ponyShape,
  body: [
    [-2.46, 1.01, 0.91, 1.09, 0.39], [-2.04, 1.13, 1.06, 1.19, 0.36], [-1.48, 1.17, 1.12, 1.24, 0.36],
    [-0.4, 1.08, 1.09, 1.19, 0.36], [0.73, 1.1, 1.08, 1.23, 0.36], [1.5, 1.15, 1.09, 1.2, 0.36],
    [2.25, 1.08, 0.96, 1.09, 0.39], [2.48, 1.02, 0.91, 1, 0.42],
  ],
};

// biome-ignore format: z, half width, shoulder, deck, floor
const r8Shape: CarShape = {
  body: [
    [-2.28, 1.05, 0.83, 0.96, 0.32], [-1.7, 1.23, 0.98, 1.12, 0.32], [-0.92, 1.21, 1.03, 1.14, 0.32],
    [0.48, 1.12, 0.97, 1.04, 0.32], [1.48, 1.19, 0.86, 1, 0.32], [2.15, 1.06, 0.73, 0.82, 0.34], [2.32, 0.93, 0.65, 0.73, 0.36],
  ],
  glasshouse: [
    [-1.05, 0.88, 1.09, 1.17, 1.01], [-0.48, 0.86, 1.43, 1.6, 1.01], [0.42, 0.84, 1.43, 1.61, 1.01], [1.2, 0.87, 1.01, 1.07, 1.01],
  ],
  arch: { axle: 1.48, height: 0.465, radius: 0.52 },
  halfTrack: 1.16,
};

/**
 * What sets one kind apart from the others. The turret is not in here, because buildRoadCar picks
 * it by a separate test.
 */
interface RoadCar {
  shape: CarShape;
  wheels: WheelStyle;
  /**
   * A function and not a list, since the materials are made per kind and don't exist yet when the
   * table is set up.
   */
  fittings: (materials: RoadCarMaterials) => Fitting[];
}

/**
 * The Record type makes the compiler ask for a row when a kind is added. The fitting functions can
 * be named here ahead of their bodies because function declarations are hoisted.
 */
const roadCars: Record<RoadCarKind, RoadCar> = {
  mustang: { shape: ponyShape, wheels: "muscle", fittings: mustangFittings },
  darkhorse: { shape: ponyShape, wheels: "sport", fittings: darkhorseFittings },
  bullitt: { shape: bullittShape, wheels: "muscle", fittings: bullittFittings },
  r8: { shape: r8Shape, wheels: "sport", fittings: r8Fittings },
};

// Ahead of the windscreen, or the guns would turn inside the cabin.
const ponyTurret = { at: [0, 1.21, 1.16], breech: 0.1, muzzle: 0.085 } as const; // m
/**
 * This glasshouse reaches forward to z 1.2 and not 0.95, so the mount sits 0.16 further ahead. The
 * barrels are slimmer too.
 */
const r8Turret = { at: [0, 1.14, 1.32], breech: 0.07, muzzle: 0.055 } as const;

/** A six-sided opening with its bars. */
function grille({ dark, alloy }: RoadCarMaterials, [, y, z]: Triple): Fitting[] {
  // Three corners of the right half, which the mirroring makes into six. The opening is widest, at
  // 1.4, a little above its middle.
  const outline = outlineShape(
    mirroredRing([
      [0.56, -0.17],
      [0.7, 0.04],
      [0.6, 0.17],
    ]),
  );
  // The bevel adds its thickness at both ends, so the solid runs from -0.015 to 0.07 along its own
  // z. Placed at z - 0.02, its front comes to z + 0.05, and the depths of the bars below count on
  // that.
  const opening = new ExtrudeGeometry(outline, {
    depth: 0.055,
    bevelSize: 0.015,
    bevelThickness: 0.015,
    bevelSegments: 1,
  });
  // The alloy bars are centred on the front face and stand half out of it, up to z + 0.06. The
  // dark uprights reach z + 0.068 and so pass in front of them. Their x starts on the centre line
  // and covers one half only.
  return [
    solid(dark, opening, [0, y, z - 0.02]),
    ...series(5, -0.12, 0.12, (up) => box(alloy, [1.14, 0.012, 0.02], [0, y + up, z + 0.05])),
    ...series(7, 0, 0.54, (x) => box(dark, [0.016, 0.3, 0.02], [x, y, z + 0.058])),
  ];
}

/**
 * The z is the middle of the dark block, whose front is at z + 0.04, where the bars sit half sunk.
 * The bars keep between y 0.49 and 0.61, inside a block that spans 0.435 to 0.665.
 */
function frontIntake({ dark, alloy }: RoadCarMaterials, z: number): Fitting[] {
  return [
    box(dark, [0.3, 0.23, 0.08], [0.8, 0.55, z]),
    ...series(3, 0.49, 0.61, (y) => box(alloy, [0.24, 0.012, 0.02], [0.8, y, z + 0.04])),
  ];
}

/**
 * The tail is a negative z, so a part stands further out the more is taken from it. The dark
 * cylinder is as long as the alloy one but 0.005 further back, which makes it show as the bore of
 * the pipe, inside a bright rim 0.02 wide.
 */
function plateAndPipes({ dark, alloy }: RoadCarMaterials, tail: number): Fitting[] {
  return [
    box(dark, [0.56, 0.17, 0.03], [0, 0.63, tail]),
    cylinder(alloy, 0.014, 0.02, [0.21, 0.63, tail - 0.016]),
    cylinder(alloy, 0.09, 0.23, [0.83, 0.43, tail - 0.02]),
    cylinder(dark, 0.07, 0.23, [0.83, 0.43, tail - 0.025]),
  ];
}

/**
 * The handle is a height, and the round pin near the tail follows it 0.06 lower. Both go through
 * onFlank, so their x counts from the side of the body, while the mirror has a fixed place that
 * suits all the shapes here. The thin alloy box lies on the rear face of the housing, at 0.6 - 0.1
 * = 0.5.
 */
function doorFittings({ dark, alloy }: RoadCarMaterials, mirror: Material, handle: number): Fitting[] {
  return [
    box(mirror, [0.28, 0.13, 0.2], [1.13, 1.18, 0.6]),
    rod(dark, 0.025, [1.1, 1.15, 0.62], [0.98, 1.03, 0.68]),
    box(alloy, [0.2, 0.075, 0.018], [1.13, 1.18, 0.5]),
    onFlank(box(alloy, [0.035, 0.045, 0.21], [0.01, handle, -0.25])),
    onFlank(pin(alloy, 0.065, 0.02, [0, handle - 0.06, -2.08])),
  ];
}

/**
 * What the three pony cars have in common; each caller adds its own lamps. The roof panel, the
 * rods and the pillars repeat numbers from the glasshouse rows of ponyShape, such as the roof
 * height of 1.69 and the rear end at -1.68, so they must be changed together. The bullitt can use
 * them because its shape replaces the body rows alone.
 */
function ponyFittings(materials: RoadCarMaterials): Fitting[] {
  const { paint, carbon, dark, alloy, taillight } = materials;
  return [
    box(paint, [1.39, 0.06, 0.84], [0, 1.69, -0.38]),
    rod(paint, 0.035, [0.88, 1.1, 0.95], [0.68, 1.68, 0.05]),
    rod(paint, 0.05, [0.68, 1.68, -0.79], [0.86, 1.12, -1.66]),
    ...pillars(paint, -1.68, -1.08),
    ...pillars(dark, -0.59, -0.51),
    rod(dark, 0.011, [0.08, 1.2, 0.9], [0.57, 1.36, 0.63]),
    box(dark, [0.13, 0.15, 2.04], [1.08, 0.38, 0]),
    ...doorFittings(materials, paint, 0.94),
    deckBand(dark, 0.52, 0.31, [1.45, 2.1], 0.02),
    ...series(4, 1.55, 2, (z) => onDeck(box(alloy, [0.25, 0.012, 0.025], [0.52, 0.024, z]))),
    ...grille(materials, [0, 0.68, 2.46]),
    ...frontIntake(materials, 2.45),
    box(alloy, [2.02, 0.06, 0.28], [0, 0.39, 2.41]),
    box(dark, [1.76, 0.3, 0.03], [0, 0.87, -2.455]),
    ...[0.56, 0.68, 0.8].map((x) => box(taillight, [0.072, 0.24, 0.04], [x, 0.87, -2.474])),
    box(carbon, [2.05, 0.18, 0.24], [0, 0.4, -2.37]),
    ...plateAndPipes(materials, -2.46),
  ];
}

/**
 * The lenses end at z 2.51, 0.02 ahead of their dark housing. The turn about z leans their tops
 * outwards.
 */
function slantedLamps({ dark, headlight }: RoadCarMaterials): Fitting[] {
  return [
    box(dark, [0.41, 0.14, 0.14], [0.745, 0.8, 2.42]),
    ...[0.66, 0.77, 0.88].map((x) => box(headlight, [0.055, 0.12, 0.1], [x, 0.82, 2.46], [0, 0, -0.25])),
  ];
}

function mustangFittings(materials: RoadCarMaterials): Fitting[] {
  // The turn about x lifts the rear edge by about 0.04, as 0.18 times the sine of 0.22.
  const ducktail = box(materials.paint, [1.7, 0.08, 0.36], [0, 1.15, -2.31], [0.22, 0, 0]);
  return [...ponyFittings(materials), ...slantedLamps(materials), ducktail];
}

/**
 * The hood stripe is 0.6 wide and so ends at x 0.3, clear of the vents from ponyFittings, which
 * begin at 0.52 - 0.155 = 0.365. The uprights span y 1.12 to 1.4: their feet are sunk in the boot
 * lid and their tops end inside the wing.
 */
function darkhorseFittings(materials: RoadCarMaterials): Fitting[] {
  const { carbon } = materials;
  return [
    ...ponyFittings(materials),
    ...slantedLamps(materials),
    deckBand(materials.dark, 0, 0.6, [0.96, 2.46]),
    box(carbon, [2.05, 0.085, 0.36], [0, 1.4, -2.13], [0.12, 0, 0]),
    box(carbon, [0.06, 0.28, 0.2], [0.62, 1.26, -2.1]),
    box(carbon, [2.1, 0.04, 0.4], [0, 0.345, 2.42]),
    box(carbon, [0.2, 0.025, 0.3], [1.06, 0.58, 2.3], [0.3, -0.35, 0]),
  ];
}

/**
 * Takes round lamps in place of the slanted ones, so the two sets must not be combined. The last
 * dark box covers the middle of the square lamp and leaves a lit frame, 0.055 wide at the sides
 * and about 0.043 above and below.
 */
function bullittFittings(materials: RoadCarMaterials): Fitting[] {
  const { dark, alloy, headlight } = materials;
  return [
    ...ponyFittings(materials),
    cylinder(headlight, 0.12, 0.06, [0.47, 0.76, 2.51]),
    ring(alloy, 0.125, 0.018, [0.47, 0.76, 2.535]),
    box(dark, [0.43, 0.22, 0.14], [0.8, 0.87, 2.42]),
    box(headlight, [0.39, 0.18, 0.045], [0.8, 0.87, 2.485]),
    box(dark, [0.28, 0.095, 0.02], [0.8, 0.87, 2.505]),
  ];
}

/**
 * Has a list of its own, since its roof and pillar numbers follow the glasshouse of r8Shape. The
 * two flank boxes share one lean, so they stay parallel. The two headlight boxes both end at x
 * 0.945 and form a corner. Seven slats, 1.1 wide, lie on a raised band of 1.3, and the wing's end
 * plates sit at its tips.
 */
function r8Fittings(materials: RoadCarMaterials): Fitting[] {
  const { paint, carbon, dark, alloy, headlight, taillight } = materials;
  return [
    box(carbon, [1.39, 0.06, 0.9], [0, 1.6, -0.02]),
    rod(paint, 0.035, [0.88, 1.04, 1.2], [0.68, 1.59, 0.42]),
    rod(carbon, 0.05, [0.68, 1.59, -0.48], [0.86, 1.12, -1.05]),
    ...pillars(carbon, -1.05, -0.45),
    rod(dark, 0.011, [0.08, 1.12, 1.16], [0.57, 1.3, 0.9]),
    box(carbon, [0.13, 0.15, 1.9], [1.14, 0.36, 0]),
    ...doorFittings(materials, carbon, 0.86),
    onFlank(box(carbon, [0.045, 0.58, 0.36], [0.012, 0.74, -0.7], [-0.3, 0, 0])),
    onFlank(box(dark, [0.04, 0.44, 0.14], [0, 0.74, -0.47], [-0.3, 0, 0])),
    box(dark, [0.43, 0.12, 0.2], [0.74, 0.73, 2.235]),
    box(headlight, [0.41, 0.035, 0.06], [0.74, 0.77, 2.315]),
    box(headlight, [0.04, 0.12, 0.06], [0.925, 0.73, 2.315]),
    ...grille(materials, [0, 0.56, 2.3]),
    ...frontIntake(materials, 2.29),
    box(carbon, [2.1, 0.06, 0.34], [0, 0.35, 2.28]),
    deckBand(carbon, 0, 1.3, [-2.11, -1.1], 0.03),
    ...series(7, -2, -1.2, (z) => onDeck(box(dark, [1.1, 0.025, 0.06], [0, 0.04, z], [0.3, 0, 0]))),
    box(alloy, [0.05, 0.42, 0.14], [0.7, 1.22, -2.03]),
    box(carbon, [0.03, 0.2, 0.46], [1.11, 1.43, -2.05]),
    box(carbon, [2.21, 0.08, 0.39], [0, 1.43, -2.05], [0.12, 0, 0]),
    box(taillight, [0.63, 0.065, 0.04], [0.66, 0.82, -2.292]),
    box(carbon, [2.15, 0.18, 0.18], [0, 0.4, -2.21]),
    ...plateAndPipes(materials, -2.28),
  ];
}

/**
 * The arch height serves as the wheel's radius, so a changed arch also changes the wheel.
 */
function buildRoadCar(kind: RoadCarKind): Group {
  const { shape, wheels, fittings } = roadCars[kind];
  const materials = roadCarMaterials(kind);
  const { paint, dark, alloy, energy } = materials;
  const wheel = buildRoadWheel(shape.arch.height, { tire: dark, metal: alloy, accent: dark }, wheels);
  // The trim round the arches takes the body colour here, whatever the materials hold under that
  // name.
  const car = assembleCar(shape, { ...materials, archTrim: paint }, fittings(materials), wheel);
  // A kind that isPonyCar turns down gets the r8 mount, so a new kind needs a look at this line as
  // well as a row in the table.
  const { at, breech, muzzle } = isPonyCar(kind) ? ponyTurret : r8Turret;
  // The turret is a named group directly under the car, so it can be turned without the body.
  const mount = addNamedGroup(car, "vehicle-turret", at[0], at[1], at[2]);
  addGunMast(mount, alloy);
  // One gun is listed and mirrored. The barrel runs from z 0.42 to 1.04, with its first 0.14
  // inside the alloy block, and the energy box closes the muzzle.
  assemble(
    mount,
    mirrored([
      box(dark, [0.78, 0.13, 0.55], [0, 0, 0]),
      box(alloy, [0.22, 0.17, 0.7], [0.28, 0.11, 0.21]),
      solid(dark, new CylinderGeometry(muzzle, breech, 0.62, 12), [0.28, 0.11, 0.73], tipForward),
      box(energy, [0.13, 0.12, 0.045], [0.28, 0.11, 1.05]),
    ]),
  );
  return car;
}

export const roadCarModel = vehicleCache(buildRoadCar);
