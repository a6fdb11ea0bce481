import { BoxGeometry, Group, IcosahedronGeometry, type Material, Mesh, PlaneGeometry } from "three";
import { type Obstacle, wreckSites } from "../../core/district-layout";
import type { Point } from "../../core/run-state";
import { type AftermathBuild, startAftermath } from "./aftermath-build";
import { batchStatic } from "./batching";
import { addBox, addShape, place, quarterTurn, sides, stepsBelow, type Triple, upTo } from "./pieces";
import { addRoadblocks } from "./roadblocks";
import { ruinedSurfaceMaterial, scannedMasonryMaterial } from "./surface-materials";
import { buildStreetWreck } from "./wrecks";

const wreckConfig = { hazards: 2, chunks: 18 } as const;
/** Debris gathers within `verge` of a road's edge; elsewhere only `strayShare` of it stays. */
const debrisConfig = {
  tries: 1150,
  spread: 94,
  roadX: 11,
  roadZ: 9,
  verge: 3,
  strayShare: 0.28,
  leastWall: 4,
} as const;
/** The blocks on the camera's side stand far enough back never to hide the street. */
const backdropConfig = { reach: 6, spacing: 10, farSide: 60, cameraSide: 145 } as const;

const chunk = new IcosahedronGeometry(1, 0);
const brick = new BoxGeometry();

function addWreck(build: AftermathBuild, index: number, { x, z }: Point): void {
  const { root, statics, steel, rusty, redPaint, dark, rubber, glass } = build;
  const paint = [redPaint, steel, rusty][index % 3];
  const wreck = buildStreetWreck(index, { paint, metal: steel, dark, rubber, glass, corrosion: rusty });
  if (index >= wreckConfig.hazards) {
    place(statics, wreck, [x, 0, z]);
    return;
  }
  const hazard = place(root, new Group(), [x, 0, z]);
  hazard.name = `hazard-wreck-${index}`;
  batchStatic(wreck, hazard);
}

function addWreckChunks({ statics, steel, darkConcrete, draw }: AftermathBuild, { x, z }: Point): void {
  for (const index of upTo(wreckConfig.chunks)) {
    const angle = 2 * Math.PI * draw();
    const distance = 1.3 + 1.4 * draw();
    const size: Triple = [0.13 + 0.25 * draw(), 0.12, 0.19 + 0.3 * draw()];
    const at: Triple = [x + distance * Math.cos(angle), 0.1, z + distance * Math.sin(angle)];
    addShape(statics, chunk, index % 2 === 1 ? darkConcrete : steel, size, at, [0, 6 * draw(), 0]);
  }
}

function debrisMaterial({ rusty, lightConcrete, darkConcrete }: AftermathBuild, attempt: number): Material {
  if (attempt % 7 === 0) return rusty;
  return attempt % 4 === 0 ? darkConcrete : lightConcrete;
}

function addDebris(build: AftermathBuild, obstacles: readonly Obstacle[]): void {
  const { statics, paper, draw } = build;
  const { tries, spread, roadX, roadZ, verge, strayShare, leastWall } = debrisConfig;
  const buildings = obstacles.filter(({ w }) => w > leastWall);
  for (const attempt of upTo(tries)) {
    const x = (draw() - 0.5) * spread;
    const z = (draw() - 0.5) * spread;
    if (buildings.some((box) => Math.abs(x - box.x) < box.w / 2 && Math.abs(z - box.z) < box.d / 2)) continue;
    const onVerge = Math.abs(Math.abs(x) - roadX) < verge || Math.abs(Math.abs(z) - roadZ) < verge;
    if (!onVerge && draw() > strayShare) continue;
    const width = onVerge ? 0.12 + 0.38 * draw() : 0.035 + 0.12 * draw();
    const isBrick = attempt % 5 === 0;
    const size: Triple = [width, 0.04 + 0.35 * width, 0.6 * width];
    const turn: Triple = [0.5 * draw(), 6 * draw(), 0.3 * draw()];
    addShape(statics, isBrick ? brick : chunk, debrisMaterial(build, attempt), size, [x, 0.36 * width, z], turn);
    if (!isBrick) continue;
    const sheet: Triple = [0.2 + 0.19 * draw(), 0.008, 0.23 + 0.22 * draw()];
    addBox(statics, paper, sheet, [x + 0.2, 0.018, z + 0.23], [0, 6 * draw(), 0]);
  }
}

/** On the wall whose upper edge has its middle at the point. */
function addBackdropWindows({ statics, glass }: AftermathBuild, [x, height, z]: Triple, heading: number): void {
  const wall = place(statics, new Group(), [x, 0, z], heading);
  for (const y of stepsBelow(2, height - 1, 2.4)) {
    for (const column of [-2, 0, 2]) addBox(wall, glass, [0.82, 1.2, 0.03], [column, y, 0]);
  }
}

function addBackdropCity(build: AftermathBuild): void {
  const { statics, darkConcrete, draw } = build;
  const { reach, spacing, farSide, cameraSide } = backdropConfig;
  const plaster = scannedMasonryMaterial(0x838e86, "plaster", 0.12);
  for (const along of stepsBelow(-reach * spacing, reach * spacing + 1, spacing)) {
    for (const side of sides) {
      const distance = side > 0 ? cameraSide : farSide;
      const height = 8 + 16 * draw();
      const x = along + 3 * draw();
      const z = side * (distance + 9 * draw());
      const size: Triple = [7 + 4 * draw(), height, 8 + 5 * draw()];
      addBox(statics, plaster, size, [x, height / 2, z]);
      addBox(statics, darkConcrete, [8, 0.4, 9], [x, height + 0.22, z]);
      addBackdropWindows(build, [x, height, z - (side * size[2]) / 2], 0);
      const flankX = side * (distance + 1 + 9 * draw());
      addBox(statics, plaster, [9, height, 8], [flankX, height / 2, along]);
      if (side < 0) addBackdropWindows(build, [flankX + 4.5, height, along], quarterTurn);
    }
  }
}

function addOutskirts({ root }: AftermathBuild): void {
  const land = new Mesh(new PlaneGeometry(220, 220), ruinedSurfaceMaterial(0x7a8078, "concrete", 0.12));
  land.rotation.x = -quarterTurn;
  land.receiveShadow = true;
  place(root, land, [0, -0.035, 0]);
}

/** Wrecks, roadblocks, debris and the distant city. The layout's obstacles already hold the buses and barriers. */
export function buildAftermath(district: number, obstacles: readonly Obstacle[]): Group {
  const build = startAftermath(district);
  build.root.name = "aftermath-street-dressing";
  for (const [index, site] of wreckSites.entries()) {
    addWreck(build, index, site);
    addWreckChunks(build, site);
  }
  addRoadblocks(build);
  addDebris(build, obstacles);
  addBackdropCity(build);
  addOutskirts(build);
  batchStatic(build.statics, build.root);
  return build.root;
}
