// Skin, nails and the fingerless glove, around the hand's bones.
import { type BufferGeometry, PlaneGeometry, Vector3 } from "three";
import { unindexedCopy, weldVertices } from "../../../src/drawing/shapes/merging";
import { strand } from "../../../src/models/people/tubes";
import {
  drum,
  ellipsoid,
  type Field,
  fieldOf,
  type Lump,
  type Paint,
  roundedBlock,
  taperedCapsule,
} from "../crowd/field";
import { bonesPerVertex, type Triple } from "../crowd/skeleton";
import { holdOf, lump, type Shell } from "./sculpture";
import { boneOf, bones, digits, thumb } from "./skeleton";

const skinPaint: Paint = [0.7, 0.66, 0.63];
const knucklePaint: Paint = [0.74, 0.57, 0.53];
const tipPaint: Paint = [0.78, 0.62, 0.58];
const nailPaint: Paint = [0.98, 0.92, 0.9];
const leather: Paint = [0.4, 0.43, 0.4];
const padding: Paint = [0.82, 0.88, 0.82];
const hem: Paint = [0.24, 0.26, 0.24];
const shirt: Paint = [0.95, 0.95, 0.95];

const stallLength = [0.56, 0.56, 0.56, 0.58, 0.5] as const; // share of the first phalanx that the glove covers
const cloth = 0.0022; // m thick

const at = (bone: number, share: number, backwards = 0): Triple => {
  const { from, to, back } = bones[bone];
  return from.clone().lerp(to, share).addScaledVector(back, backwards).toArray();
};

const phalanx = (bone: number, grown = 0, from = 0, to = 1): Lump["distance"] => {
  const { radii } = bones[bone];
  const radius = (share: number) => radii[0] + (radii[1] - radii[0]) * share + grown;
  return taperedCapsule(at(bone, from), at(bone, to), radius(from), radius(to));
};

/** One bare finger, from inside its stall to the tip. */
export function fingerLumps(digit: number): Lump[] {
  const [first, middle, end] = [0, 1, 2].map((joint) => boneOf(digit, joint));
  const root = digit === thumb ? middle : first;
  const chain = digit === thumb ? [middle, end] : [first, middle, end];
  const girth = bones[end].radii[0];
  return [
    ...chain.map((bone, index) => lump(phalanx(bone, 0, bone === root ? 0.4 : 0), index ? 0.003 : 0.001, skinPaint)),
    // Joints bulge on the back, and pads on the inside.
    ...chain
      .slice(1)
      .map((bone) =>
        lump(ellipsoid(at(bone, 0, 0.0026), [girth * 0.86, girth * 0.8, girth * 0.78]), 0.004, knucklePaint),
      ),
    ...chain.map((bone) =>
      lump(ellipsoid(at(bone, 0.52, -0.0024), [girth * 0.86, girth * 1.05, girth * 0.86]), 0.005, skinPaint),
    ),
    lump(ellipsoid(at(end, 0.72, -0.0016), [girth * 0.86, girth * 1.05, girth * 0.86]), 0.004, tipPaint),
  ];
}

/** The bare forearm, from inside the glove to the rolled sleeve. */
export function forearmLumps(): Lump[] {
  const wrist: Triple = [0, 0.081, 0];
  return [
    lump(taperedCapsule(wrist, [0, 0.16, 0], 0.0232, 0.034, 0.82), 0.01, skinPaint),
    lump(taperedCapsule([0, 0.15, 0], [0, 0.285, 0], 0.0335, 0.0405, 0.92), 0.02, skinPaint),
    lump(ellipsoid([-0.014, 0.22, 0.006], [0.03, 0.08, 0.034]), 0.02, skinPaint),
    lump(ellipsoid([0.015, 0.215, 0.002], [0.029, 0.08, 0.031]), 0.02, skinPaint),
    lump(ellipsoid([0.0215, 0.092, -0.0105], [0.0085, 0.0105, 0.0085]), 0.008, skinPaint), // the ulna's end
  ];
}

