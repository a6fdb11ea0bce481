import type { Mesh } from "three";
import { sharedClone } from "../../drawing/shapes/merging";
import { isMesh } from "../../drawing/shapes/meshes";
import { type CharacterRig, createCharacterRig, rigJoints } from "./character-rig";
import { bakeHeroCostume } from "./costume-merging";
import { dressHero, undressJoint } from "./hero-costume";

let kit: readonly (readonly Mesh[])[] | undefined; // by joint

function tailorKit(): readonly (readonly Mesh[])[] {
  const rig = createCharacterRig("civilian");
  dressHero(rig, true);
  bakeHeroCostume(rig);
  return rigJoints(rig).map((joint) => joint.children.filter(isMesh));
}

/** Puts the hero's baked kit on a rig. It is made once and belongs to all who wear it: take it off, never free it. */
export function wearFieldKit(rig: CharacterRig): void {
  kit ??= tailorKit();
  rigJoints(rig).forEach((joint, index) => {
    undressJoint(joint);
    for (const piece of kit?.[index] ?? []) joint.add(sharedClone(piece));
  });
}
