/*
 * Builds a motorcycle from simple solids, measured in its own space with the road at y 0 and the
 * front towards +z. Lists of single pieces are used as they stand, while lists of pairs describe
 * one side and are mirrored. The pieces go into groups for the frame, the steering and the damage,
 * and then the rider, gun and aura join them. The animation finds the moving groups by their
 * names, so a renamed group would stand still.
 */
import {
  CatmullRomCurve3,
  CylinderGeometry,
  ExtrudeGeometry,
  Group,
  type Material,
  type Mesh,
  MeshPhysicalMaterial,
  Shape,
  TorusGeometry,
  TubeGeometry,
  Vector3,
} from "three";
import { quarterTurn, sides, type Triple, upTo } from "../../../drawing/measures";
import { addNamedGroup } from "../../../drawing/shapes/parts";
import { assemble, box, cylinder, dome, mirrored, pin, rod, solid } from "../../../drawing/shapes/pieces";
import { span } from "../../../drawing/shapes/placing";
import { classicMaterials, mountClassicTurret } from "../cars/classic-parts";
import { buildBikeAura } from "./bike-aura";
import { buildRider, gripPoint } from "./rider";

const bikeConfig = { wheel: 0.45, axle: 1.01, spokes: 10, gun: { y: 1, z: 0.73 } } as const; // m
const fenderConfig = { inner: 0.51, outer: 0.535, width: 0.26, sweep: 0.92 } as const; // m, rad to either side
const springConfig = { turns: 8, points: 65, radius: 0.062, wire: 0.011 } as const; // m

const { trim, chrome, headlamp, taillamp } = classicMaterials;
// The pearl's faint glow keeps the finish and the wear off it.
const pearl = new MeshPhysicalMaterial({
  name: "motorcycle-blessed-pearl",
  color: 0xf2e7cd,
  emissive: 0xffcc76,
  emissiveIntensity: 0.2,
  roughness: 0.23,
  metalness: 0.5,
  clearcoat: 1,
});

/** A ring around the x axis. */
function wheelRing(material: Material, radius: number, tube: number, x: number, facets: number): Mesh {
  return solid(material, new TorusGeometry(radius, tube, facets, 64), [x, 0, 0], [0, quarterTurn, 0]);
}

/**
 * The tyre's ring and tube add up to the wheel radius, 0.3465 + 0.1035 = 0.45, so the tread just
 * meets the road. The name is what the animation looks for when it rolls the wheels.
 */
function buildSpokedWheel(radius: number): Group {
  const { spokes } = bikeConfig;
  const wheel = new Group();
  wheel.name = "wheel";
  const pieces = [
    wheelRing(trim, 0.77 * radius, 0.23 * radius, 0, 16),
    pin(chrome, 0.09, 0.21, [0, 0, 0]),
    wheelRing(chrome, 0.67 * radius, 0.026, 0.075, 10),
    ...upTo(spokes).map((spoke) => {
      // Ten spokes stand 36° apart in the plane across the axle. Mirroring gives them a second row
      // at x -0.075.
      const angle = (2 * Math.PI * spoke) / spokes;
      return rod(
        chrome,
        0.009,
        [0.075, 0, 0],
        [0.075, 0.66 * radius * Math.cos(angle), 0.66 * radius * Math.sin(angle)],
      );
    }),
  ];
  return assemble(wheel, mirrored(pieces));
}

/**
 * The outer arc runs one way and the inner arc back, which closes the band. It reaches 0.92 rad to
 * either side of straight up and clears the 0.45 wheel by 0.06. Centring the depth before the
 * quarter turn puts half the width on each side of the wheel.
 */
function fender(z: number): Mesh {
  const { inner, outer, width, sweep } = fenderConfig;
  const [from, to] = [quarterTurn - sweep, quarterTurn + sweep];
  const band = new Shape().absarc(0, 0, outer, from, to).absarc(0, 0, inner, to, from, true);
  const geometry = new ExtrudeGeometry(band, { depth: width, bevelEnabled: false }).translate(0, 0, -width / 2);
  return solid(pearl, geometry, [0, bikeConfig.wheel, z], [0, quarterTurn, 0]);
}

