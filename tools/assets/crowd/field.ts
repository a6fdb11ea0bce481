// A body as a field: lumps of flesh that melt into each other, and hollows carved out of them.
import { Euler, MathUtils, Matrix3, Matrix4, Vector3 } from "three";
import type { BoneName, Triple } from "./skeleton";

/** Linear red, green and blue. */
export type Paint = Triple;

export interface Lump {
  bone: BoneName;
  paint: Paint;
  /** 0 where the game paints its cloth, 1 where the paint shows. */
  bare: number;
  blend: number; // m over which it melts into what is there
  isHollow: boolean;
  distance(x: number, y: number, z: number): number;
}

/** Answers the signed distance to the body at a point. */
export type Field = (x: number, y: number, z: number) => number;

/** A capsule whose ends differ; `flat` below 1 makes it thinner along `across`. */
export function taperedCapsule(
  [ax, ay, az]: Triple,
  [bx, by, bz]: Triple,
  startRadius: number,
  endRadius: number,
  flat = 1,
  across: Triple = [0, 0, 1],
): Lump["distance"] {
  const [dx, dy, dz] = [bx - ax, by - ay, bz - az];
  const length = Math.max(1e-9, dx * dx + dy * dy + dz * dz);
  const squeeze = 1 / flat - 1;
  const [fx, fy, fz] = new Vector3(...across).normalize().toArray();
  return (x, y, z) => {
    let [px, py, pz] = [x - ax, y - ay, z - az];
    const along = MathUtils.clamp((px * dx + py * dy + pz * dz) / length, 0, 1);
    px -= dx * along;
    py -= dy * along;
    pz -= dz * along;
    const radius = startRadius + (endRadius - startRadius) * along;
    if (squeeze === 0) return Math.sqrt(px * px + py * py + pz * pz) - radius;
    const real = Math.sqrt(px * px + py * py + pz * pz);
    const stretch = (px * fx + py * fy + pz * fz) * squeeze;
    const squeezed = Math.hypot(px + fx * stretch, py + fy * stretch, pz + fz * stretch);
    return squeezed < 1e-6 ? -radius * flat : ((squeezed - radius) * real) / squeezed;
  };
}

/** An egg with three radii, turned about its centre. */
export function ellipsoid([cx, cy, cz]: Triple, [rx, ry, rz]: Triple, turn: Triple = [0, 0, 0]): Lump["distance"] {
  const into = new Matrix3().setFromMatrix4(new Matrix4().makeRotationFromEuler(new Euler(...turn))).transpose();
  const [a, b, c, d, e, f, g, h, i] = into.elements;
  const least = Math.min(rx, ry, rz);
  return (x, y, z) => {
    const [px, py, pz] = [x - cx, y - cy, z - cz];
    const qx = (a * px + d * py + g * pz) / rx;
    const qy = (b * px + e * py + h * pz) / ry;
    const qz = (c * px + f * py + i * pz) / rz;
    const reach = Math.sqrt(qx * qx + qy * qy + qz * qz);
    const slope = Math.sqrt((qx / rx) ** 2 + (qy / ry) ** 2 + (qz / rz) ** 2);
    return slope < 1e-6 ? -least : (reach * (reach - 1)) / slope;
  };
}

/** A block with rounded edges, turned about its centre. */
export function roundedBlock(centre: Triple, half: Triple, round: number, turn: Triple = [0, 0, 0]): Lump["distance"] {
  const into = new Matrix3().setFromMatrix4(new Matrix4().makeRotationFromEuler(new Euler(...turn))).transpose();
  const point = new Vector3();
  const middle = new Vector3(...centre);
  const inner = new Vector3(...half).subScalar(round);
  return (x, y, z) => {
    point.set(x, y, z).sub(middle).applyMatrix3(into);
    const [qx, qy, qz] = [Math.abs(point.x) - inner.x, Math.abs(point.y) - inner.y, Math.abs(point.z) - inner.z];
    const outside = Math.hypot(Math.max(0, qx), Math.max(0, qy), Math.max(0, qz));
    return outside + Math.min(0, Math.max(qx, qy, qz)) - round;
  };
}

/** An upright drum with an oval outline: a belt, a boot's top. */
export function drum([cx, cy, cz]: Triple, [rx, halfHeight, rz]: Triple, round: number): Lump["distance"] {
  return (x, y, z) => {
    const [px, pz] = [(x - cx) / rx, (z - cz) / rz];
    const reach = Math.sqrt(px * px + pz * pz);
    const slope = Math.sqrt((px / rx) ** 2 + (pz / rz) ** 2);
    const aside = (slope < 1e-6 ? -Math.min(rx, rz) : (reach * (reach - 1)) / slope) + round;
    const above = Math.abs(y - cy) - halfHeight + round;
    return Math.hypot(Math.max(0, aside), Math.max(0, above)) + Math.min(0, Math.max(aside, above)) - round;
  };
}

/** Lumps join, and hollows are taken out, in the list's order. */
export function fieldOf(lumps: readonly Lump[]): Field {
  return (x, y, z) => {
    let depth = 1e3;
    for (const lump of lumps) {
      const distance = lump.distance(x, y, z);
      const { blend } = lump;
      if (lump.isHollow) {
        const overlap = Math.max(0, blend - Math.abs(depth + distance)) / blend;
        depth = Math.max(depth, -distance) + (overlap * overlap * blend) / 4;
      } else {
        const overlap = Math.max(0, blend - Math.abs(depth - distance)) / blend;
        depth = Math.min(depth, distance) - (overlap * overlap * blend) / 4;
      }
    }
    return depth;
  };
}

/** The lumps that can matter within a ball. */
export function lumpsNear(lumps: readonly Lump[], x: number, y: number, z: number, radius: number): Lump[] {
  const distances = lumps.map((lump) => lump.distance(x, y, z));
  const nearest = Math.min(...distances.filter((_, index) => !lumps[index].isHollow));
  const reach = radius * 2.6;
  return lumps.filter(
    ({ blend, isHollow }, index) =>
      distances[index] < (isHollow ? Math.max(0, -nearest) : Math.max(nearest, 0)) + reach + blend,
  );
}

const nudge = 0.0012; // m

export function slopeAt(field: Field, { x, y, z }: Vector3, out: Vector3, step = nudge): Vector3 {
  return out
    .set(
      field(x + step, y, z) - field(x - step, y, z),
      field(x, y + step, z) - field(x, y - step, z),
      field(x, y, z + step) - field(x, y, z - step),
    )
    .normalize();
}
