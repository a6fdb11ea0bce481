/*
 * Adds depth around a car's wheels: a narrow lip along each arch, merged into the trim mesh, and a
 * dark barrel, merged into the rim mesh, so the model gains no meshes. Wheels and meshes are found
 * by name or material, and the arch's edge is read from the body's own vertices. A weak map leads
 * from each source geometry to its deepened one, and a mark in userData keeps the work from being
 * done twice.
 */
import {
  BufferGeometry,
  Float32BufferAttribute,
  type Material,
  type Mesh,
  MeshPhysicalMaterial,
  type Object3D,
  Vector3,
} from "three";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import { isGarageVehicle } from "../../../core/tables";
import { type Pair, sides, upTo } from "../../../drawing/measures";
import { unindexedCopy } from "../../../drawing/shapes/merging";
import { isMesh, materialsOf } from "../../../drawing/shapes/meshes";
import { axleLathe, shaded } from "./road-wheel";

const lipConfig = {
  tolerance: 0.00001,
  inboard: 0.2,
  leastPoints: 9,
  smallWheel: 0.46,
  smallArch: 0.51,
  arch: 0.52,
} as const; // m
const barrelConfig = { segments: 24, shade: 0.48 } as const;

// biome-ignore format: (into the car, away from the wheel), from the panel over the edge into the opening
const lipProfile: readonly Pair[] = [[-0.008, 0.018], [-0.008, -0.006], [0.018, -0.02]];
// biome-ignore format: (from the axle, along it), in wheel radii
const barrelProfile: readonly Pair[] = [[0.67, 0.29], [0.615, 0.22], [0.615, -0.22], [0.67, -0.29]];

const deepened = new WeakMap<BufferGeometry, BufferGeometry>();

function withExtras(source: BufferGeometry, extras: BufferGeometry[], shade: number): BufferGeometry {
  // Merging needs the same attributes in every piece, so the extras get colours only where the
  // source has them. They are also unindexed, which the source must be too.
  const pieces = extras.map((extra) =>
    source.attributes.color ? shaded(unindexedCopy(extra), shade) : unindexedCopy(extra),
  );
  const merged = mergeGeometries([source, ...pieces]);
  // Only the extras and their copies are freed; clones may still be drawing the source.
  for (const geometry of [...extras, ...pieces]) geometry.dispose();
  merged.userData = { ...source.userData, contactDepthVersion: 1 };
  merged.computeBoundingBox();
  merged.computeBoundingSphere();
  return merged;
}

/** Adds geometry to a merged mesh. It is made once, for all clones that share the mesh's geometry. */
function mergeContactDepth(mesh: Mesh, makeExtras: () => BufferGeometry[], shade = 1): void {
  const source = mesh.geometry;
  // The mark sits on the geometry, so a clone made after the merge is recognised as well. If no
  // extras come out, the source is still copied and marked, which spares the next clone the
  // search.
  if (source.userData.contactDepthVersion) return;
  mesh.geometry = deepened.get(source) ?? withExtras(source, makeExtras(), shade);
  mesh.userData.sharedAsset = true;
  deepened.set(source, mesh.geometry);
}

/** The body's outermost vertices on the circle over a wheel, from the back to the front. */
function archEdge(body: BufferGeometry, hub: Vector3): Vector3[] {
  const { tolerance, inboard, smallWheel, smallArch, arch } = lipConfig;
  // A hub at 0.45 looks for an arch of 0.51, one at 0.465 for 0.52. The body's vertices must lie
  // on that circle within the tolerance, or they don't count as its edge.
  const radius = hub.y < smallWheel ? smallArch : arch;
  const side = Math.sign(hub.x);
  const outermost = new Map<string, Vector3>();
  const point = new Vector3();
  for (let index = 0; index < body.attributes.position.count; index++) {
    const { x, y, z } = point.fromBufferAttribute(body.attributes.position, index);
    // Leaves the upper half of the circle on the wheel's own side of the car, from 0.2 inboard of
    // the hub outwards.
    if (side * x < Math.abs(hub.x) - inboard || y < hub.y - tolerance) continue;
    if (Math.abs(Math.hypot(y - hub.y, z - hub.z) - radius) > tolerance) continue;
    // On a half circle each z belongs to one place, so vertices that agree in z to six decimals
    // compete and the outermost wins.
    const known = outermost.get(z.toFixed(6));
    if (!known || side * x > side * known.x) outermost.set(z.toFixed(6), point.clone());
  }
  return [...outermost.values()].sort((one, other) => one.z - other.z);
}