/** Open in the middle, where the spokes show that the wheel turns. */
function brakeDisc(): Mesh {
  // Squashing the tube to a quarter turns the ring into a flat disc: its 0.03 becomes 0.0075 to
  // either side.
  const band = new TorusGeometry(0.2, 0.03, 4, 28).scale(1, 1, 0.25);
  return solid(chrome, band, [-0.1, bikeConfig.wheel, bikeConfig.axle], [0, quarterTurn, 0]);
}

/**
 * The helix is swept at its real length, where the wire is round, and then shrunk to a height of 1
 * before span lays it between the ends. Its 65 points make 64 steps over 8 turns, so neighbours
 * are 45° apart.
 */
function coilSpring(from: Triple, to: Triple): Mesh {
  const { turns, points, radius, wire } = springConfig;
  const length = new Vector3(...from).distanceTo(new Vector3(...to));
  const helix = upTo(points).map((point) => {
    const share = point / (points - 1);
    return new Vector3().setFromCylindricalCoords(radius, 2 * Math.PI * turns * share, (share - 0.5) * length);
  });
  const coil = new TubeGeometry(new CatmullRomCurve3(helix), points, wire, 5).scale(1, 1 / length, 1);
  return span(solid(chrome, coil), from, to);
}

/** One of the V-twin's cylinders leans forward, the other back. */
function engineCylinder(end: number): Mesh[] {
  // The five fins share this geometry. Their tilt of 0.48 rad sets them square to the core rod,
  // which moves 0.14 outwards over a rise of 0.27.
  const finShape = new CylinderGeometry(0.12, 0.13, 0.021, 14).scale(1.5, 1, 1);
  const fins = upTo(5).map((fin) =>
    solid(chrome, finShape, [0, 0.68 + 0.04 * fin, end * (0.11 + 0.02 * fin) - 0.05], [0.48 * end, 0, 0]),
  );
  return [
    ...fins,
    rod(trim, 0.1, [0, 0.6, 0.07 * end - 0.05], [0, 0.87, 0.21 * end - 0.05]),
    dome(chrome, [0.13, 0.055, 0.16], [0.1 * end, 0.89, 0.2 * end - 0.05]),
    rod(trim, 0.012, [0.2 * end, 0.9, 0.15 * end], [0.1 * end, 1, 0]),
  ];
}

/**
 * Used without mirroring: pieces on the middle line, and those found on one side only, such as the
 * pin at x 0.26.
 */
const frameParts = (): Mesh[] => [
  dome(pearl, [0.3, 0.22, 0.47], [0, 1.08, 0.19]),
  box(chrome, [0.13, 0.05, 0.24], [0, 1.285, 0.15]),
  dome(chrome, [0.255, 0.18, 0.21], [0, 0.56, -0.05]),
  pin(chrome, 0.16, 0.028, [0.26, 0.57, -0.1]),
  ...sides.flatMap(engineCylinder),
  rod(trim, 0.016, [-0.22, 0.4, -0.05], [-0.3, 0.3, -0.42]),
  box(trim, [0.43, 0.12, 0.73], [0, 1.08, -0.51]),
  box(pearl, [0.36, 0.3, 0.3], [0, 0.88, -0.45]),
  fender(-bikeConfig.axle),
  cylinder(chrome, 0.075, 0.14, [0, 0.99, -1.22]),
  cylinder(taillamp, 0.06, 0.04, [0, 0.99, -1.29]),
];

/**
 * Given for the +x side. The spring has the same ends as the rod inside it, so the two must move
 * together; its inner radius, 0.062 - 0.011 = 0.051, clears the rod's 0.047.
 */
