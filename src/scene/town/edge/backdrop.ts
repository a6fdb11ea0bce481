import { Group, type Material } from "three";
import { quarterTurn, sides, stepsBelow, type Triple } from "../../../drawing/measures";
import { batchStatic } from "../../../drawing/shapes/batching";
import { meshesOf } from "../../../drawing/shapes/meshes";
import { addBox } from "../../../drawing/shapes/placing";
import { scannedMasonryMaterial } from "../../../drawing/surfaces/surface-materials";
import type { AftermathBuild } from "../props/aftermath-build";

/** The blocks on the camera's side stand far enough back never to hide the street. Metres. */
const backdropConfig = { reach: 60, spacing: 10, farSide: 60, cameraSide: 145, strip: 1, color: 0x838e86 } as const;
const windowConfig = { size: [0.82, 1.2, 0.03], columns: [-2, 0, 2], first: 2, step: 2.4 } as const; // m

function addBlock(blocks: Group, darkConcrete: Material, plaster: Material, size: Triple, x: number, z: number) {
  addBox(blocks, plaster, size, [x, size[1] / 2, z]);
  addBox(blocks, darkConcrete, [8, 0.4, 9], [x, size[1] + 0.22, z]);
}

/**
 * The distant city that closes the horizon; its windows look toward the town. It casts no shadows: they would end where
 * the sun's map does, and move along with the hero.
 */
export function addBackdropCity(build: AftermathBuild): void {
  const { root, darkConcrete, glass, draw } = build;
  const blocks = new Group();
  const { reach, spacing, farSide, cameraSide, strip, color } = backdropConfig;
  const plaster = scannedMasonryMaterial(color, "plaster", 0.12);
  for (const along of stepsBelow(-reach, reach + 1, spacing)) {
    for (const side of sides) {
      const distance = side > 0 ? cameraSide : farSide;
      const height = 8 + 16 * draw();
      const x = along + 3 * draw();
      const z = side * (distance + 9 * draw());
      const [width, depth] = [7 + 4 * draw(), 8 + 5 * draw()];
      addBlock(blocks, darkConcrete, plaster, [width, height, depth], x, z);
      const flankX = side * (distance + strip + 9 * draw());
      addBox(blocks, plaster, [9, height, 8], [flankX, height / 2, along]);
      for (const y of stepsBelow(windowConfig.first, height - 1, windowConfig.step)) {
        for (const column of windowConfig.columns) {
          addBox(blocks, glass, windowConfig.size, [x + column, y, z - (side * depth) / 2]);
          addBox(blocks, glass, windowConfig.size, [flankX - 4.5 * side, y, along + column], [0, quarterTurn, 0]);
        }
      }
    }
  }
  const city = batchStatic(blocks, new Group());
  for (const mesh of meshesOf(city)) mesh.castShadow = false;
  root.add(city);
}
