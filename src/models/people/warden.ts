// The Warden: his coat and shirt, and how he moves. Lengths are metres, in each joint's own space.
import { type BufferGeometry, CylinderGeometry, ExtrudeGeometry, ShapeGeometry, type Texture, Vector3 } from "three";
import { TessellateModifier } from "three/addons/modifiers/TessellateModifier.js";
import type { EnemyIntent } from "../../combat/enemies/intents";
import { clampNumber } from "../../core/geometry";
import { type Pair, sides, type Triple, upTo } from "../../drawing/measures";
import { weldVertices } from "../../drawing/shapes/merging";
import { meshesOf } from "../../drawing/shapes/meshes";
import { outlineShape, roundedBoxGeometry } from "../../drawing/shapes/pieces";
import { intentWeight } from "../crowd/pose";
import { type CharacterRig, rigJoints } from "./character-rig";
import { type CostumeKind, heroCostumeMaterial } from "./costume-materials";
import { mergeHeroCostume } from "./costume-merging";
import { addFingers } from "./grip-hand";
import { buildFieldHead } from "./heads/field-head";
import { piecewise } from "./heads/head-surface";
import { type CostumeFinishes, type CostumePiece, dressJoint, smoothedRings, undressJoint } from "./hero-costume";
import { carryOnTrunk, poseHero } from "./hero-pose";
import { ellipsoid, type ProfileRing, profileTube, strand } from "./tubes";

const finishTable = {
  wool: { kind: "cloth", name: "Warden-wool", color: 0x262b2a, roughness: 0.88 },
  shirt: { kind: "cloth", name: "Warden-shirt", color: 0xb2afa0 },
  skin: { kind: "skin", name: "Warden-skin", color: 0xb48770 },
  leather: { kind: "leather", name: "Warden-leather" },
  buttons: { kind: "metal", name: "Warden-buttons", color: 0x535451 },
  seams: { kind: "webbing", name: "Warden-weathered-seams", color: 0x494b44 },
} as const satisfies Record<string, { kind: CostumeKind; name: string; color?: number; roughness?: number }>;

type Finish = keyof typeof finishTable;
type Piece = CostumePiece<Finish>;

const narrowShoulder = 0.28; // m
/** Into how small triangles a piece is cut before it bends, and over what way the cloth's slope is read, in metres. */
const drapeConfig = { largest: 0.035, rounds: 8, slope: 0.002 } as const;

// Each ring is its height and its half-extents along x and z.
// biome-ignore format: a garment is a list of rings
const shells = {
  coat: [
    [-0.2, 0.21, 0.148], [-0.13, 0.232, 0.163], [0, 0.222, 0.157], [0.15, 0.223, 0.153], [0.3, 0.252, 0.168],
    [0.44, 0.289, 0.154], [0.5, 0.281, 0.133], [0.55, 0.19, 0.09], [0.59, 0.087, 0.067],
  ],
  neck: [[0.57, 0.087, 0.074], [0.6, 0.075, 0.064], [0.65, 0.064, 0.055], [0.71, 0.066, 0.051]],
  sleeve: [
    [-0.33, 0.06, 0.066], [-0.28, 0.068, 0.073], [-0.17, 0.084, 0.085], [-0.06, 0.095, 0.088], [0.005, 0.085, 0.08],
    [0.038, 0.063, 0.059], [0.05, 0.01, 0.01],
  ],
  forearm: [
    [-0.29, 0.043, 0.046], [-0.26, 0.049, 0.051], [-0.18, 0.056, 0.061], [-0.06, 0.064, 0.066], [0.025, 0.059, 0.058],
  ],
  thigh: [
    [-0.44, 0.07, 0.078], [-0.39, 0.075, 0.084], [-0.31, 0.081, 0.089], [-0.2, 0.094, 0.108], [-0.07, 0.107, 0.11],
    [0.02, 0.1, 0.102],
  ],
  calf: [
    [-0.4, 0.065, 0.067], [-0.34, 0.073, 0.075], [-0.25, 0.074, 0.08], [-0.13, 0.078, 0.084], [-0.03, 0.073, 0.08],
    [0.02, 0.071, 0.076],
  ],
} as const satisfies Record<string, readonly ProfileRing[]>;

