// Pieces in the colours of the street's palette.
import { type BufferGeometry, Float32BufferAttribute, type Mesh, Vector3 } from "three";
import { ConvexGeometry } from "three/addons/geometries/ConvexGeometry.js";
import { sides, type Triple } from "../../drawing/measures";
import { partGeometry, partMaterial } from "../../drawing/shapes/parts";
import { solid, stretched } from "../../drawing/shapes/pieces";

export function plate(color: number, size: Triple, at: Triple, turn?: Triple): Mesh {
  return stretched(partMaterial(color), partGeometry.bevelledBox, size, at, turn);
}

/** Eight-sided, and upright unless turned. */
export function drum(color: number, radius: number, height: number, at: Triple, turn?: Triple): Mesh {
  return stretched(partMaterial(color), partGeometry.cylinder, [radius, height, radius], at, turn);
}

export function molded(color: number, geometry: BufferGeometry, at?: Triple, turn?: Triple): Mesh {
  return solid(partMaterial(color), geometry, at, turn);
}

/** Sloped armour: the tightest skin around some corners and their mirror images. */
export function faceted(color: number, corners: readonly Triple[], at?: Triple): Mesh {
  const skin = new ConvexGeometry(corners.flatMap(([x, y, z]) => sides.map((side) => new Vector3(side * x, y, z))));
  // Only geometries with the same attributes can be merged.
  skin.setAttribute("uv", new Float32BufferAttribute(2 * skin.attributes.position.count, 2));
  return molded(color, skin, at);
}
