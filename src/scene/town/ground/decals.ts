import { Mesh, MeshStandardMaterial, type Texture } from "three";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import { seededRandom } from "../../../core/random";
import { type Pair, quarterTurn, sides, stepsBelow, upTo } from "../../../drawing/measures";
import { drawOrder } from "../../../drawing/pools/instance-pool";
import {
  atlasCellPlane,
  fillPolygon,
  frameRect,
  paintCells,
  strokePath,
  traceLine,
} from "../../../drawing/surfaces/atlas";
import { type Brush, fillRect, paintTexture } from "../../../drawing/surfaces/canvas";

const decalConfig = { seed: 737, cellSize: 512, margin: 8, inset: 0.015, lift: 0.016 } as const;
const cells = { scorch: 0, cracks: 1, tyres: 2, grate: 3 } as const;

type DecalSite = readonly [x: number, z: number, width: number, depth: number, turn: number, cell: keyof typeof cells];

export const decalSites: readonly DecalSite[] = [
  [5.5, -0.8, 3.6, 4.4, 0.18, "scorch"],
  [-4, 7.8, 4.8, 4.2, -0.4, "cracks"],
  [5.8, 8, 2.6, 5.4, 0.55, "tyres"],
  [-7, -4, 4, 4, 0.6, "cracks"],
  [3, -18, 4.1, 5, -0.2, "scorch"],
  [-3, 25, 4.3, 4.6, 0.8, "cracks"],
  [-6, -32, 3.5, 5.5, 0.12, "tyres"],
  [7, 36, 3.5, 3.6, -0.6, "scorch"],
  [-25, -3, 3.6, 4.4, -0.2, "scorch"],
  [23, 2, 4.8, 4.4, 0.5, "cracks"],
  [-35, 4, 2.8, 6, 1.2, "tyres"],
  [36, -3, 4, 4, 0, "scorch"],
  [-10.35, -22, 0.65, 1.4, 0, "grate"],
  [10.35, 22, 0.65, 1.4, 0, "grate"],
  [-10.35, 35, 0.65, 1.4, 0, "grate"],
  [10.35, -35, 0.65, 1.4, 0, "grate"],
  [22, 8.4, 0.65, 1.4, quarterTurn, "grate"],
  [-22, -8.4, 0.65, 1.4, quarterTurn, "grate"],
];

function paintScorch(brush: Brush, draw: () => number): void {
  const outline = upTo(72).map((point): Pair => {
    const angle = (point * Math.PI) / 36;
    const radius = 174 + 15 * Math.sin(5 * angle) + 19 * draw();
    return [256 + radius * Math.cos(angle), 256 + radius * Math.sin(angle)];
  });
  // Thin, and in a halo of soot: a solid blot reads as a hole in the road.
  brush.save();
  brush.globalAlpha = 0.3;
  brush.shadowColor = "#101410";
  brush.shadowBlur = 56;
  fillPolygon(brush, "#272c2be8", outline);
  brush.shadowColor = "transparent";
  strokePath(brush, "#10141038", 12);
  strokePath(brush, "#151a17a0", 4);
  brush.globalAlpha = 1;
  brush.clip();
  for (const speck of upTo(11_000)) {
    const size = 0.6 + 2 * draw();
    fillRect(brush, speck % 3 === 0 ? "#070d0c38" : "#92988c16", 512 * draw(), 512 * draw(), size, size);
  }
  brush.restore();
}

function paintCracks(brush: Brush, draw: () => number): void {
  for (const crack of upTo(3)) {
    const course: Pair[] = [[90 + 100 * crack, 65 + 90 * draw()]];
    for (const step of upTo(11)) {
      const [x, y] = course[step];
      course.push([x + 42 * (draw() - 0.5), y + 21 + 11 * draw()]);
    }
    const litEdge = course.map(([x, y]): Pair => [x + 1.3, y]);
    traceLine(brush, course);
    strokePath(brush, "#1319143c", 8);
    strokePath(brush, "#141915bc", 3.8);
    traceLine(brush, litEdge);
    strokePath(brush, "#70776935", 1);
    for (const [x, y] of [course[4], course[8]]) {
      traceLine(brush, [
        [x, y],
        [x - 25 - 20 * draw(), y + 10],
        [x - 45 - 22 * draw(), y + 35],
      ]);
      strokePath(brush, "#171d1780", 1.8);
    }
  }
}

function paintTyreMarks(brush: Brush): void {
  for (const side of sides) {
    const shift = 51 * side;
    traceLine(brush, [[235 + shift, 480]]);
    brush.bezierCurveTo(330 + shift, 285, 285 + shift, 170, 148 + shift, 30);
    strokePath(brush, "#10171542", 26);
    brush.setLineDash([3, 5]);
    strokePath(brush, "#080d0b50", 16);
    brush.setLineDash([]);
  }
}

function paintGrate(brush: Brush, draw: () => number): void {
  fillRect(brush, "#101612f2", 58, 36, 396, 440);
  frameRect(brush, "#586157", 13, [58, 36], [396, 440]);
  for (const y of stepsBelow(62, 458, 35)) {
    fillRect(brush, "#444f45", 74, y, 364, 12);
    fillRect(brush, "#798575", 74, y, 364, 3);
  }
  for (let rust = 0; rust < 95; rust++) {
    fillRect(brush, "#493f2ccc", 55 + 400 * draw(), 35 + 440 * draw(), 2 + 12 * draw(), 2 + 6 * draw());
  }
}

/** By cell. */
const cellLayers = [[paintScorch, paintCracks], [paintCracks], [paintTyreMarks], [paintGrate]] as const;

export function decalAtlas(): Texture {
  const { seed, cellSize, margin } = decalConfig;
  const draw = seededRandom(seed);
  return paintTexture(2 * cellSize, 2 * cellSize, (brush) =>
    paintCells(brush, [cellSize, cellSize], margin, (cell) => {
      for (const paintLayer of cellLayers[cell]) paintLayer(brush, draw);
    }),
  );
}

/** Scorches, cracks, skid marks and grates, as one mesh. */
export function buildStreetDecals(atlas: Texture, sites: readonly DecalSite[]): Mesh {
  const planes = sites.map(([x, z, width, depth, turn, cell]) =>
    atlasCellPlane(width, depth, cells[cell], decalConfig.inset)
      .rotateX(-quarterTurn)
      .rotateY(turn)
      .translate(x, decalConfig.lift, z),
  );
  const material = new MeshStandardMaterial({
    map: atlas,
    roughness: 0.96,
    metalness: 0.03,
    transparent: true,
    depthWrite: false,
    alphaTest: 0.03,
    polygonOffset: true,
    polygonOffsetFactor: -1,
    polygonOffsetUnits: -1,
  });
  const decals = new Mesh(mergeGeometries(planes), material);
  decals.name = "street-surface-details";
  decals.renderOrder = drawOrder.details;
  decals.receiveShadow = true;
  decals.userData.skipAmbientOcclusion = true;
  return decals;
}
