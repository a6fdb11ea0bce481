// Rovan's head without a picture of him. It is built half as large again as life, and the rig scales it.
import { type BufferGeometry, Group, MeshStandardMaterial, SphereGeometry } from "three";
import { sides, type Triple, upTo } from "../../../drawing/measures";
import { mergeMeshesByMaterial, sharedClone } from "../../../drawing/shapes/merging";
import { addGeometry } from "../../../drawing/shapes/placing";
import { ellipsoid, strand } from "../tubes";
import { gridSurface } from "./head-surface";

const finish = (name: string, color: number) => new MeshStandardMaterial({ name, color, roughness: 0.8 });
const skin = finish("rovan-warm-skin", 0xb98568);
const hair = finish("rovan-dark-hair-and-beard", 0x231c19);
const strands = finish("rovan-hair-strands", 0x41332a);
const iris = finish("rovan-eyes", 0x291f1b);
const eyeWhite = finish("rovan-eye-whites", 0xb7aaa0);

/**
 * Each body is a centre height with half-extents along x, y and z. beardShell writes the x and z
 * half-extents out again as plain numbers, so a change to them here must be made there too.
 */
const skull = { y: 0.25, radii: [0.192, 0.235, 0.171] } as const;
const jaw = { y: 0.165, radii: [0.155, 0.13, 0.135] } as const;

type Ball = readonly [material: MeshStandardMaterial, at: Triple, radii: Triple, turn?: number];

/**
 * The face looks along +z. The paired pieces are mirrored by multiplying x by the side, and their
 * turn about z changes sign with it, or both brows would slant the same way.
 */
const balls: readonly Ball[] = [
  [skin, [0, 0.045, -0.005], [0.1, 0.1, 0.09]],
  [skin, [0, skull.y, -0.005], skull.radii],
  [skin, [0, jaw.y, 0.021], jaw.radii],
  [skin, [0, 0.261, 0.161], [0.029, 0.066, 0.037]],
  [skin, [0, 0.215, 0.19], [0.037, 0.022, 0.027]],
  [skin, [0, 0.172, 0.185], [0.038, 0.006, 0.004]],
  [hair, [0, 0.338, -0.139], [0.18, 0.144, 0.054]],
  ...sides.flatMap((side): Ball[] => [
    [skin, [0.192 * side, 0.244, -0.01], [0.033, 0.064, 0.035]],
    [eyeWhite, [0.071 * side, 0.3, 0.151], [0.028, 0.009, 0.005]],
    [iris, [0.064 * side, 0.301, 0.157], [0.009, 0.009, 0.005]],
    [hair, [0.073 * side, 0.321, 0.157], [0.043, 0.008, 0.006], 0.14 * side],
    [hair, [0.029 * side, 0.191, 0.164], [0.038, 0.014, 0.012], -0.19 * side],
    [hair, [0.174 * side, 0.304, -0.042], [0.027, 0.084, 0.09]],
  ]),
];

/** The half-width of an ellipsoid at a height, as a share of its widest. */
function girth(y: number, body: typeof skull | typeof jaw): number {
  // At y 0.165 the jaw answers 1 and the skull about 0.93, the root of 1 - (0.085 / 0.235)².
  // Heights beyond the body count as 0, where the root of a negative number would be NaN.
  return Math.sqrt(Math.max(0, 1 - ((y - body.y) / body.radii[1]) ** 2));
}

/** Hugs the skull and the jaw, and is thickest along the jaw. */
function beardShell(): BufferGeometry {
  return gridSurface(8, 32, (row, column) => {
    const angle = (2 * Math.PI * column) / 32;
    const front = Math.cos(angle);
    // The lower edge stays at 0.049 from the front round to the sides, then climbs to 0.119 at the
    // back. The upper edge is at 0.16 front and back and at 0.299 on the sides.
    const lower = 0.049 + 0.07 * Math.max(0, -front);
    const y = lower + ((0.16 + 0.139 * Math.sin(angle) ** 2 - lower) * row) / 8;
    const [skullGirth, jawGirth] = [girth(y, skull), girth(y, jaw)];
    const halfWidth = Math.max(0.192 * skullGirth, 0.155 * jawGirth) + 0.009 + 0.012 * (1 - row / 8);
    const halfDepth = Math.max(0.171 * skullGirth + 0.016, 0.135 * jawGirth + 0.012) + 0.009;
    return [Math.sin(angle) * halfWidth, y, 0.01 + front * halfDepth, 0, 0];
  });
}

function lock(index: number): BufferGeometry {
  // Lock 6 is the middle one, at x 0. Lock 0 starts at x -0.162 and 0.036 lower, so the hair falls
  // away to the sides.
  const x = (index - 6) * 0.027;
  const drop = Math.abs(index - 6) * 0.006;
  const path: Triple[] = [
    [x, 0.416 - drop, 0.14],
    [x - 0.015, 0.5 - drop, 0.06],
    [x - 0.025, 0.487 - drop, -0.07],
    [x - 0.023, 0.411 - drop, -0.175],
  ];
  return strand(path, 0.006, 12, 5);
}

const fringe: readonly Triple[] = [
  [-0.11, 0.459, 0.12],
  [-0.137, 0.412, 0.151],
  [-0.129, 0.369, 0.154],
];

function buildHead(): Group {
  const head = new Group();
  head.name = "Rovan-likeness-head";
  for (const [material, at, radii, turn = 0] of balls) {
    addGeometry(head, ellipsoid(radii, 18, 12), material, at, [0, 0, turn]);
  }
  const cap = new SphereGeometry(1, 24, 16, 0, 2 * Math.PI, 0, 0.56 * Math.PI).scale(0.2, 0.105, 0.177);
  addGeometry(head, cap, hair, [0, 0.404, -0.018]);
  addGeometry(head, beardShell(), hair, [0, 0, 0]);
  addGeometry(head, strand(fringe, 0.011, 10, 6), hair, [0, 0, 0]);
  for (const index of upTo(13)) addGeometry(head, lock(index), index % 3 === 0 ? strands : hair, [0, 0, 0]);
  // Comes last, so that all the pieces above are there to be merged.
  mergeMeshesByMaterial(head);
  return head;
}

let builtHead: Group | undefined;

/** A clone: all of them share the geometries and materials. */
export function survivorHead(): Group {
  // Built on the first call and kept. Disposing of a geometry or material through one clone would
  // take it from the other heads too.
  builtHead ??= buildHead();
  return sharedClone(builtHead);
}
