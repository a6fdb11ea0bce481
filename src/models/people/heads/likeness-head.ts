// Rovan's portrait around a sculpted face, in front of a skull covered in hair.
import { type BufferGeometry, Group, type Material, type Mesh, MeshStandardMaterial, type Texture } from "three";
import { sides, type Triple, upTo } from "../../../drawing/measures";
import { mergeIndexed } from "../../../drawing/shapes/merging";
import { meshesOf } from "../../../drawing/shapes/meshes";
import { addGeometry } from "../../../drawing/shapes/placing";
import { ellipsoid, strand } from "../tubes";
import { bell, gridSurface, piecewise } from "./head-surface";

const detail = {
  full: { rows: 80, columns: 96, ball: [32, 24], locks: 26, lockSegments: 20 },
  low: { rows: 40, columns: 56, ball: [16, 12], locks: 18, lockSegments: 12 },
} as const;
const faceHeight = 0.37; // m
/** The part of the head that the picture shows, in metres. */
const portraitWindow = { width: 0.46, height: 0.397, below: 0.037 } as const;
// biome-ignore format: one height a row
const halfWidths = [
  [0, 0.015], [0.018, 0.065], [0.045, 0.102], [0.085, 0.119], [0.14, 0.126], [0.2, 0.126],
  [0.255, 0.128], [0.3, 0.135], [0.34, 0.1], [0.366, 0.025], [0.37, 0],
] as const;
const backOfHead = { at: [0, 0.226, -0.028], radii: [0.125, 0.141, 0.098] } as const;

const partNames = { face: "Rovan-dimensional-face", hair: "Rovan-swept-hair", neck: "Rovan-neck" } as const;

function portraitPoint(x: number, y: number): readonly [u: number, v: number] {
  return [0.5 + x / portraitWindow.width, portraitWindow.below + y / portraitWindow.height];
}

function faceSheet(rows: number, columns: number): BufferGeometry {
  return gridSurface(rows, columns, (row, column) => {
    const y = (faceHeight * row) / rows;
    const angle = (column / columns - 0.5) * Math.PI;
    const x = Math.sin(angle) * piecewise(halfWidths, y);
    const front = Math.max(0, Math.cos(angle));
    const features =
      0.052 * bell(x, 0, 0.022) * bell(y, 0.155, 0.034) +
      0.025 * bell(x, 0, 0.02) * bell(y, 0.196, 0.048) +
      0.01 * bell(y, 0.22, 0.012) -
      0.009 * bell(y, 0.196, 0.013) +
      0.014 * bell(y, 0.065, 0.04);
    const z = front * (0.086 + 0.017 * bell(y, 0.19, 0.11)) + front ** 5 * features;
    return [x, y, z, ...portraitPoint(x, y)];
  });
}

function ear(side: number, [columns, rows]: readonly [number, number]): BufferGeometry {
  const geometry = ellipsoid([0.014, 0.035, 0.017], columns, rows).translate(0.126 * side, 0.158, -0.005);
  const { position, uv } = geometry.attributes;
  for (let index = 0; index < position.count; index++) {
    uv.setXY(index, ...portraitPoint(position.getX(index), position.getY(index)));
  }
  return geometry;
}

/** Combed back over the skull, by turns on either side. */
function sweptLock(index: number, count: number, segments: number): BufferGeometry {
  const side = index % 2 === 1 ? 1 : -1;
  const { at, radii } = backOfHead;
  const path = upTo(9).map((step): Triple => {
    const azimuth = 0.75 + (2.3 * step) / 8;
    const polar = 0.24 + (1.05 * index) / (count - 1) + 0.055 * Math.sin((Math.PI * step) / 8);
    const ring = Math.sin(polar);
    return [
      side * radii[0] * ring * Math.sin(azimuth),
      at[1] + radii[1] * Math.cos(polar),
      at[2] + radii[2] * ring * Math.cos(azimuth),
    ];
  });
  return strand(path, 0.0022, segments, 5);
}

function mergeInto(head: Group, material: Material, name: string): void {
  const pieces = meshesOf(head).filter((mesh) => mesh.material === material);
  for (const { geometry, position } of pieces) geometry.translate(...position.toArray());
  const merged = mergeIndexed(pieces.map(({ geometry }) => geometry));
  if (!merged) throw new Error("The head's pieces do not merge");
  for (const piece of pieces) {
    piece.geometry.dispose();
    piece.removeFromParent();
  }
  addGeometry(head, merged, material, [0, 0, 0]).name = name;
}

/** The low form, three meshes, is for a face that is only seen from the street. */
export function buildLikenessHead(portrait: Texture, lowDetail = false): Group {
  const { rows, columns, ball, locks, lockSegments } = detail[lowDetail ? "low" : "full"];
  const ballOf = (radii: Triple) => ellipsoid(radii, ball[0], ball[1]);
  const materials = {
    face: new MeshStandardMaterial({ map: portrait, roughness: 0.92 }),
    hair: new MeshStandardMaterial({ color: 0x211b19, roughness: 0.93 }),
    neck: new MeshStandardMaterial({ color: 0x976c55, roughness: 0.94 }),
  };
  const head = new Group();
  head.name = "Rovan-likeness-head";
  const add = (part: keyof typeof materials, geometry: BufferGeometry, at: Triple = [0, 0, 0]): Mesh => {
    const mesh = addGeometry(head, geometry, materials[part], at);
    mesh.receiveShadow = part === "face";
    return mesh;
  };
  add("face", faceSheet(rows, columns)).name = partNames.face;
  add("neck", ballOf([0.074, 0.087, 0.065]), [0, 0.05, -0.035]);
  add("hair", ballOf(backOfHead.radii), backOfHead.at);
  add("hair", ballOf([0.113, 0.075, 0.079]), [0, 0.08, 0.015]);
  for (const side of sides) add("face", ear(side, ball));
  for (const index of upTo(locks)) add("hair", sweptLock(index, locks, lockSegments));
  if (lowDetail) {
    for (const part of ["face", "hair", "neck"] as const) mergeInto(head, materials[part], partNames[part]);
  }
  return head;
}
