import { BufferAttribute, BufferGeometry, MathUtils } from "three";
import { standFrame, windupFrame } from "./pose";

const { smoothstep, clamp } = MathUtils;

const strikeConfig = { most: 0.4, share: 0.65 } as const; // m
const recoilConfig = { aside: 0.065, sink: 0.04, back: 0.11, armsBack: 0.07 } as const; // m

type Vertices = BufferGeometry["attributes"][string];

function blankLike(vertices: Vertices): BufferAttribute {
  return new BufferAttribute(new Float32Array(vertices.count * 3), 3);
}

/** The normals that a geometry's triangles have with their corners at these places. */
export function normalsAt(geometry: BufferGeometry, positions: Vertices): Vertices {
  const posed = new BufferGeometry().setIndex(geometry.index).setAttribute("position", positions);
  posed.computeVertexNormals();
  return posed.getAttribute("normal");
}

export function refreshBounds<Geometry extends BufferGeometry>(geometry: Geometry): Geometry {
  geometry.computeBoundingBox();
  geometry.computeBoundingSphere();
  return geometry;
}

/** Adds a whole frame, and answers its index. */
function appendFrame(geometry: BufferGeometry, positions: BufferAttribute): number {
  const { position = [], normal = [] } = geometry.morphAttributes;
  geometry.morphAttributes.position = [...position, positions];
  geometry.morphAttributes.normal = [...normal, normalsAt(geometry, positions)];
  return position.length;
}

/** Three's own copy shares the `userData`, in which each body keeps its frames. */
export function copyBody(source: BufferGeometry): BufferGeometry {
  const geometry = new BufferGeometry().copy(source);
  geometry.userData = { ...source.userData };
  return geometry;
}

/** A copy whose frames are whole bodies instead of offsets from the first. */
export function absoluteMorphs(source: BufferGeometry): BufferGeometry {
  const geometry = copyBody(source);
  if (geometry.morphTargetsRelative) {
    for (const name of ["position", "normal"] as const) {
      const base = geometry.getAttribute(name);
      for (const frame of geometry.morphAttributes[name] ?? []) addInto(frame, base);
    }
    geometry.morphTargetsRelative = false;
  }
  return refreshBounds(geometry);
}

function addInto(frame: Vertices, base: Vertices): void {
  for (let vertex = 0; vertex < frame.count; vertex++) {
    frame.setXYZ(
      vertex,
      frame.getX(vertex) + base.getX(vertex),
      frame.getY(vertex) + base.getY(vertex),
      frame.getZ(vertex) + base.getZ(vertex),
    );
  }
}

/** Adds the blow that follows the wind-up: past the stand, to the other side. Its index becomes `userData.strikeFrame`. */
export function addStrikeFrame(geometry: BufferGeometry): BufferGeometry {
  const { position = [] } = geometry.morphAttributes;
  if (geometry.userData.strikeFrame !== undefined || geometry.morphTargetsRelative || position.length <= windupFrame)
    return geometry;
  const stand = position[standFrame];
  const windup = position[windupFrame];
  const swing = (from: number, to: number) =>
    from - clamp(to - from, -strikeConfig.most, strikeConfig.most) * strikeConfig.share;
  const strike = blankLike(stand);
  for (let vertex = 0; vertex < stand.count; vertex++) {
    strike.setXYZ(
      vertex,
      swing(stand.getX(vertex), windup.getX(vertex)),
      swing(stand.getY(vertex), windup.getY(vertex)),
      swing(stand.getZ(vertex), windup.getZ(vertex)),
    );
  }
  geometry.userData.strikeFrame = appendFrame(geometry, strike);
  return geometry;
}

/** Adds a body thrown back by a hit. Its index becomes `userData.recoilFrame`. */
export function addRecoilFrame(geometry: BufferGeometry): BufferGeometry {
  const { position = [] } = geometry.morphAttributes;
  if (geometry.userData.recoilFrame !== undefined || position.length <= standFrame) return geometry;
  if (geometry.morphTargetsRelative) throw new Error("Recoil requires absolute crowd poses");
  const rest = geometry.getAttribute("position");
  const stand = position[standFrame];
  const recoil = blankLike(stand);
  for (let vertex = 0; vertex < stand.count; vertex++) {
    const height = rest.getY(vertex);
    const torso = smoothstep(height, 1.05, 1.7);
    const head = smoothstep(height, 1.73, 1.92);
    const arms = smoothstep(Math.abs(rest.getX(vertex)), 0.25, 0.45);
    recoil.setXYZ(
      vertex,
      stand.getX(vertex) + head * recoilConfig.aside,
      stand.getY(vertex) - torso * recoilConfig.sink,
      stand.getZ(vertex) - torso * (recoilConfig.back + arms * recoilConfig.armsBack),
    );
  }
  geometry.userData.recoilFrame = appendFrame(geometry, recoil);
  return refreshBounds(geometry);
}
