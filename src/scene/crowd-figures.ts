/*
 * Draws living and fallen enemies as jointed figures, batching their parts into instanced pools.
 * Parts are grouped once at load, and each pool holds a ready list of parts for each enemy kind.
 * On update a pose function writes the shared limb matrices, then stamping multiplies them with
 * the resting parts and appends the results to the pools. Posing and stamping must therefore
 * alternate, one figure at a time. The living go first, and bodies take the slots that remain.
 */
import { Color, Euler, Group, MathUtils, Matrix4, MeshBasicMaterial, Quaternion, Vector3 } from "three";
import type { Enemy } from "../combat/enemy";
import { windupSeconds } from "../combat/intents";
import type { Point } from "../core/run-state";
import { type EnemyKind, enemyKinds, enemyKindTable } from "../core/tables";
import { instancePool, uploadInstanceRange } from "./kit/meshes";
import { disposePartTree, partGeometry, partMaterial } from "./kit/parts";

/** More enemies than a run, even a stored one, can hold. */
export const crowdCapacity = 350;

type Triple = readonly [number, number, number];
/**
 * The limbs form a tree: trunk and legs hang from the hips, head and arms from the trunk. A parent
 * has to be posed before its children.
 */
type Limb = "hips" | "trunk" | "head" | "leftArm" | "rightArm" | "leftLeg" | "rightLeg";
type Paint = "skin" | "shirt" | "trousers" | "eyes" | "scalp";

interface FigurePart {
  /**
   * Also the key for a kind's size overrides, so parts that share a name are resized together.
   */
  name: string;
  limb: Limb;
  shape: keyof typeof partGeometry;
  paint: Paint;
  /**
   * Measured from the ground point under the standing figure, not from the limb's joint; the
   * figure faces positive z.
   */
  at: Triple; // in units of the kind's size, as is `size`
  size: Triple;
  pitch?: number;
}

// biome-ignore format: one row a line
const fallbackEnemyParts: readonly FigurePart[] = [
  { name: "head", limb: "head", shape: "sphere", paint: "skin", at: [0, 1.62, 0.05], size: [0.43, 0.48, 0.43] },
  { name: "torso", limb: "trunk", shape: "bevelledBox", paint: "shirt", at: [0, 1.02, 0], size: [0.66, 0.74, 0.43] },
  { name: "leg", limb: "leftLeg", shape: "capsule", paint: "trousers", at: [-0.18, 0.35, -0.08], size: [0.25, 0.67, 0.29] },
  { name: "arm", limb: "leftArm", shape: "capsule", paint: "skin", at: [-0.45, 1.17, 0.28], size: [0.22, 0.66, 0.23], pitch: -0.55 },
  { name: "arm", limb: "rightArm", shape: "capsule", paint: "skin", at: [0.45, 1.17, 0.28], size: [0.22, 0.66, 0.23], pitch: -0.55 },
  { name: "leg", limb: "rightLeg", shape: "capsule", paint: "trousers", at: [0.18, 0.35, 0.08], size: [0.25, 0.67, 0.29] },
  { name: "eyes", limb: "head", shape: "box", paint: "eyes", at: [0, 1.68, 0.274], size: [0.34, 0.065, 0.04] },
  { name: "jaw", limb: "head", shape: "box", paint: "skin", at: [0, 1.49, 0.17], size: [0.32, 0.17, 0.26] },
  { name: "belt", limb: "hips", shape: "box", paint: "trousers", at: [0, 0.76, 0], size: [0.7, 0.13, 0.47] },
  { name: "hunch", limb: "trunk", shape: "bevelledBox", paint: "shirt", at: [0, 1.22, -0.24], size: [0.47, 0.55, 0.27] },
  { name: "shoulder", limb: "trunk", shape: "box", paint: "shirt", at: [-0.41, 1.37, 0], size: [0.33, 0.24, 0.42] },
  { name: "shoulder", limb: "trunk", shape: "box", paint: "shirt", at: [0.41, 1.37, 0], size: [0.33, 0.24, 0.42] },
  { name: "scalp", limb: "head", shape: "sphere", paint: "scalp", at: [0, 1.74, -0.015], size: [0.45, 0.3, 0.45] },
  { name: "foot", limb: "leftLeg", shape: "box", paint: "trousers", at: [-0.18, 0.09, 0.05], size: [0.29, 0.18, 0.47] },
  { name: "foot", limb: "rightLeg", shape: "box", paint: "trousers", at: [0.18, 0.09, 0.18], size: [0.29, 0.18, 0.47] },
  { name: "hand", limb: "leftArm", shape: "capsule", paint: "skin", at: [-0.47, 0.93, 0.5], size: [0.19, 0.21, 0.22] },
  { name: "hand", limb: "rightArm", shape: "capsule", paint: "skin", at: [0.47, 0.93, 0.5], size: [0.19, 0.21, 0.22] },
];

