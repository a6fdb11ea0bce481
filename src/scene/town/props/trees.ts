import {
  type BufferGeometry,
  Color,
  CylinderGeometry,
  DoubleSide,
  Float32BufferAttribute,
  Group,
  type IUniform,
  Mesh,
  MeshDepthMaterial,
  MeshStandardMaterial,
  PlaneGeometry,
  RGBADepthPacking,
  type Texture,
} from "three";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import type { Point } from "../../../core/geometry";
import { seededRandom } from "../../../core/random";
import { furnitureSites } from "../../../core/street/district-layout";
import { quarterTurn, sides, stepsBelow, type Triple, upTo } from "../../../drawing/measures";
import { thinBeforeHero } from "../../../drawing/shaders/hero-window";
import { patchShader, type ShaderPatch } from "../../../drawing/shaders/shader-patch";
import { batchStatic } from "../../../drawing/shapes/batching";
import { addShape, span } from "../../../drawing/shapes/placing";
import { fillPath, strokePath, traceLine } from "../../../drawing/surfaces/atlas";
import { type Brush, paintTexture } from "../../../drawing/surfaces/canvas";

const treeConfig = { seed: 4721, limbs: 7, leavesPerLimb: 70, taper: 0.52, bark: 0x5b6050 } as const;
const treeSpots = furnitureSites;

const unitLimb = new CylinderGeometry(treeConfig.taper, 1, 1, 7);

const windSway = /* glsl */ `
  transformed.x += 0.045 * sin(1.7 * position.x + 0.8 * position.z + 1.2 * windTime);
  transformed.z += 0.03 * sin(2.1 * position.y + 0.85 * windTime);
`;

function paintVeins(brush: Brush): void {
  traceLine(brush, [
    [64, 14],
    [64, 244],
  ]);
  for (const y of stepsBelow(45, 222, 23)) {
    const reachAtEnds = y < 70 ? 22 : 23;
    const reach = y < 70 || y > 185 ? reachAtEnds : 39;
    for (const side of sides) {
      brush.moveTo(64, y + 13);
      brush.quadraticCurveTo(64 + 18 * side, y, 64 + reach * side, y - 13);
    }
  }
  strokePath(brush, "#778957", 2);
}

function leafTexture(): Texture {
  return paintTexture(128, 256, (brush) => {
    const green = brush.createLinearGradient(20, 0, 110, 200);
    green.addColorStop(0, "#b7c88b");
    green.addColorStop(0.45, "#d6dba5");
    green.addColorStop(1, "#6e8959");
    traceLine(brush, [[64, 5]]);
    brush.bezierCurveTo(124, 61, 118, 176, 64, 245);
    brush.bezierCurveTo(8, 179, 4, 68, 64, 5);
    fillPath(brush, green);
    strokePath(brush, "#657347", 2);
    paintVeins(brush);
  });
}

function growLeaf([x, y, z]: Triple, draw: () => number): BufferGeometry {
  const distance = 0.9 * Math.sqrt(draw());
  const angle = 2 * Math.PI * draw();
  const rise = 1.05 * (draw() - 0.5);
  const leaf = new PlaneGeometry(0.16 + 0.15 * draw(), 0.3 + 0.19 * draw())
    .rotateX(1.5 * (draw() - 0.5) - quarterTurn)
    .rotateY(6.28 * draw())
    .rotateZ(0.6 * (draw() - 0.5))
    .translate(x + distance * Math.cos(angle), y + rise, z + distance * Math.sin(angle));
  const color = new Color().setHSL(0.2 + 0.09 * draw(), 0.2 + 0.18 * draw(), 0.23 + 0.2 * draw());
  const cornerColors = upTo(leaf.attributes.position.count).flatMap(() => color.toArray());
  return leaf.setAttribute("color", new Float32BufferAttribute(cornerColors, 3));
}

type AddLimb = (from: Triple, to: Triple, radius: number) => void;

/** Grows the wood, and answers the leaves. */
function growTree({ x, z }: Point, index: number, addLimb: AddLimb, draw: () => number): BufferGeometry[] {
  const height = 3.8 + 0.65 * draw();
  const lean = (draw() - 0.5) * 0.45;
  addLimb([x, 0.3, z], [x + lean, height, z + 0.12], 0.14);
  return upTo(treeConfig.limbs).flatMap((limb) => {
    const outX = Math.sin(2.4 * limb + index);
    const outZ = Math.cos(2.4 * limb + index);
    const reach = 0.8 + 0.85 * draw();
    const tip: Triple = [x + reach * outX, height - 0.65 + 0.65 * draw(), z + reach * outZ];
    addLimb([x + lean / 2, 1.8 + 0.3 * limb, z], tip, 0.052);
    addLimb(tip, [tip[0] + 0.37 * outX, tip[1] + 0.42, tip[2] + 0.37 * outZ], 0.024);
    return upTo(treeConfig.leavesPerLimb).map(() => growLeaf(tip, draw));
  });
}

function buildCanopy(leaves: BufferGeometry[], map: Texture, windTime: IUniform<number>): Mesh {
  const wind: ShaderPatch = {
    key: "street-leaves-wind-v1",
    uniforms: { windTime },
    vertex: { head: "uniform float windTime;", begin_vertex: windSway },
  };
  const cutOut = { map, alphaTest: 0.5, side: DoubleSide };
  const material = new MeshStandardMaterial({ ...cutOut, vertexColors: true, roughness: 0.96 });
  const canopy = new Mesh(mergeGeometries(leaves), thinBeforeHero(patchShader(material, wind)));
  canopy.name = "wind-stirred-leaves";
  canopy.customDepthMaterial = patchShader(new MeshDepthMaterial({ ...cutOut, depthPacking: RGBADepthPacking }), wind);
  canopy.castShadow = canopy.receiveShadow = true;
  canopy.userData.skipAmbientOcclusion = true;
  return canopy;
}

/** All the street's trees in two meshes: the wood, and the leaves that the wind moves. */
export class StreetTrees extends Group {
  readonly time: IUniform<number> = { value: 0 };

  constructor(spots: readonly Point[] = treeSpots, leaf: Texture = leafTexture()) {
    super();
    this.name = "branch-and-leaf-street-trees";
    const draw = seededRandom(treeConfig.seed);
    const wood = new Group();
    const bark = thinBeforeHero(new MeshStandardMaterial({ color: treeConfig.bark, roughness: 1 }));
    const addLimb: AddLimb = (from, to, radius) =>
      span(addShape(wood, unitLimb, bark, [radius, 1, radius], from), from, to);
    const leaves = spots.flatMap((spot, index) => growTree(spot, index, addLimb, draw));
    batchStatic(wood, this);
    this.add(buildCanopy(leaves, leaf, this.time));
  }

  update(time: number, reducedMotion: boolean): void {
    this.time.value = reducedMotion ? 0 : time;
  }
}
