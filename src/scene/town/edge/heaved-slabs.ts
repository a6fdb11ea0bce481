import { Group } from "three";
import { hasLake, townEdge } from "../../../core/street/district-layout";
import { quarterTurn, stepsBelow, type Triple, upTo } from "../../../drawing/measures";
import { addBox, place } from "../../../drawing/shapes/placing";
import type { AftermathBuild } from "../props/aftermath-build";
import { lakeShore } from "./lake";

/** They rise outwards: any higher, those on the camera's side would hide the feet of who stands there. Metres. */
const slabRows = [
  { out: 0.5, least: 0.45, spare: 0.5, width: 0.9, spacing: 0.85, thickness: 0.16 },
  { out: 1.5, least: 1.25, spare: 0.65, width: 1.3, spacing: 1.15, thickness: 0.24 },
  { out: 2.6, least: 2, spare: 0.5, width: 1.9, spacing: 1.6, thickness: 0.32 },
] as const;

/** In the lake the tallest are left out and the others stand upright, or they would lie on the deep as if they floated. */
const inLake = { tallest: 2, lean: 0.15 } as const; // m, rad

/** At the walls that close the town, broken paving is piled up higher than anybody climbs. */
export function addHeavedSlabs({ statics, lightConcrete, darkConcrete, district, draw }: AftermathBuild): void {
  for (const side of upTo(4)) {
    if (side === 0 && hasLake(district)) continue;
    const rim = place(statics, new Group(), [0, 0, 0], side * quarterTurn);
    const towardsLake = hasLake(district) ? side - 2 : 0; // along the rim
    for (const { out, least, spare, width, spacing, thickness } of slabRows) {
      const end = townEdge + out - 0.5;
      for (const along of stepsBelow(-end, end, spacing)) {
        const isInLake = along * towardsLake > lakeShore;
        if (isInLake && least >= inLake.tallest) continue;
        const size: Triple = [width + 0.7 * draw(), least + spare * draw(), thickness];
        const tilt = (0.15 + (isInLake ? inLake.lean : 0.75) * draw()) * (draw() < 0.5 ? 1 : -1);
        const at: Triple = [along, 0.38 * size[1] * Math.cos(tilt), townEdge + out + 0.4 * draw()];
        addBox(rim, draw() < 0.6 ? lightConcrete : darkConcrete, size, at, [tilt, 0.5 * (draw() - 0.5), 0]);
      }
    }
  }
}
