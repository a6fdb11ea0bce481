// Rovan's field kit. Lengths are metres, in each joint's own space.
import {
  type BufferGeometry,
  CatmullRomCurve3,
  CylinderGeometry,
  ExtrudeGeometry,
  MeshStandardMaterial,
  type Object3D,
  SphereGeometry,
  TorusGeometry,
  Vector3,
} from "three";
import { quarterTurn, sides, type Triple, upTo } from "../../drawing/measures";
import { isMesh } from "../../drawing/shapes/meshes";
import { outlineShape, roundedBoxGeometry } from "../../drawing/shapes/pieces";
import { addGeometry } from "../../drawing/shapes/placing";
import { type CharacterRig, rigJoints } from "./character-rig";
import { type CostumeKind, heroCostumeMaterial } from "./costume-materials";
import { addFingers } from "./grip-hand";
import { ellipsoid, type ProfileRing, profileTube, strand } from "./tubes";

/**
 * The four extra finishes are made in costumeFinishes: cargo and seams are recoloured cloth and
 * webbing, insignia and signal are plain materials of their own.
 */
type Finish = CostumeKind | "cargo" | "seams" | "insignia" | "signal";
export type CostumeFinishes<Key extends string> = Readonly<Record<Key, MeshStandardMaterial>>;
/** One piece of a joint's clothing. `turn` is in radians about x, y and z. */
export type CostumePiece<Key extends string> = readonly [
  name: string,
  finish: Key,
  shape: BufferGeometry,
  at?: Triple,
  turn?: Triple,
];
type Piece = CostumePiece<Finish>;

/** The shapes, cut as finely as the mode asks. */
interface Cut {
  /**
   * Most makers just call the three cutters below; they read this flag only where a part itself
   * changes, as with the neck, the shoulder guard and the fingers.
   */
  fieldMode: boolean;
  shell: (rings: readonly ProfileRing[], wobble?: number) => BufferGeometry;
  /**
   * Takes half-extents along x, y and z, unlike `box`, which is given full lengths.
   */
  ball: (...radii: Triple) => BufferGeometry;
  /**
   * The radius is in metres and is 0.0012 if left out, as it is for the shoulder yoke and the tag
   * chain.
   */
  seam: (points: readonly Triple[], radius?: number) => BufferGeometry;
}

/**
 * Corners as x and y, in order round the outline. plateCarrier lifts them by 0.033, so on the
 * torso the plate runs from 0.108 to 0.43 before its bevel.
 */
const chestPlate = [
  [-0.154, 0.075],
  [0.154, 0.075],
  [0.17, 0.293],
  [0.112, 0.397],
  [-0.112, 0.397],
  [-0.17, 0.293],
] as const;

// Each ring is its height and its half-extents along x and z.
// biome-ignore format: a garment is a list of rings
const shells = {
  shirt: [
    [-0.12, 0.198, 0.13], [-0.065, 0.218, 0.151], [0, 0.227, 0.157], [0.07, 0.218, 0.149], [0.16, 0.221, 0.15],
    [0.25, 0.239, 0.158], [0.34, 0.267, 0.161], [0.43, 0.28, 0.145], [0.5, 0.291, 0.134], [0.54, 0.278, 0.118],
    [0.575, 0.19, 0.088], [0.6, 0.089, 0.069],
  ],
  neck: [[0.578, 0.088, 0.075], [0.6, 0.078, 0.065], [0.65, 0.067, 0.056], [0.71, 0.069, 0.052]],
  carrier: [
    [0.04, 0.19, 0.156], [0.13, 0.211, 0.181], [0.31, 0.226, 0.183], [0.43, 0.194, 0.153], [0.49, 0.145, 0.122],
  ],
  sleeve: [
    [-0.329, 0.069, 0.068], [-0.302, 0.077, 0.073], [-0.277, 0.078, 0.078], [-0.255, 0.073, 0.075],
    [-0.222, 0.079, 0.081], [-0.178, 0.084, 0.084], [-0.123, 0.088, 0.086], [-0.06, 0.089, 0.085],
    [-0.01, 0.085, 0.079], [0.027, 0.066, 0.062], [0.055, 0.021, 0.024],
  ],
  forearm: [
    [-0.292, 0.037, 0.036], [-0.239, 0.041, 0.042], [-0.175, 0.048, 0.052], [-0.094, 0.057, 0.06],
    [-0.032, 0.058, 0.058], [0.005, 0.048, 0.051],
  ],
  thigh: [
    [-0.444, 0.076, 0.081], [-0.404, 0.08, 0.089], [-0.369, 0.088, 0.094], [-0.337, 0.084, 0.091],
    [-0.29, 0.09, 0.099], [-0.22, 0.101, 0.11], [-0.14, 0.108, 0.112], [-0.055, 0.108, 0.106], [0.025, 0.097, 0.095],
  ],
  calf: [
    [-0.392, 0.061, 0.061], [-0.351, 0.068, 0.067], [-0.327, 0.076, 0.073], [-0.296, 0.073, 0.071],
    [-0.249, 0.075, 0.076], [-0.17, 0.083, 0.088], [-0.085, 0.079, 0.084], [0.015, 0.073, 0.082],
  ],
} as const satisfies Record<string, readonly ProfileRing[]>;

