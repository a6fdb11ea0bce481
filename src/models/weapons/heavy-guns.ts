import { type Material, SphereGeometry } from "three";
import { transitionerGearNames } from "../../core/tables";
import { bentTube, cylinder, type Pieces, pin, ring, solid } from "../../drawing/shapes/pieces";
import { gunFrame, type StockStyle } from "./gun-frame";
import {
  brassMaterial as brass,
  drabMaterial as drab,
  energyCellMaterial as glow,
  gripMaterial as grip,
  gunMetalMaterial as metal,
  brightSteelMaterial as steel,
} from "./materials";
import { aimed, block, bothSides, cone, profile, row, type WeaponDesign } from "./weapon-pieces";

const cellRow = { from: 0.04, step: 0.16 } as const; // z of the transitioner's cells

function boxReceiver(material: Material = metal, width = 0.26, stock?: StockStyle): Pieces {
  return [block(material, [width, 0.28, 0.78], [0, 0, 0.38]), gunFrame(width, stock)];
}

/** The fins, coils and core that both energy guns carry. */
function energyWorks(width: number, coilRadius: number, core: { y: number; z: number }): Pieces {
  return [
    bothSides((side) => [
      block(drab, [0.03, 0.13, 0.62], [(width / 2) * side, 0.07, 0.38]),
      row(6, 0.58, 0.04, (z) => block(metal, [0.08, 0.24, 0.016], [(width / 2 + 0.02) * side, 0, z])),
    ]),
    block(metal, [0.17, 0.12, 0.2], [0, core.y, core.z]),
    aimed(cylinder(glow, 0.055, 0.04, [0, core.y + 0.07, core.z]), [0, 1, 0]),
    [0.83, 1.04, 1.24].map((z) => ring(steel, coilRadius, 0.026, [0, 0, z])),
  ];
}

export function plasma(): WeaponDesign {
  return {
    fixed: [
      boxReceiver(),
      energyWorks(0.26, 0.118, { y: 0.23, z: 0.22 }),
      cylinder(steel, 0.11, 0.85, [0, 0, 1.05]),
      [0.935, 1.14].map((z) => cylinder(glow, 0.116, 0.06, [0, 0, z])),
      bothSides((side) => [
        row(4, 0.13, 0.115, (z) => block(glow, [0.08, 0.13, 0.07], [0.19 * side, 0.06, z])),
        block(metal, [0.11, 0.03, 0.48], [0.185 * side, -0.01, 0.3]),
      ]),
      // biome-ignore format: an outline
      profile(metal, 0.13, [[0.02, 0.12], [0.08, 0.2], [0.7, 0.2], [0.92, 0.14], [0.92, 0.12]]),
      cylinder(glow, 0.16, 0.12, [0, 0, 1.5]),
      [1.43, 1.56].map((z) => ring(metal, 0.155, 0.026, [0, 0, z])),
      cylinder(grip, 0.07, 0.02, [0, 0, 1.56]),
      block(steel, [0.18, 0.12, 0.62], [0, -0.17, 0.8]),
    ],
  };
}

export function transitioner(): WeaponDesign {
  const cells = transitionerGearNames.map((_, gear) => {
    const cell = block(glow, [0.34, 0.1, 0.1], [0, 0.26, cellRow.from + gear * cellRow.step]);
    cell.name = `charge-${gear}`;
    return cell;
  });
  return {
    named: cells,
    fixed: [
      boxReceiver(drab, 0.43),
      energyWorks(0.43, 0.135, { y: 0.17, z: 0.88 }),
      row(cells.length, cellRow.from, cellRow.step, (z) => block(metal, [0.39, 0.1, 0.13], [0, 0.18, z])),
      bothSides((side) => [
        cylinder(steel, 0.09, 0.7, [0.15 * side, 0, 0.94]),
        block(grip, [0.07, 0.15, 0.4], [0.245 * side, 0, 1.02]),
        block(glow, [0.02, 0.035, 0.3], [0.28 * side, 0, 1.02]),
      ]),
      cylinder(metal, 0.2, 0.15, [0, 0, 1.3]),
      cylinder(glow, 0.135, 0.06, [0, 0, 1.39]),
      ring(steel, 0.165, 0.024, [0, 0, 1.39]),
    ],
  };
}

