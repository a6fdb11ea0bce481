import { Group } from "three";
import { rowAt } from "../../core/tables";
import type { MaterialFactory } from "./district-materials";
import { addBox, addBoxes, addCylinder, addLump, place, quarterTurn, sides, stepsBelow, upTo } from "./pieces";
import { addLink, addRing, tipForward, tipSideways } from "./shapes";
import type { Spot } from "./street-brush";
import type { TownBuild } from "./town-build";

/** Builds around the origin, no higher than an ankle: it stops nobody. */
type Prop = (prop: Group, material: MaterialFactory) => void;

const timber = 0x816f58;
const darkSteel = 0x455a60;

const suitcase: Prop = (prop, material) => {
  addBoxes(prop, [
    [material(0x7a5238), [0.8, 0.12, 0.55], [0, 0.06, 0]],
    [material(0x7a5238), [0.8, 0.05, 0.55], [0, 0.03, -0.58]],
    [material(0xc9c2a8), [0.7, 0.01, 0.45], [0, 0.06, -0.58]],
    [material(0x6d8fb0), [0.36, 0.03, 0.42], [-0.17, 0.13, 0]],
    [material(0xb88fa0), [0.42, 0.02, 0.5], [0.55, 0.02, 0.35], [0, 0.6, 0]],
  ]);
};

const bicycle: Prop = (prop, material) => {
  const paint = material(0x4f9aa8);
  for (const side of sides) {
    addRing(prop, material(0x202423), [0.33, 0.04], [0.55 * side, 0.05, 0], tipForward);
    addLink(prop, paint, [0.55 * side, 0.08, 0], [0.32 * side, 0.1, -0.55], 0.03);
    addLink(prop, paint, [-0.1, 0.08, 0], [0.32 * side, 0.1, -0.5], 0.03);
  }
  addLink(prop, paint, [-0.32, 0.1, -0.5], [0.32, 0.1, -0.5], 0.03);
  addLink(prop, material(0xc1c3b6), [0.15, 0.03, -0.72], [0.5, 0.16, -0.55], 0.025);
  addBox(prop, material(0x202423), [0.28, 0.1, 0.1], [-0.33, 0.1, -0.62]);
};

const pallet: Prop = (prop, material) => {
  for (const z of [-0.45, 0, 0.45]) addBox(prop, material(0x54483a), [1.3, 0.07, 0.1], [0, 0.035, z]);
  for (const x of stepsBelow(-0.56, 0.6, 0.28)) addBox(prop, material(timber), [0.19, 0.03, 1.05], [x, 0.085, 0]);
};

const pipes: Prop = (prop, material) => {
  for (const pipe of upTo(4)) {
    const steel = material(pipe % 2 === 0 ? 0x9e6250 : 0x899894, true);
    addCylinder(prop, steel, 0.07, 2.6, [0.2 * (pipe % 3), 0.07, 0.19 * pipe], [0, 0.03 * pipe, quarterTurn]);
  }
};

const stretcher: Prop = (prop, material) => {
  addBox(prop, material(0x4d7468), [1.9, 0.04, 0.62], [0, 0.07, 0]);
  addBox(prop, material(0xd8dfd7), [0.34, 0.06, 0.46], [-0.7, 0.12, 0]);
  addBox(prop, material(0x8d9ba8), [0.7, 0.04, 0.7], [0.5, 0.1, 0.08], [0, 0.2, 0]);
  for (const side of sides) addCylinder(prop, material(0xc1c3b6), 0.03, 2.4, [0, 0.07, 0.33 * side], tipSideways);
};

/** A coil whose loose end snakes away. */
function coil(color: number): Prop {
  return (prop, material) => {
    for (const radius of [0.14, 0.24, 0.34, 0.44]) {
      addRing(prop, material(color), [radius, 0.045], [0, 0.045, 0], tipForward);
    }
    const along = (x: number) => [x, 0.03, 0.44 + 0.3 * Math.sin(1.8 * x)] as const;
    for (const x of stepsBelow(0, 3, 0.25)) addLink(prop, material(color), along(x), along(x + 0.27), 0.04);
  };
}

