const ringBearings = 24;

/** Metres on the ground plane. A unit step along a heading a is (sin a, cos a). */
export interface Point {
  x: number;
  z: number;
}

export function clampNumber(value: number, lower: number, upper: number): number {
  return Math.max(lower, Math.min(upper, value));
}

/** From 0 to 1, with a soft start and end. */
export function smoothstep(value: number): number {
  const share = clampNumber(value, 0, 1);
  return share * share * (3 - 2 * share);
}

export function planarDistance(a: Point, b: Point): number {
  return Math.sqrt((a.x - b.x) ** 2 + (a.z - b.z) ** 2);
}

/** The turn from heading b to heading a, the short way round. */
export function angleDifference(a: number, b: number): number {
  return Math.atan2(Math.sin(a - b), Math.cos(a - b));
}

/** The heading that leads from one point to another. */
export function bearingTo(from: Point, to: Point): number {
  return Math.atan2(to.x - from.x, to.z - from.z);
}

/** How far a target lies to either side of the way that somebody faces, 0 to pi. */
export function offHeading(viewer: Point & { angle: number }, target: Point): number {
  return Math.abs(angleDifference(bearingTo(viewer, target), viewer.angle));
}

export function pointAlong(from: Point, heading: number, distance: number): Point {
  return { x: from.x + Math.sin(heading) * distance, z: from.z + Math.cos(heading) * distance };
}

/** Metres that a point lies ahead of the origin along a heading; below 0 it is behind. */
export function distanceAhead(origin: Point, heading: number, point: Point): number {
  return (point.x - origin.x) * Math.sin(heading) + (point.z - origin.z) * Math.cos(heading);
}

/** Metres that a point lies to either side of that line. */
export function distanceAside(origin: Point, heading: number, point: Point): number {
  return Math.abs((point.x - origin.x) * Math.cos(heading) - (point.z - origin.z) * Math.sin(heading));
}

export function closestOnSegment(a: Point, b: Point, point: Point): Point {
  const dx = b.x - a.x;
  const dz = b.z - a.z;
  const along = ((point.x - a.x) * dx + (point.z - a.z) * dz) / (dx * dx + dz * dz || 1);
  const share = clampNumber(along, 0, 1);
  return { x: a.x + dx * share, z: a.z + dz * share };
}

/** Evenly spread points on rings round a centre: ring by ring, from +z towards +x. */
export function ringPoints(centre: Point, radii: readonly number[]): Point[] {
  return radii.flatMap((radius) =>
    Array.from({ length: ringBearings }, (_, step) => pointAlong(centre, (2 * Math.PI * step) / ringBearings, radius)),
  );
}
