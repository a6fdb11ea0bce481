import { BoxGeometry, Group, IcosahedronGeometry, type Material } from "three";
import type { Point } from "../../../core/geometry";
import { isWithinAny, type Obstacle, wreckSites } from "../../../core/street/district-layout";
import { type Triple, upTo } from "../../../drawing/measures";
import { batchStatic } from "../../../drawing/shapes/batching";
import { addBox, addShape, place } from "../../../drawing/shapes/placing";
import { addBackdropCity } from "../edge/backdrop";
import { addHeavedSlabs } from "../edge/heaved-slabs";
import { roadReach } from "../ground/street-material";
import { type AftermathBuild, type AftermathTown, startAftermath } from "./aftermath-build";
import { addRoadblocks } from "./roadblocks";
import { buildStreetWreck } from "./wrecks";

const wreckConfig = { hazards: 2, chunks: 18 } as const;
/** Debris gathers within `verge` of a road's edge; elsewhere only `strayShare` of it stays. */
const debrisConfig = {
  tries: 1150,
  spread: 94,
  verge: 3,
  strayShare: 0.28,
  leastWall: 4,
} as const;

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
  const { tries, spread, verge, strayShare, leastWall } = debrisConfig;
  const buildings = obstacles.filter(({ w }) => w > leastWall);
  for (const attempt of upTo(tries)) {
    const x = (draw() - 0.5) * spread;
    const z = (draw() - 0.5) * spread;
    if (isWithinAny(buildings, x, z)) continue;
    const onVerge = Math.abs(Math.abs(x) - roadReach.x) < verge || Math.abs(Math.abs(z) - roadReach.z) < verge;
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

/**
 * Wrecks, roadblocks, debris and all beyond the street: most of it joins the town's statics. The layout's obstacles already
 * hold the buses and barriers.
 */
export function buildAftermath(town: AftermathTown, obstacles: readonly Obstacle[]): Group {
  const build = startAftermath(town);
  build.root.name = "aftermath-street-dressing";
  for (const [index, site] of wreckSites.entries()) {
    addWreck(build, index, site);
    addWreckChunks(build, site);
  }
  addRoadblocks(build);
  addDebris(build, obstacles);
  addBackdropCity(build);
  addHeavedSlabs(build);
  return build.root;
}
