// What the tank and the exo suit are made of: the cars' lacquer, chrome and lamps, on heavier plate.
import {
  CylinderGeometry,
  IcosahedronGeometry,
  type Material,
  type Mesh,
  MeshPhysicalMaterial,
  MeshStandardMaterial,
  Vector3,
} from "three";
import { toCreasedNormals } from "three/addons/utils/BufferGeometryUtils.js";
import { type Triple, upTo } from "../../scene/town/pieces";
import { roundedBoxGeometry, solid } from "../pieces";
import { mirroredHull } from "./armor-parts";

const pressingConfig = { rounding: 0.07, crease: 0.75 } as const; // m, rad

export const gunmetal = new MeshStandardMaterial({
  name: "heavy-gunmetal",
  color: 0x3b444b,
  metalness: 0.8,
  roughness: 0.32,
});

export function lacquer(name: string, color: number, metalness: number): Material {
  return new MeshPhysicalMaterial({ name, color, metalness, roughness: 0.24, clearcoat: 1, clearcoatRoughness: 0.14 });
}

/** A box whose edges are round enough to catch the light. */
export function panel(material: Material, size: Triple, at: Triple, turn?: Triple): Mesh {
  return solid(material, roundedBoxGeometry(size, pressingConfig.rounding, 2), at, turn);
}

/** Upright unless turned. */
export function barrel(material: Material, radius: number, height: number, at: Triple, turn?: Triple): Mesh {
  return solid(material, new CylinderGeometry(radius, radius, height, 16), at, turn);
}

/** Sloped armour with rounded edges, around some corners and their mirror images. */
export function pressed(material: Material, corners: readonly Triple[], at?: Triple): Mesh {
  const { rounding, crease } = pressingConfig;
  const ball = new IcosahedronGeometry(rounding, 1).attributes.position;
  const middle = new Vector3();
  for (const [, y, z] of corners) middle.addScaledVector(new Vector3(0, y, z), 1 / corners.length);
  const points = corners.flatMap((corner) => {
    const centre = new Vector3(...corner);
    centre.add(
      middle
        .clone()
        .sub(centre)
        .setLength(1.3 * rounding),
    );
    return upTo(ball.count).map((point) => new Vector3().fromBufferAttribute(ball, point).add(centre).toArray());
  });
  return solid(material, toCreasedNormals(mirroredHull(points), crease), at);
}
