import { type Point, pointAlong } from "../../core/geometry";
import { isWalkableCell } from "../../core/street/access-grid";
import type { Obstacle } from "../../core/street/district-layout";
import { rowAt } from "../../core/tables";

export type HazardKind = "wreck" | "power" | "alarm";

/** Where a hazard stands; worked out from the district's obstacles, never saved. */
export interface HazardSite {
  id: number;
  kind: HazardKind;
  x: number;
  z: number;
  angle: number;
  hp: number; // at the start
  radius: number; // of its detonation
}

interface HazardSpec {
  hp: number;
  fuse: number; // s
  radius: number; // m
  damage: number;
  hitRadius: number; // m, for shots
  height: number; // m, for the mouse
}

type Mount = Pick<HazardSite, "x" | "z" | "angle">;

export const hazardTable: Readonly<Record<HazardKind, HazardSpec>> = {
  wreck: { hp: 140, fuse: 1.2, radius: 6, damage: 320, hitRadius: 0.8, height: 1 },
  power: { hp: 70, fuse: 0.65, radius: 5, damage: 180, hitRadius: 0.65, height: 2.1 },
  alarm: { hp: 45, fuse: 0.25, radius: 0, damage: 0, hitRadius: 0.65, height: 2.5 },
};

/** Saves name a hazard by its place in this list. */
export const hazardKindsById: readonly HazardKind[] = ["wreck", "wreck", "power", "power", "alarm", "alarm"];

const wreckMounts: readonly Mount[] = [
  { x: -15, z: -5.18, angle: 0 },
  { x: 16, z: 1.82, angle: 0 },
];

const mountConfig = { smallestWall: 5, standOff: 0.16, cornerGap: 1, offsets: [3.5, -3.5, 2, -2, 0] } as const; // m
const approach = { length: 4.5, step: 0.25, nearWall: 0.75, nearMargin: 0.12, margin: 0.6 } as const; // m

export function hazardKindOf(id: number): HazardKind {
  return rowAt(hazardKindsById, id);
}

function offsetsOn(faceLength: number): number[] {
  return mountConfig.offsets.filter((offset) => Math.abs(offset) <= faceLength / 2 - mountConfig.cornerGap);
}

/** The places on the two faces that look toward the crossing, in the order to try them. */
function wallMounts({ x, z, w, d }: Obstacle): Mount[] {
  const signX = Math.sign(x) || 1;
  const signZ = Math.sign(z) || 1;
  const faceX = x - signX * (w / 2 + mountConfig.standOff);
  const faceZ = z - signZ * (d / 2 + mountConfig.standOff);
  const onFaceX = offsetsOn(d).map((offset) => ({ x: faceX, z: z + offset, angle: (-signX * Math.PI) / 2 }));
  const onFaceZ = offsetsOn(w).map((offset) => ({ x: x + offset, z: faceZ, angle: signZ > 0 ? Math.PI : 0 }));
  return Math.abs(x) > Math.abs(z) ? [...onFaceX, ...onFaceZ] : [...onFaceZ, ...onFaceX];
}

function hasOpenApproach(obstacles: readonly Obstacle[], from: Point, heading: number): boolean {
  for (let out = approach.step; out <= approach.length; out += approach.step) {
    const { x, z } = pointAlong(from, heading, out);
    if (!isWalkableCell(obstacles, x, z, out < approach.nearWall ? approach.nearMargin : approach.margin)) return false;
  }
  return true;
}

/** The two wrecks, then one prop on each building that has room, until there are six. */
export function placeSceneryHazards(obstacles: readonly Obstacle[]): HazardSite[] {
  const onWalls = obstacles
    .filter((box) => box.bulletMarks && Math.min(box.w, box.d) > mountConfig.smallestWall)
    .flatMap((box) => wallMounts(box).find((mount) => hasOpenApproach(obstacles, mount, mount.angle)) ?? []);
  return [...wreckMounts, ...onWalls].slice(0, hazardKindsById.length).map((mount, id) => {
    const kind = hazardKindOf(id);
    return { id, kind, ...mount, hp: hazardTable[kind].hp, radius: hazardTable[kind].radius };
  });
}
