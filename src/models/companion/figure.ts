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
import { mergeVertices } from "three/addons/utils/BufferGeometryUtils.js";
import { painted } from "../../effects/kit/solids";
import { addNamedGroup } from "../../scene/kit/parts";
import { mergeIndexed } from "../merging";
import { roundedBoxGeometry } from "../pieces";
import { finish, metals } from "./materials";

/** The parts of Wobbin that move. He faces +z. */
export interface CompanionFigure {
  readonly body: Group;
  readonly head: Group;
  readonly eyes: Group;
  readonly tail: Group;
  readonly arms: readonly [left: Group, right: Group];
}

/** A shape and its centre, in metres before the body's scale. */
type Piece = readonly [shape: BufferGeometry, x: number, y: number, z: number];
type Pieces = readonly (readonly [finish: number, pieces: Piece[]])[];

const bodyScale = 0.78;

const ball = (x: number, y = x, z = x) => new SphereGeometry(1, 18, 12).scale(x, y, z);
const rod = (radius: number, height: number) => new CylinderGeometry(radius, radius, height, 12);
const hoop = (radius: number, tube: number) => new TorusGeometry(radius, tube, 6, 24);
const block = (width: number, height: number, depth: number, rounding = 0.06) =>
  roundedBoxGeometry([width, height, depth], rounding, rounding > 0.06 ? 3 : 1);
const axle = (radius: number, length: number) => rod(radius, length).rotateZ(Math.PI / 2);
const pair = (piece: (side: number) => Piece) => [piece(-1), piece(1)];
const madeOf = (metal: number, pieces: Piece[]) =>
  pieces.map(([shape, ...at]): Piece => [painted(shape, metal), ...at]);
const metalwork = (dark: Piece[], bright: Piece[]): Pieces[number] => [
  finish.metal,
  [...madeOf(metals.gunmetal, dark), ...madeOf(metals.chrome, bright)],
];

const bodyPieces = (): Pieces => [
  [
    finish.shell,
    [[block(0.8, 0.58, 0.7, 0.19), 0, 0.03, 0], ...pair((side) => [block(0.32, 0.2, 0.48), side * 0.3, -0.35, -0.03])],
  ],
  metalwork(
    [
      [rod(0.14, 0.22), 0, 0.37, 0], // neck
      [block(0.65, 0.11, 0.53), 0, -0.27, 0],
      [block(0.38, 0.25, 0.05), 0, 0.02, -0.35],
      [block(0.53, 0.28, 0.12), 0, 0.02, 0.33], // grille
      ...pair((side) => [block(0.2, 0.02, 0.02), side * 0.3, -0.35, 0.21]),
    ],
    [
      ...[-0.06, -0.005, 0.05, 0.105].map((y): Piece => [block(0.48, 0.018, 0.03), 0, y, 0.39]),
      [block(0.66, 0.07, 0.14), 0, -0.18, 0.33], // bumper
      [hoop(0.08, 0.022), 0, 0.02, 0.408],
      ...pair((side) => [rod(0.14, 0.11), side * 0.3, -0.45, -0.05]),
      ...pair((side) => [rod(0.05, 0.2).rotateX(Math.PI / 2), side * 0.24, -0.17, -0.36]), // exhausts
    ],
  ),
  [
    finish.trim,
    [
      [rod(0.24, 0.07), 0, 0.32, 0], // collar
      [block(0.49, 0.09, 0.2), 0, 0.26, -0.2],
    ],
  ],
  [
    finish.glow,
    [
      [ball(0.065, 0.065, 0.025), 0, 0.02, 0.413],
      ...pair((side) => [rod(0.11, 0.035), side * 0.3, -0.51, -0.05]), // hover pads
    ],
  ],
];

/** A shape on an ear, which hangs outward from its hinge; `down` and `out` count from there. */
const onEar = (shape: () => BufferGeometry, down: number, out: number) =>
  pair((side) => [
    shape()
      .translate(side * out, -down, 0)
      .rotateZ(side * 0.3),
    side * 0.67,
    0.27,
    0.02,
  ]);

