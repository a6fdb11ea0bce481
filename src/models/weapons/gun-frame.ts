import { type Pair, quarterTurn } from "../../drawing/measures";
import { bentTube, cylinder, type Pieces, pin, ring } from "../../drawing/shapes/pieces";
import {
  drabMaterial as drab,
  gripMaterial as grip,
  gunMetalMaterial as metal,
  brightSteelMaterial as steel,
} from "./materials";
import { block, bothSides, profile, row } from "./weapon-pieces";

// biome-ignore format: an outline
const fullStock: readonly Pair[] = [[-0.62, 0.12], [-0.38, 0.11], [-0.06, 0.02], [-0.06, -0.12], [-0.38, -0.14], [-0.62, -0.22]];
// biome-ignore format: an outline
const skeletonStock: readonly Pair[] = [[-0.62, 0.12], [-0.34, 0.12], [-0.25, 0.02], [-0.06, 0.02], [-0.06, -0.08], [-0.34, -0.08], [-0.58, -0.2], [-0.62, -0.2]];

/** A bare one is a skeleton without the cheek rest. */
export type StockStyle = "full" | "skeleton" | "bare";

function shoulderStock(style: StockStyle): Pieces {
  return [
    style === "full" ? profile(drab, 0.18, fullStock) : profile(grip, 0.18, skeletonStock),
    style === "skeleton" ? block(drab, [0.21, 0.07, 0.24], [0, 0.11, -0.47]) : [],
    cylinder(metal, 0.07, 0.4, [0, 0.01, -0.14]),
    block(metal, [0.21, 0.37, 0.05], [0, -0.045, -0.64]),
    bothSides((side) => ring(steel, 0.03, 0.007, [0.105 * side, -0.06, -0.5]).rotateY(quarterTurn)),
  ];
}

function triggerGroup(): Pieces {
  return [
    block(grip, [0.15, 0.35, 0.2], [0, -0.22, 0.02]).rotateX(-0.25),
    row(4, -0.34, 0.055, (y) => block(metal, [0.16, 0.012, 0.13], [0, y, -0.035 - 0.25 * y]).rotateX(-0.25)),
    // biome-ignore format: a path
    bentTube(metal, 0.014, [[0, -0.15, 0.05], [0, -0.32, 0.11], [0, -0.32, 0.29], [0, -0.15, 0.34]]),
    block(steel, [0.025, 0.12, 0.025], [0, -0.19, 0.2]).rotateX(-0.3),
  ];
}

/** What every gun has around a receiver of this width: stock, grip, trigger and side plates. */
export function gunFrame(width: number, stock: StockStyle = "skeleton"): Pieces {
  const flank = width / 2 + 0.01;
  return [
    shoulderStock(stock),
    triggerGroup(),
    bothSides((side) => [
      block(metal, [0.016, 0.1, 0.46], [flank * side, -0.055, 0.3]),
      block(steel, [0.022, 0.014, 0.3], [flank * side, -0.03, 0.3]),
    ]),
    row(2, 0.11, 0.38, (z) => pin(steel, 0.016, 2 * flank + 0.03, [0, -0.07, z])),
  ];
}
