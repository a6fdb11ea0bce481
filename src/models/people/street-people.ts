import type { Object3D, Texture } from "three";
import { meshesOf } from "../../drawing/shapes/meshes";
import { disposePartTree } from "../../drawing/shapes/parts";
import { type CharacterRig, createCharacterRig } from "./character-rig";
import { bakeHeroCostume } from "./costume-merging";
import { loadFieldAsset } from "./field-assets";
import { FaceLife, updateFaceLife } from "./heads/face-life";
import { buildFieldHead } from "./heads/field-head";
import { dressHero } from "./hero-costume";
import { loadHeroPortrait, loadWardenPortrait } from "./portraits";
import { RigSkinning } from "./rig-skinning";
import { dressWardenRig } from "./warden";

/** Bends a man's skin after his joints. */
export interface PersonSkin {
  update(dt?: number, moving?: boolean, reducedMotion?: boolean, command?: boolean): void;
  diagnostics(): object;
  reset?(): void;
}

export interface Person {
  rig: CharacterRig;
  face: Object3D | undefined;
  skin: PersonSkin;
}

/** Fails without the hero's face; the Warden can do without his. */
export function loadPortraits(): Promise<[hero: Texture, warden: Texture | undefined]> {
  return Promise.all([
    loadHeroPortrait(),
    loadWardenPortrait().catch((error: unknown) => {
      console.warn("Warden identity texture unavailable", error);
      return undefined;
    }),
  ]);
}

function builtRovan(portrait: Texture): Person {
  const rig = createCharacterRig("survivor");
  dressHero(rig, true);
  bakeHeroCostume(rig);
  for (const mesh of meshesOf(rig.head)) {
    disposePartTree(mesh);
    mesh.removeFromParent();
  }
  const face = buildFieldHead("rovan", portrait);
  rig.head.add(face);
  return { rig, face, skin: new RigSkinning(rig) };
}

function builtWarden(portrait: Texture | undefined): Person {
  const rig = createCharacterRig("civilian");
  dressWardenRig(rig, portrait);
  return { rig, face: rig.head.getObjectByName("warden-field-head-v2"), skin: new RigSkinning(rig) };
}

async function loadPerson(identity: "rovan" | "warden", portrait: Texture): Promise<Person> {
  const { rig, head, skin } = await loadFieldAsset(identity, portrait);
  return { rig, face: head, skin };
}

export function loadRovan(portrait: Texture): Promise<Person> {
  return loadPerson("rovan", portrait).catch((error: unknown) => {
    console.warn("Using legacy Rovan model after field asset failure", error);
    return builtRovan(portrait);
  });
}

export async function loadWarden(portrait: Texture | undefined): Promise<Person> {
  try {
    if (!portrait) throw new Error("Warden identity unavailable");
    return await loadPerson("warden", portrait);
  } catch (error) {
    console.warn("Using legacy Warden model after field asset failure", error);
    return builtWarden(portrait);
  }
}

/** Lets a face begin anew, eyes open. */
export function settleFace(face: Object3D): void {
  const { faceLife } = face.userData;
  if (faceLife instanceof FaceLife) faceLife.reset();
  updateFaceLife(face, 0);
}