function archLip(body: BufferGeometry, hub: Vector3): BufferGeometry[] {
  const edge = archEdge(body, hub);
  // Too few points make no usable curve. The limit also keeps the division by edge.length - 1
  // below from reaching zero.
  if (edge.length < lipConfig.leastPoints) return [];
  const side = Math.sign(hub.x);
  // Each edge point becomes a row of three. At x 0.9 on the +x side, the first lies at 0.908 and
  // 0.018 further from the hub, the last at 0.882 and 0.02 nearer to it.
  const points = edge.flatMap((point) => {
    const outward = point.clone().sub(hub).setX(0).normalize();
    return lipProfile.map(([across, along]) =>
      point
        .clone()
        .setX(point.x - side * across)
        .addScaledVector(outward, along),
    );
  });
  const uvs = edge.flatMap((_, index) => lipProfile.flatMap(([across]) => [index / (edge.length - 1), across]));
  // Two quads join each row to the next, which relies on the edge being sorted. The first pair
  // starts at corners 0 and 1, and corner 0 gives the triangles 0, 3, 1 and 1, 3, 4.
  const corners = upTo(edge.length - 1)
    .flatMap((index) => [3 * index, 3 * index + 1])
    .flatMap((corner) => [corner, corner + 3, corner + 1, corner + 1, corner + 3, corner + 4]);
  const lip = new BufferGeometry().setFromPoints(points).setAttribute("uv", new Float32BufferAttribute(uvs, 2));
  // Reversing the list flips every triangle, so the lip on the other side also faces outwards. The
  // normals follow the winding and must come after it.
  lip.setIndex(side > 0 ? corners : corners.reverse()).computeVertexNormals();
  return [lip];
}

function childMesh(group: Object3D, fits: (material: Material) => boolean): Mesh | undefined {
  return group.children.filter(isMesh).find((mesh) => materialsOf(mesh).every(fits));
}

/** Gives a lofted car a lip round each arch and a barrel inside each rim. */
export function addArchLips(model: Object3D): void {
  const sprung = model.getObjectByName("sprung-body");
  if (!sprung || !isGarageVehicle(model.userData.vehicleKind)) return;
  const hubs: Vector3[] = [];
  for (const name of sides.flatMap((side) => sides.map((axle) => `steering-${side}-${axle}`))) {
    const steering = model.getObjectByName(name);
    const wheel = steering?.getObjectByName("wheel");
    if (!steering || !wheel || !Number.isFinite(wheel.userData.radius)) continue;
    hubs.push(steering.position);
    const rim = childMesh(wheel, (material) => /wheel metal|polished-chrome/.test(material.name));
    // Passed as a function, so the barrel is only made for a rim geometry that has not been
    // deepened yet.
    const barrel = () => [axleLathe(barrelProfile, wheel.userData.radius, barrelConfig.segments)];
    if (rim) mergeContactDepth(rim, barrel, barrelConfig.shade);
  }
  const body = childMesh(
    sprung,
    (material) => material instanceof MeshPhysicalMaterial && !/glass|carbon/i.test(material.name),
  );
  const trim = childMesh(sprung, ({ name }) => /tires-and-(trim|grilles)/.test(name));
  // The body is only read for its edge. The lips join the trim and take on its material.
  if (body && trim) mergeContactDepth(trim, () => hubs.flatMap((hub) => archLip(body.geometry, hub)));
}