/** Where each limb turns. */
const joints = {
  hip: new Vector3(0, 0.7, 0),
  neck: new Vector3(0, 1.42, 0.03),
  shoulder: new Vector3(0, 1.4, 0.12),
} as const;

/** How a kind carries itself, in radians, and where it differs from the common figure. */
interface Bearing {
  /**
   * Forward when above 0, backward when below.
   */
  stoop: number;
  reach: number; // of the arms; below 0 they trail
  lurch: number; // from side to side
  paints?: Partial<Record<Paint, number>>;
  sizes?: Readonly<Record<string, Triple>>;
}

const commonPaints = { trousers: 0x303f45, eyes: 0xe9e597, scalp: 0x4e655d } as const;
const broadBack = { hunch: [0.76, 0.55, 0.27] } as const;

const bearings: Readonly<Record<EnemyKind, Bearing>> = {
  walker: { stoop: 0.16, reach: 0.95, lurch: 0.17 },
  runner: { stoop: 0.6, reach: -0.9, lurch: 0.07 },
  armored: { stoop: 0.05, reach: 0.3, lurch: 0.06, paints: { scalp: 0x516b79 }, sizes: { scalp: [0.58, 0.42, 0.54] } },
  spitter: { stoop: -0.14, reach: -0.35, lurch: 0.22, paints: { eyes: 0xd9ff62 } },
  brute: { stoop: 0.3, reach: 0.1, lurch: 0.13, sizes: broadBack },
  cycler: { stoop: 0.18, reach: 0.6, lurch: 0.12, sizes: broadBack },
  charger: { stoop: 0.5, reach: 0.2, lurch: 0.08 },
  oskid: { stoop: 0.04, reach: -0.2, lurch: 0.1 },
  howler: { stoop: -0.2, reach: 1.7, lurch: 0.15 },
  founder: { stoop: 0, reach: -0.45, lurch: 0.01 },
  boss: { stoop: 0.2, reach: 0.55, lurch: 0.1, paints: { eyes: 0xff956f }, sizes: broadBack },
};

/** What a full wind-up adds to the bearing, so that the body tells what comes. */
const windupPoses = {
  slam: { stoop: -0.5, reach: 2.3, kick: 0 },
  summon: { stoop: -0.35, reach: 0.8, kick: 0 },
  acid: { stoop: -0.45, reach: -0.5, kick: 0 },
  charge: { stoop: 0.45, reach: -1, kick: 0 },
  kick: { stoop: -0.35, reach: 0.8, kick: 1.3 },
} as const;

const gaitConfig = { cadence: 5, swing: 0.42, bob: 0.11, flinch: 0.32, flash: 0.16 } as const;
/** Times in seconds after the death; lengths in units of the kind's size. */
const fallConfig = {
  topple: 0.38,
  sinkFrom: 1.5,
  gone: 2.4,
  thrown: 0.7,
  rest: 0.26,
  depth: 0.8,
  dark: 0.5,
} as const;

/**
 * The enemy is held by reference, and its position and seed are read again on each frame, so
 * changing them would move the body.
 */
interface Fallen {
  enemy: Enemy;
  heading: number; // facing what killed it
  /**
   * On the same clock as the time given to update; bodies must be added in the order of this
   * value.
   */
  since: number;
}

/**
 * Yaw is applied outermost, then pitch, then roll, so a figure topples along its own heading
 * whichever way it faces.
 */
const turn = new Euler(0, 0, 0, "YXZ");
const spot = new Vector3();
const bend = new Matrix4();
const placed = new Matrix4();
/**
 * One set serves the whole crowd. The builds keep references to these matrices, so they must be
 * written in place and not replaced.
 */
