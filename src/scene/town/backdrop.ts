import { Group } from "three";
import type { Obstacle } from "../../core/district-layout";
import { rowAt } from "../../core/tables";
import type { AftermathBuild } from "./aftermath-build";
import { hasLake, shoreline } from "./lake";
import { addBox, addCylinder, place, quarterTurn, sides, stepsBelow } from "./pieces";
import { isOnRoad } from "./street-material";
import { scannedMasonryMaterial } from "./surface-materials";

/** The blocks on the camera's side stand far enough back never to hide the street. */
const backdropConfig = { reach: 60, spacing: 10, farSide: 60, cameraSide: 145, kerbGap: 4 } as const;

/** By district: the share of their height that the blocks get, which of them are built, and which have a chimney. */
const skylines: readonly { height: number; every: number; chimneyEvery?: number }[] = [
  { height: 0.8, every: 1 },
  { height: 0.6, every: 1, chimneyEvery: 2 },
  { height: 1, every: 1 },
  { height: 0.45, every: 1 },
  { height: 0.2, every: 5 },
];

interface Block extends Obstacle {
  h: number;
}

function drawBlocks({ draw }: AftermathBuild): Block[] {
  const { reach, spacing, farSide, cameraSide } = backdropConfig;
  return stepsBelow(-reach, reach + 1, spacing).flatMap((along) =>
    sides.flatMap((side) => {
      const distance = side > 0 ? cameraSide : farSide;
      const h = 8 + 16 * draw();
      return [
        { x: along + 3 * draw(), z: side * (distance + 9 * draw()), w: 7 + 4 * draw(), d: 8 + 5 * draw(), h },
        { x: side * (distance + 1 + 9 * draw()), z: along, w: 9, d: 8, h },
      ];
    }),
  );
}

/** On the two walls that the camera can see. */
function addBlockWindows({ statics, glass, lightConcrete }: AftermathBuild, { x, z, w, d, h }: Block): void {
  const walls = [
    place(statics, new Group(), [x, 0, z + d / 2]),
    place(statics, new Group(), [x + w / 2, 0, z], quarterTurn),
  ];
  for (const wall of walls) {
    for (const y of stepsBelow(2, h - 1, 2.4)) {
      addBox(wall, lightConcrete, [5.6, 0.14, 0.24], [0, y - 0.68, 0]);
      for (const column of [-2, 0, 2]) addBox(wall, glass, [0.82, 1.2, 0.03], [column, y, 0]);
    }
  }
}

/** The distant city, open where the roads leave town and where the lake lies. Answers its footprints. */
export function addBackdropCity(build: AftermathBuild): Obstacle[] {
  const { statics, district, theme, darkConcrete, rusty } = build;
  const { height, every, chimneyEvery } = rowAt(skylines, district);
  const plasters = theme.walls.map((color) => scannedMasonryMaterial(color, "plaster", 0.12));
  const blocks = drawBlocks(build)
    .filter(({ x, z }, index) => index % every === 0 && !isOnRoad(x, z, backdropConfig.kerbGap))
    .filter(({ z, d }) => !hasLake(district) || z + d / 2 < shoreline)
    .map((block) => ({ ...block, h: block.h * height + 1 }));
  for (const [index, block] of blocks.entries()) {
    const { x, z, w, d, h } = block;
    addBox(statics, plasters[index % plasters.length], [w, h, d], [x, h / 2, z]);
    addBox(statics, darkConcrete, [w + 0.5, 0.4, d + 0.5], [x, h + 0.2, z]);
    if (chimneyEvery && index % chimneyEvery === 0) addCylinder(statics, rusty, 0.8, h, [x + 2, 1.5 * h, z]);
    if (Math.max(x, z) < backdropConfig.cameraSide) addBlockWindows(build, block);
  }
  return blocks;
}
