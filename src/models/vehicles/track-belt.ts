import { type InstancedMesh, MathUtils, Matrix4 } from "three";
import { instancePool } from "../../scene/kit/meshes";
import { partGeometry, partMaterial } from "../../scene/kit/parts";

const beltConfig = { links: 38, link: [0.68, 0.1, 0.19], color: 0x53625b, straight: 3.36, bend: 0.44 } as const; // m
const halfLoop = beltConfig.straight + Math.PI * beltConfig.bend;

export const beltLength = 2 * halfLoop;

const linkPlace = new Matrix4();

/** Lays the links on a stadium around the belt's origin; as the travel grows, the upper run moves forward. */
export function layTrackBelt(belt: InstancedMesh, travel: number): void {
  const { straight, bend } = beltConfig;
  for (let link = 0; link < belt.count; link++) {
    const distance = MathUtils.euclideanModulo((link / belt.count) * beltLength + travel, beltLength);
    // The lower run and the rear bend are the upper run and the front bend, turned half round.
    const lower = distance >= halfLoop;
    const along = lower ? distance - halfLoop : distance;
    const pitch = Math.max(0, along - straight) / bend + (lower ? Math.PI : 0);
    const axle = (Math.min(along, straight) - straight / 2) * (lower ? -1 : 1);
    linkPlace.makeRotationX(pitch).setPosition(0, bend * Math.cos(pitch), axle + bend * Math.sin(pitch));
    belt.setMatrixAt(link, linkPlace);
  }
  belt.instanceMatrix.needsUpdate = true;
}

export function buildTrackBelt(side: number): InstancedMesh {
  const { links, link, color } = beltConfig;
  const belt = instancePool(partGeometry.bevelledBox.clone().scale(...link), partMaterial(color), links);
  belt.name = `track-belt${side}`;
  belt.count = links;
  belt.castShadow = belt.receiveShadow = true;
  belt.userData.sharedAsset = true;
  layTrackBelt(belt, 0);
  return belt;
}