/**
 * The rounding is 15 percent of the shortest side, so it stays below half of that side even on
 * thin parts: a speaker slat 0.002 high gets 0.0003.
 */
const box = (...size: Triple): BufferGeometry => roundedBoxGeometry(size, 0.15 * Math.min(...size), 2);

/** Draws a smooth curve through a garment's rings. */
export function smoothedRings(rings: readonly ProfileRing[]): ProfileRing[] {
  // A ring is treated as a point in space, with its height and two half-extents as coordinates, so
  // all three are smoothed together. The centripetal curve keeps unevenly spaced rings from
  // producing loops or cusps.
  const path = new CatmullRomCurve3(
    rings.map((ring) => new Vector3(...ring)),
    false,
    "centripetal",
  );
  // Asking for 3n divisions gives 3n + 1 rings, so the shirt's 12 become 37. The first and last
  // rings are kept as they were, which leaves the garment's length alone; those between are
  // sampled along the curve and need not match a ring in the table.
  return path.getPoints(3 * rings.length).map(({ x, y, z }) => [x, y, z]);
}

function cutFor(fieldMode: boolean): Cut {
  return {
    fieldMode,
    // In field mode the rings are used as listed; otherwise they are smoothed first. The thigh is
    // thus built from 9 rings in one mode and 28 in the other, with the same ends.
    shell: (rings, wobble) =>
      fieldMode ? profileTube(rings, wobble, 24) : profileTube(smoothedRings(rings), wobble, 40),
    ball: (...radii) => (fieldMode ? ellipsoid(radii, 16, 10) : ellipsoid(radii, 20, 14)),
    seam: (points, radius = 0.0012) => strand(points, radius, fieldMode ? 6 : 20, 4),
  };
}

/**
 * Called once for each dressHero, so all the joints of one hero draw on the same set of materials.
 */
function costumeFinishes(fieldMode: boolean): CostumeFinishes<Finish> {
  const skin = heroCostumeMaterial("skin");
  // The same skin material goes to addFingers in field mode, so the fingers take this colour along
  // with the forearms and neck.
  if (fieldMode) skin.setValues({ color: 0x8c6a56, roughness: 0.77 });
  // This relies on heroCostumeMaterial giving a separate material for each call. If cargo were the
  // same object as cloth below, the new colour would reach the shirt too; the same goes for seams
  // and webbing.
  const cargo = heroCostumeMaterial("cloth");
  cargo.setValues({ name: "Rovan-cargo-fabric", color: 0x3d4141 });
  const seams = heroCostumeMaterial("webbing");
  seams.setValues({ name: "Rovan-seams", color: 0x73766a });
  return {
    cloth: heroCostumeMaterial("cloth"),
    webbing: heroCostumeMaterial("webbing"),
    armor: heroCostumeMaterial("armor"),
    leather: heroCostumeMaterial("leather"),
    metal: heroCostumeMaterial("metal"),
    skin,
    cargo,
    seams,
    insignia: new MeshStandardMaterial({ name: "Rovan-rescue-insignia", color: 0xc7c8b7, roughness: 0.96 }),
    signal: new MeshStandardMaterial({
      name: "Rovan-radio-indicator",
      color: 0x79c5bc,
      emissive: 0x33756a,
      emissiveIntensity: 0.3,
      roughness: 0.45,
    }),
  };
}

