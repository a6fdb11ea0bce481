/*
 * Builds the tank from a hull on the root, a turret group with the gun in a group inside it, and a
 * belt of links for each side. Turret and gun groups sit at the root's origin, so heights in all
 * three count from the ground and +z is ahead. Paired parts are modelled on the +x side and
 * mirrored, while the belts are built singly because each runs at its own pace. The group names
 * are what the heavy animation looks for.
 */
import { CylinderGeometry, type Group, type Mesh, TorusGeometry } from "three";
import { sides, tipForward, tipSideways, upTo } from "../../../drawing/measures";
import { addNamedGroup } from "../../../drawing/shapes/parts";
import { addPieces, mirrored } from "../../../drawing/shapes/pieces";
import { place } from "../../../drawing/shapes/placing";
import { drum, faceted, molded, plate } from "../armor-parts";
import { buildTrackBelt } from "./track-belt";

// biome-ignore format: by where they are
const paint = {
  hull: 0x77845b, glacis: 0x96a286, slat: 0x9eaa92, skirt: 0x869578, stowage: 0x465849, lamp: 0xe3d8ad, track: 0x303631, wheel: 0x626b52,
  turret: 0x8a9468, roof: 0x9da98b, cupola: 0x444e3e, hatch: 0x223b40, antenna: 0x6d8784, launcher: 0x313f39, gun: 0x464e39, brake: 0x3b4235,
} as const;
/**
 * The wheels and the belts share this centre. Its height equals the belt's bend of 0.44 plus half
 * of a link's 0.1, so a change to the belt's bend or thickness calls for a new height here.
 */
const beltCentre = { x: 1.5, y: 0.49 } as const; // m

/**
 * Takes the cylinder's top radius first and then its bottom one. The fixed 1.65 is the height of
 * the gun's axis, which the plates of the barrel repeat.
 */
function roundPart(color: number, radii: readonly [number, number], length: number, z: number): Mesh {
  return molded(color, new CylinderGeometry(...radii, length, 16), [0, 1.65, z], tipForward);
}

/**
 * Wheel, dark disc and hub share one axis and step outwards so that no faces coincide: the wheel
 * ends at x 1.83, the disc at 1.84 and the hub at 1.88. A radius of 0.38 gives a disc of 0.289 and
 * a hub of 0.16.
 */
function roadWheel(radius: number, z: number): Mesh[] {
  const { y } = beltCentre;
  return [
    molded(paint.wheel, new CylinderGeometry(radius, radius, 0.56, 18), [1.55, y, z], tipSideways),
    molded(paint.track, new CylinderGeometry(0.76 * radius, 0.76 * radius, 0.02, 18), [1.83, y, z], tipSideways),
    drum(paint.skirt, 0.42 * radius, 0.1, [1.83, y, z], tipSideways),
  ];
}

// biome-ignore format: one part a row
const hullParts = (): Mesh[] => [
  faceted(paint.hull, [[1.15, 0.3, 1.6], [1.15, 0.3, -1.8], [1.4, 0.95, 2.15], [1.4, 0.95, -2.15], [1.4, 1.2, 1.35], [1.3, 1.3, 1.15], [1.4, 1.2, -2.15], [1.3, 1.3, -2.05]]),
  plate(paint.glacis, [1.6, 0.1, 0.9], [0, 1.13, 1.66], [0.337, 0, 0]),
  plate(paint.track, [0.7, 0.1, 0.14], [0, 1.33, 1.13]),
  plate(paint.track, [0.92, 0.04, 0.74], [0, 1.3, -1.58]),
  ...upTo(6).map((slat) => plate(paint.slat, [0.065, 0.07, 0.66], [-0.37 + 0.15 * slat, 1.32, -1.58])),
  ...upTo(4).map((link) => plate(paint.stowage, [0.68, 0.07, 0.13], [0, 1.27 - 0.056 * link, 1.44 + 0.16 * link], [0.337, 0, 0])),
];