/** Rolled up to the elbow, and long enough to leave the picture. */
export function sleeveLumps(): Lump[] {
  const roll = (y: number, wide: number, tilt: number) =>
    lump(ellipsoid([0, y, 0], [wide, 0.016, wide * 0.96], [tilt, 0, tilt]), 0.004, shirt);
  return [
    lump(taperedCapsule([0, 0.325, 0], [0, 0.6, 0], 0.0485, 0.052), 0.01, shirt),
    roll(0.29, 0.0495, 0.05),
    roll(0.308, 0.053, -0.04),
    roll(0.36, 0.051, 0.16),
    roll(0.42, 0.053, -0.2),
    roll(0.49, 0.0545, 0.22),
  ];
}

/** A stall that ends in a flat rim, with a rolled hem. */
function stallLumps(digit: number): Lump[] {
  const bone = boneOf(digit, digit === thumb ? 1 : 0);
  const share = stallLength[digit];
  const rim = new Vector3(...at(bone, share));
  const along = bones[bone].to.clone().sub(bones[bone].from).normalize();
  const beyond = (x: number, y: number, z: number) =>
    (x - rim.x) * along.x + (y - rim.y) * along.y + (z - rim.z) * along.z;
  const stall = phalanx(bone, cloth);
  const roll = phalanx(bone, cloth + 0.0011);
  return [
    lump((x, y, z) => Math.max(stall(x, y, z), beyond(x, y, z)), 0.005, leather),
    lump((x, y, z) => Math.max(roll(x, y, z), Math.abs(beyond(x, y, z) + 0.0016) - 0.0016), 0.0008, hem),
  ];
}

export function gloveLumps(): Lump[] {
  const knuckles = [0, 1, 2, 3].map((digit) => bones[boneOf(digit, 0)].from);
  const wide = (x: number) => x * 0.62;
  return [
    ...knuckles.map(({ x, y, z }) =>
      lump(taperedCapsule([wide(x), 0.072, 0], [x, y, z], 0.0155, 0.0132), 0.012, leather),
    ),
    lump(ellipsoid([0.001, 0.035, 0.003], [0.036, 0.044, 0.0165]), 0.012, leather),
    lump(ellipsoid([0.023, 0.034, 0.009], [0.0145, 0.032, 0.0145]), 0.01, leather),
    lump(phalanx(boneOf(thumb, 0), cloth), 0.014, leather),
    lump(ellipsoid([-0.026, 0.029, 0.011], [0.018, 0.028, 0.0155], [0, 0, -0.5]), 0.01, leather),
    ...digits.flatMap((_, digit) => stallLumps(digit)),
    // Hard padding on the knuckles and on the back of the hand.
    ...knuckles.map(({ x, y }) => lump(ellipsoid([x, y + 0.002, -0.0135], [0.0088, 0.0112, 0.0074]), 0.0006, padding)),
    lump(roundedBlock([-0.001, 0.034, -0.0142], [0.0265, 0.0155, 0.0042], 0.004, [0.05, 0, 0]), 0.0008, padding),
    // The cuff's rolled end, low enough for the wrist to bend.
    lump(drum([0, 0.0625, 0], [0.0288, 0.0125, 0.0232], 0.006), 0.008, leather),
    lump(drum([0, 0.0735, 0], [0.0304, 0.0036, 0.0248], 0.0034), 0.001, hem),
  ];
}

export const wholeHand = (): Field => fieldOf([...gloveLumps(), ...digits.flatMap((_, digit) => fingerLumps(digit))]);

const onBack = [0, 0, 1] as const; // the way in from the back of the hand

/** The first point of the surface on the way in from outside. */
function surfaceFrom(field: Field, from: Triple, way: Triple): Vector3 {
  const point = new Vector3(...from);
  const inwards = new Vector3(...way).normalize();
  for (let step = 0; step < 200; step++) {
    const depth = field(point.x, point.y, point.z);
    if (depth < 1e-5) break;
    point.addScaledVector(inwards, 0.6 * depth);
  }
  return point;
}

