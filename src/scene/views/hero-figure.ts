import { Group } from "three";
import { sides } from "../../drawing/measures";
import { addBoxPart, addNamedGroup, type PartMesh } from "../../drawing/shapes/parts";

type Box = readonly [x: number, y: number, z: number, sizeX: number, sizeY: number, sizeZ: number, color: number];

const strideConfig = { cadence: 13, bob: 0.07, swing: 0.55, hipHeight: 0.72 } as const; // rad/s, m, rad, m

const visor: Box = [0, 1.86, 0.23, 0.43, 0.19, 0.12, 0x80d4e2];
const middleParts: Readonly<Record<string, Box>> = {
  torso: [0, 1.1, 0, 0.68, 0.72, 0.48, 0x345c75],
  chestPlate: [0, 1.19, 0.27, 0.54, 0.5, 0.15, 0xc7a96c],
  head: [0, 1.77, 0, 0.45, 0.48, 0.42, 0xd1b49a],
  hair: [0, 1.99, -0.04, 0.52, 0.17, 0.47, 0x36504e],
  backpack: [0, 1.43, -0.34, 0.56, 0.62, 0.22, 0x263e47],
  belt: [0, 0.79, 0, 0.72, 0.12, 0.52, 0x222e33],
  visorBand: [0, 1.8, 0.225, 0.4, 0.13, 0.06, 0x8bd4db],
  helmet: [0, 2.01, 0.01, 0.56, 0.23, 0.52, 0x405d64],
};
/** These and the legs' parts stand on both sides. */
const pairedParts: Readonly<Record<string, Box>> = {
  shoulderPad: [0.42, 1.39, 0.02, 0.3, 0.21, 0.39, 0x76969e],
  shoulderLamp: [0.43, 1.4, 0.23, 0.2, 0.06, 0.06, 0xe8d5a1],
  pouch: [0.23, 1.03, 0.38, 0.17, 0.28, 0.13, 0xa8ad83],
};
const limbColors = { sleeve: 0x789283, glove: 0xc3bda3, trouser: 0x343f42, boot: 0x1f2d35 } as const;
const armParts: Readonly<Record<string, Box>> = {
  leftArm: [-0.43, 1.18, 0.21, 0.22, 0.57, 0.24, limbColors.sleeve],
  rightArm: [0.43, 1.18, 0.3, 0.22, 0.57, 0.24, limbColors.sleeve],
  leftGlove: [-0.4, 0.93, 0.32, 0.22, 0.18, 0.24, limbColors.glove],
  rightGlove: [0.4, 0.93, 0.32, 0.22, 0.18, 0.24, limbColors.glove],
};
const legParts: Readonly<Record<string, Box>> = {
  leg: [0.2, 0.4, 0, 0.27, 0.65, 0.3, limbColors.trouser],
  boot: [0.22, 0.13, 0.12, 0.32, 0.24, 0.53, limbColors.boot],
};

function addPart(parent: Group, [x, y, ...rest]: Box, side = 1): PartMesh {
  return addBoxPart(parent, x * side, y - parent.position.y, ...rest);
}

/** Rovan in boxes: the street's hero when there are no characters. */
export class HeroFigure {
  readonly root = new Group();
  private readonly leftLeg = this.addLeg(-1);
  private readonly rightLeg = this.addLeg(1);

  constructor() {
    for (const part of Object.values(middleParts)) addPart(this.root, part);
    for (const part of Object.values(pairedParts)) for (const side of sides) addPart(this.root, part, side);
    const glass = addPart(this.root, visor);
    glass.material = glass.material.clone();
    glass.material.metalness = 0.7;
    for (const part of Object.values(armParts)) addPart(this.root, part);
  }

  /** Swings the legs, and answers how high the step lifts the body. */
  stride(time: number, moving: boolean): number {
    const step = moving ? Math.sin(strideConfig.cadence * time) : 0;
    this.leftLeg.rotation.x = step * strideConfig.swing;
    this.rightLeg.rotation.x = -step * strideConfig.swing;
    return Math.abs(step) * strideConfig.bob;
  }

  /** It turns at the hip. */
  private addLeg(side: number): Group {
    const leg = addNamedGroup(this.root, "leg", 0, strideConfig.hipHeight, 0);
    for (const part of Object.values(legParts)) addPart(leg, part, side);
    return leg;
  }
}
