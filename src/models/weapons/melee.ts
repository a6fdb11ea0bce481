import { IcosahedronGeometry, MathUtils, type Mesh, Shape } from "three";
import { bentTube, cylinder, outlineShape, type Pieces, pin, solid } from "../../drawing/shapes/pieces";
import {
  brassMaterial as brass,
  drabMaterial as drab,
  gripMaterial as grip,
  gunMetalMaterial as metal,
  brightSteelMaterial as steel,
} from "./materials";
import { createSawChain } from "./moving-parts";
import { aimed, around, block, bothSides, cone, profile, row, sheet, type WeaponDesign } from "./weapon-pieces";

// biome-ignore format: the saw's motor from the side, the others from above
const outlines = {
  halfBlade: [[0, 0.29], [0, 1.78], [0.12, 1.38], [0.1, 0.29]],
  axeSpike: [[-0.14, 1.15], [-0.36, 1.25], [-0.14, 1.35]],
  motor: [[-0.19, -0.13], [-0.13, 0.13], [0.23, 0.18], [0.43, 0.07], [0.39, -0.14]],
} as const;

const keenEdge = 0.1; // share of a sheet's thickness

/** Grinds a sheet to a wedge, from its full thickness at one x to an edge at another. */
function honed(blade: Mesh, spine: number, edge: number): Mesh {
  const { position } = blade.geometry.attributes;
  for (let corner = 0; corner < position.count; corner++) {
    const share = MathUtils.mapLinear(position.getX(corner), spine, edge, 1, keenEdge);
    position.setY(corner, position.getY(corner) * share);
  }
  blade.geometry.computeVertexNormals();
  return blade;
}

function wrappedGrip(length = 0.7): Pieces {
  return [
    cylinder(grip, 0.065, length, [0, 0, length / 2 - 0.23]),
    row(7, -0.13, 0.043, (z) => cylinder(metal, 0.072, 0.014, [0, 0, z])),
  ];
}

export function sword(): WeaponDesign {
  return {
    fixed: [
      wrappedGrip(0.5), // ends in the guard: it is thicker than the blade
      [0, Math.PI].map((roll) => honed(sheet(steel, 0.035, outlineShape(outlines.halfBlade)), 0, 0.13).rotateZ(roll)),
      block(metal, [0.03, 0.06, 1.05], [0, 0, 0.85]),
      block(metal, [0.52, 0.14, 0.13], [0, 0, 0.26]),
      bothSides((side) => block(brass, [0.06, 0.15, 0.17], [0.26 * side, 0, 0.275])),
      solid(brass, new IcosahedronGeometry(0.1), [0, 0, -0.27]),
    ],
  };
}

export function axe(): WeaponDesign {
  const head = new Shape().moveTo(-0.15, 1.08).lineTo(0.36, 0.99).quadraticCurveTo(0.6, 1.28, 0.39, 1.56);
  const edge = new Shape().moveTo(0.36, 0.95).quadraticCurveTo(0.7, 1.28, 0.39, 1.6);
  return {
    fixed: [
      wrappedGrip(),
      cylinder(drab, 0.065, 0.93, [0, 0, 0.935]),
      cylinder(steel, 0.082, 0.06, [0, 0, -0.23]),
      cylinder(brass, 0.078, 0.14, [0, 0, 0.98]),
      cylinder(metal, 0.09, 0.42, [0, 0, 1.26]),
      honed(sheet(metal, 0.1, head.lineTo(-0.15, 1.42)), 0, 0.54),
      honed(sheet(steel, 0.115, edge.lineTo(0.31, 1.56).quadraticCurveTo(0.36, 1.28, 0.28, 0.99)), 0.1, 0.54),
      honed(sheet(steel, 0.08, outlineShape(outlines.axeSpike)), -0.14, -0.37),
      [1.17, 1.35].map((z) => aimed(cylinder(brass, 0.024, 0.19, [0, 0, z]), [0, 1, 0])),
    ],
  };
}

export function mace(): WeaponDesign {
  const ball = new IcosahedronGeometry(0.3, 1);
  ball.computeVertexNormals(); // flat, since it has no index
  const studs = (side: number) =>
    around(4, (x, y) => aimed(cone(steel, 0.06, 0.18, [0.23 * x, 0.23 * y, 1.3 + 0.25 * side], 4), [x, y, 1.1 * side]));
  return {
    fixed: [
      wrappedGrip(),
      cylinder(steel, 0.07, 1.1, [0, 0, 0.7]),
      cylinder(metal, 0.09, 0.07, [0, 0, -0.23]),
      cylinder(metal, 0.11, 0.14, [0, 0, 1.03]),
      solid(metal, ball, [0, 0, 1.3]),
      around(8, (x, y) => aimed(cone(steel, 0.08, 0.27, [0.31 * x, 0.31 * y, 1.3], 4), [x, y, 0]).translateZ(0.06)),
      bothSides(studs),
      cone(steel, 0.08, 0.2, [0, 0, 1.66], 4),
    ],
  };
}

export function chainsaw(): WeaponDesign {
  return {
    named: [createSawChain(steel)],
    fixed: [
      wrappedGrip(),
      profile(brass, 0.4, outlines.motor),
      block(grip, [0.5, 0.1, 0.27], [0, 0.19, 0.08]),
      // biome-ignore format: a path
      bentTube(grip, 0.032, [[-0.22, -0.1, 0.26], [-0.31, 0.1, 0.3], [-0.22, 0.34, 0.35], [0.22, 0.34, 0.35], [0.31, 0.1, 0.3], [0.22, -0.1, 0.26]]),
      // biome-ignore format: a path
      bentTube(grip, 0.04, [[0, 0.18, -0.03], [0, 0.19, -0.28], [0, 0.04, -0.48], [0, -0.1, -0.43], [0, -0.1, -0.16]]),
      block(metal, [0.28, 0.09, 1.15], [0, 0, 0.92]),
      block(steel, [0.13, 0.1, 0.9], [0, 0, 0.94]),
      row(3, 0.62, 0.36, (z) => aimed(cylinder(grip, 0.028, 0.106, [0, 0, z]), [0, 1, 0])),
      bothSides((side) => [
        block(metal, [0.04, 0.2, 0.42], [0.215 * side, 0, 0.1]),
        row(4, -0.005, 0.07, (z) => block(grip, [0.02, 0.13, 0.03], [0.232 * side, 0, z])),
      ]),
      [-0.07, 0.27].map((z) => pin(steel, 0.022, 0.49, [0, -0.05, z])),
    ],
  };
}
