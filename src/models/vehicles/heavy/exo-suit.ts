/*
 * Builds the exo suit as a tree of named groups, which the heavy animation later finds by name and
 * moves. The pelvis and both legs hang from the root, while the torso is a group of its own that
 * carries the guns, so aiming leaves the legs alone. Each leg nests knee in hip and foot in knee,
 * and a turn at one joint carries what hangs below it. Parts are placed from their own group's
 * origin with +z ahead; the paired parts of torso and guns are modelled on the +x side and then
 * mirrored.
 */
import { CylinderGeometry, type Group, type Mesh } from "three";
import { sides, type Triple, tipForward, tipSideways } from "../../../drawing/measures";
import { addNamedGroup, partMaterial } from "../../../drawing/shapes/parts";
import { addPieces, bentTube, mirrored } from "../../../drawing/shapes/pieces";
import { drum, faceted, molded, plate } from "../armor-parts";

/**
 * The sole meets the ground because 1.5 of hip height, less 0.65 of thigh and 0.6 of shin, leaves
 * the ankle at 0.25, which is how far the foot's lowest corners reach below it. The animation sets
 * the hips from the same height in each frame, so change these lengths and the foot together.
 */
export const exoSuitConfig = { hipHeight: 1.5, hipSpread: 0.57, thigh: 0.65, shin: 0.6 } as const; // m

// biome-ignore format: by where they are
const paint = {
  torso: 0x546d6b, visor: 0x69ddde, shoulder: 0xa5ad9e, belt: 0xb1bca5, frame: 0x26383d, antenna: 0x90a8a6, lamp: 0xf1cc68, joint: 0x293b40,
  arm: 0x93a49b, exhaust: 0x394e54, gun: 0x303b3d, barrel: 0xaebbb9,
  leg: 0x435354, thighPlate: 0x8d9e91, piston: 0xbac7c7, knee: 0xb2beb8, foot: 0x303c40, toe: 0x9cae9f,
} as const;

// biome-ignore format: one part a row
const torsoParts = (): Mesh[] => [
  faceted(paint.torso, [[0.5, 0, 0.36], [0.5, 0, -0.36], [0.68, 0.45, 0.56], [0.82, 0.7, 0.3], [0.82, 0.7, -0.53], [0.66, 1.35, 0.5], [0.83, 1.42, 0.25], [0.83, 1.42, -0.53], [0.55, 1.65, 0.2], [0.6, 1.65, -0.42]]),
  faceted(paint.visor, [[0.32, 0.58, 0.5], [0.28, 0.66, 0.7], [0.48, 1.15, 0.5], [0.38, 1.2, 0.74], [0.42, 1.4, 0.4], [0.3, 1.52, 0.52], [0.28, 1.64, 0.18]]),
  plate(paint.frame, [0.07, 0.6, 0.07], [0, 0.93, 0.72], [0.07, 0, 0]),
  plate(paint.frame, [0.07, 0.44, 0.07], [0, 1.37, 0.63], [-0.6, 0, 0]),
  plate(paint.frame, [0.8, 0.06, 0.07], [0, 1.2, 0.73]),
  plate(paint.belt, [1.17, 0.18, 0.3], [0, 0.42, 0.54]),
  plate(paint.shoulder, [0.72, 0.12, 0.66], [0, 1.67, -0.06]),
  plate(paint.joint, [0.62, 0.95, 0.36], [0, 0.95, -0.66]),
  ...[0.7, 0.95, 1.2].map((y) => plate(paint.visor, [0.36, 0.08, 0.06], [0, y, -0.84])),
  drum(paint.antenna, 0.025, 0.9, [-0.62, 2.04, -0.38]),
];

// biome-ignore format: one part a row
const torsoPairs = (): Mesh[] => [
  faceted(paint.shoulder, [[0.34, -0.3, 0.45], [0.34, -0.3, -0.45], [0.4, 0.12, 0.55], [0.4, 0.12, -0.55], [0.27, 0.38, 0.36], [0.27, 0.38, -0.4]], [1.2, 1.25, 0]),
  plate(paint.lamp, [0.14, 0.02, 0.7], [1.28, 1.63, -0.02]),
  plate(paint.frame, [0.5, 0.16, 0.08], [1.2, 1.22, 0.5], [0.23, 0, 0]),
  drum(paint.joint, 0.19, 0.3, [0.7, 1.6, -0.1]),
  drum(paint.lamp, 0.16, 0.15, [0.7, 1.82, -0.1]),
  drum(paint.joint, 0.34, 0.3, [0.88, 1.16, 0], tipSideways),
  drum(paint.joint, 0.2, 0.5, [1.15, 0.75, -0.05]),
  plate(paint.arm, [0.62, 0.12, 0.9], [1.15, 0.7, 0.65]),
  ...[0.55, 0.73, 0.91].map((z) => plate(paint.frame, [0.5, 0.03, 0.06], [1.15, 0.77, z])),
  drum(paint.exhaust, 0.2, 1.25, [0.48, 0.9, -0.73]),
  ...[0.45, 1.35].map((y) => drum(paint.arm, 0.22, 0.09, [0.48, y, -0.73])),
  drum(paint.frame, 0.14, 0.16, [0.48, 1.58, -0.73]),
  ...[-0.3, 0, 0.3].map((z) => drum(paint.frame, 0.052, 0.05, [1.58, 1.24, z], tipSideways)),
];

