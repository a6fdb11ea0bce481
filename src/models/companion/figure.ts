/*
 * Builds the dog's figure out of simple shapes, held in tables that list pieces by finish for each
 * moving part. `buildFigure` makes a named group for each part and welds all pieces of one finish
 * in it into a single mesh, which keeps the draw calls few. The groups form a tree: head, tail and
 * arms hang on the body, and the eyes on the head. The tables are functions, so every figure gets
 * geometry of its own and can be disposed of without harming another.
 */
import {
  type BufferGeometry,
  CylinderGeometry,
  type Group,
  type Material,
  Mesh,
  type Object3D,
  SphereGeometry,
  TorusGeometry,
} from "three";
import { mergePartGeometries } from "../../drawing/shapes/merging";
import { addNamedGroup } from "../../drawing/shapes/parts";
import { roundedBoxGeometry } from "../../drawing/shapes/pieces";
import { finish } from "./materials";

/** The parts of Wobbin that move. He faces +z. */
export interface CompanionFigure {
  readonly body: Group;
  readonly head: Group;
  /**
   * Apart from the head so that a blink can squash them: a y scale of 0.12 brings their half
   * height from 0.15 to 0.018.
   */
  readonly eyes: Group;
  readonly tail: Group;
  /**
   * Left is the arm on the -x side, matching side -1 in the tables.
   */
  readonly arms: readonly [left: Group, right: Group];
}

/** A shape and its centre, in metres before the body's scale. */
type Piece = readonly [shape: BufferGeometry, x: number, y: number, z: number];
/**
 * Several rows may name the same finish; `fill` gathers them.
 */
type Pieces = readonly (readonly [finish: number, pieces: Piece[]])[];

/**
 * Set on the body alone, and the other parts inherit it as its children. The head's pivot at 0.7
 * thus ends up 0.546 m above the body's centre.
 */
const bodyScale = 0.78;

/**
 * The arguments are radii, since a sphere of radius 1 is scaled. With one argument it stays round.
 */
const ball = (x: number, y = x, z = x) => new SphereGeometry(1, 18, 12).scale(x, y, z);
/**
 * Stands along y; none of the tables turns one.
 */
const rod = (radius: number, height: number) => new CylinderGeometry(radius, radius, height, 12);
/**
 * Lies in the xy plane, so it faces forward like the chest and eye rings made from it.
 */
const hoop = (radius: number, tube: number) => new TorusGeometry(radius, tube, 6, 24);
const block = (width: number, height: number, depth: number, rounding = 0.06) =>
  roundedBoxGeometry([width, height, depth], rounding, 2);
/**
 * Calls `piece` once for each side and so makes two geometries. Sharing one wouldn't do, because
 * `weld` moves shapes in place.
 */
const pair = (piece: (side: number) => Piece) => [piece(-1), piece(1)];

/**
 * Measured from the body's centre. The trim and glow on the chest sit at z 0.403 to 0.413, just
 * proud of the shell block, whose front is at 0.385; at equal depth they would flicker.
 */
const bodyPieces = (): Pieces => [
  [
    finish.shell,
    [
      [ball(0.44, 0.36, 0.35), 0, 0, 0],
      [block(0.53, 0.35, 0.15, 0.05), 0, 0.02, 0.31],
      ...pair((side) => [ball(0.2, 0.13, 0.25), side * 0.3, -0.36, -0.05]),
    ],
  ],
  [
    finish.metal,
    [
      [rod(0.14, 0.22), 0, 0.37, 0], // neck
      [block(0.65, 0.11, 0.53), 0, -0.27, 0],
      [block(0.38, 0.25, 0.05), 0, 0.02, -0.35],
      ...pair((side) => [rod(0.14, 0.11), side * 0.3, -0.45, -0.05]),
      ...pair((side) => [ball(0.025, 0.025, 0.02), side * 0.28, 0.12, 0.35]),
      ...pair((side) => [ball(0.025, 0.025, 0.02), side * 0.28, -0.13, 0.35]),
    ],
  ],
  [
    finish.trim,
    [
      [block(0.38, 0.045, 0.035), 0, -0.02, 0.403],
      [block(0.49, 0.09, 0.26), 0, 0.24, -0.18],
      [hoop(0.1, 0.018), 0, 0.02, 0.408],
    ],
  ],
  [
    finish.glow,
    [
      [ball(0.055, 0.055, 0.02), 0, 0.02, 0.413],
      ...pair((side) => [rod(0.11, 0.035), side * 0.3, -0.51, -0.05]), // hover pads
    ],
  ],
];

/**
 * Holds for both kinds of figure, the one with a dog's face and the one without. The antenna is
 * off centre on purpose: rod and glowing tip share x -0.42 and have to move together.
 */