const framePairs = (): Mesh[] => [
  rod(chrome, 0.035, [0.21, 0.47, -1.01], [0.21, 0.97, 0.27]),
  rod(trim, 0.034, [0.21, 0.48, -1.01], [0.21, 0.39, 0.19]),
  rod(trim, 0.034, [0.21, 0.39, 0.19], [0.06, 1.1, 0.56]),
  rod(chrome, 0.047, [0.23, 0.56, -0.83], [0.23, 0.99, -0.53]),
  coilSpring([0.23, 0.56, -0.83], [0.23, 0.99, -0.53]),
  rod(chrome, 0.057, [0.24, 0.54, 0.17], [0.34, 0.56, -0.98]),
  rod(chrome, 0.072, [0.34, 0.56, -0.97], [0.34, 0.56, -1.08]),
  cylinder(trim, 0.054, 0.01, [0.34, 0.56, -1.082]),
  box(trim, [0.27, 0.36, 0.43], [0.31, 0.94, -0.83]),
  box(pearl, [0.29, 0.07, 0.45], [0.31, 1.11, -0.83]),
  ...upTo(4).map((slat) => box(chrome, [0.014, 0.016, 0.36], [0.448, 0.83 + 0.06 * slat, -0.83])),
  box(trim, [0.14, 0.055, 0.22], [0.36, 0.41, 0.14]),
];

const forkParts = (): Mesh[] => [
  fender(bikeConfig.axle),
  brakeDisc(),
  box(trim, [0.06, 0.13, 0.09], [-0.11, 0.56, 0.85]),
  box(chrome, [0.36, 0.06, 0.14], [0, 1.28, 0.53]),
  dome(chrome, [0.165, 0.165, 0.22], [0, 1.35, 0.72]),
  cylinder(chrome, 0.17, 0.15, [0, 1.35, 0.85]),
  dome(headlamp, [0.14, 0.14, 0.05], [0, 1.35, 0.925]),
];

/**
 * The bar ends 0.01 from gripPoint, where the rider's hand is placed, so a change to the
 * handlebar's reach needs the same change there.
 */
const forkPairs = (): Mesh[] => [
  rod(chrome, 0.04, [0.14, 0.48, 1.01], [0.14, 1.28, 0.52]),
  rod(chrome, 0.022, [0.1, 1.3, 0.52], [0.38, 1.38, 0.39]),
  box(trim, [0.13, 0.06, 0.07], gripPoint),
  rod(chrome, 0.009, [0.28, 1.35, 0.44], [0.38, 1.59, 0.46]),
  dome(chrome, [0.075, 0.05, 0.02], [0.4, 1.61, 0.46]),
];

/**
 * Each scratch lies 0.024 higher and 0.023 further forward than the one before.
 */
const scratchPairs = (): Mesh[] =>
  upTo(4).map((scratch) =>
    box(trim, [0.024, 0.012, 0.19], [0.289, 1.05 + 0.024 * scratch, 0.13 + 0.023 * scratch], [0.4, 0, 0]),
  );

export function buildBlessedMotorcycle(): Group {
  const { wheel: radius, axle, gun } = bikeConfig;
  const wheel = buildSpokedWheel(radius);
  const motorcycle = new Group().add(assemble(new Group(), frameParts(), mirrored(framePairs())));
  // The steering turns about the front axle. The fork group inside it is shifted back by the same
  // amounts, so the fork pieces can keep the motorcycle's coordinates.
  const steering = addNamedGroup(motorcycle, "motorcycle-steering", 0, radius, axle);
  assemble(addNamedGroup(steering, "motorcycle-fork", 0, -radius, -axle), forkParts(), mirrored(forkPairs()));
  addNamedGroup(steering, "bike-axle-1", 0, 0, 0).add(wheel);
  // The clone shares the first wheel's geometry and materials and keeps its name, so both wheels
  // roll.
  addNamedGroup(motorcycle, "bike-axle--1", 0, radius, -axle).add(wheel.clone());
  // The rider hangs on the motorcycle and not on the steering, so his hands must be solved again
  // whenever the bars turn.
  motorcycle.add(buildRider());
  const damage = addNamedGroup(motorcycle, "vehicle-damage", 0, 0, 0);
  // Hidden until the animation is given an armour share below 0.6.
  assemble(damage, mirrored(scratchPairs())).visible = false;
  mountClassicTurret(motorcycle, "motorcycle", gun.y, gun.z);
  return motorcycle.add(buildBikeAura());
}