function shirt({ fieldMode, shell, ball, seam }: Cut): Piece[] {
  // The rings carry their own heights, so the field neck is placed at y 0. The cylinder is centred
  // on itself and has to be lifted: 0.643 with a height of 0.13 spans 0.578 to 0.708, nearly the
  // same stretch as the rings.
  const neck: Piece = fieldMode
    ? ["neck", "skin", shell(shells.neck, 0.0004), [0, 0, -0.007]]
    : ["neck", "skin", new CylinderGeometry(0.072, 0.082, 0.13, 24), [0, 0.643, -0.007]];
  // Paired pieces are mirrored by multiplying x by `s`. A turn about z must change sign with it,
  // as the collar's does, while a turn about x is the same on both sides.
  return [
    ["tailored-field-shirt", "cloth", shell(shells.shirt)],
    neck,
    ...sides.flatMap((s): Piece[] => [
      ["folded-shirt-collar", "cloth", box(0.09, 0.119, 0.019), [0.071 * s, 0.587, 0.081], [-0.18, 0, -0.39 * s]],
      [
        "collar-topstitch",
        "seams",
        seam(
          [
            [0.023 * s, 0.638, 0.096],
            [0.055 * s, 0.57, 0.098],
            [0.096 * s, 0.542, 0.087],
          ],
          0.001,
        ),
      ],
      [
        "shoulder-yoke",
        "seams",
        seam([
          [0.1 * s, 0.566, 0.095],
          [0.187 * s, 0.528, 0.109],
          [0.252 * s, 0.47, 0.13],
        ]),
      ],
    ]),
    ["shirt-placket", "cloth", box(0.025, 0.131, 0.012), [0, 0.518, 0.136]],
    ...upTo(2).map((k): Piece => ["shirt-button", "leather", ball(0.005, 0.005, 0.002), [0, 0.539 - 0.043 * k, 0.146]]),
  ];
}

function plateCarrier({ shell, seam }: Cut): Piece[] {
  // The bevel adds 0.008 to both faces, so the plate is 0.042 thick and runs from -0.008 to 0.034
  // along z. Set at 0.199, its front comes to 0.233.
  const plate = new ExtrudeGeometry(outlineShape(chestPlate), {
    depth: 0.026,
    bevelThickness: 0.008,
    bevelSize: 0.006,
    bevelSegments: 2,
  });
  // Things on the chest are stacked along z in small steps. The patch is centred at 0.237, just in
  // front of the plate, and the two bars of the cross at 0.243 and 0.245; with equal depths their
  // overlapping faces would flicker.
  return [
    ["contoured-carrier", "leather", shell(shells.carrier, 0.001), [0, 0, 0.022]],
    ["scuffed-chest-plate", "armor", plate, [0, 0.033, 0.199]],
    ["rescue-patch", "webbing", box(0.1, 0.079, 0.008), [0.063, 0.376, 0.237]],
    ["rescue-cross-vertical", "insignia", box(0.015, 0.05, 0.004), [0.063, 0.376, 0.243]],
    ["rescue-cross-horizontal", "insignia", box(0.047, 0.015, 0.004), [0.063, 0.376, 0.245]],
    ...sides.flatMap((s): Piece[] => [
      ["carrier-shoulder-webbing", "webbing", box(0.062, 0.365, 0.035), [0.184 * s, 0.405, 0.168]],
      ["padded-shoulder-strap", "leather", box(0.07, 0.044, 0.265), [0.179 * s, 0.549, 0.007]],
      ["strap-buckle", "metal", box(0.043, 0.034, 0.012), [0.184 * s, 0.352, 0.191]],
      ["buckle-recess", "leather", box(0.027, 0.018, 0.005), [0.184 * s, 0.352, 0.199]],
      [
        "strap-stitching",
        "seams",
        seam(
          [
            [0.204 * s, 0.235, 0.19],
            [0.204 * s, 0.389, 0.19],
            [0.204 * s, 0.503, 0.143],
          ],
          0.0009,
        ),
      ],
      ...upTo(6).map((loop): Piece => {
        // Six loops make three rows of two on each side. Loop 5 is column 1, row 2, which puts it
        // at x 0.114 times the side and y 0.268.
        const [column, row] = [loop % 2, Math.floor(loop / 2)];
        const at: Triple = [s * (0.035 + 0.079 * column), 0.18 + 0.044 * row, 0.237];
        return ["molle-loop", "webbing", box(0.064, 0.015, 0.01), at];
      }),
      ["side-cummerbund", "webbing", box(0.026, 0.147, 0.3), [0.223 * s, 0.159, 0.025]],
    ]),
  ];
}

