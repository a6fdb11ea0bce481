import { type BufferGeometry, Group, type Material } from "three";
import { type Pair, quarterTurn, sides, type Triple, tipSideways, upTo } from "../../../drawing/measures";
import {
  addBox,
  addBoxes,
  addCylinder,
  addGeometry,
  addRing,
  facetedGeometry,
  shardGeometry,
  span,
} from "../../../drawing/shapes/placing";

export interface WreckMaterials {
  paint: Material;
  metal: Material;
  dark: Material;
  rubber: Material;
  glass: Material;
  corrosion: Material;
}

/** A cross-section of a car's body. */
type Station = readonly [z: number, halfWidth: number, top: number];

/** Sedan, estate and coupe: the roof's height, and the z of its two ends. */
const variants = [
  { roof: 1.43, rear: -1.1, front: 0.4, middlePillars: true, bonnetOpen: true },
  { roof: 1.43, rear: -1.48, front: 0.4, middlePillars: true, bonnetOpen: false },
  { roof: 1.23, rear: -1.1, front: 0.25, middlePillars: false, bonnetOpen: false },
] as const;

const lowerBody: readonly Station[] = [
  [-1.91, 0.88, 0.7],
  [-1.45, 1.01, 0.82],
  [-0.6, 1.04, 0.83],
  [0.64, 1.02, 0.86],
  [1.35, 0.98, 0.78],
  [1.87, 0.86, 0.63],
];
const wheelConfig = { rearZ: -1.22, frontZ: 1.19, y: 0.37, flat: 0.84, spokes: 5 } as const;
const sectionPoints = 6;

type Wreck = WreckMaterials & (typeof variants)[number] & { root: Group; isOdd: boolean };

function crossSection([z, halfWidth, top]: Station, base: number): Triple[] {
  const shoulder = base + 0.58 * (top - base);
  const left: Triple[] = [
    [-0.92 * halfWidth, base, z],
    [-halfWidth, shoulder, z],
    [-0.86 * halfWidth, top, z],
  ];
  return [...left, ...left.map(([x, y]): Triple => [-x, y, z]).reverse()];
}

/** A closed hull through the stations, which run from the rear to the front. */
export function wreckBodyGeometry(stations: readonly Station[], base = 0.44): BufferGeometry {
  const points = stations.flatMap((station) => crossSection(station, base));
  const last = points.length - sectionPoints;
  const skin = upTo(last).flatMap((point) => {
    const beside = point % sectionPoints === sectionPoints - 1 ? point + 1 - sectionPoints : point + 1;
    return [point, point + sectionPoints, beside, beside, point + sectionPoints, beside + sectionPoints];
  });
  const ends = upTo(sectionPoints - 2).flatMap((fan) => [0, fan + 1, fan + 2, last, last + fan + 2, last + fan + 1]);
  const corners = [...skin, ...ends];
  return facetedGeometry(
    corners.map((point) => points[point]),
    corners.map((point): Pair => [(point % sectionPoints) / 5, (points[point][2] + 2) / 4]),
  );
}

function addBody({ root, paint, dark, roof, rear, front }: Wreck): void {
  const cabin: readonly Station[] = [
    [rear, 0.7, roof - 0.06],
    [rear + 0.22, 0.8, roof],
    [front - 0.12, 0.77, roof - 0.025],
    [front, 0.69, roof - 0.1],
  ];
  addGeometry(root, wreckBodyGeometry(lowerBody), paint, [0, 0, 0]);
  addGeometry(root, wreckBodyGeometry(cabin, roof - 0.15), paint, [0, 0, 0]);
  addBox(root, dark, [1.8, 0.22, 3.55], [0, 0.39, 0]);
  addBox(root, dark, [1.6, 0.18, 1.6], [0, 0.85, -0.35]);
}

function addPillars({ root, paint, metal, roof, rear, front, middlePillars }: Wreck, side: number): void {
  const addPillar = (material: Material, [width, depth]: Pair, from: Triple, to: Triple) =>
    span(addBox(root, material, [width, 1, depth], from), from, to);
  addPillar(metal, [0.07, 0.07], [0.89 * side, 0.82, 0.88], [0.7 * side, roof - 0.05, front]);
  addPillar(paint, [0.1, 0.09], [0.91 * side, 0.8, rear - 0.29], [0.7 * side, roof - 0.04, rear]);
  addPillar(metal, [0.035, 0.035], [0.96 * side, 0.83, rear - 0.15], [0.96 * side, 0.83, 0.76]);
  if (!middlePillars) return;
  addPillar(paint, [0.075, 0.075], [0.95 * side, 0.86, -0.4], [0.78 * side, roof - 0.03, -0.46]).name = "middle-pillar";
}

