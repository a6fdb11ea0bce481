// A jointed person of rigid pieces, facing +z. Lengths are metres; index 0 of each pair lies on -x.
import { type BufferGeometry, CylinderGeometry, Group, LatheGeometry, type Object3D, Vector2 } from "three";
import { sides, type Triple, upTo } from "../../drawing/measures";
import { addNamedGroup } from "../../drawing/shapes/parts";
import { roundedBoxGeometry } from "../../drawing/shapes/pieces";
import { addGeometry } from "../../drawing/shapes/placing";
import { bodyMaterial } from "./body-material";
import { addFingers } from "./grip-hand";
import { survivorHead } from "./heads/survivor-head";
import { ellipsoid } from "./tubes";

export type RigKind = "survivor" | "civilian";
export type JointPair = readonly [Object3D, Object3D];

/** The joints that a pose moves. The owner of the root owns everything below it. */
export interface CharacterRig {
  root: Object3D;
  torso: Object3D;
  head: Object3D;
  arms: JointPair;
  forearms: JointPair;
  legs: JointPair;
  calves: JointPair;
  /** Where the trigger hand holds a weapon. */
  hand: Object3D;
}

/** Where the joints rest; the pairs are given on the +x side. */
export const rigRest = {
  waist: 1.06,
  head: [0, 1.7, 0.015],
  shoulder: [0.31, 1.59, 0],
  hip: [0.14, 1.01, 0],
  palm: [0, -0.34, 0.018],
} as const;
export const limbLengths = { upperArm: 0.32, forearm: 0.34, thigh: 0.44, shin: 0.492 } as const;

export const civilianClothing = 0xc07b35;
const colors = {
  survivor: {
    skin: 0xac775e,
    clothing: 0x315b59,
    trousers: 0x343c3e,
    glove: 0x252929,
    pocket: 0x4a5350,
    knee: 0x4b5553,
  },
  civilian: {
    skin: 0xbb916e,
    clothing: civilianClothing,
    trousers: 0x41494a,
    glove: 0xbb916e,
    pocket: 0x41494a,
    knee: 0x41494a,
  },
  dark: 0x252929,
  metal: 0xa6a69a,
} as const;
const { dark, metal } = colors;

/** How finely each kind is cut: a ball's columns and rows, and a limb's sides. */
const facets = { survivor: [12, 8, 12], civilian: [8, 6, 8], detailed: [32, 24, 32] } as const;
const limbProfile = [
  [0.68, 1],
  [0.72, 0.78],
  [0.91, 0.5],
  [1, 0.22],
  [0.92, 0.07],
  [0.63, 0],
] as const;

type Row = readonly [color: number, shape: BufferGeometry, at: Triple, turn?: Triple];

interface Shapes {
  ball: (...radii: Triple) => BufferGeometry;
  block: (...size: Triple) => BufferGeometry;
  limb: (length: number, radius: number, depth: number) => BufferGeometry;
}

function shapesOf(kind: RigKind, detailed: boolean): Shapes {
  const [columns, rows, limbSides] = facets[detailed ? "detailed" : kind];
  return {
    ball: (...radii) => ellipsoid(radii, columns, rows),
    block: (...size) => roundedBoxGeometry(size, 0.14 * Math.min(...size), detailed ? 3 : 1),
    limb: (length, radius, depth) => {
      const profile = limbProfile.map(([width, along]) => new Vector2(radius * width, -length * along));
      return new LatheGeometry(profile, limbSides).scale(1, 1, depth / radius);
    },
  };
}

function addRows(joint: Object3D, rows: readonly Row[]): void {
  for (const [color, shape, at, turn] of rows) addGeometry(joint, shape, bodyMaterial(color), at, turn);
}

function trunkRows(kind: RigKind, { ball, block, limb }: Shapes): Row[] {
  const { skin, clothing, trousers } = colors[kind];
  return [
    [trousers, ball(0.25, 0.17, 0.155), [0, -0.02, 0]],
    [clothing, limb(0.57, 0.255, 0.155), [0, 0.04, 0], [0, 0, Math.PI]],
    ...sides.map((side): Row => [clothing, ball(0.1581, 0.17, 0.145), [0.153 * side, 0.42, 0.035]]),
    [dark, block(0.47, 0.065, 0.33), [0, -0.035, 0.01]],
    [metal, block(0.058, 0.051, 0.018), [0, -0.03, 0.19]],
    [skin, ball(0.076, 0.11, 0.071), [0, 0.615, 0]],
  ];
}