function beltKit({ ball, seam }: Cut): Piece[] {
  // The trouser seat is dressed on the torso with the belt, not on a leg, so it does not swing
  // with either thigh.
  return [
    ...sides.flatMap((s): Piece[] => {
      const x = 0.091 * s;
      // Runs down one side, along the bottom and up the other, leaving the top open where the flap
      // lies over it. At z 0.282 the line sits about 3 mm in front of the pouch, whose face is at
      // 0.279.
      const edge: Triple[] = [
        [x - 0.053, 0.104, 0.282],
        [x - 0.053, -0.017, 0.282],
        [x + 0.053, -0.017, 0.282],
        [x + 0.053, 0.104, 0.282],
      ];
      return [
        ["magazine-pouch", "cloth", box(0.139, 0.182, 0.086), [x, 0.05, 0.236]],
        ["pouch-flap", "webbing", box(0.134, 0.056, 0.017), [x, 0.12, 0.278], [0.08, 0, 0]],
        ["pouch-edge", "seams", seam(edge, 0.001)],
        ["pouch-pull", "leather", box(0.028, 0.056, 0.009), [x, 0.08, 0.293]],
        ["snap-fastener", "metal", ball(0.006, 0.006, 0.002), [x, 0.08, 0.3]],
      ];
    }),
    ["utility-belt", "leather", box(0.446, 0.066, 0.328), [0, -0.075, 0]],
    ["fitted-trouser-seat", "cargo", ball(0.196, 0.098, 0.142), [0, -0.13, -0.015]],
    ["belt-webbing", "webbing", box(0.405, 0.043, 0.015), [0, -0.075, 0.175]],
    ["belt-buckle", "metal", box(0.065, 0.043, 0.018), [0, -0.075, 0.191]],
    ["belt-buckle-inset", "leather", box(0.043, 0.023, 0.008), [0, -0.075, 0.202]],
  ];
}

function packAndRadio({ seam }: Cut): Piece[] {
  // The radio and its cable are on the -x side only, so these points are written out and not
  // multiplied by a side.
  const cable: Triple[] = [
    [-0.209, 0.523, 0.23],
    [-0.241, 0.515, 0.19],
    [-0.252, 0.403, 0.17],
    [-0.219, 0.342, 0.191],
  ];
  // Both ends start high beside the neck and the middle dips to y 0.425, which is where the
  // identity tag is hung. Move the tag along with these points.
  const chain: Triple[] = [
    [-0.065, 0.617, 0.09],
    [-0.047, 0.438, 0.224],
    [0.018, 0.425, 0.245],
    [0.058, 0.604, 0.09],
  ];
  // The grille's six slats rise from y 0.449 to 0.489 in steps of 8 mm, and the signal light sits
  // above them at 0.517.
  return [
    ["rescue-pack", "cloth", box(0.32, 0.408, 0.127), [0, 0.253, -0.197]],
    ["pack-pocket", "leather", box(0.254, 0.194, 0.042), [0, 0.185, -0.271]],
    ["pack-flap", "webbing", box(0.319, 0.074, 0.072), [0, 0.418, -0.241]],
    ...sides.map(
      (s): Piece => ["pack-compression-strap", "webbing", box(0.027, 0.32, 0.014), [0.087 * s, 0.241, -0.3]],
    ),
    ["rescue-radio", "leather", box(0.077, 0.132, 0.052), [-0.184, 0.478, 0.213]],
    ["radio-antenna", "leather", new CylinderGeometry(0.003, 0.004, 0.16, 8), [-0.206, 0.608, 0.204]],
    ...upTo(6).map(
      (k): Piece => ["radio-speaker-grille", "metal", box(0.044, 0.002, 0.003), [-0.184, 0.449 + 0.008 * k, 0.243]],
    ),
    ["radio-signal", "signal", box(0.034, 0.012, 0.003), [-0.184, 0.517, 0.242]],
    ["radio-cable", "leather", seam(cable, 0.003)],
    ["tag-chain", "metal", seam(chain)],
    ["identity-tag", "metal", box(0.025, 0.039, 0.004), [0.008, 0.427, 0.251], [0, 0, 0.17]],
  ];
}

/**
 * Heights are mostly negative because the arm hangs down from its joint at the shoulder. `index`
 * picks the side and must follow the order of `sides`.
 */
