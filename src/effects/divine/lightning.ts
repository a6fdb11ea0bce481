import type { BufferGeometry } from "three";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import { type Point, planarDistance, pointAlong } from "../../core/geometry";
import { type Triple, upTo } from "../../drawing/measures";
import { taperedTube } from "../../drawing/shapes/solids";

const innerConfig = { count: 3, first: 0.45, from: 3, to: 7, share: 0.28 } as const; // rad, m, of the radius
const outerConfig = { count: 4, first: 0.3, from: 0.35, fallback: 0.9 } as const; // rad, shares of the radius
const leastAlignment = 0.75; // cosine of the angle off a bearing

// biome-ignore format: from the ground up
const channel: readonly Triple[] = [
  [0, 0.12, 0], [0.32, 1.2, -0.18], [-0.28, 2.3, 0.2], [0.45, 3.9, 0.34], [-0.2, 5.2, -0.3], [0.62, 7.1, -0.1],
  [-0.42, 8.6, 0.45], [0.2, 10.6, -0.4], [-0.7, 12.4, 0.1], [0.36, 14.6, 0.5], [-0.34, 16.7, -0.3], [0, 19, 0],
];
// biome-ignore format: one fork a row, each from a point of the channel
const forks: readonly (readonly Triple[])[] = [
  [channel[4], [-1.1, 4.3, -0.5], [-1.25, 3.2, 0.1], [-2.1, 2.1, -0.4]],
  [channel[7], [1.3, 9.5, 0.1], [1.5, 8.1, 0.8], [2.8, 6.6, 0.6]],
  [channel[9], [-0.6, 13.5, 1.4], [-1.1, 11.7, 2.3]],
];

/** A forked bolt that stands on the origin, 19 m high. */
export function boltGeometry(width: number): BufferGeometry {
  return mergeGeometries(
    [channel, ...forks].flatMap((path) =>
      path.slice(1).map((to, index) => taperedTube(path[index], to, [width, 0.65 * width], 5)),
    ),
  );
}

/** The target farthest along a bearing, of those near it and within a band of distances. */
function farthestAlong(centre: Point, bearing: number, from: number, to: number, targets: readonly Point[]) {
  let best: Point | undefined;
  let farthest = -Infinity;
  for (const { x, z } of targets) {
    const distance = planarDistance(centre, { x, z });
    const along = (x - centre.x) * Math.sin(bearing) + (z - centre.z) * Math.cos(bearing);
    if (distance < from || distance > to || along < leastAlignment * distance || along <= farthest) continue;
    farthest = along;
    best = { x, z };
  }
  return best;
}

/** Where the eight bolts land: the centre, three near it and four far out, on enemies where there are any. */
export function divineStrikePoints(x: number, z: number, radius: number, targets: readonly Point[]): Point[] {
  const centre = { x, z };
  const around = ({ count, first }: { count: number; first: number }, from: number, to: number, fallback: number) =>
    upTo(count)
      .map((index) => first + (2 * Math.PI * index) / count)
      .map((bearing) => farthestAlong(centre, bearing, from, to, targets) ?? pointAlong(centre, bearing, fallback));
  const innerReach = Math.min(innerConfig.to, innerConfig.share * radius);
  return [
    centre,
    ...around(innerConfig, innerConfig.from, innerReach, innerReach),
    ...around(outerConfig, outerConfig.from * radius, radius, outerConfig.fallback * radius),
  ];
}