function shellOf(geometry: BufferGeometry, paint: Paint, hold: (point: Vector3) => ReturnType<typeof holdOf>): Shell {
  const welded = weldVertices(unindexedCopy(geometry.deleteAttribute("uv")), 1e-5);
  const { position, normal } = welded.attributes;
  const skin = {
    bones: new Uint8Array(position.count * bonesPerVertex),
    weights: new Float32Array(position.count * bonesPerVertex),
  };
  const point = new Vector3();
  for (let vertex = 0; vertex < position.count; vertex++) {
    const { bones: holders, weights } = hold(point.fromBufferAttribute(position, vertex));
    skin.bones.set(holders, vertex * bonesPerVertex);
    skin.weights.set(weights, vertex * bonesPerVertex);
  }
  return {
    positions: Float32Array.from(position.array),
    normals: Float32Array.from(normal.array),
    paints: Float32Array.from({ length: 3 * position.count }, (_, index) => paint[index % 3]),
    triangles: Uint32Array.from(welded.index?.array ?? []),
    skin,
  };
}

/** Piping on the glove: each is a row of places from which to feel for the leather, and the way in. */
const seams: readonly (readonly [way: Triple, places: readonly Triple[]])[] = [
  [
    onBack,
    [
      [-0.0205, 0.014, -0.06],
      [-0.0205, 0.002, -0.06],
      [-0.0205, -0.012, -0.06],
      [-0.021, -0.026, -0.06],
    ],
  ],
  [
    onBack,
    [
      [0.0012, 0.012, -0.06],
      [0.0012, -0.002, -0.06],
      [0.0012, -0.016, -0.06],
      [0.0014, -0.029, -0.06],
    ],
  ],
  [
    onBack,
    [
      [0.0215, 0.014, -0.06],
      [0.0215, 0.004, -0.06],
      [0.022, -0.008, -0.06],
      [0.0225, -0.022, -0.06],
    ],
  ],
  [
    [-1, 0, 0],
    [
      [0.09, 0.064, -0.002],
      [0.09, 0.044, 0],
      [0.09, 0.024, 0],
      [0.09, 0.004, -0.001],
      [0.09, -0.014, -0.001],
    ],
  ],
  [
    [0.5, 0, 1],
    [
      [-0.05, 0.064, -0.06],
      [-0.06, 0.05, -0.06],
      [-0.068, 0.036, -0.055],
      [-0.078, 0.022, -0.05],
    ],
  ],
];
const thread: Paint = [0.95, 0.98, 0.92];

export function gloveSeams(allowed: readonly number[]): Shell[] {
  const leatherField = fieldOf(gloveLumps());
  return seams.map(([way, places]) => {
    const points = places.map((place) => surfaceFrom(leatherField, place, way).toArray());
    return shellOf(strand(points, 0.00095, 3 * (points.length - 1), 4), thread, (point) => holdOf(point, allowed));
  });
}

const nailGrid = { across: 6, along: 5, turn: 0.92, from: 0.42, to: 1.1, lift: 0.0007 } as const; // rad, shares, m

/** A plate on the end of a finger; its edge dips under the skin, all but the free one. */
export function nail(digit: number): Shell {
  const bone = boneOf(digit, 2);
  const { from, to, back } = bones[bone];
  const flesh = fieldOf(fingerLumps(digit));
  const way = to.clone().sub(from);
  const side = way.clone().normalize().cross(back);
  const { across, along, turn, lift } = nailGrid;
  const plate = new PlaneGeometry(1, 1, across - 1, along - 1);
  const { position } = plate.attributes;
  for (let vertex = 0; vertex < position.count; vertex++) {
    const aside = -2 * position.getX(vertex);
    const share = 0.5 - position.getY(vertex);
    const isFree = share === 1;
    const isEdge = Math.abs(aside) === 1 || share === 0;
    const rounding = 1 - 0.14 * aside * aside * (isFree ? 1 : 0) - (share === 0 ? 0.1 * (1 - aside * aside) : 0);
    const reach = nailGrid.from + (nailGrid.to - nailGrid.from) * share * rounding;
    const out = back
      .clone()
      .multiplyScalar(Math.cos(turn * aside))
      .addScaledVector(side, Math.sin(turn * aside));
    const axis = from.clone().addScaledVector(way, reach);
    const skin = surfaceFrom(flesh, axis.clone().addScaledVector(out, 0.03).toArray(), out.negate().toArray());
    position.setXYZ(vertex, ...skin.addScaledVector(out, isEdge ? lift : -lift).toArray());
  }
  plate.computeVertexNormals();
  return shellOf(plate, nailPaint, () => ({ bones: [bone], weights: [1] }));
}