// biome-ignore format: one outline
const shirtFront: readonly Pair[] = [
  [-0.045, -0.06], [0.045, -0.06], [0.078, 0.37], [0.06, 0.56], [0.024, 0.57], [0, 0.48], [-0.024, 0.57],
  [-0.06, 0.56], [-0.078, 0.37],
];
// biome-ignore format: one outline
const lapelEdge: readonly Pair[] = [
  [0.02, 0.18], [0.145, 0.435], [0.107, 0.46], [0.14, 0.49], [0.084, 0.56], [0.064, 0.58], [0.048, 0.42],
];

const shell = (rings: readonly ProfileRing[], wobble = 0.003) => profileTube(smoothedRings(rings), wobble, 24);
const box = (...size: Triple) => roundedBoxGeometry(size, 0.006, 2);
const ball = (...radii: Triple) => ellipsoid(radii, 16, 10);
const seam = (...points: Triple[]) => strand(points, 0.0014, 8, 4);

/** The coat's and the neck's half-widths and half-depths, each by its height. */
const frontShells = [shells.coat, shells.neck].map(smoothedRings).map((rings) => ({
  widths: rings.map(([y, width]): Pair => [y, width]),
  depths: rings.map(([y, , depth]): Pair => [y, depth]),
}));

/** How far the coat, or the neck above it, stands out at a point of his front. */
function frontDepth(x: number, y: number): number {
  let depth = 0;
  for (const shape of frontShells) {
    const across = x / piecewise(shape.widths, y);
    depth = Math.max(depth, piecewise(shape.depths, y) * Math.sqrt(Math.max(0, 1 - across ** 2)));
  }
  return depth;
}

/** Bends a flat piece around his front, so many metres above the cloth. */
function onCoat(shape: BufferGeometry, x: number, y: number, above: number, turn = 0): BufferGeometry {
  const { largest, rounds, slope } = drapeConfig;
  const piece = new TessellateModifier(largest, rounds).modify(shape.rotateZ(turn).translate(x, y, above));
  const { position, normal } = piece.attributes;
  const face = new Vector3();
  for (let index = 0; index < position.count; index++) {
    const [atX, atY] = [position.getX(index), position.getY(index)];
    const depth = frontDepth(atX, atY);
    position.setZ(index, position.getZ(index) + depth);
    face.fromBufferAttribute(normal, index);
    face.x -= (face.z * (frontDepth(atX + slope, atY) - depth)) / slope;
    face.y -= (face.z * (frontDepth(atX, atY + slope) - depth)) / slope;
    normal.setXYZ(index, ...face.normalize().toArray());
  }
  return piece;
}

function lapel(side: number): BufferGeometry {
  const outline = outlineShape(lapelEdge.map(([x, y]): Pair => [side * x, y]));
  const bevel = { bevelSize: 0.004, bevelThickness: 0.004, bevelSegments: 1 };
  return new ExtrudeGeometry(outline, { depth: 0.012, ...bevel });
}