const headPieces = (): Pieces => [
  [finish.shell, [[ball(0.66, 0.42, 0.43), 0, 0, 0], ...pair((side) => [ball(0.065, 0.18, 0.18), side * 0.66, 0, 0])]],
  [
    finish.metal,
    [
      [block(1.1, 0.54, 0.22, 0.07), 0, -0.01, 0.315],
      [rod(0.022, 0.35), -0.42, 0.51, -0.1], // antenna
      ...pair((side) => [ball(0.025, 0.025, 0.018), side * 0.49, -0.23, 0.4]),
    ],
  ],
  [
    finish.trim,
    [...pair((side) => [hoop(0.196, 0.019), side * 0.27, 0.02, 0.458]), [block(0.12, 0.055, 0.44), 0, 0.26, -0.18]],
  ],
  [finish.visor, [[block(1.02, 0.47, 0.085, 0.035), 0, -0.01, 0.418]]],
  [finish.glow, [[ball(0.047), -0.42, 0.7, -0.1]]],
];

/** What makes a dog of the head. */
const dogPieces = (): Pieces => [
  [finish.shell, pair((side) => [ball(0.165, 0.125, 0.21), side * 0.095, -0.245, 0.52])], // muzzle
  [
    finish.trim,
    [
      ...pair((side) => [ball(0.22, 0.085, 0.16).rotateZ(side * -0.2), side * 0.55, 0.32, 0.04]), // the ears' folds
      ...pair((side) => [ball(0.095, 0.36, 0.22).rotateZ(side * 0.3), side * 0.77, 0.01, 0.04]), // and flaps
      [ball(0.07, 0.03, 0.11).rotateX(0.6), 0, -0.355, 0.59], // tongue
    ],
  ],
  [finish.visor, [[ball(0.095, 0.068, 0.07), 0, -0.165, 0.69]]], // nose
];

/**
 * The visor's front face is at z 0.4605 and the eyes are centred at 0.48 with a depth radius of
 * 0.02, so they just clear it. Thickening the visor would bury them.
 */
const eyePieces = (): Pieces => [[finish.glow, pair((side) => [ball(0.115, 0.15, 0.02), side * 0.27, 0.018, 0.48])]];

/**
 * Measured from the tail's pivot at the back of the body, about which it wags.
 */
const tailPieces = (): Pieces => [
  [
    finish.metal,
    [
      [rod(0.045, 0.24), 0, 0.1, -0.12],
      [ball(0.065), 0, 0.22, -0.12],
      [ball(0.035, 0.04, 0.035), 0, 0.29, -0.12],
      [ball(0.07, 0.07, 0.11), 0, 0, -0.07],
      [ball(0.07, 0.22, 0.07).rotateX(-0.6), 0, 0.39, -0.24], // long enough to wag clear of his head
    ],
  ],
];

/**
 * The origin is the shoulder, so turning the group swings the whole arm. Only x offsets are
 * multiplied by `side`, which mirrors the arm without a negative scale.
 */
const armPieces = (side: number): Pieces => [
  [
    finish.metal,
    [
      [ball(0.12), 0, 0, 0],
      [rod(0.06, 0.24), side * 0.04, -0.18, 0],
      [block(0.24, 0.07, 0.09), side * 0.05, -0.4, 0.12],
    ],
  ],
  [
    finish.shell,
    [
      [ball(0.115, 0.18, 0.14), side * 0.04, -0.23, 0],
      [block(0.2, 0.12, 0.16), side * 0.05, -0.36, 0.07],
    ],
  ],
  [finish.trim, [[block(0.07, 0.07, 0.045), side * 0.05, -0.36, 0.165]]],
];

/**
 * Uses up its pieces: `translate` changes each shape itself, so passing the same piece again would
 * shift it twice.
 */
function weld(pieces: Piece[], material: Material): Mesh {
  const mesh = new Mesh(mergePartGeometries(pieces.map(([shape, x, y, z]) => shape.translate(x, y, z))), material);
  mesh.castShadow = mesh.receiveShadow = true;
  return mesh;
}

/** Builds him under the root, one mesh for each material of each moving part. */
export function buildFigure(root: Object3D, materials: readonly Material[], isDog: boolean): CompanionFigure {
  // The index of a material is the finish it stands for, so `materials` must be in the order of
  // `finish`. For the dog's head, shell rows come from both tables and still end in one mesh.
  // Finishes that a part doesn't use get no mesh.
  const fill = (group: Group, table: Pieces): Group => {
    materials.forEach((material, index) => {
      const pieces = table.flatMap(([made, shapes]) => (made === index ? shapes : []));
      if (pieces.length > 0) group.add(weld(pieces, material));
    });
    return group;
  };
  // Comes first, since the other parts are added under it.
  const body = fill(addNamedGroup(root, "wobbin-body", 0, 0, 0), bodyPieces());
  const head = fill(
    addNamedGroup(body, "wobbin-head", 0, 0.7, 0),
    isDog ? [...headPieces(), ...dogPieces()] : headPieces(),
  );
  // Affects the children too, whether they were added before or after, so its place among these
  // steps doesn't matter.
  body.scale.setScalar(bodyScale);
  return {
    body,
    head,
    eyes: fill(addNamedGroup(head, "wobbin-eyes", 0, 0, 0), eyePieces()),
    tail: fill(addNamedGroup(body, "wobbin-memory-tail", 0, -0.02, -0.35), tailPieces()),
    arms: [
      fill(addNamedGroup(body, "wobbin-left-arm", -0.5, 0.04, 0), armPieces(-1)),
      fill(addNamedGroup(body, "wobbin-right-arm", 0.5, 0.04, 0), armPieces(1)),
    ],
  };
}
