import { Color, Group, MeshBasicMaterial } from "three";
import type { Enemy } from "../../combat/enemies/enemy";
import { type EnemyKind, enemyKinds, enemyKindTable } from "../../core/tables";
import { poseAt } from "../../drawing/pools/instance-pool";
import { instancePool, uploadInstanceRange } from "../../drawing/shapes/meshes";
import { disposePartTree, partGeometry, partMaterial } from "../../drawing/shapes/parts";

/** More enemies than a run, even a stored one, can hold. */
export const crowdCapacity = 350;

type Triple = readonly [number, number, number];
type Paint = "skin" | "shirt" | "trousers" | "eyes" | "scalp";

interface FigurePart {
  name: string;
  shape: keyof typeof partGeometry;
  paint: Paint;
  at: Triple; // in units of the kind's size, as is `size`
  size: Triple;
  pitch?: number; // rad
  swing?: number; // share of the step, by which the part turns
}

// biome-ignore format: one row a line
const fallbackEnemyParts: readonly FigurePart[] = [
  { name: "head", shape: "sphere", paint: "skin", at: [0, 1.62, 0.05], size: [0.43, 0.48, 0.43] },
  { name: "torso", shape: "bevelledBox", paint: "shirt", at: [0, 1.02, 0], size: [0.66, 0.74, 0.43] },
  { name: "leg", shape: "capsule", paint: "trousers", at: [-0.18, 0.35, -0.08], size: [0.25, 0.67, 0.29], swing: 1 },
  { name: "arm", shape: "capsule", paint: "skin", at: [-0.45, 1.17, 0.28], size: [0.22, 0.66, 0.23], pitch: -0.55, swing: 0.2 },
  { name: "arm", shape: "capsule", paint: "skin", at: [0.45, 1.17, 0.28], size: [0.22, 0.66, 0.23], pitch: -0.55, swing: 0.2 },
  { name: "leg", shape: "capsule", paint: "trousers", at: [0.18, 0.35, 0.08], size: [0.25, 0.67, 0.29], swing: -1 },
  { name: "eyes", shape: "box", paint: "eyes", at: [0, 1.68, 0.274], size: [0.34, 0.065, 0.04] },
  { name: "jaw", shape: "box", paint: "skin", at: [0, 1.49, 0.17], size: [0.32, 0.17, 0.26] },
  { name: "belt", shape: "box", paint: "trousers", at: [0, 0.76, 0], size: [0.7, 0.13, 0.47] },
  { name: "hunch", shape: "bevelledBox", paint: "shirt", at: [0, 1.22, -0.24], size: [0.47, 0.55, 0.27] },
  { name: "shoulder", shape: "box", paint: "shirt", at: [-0.41, 1.37, 0], size: [0.33, 0.24, 0.42] },
  { name: "shoulder", shape: "box", paint: "shirt", at: [0.41, 1.37, 0], size: [0.33, 0.24, 0.42] },
  { name: "scalp", shape: "box", paint: "scalp", at: [0, 1.92, -0.015], size: [0.49, 0.1, 0.47] },
  { name: "foot", shape: "box", paint: "trousers", at: [-0.18, 0.09, 0.05], size: [0.29, 0.18, 0.47] },
  { name: "foot", shape: "box", paint: "trousers", at: [0.18, 0.09, 0.18], size: [0.29, 0.18, 0.47] },
  { name: "hand", shape: "capsule", paint: "skin", at: [-0.47, 0.93, 0.5], size: [0.19, 0.21, 0.22] },
  { name: "hand", shape: "capsule", paint: "skin", at: [0.47, 0.93, 0.5], size: [0.19, 0.21, 0.22] },
];

/** Where a kind differs from the common figure. */
interface Look {
  paints?: Partial<Record<Paint, number>>;
  sizes?: Readonly<Record<string, Triple>>;
}

