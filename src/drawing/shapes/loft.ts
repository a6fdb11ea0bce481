import { BufferGeometry, Float32BufferAttribute, MathUtils, ShapeUtils, Vector2 } from "three";
import { toCreasedNormals } from "three/addons/utils/BufferGeometryUtils.js";
import { type Pair, upTo } from "../measures";

/** One cut across a body, a glasshouse or a fuselage, in metres. A profile's rows run from the tail to the nose. */
export type ProfileRow = readonly [z: number, halfWidth: number, shoulder: number, deck: number, floor: number];
export type Profile = readonly ProfileRow[];

/** A ring of points (x, y) at one z, from the -x side over the top. */
type Section = readonly [z: number, ring: readonly Pair[]];

const creaseAngle = MathUtils.degToRad(48);
const closestStations = 1e-3; // m

/** Limited so that the curve never overshoots a row. */
function slopeAt(rows: Profile, index: number, column: number): number {
  const secant = (from: number) => (rows[from + 1][column] - rows[from][column]) / (rows[from + 1][0] - rows[from][0]);
  const left = secant(Math.max(0, index - 1));
  const right = secant(Math.min(rows.length - 2, index));
  if (left * right <= 0) return 0;
  return Math.sign(left) * Math.min(Math.abs(left + right) / 2, 2 * Math.abs(left), 2 * Math.abs(right));
}

export function sampleProfile(rows: Profile, z: number): ProfileRow {
  const next = rows.findIndex((row) => row[0] >= z);
  if (next <= 0) return rows[next === 0 ? 0 : rows.length - 1];
  const length = rows[next][0] - rows[next - 1][0];
  const share = (z - rows[next - 1][0]) / length;
  const value = (column: number): number => {
    const [from, to] = [rows[next - 1][column], rows[next][column]];
    const lean = (1 - share) * slopeAt(rows, next - 1, column) - share * slopeAt(rows, next, column);
    const curved = MathUtils.lerp(from, to, MathUtils.smoothstep(share, 0, 1)) + length * share * (1 - share) * lean;
    return MathUtils.clamp(curved, Math.min(from, to), Math.max(from, to));
  };
  return [z, value(1), value(2), value(3), value(4)];
}

/** The two ends of a range, and the stations between them. */
export function stationsWithin(stations: readonly number[], [from, to]: Pair): number[] {
  return [from, ...stations.filter((at) => at > from + closestStations && at < to - closestStations), to];
}

/** The two rows around a station, which is their first column, and how far it lies from the one to the other. */
export function rowsAround<Row extends readonly number[]>(rows: readonly Row[], station: number) {
  const next = MathUtils.clamp(rows.filter((row) => row[0] < station).length, 1, rows.length - 1);
  const [before, after] = [rows[next - 1], rows[next]];
  return { before, after, share: MathUtils.inverseLerp(before[0], after[0], station) };
}

/** Completes the +x half of a ring, given from the bottom up. */
export function mirroredRing(half: readonly Pair[]): Pair[] {
  return [...half.map(([x, y]): Pair => [-x, y]), ...[...half].reverse()];
}

/** A closed skin over the sections, smooth but for its sharp edges. */
export function loftSections(sections: readonly Section[]): BufferGeometry {
  const count = sections[0][1].length;
  const last = (sections.length - 1) * count;
  const skin = upTo(last).flatMap((corner) => {
    const beside = corner - (corner % count) + ((corner + 1) % count);
    return [corner, corner + count, beside, beside, corner + count, beside + count];
  });
  const cap = ([, ring]: Section) =>
    ShapeUtils.triangulateShape(
      ring.map((point) => new Vector2(...point)),
      [],
    ).flat();
  const caps = [...cap(sections[0]).reverse(), ...cap(sections[sections.length - 1]).map((point) => last + point)];
  const positions = sections.flatMap(([z, ring]) => ring.flatMap(([x, y]) => [x, y, z]));
  const uvs = sections.flatMap(([z, ring]) => ring.flatMap((_, point) => [point / (count - 1), (z + 3) / 6]));
  const geometry = new BufferGeometry()
    .setAttribute("position", new Float32BufferAttribute(positions, 3))
    .setAttribute("uv", new Float32BufferAttribute(uvs, 2))
    .setIndex([...skin, ...caps]);
  return toCreasedNormals(geometry, creaseAngle);
}