function armPieces({ fieldMode, shell, ball, seam }: Cut, index: number): Piece[] {
  const s = sides[index];
  const [columns, rows] = fieldMode ? [16, 8] : [24, 12];
  // An open dome that ends a little below its widest line, at 0.58 of the half circle, so its rim
  // curls slightly inwards round the sleeve.
  const guard = new SphereGeometry(1, columns, rows, 0, 2 * Math.PI, 0, 0.58 * Math.PI).scale(0.104, 0.071, 0.104);
  const sleeveSeam: Triple[] = [
    [0.072 * s, -0.286, -0.018],
    [0.087 * s, -0.16, -0.022],
    [0.08 * s, -0.055, -0.034],
  ];
  // The torus is made standing, with its hole along z, and the quarter turn about x lays it round
  // the arm. The two shoulders differ on purpose of `index`: the second wears armor, the first
  // webbing.
  return [
    ["creased-shirt-sleeve", "cloth", shell(shells.sleeve, 0.003)],
    [
      "rolled-sleeve-cuff",
      "cloth",
      new TorusGeometry(0.073, 0.01, 8, 32).scale(1, 1, 1.02),
      [0, -0.297, 0],
      [quarterTurn, 0, 0],
    ],
    ["sleeve-seam", "seams", seam(sleeveSeam, 0.001)],
    [
      "contoured-shoulder-guard",
      index === 1 ? "armor" : "webbing",
      guard,
      [0.011 * s, -0.015, 0.002],
      [0, 0, -0.12 * s],
    ],
    ["shoulder-guard-binding", "webbing", box(0.015, 0.018, 0.151), [0.086 * s, -0.067, 0.01]],
    ...[-0.038, 0.063].map((z): Piece => ["shoulder-rivet", "metal", ball(0.004, 0.004, 0.004), [0.1 * s, -0.066, z]]),
  ];
}

/**
 * Built outwards along -z, the side of the glove's back plate: case at -0.048, face at -0.058,
 * hand at -0.061. forearmPieces adds it to the first arm only.
 */
const watch = (): Piece[] => [
  ["field-watch-strap", "leather", box(0.088, 0.035, 0.083), [0, -0.228, 0]],
  ["field-watch-case", "metal", box(0.041, 0.043, 0.016), [0, -0.228, -0.048]],
  ["field-watch-face", "leather", box(0.031, 0.032, 0.004), [0, -0.228, -0.058]],
  ["field-watch-hand", "insignia", box(0.002, 0.015, 0.002), [0, -0.223, -0.061]],
];

function forearmPieces({ fieldMode, shell, ball }: Cut, index: number): Piece[] {
  // Spreads four pieces evenly about the middle of the hand, at x -0.03, -0.01, 0.01 and 0.03. A
  // new ball is cut for each, so no two meshes hold the same geometry.
  const acrossFingers = (name: string, finish: Finish, radii: Triple, y: number, z: number): Piece[] =>
    upTo(4).map((finger) => [name, finish, ball(...radii), [(finger - 1.5) * 0.02, y, z]]);
  // Field mode leaves out the fingers and the thumb because dressHero then calls addFingers. The
  // two conditions have to stay opposite, or a hand ends up with two sets of fingers or none.
  return [
    ["forearm-anatomy", "skin", shell(shells.forearm, 0.0005)],
    ["elbow-joint", "skin", ball(0.056, 0.055, 0.057), [0, -0.008, 0]],
    ["glove-cuff", "leather", box(0.089, 0.056, 0.08), [0, -0.28, 0.006]],
    ["fingerless-glove", "leather", ball(0.047, 0.061, 0.03), [0, -0.338, 0.01]],
    ["glove-back", "armor", box(0.067, 0.056, 0.018), [0, -0.327, -0.017]],
    ...acrossFingers("knuckle-guard", "armor", [0.01, 0.016, 0.031], -0.365, 0.01),
    ...(fieldMode
      ? []
      : [
          ...acrossFingers("exposed-finger", "skin", [0.008, 0.029, 0.012], -0.397, 0.032),
          ["thumb", "skin", ball(0.013, 0.033, 0.015), [0.044 * sides[index], -0.337, 0.032]] satisfies Piece,
        ]),
    ...(index === 0 ? watch() : []),
  ];
}

function legPieces({ shell, seam }: Cut, index: number): Piece[] {
  const s = sides[index];
  const outerSeam: Triple[] = [
    [0.099 * s, -0.015, -0.015],
    [0.11 * s, -0.16, -0.009],
    [0.085 * s, -0.375, -0.005],
  ];
  // The thigh's rings reach 0.025 above the hip joint, and the calf's 0.015 above the knee, so the
  // cloth still overlaps when a joint bends.
  return [
    ["cargo-trouser-thigh", "cargo", shell(shells.thigh, 0.0035)],
    ["cargo-pocket", "cargo", box(0.055, 0.152, 0.15), [0.088 * s, -0.166, 0.009]],
    ["cargo-pocket-flap", "webbing", box(0.02, 0.044, 0.15), [0.111 * s, -0.099, 0.009]],
    ["trouser-outer-seam", "seams", seam(outerSeam, 0.001)],
  ];
}