const headPieces = (): Pieces => [
  [
    finish.shell,
    [
      [block(1.22, 0.76, 0.82, 0.24), 0, 0.01, 0],
      [block(0.46, 0.22, 0.36, 0.07), 0, -0.245, 0.53], // muzzle
    ],
  ],
  metalwork(
    [
      [rod(0.016, 0.35), -0.42, 0.51, -0.1], // antenna
      [block(1.232, 0.772, 0.82, 0.245).scale(1, 1, 0.03), 0, 0.01, -0.1], // seam
      ...pair((side) => [block(0.11, 0.02, 0.44), side * 0.085, 0.388, 0]), // racing stripes
      ...pair((side) => [rod(0.075, 0.3).rotateX(Math.PI / 2), side * 0.62, 0.28, 0.02]), // the ears' hinges
      ...[0.28, 0.36, 0.44].flatMap((down) => onEar(() => block(0.02, 0.03, 0.22), down, 0.075)),
      [block(0.34, 0.025, 0.2), 0, -0.3, 0.62], // mouth
    ],
    [
      [block(1.1, 0.54, 0.22, 0.07), 0, -0.01, 0.33],
      ...pair((side) => [rod(0.045, 0.38).rotateX(Math.PI / 2), side * 0.62, 0.28, 0.02]),
      ...onEar(() => axle(0.06, 0.04), 0.11, 0.08),
      ...pair((side) => [axle(0.035, 0.03), side * 0.235, -0.26, 0.54]),
      [rod(0.045, 0.08), -0.42, 0.39, -0.1],
    ],
  ),
  [
    finish.trim,
    [
      ...pair((side) => [hoop(0.185, 0.022), side * 0.27, 0.02, 0.462]),
      ...onEar(() => block(0.3, 0.64, 0.42, 0.1).scale(0.36, 1, 1), 0.28, 0.02),
      [block(0.13, 0.03, 0.16).rotateX(0.6), 0, -0.335, 0.72], // tongue
    ],
  ],
  [
    finish.visor,
    [
      [block(1.02, 0.47, 0.085, 0.035), 0, -0.01, 0.418],
      [ball(0.1, 0.068, 0.07), 0, -0.165, 0.69], // nose
    ],
  ],
  [finish.glow, [[ball(0.047), -0.42, 0.7, -0.1]]],
];

const eyePieces = (): Pieces => [[finish.glow, pair((side) => [ball(0.115, 0.15, 0.02), side * 0.27, 0.018, 0.48])]];

const tailPieces = (): Pieces => [
  metalwork(
    [
      [ball(0.065), 0, 0.22, -0.12],
      [ball(0.07, 0.07, 0.11), 0, 0, -0.07],
    ],
    [
      [rod(0.045, 0.24), 0, 0.1, -0.12],
      [ball(0.07, 0.22, 0.07).rotateX(-0.6), 0, 0.39, -0.24], // long enough to wag clear of his head
    ],
  ),
];

const armPieces = (side: number): Pieces => [
  metalwork(
    [
      [axle(0.125, 0.2), side * -0.02, 0, 0],
      [block(0.24, 0.07, 0.09), side * 0.05, -0.4, 0.12],
    ],
    [
      [axle(0.075, 0.24), side * -0.02, 0, 0],
      [rod(0.045, 0.24), side * 0.04, -0.18, 0],
    ],
  ),
  [
    finish.shell,
    [
      [block(0.19, 0.22, 0.22), side * 0.04, -0.27, 0],
      [block(0.2, 0.12, 0.16), side * 0.05, -0.36, 0.07],
    ],
  ],
  [finish.trim, [[block(0.07, 0.07, 0.045), side * 0.05, -0.36, 0.165]]],
];

function weld(pieces: Piece[], material: Material): Mesh {
  const merged = mergeIndexed(pieces.map(([shape, x, y, z]) => shape.translate(x, y, z)));
  if (!merged) throw new Error("The companion's shapes do not merge.");
  const mesh = new Mesh(mergeVertices(merged), material);
  mesh.castShadow = mesh.receiveShadow = true;
  return mesh;
}

/** Builds him under the root, one mesh for each material of each moving part. */
export function buildFigure(root: Object3D, materials: readonly Material[]): CompanionFigure {
  const fill = (group: Group, table: Pieces): Group =>
    group.add(...table.map(([index, pieces]) => weld(pieces, materials[index])));
  const body = fill(addNamedGroup(root, "wobbin-body", 0, 0, 0), bodyPieces());
  const head = fill(addNamedGroup(body, "wobbin-head", 0, 0.7, 0), headPieces());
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