const coat = (): Piece[] => [
  ["coat", "wool", shell(shells.coat)],
  ["neck", "skin", shell(shells.neck, 0.0004)],
  ["shirt-front", "shirt", onCoat(new ShapeGeometry(outlineShape(shirtFront), 16), 0, 0, 0.004)],
  ...sides.flatMap((s): Piece[] => [
    ["lapel", "wool", onCoat(lapel(s), 0, 0, 0.007)],
    ["collar", "shirt", onCoat(box(0.073, 0.1, 0.018), 0.052 * s, 0.565, 0.012, 0.38 * s)],
    ["pocket-welt", "seams", onCoat(box(0.105, 0.012, 0.012), 0.15 * s, 0.03, 0.004)],
    ["pocket-flap", "wool", onCoat(box(0.113, 0.034, 0.01), 0.15 * s, 0.018, 0.007)],
    [
      "lapel-edge",
      "seams",
      onCoat(seam([0.09 * s, 0.55, 0], [0.135 * s, 0.435, 0], [0.025 * s, 0.19, 0]), 0, 0, 0.023),
    ],
    ["back-seam", "seams", seam([0.244 * s, 0.46, -0.08], [0.206 * s, 0.27, -0.09], [0.197 * s, 0.03, -0.075])],
    ...upTo(3).map((k): Piece => {
      return ["mend", "seams", box(0.018, 0.004, 0.022), [0.25 * s, 0.405 - 0.03 * k, 0.115], [0, 0, 0.3 * s]];
    }),
  ]),
  ...upTo(4).map((k): Piece => ["button", "buttons", onCoat(ball(0.006, 0.006, 0.003), 0, 0.29 - 0.1 * k, 0.005)]),
  ["centre-seam", "seams", seam([0, 0.5, -0.139], [0, 0.32, -0.172], [0, 0.08, -0.162], [0, -0.16, -0.168])],
  ["seat", "wool", ball(0.185, 0.092, 0.14), [0, -0.16, -0.018]],
  ["belt", "leather", onCoat(box(0.34, 0.034, 0.012), 0, -0.06, 0.004)],
];

const upperSleeve = (s: number): Piece[] => [
  ["sleeve", "wool", shell(shells.sleeve)],
  ["sleeve-seam", "seams", seam([0.065 * s, -0.3, -0.014], [0.089 * s, -0.15, -0.025], [0.082 * s, -0.045, -0.039])],
];

const lowerSleeve = (s: number): Piece[] => [
  ["sleeve", "wool", shell(shells.forearm)],
  ["cuff", "shirt", new CylinderGeometry(0.047, 0.045, 0.035, 16), [0, -0.283, 0]],
  ["hand", "skin", ball(0.044, 0.064, 0.033), [0, -0.348, 0.018]],
  ...upTo(3).map((k): Piece => {
    const sinew = seam([s * (0.005 + 0.013 * k), -0.302, -0.022], [s * (0.008 + 0.015 * k), -0.36, -0.014]);
    return ["sinew", "seams", sinew];
  }),
  ...upTo(3).map((k): Piece => {
    return ["cuff-button", "buttons", ball(0.006, 0.006, 0.003), [0.052 * s, -0.255 + 0.018 * k, -0.012]];
  }),
];

const trouser = (): Piece[] => [["trouser", "wool", shell(shells.thigh)]];

const trouserAndShoe = (): Piece[] => [
  ["trouser", "wool", shell(shells.calf)],
  ["shoe", "leather", ball(0.074, 0.081, 0.08), [0, -0.38, 0.015]],
  ["toe", "leather", ball(0.08, 0.048, 0.143), [0, -0.438, 0.092]],
  ["sole", "leather", box(0.16, 0.022, 0.28), [0, -0.475, 0.065]],
  ["lacing", "seams", box(0.085, 0.008, 0.01), [0, -0.345, 0.089]],
];

function finishOf(key: Finish) {
  const { kind, ...look } = finishTable[key];
  const material = heroCostumeMaterial(kind);
  material.setValues(look);
  return material;
}