function calfPieces({ shell, ball, seam }: Cut): Piece[] {
  // Each lace drops 16 mm as it crosses the boot. Drawn once for each side, the two slant opposite
  // ways and form a cross.
  const lace = (side: number, y: number): Triple[] => [
    [-0.042 * side, y, 0.073],
    [0.036 * side, y - 0.016, 0.085],
  ];
  // Takes no index, since both calves wear the same pieces. The six treads run from z -0.051 to
  // 0.169 and stick out a few millimetres below the sole, so they are the lowest part of the
  // figure.
  return [
    ["creased-trouser-calf", "cargo", shell(shells.calf, 0.003)],
    ["knee-guard", "armor", box(0.131, 0.145, 0.044), [0, -0.023, 0.078]],
    ["knee-guard-ridge", "webbing", box(0.093, 0.025, 0.012), [0, -0.008, 0.107]],
    ["knee-strap", "webbing", box(0.151, 0.029, 0.116), [0, -0.055, -0.029]],
    ["boot-upper", "leather", ball(0.078, 0.102, 0.077), [0, -0.357, 0.007]],
    ["boot-toe", "leather", ball(0.083, 0.057, 0.137), [0, -0.424, 0.084]],
    ["boot-sole", "armor", box(0.166, 0.03, 0.3), [0, -0.473, 0.065]],
    ...upTo(6).map(
      (tread): Piece => ["boot-tread", "leather", box(0.162, 0.009, 0.026), [0, -0.491, -0.051 + 0.044 * tread]],
    ),
    ...upTo(4).flatMap((row) =>
      sides.map((side): Piece => ["boot-lace", "webbing", seam(lace(side, -0.319 - 0.022 * row), 0.0018)]),
    ),
  ];
}

/** Takes the meshes off a joint; their materials may be shared. */
export function undressJoint(joint: Object3D): void {
  // `filter` makes a new list, so removing meshes does not upset the loop. Only direct children
  // that are meshes go; joints nested below stay on the rig.
  for (const mesh of joint.children.filter(isMesh)) {
    mesh.removeFromParent();
    // A geometry marked as a shared asset may still be drawn by other figures, so it is only let
    // go here, not disposed of.
    if (!mesh.userData.sharedAsset) mesh.geometry.dispose();
  }
}

/**
 * Adds to whatever the joint already wears; call undressJoint first to replace it. `Key` ties the
 * pieces to the finishes, so a piece naming a finish that is not in the record fails to compile.
 */
export function dressJoint<Key extends string>(
  joint: Object3D,
  finishes: CostumeFinishes<Key>,
  pieces: readonly CostumePiece<Key>[],
): void {
  for (const [name, finish, shape, at, turn] of pieces) {
    // Shells and seams mostly give no position, because their points are already in the joint's
    // space.
    addGeometry(joint, shape, finishes[finish], at ?? [0, 0, 0], turn).name = name;
  }
}

/** Replaces the body with the field kit; merge it afterwards. The field mode is cut more coarsely, for the street. */
export function dressHero(rig: CharacterRig, fieldMode = false): void {
  // All the joints are bared before the first piece goes on, since undressJoint would also take
  // off new clothing.
  for (const joint of rigJoints(rig)) undressJoint(joint);
  const cut = cutFor(fieldMode);
  const finishes = costumeFinishes(fieldMode);
  dressJoint(rig.torso, finishes, [...shirt(cut), ...plateCarrier(cut), ...beltKit(cut), ...packAndRadio(cut)]);
  // The rig's limb arrays must be in the same order as `sides`, because one index picks both the
  // limb and the sign that mirrors its pieces.
  sides.forEach((side, index) => {
    dressJoint(rig.arms[index], finishes, armPieces(cut, index));
    dressJoint(rig.forearms[index], finishes, forearmPieces(cut, index));
    if (fieldMode) addFingers(rig.forearms[index], finishes.skin, side, true);
    dressJoint(rig.legs[index], finishes, legPieces(cut, index));
    dressJoint(rig.calves[index], finishes, calfPieces(cut));
  });
}
