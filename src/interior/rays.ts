import { clampNumber } from "../core/geometry";
import { enemyKindTable } from "../core/tables";
import type { InteriorPoint } from "./plan";
import type { InteriorEnemy } from "./record";
import type { Solid } from "./solids";

export interface Ray {
  origin: InteriorPoint;
  direction: InteriorPoint; // one metre long
}

interface Bounds {
  low: InteriorPoint;
  high: InteriorPoint;
}

/** Where a ray runs inside a box, in metres along it. Overwritten by the next test. */
const span = { enter: 0, leave: 0 };

function narrow(from: number, along: number, low: number, high: number): void {
  if (along === 0) {
    if (from < low || from > high) span.leave = -Infinity;
    return;
  }
  const toLow = (low - from) / along;
  const toHigh = (high - from) / along;
  span.enter = Math.max(span.enter, Math.min(toLow, toHigh));
  span.leave = Math.min(span.leave, Math.max(toLow, toHigh));
}

/** Whether the endless line meets the box; `span` then tells where. */
function meetsBox({ low, high }: Bounds, origin: Readonly<InteriorPoint>, direction: Readonly<InteriorPoint>): boolean {
  span.enter = -Infinity;
  span.leave = Infinity;
  narrow(origin.x, direction.x, low.x, high.x);
  narrow(origin.y, direction.y, low.y, high.y);
  narrow(origin.z, direction.z, low.z, high.z);
  return span.enter <= span.leave;
}

/** What stops a shot in a building. */
export class WallCaster {
  private readonly surfaces: readonly Bounds[];

  constructor(solids: readonly Solid[]) {
    this.surfaces = solids.map(({ x, y, z, w, h, d }) => ({
      low: { x: x - w / 2, y: y - h / 2, z: z - d / 2 },
      high: { x: x + w / 2, y: y + h / 2, z: z + d / 2 },
    }));
  }

  /** Metres to the first surface, or `far`. A ray that starts inside a piece ignores it. */
  hit(origin: Readonly<InteriorPoint>, direction: Readonly<InteriorPoint>, far: number): number {
    const endX = origin.x + direction.x * far;
    const endZ = origin.z + direction.z * far;
    const west = Math.min(origin.x, endX);
    const east = Math.max(origin.x, endX);
    const north = Math.min(origin.z, endZ);
    const south = Math.max(origin.z, endZ);
    let nearest = far;
    for (const surface of this.surfaces) {
      const { low, high } = surface;
      if (low.x > east || high.x < west || low.z > south || high.z < north) continue; // most lie far from a short ray
      if (meetsBox(surface, origin, direction) && span.enter >= 0 && span.enter < nearest) nearest = span.enter;
    }
    return nearest;
  }
}

interface PreciseHit {
  distance: number;
  headshot: boolean;
  point: InteriorPoint;
}

/** For an enemy of size 1, in metres. */
const bodyBox = { halfWidth: 0.3, halfDepth: 0.25, from: 0.05, to: 1.55 } as const;
const head = { height: 1.74, radius: 0.23 } as const;
const fromWithin = 0.1; // m; a body that the eye is in is hit here, and not at its far side

function distanceToHead(
  origin: Readonly<InteriorPoint>,
  direction: Readonly<InteriorPoint>,
  { x, z, height }: InteriorEnemy,
  size: number,
): number {
  const toX = x - origin.x;
  const toY = height + head.height * size - origin.y;
  const toZ = z - origin.z;
  const along = toX * direction.x + toY * direction.y + toZ * direction.z;
  const squaredMiss = toX ** 2 + toY ** 2 + toZ ** 2 - along ** 2;
  const half = Math.sqrt((head.radius * size) ** 2 - squaredMiss); // NaN beside the head
  if (!(along + half >= 0)) return Infinity;
  return along - half >= 0 ? along - half : Math.min(along + half, fromWithin);
}

/** Whether a ray passes an enemy ahead so closely, anywhere between his feet and his head. */
export function passesWithin(distance: number, { origin, direction }: Ray, enemy: InteriorEnemy): boolean {
  const { x, z, height, kind } = enemy;
  const toX = x - origin.x;
  const toZ = z - origin.z;
  const ahead = toX * direction.x + toZ * direction.z;
  if (ahead <= 0) return false;
  const passesAt = origin.y + (direction.y * ahead) / (direction.x ** 2 + direction.z ** 2);
  const toY = clampNumber(passesAt, height, height + head.height * enemyKindTable[kind].size) - origin.y;
  return toX ** 2 + toY ** 2 + toZ ** 2 - (ahead + toY * direction.y) ** 2 < distance ** 2;
}

/** Tests a ray against an enemy's body and head. */
export class PrecisionHitQuery {
  private readonly box: Bounds = { low: { x: 0, y: 0, z: 0 }, high: { x: 0, y: 0, z: 0 } };
  private readonly result: PreciseHit = { distance: 0, headshot: false, point: { x: 0, y: 0, z: 0 } };

  /** Answers one shared record, which the next query overwrites. */
  query(
    origin: Readonly<InteriorPoint>,
    direction: Readonly<InteriorPoint>,
    enemy: InteriorEnemy,
  ): Readonly<PreciseHit> | undefined {
    const { size } = enemyKindTable[enemy.kind];
    const toHead = distanceToHead(origin, direction, enemy, size);
    const toBody = this.distanceToBody(origin, direction, enemy, size);
    const distance = Math.min(toHead, toBody);
    if (distance === Infinity) return;
    const { result } = this;
    result.distance = distance;
    result.headshot = toHead <= toBody;
    result.point.x = origin.x + direction.x * distance;
    result.point.y = origin.y + direction.y * distance;
    result.point.z = origin.z + direction.z * distance;
    return result;
  }

  private distanceToBody(
    origin: Readonly<InteriorPoint>,
    direction: Readonly<InteriorPoint>,
    { x, z, height }: InteriorEnemy,
    size: number,
  ): number {
    const { low, high } = this.box;
    low.x = x - bodyBox.halfWidth * size;
    high.x = x + bodyBox.halfWidth * size;
    low.y = height + bodyBox.from * size;
    high.y = height + bodyBox.to * size;
    low.z = z - bodyBox.halfDepth * size;
    high.z = z + bodyBox.halfDepth * size;
    if (!meetsBox(this.box, origin, direction) || span.leave < 0) return Infinity;
    return span.enter >= 0 ? span.enter : Math.min(span.leave, fromWithin);
  }
}