function addWheel({ root, metal, dark, rubber, isOdd }: Wreck, side: number, z: number): void {
  const { y, rearZ, flat, spokes } = wheelConfig;
  const tyre = addRing(root, rubber, [0.285, 0.105], [1.035 * side, y, z], [0, quarterTurn, 0]);
  if (isOdd && z === rearZ) tyre.scale.y = flat;
  addCylinder(root, metal, 0.19, 0.05, [1.15 * side, y, z], tipSideways);
  for (const spoke of upTo(spokes)) {
    const angle = (2 * Math.PI * spoke) / spokes;
    const at: Triple = [1.178 * side, y + 0.1 * Math.sin(angle), z + 0.1 * Math.cos(angle)];
    addBox(root, dark, [0.008, 0.045, 0.09], at, [-angle, 0, 0]);
  }
}

function addFlank(wreck: Wreck, side: number): void {
  const { root, metal, dark, glass, corrosion, roof, front } = wreck;
  addPillars(wreck, side);
  for (const z of [wheelConfig.rearZ, wheelConfig.frontZ]) addWheel(wreck, side, z);
  addBoxes(root, [
    [metal, [0.022, 0.025, 1.22], [1.035 * side, 0.62, -0.3]],
    [metal, [0.035, 0.034, 0.19], [1.03 * side, 0.78, -0.25]], // door handle
    [dark, [0.38, 0.37, 0.21], [0.39 * side, roof - 0.38, -0.47], [-0.12, 0, 0]], // seat
    [dark, [0.4, 0.13, 0.39], [0.38 * side, 0.88, -0.2]],
    [corrosion, [0.12, 0.1, 0.36], [0.9 * side, 0.56, -1.7], [0, 0, 0.15 * side]],
    [glass, [0.25, 0.14, 0.06], [0.71 * side, 0.67, 1.87]], // lights
    [corrosion, [0.24, 0.12, 0.025], [0.73 * side, 0.67, -1.9]],
  ]);
  const shard = shardGeometry(
    [0.7 * side, roof - 0.06, front + 0.02],
    [0.86 * side, 0.86, 0.84],
    [0.27 * side, 0.93, 0.72],
  );
  addGeometry(root, shard, glass, [0, 0, 0]);
}

function addEnds({ root, metal, dark, isOdd }: Wreck): void {
  addBoxes(root, [
    [metal, [1.9, 0.105, 0.13], [0, 0.47, 1.94], [0, 0, isOdd ? 0.035 : -0.06]],
    [metal, [1.94, 0.1, 0.12], [0, 0.46, -1.95]],
    [dark, [1.25, 0.19, 0.035], [0, 0.63, 1.88]],
  ]);
  for (const bar of upTo(8)) addBox(root, metal, [0.018, 0.14, 0.018], [0.14 * (bar - 3.5), 0.63, 1.905]);
}

function addOpenBonnet({ root, paint, metal, dark }: Wreck): void {
  addBox(root, dark, [0.76, 0.2, 0.46], [0, 0.87, 1.06]);
  for (const rib of upTo(4)) addBox(root, metal, [0.08, 0.05, 0.32], [0.16 * (rib - 1.5), 0.99, 1.06]);
  addBox(root, paint, [1.65, 0.055, 0.83], [0, 1.13, 1.43], [-0.62, 0, 0.06]).name = "open-bonnet";
}

/** A car with its front toward +z. */
export function buildStreetWreck(index: number, materials: WreckMaterials): Group {
  const variant = index % variants.length;
  const root = new Group();
  root.name = `street-wreck-${variant}`;
  const wreck: Wreck = { ...materials, ...variants[variant], root, isOdd: index % 2 === 1 };
  addBody(wreck);
  addEnds(wreck);
  for (const side of sides) addFlank(wreck, side);
  if (wreck.bonnetOpen) addOpenBonnet(wreck);
  else addBox(root, materials.paint, [1.56, 0.04, 1.13], [0, 0.84, 1.12], [0.12, 0, 0]);
  return root;
}
