// Hands that close around a grip. The wrist is near y 0.08 and the fingers hang towards -y; the palm faces +z.
import { type BufferGeometry, Group, type Material, Mesh, MeshStandardMaterial, type Object3D } from "three";
import { type sides, type Triple, upTo } from "../../drawing/measures";
import { mergePartGeometries } from "../../drawing/shapes/merging";
import { addGeometry } from "../../drawing/shapes/placing";
import { ellipsoid, type LoftSection, loftTube } from "./tubes";

type SectionRow = readonly [x: number, y: number, z: number, width: number, depth: number];
type Side = (typeof sides)[number];

export interface GripHandPieces {
  glove: BufferGeometry[];
  skin: BufferGeometry[];
}

// biome-ignore format: one cross-section a row
const palm: readonly SectionRow[] = [
  [0, 0.078, -0.004, 0.032, 0.021], [0, 0.055, -0.005, 0.037, 0.023], [0, 0.023, -0.001, 0.043, 0.025],
  [0, -0.004, 0.004, 0.047, 0.025], [0, -0.026, 0.01, 0.042, 0.024], [0, -0.041, 0.014, 0.032, 0.019],
];
// biome-ignore format: one cross-section a row
const curledFinger: readonly SectionRow[] = [
  [0, -0.022, 0.01, 0.0105, 0.014], [0, -0.041, 0.02, 0.01, 0.012], [0, -0.052, 0.03, 0.0094, 0.011],
  [0, -0.061, 0.041, 0.009, 0.01], [0, -0.058, 0.054, 0.008, 0.009], [0, -0.05, 0.06, 0.007, 0.008],
  [0, -0.045, 0.058, 0.004, 0.004], [0, -0.044, 0.057, 0.0005, 0.0005],
];
// biome-ignore format: one cross-section a row
const triggerFinger: readonly SectionRow[] = [
  [0, -0.022, 0.008, 0.01, 0.014], [0, -0.043, 0.012, 0.0095, 0.012], [0, -0.057, 0.017, 0.009, 0.01],
  [0, -0.074, 0.022, 0.0085, 0.009], [0, -0.084, 0.035, 0.0075, 0.008], [0, -0.086, 0.041, 0.004, 0.004],
  [0, -0.086, 0.043, 0.0005, 0.0005],
];
// biome-ignore format: one cross-section a row
const thumb: readonly SectionRow[] = [
  [0.024, 0.025, 0.006, 0.022, 0.021], [0.038, 0.007, 0.02, 0.019, 0.019], [0.046, -0.008, 0.03, 0.014, 0.015],
  [0.043, -0.021, 0.045, 0.011, 0.013], [0.032, -0.032, 0.053, 0.01, 0.011], [0.023, -0.034, 0.05, 0.006, 0.007],
  [0.019, -0.033, 0.048, 0.0005, 0.0005],
];
const fingerLengths = [1, 1.12, 1.06, 0.86] as const;
const fingerConfig = { spacing: 0.02, knuckle: -0.022, gloved: 3, wristToElbow: 0.34 } as const; // m, m, sections, m
const handFinish = {
  glove: { color: 0x29332e, roughness: 0.84 },
  skin: { color: 0xb18b70, roughness: 0.7 },
} as const;

function section([x, y, z, width, depth]: SectionRow): LoftSection {
  return { at: [x, y, z], width, depth };
}

function fingerSections(finger: number, trigger: boolean): LoftSection[] {
  const { spacing, knuckle } = fingerConfig;
  return (trigger && finger === 0 ? triggerFinger : curledFinger).map(([, y, z, width, depth]) =>
    section([(finger - 1.5) * spacing, knuckle + (y - knuckle) * fingerLengths[finger], z, width, depth]),
  );
}

/** The glove is fingerless: each finger's skin begins at the glove's last section. */
export function gripHandGeometry(mirror: Side, trigger: boolean): GripHandPieces {
  const { gloved } = fingerConfig;
  const digits = [
    ...fingerLengths.map((_, finger) => ({ sections: fingerSections(finger, trigger), facets: 10 })),
    { sections: thumb.map(section), facets: 12 },
  ];
  return {
    glove: [
      loftTube(palm.map(section), mirror, 16),
      ...digits.map(({ sections, facets }) => loftTube(sections.slice(0, gloved), mirror, facets)),
    ],
    skin: digits.map(({ sections, facets }) => loftTube(sections.slice(gloved - 1), mirror, facets)),
  };
}

/** Holds the glove's mesh and then the skin's; whoever restyles them relies on that order. */
export function createGripHand(mirror: Side, trigger = false): Group {
  const hand = new Group();
  hand.name = trigger ? "trigger-hand" : "support-hand";
  const pieces = gripHandGeometry(mirror, trigger);
  for (const part of ["glove", "skin"] as const) {
    const mesh = new Mesh(mergePartGeometries(pieces[part]), new MeshStandardMaterial(handFinish[part]));
    mesh.name = "anatomical-grip-surface";
    hand.add(mesh);
  }
  return hand;
}

const phalanxLengths = [0.036, 0.041, 0.038, 0.03] as const; // m

function addPhalanges(forearm: Object3D, material: Material, side: Side): void {
  const add = (name: string, at: Triple, radii: Triple, tilt = 0) => {
    addGeometry(forearm, ellipsoid(radii, 10, 8), material, at, [tilt, 0, 0]).name = name;
  };
  for (const finger of upTo(4)) {
    const x = (finger - 1.5) * 0.019;
    const length = phalanxLengths[finger];
    add("anatomical-knuckle", [x, -0.369, 0.02], [0.01, 0.012, 0.014]);
    add("finger-proximal", [x, -0.375 - 0.42 * length, 0.022], [0.0088, 0.62 * length, 0.01], -0.1);
    add("finger-middle", [x, -0.375 - 1.1 * length, 0.03], [0.0082, 0.38 * length, 0.009], -0.45);
    add("finger-distal", [x, -0.375 - 1.6 * length, 0.04], [0.007, 0.26 * length, 0.008], -0.7);
  }
  add("thumb-web", [0.034 * side, -0.338, 0.017], [0.014, 0.03, 0.018], -0.2);
  add("thumb-proximal", [0.045 * side, -0.351, 0.035], [0.011, 0.025, 0.013], -0.6);
  add("thumb-tip", [0.033 * side, -0.373, 0.054], [0.01, 0.015, 0.01], -1.2);
}

/** Fitted fingers are the grip hand's, closed around a weapon; the others hang half open. */
export function addFingers(forearm: Object3D, material: Material, side: Side, fitted = false): void {
  if (!fitted) {
    addPhalanges(forearm, material, side);
    return;
  }
  const { glove, skin } = gripHandGeometry(side, false);
  for (const geometry of glove) geometry.dispose();
  const fingers = mergePartGeometries(skin).translate(0, -fingerConfig.wristToElbow, 0);
  addGeometry(forearm, fingers, material, [0, 0, 0]).name = "fitted-field-phalanges";
}