// biome-ignore format: one part a row
const gunPairs = (): Mesh[] => [
  plate(paint.gun, [0.55, 0.5, 1.8], [1.15, 0.4, 0.5]),
  molded(paint.barrel, new CylinderGeometry(0.24, 0.24, 0.16, 16), [1.46, 0.38, 0.1], tipSideways),
  drum(paint.gun, 0.1, 0.2, [1.46, 0.38, 0.1], tipSideways),
  plate(paint.gun, [0.5, 0.2, 0.1], [1.15, 0.44, 1.68]),
  ...[1, 1.15, 1.3].flatMap((x) => [
    molded(paint.barrel, new CylinderGeometry(0.065, 0.065, 0.65, 12, 1, true), [x, 0.44, 1.53], tipForward),
    drum(paint.gun, 0.062, 0.018, [x, 0.44, 1.84], tipForward),
  ]),
];

/**
 * Belongs to the leg and not to the knee, so it stays with the thigh when the shin bends. Its last
 * point, at -0.7, lies just below the knee's pivot at -0.65. The side flips x alone.
 */
function hose(side: number): Mesh {
  // biome-ignore format: from the thigh to the knee
  const path: readonly Triple[] = [[0.28, -0.15, -0.25], [0.38, -0.45, -0.29], [0.23, -0.7, -0.22]];
  return bentTube(
    partMaterial(paint.leg),
    0.022,
    path.map(([x, y, z]) => [side * x, y, z]),
    8,
    5,
  );
}

function addLeg(root: Group, side: number): void {
  const { hipHeight, hipSpread, thigh, shin } = exoSuitConfig;
  // The animation puts together the same name from the same side to find this joint, and so for
  // knee and foot; a leg without its hip or knee is not posed.
  const leg = addNamedGroup(root, `heavy-leg${side}`, side * hipSpread, hipHeight, 0);
  addPieces(leg, [
    plate(paint.leg, [0.6, 0.65, 0.65], [0, -0.31, 0]),
    plate(paint.thighPlate, [0.48, 0.45, 0.18], [0, -0.24, 0.36]),
    drum(paint.thighPlate, 0.22, 0.66, [0, -0.12, 0], tipSideways),
    hose(side),
    mirrored(drum(paint.piston, 0.07, 0.6, [0.2, -0.5, -0.33], [0.13, 0, 0])),
  ]);
  // Its origin is the lower end of the thigh, so that turning the group bends the shin about the
  // joint.
  const knee = addNamedGroup(leg, `heavy-knee${side}`, 0, -thigh, 0);
  addPieces(knee, [
    plate(paint.leg, [0.55, 0.59, 0.62], [0, -0.29, 0]),
    drum(paint.knee, 0.25, 0.14, [0, 0, 0.37], tipForward),
    drum(paint.knee, 0.16, 0.62, [0, 0, 0], tipSideways),
  ]);
  // biome-ignore format: one part a row
  addPieces(addNamedGroup(knee, `heavy-foot${side}`, 0, -shin, 0), [
    faceted(paint.foot, [[0.4, -0.25, -0.4], [0.4, -0.25, 0.85], [0.4, -0.02, -0.38], [0.38, -0.08, 0.82], [0.32, 0.22, -0.3], [0.32, 0.22, 0.35]]),
    plate(paint.toe, [0.82, 0.14, 0.34], [0, -0.02, 0.7], [0.55, 0, 0]),
    drum(paint.toe, 0.15, 0.08, [0.37 * side, 0.04, 0.05], tipSideways),
  ]);
}

export function buildExoSuit(root: Group): void {
  const { hipHeight } = exoSuitConfig;
  // The pelvis stays with the legs when the torso turns.
  addPieces(root, [plate(paint.joint, [0.7, 0.5, 0.7], [0, hipHeight - 0.15, 0])]);
  // Heights in the torso count from the hips. Its lowest corners, at 0, stand 1.5 above the
  // ground, within the pelvis, which reaches from 1.1 to 1.6.
  const torso = addNamedGroup(root, "heavy-turret", 0, hipHeight, 0);
  addPieces(torso, torsoParts(), mirrored(torsoPairs()));
  // Rests at the torso's origin because the recoil overwrites this group's z, with 0 as the
  // position of rest.
  addPieces(addNamedGroup(torso, "heavy-barrel", 0, 0, 0), mirrored(gunPairs()));
  for (const side of sides) addLeg(root, side);
}