const limbs: Readonly<Record<Limb, Matrix4>> = {
  hips: new Matrix4(),
  trunk: new Matrix4(),
  head: new Matrix4(),
  leftArm: new Matrix4(),
  rightArm: new Matrix4(),
  leftLeg: new Matrix4(),
  rightLeg: new Matrix4(),
};

/** Parts of one shape are drawn together, but for the eyes, which are unlit. */
const batchName = ({ shape, paint }: FigurePart) => (paint === "eyes" ? paint : shape);
/**
 * The set keeps the order of first appearance, so the spheres come first and the pools follow the
 * order of the parts list.
 */
const partBatches = [...new Set(fallbackEnemyParts.map(batchName))].map((name) =>
  fallbackEnemyParts.filter((part) => batchName(part) === name),
);

/** Some parts of a kind, at rest. */
function buildOf(kind: EnemyKind, parts: readonly FigurePart[]): { limb: Matrix4; rest: Matrix4; color: Color }[] {
  const { paints, sizes } = bearings[kind];
  // Later entries win: a kind's own paints override its table row, which overrides the common
  // ones.
  const palette = { ...commonPaints, ...enemyKindTable[kind], ...paints };
  return parts.map(({ name, limb, paint, at, size, pitch = 0 }) => ({
    limb: limbs[limb],
    rest: new Matrix4().compose(
      new Vector3(...at),
      new Quaternion().setFromEuler(new Euler(pitch)),
      new Vector3(...(sizes?.[name] ?? size)),
    ),
    color: new Color(palette[paint]),
  }));
}

/**
 * Turns a limb about its joint and hangs it on its parent, whose matrix must already be this
 * figure's, or the limb follows the figure posed before.
 */
function bendLimb(limb: Limb, parent: Limb, joint: Vector3, pitch: number, yaw = 0, roll = 0): void {
  bend.makeRotationFromEuler(turn.set(pitch, yaw, roll));
  // The offset is the joint minus the turned joint, which leaves the joint where it was. For a hip
  // at height 0.7 pitched by a quarter turn, the offset is (0, 0.7, -0.7), and the hip maps back
  // to (0, 0.7, 0).
  bend.setPosition(spot.copy(joint).applyMatrix4(bend).negate().add(joint));
  limbs[limb].multiplyMatrices(limbs[parent], bend);
}

/**
 * The root of each pose: the scale set here passes down to all limbs, which is why joints and
 * parts stay in units of size. The height is in those units too, while x and z are in world units.
 */
function placeHips(x: number, height: number, z: number, heading: number, pitch: number, size: number): void {
  limbs.hips.makeRotationFromEuler(turn.set(pitch, heading, 0)).scale(spot.setScalar(size));
  limbs.hips.setPosition(x, height * size, z);
}

