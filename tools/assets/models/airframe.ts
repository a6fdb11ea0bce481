import {
  type BufferGeometry,
  CylinderGeometry,
  type Material,
  MathUtils,
  type Mesh,
  MeshStandardMaterial,
  type Object3D,
} from "three";
import { type Pair, quarterTurn, type Triple, upTo } from "../../../src/drawing/measures";
import {
  loftSections,
  mirroredRing,
  type Profile,
  rowsAround,
  sampleProfile,
  stationsWithin,
} from "../../../src/drawing/shapes/loft";
import { mergeMeshesByMaterial } from "../../../src/drawing/shapes/merging";
import { addNamedGroup } from "../../../src/drawing/shapes/parts";
import { addPieces, cylinder, dome, solid } from "../../../src/drawing/shapes/pieces";

/** Version 2 is the bare shape; version 3 has all its fittings. */
export type AirframeVersion = 2 | 3;

/** One cut through a wing, a fin or a blade, in metres. A planform's rows run along +x. */
type Rib = readonly [x: number, leading: number, trailing: number, y: number, thickness: number];
export type Planform = readonly Rib[];

// The game finishes a material by its name, and leaves the glowing one alone.
// biome-ignore format: one material a row
export const surfaces = {
  olive: new MeshStandardMaterial({ name: "olive ceramic", color: 0x7b8562, metalness: 0.3, roughness: 0.5 }),
  panel: new MeshStandardMaterial({ name: "panel edge", color: 0x3e473a, metalness: 0.3, roughness: 0.5 }),
  glass: new MeshStandardMaterial({ name: "smoked cockpit", color: 0x40616c, metalness: 0.12, roughness: 0.1 }),
  alloy: new MeshStandardMaterial({ name: "brushed alloy", color: 0xaab3b5, metalness: 0.8, roughness: 0.35 }),
  rubber: new MeshStandardMaterial({ name: "black rubber", color: 0x1d2224, roughness: 0.8 }),
  amber: new MeshStandardMaterial({ name: "amber marking", color: 0xd98f1f, roughness: 0.55 }),
  ivory: new MeshStandardMaterial({ name: "ivory marking", color: 0xdcdccd, roughness: 0.55 }),
  beacon: new MeshStandardMaterial({ name: "red beacon", color: 0xc42c28, emissive: 0xff2a18 }),
};

const hullConfig = { sectionsPerRow: 3, pointsPerSide: 10, boxiness: 0.72, paint: 0.012 } as const; // 1 is round; m
/** Shares of the chord from the leading edge, and of the half thickness there. */
// biome-ignore format: one curve
const aerofoil: readonly Pair[] = [[0, 0.12], [0.04, 0.55], [0.14, 0.9], [0.3, 1], [0.55, 0.8], [0.8, 0.42], [1, 0.06]];
const paintDepth = 0.008; // m on a wing

function hullSkin(rows: Profile, range: Pair, proud: number): BufferGeometry {
  const { sectionsPerRow, pointsPerSide, boxiness } = hullConfig;
  const stations = rows
    .slice(1)
    .flatMap(([z], row) => upTo(sectionsPerRow).map((step) => MathUtils.lerp(rows[row][0], z, step / sectionsPerRow)));
  return loftSections(
    stationsWithin(stations, range).map((z) => {
      const [, halfWidth, waist, top, bottom] = sampleProfile(rows, z);
      const half = upTo(pointsPerSide).map((point): Pair => {
        const angle = Math.PI * ((point + 0.5) / pointsPerSide - 0.5);
        const reach = angle > 0 ? top + proud - waist : bottom - proud - waist;
        return [
          (halfWidth + proud) * Math.cos(angle) ** boxiness,
          waist + reach * Math.abs(Math.sin(angle)) ** boxiness,
        ];
      });
      return [z, mirroredRing(half)];
    }),
  );
}

/** A fuselage, a canopy or a nacelle, widest at its rows' shoulder. */
export function hull(material: Material, rows: Profile, x = 0): Mesh {
  return solid(material, hullSkin(rows, [rows[0][0], rows[rows.length - 1][0]], 0), [x, 0, 0]);
}

/** A band around a hull between two z: a stripe, a cowling or a canopy's frame. */
export function hullBand(material: Material, rows: Profile, range: Pair, x = 0): Mesh {
  return solid(material, hullSkin(rows, [range[0] - 1e-3, range[1] + 1e-3], hullConfig.paint), [x, 0, 0]);
}

function ribAt(ribs: Planform, x: number): number[] {
  const { before, after, share } = rowsAround(ribs, x);
  return after.map((value, column) => MathUtils.lerp(before[column], value, share));
}