const civilianHead = ({ ball }: Shapes): Row[] => {
  const { skin } = colors.civilian;
  return [
    [skin, ball(0.123, 0.163, 0.115), [0, 0.15, 0]],
    [skin, ball(0.087, 0.065, 0.083), [0, 0.056, 0.02]],
    [0x292422, ball(0.128, 0.085, 0.114), [0, 0.264, -0.025]],
    [skin, ball(0.026, 0.046, 0.022), [0, 0.13, 0.115]],
    ...sides.flatMap((side): Row[] => [
      [skin, ball(0.02, 0.037, 0.022), [0.124 * side, 0.14, 0]],
      [0x33302e, ball(0.025, 0.011, 0.009), [0.046 * side, 0.177, 0.109]],
    ]),
  ];
};

const face = { hair: 0x292422, eyeWhite: 0xb7aaa0, iris: 0x4a3526, lips: 0x95604f } as const;

/** What whoever stands before him sees: eyes that look, brows, a mouth, and hair down to the neck. */
const closeFace = ({ ball: tuft }: Shapes, { ball }: Shapes): Row[] => [
  [face.hair, tuft(0.121, 0.125, 0.088), [0, 0.195, -0.047]],
  [face.lips, ball(0.034, 0.006, 0.009), [0, 0.062, 0.097]],
  [face.lips, ball(0.024, 0.007, 0.01), [0, 0.053, 0.097]],
  ...sides.flatMap((side): Row[] => [
    [face.hair, ball(0.032, 0.006, 0.008), [0.048 * side, 0.203, 0.101], [0, 0.3 * side, -0.08 * side]],
    [face.eyeWhite, ball(0.02, 0.008, 0.007), [0.046 * side, 0.176, 0.1125]],
    [face.iris, ball(0.008, 0.008, 0.005), [0.045 * side, 0.1765, 0.1165]],
  ]),
];

const survivorGear = ({ block }: Shapes): Row[] => [
  ...sides.flatMap((side): Row[] => [
    [dark, block(0.065, 0.4, 0.04), [0.185 * side, 0.39, 0.165]],
    [dark, block(0.065, 0.03, 0.31), [0.185 * side, 0.58, 0.015]],
    [metal, block(0.053, 0.026, 0.016), [0.185 * side, 0.36, 0.211]],
    [0x3e4745, block(0.16, 0.19, 0.081), [0.1 * side, 0.14, 0.207]],
    [0x53605b, block(0.15, 0.035, 0.016), [0.1 * side, 0.225, 0.25]],
  ]),
  [0x3c4444, block(0.38, 0.32, 0.09), [0, 0.355, 0.16]],
  [0xc7c8b4, block(0.027, 0.079, 0.012), [0, 0.4, 0.211]],
  [0xc7c8b4, block(0.075, 0.024, 0.014), [0, 0.4, 0.214]],
  [dark, block(0.32, 0.43, 0.14), [0, 0.29, -0.205]],
  [0x57635b, block(0.28, 0.075, 0.03), [0, 0.43, -0.285]],
  [metal, new CylinderGeometry(0.008, 0.008, 0.38, 6), [0.16, 0.61, -0.25]],
];

const civilianGear = ({ ball, block }: Shapes): Row[] => {
  const { clothing } = colors.civilian;
  return [
    [0xdecaa0, block(0.026, 0.42, 0.025), [0, 0.3, 0.159]],
    [0x384543, block(0.3, 0.37, 0.14), [0, 0.3, -0.21]],
    ...sides.flatMap((side): Row[] => [
      [0x485958, block(0.04, 0.37, 0.035), [0.18 * side, 0.31, 0.168]],
      [clothing, block(0.09, 0.1, 0.022), [0.065 * side, 0.56, 0.095], [0, 0, -0.35 * side]],
      [clothing, block(0.12, 0.13, 0.02), [0.125 * side, 0.33, 0.173]],
      [0xdecaa0, block(0.1, 0.009, 0.009), [0.125 * side, 0.39, 0.185]],
      ...upTo(3).map(
        (fold): Row => [
          clothing,
          ball(0.07, 0.008, 0.018),
          [0.16 * side, 0.1 + 0.07 * fold, 0.146],
          [0, 0, 0.22 * side],
        ],
      ),
    ]),
    ...upTo(4).map((button): Row => [0x4a5147, ball(0.005, 0.005, 0.003), [0, 0.14 + 0.095 * button, 0.176]]),
  ];
};

const watch = ({ block }: Shapes): Row => [0xa4b6b1, block(0.054, 0.04, 0.012), [0, -0.264, -0.057]];