function poseWalking(enemy: Enemy, time: number): void {
  const { size, speed } = enemyKindTable[enemy.kind];
  const { stoop, reach, lurch } = bearings[enemy.kind];
  const { intent, seed } = enemy;
  const windup = intent?.phase === "windup" ? intent : undefined;
  // Rises from 0 at the full wind-up time to 1 when 40% of it is left, so the pose is complete
  // well before the blow. With half the time left it is about 0.93.
  const wound = windup ? MathUtils.smoothstep(1 - windup.time / windupSeconds[windup.kind], 0, 0.6) : 0;
  // Without a wind-up the choice has no effect, because each of its values is multiplied by 0.
  const tell = windupPoses[windup?.kind ?? "slam"];
  // While planted, the stride shrinks to 15%, from 0.42 to 0.063 radians, so the feet do not seem
  // to walk on the spot.
  const planted = (intent !== undefined && intent.phase !== "active") || (enemy.stagger ?? 0) > 0;
  // The pace comes from the kind's table speed, not from the distance covered. The seed shifts the
  // cycle, so figures with different seeds are out of step.
  const phase = time * speed * gaitConfig.cadence + seed;
  const swing = Math.sin(phase) * gaitConfig.swing * (planted ? 0.15 : 1);
  // Each has a bad side of its own, which it hangs towards.
  const crook = Math.sin(seed * 7) * lurch;
  // At half the pace of the legs, the body leans to one side for a full stride, then to the other.
  const sway = Math.sin(phase / 2) * lurch;
  // Divided by size, so that large kinds jerk less: 0.32 radians at size 1, 0.16 at size 2.
  const flinch = enemy.hit > 0 ? gaitConfig.flinch / size : 0;
  const lean = stoop + tell.stoop * wound - flinch;
  const arms = reach + tell.reach * wound + flinch;

  // The absolute value lifts the hips twice in each cycle, once for either leg.
  placeHips(enemy.x, Math.abs(swing) * gaitConfig.bob, enemy.z, enemy.angle, 0, size);
  bendLimb("leftLeg", "hips", joints.hip, swing);
  // A negative pitch swings a hanging limb forward, so the kick is subtracted here and the reach
  // is negated for the arms.
  bendLimb("rightLeg", "hips", joints.hip, -swing - tell.kick * wound);
  bendLimb("trunk", "hips", joints.hip, lean, swing * 0.3, sway + crook * 0.6);
  // The neck undoes most of the lean to keep the face up. A walker leaning 0.16 gets -0.2 - 0.112
  // = -0.312, so its head ends up tilted 0.152 back.
  bendLimb("head", "trunk", joints.neck, -0.2 - lean * 0.7, -swing * 0.3, crook * 2 - sway * 0.6);
  bendLimb("leftArm", "trunk", joints.shoulder, -arms - swing * 0.4 + crook * 2);
  bendLimb("rightArm", "trunk", joints.shoulder, -arms + swing * 0.4 - crook * 2);
}

/** Thrown on its back, it lies a moment and sinks away. */
function poseFallen({ enemy, heading }: Fallen, age: number): void {
  const { size } = enemyKindTable[enemy.kind];
  // Large bodies topple more slowly: 0.38 s at size 1, 0.76 s at size 4.
  const share = Math.min(1, age / (fallConfig.topple * Math.sqrt(size)));
  // Fast at first, then settling: halfway through the time the body is already three quarters
  // down.
  const down = share * (2 - share);
  const thrown = fallConfig.thrown * down;
  // Sinking starts at 1.5 s and ends at 2.4 s, just when update drops the body. It then lies at
  // 0.26 - 0.8 = -0.54 of its size.
  const sunk = MathUtils.smoothstep(age, fallConfig.sinkFrom, fallConfig.gone) * fallConfig.depth;
  const sprawl = Math.sin(enemy.seed * 7) * down;
  // The heading faces the killer, so subtracting its direction throws the body away from it.
  const x = enemy.x - Math.sin(heading) * thrown;
  const z = enemy.z - Math.cos(heading) * thrown;
  placeHips(x, fallConfig.rest * down - sunk, z, heading + sprawl * 0.5, (-Math.PI / 2) * down, size);
  // The sine lifts this leg during the topple and has it flat again when the body lands.
  bendLimb("leftLeg", "hips", joints.hip, -0.8 * Math.sin(Math.PI * share), 0, -0.3 * down);
  bendLimb("rightLeg", "hips", joints.hip, 0.1 * down, 0, 0.25 * down);
  bendLimb("trunk", "hips", joints.hip, 0, 0, sprawl * 0.3);
  bendLimb("head", "trunk", joints.neck, 0, sprawl);
  bendLimb("leftArm", "trunk", joints.shoulder, -1 - 1.7 * down);
  // The seed decides which way the body sprawls, and this arm is flung down or up to match.
  bendLimb("rightArm", "trunk", joints.shoulder, sprawl > 0 ? 0.6 * down : -2.6 * down);
}

function batchOf(parts: readonly FigurePart[]) {
  // The first part can speak for the batch: all share its shape, and eyes are not mixed with other
  // paints.
  const [{ shape, paint }] = parts;
  // White leaves the colour to the instances, whose tint is multiplied with the material's.
  const material = paint === "eyes" ? new MeshBasicMaterial({ toneMapped: false }) : partMaterial(0xffffff);
  // Room for a full crowd: the two sphere parts need 700 instances.
  const pool = instancePool(partGeometry[shape], material, crowdCapacity * parts.length, true);
  pool.castShadow = pool.receiveShadow = true;
  return { pool, builds: new Map(enemyKinds.map((kind) => [kind, buildOf(kind, parts)])) };
}