const commonPaints = { trousers: 0x303f45, eyes: 0xe9e597, scalp: 0x4e655d } as const;
const broadBack = { hunch: [0.76, 0.55, 0.27] } as const;
const looks: Readonly<Partial<Record<EnemyKind, Look>>> = {
  armored: { paints: { scalp: 0x516b79 }, sizes: { scalp: [0.49, 0.2, 0.47] } },
  spitter: { paints: { eyes: 0xd9ff62 } },
  brute: { sizes: broadBack },
  cycler: { sizes: broadBack },
  boss: { paints: { eyes: 0xff956f }, sizes: broadBack },
};

const gaitConfig = { cadence: 5, swing: 0.42, bob: 0.11, flash: 0.7 } as const;

/** Parts of one shape are drawn together, but for the eyes, which are unlit. */
const batchName = ({ shape, paint }: FigurePart) => (paint === "eyes" ? paint : shape);
const partBatches = [...new Set(fallbackEnemyParts.map(batchName))].map((name) =>
  fallbackEnemyParts.filter((part) => batchName(part) === name),
);

/** Some parts as a kind has them. */
function buildOf(kind: EnemyKind, parts: readonly FigurePart[]): (FigurePart & { color: Color })[] {
  const { paints, sizes } = looks[kind] ?? {};
  const palette = { ...commonPaints, ...enemyKindTable[kind], ...paints };
  return parts.map((part) => ({
    ...part,
    size: sizes?.[part.name] ?? part.size,
    color: new Color(palette[part.paint]),
  }));
}

function batchOf(parts: readonly FigurePart[]) {
  const [{ shape, paint }] = parts;
  const material = paint === "eyes" ? new MeshBasicMaterial({ toneMapped: false }) : partMaterial(0xffffff);
  const pool = instancePool(partGeometry[shape], material, crowdCapacity * parts.length, true);
  pool.castShadow = pool.receiveShadow = true;
  return { pool, builds: new Map(enemyKinds.map((kind) => [kind, buildOf(kind, parts)])) };
}

/** The infected as figures of primitives, one draw for each shape; the street's crowd when there are no characters. */
export class CrowdFigures {
  readonly root = new Group();
  private readonly batches = partBatches.map(batchOf);

  constructor() {
    this.root.name = "crowd-figures";
    this.root.add(...this.batches.map(({ pool }) => pool));
  }

  dispose(): void {
    this.root.removeFromParent();
    disposePartTree(this.root);
  }

  update(enemies: readonly Enemy[], time: number): void {
    for (const { pool } of this.batches) pool.count = 0;
    for (const enemy of enemies) this.addFigure(enemy, time);
    for (const { pool } of this.batches) {
      uploadInstanceRange(pool.instanceMatrix, pool.count);
      if (pool.instanceColor) uploadInstanceRange(pool.instanceColor, pool.count);
    }
  }

  private addFigure({ x, z, kind, angle, seed, hit }: Enemy, time: number): void {
    const { size: scale, speed } = enemyKindTable[kind];
    const { cadence, swing, bob, flash } = gaitConfig;
    const step = Math.sin(time * speed * cadence + seed) * swing;
    const lift = Math.abs(step) * bob;
    const pallor = hit > 0 ? flash : 0;
    const shade = (0.9 + (seed % 1) * 0.2) * (1 - pallor);
    const sin = Math.sin(angle);
    const cos = Math.cos(angle);
    for (const { pool, builds } of this.batches) {
      const tints = pool.instanceColor?.array;
      const build = builds.get(kind);
      if (!tints || !build) continue;
      for (const { at, size, pitch = 0, swing: share = 0, color } of build) {
        const place = poseAt(
          x + (at[0] * cos + at[2] * sin) * scale,
          (at[1] + lift) * scale,
          z + (at[2] * cos - at[0] * sin) * scale,
          size[0] * scale,
          size[1] * scale,
          size[2] * scale,
        );
        place.rotation.set(pitch + step * share, angle, 0, "YXZ");
        place.updateMatrix();
        // Not `setColorAt`: it serves every kind of array, and so boxes each number that it writes.
        tints[3 * pool.count] = color.r * shade + pallor;
        tints[3 * pool.count + 1] = color.g * shade + pallor;
        tints[3 * pool.count + 2] = color.b * shade + pallor;
        pool.setMatrixAt(pool.count++, place.matrix);
      }
    }
  }
}
