import { Group } from "three";
import { hasLake, townEdge } from "../../../core/street/district-layout";
import { quarterTurn, stepsBelow, type Triple, upTo } from "../../../drawing/measures";
import { addBox, place } from "../../../drawing/shapes/placing";
import type { AftermathBuild } from "../props/aftermath-build";

const slabConfig = { spacing: 0.85, thickness: 0.16 } as const; // m

/** At the walls that close the town, broken paving stands on end: too low to hide the feet of who stands there. */
export function addHeavedSlabs({ statics, lightConcrete, darkConcrete, district, draw }: AftermathBuild): void {
  const { spacing, thickness } = slabConfig;
  for (const side of upTo(4)) {
    if (side === 0 && hasLake(district)) continue;
    const row = place(statics, new Group(), [0, 0, 0], side * quarterTurn);
    for (const along of stepsBelow(-townEdge, townEdge, spacing)) {
      const size: Triple = [0.9 + 0.7 * draw(), 0.45 + 0.5 * draw(), thickness];
      const tilt = (0.15 + 0.75 * draw()) * (draw() < 0.5 ? 1 : -1);
      const at: Triple = [along, 0.38 * size[1] * Math.cos(tilt), townEdge + 0.5 + 0.4 * draw()];
      addBox(row, draw() < 0.6 ? lightConcrete : darkConcrete, size, at, [tilt, 0.5 * (draw() - 0.5), 0]);
    }
  }
}