export function rocket(): WeaponDesign {
  const axis = 0.1;
  return {
    fixed: [
      boxReceiver(metal, 0.26, "bare"), // before the tube's end a cheek rest would be a loose block
      cylinder(drab, 0.27, 1.9, [0, axis, 0.53]),
      [-0.42, 1.48].map((z) => [ring(steel, 0.275, 0.028, [0, axis, z]), cylinder(grip, 0.25, 0.02, [0, axis, z])]),
      [-0.34, 1.4].map((z) => cylinder(metal, 0.3, 0.12, [0, axis, z])),
      row(3, 0.02, 0.48, (z) => cylinder(metal, 0.283, 0.06, [0, axis, z])),
      cylinder(brass, 0.275, 0.07, [0, axis, 1.25]),
      cone(brass, 0.19, 0.3, [0, axis, 1.63]),
      block(brass, [0.14, 0.16, 0.24], [0.29, 0.22, 0.62]),
      cylinder(metal, 0.06, 0.42, [0.36, 0.33, 0.62]),
      cylinder(glow, 0.045, 0.44, [0.36, 0.33, 0.62]),
      // biome-ignore format: a path
      bentTube(grip, 0.028, [[0, 0.35, 0.04], [0, 0.5, 0.11], [0, 0.5, 0.41], [0, 0.35, 0.48]]),
      block(grip, [0.13, 0.32, 0.14], [0, -0.3, 0.85]),
      row(5, 0.6, 0.07, (z) => block(grip, [0.04, 0.18, 0.035], [-0.262, axis, z])),
      bothSides((side) => block(metal, [0.16, 0.025, 0.24], [0.3 * side, axis, 1.24]).rotateY(0.35 * side)),
    ],
  };
}

function fuelTank(x: number): Pieces {
  return [
    cylinder(brass, 0.13, 0.62, [x, -0.19, 0.48]),
    [0.17, 0.79].map((z) => solid(brass, new SphereGeometry(0.13, 20, 8).scale(1, 1, 0.6), [x, -0.19, z])),
    [0.3, 0.66].map((z) => cylinder(metal, 0.137, 0.04, [x, -0.19, z])),
    cylinder(steel, 0.035, 0.86, [x, -0.19, 0.48]),
  ];
}

export function flamethrower(): WeaponDesign {
  return {
    fixed: [
      boxReceiver(),
      cylinder(metal, 0.15, 0.7, [0, 0, 0.98]),
      row(4, 0.85, 0.115, (z) => ring(steel, 0.155, 0.022, [0, 0, z])),
      cone(brass, 0.19, 0.36, [0, 0, 1.33]).rotateY(Math.PI),
      cylinder(grip, 0.155, 0.012, [0, 0, 1.51]),
      ring(brass, 0.18, 0.02, [0, 0, 1.51]),
      cylinder(steel, 0.022, 0.42, [0, -0.21, 1.28]),
      cone(glow, 0.04, 0.16, [0, -0.21, 1.57], 8),
      bothSides((side) => fuelTank(0.2 * side)),
      // biome-ignore format: a path
      bentTube(grip, 0.03, [[0.21, -0.2, 0.08], [0.34, -0.3, 0.08], [0.38, -0.38, 0.5], [0.32, -0.32, 0.9], [0.22, -0.23, 0.94], [0.03, -0.18, 1.08]]),
      // biome-ignore format: a path
      bentTube(brass, 0.022, [[0, 0.12, 0.3], [0, 0.23, 0.38], [0, 0.23, 0.7], [0, 0.13, 0.78]]),
      pin(brass, 0.075, 0.07, [0, 0.2, 0.16]),
      pin(steel, 0.055, 0.08, [0, 0.2, 0.16]),
    ],
  };
}