const hose = coil(0x3f7f8c);
const rope = coil(0xb29c6e);

const fishTrays: Prop = (prop, material) => {
  for (const [index, color] of [0x4f7f96, 0xbfc4bb].entries()) {
    const tray = place(prop, new Group(), [0.9 * index, 0, 0.3 * index], 0.5 * index);
    addBox(tray, material(color), [0.8, 0.12, 0.52], [0, 0.06, 0]);
    addBox(tray, material(0x26383b), [0.7, 0.01, 0.42], [0, 0.12, 0]);
    for (const z of [-0.12, 0, 0.12]) addLump(tray, material(0xa9bcc0), [0.24, 0.03, 0.05], [0.5 * z, 0.13, z]);
  }
};

const oar: Prop = (prop, material) => {
  addCylinder(prop, material(0xb29468), 0.035, 1.8, [0, 0.04, 0], tipSideways);
  addBox(prop, material(0x76c6c4), [0.65, 0.03, 0.22], [1.15, 0.04, 0]);
};

const driftwood: Prop = (prop, material) => {
  const wood = material(0xa89f8c);
  addLink(prop, wood, [-1.1, 0.06, 0], [0.3, 0.07, 0.12], 0.09);
  addLink(prop, wood, [0.25, 0.07, 0.12], [1.2, 0.04, -0.15], 0.06);
  addLink(prop, wood, [0, 0.07, 0.1], [0.7, 0.04, 0.65], 0.04);
};

const coldCamp: Prop = (prop, material) => {
  addCylinder(prop, material(0x26282a), 0.42, 0.02, [0, 0.01, 0]);
  for (const angle of stepsBelow(0, 6, 0.7)) {
    addLump(prop, material(0x929891), [0.14, 0.09, 0.12], [0.5 * Math.sin(angle), 0.05, 0.5 * Math.cos(angle)]);
  }
  for (const turn of [0.4, 2]) addBox(prop, material(0x463a2c), [0.65, 0.07, 0.09], [0, 0.06, 0], [0, turn, 0]);
  for (const side of sides) {
    addBox(prop, material(side < 0 ? 0x4f7f96 : 0x8a7440), [0.65, 0.03, 1.7], [1.3 * side, 0.015, 0]);
    addCylinder(prop, material(darkSteel), 0.08, 0.62, [1.3 * side, 0.08, -0.8], tipSideways);
  }
};

// biome-ignore format: by district, what lies where
const crossingProps: readonly (readonly (readonly [Prop, ...Spot])[])[] = [
  [[bicycle, -8, 1.2, 0.7], [suitcase, 7.6, 1.6, 0.9], [suitcase, -2.4, 8.3, -0.4], [bicycle, 4, -8, 2.9], [suitcase, -7.5, -7.6, 2]],
  [[pallet, 8.4, 6.6, 0.3], [pallet, 9.3, 7.7, 0.9], [pipes, -8.4, 7.4, 0.25], [pallet, -8.4, -6.4, 0.2], [pipes, 2.4, -8.2, -0.1]],
  [[stretcher, 5.4, -5.8, 1.4], [stretcher, 6.9, -5.6, 1.6], [stretcher, 8.4, -5.9, 1.5], [hose, -9.2, -1.6, 0.2], [hose, 9.2, 2, -1.5], [stretcher, -9.2, 5.4, 1.2]],
  [[rope, 6.6, 2.6, -0.6], [rope, -6.4, -5.4, 0.5], [fishTrays, -8.8, 1.8, 0.4], [fishTrays, 3.4, -7.6, 0], [oar, -3.4, 8.6, 0.8], [fishTrays, 8.4, 7.4, 2]],
  [[coldCamp, -6.2, 4.2, 0.5], [driftwood, 7.4, -4.8, 0.4], [driftwood, -0.6, 10, 2.6], [driftwood, -5, -6.6, -0.3], [oar, 9.2, 8, 1]],
];

/** What the people of a district left lying on its crossing. */
export function addCrossingProps({ statics, material, district }: TownBuild): void {
  for (const [build, x, z, heading] of rowAt(crossingProps, district)) {
    build(place(statics, new Group(), [x, 0, z], heading), material);
  }
}