/** Turns a civilian into the Warden, who has plain skin for a face when his portrait is missing. */
export function dressWardenRig(rig: CharacterRig, portrait?: Texture): void {
  for (const joint of [...rigJoints(rig), rig.head]) undressJoint(joint);
  rig.head.clear();
  rig.head.add(buildFieldHead("warden", portrait));
  rig.root.name = "Warden-field-character-v2";
  const finishes: CostumeFinishes<Finish> = {
    wool: finishOf("wool"),
    shirt: finishOf("shirt"),
    skin: finishOf("skin"),
    leather: finishOf("leather"),
    buttons: finishOf("buttons"),
    seams: finishOf("seams"),
  };
  dressJoint(rig.torso, finishes, coat());
  sides.forEach((side, index) => {
    rig.arms[index].position.x = side * narrowShoulder;
    dressJoint(rig.arms[index], finishes, upperSleeve(side));
    dressJoint(rig.forearms[index], finishes, lowerSleeve(side));
    addFingers(rig.forearms[index], finishes.skin, side);
    dressJoint(rig.legs[index], finishes, trouser());
    dressJoint(rig.calves[index], finishes, trouserAndShoe());
  });
  mergeHeroCostume(rig);
  for (const mesh of meshesOf(rig.root)) {
    if (mesh.geometry.index) continue;
    const loose = mesh.geometry;
    mesh.geometry = weldVertices(loose);
    loose.dispose();
  }
}

const stoop = 0.03; // m that head and shoulders hang below the hero's
const motion = { speed: 0, phase: 0, forward: 1, sideways: 0, turnRate: 0 };

/** An order raises his right arm and stills his head. */
function giveOrder({ arms, forearms }: CharacterRig, weight: number): void {
  arms[1].rotation.x -= 1.05 * weight;
  arms[1].rotation.y = -0.18 * weight;
  arms[1].rotation.z += 0.2 * weight;
  forearms[1].rotation.x -= 0.3 * weight;
  arms[0].rotation.x -= 0.16 * weight;
  forearms[0].rotation.x -= 0.24 * weight;
}

function greet({ head, arms, forearms }: CharacterRig, warmth: number): void {
  head.rotation.x = 0.13 * warmth;
  head.rotation.z = -0.07 * warmth;
  arms[1].rotation.x -= 0.65 * warmth;
  arms[1].rotation.z += 0.12 * warmth;
  forearms[1].rotation.x -= 0.55 * warmth;
}

export interface WardenPose {
  intent?: EnemyIntent;
  recovering?: boolean;
  gazeYaw?: number; // rad
  reducedMotion?: boolean;
  recognition?: number; // 0 to 1, raises his hand in greeting
}

/** The gait phase counts whole cycles. */
export function poseWarden(
  rig: CharacterRig,
  time: number,
  gaitPhase: number,
  stride: number,
  pose: WardenPose = {},
): void {
  const { intent, recovering = false, gazeYaw = 0, reducedMotion = false, recognition = 0 } = pose;
  const { root, torso, head, arms, forearms } = rig;
  const gait = 2 * Math.PI * gaitPhase;
  motion.speed = 4.5 * stride;
  motion.phase = gait / 1.55;
  poseHero(rig, time, stride > 0.03, true, { motion, stride, reducedMotion });
  const order = recovering ? 0 : intentWeight(intent);
  const warmth = intent ? 0 : clampNumber(recognition, 0, 1);
  torso.rotation.x = (recovering ? 0.025 : -0.035 * order) + 0.035 * warmth;
  carryOnTrunk(rig, reducedMotion);
  head.position.y -= stoop;
  const drift = 0.018 * Math.sin(0.42 * time) * (1 - stride);
  head.rotation.set(recovering ? 0.025 : 0, reducedMotion ? 0 : gazeYaw * (1 - 0.8 * order) + drift, 0);
  sides.forEach((side, index) => {
    arms[index].position.y -= stoop;
    arms[index].rotation.set(-0.22 * side * Math.sin(gait) * stride - 0.06, 0, 0.08 * side);
    forearms[index].rotation.set(-0.12 - 0.1 * stride * Math.max(0, Math.sin(gait + index * Math.PI)), 0, 0);
  });
  giveOrder(rig, order);
  if (warmth > 0) greet(rig, warmth);
  root.updateMatrixWorld(true);
}
