/*
 * Builds a walking suit as a tree of named groups, so that its joints can be moved one by one. The
 * pelvis, the torso and both legs hang from the root, the guns hang from the torso, and each leg
 * carries a knee that carries a foot. The part lists are functions and give new pieces for each
 * suit, while the materials are shared. Coordinates in a list count from the origin of the group
 * it is added to, so torso heights start at the hip.
 */
import type { Group, Mesh } from "three";
import { addNamedGroup } from "../../scene/kit/parts";
import { sides, type Triple, upTo } from "../../scene/town/pieces";
import { addPieces, bentTube, box, cylinder, dome, mirrored, type Pieces, pin, rod } from "../pieces";
import { classicMaterials } from "./classic-parts";
import { roundLamp } from "./coachwork";
import { barrel, gunmetal, lacquer, panel, pressed } from "./heavy-parts";

/**
 * The lengths must add up: 1.5 - 0.65 - 0.6 puts the ankle at 0.25, and the sole is 0.25 below it,
 * on the ground. Whoever changes one length has to change another with it.
 */
export const exoSuitConfig = { hipHeight: 1.5, hipSpread: 0.57, thigh: 0.65, shin: 0.6 } as const; // m

/**
 * These are the very materials of the classic vehicles, so a change to one shows on both.
 */
const { chrome, trim, glass, headlamp, energy } = classicMaterials;
/**
 * Made once when the module loads, and shared by all suits.
 */
const paint = lacquer("suit-petrol-paint", 0x1f5c6e, 0.6);
const ivory = lacquer("suit-ivory-paint", 0xe6e8e0, 0.35);

// biome-ignore format: one part a row
const torsoParts = (): Pieces => [
  pressed(paint, [[0.5, 0, 0.36], [0.5, 0, -0.36], [0.68, 0.45, 0.56], [0.82, 0.7, 0.3], [0.82, 0.7, -0.53], [0.66, 1.35, 0.5], [0.83, 1.42, 0.25], [0.83, 1.42, -0.53], [0.55, 1.65, 0.2], [0.6, 1.65, -0.42]]),
  pressed(glass, [[0.4, 0.68, 0.5], [0.34, 0.72, 0.7], [0.52, 1.15, 0.5], [0.4, 1.2, 0.74], [0.46, 1.4, 0.4], [0.32, 1.52, 0.52], [0.3, 1.66, 0.18]]),
  box(energy, [0.62, 0.05, 0.05], [0, 1.17, 0.745]),
  panel(chrome, [1.2, 0.32, 0.3], [0, 0.5, 0.54]),
  box(trim, [0.6, 0.22, 0.04], [0, 0.5, 0.685]),
  [0.44, 0.5, 0.56].map((y) => box(chrome, [0.6, 0.018, 0.03], [0, y, 0.705])),
  panel(ivory, [0.72, 0.12, 0.6], [0, 1.67, -0.12]),
  panel(gunmetal, [0.62, 0.95, 0.36], [0, 0.95, -0.66]),
  [0.7, 0.95, 1.2].map((y) => box(energy, [0.36, 0.08, 0.06], [0, y, -0.84])),
  rod(gunmetal, 0.016, [-0.62, 1.5, -0.38], [-0.62, 2.49, -0.38]),
];

// biome-ignore format: one part a row
const torsoPairs = (): Pieces => [
  pressed(ivory, [[0.34, -0.3, 0.45], [0.34, -0.3, -0.45], [0.4, 0.12, 0.55], [0.4, 0.12, -0.55], [0.27, 0.38, 0.36], [0.27, 0.38, -0.4]], [1.2, 1.25, 0]),
  [1.11, 1.29].map((x) => box(paint, [0.12, 0.02, 0.66], [x, 1.645, -0.02])),
  panel(trim, [0.58, 0.27, 0.14], [1.2, 1.24, 0.49]),
  [1.07, 1.33].map((x) => roundLamp(chrome, headlamp, 0.11, [x, 1.24, 0.57])),
  roundLamp(gunmetal, headlamp, 0.09, [0.44, 0.5, 0.69]),
  rod(chrome, 0.025, [0.33, 0.68, 0.68], [0.39, 1.2, 0.72]),
  rod(chrome, 0.025, [0.39, 1.2, 0.72], [0.31, 1.53, 0.51]),
  rod(chrome, 0.025, [0.31, 1.53, 0.51], [0.29, 1.68, 0.18]),
  barrel(chrome, 0.15, 0.3, [0.7, 1.6, -0.1]),
  dome(headlamp, [0.12, 0.12, 0.12], [0.7, 1.76, -0.1]),
  pin(gunmetal, 0.34, 0.3, [0.88, 1.16, 0]),
  barrel(chrome, 0.16, 0.5, [1.15, 0.75, -0.05]),
  panel(paint, [0.62, 0.2, 0.95], [1.15, 0.66, 0.68]),
  upTo(4).map((vent) => box(trim, [0.4, 0.03, 0.06], [1.15, 0.76, 0.5 + 0.15 * vent])),
  barrel(chrome, 0.19, 1.25, [0.48, 0.9, -0.73]),
  [0.45, 1.35].map((y) => barrel(gunmetal, 0.21, 0.09, [0.48, y, -0.73])),
  barrel(trim, 0.14, 0.16, [0.48, 1.58, -0.73]),
  upTo(5).map((vent) => box(trim, [0.05, 0.2, 0.05], [1.575, 1.19, -0.26 + 0.13 * vent], [0, 0, -0.14])),
];