/** The infected as figures of primitives, one draw for each shape; the street's crowd when there are no characters. */
export class CrowdFigures {
  readonly root = new Group();
  private readonly fallen: Fallen[] = [];
  private readonly batches = partBatches.map(batchOf);

  constructor() {
    this.root.name = "crowd-figures";
    this.root.add(...this.batches.map(({ pool }) => pool));
  }

  /** The figure falls away from the hero. */
  fell(enemy: Enemy, hero: Point, time: number): void {
    // The angle whose sine goes with x and cosine with z, as the poses use it. A hero at x = 0 and
    // an enemy at x = 5 give a quarter turn, negative.
    this.fallen.push({ enemy, heading: Math.atan2(hero.x - enemy.x, hero.z - enemy.z), since: time });
  }

  clear(): void {
    this.fallen.length = 0;
  }

  dispose(): void {
    this.root.removeFromParent();
    disposePartTree(this.root);
  }

  /**
   * Rebuilds the pools from nothing on each call, so no figure keeps a slot between frames. The
   * list of the living must not exceed the crowd's capacity, since each of them is stamped without
   * a check.
   */
  update(enemies: readonly Enemy[], time: number): void {
    // The oldest body is at the front, so the search can stop at the first one that is still due
    // to be shown.
    while (this.fallen.length > 0 && time - this.fallen[0].since >= fallConfig.gone) this.fallen.shift();
    for (const { pool } of this.batches) pool.count = 0;
    for (const enemy of enemies) {
      poseWalking(enemy, time);
      this.stamp(enemy, 1, enemy.hit > 0 ? gaitConfig.flash : 0);
    }
    // With 348 living and five bodies, the two oldest bodies are drawn. A result of 0 or less
    // skips the loop.
    const bodies = Math.min(this.fallen.length, crowdCapacity - enemies.length);
    for (let index = 0; index < bodies; index++) {
      const body = this.fallen[index];
      const age = time - body.since;
      // Over the first 0.38 s the body darkens to half its brightness, and the flash of the last
      // hit is gone after a third of that.
      const fading = Math.min(1, age / fallConfig.topple);
      poseFallen(body, age);
      this.stamp(body.enemy, 1 - fallConfig.dark * fading, gaitConfig.flash * Math.max(0, 1 - 3 * fading));
    }
    for (const { pool } of this.batches) {
      // Needs the final counts, so it comes after the last stamp; instances beyond the count are
      // not drawn.
      uploadInstanceRange(pool.instanceMatrix, pool.count);
      if (pool.instanceColor) uploadInstanceRange(pool.instanceColor, pool.count);
    }
  }

  /** Adds the limbs, as they are posed, to the pools. */
  private stamp({ kind, seed }: Enemy, brightness: number, flash: number): void {
    // The large are under fire for seconds on end: at full strength they would never show their colours.
    const pallor = flash / Math.max(1, enemyKindTable[kind].size) ** 2;
    // The fraction of the seed varies the shade from 0.9 to nearly 1.1. The last factor makes room
    // for the white added below: at shade 1 before it, a channel of 0.5 with pallor 0.16 becomes
    // 0.42 + 0.16 = 0.58.
    const shade = brightness * (0.9 + (seed % 1) * 0.2) * (1 - pallor);
    for (const { pool, builds } of this.batches) {
      const tints = pool.instanceColor?.array;
      const build = builds.get(kind);
      if (!tints || !build) continue;
      for (const { limb, rest, color } of build) {
        // Not `setColorAt`: it serves every kind of array, and so boxes each number that it writes.
        tints[3 * pool.count] = color.r * shade + pallor;
        tints[3 * pool.count + 1] = color.g * shade + pallor;
        tints[3 * pool.count + 2] = color.b * shade + pallor;
        // The count moves on here, after the tint went to the same index. The resting matrix
        // applies first, then the limb's, and the product is copied into the pool, so one scratch
        // matrix is enough.
        pool.setMatrixAt(pool.count++, placed.multiplyMatrices(limb, rest));
      }
    }
  }
}