// biome-ignore format: one part a row
const hullPairs = (): Mesh[] => [
  plate(paint.track, [0.5, 0.76, 3.6], [1.48, beltCentre.y, 0]),
  ...[-0.84, 0, 0.84].flatMap((z) => roadWheel(0.38, z)),
  ...[-1.68, 1.68].flatMap((z) => roadWheel(0.36, z)),
  ...upTo(4).map((skirt) => plate(paint.skirt, [0.42, 0.3, 0.68], [1.42, 1.15, -1.35 + 0.73 * skirt], [0, 0, -0.2])),
  ...upTo(6).map((bolt) => drum(paint.glacis, 0.035, 0.04, [1.16, 1.31, -1.9 + 0.58 * bolt])),
  plate(paint.track, [0.44, 0.25, 0.3], [1.05, 1.06, 2]),
  plate(paint.lamp, [0.34, 0.18, 0.12], [1.05, 1.06, 2.12]),
  molded(paint.skirt, new TorusGeometry(0.085, 0.024, 6, 14), [0.7, 0.84, 2.12]),
  plate(paint.stowage, [0.53, 0.22, 0.78], [0.8, 1.34, -1.58]),
  drum(paint.stowage, 0.22, 0.8, [0.62, 1.02, -2.22], tipSideways),
  ...[0.38, 0.86].map((x) => drum(paint.track, 0.235, 0.05, [x, 1.02, -2.22], tipSideways)),
];

// biome-ignore format: one part a row
const turretParts = (): Mesh[] => [
  molded(paint.launcher, new CylinderGeometry(0.88, 0.88, 0.2, 20), [0, 1.35, 0]),
  faceted(paint.turret, [[0.42, 1.42, 0.95], [0.85, 1.42, 0.4], [0.8, 1.48, -1.1], [0.48, 1.62, 1.08], [1.02, 1.62, 0.42], [0.95, 1.62, -1.33], [0.4, 1.92, 0.72], [0.8, 1.94, 0.3], [0.78, 1.94, -1.25]]),
  faceted(paint.roof, [[0.36, 1.92, 0.64], [0.74, 1.92, 0.26], [0.72, 1.92, -1.18], [0.33, 1.98, 0.58], [0.69, 1.98, 0.23], [0.67, 1.98, -1.13]]),
  plate(paint.cupola, [0.62, 0.46, 0.5], [0, 1.66, 0.98]),
  molded(paint.cupola, new CylinderGeometry(0.36, 0.42, 0.18, 16), [0.3, 2.05, -0.4]),
  molded(paint.turret, new CylinderGeometry(0.22, 0.3, 0.07, 16), [0.3, 2.17, -0.4]),
  plate(paint.hatch, [0.26, 0.16, 0.39], [-0.36, 2.05, 0.1]),
  plate(paint.cupola, [0.42, 0.06, 0.5], [-0.38, 2, -0.55]),
  plate(paint.cupola, [1.5, 0.3, 0.3], [0, 1.76, -1.42]),
  drum(paint.antenna, 0.025, 1.5, [-0.6, 2.4, -0.95]),
];

// biome-ignore format: one part a row
const turretPairs = (): Mesh[] => [
  ...upTo(3).map((tube) => drum(paint.launcher, 0.1, 0.36, [0.98, 1.8, -0.2 + 0.23 * tube], [0, 0, -0.62])),
  plate(paint.cupola, [0.16, 0.24, 0.66], [0.94, 1.74, -0.82], [0, 0, 0.45]),
];

/**
 * The tube runs from z 0.45 to 3.55 and ends inside the muzzle block, which reaches from 3.4 to
 * 3.8. The last disc is the bore: centred at 3.803 and 0.012 thick, it stands 0.009 proud of the
 * block, where it would otherwise be hidden.
 */
const barrelParts = (): Mesh[] => [
  roundPart(paint.gun, [0.14, 0.18], 3.1, 2),
  roundPart(paint.brake, [0.2, 0.21], 0.5, 2.3),
  plate(paint.brake, [0.45, 0.4, 0.4], [0, 1.65, 3.6]),
  plate(paint.track, [0.47, 0.2, 0.18], [0, 1.65, 3.6]),
  drum(paint.track, 0.145, 0.012, [0, 1.65, 3.803], tipForward),
];

export function buildTank(root: Group): void {
  addPieces(root, hullParts(), mirrored(hullPairs()));
  // Turns about the root's vertical axis, so the turret's ring has to stay centred on x 0 and z 0.
  const turret = addNamedGroup(root, "heavy-turret", 0, 0, 0);
  addPieces(turret, turretParts(), mirrored(turretPairs()));
  // Nested in the turret to turn with it, and left at zero because the recoil overwrites its z.
  addPieces(addNamedGroup(turret, "heavy-barrel", 0, 0, 0), barrelParts());
  // Each belt needs link positions of its own, and carries its side in its name for the animation
  // to tell which way a turn drives it.
  for (const side of sides) place(root, buildTrackBelt(side), [side * beltCentre.x, beltCentre.y, 0]);
}
