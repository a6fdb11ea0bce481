/*
 * Builds the glow around a motorcycle: two wings of nine feathers, a halo and a flat ring near the
 * ground. Each wing is merged into one mesh inside a group named after its side, and the ring has
 * a named group as well, so that the animation can find and turn them.
 */
import {
  type BufferGeometry,
  DoubleSide,
  ExtrudeGeometry,
  Group,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  RingGeometry,
  Shape,
  TorusGeometry,
  Vector3,
} from "three";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import { quarterTurn, sides, upTo } from "../../../drawing/measures";
import { sharedMesh } from "../../../drawing/shapes/merging";
import { addNamedGroup } from "../../../drawing/shapes/parts";
import { place } from "../../../drawing/shapes/placing";

const auraConfig = { feathers: 9, halo: [0, 2.12, -0.3], ringHeight: 0.045, ringStretch: 1.4 } as const; // m

const unlit = { side: DoubleSide, toneMapped: false } as const;
// biome-ignore format: one material a row
const auraMaterials = {
  wing: new MeshStandardMaterial({ color: 0xfff4d5, emissive: 0xffdf9b, emissiveIntensity: 0.6, roughness: 0.4, metalness: 0.15, side: DoubleSide }),
  halo: new MeshBasicMaterial({ ...unlit, color: 0xffcd67 }),
  ring: new MeshBasicMaterial({ ...unlit, color: 0xffdfa0, transparent: true, opacity: 0.32, depthWrite: false, forceSinglePass: true }),
};

const sky = new Vector3(0, 1, 0);

/** The feathers fan from sideways to backward, with their faces to the sky, where the street camera is. */
function feather(side: number, index: number): BufferGeometry {
  const outline = new Shape().quadraticCurveTo(0.23, 0.46, 0.025, 1.2).quadraticCurveTo(-0.13, 0.58, 0, 0);
  // From the first feather to the last, the direction before normalizing goes from (1.35, 0.48,
  // -0.08) to (0.71, 0.2, -2) on the +1 side.
  const along = new Vector3(side * (1.35 - 0.08 * index), 0.48 - 0.035 * index, -0.08 - 0.24 * index).normalize();
  // A length of -1 reverses the vector on that side, which makes the two wings mirror images. The
  // third axis is a cross product of the other two, so the pose stays a pure rotation and doesn't
  // turn the faces inside out.
  const across = along.clone().cross(sky).setLength(side);
  const pose = new Matrix4().makeBasis(across, along, across.clone().cross(along));
  return new ExtrudeGeometry(outline, { depth: 0.018, bevelEnabled: false, curveSegments: 6 })
    .scale(0.85, 1.22 - 0.035 * index, 1)
    .applyMatrix4(pose.setPosition(0.04 * side * index, 0.015 * index, -0.055 * index));
}

/** Wings, halo and ground ring; hidden until somebody rides. */
export function buildBikeAura(): Group {
  const { feathers, halo: haloPlace, ringHeight, ringStretch } = auraConfig;
  const aura = new Group();
  aura.name = "blessed-bike-aura";
  aura.visible = false;
  for (const side of sides) {
    const wing = mergeGeometries(upTo(feathers).map((index) => feather(side, index)));
    addNamedGroup(aura, `blessed-wing-${side}`, 0.24 * side, 1.02, -0.5).add(sharedMesh(wing, auraMaterials.wing));
  }
  const halo = new Mesh(new TorusGeometry(0.35, 0.024, 6, 40).rotateX(quarterTurn), auraMaterials.halo);
  place(aura, halo, haloPlace).name = "blessed-halo";
  // Laid flat first, so the stretch runs along the bike: the outer radius of 1.3 becomes 1.82 in
  // z. The height goes into the geometry, which leaves the group's pivot at y 0 for cancelling the
  // lean.
  const ring = new RingGeometry(1.25, 1.3, 48).rotateX(-quarterTurn).scale(1, 1, ringStretch);
  addNamedGroup(aura, "blessed-ground-ring", 0, 0, 0).add(
    new Mesh(ring.translate(0, ringHeight, 0), auraMaterials.ring),
  );
  return aura;
}