function addArm(root: Object3D, kind: RigKind, shapes: Shapes, index: 0 | 1): JointPair {
  const { ball, block, limb } = shapes;
  const { skin, clothing, glove } = colors[kind];
  const side = sides[index];
  const [x, y, z] = rigRest.shoulder;
  const arm = addNamedGroup(root, "", side * x, y, z);
  addRows(arm, [
    [clothing, limb(0.32, 0.072, 0.078), [0, 0, 0]],
    [clothing, ball(0.092, 0.12, 0.09), [0, -0.07, 0]],
  ]);
  const forearm = addNamedGroup(arm, "", 0, -limbLengths.upperArm, 0);
  addRows(forearm, [
    [skin, limb(0.3, 0.061, 0.065), [0, 0, 0]],
    [skin, ball(0.058, 0.052, 0.06), [0, -0.024, 0]],
    [glove, ball(0.051, 0.067, 0.03), rigRest.palm],
  ]);
  if (kind === "civilian") {
    addFingers(forearm, bodyMaterial(skin), side);
    return [arm, forearm];
  }
  addRows(arm, [
    [0x394343, ball(0.088, 0.068, 0.1), [0.017 * side, -0.035, -0.015]],
    [0x96a798, block(0.015, 0.05, 0.062), [0.065 * side, -0.07, 0.037]],
  ]);
  addRows(forearm, [
    ...upTo(4).map((finger): Row => [skin, ball(0.012, 0.038, 0.014), [(finger - 1.5) * 0.02, -0.402, 0.025]]),
    [skin, ball(0.017, 0.043, 0.018), [0.055 * side, -0.33, 0.035]],
    [dark, block(0.117, 0.065, 0.105), [0, -0.27, 0]],
    ...(index === 0 ? [watch(shapes)] : []),
  ]);
  return [arm, forearm];
}

function addLeg(root: Object3D, kind: RigKind, { ball, block, limb }: Shapes, index: 0 | 1): JointPair {
  const { trousers, pocket, knee } = colors[kind];
  const side = sides[index];
  const [x, y, z] = rigRest.hip;
  const leg = addNamedGroup(root, "", side * x, y, z);
  addRows(leg, [
    [trousers, limb(0.44, 0.105, 0.113), [0, 0, 0]],
    ...upTo(3).map((crease): Row => [trousers, ball(0.075, 0.004, 0.006), [0, -0.15 - 0.075 * crease, 0.085]]),
    [pocket, block(0.06, 0.15, 0.14), [0.082 * side, -0.16, -0.005]],
  ]);
  const calf = addNamedGroup(leg, "", 0, -limbLengths.thigh, 0);
  addRows(calf, [
    [trousers, limb(0.43, 0.081, 0.085), [0, 0, 0]],
    [knee, ball(0.085, 0.071, 0.065), [0, -0.01, 0.042]],
    [dark, ball(0.089, 0.094, 0.158), [0, -0.4, 0.05]],
    [0x343737, block(0.175, 0.032, 0.305), [0, -0.476, 0.058]],
    ...upTo(3).map((lace): Row => [0x5a6058, block(0.091, 0.012, 0.02), [0, -0.32 - 0.036 * lace, 0.103]]),
  ]);
  return [leg, calf];
}

/** Unposed. `detailed` cuts the shapes finely enough for a close look. */
export function createCharacterRig(kind: RigKind, detailed = false): CharacterRig {
  const shapes = shapesOf(kind, detailed);
  const root = new Group();
  root.name = kind === "survivor" ? "Rovan-survivor" : "civilian-survivor";
  if (kind === "survivor") root.userData.heroName = "Rovan";
  const torso = addNamedGroup(root, "", 0, rigRest.waist, 0);
  addRows(torso, [...trunkRows(kind, shapes), ...(kind === "survivor" ? survivorGear(shapes) : civilianGear(shapes))]);
  const head = addNamedGroup(root, "", ...rigRest.head);
  if (kind === "civilian") {
    addRows(head, civilianHead(shapes));
    if (detailed) addRows(head, closeFace(shapes, shapesOf("survivor", false)));
  } else {
    const likeness = survivorHead();
    likeness.scale.set(0.64, 0.66, 0.64);
    head.add(likeness);
  }
  const arms = [addArm(root, kind, shapes, 0), addArm(root, kind, shapes, 1)];
  const legs = [addLeg(root, kind, shapes, 0), addLeg(root, kind, shapes, 1)];
  return {
    root,
    torso,
    head,
    arms: [arms[0][0], arms[1][0]],
    forearms: [arms[0][1], arms[1][1]],
    legs: [legs[0][0], legs[1][0]],
    calves: [legs[0][1], legs[1][1]],
    hand: addNamedGroup(arms[1][1], "", ...rigRest.palm),
  };
}

/** The nine joints that bend the body, in the order in which skeletons and files list them. */
export function rigJoints({ torso, arms, forearms, legs, calves }: CharacterRig): Object3D[] {
  return [torso, ...arms, ...forearms, ...legs, ...calves];
}