function wingSkin(ribs: Planform, range: Pair, chord: Pair, proud: number): BufferGeometry {
  const curve = aerofoil.filter(([along]) => along >= chord[0] && along <= chord[1]);
  const stations = ribs.map(([x]) => x);
  return loftSections(
    stationsWithin(stations, [range[0] - proud / 2, range[1] + proud / 2]).map((x) => {
      const [, leading, trailing, y, thickness] = ribAt(ribs, x);
      const face = (up: number) =>
        curve.map(([along, share]): Pair => {
          const z = MathUtils.lerp(leading + proud, trailing - proud, along);
          return [-z, y + up * ((share * thickness) / 2 + proud)];
        });
      return [x, [...face(1), ...face(-1).reverse()]];
    }),
  ).rotateY(quarterTurn);
}

const spanOf = (ribs: Planform): Pair => [ribs[0][0], ribs[ribs.length - 1][0]];

/** Completes a planform, given from the centre line out, to both sides. */
export function bothSides(half: Planform): Planform {
  const mirrored = half.slice(1).map(([x, ...rest]): Rib => [-x, ...rest]);
  return [...mirrored.reverse(), ...half];
}

export function wing(material: Material, ribs: Planform, at?: Triple, turn?: Triple): Mesh {
  return solid(material, wingSkin(ribs, spanOf(ribs), [0, 1], 0), at, turn);
}

/** Paint between two x, on a share of the chord that begins and ends at points of the aerofoil. */
function wingBand(material: Material, ribs: Planform, range: Pair, chord: Pair = [0, 1]): Mesh {
  return solid(material, wingSkin(ribs, range, chord, paintDepth));
}

/** The same paint on both wings. */
export function wingBands(material: Material, ribs: Planform, [from, to]: Pair, chord?: Pair): Mesh[] {
  return [wingBand(material, ribs, [from, to], chord), wingBand(material, ribs, [-to, -from], chord)];
}

/** A planform stood upright, so that its x is the height; painted amber above a height. */
export function fin(ribs: Planform, at: Triple, paintedFrom: number): Mesh[] {
  const tip = wingSkin(ribs, [paintedFrom, spanOf(ribs)[1]], [0, 1], paintDepth);
  return [
    solid(surfaces.olive, wingSkin(ribs, spanOf(ribs), [0, 1], 0).rotateZ(quarterTurn), at),
    solid(surfaces.amber, tip.rotateZ(quarterTurn), at),
  ];
}

/** A missile or a bomb along z, with a coloured nose. */
export function round(body: Material, radius: number, length: number, [x, y, z]: Triple): Mesh[] {
  return [
    cylinder(body, radius, length, [x, y, z]),
    dome(surfaces.amber, [radius, radius, 2.4 * radius], [x, y, z + length / 2]),
    dome(surfaces.panel, [radius, radius, 2 * radius], [x, y, z - length / 2]),
  ];
}

/** Rings of paint that lie on a level surface. */
export function roundel(radius: number, [x, y, z]: Triple): Mesh[] {
  return [surfaces.ivory, surfaces.panel, surfaces.amber].map((material, band) =>
    solid(material, new CylinderGeometry(radius * (1 - 0.3 * band), radius, 0.04, 24), [x, y - 0.02 + 0.004 * band, z]),
  );
}

export interface RotorPlan {
  blades: number;
  blade: Planform;
  tipFrom: number; // m from the hub
  pitch: number; // rad
  /** From the upright axis that it is planned about, to its own. */
  turn: Triple;
  hub: readonly Mesh[];
  /** Repeated for every blade. */
  root?: readonly Mesh[];
}

/** The node itself stays unturned: the game spins it about one of the aircraft's axes. */
export function addRotor(aircraft: Object3D, name: string, at: Triple, plan: RotorPlan): void {
  const { blades, blade, tipFrom, pitch, turn, hub, root = [] } = plan;
  const rotor = addNamedGroup(aircraft, name, ...at);
  const head = addNamedGroup(rotor, "head", 0, 0, 0);
  head.rotation.set(...turn);
  addPieces(head, hub);
  const tip = wingBand(surfaces.amber, blade, [tipFrom, spanOf(blade)[1]]);
  for (const index of upTo(blades)) {
    const arm = addNamedGroup(head, "arm", 0, 0, 0);
    arm.rotation.set(pitch, (2 * Math.PI * (index + 0.5)) / blades, 0, "YXZ");
    addPieces(arm, wing(surfaces.rubber, blade), tip, root);
  }
  mergeMeshesByMaterial(rotor);
}
