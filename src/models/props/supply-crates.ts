/*
 * Builds a pickup crate as one merged mesh. Boxes, each a colour, a size and a place, are rounded,
 * painted and merged on the first request for a kind, and a map hands the result to later crates.
 * One material serves every kind, because the colours live in the vertices.
 */
import { type BufferGeometry, Color, type Mesh, MeshStandardMaterial } from "three";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import type { PickupKind } from "../../core/tables";
import { sides } from "../../drawing/measures";
import { sharedMesh } from "../../drawing/shapes/merging";
import { roundedBoxGeometry } from "../../drawing/shapes/pieces";
import { type ColoredBox, painted } from "../../drawing/shapes/solids";

const bevelShare = 0.15; // of a part's smallest side
const casePaint = { plain: { body: 0x363f3d, lid: 0x35423e }, health: { body: 0x683d36, lid: 0x873e36 } } as const;

const hardware: readonly ColoredBox[] = [
  [0x576059, [1.12, 0.085, 0.73], [0, 0.46, 0]], // lid band
  [0x131b1a, [0.32, 0.055, 0.1], [0, 0.28, 0.4]], // label plate
  [0xa4aaa0, [0.23, 0.03, 0.024], [0, 0.29, 0.447]], // label strip
  ...sides.flatMap((side): ColoredBox[] => [
    ...sides.map((end): ColoredBox => [0x262b2b, [0.13, 0.44, 0.16], [0.49 * side, 0.25, 0.29 * end]]), // feet
    [0x9da79a, [0.075, 0.21, 0.05], [0.3 * side, 0.32, 0.39]], // latch
    [0x656f64, [0.06, 0.018, 0.5], [0.3 * side, 0.53, 0]], // lid rib
  ]),
];

const fieldRadio: readonly ColoredBox[] = [
  [0x303c35, [0.39, 0.3, 0.28], [0, 0.66, 0]],
  [0x97c9c0, [0.24, 0.12, 0.018], [0, 0.7, 0.15]],
  [0x8a948b, [0.015, 0.53, 0.015], [0.12, 1.07, -0.07]],
];

/**
 * A kind without an entry gets a bare lid. The two bars of the health cross differ by 0.001 in
 * height, so their tops don't flicker where they overlap.
 */
const onTheLid: Partial<Record<PickupKind, readonly ColoredBox[]>> = {
  health: [
    [0xe9e6d8, [0.31, 0.014, 0.075], [0, 0.548, 0]],
    [0xe9e6d8, [0.075, 0.014, 0.31], [0, 0.549, 0]],
  ],
  shield: [
    [0x2c3e42, [0.48, 0.22, 0.39], [0, 0.64, 0]],
    [0x75d8e4, [0.33, 0.035, 0.25], [0, 0.76, 0]],
  ],
  helicopter: fieldRadio,
  plane: fieldRadio,
};

const crateMaterial = new MeshStandardMaterial({ vertexColors: true, roughness: 0.77, metalness: 0.12 });
const crateShapes = new Map<PickupKind, BufferGeometry>();

/**
 * The smallest side sets the bevel, so thin pieces keep their form: the label strip, 0.024 deep,
 * gets 0.15 × 0.024 = 0.0036.
 */
function roundedBox([color, size, at]: ColoredBox): BufferGeometry {
  return painted(roundedBoxGeometry(size, bevelShare * Math.min(...size), 1).translate(...at), color);
}

function crateShape(kind: PickupKind, color: number): BufferGeometry {
  const { body, lid } = casePaint[kind === "health" ? "health" : "plain"];
  const parts: ColoredBox[] = [
    [body, [1.12, 0.4, 0.73], [0, 0.23, 0]],
    [lid, [0.93, 0.035, 0.54], [0, 0.51, 0]],
    [color, [0.8, 0.033, 0.016], [0, 0.12, -0.374]],
    ...hardware,
    ...(onTheLid[kind] ?? []),
  ];
  return mergeGeometries(parts.map(roundedBox));
}

/** One draw call. All crates of a kind share a shape, which nobody frees. */
export function supplyCrateModel(kind: PickupKind, color: string): Mesh {
  // The map is keyed by kind alone, so the colour given with a kind's first crate is baked in for
  // the later ones.
  const shape = crateShapes.get(kind) ?? crateShape(kind, new Color(color).getHex());
  crateShapes.set(kind, shape);
  return sharedMesh(shape, crateMaterial);
}