// biome-ignore format: one part a row
const gunPairs = (): Pieces => [
  panel(gunmetal, [0.55, 0.5, 1.7], [1.15, 0.4, 0.45]),
  pin(chrome, 0.22, 0.14, [1.46, 0.38, 0.1]),
  pin(gunmetal, 0.1, 0.18, [1.46, 0.38, 0.1]),
  [0.55, 0.8, 1.05].map((z) => pin(chrome, 0.035, 0.59, [1.15, 0.32, z])),
  box(gunmetal, [0.5, 0.2, 0.1], [1.15, 0.44, 1.68]),
  [1, 1.15, 1.3].map((x) => [cylinder(chrome, 0.065, 0.65, [x, 0.44, 1.53]), cylinder(gunmetal, 0.048, 0.018, [x, 0.44, 1.855])]),
];

/**
 * The path is written for the positive side and its x is multiplied by the side, as each leg is
 * built separately. The hose belongs to the thigh, so it keeps its shape when the knee bends,
 * although it ends at y -0.7, just below the joint at -0.65.
 */
function hose(side: number): Mesh {
  // biome-ignore format: from the thigh to the knee
  const path: readonly Triple[] = [[0.28, -0.15, -0.25], [0.38, -0.45, -0.29], [0.23, -0.7, -0.22]];
  return bentTube(
    gunmetal,
    0.022,
    path.map(([x, y, z]) => [side * x, y, z]),
    8,
    5,
  );
}

/**
 * Nests the groups so that a turn at the hip takes the knee and foot along. Each origin lies at
 * its joint, which makes a rotation of the group bend the leg there. The side goes into the names
 * and keeps the two legs apart.
 */
function addLeg(root: Group, side: number): void {
  const { hipHeight, hipSpread, thigh, shin } = exoSuitConfig;
  const leg = addNamedGroup(root, `heavy-leg${side}`, side * hipSpread, hipHeight, 0);
  // The mirroring here is about the middle of this one leg and gives it two rods, at x 0.2 and
  // -0.2.
  addPieces(leg, [
    panel(gunmetal, [0.54, 0.65, 0.6], [0, -0.31, 0]),
    panel(paint, [0.56, 0.48, 0.24], [0, -0.22, 0.3]),
    pin(chrome, 0.2, 0.64, [0, -0.12, 0]),
    hose(side),
    mirrored(barrel(chrome, 0.07, 0.6, [0.2, -0.5, -0.33], [0.13, 0, 0])),
  ]);
  const knee = addNamedGroup(leg, `heavy-knee${side}`, 0, -thigh, 0);
  // The pin is 0.62 long against a shin 0.55 wide, so its ends show by 0.035 on either side.
  addPieces(knee, [
    panel(paint, [0.55, 0.59, 0.62], [0, -0.29, 0]),
    dome(chrome, [0.22, 0.22, 0.14], [0, 0, 0.33]),
    pin(chrome, 0.16, 0.62, [0, 0, 0]),
  ]);
  // biome-ignore format: one part a row
  addPieces(addNamedGroup(knee, `heavy-foot${side}`, 0, -shin, 0), [
    pressed(gunmetal, [[0.4, -0.25, -0.4], [0.4, -0.25, 0.85], [0.4, -0.02, -0.38], [0.38, -0.08, 0.82], [0.32, 0.22, -0.3], [0.32, 0.22, 0.35]]),
    panel(ivory, [0.82, 0.14, 0.34], [0, -0.02, 0.7], [0.55, 0, 0]),
    pin(gunmetal, 0.15, 0.08, [0.37 * side, 0.04, 0.05]),
  ]);
}

export function buildExoSuit(root: Group): void {
  const { hipHeight } = exoSuitConfig;
  // The pelvis stays with the legs when the torso turns.
  addPieces(root, [panel(gunmetal, [0.7, 0.5, 0.7], [0, hipHeight - 0.15, 0])]);
  const torso = addNamedGroup(root, "heavy-turret", 0, hipHeight, 0);
  // Only the second list is mirrored. The first holds the centre parts and the thin rod at x
  // -0.62, which stands on one side alone.
  addPieces(torso, torsoParts(), mirrored(torsoPairs()));
  // The gun group shares the torso's origin, so its parts use torso coordinates. It turns with the
  // torso, and tilting it swings the guns about the hip and not about their own mounts.
  addPieces(addNamedGroup(torso, "heavy-barrel", 0, 0, 0), mirrored(gunPairs()));
  for (const side of sides) addLeg(root, side);
}
