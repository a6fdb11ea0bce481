import { BufferAttribute, BufferGeometry, MathUtils, SphereGeometry, Vector3 } from "three";
import { mergeIndexed } from "../../drawing/shapes/merging";
import type { CrowdFamily } from "./families";
import { copyBody, normalsAt, refreshBounds } from "./frames";
import { cyclerEyeShape } from "./horde-material";

const { smoothstep } = MathUtils;

const anchorCount = 4;
const leastAnchorDistance = 0.00001; // m²

/** Moves a point of the mutant's body to where another family has it. */
export function reshapeVertex<Place extends Vector3>(point: Place, family: CrowdFamily): Place {
  const { x, y, z } = point;
  const chest = smoothstep(y, 0.85, 1.4) * (1 - smoothstep(y, 1.75, 2.1));
  switch (family) {
    case "brute":
    case "cycler":
      return point.set(x * (1.18 + 0.48 * chest), y * 0.96, z * (1.1 + 0.28 * chest));
    case "charger":
      return point.set(x * (1.1 + (x > 0 ? 0.4 : 0.3) * chest), y, z * (1 + 0.18 * chest) + 0.055 * chest);
    case "howler":
      return point.set(x * (0.91 + 0.05 * chest), y * 1.035, z + 0.035 * chest);
    case "ribcage":
      return point.set(x * 0.9, y * 1.06, z);
    case "colossus": {
      const shoulder = smoothstep(x, 0.3, 0.65);
      const hunch = 0.15 * smoothstep(y, 0.95, 1.6);
      return point.set(x * (1.25 + 0.62 * chest + 0.13 * shoulder), y * 0.94, z * (1.14 + 0.38 * chest) + hunch);
    }
    default:
      return point;
  }
}

type Vertices = BufferGeometry["attributes"][string];

/** A copy of the mutant's body in another family's shape, in every frame. */
export function reshapeFamily(source: BufferGeometry, family: CrowdFamily): BufferGeometry {
  const geometry = copyBody(source);
  const point = new Vector3();
  const reshape = (vertices: Vertices): Vertices => {
    for (let vertex = 0; vertex < vertices.count; vertex++) {
      const { x, y, z } = reshapeVertex(point.fromBufferAttribute(vertices, vertex), family);
      vertices.setXYZ(vertex, x, y, z);
    }
    return vertices;
  };
  geometry.setAttribute("normal", normalsAt(geometry, reshape(geometry.getAttribute("position"))));
  const frames = geometry.morphAttributes.position?.map(reshape) ?? [];
  geometry.morphAttributes.normal = frames.map((frame) => normalsAt(geometry, frame));
  return refreshBounds(geometry);
}

interface Anchor {
  index: number; // of a body vertex
  weight: number;
}

/** The vertices nearest to a point; their weights sum to 1. */
function anchorsOf(vertices: Vertices, center: Vector3): Anchor[] {
  const point = new Vector3();
  const nearest = Array.from({ length: vertices.count }, (_, index) => ({
    index,
    distance: point.fromBufferAttribute(vertices, index).distanceToSquared(center),
  }))
    .sort((a, b) => a.distance - b.distance || a.index - b.index)
    .slice(0, anchorCount)
    .map(({ index, distance }) => ({ index, weight: 1 / Math.max(distance, leastAnchorDistance) }));
  const total = nearest.reduce((sum, { weight }) => sum + weight, 0);
  return nearest.map(({ index, weight }) => ({ index, weight: weight / total }));
}

function constantAttribute(count: number, value: number, size = 1): BufferAttribute {
  return new BufferAttribute(new Float32Array(count * size).fill(value), size);
}

/** How far the head has moved in a frame, by its anchors. */
function shiftOf(anchors: readonly Anchor[], from: Vertices, to: Vertices): Vector3 {
  const start = new Vector3();
  const shift = new Vector3();
  const moved = new Vector3();
  for (const { index, weight } of anchors) {
    moved.fromBufferAttribute(to, index).sub(start.fromBufferAttribute(from, index));
    shift.addScaledVector(moved, weight);
  }
  return shift;
}

/** A new geometry with one eye in the forehead, which rides along with the head in every frame. */
export function addCyclerEye(source: BufferGeometry): BufferGeometry {
  const { center, halfSize } = cyclerEyeShape;
  const body = copyBody(source);
  const eye = new BufferGeometry().copy(new SphereGeometry(1, 16, 12).scale(...halfSize).translate(...center));
  const { position } = body.attributes;
  const rest = eye.attributes.position;
  const anchors = anchorsOf(position, new Vector3(...center));
  for (const [name, { itemSize }] of Object.entries(body.attributes)) {
    if (!eye.hasAttribute(name)) eye.setAttribute(name, constantAttribute(rest.count, 1, itemSize));
  }
  body.setAttribute("cyclerEye", constantAttribute(position.count, 0));
  eye.setAttribute("cyclerEye", constantAttribute(rest.count, 1));
  eye.morphTargetsRelative = false;
  eye.morphAttributes.position = body.morphAttributes.position?.map((frame) => {
    const { x, y, z } = shiftOf(anchors, position, frame);
    const vertices = constantAttribute(rest.count, 0, 3);
    for (let vertex = 0; vertex < rest.count; vertex++) {
      vertices.setXYZ(vertex, rest.getX(vertex) + x, rest.getY(vertex) + y, rest.getZ(vertex) + z);
    }
    return vertices;
  });
  eye.morphAttributes.normal = body.morphAttributes.normal?.map(() => eye.attributes.normal);
  const merged = mergeIndexed([body, eye]);
  if (!merged) throw new Error("The cycler's eye has other attributes than its body");
  merged.userData.cyclerEye = { vertices: rest.count, bodyVertices: position.count, anchors };
  body.dispose();
  eye.dispose();
  return refreshBounds(merged);
}
