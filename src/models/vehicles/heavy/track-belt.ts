/*
 * Draws a tank track as one instanced mesh whose links are spaced evenly round a closed loop.
 * Building lays them once at zero travel; the animation then lays them again with a travel it
 * wraps at beltLength.
 */
import { type InstancedMesh, Matrix4 } from "three";
import { instancePool } from "../../../drawing/shapes/meshes";
import { partGeometry, partMaterial } from "../../../drawing/shapes/parts";
import { loopLength, placeOnLoop } from "../../motion/link-loop";

const beltConfig = { links: 38, link: [0.68, 0.1, 0.19], color: 0x53625b, straight: 3.36, bend: 0.44 } as const; // m

export const beltLength = loopLength(beltConfig);

/**
 * Reused for each link, since setMatrixAt copies the numbers out.
 */
const linkPlace = new Matrix4();

/** Lays the links on a stadium around the belt's origin; as the travel grows, the upper run moves forward. */
export function layTrackBelt(belt: InstancedMesh, travel: number): void {
  for (let link = 0; link < belt.count; link++) {
    const { along, out, turn } = placeOnLoop(beltConfig, (link / belt.count) * beltLength + travel);
    // The rotation comes first because it resets the whole matrix, position included. Taking off
    // half of the straight centres the loop on the belt's origin.
    linkPlace.makeRotationX(turn).setPosition(0, out, along - beltConfig.straight / 2);
    belt.setMatrixAt(link, linkPlace);
  }
  belt.instanceMatrix.needsUpdate = true;
}

export function buildTrackBelt(side: number): InstancedMesh {
  const { links, link, color } = beltConfig;
  // Cloned before scaling, or the shared box would be stretched for its other users.
  const belt = instancePool(partGeometry.bevelledBox.clone().scale(...link), partMaterial(color), links);
  belt.name = `track-belt${side}`;
  belt.count = links;
  belt.castShadow = belt.receiveShadow = true;
  belt.userData.sharedAsset = true;
  layTrackBelt(belt, 0);
  return belt;
}
