import { Group } from "three";
import { upTo } from "../../drawing/measures";
import { assemble, cylinder, type Pieces, pin, ring } from "../../drawing/shapes/pieces";
import { gunFrame } from "./gun-frame";
import {
  brassMaterial as brass,
  drabMaterial as drab,
  gripMaterial as grip,
  gunMetalMaterial as metal,
  brightSteelMaterial as steel,
} from "./materials";
import { addMuzzleBore, aimed, block, bothSides, cone, profile, row, type WeaponDesign } from "./weapon-pieces";

// biome-ignore format: side views
const outlines = {
  rifle: [[0, -0.12], [0.03, 0.13], [0.56, 0.13], [0.72, 0.035], [0.61, -0.12]],
  machinegun: [[0, -0.13], [0, 0.12], [0.57, 0.15], [0.77, 0.07], [0.74, -0.13]],
  shotgun: [[0, -0.12], [0, 0.12], [0.49, 0.12], [0.65, 0.04], [0.57, -0.12]],
  magazine: [[0.19, -0.1], [0.42, -0.1], [0.44, -0.3], [0.39, -0.53], [0.24, -0.51], [0.21, -0.29]],
} as const;

function movingPart(name: string, pieces: Pieces): Group {
  const part = assemble(new Group(), pieces);
  part.name = name;
  return part;
}

function bolt(): Group {
  return movingPart("reciprocating-bolt", [
    block(steel, [0.022, 0.045, 0.14], [0.153, 0.035, 0.4]),
    block(steel, [0.065, 0.026, 0.032], [0.188, 0.035, 0.43]),
  ]);
}

/** From the ejection port to the muzzle. */
function barrelGroup(radius: number, boreRadius: number): Pieces {
  return [
    block(grip, [0.04, 0.075, 0.3], [0.135, 0.035, 0.35]),
    cylinder(metal, radius, 0.64, [0, 0.01, 0.98]),
    cylinder(steel, Math.max(radius, boreRadius) + 0.01, 0.04, [0, 0.01, 1.315]),
    addMuzzleBore(0, 0.01, 1.43, boreRadius, 0.2),
    block(metal, [0.07, 0.13, 0.08], [0, 0.09, 1.16]),
  ];
}

function handguardRibs(width: number, height: number, y: number): Pieces {
  return row(7, 0.69, 0.05, (z) => block(grip, [width, height, 0.016], [0, y, z]));
}

function railAndSights(y: number): Pieces {
  return [
    block(metal, [0.09, 0.04, 0.54], [0, y, 0.31]),
    row(5, 0.19, 0.08, (z) => block(steel, [0.11, 0.02, 0.035], [0, y + 0.025, z])),
    block(metal, [0.06, 0.05, 0.04], [0, y + 0.03, 0.08]),
    ring(metal, 0.04, 0.012, [0, y + 0.09, 0.08]),
    block(metal, [0.022, y - 0.04, 0.03], [0, y / 2 + 0.11, 1.16]),
  ];
}

export function rifle(): WeaponDesign {
  return {
    named: [bolt(), movingPart("removable-magazine", profile(drab, 0.16, outlines.magazine))],
    fixed: [
      profile(metal, 0.25, outlines.rifle),
      gunFrame(0.25),
      barrelGroup(0.064, 0.07),
      railAndSights(0.155),
      block(drab, [0.25, 0.23, 0.38], [0, 0, 0.84]),
      row(4, 0.72, 0.08, (z) => block(grip, [0.256, 0.035, 0.055], [0, 0.055, z])),
      handguardRibs(0.265, 0.11, -0.07),
      cylinder(steel, 0.02, 0.14, [0, 0.095, 1.08]),
    ],
  };
}

/** Droops from the feed cover down the gun's -x side. */
function cartridgeBelt(): Pieces {
  return upTo(7).map((index) => {
    const bend = 0.27 * index;
    const x = -0.18 - 0.23 * Math.sin(bend);
    const y = -0.12 + 0.24 * Math.cos(bend);
    return [
      cylinder(brass, 0.027, 0.2, [x, y, 0.36]),
      cone(steel, 0.024, 0.08, [x, y, 0.5], 8),
      block(metal, [0.07, 0.06, 0.035], [x, y, 0.34]).rotateZ(bend),
    ];
  });
}

export function machinegun(): WeaponDesign {
  return {
    named: [bolt()],
    fixed: [
      profile(metal, 0.3, outlines.machinegun),
      gunFrame(0.3),
      barrelGroup(0.09, 0.08),
      railAndSights(0.2),
      block(drab, [0.33, 0.06, 0.46], [0, 0.16, 0.33]),
      block(brass, [0.3, 0.3, 0.3], [0, -0.28, 0.54]),
      block(drab, [0.26, 0.26, 0.36], [-0.29, -0.27, 0.39]),
      block(metal, [0.28, 0.035, 0.38], [-0.29, -0.17, 0.39]),
      cartridgeBelt(),
      cylinder(steel, 0.105, 0.36, [0, 0.01, 0.93]),
      row(7, 0.78, 0.05, (z) => cylinder(grip, 0.118, 0.02, [0, 0.01, z])),
      bothSides((side) => [
        aimed(cylinder(metal, 0.022, 0.5, [0.16 * side, -0.25, 1.25]), [0.25 * side, -0.42, 0.1]),
        block(steel, [0.08, 0.025, 0.09], [0.285 * side, -0.465, 1.3]),
      ]),
    ],
  };
}

export function shotgun(): WeaponDesign {
  return {
    named: [bolt()],
    fixed: [
      profile(metal, 0.25, outlines.shotgun),
      gunFrame(0.25, "full"),
      barrelGroup(0.064, 0.09),
      cylinder(metal, 0.075, 0.16, [0, 0.01, 0.64]),
      block(steel, [0.035, 0.02, 1.2], [0, 0.125, 0.66]).rotateX(0.025),
      cylinder(steel, 0.05, 0.72, [0, -0.115, 0.94]),
      cylinder(brass, 0.058, 0.05, [0, -0.115, 1.3]),
      block(drab, [0.24, 0.2, 0.42], [0, -0.09, 0.84]),
      handguardRibs(0.25, 0.21, -0.09),
      row(4, 0.14, 0.09, (z) => aimed(cylinder(brass, 0.036, 0.23, [-0.18, 0.03, z]), [0, 1, 0])),
      block(grip, [0.095, 0.06, 0.39], [-0.175, 0.01, 0.275]),
      pin(brass, 0.018, 0.03, [0, 0.165, 1.16]),
    ],
  };
}
