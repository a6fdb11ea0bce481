import {
  type Mesh,
  MeshDepthMaterial,
  MeshStandardMaterial,
  type Object3D,
  type Skeleton,
  SkinnedMesh,
  type Texture,
  Vector3,
} from "three";
import { type GLTF, GLTFLoader } from "three/addons/loaders/GLTFLoader.js";
import { assetQueue } from "../../drawing/loading/asset-queue";
import { meshesOf } from "../../drawing/shapes/meshes";
import { loadDeliveredModel, loadPlainModel } from "../delivery";
import type { CharacterRig } from "./character-rig";
import { type CostumeKind, heroCostumeMaterial } from "./costume-materials";
import { FieldAssetController, fieldJointNames } from "./field-asset-controller";
import { addFieldEquipment } from "./field-equipment";
import { dressFieldHead } from "./heads/head-dressing";
import type { PersonIdentity } from "./heads/sculpted-head";

/** A man whose model was delivered, ready for the same poses as a built one. */
export interface FieldAsset {
  rig: CharacterRig;
  head: Object3D;
  skin: FieldAssetController;
}

const closeup = 9; // m from the camera
const currentVersion = "field-asset-v6";
const acceptedVersions: readonly unknown[] = ["field-asset-v3", "field-asset-v4", "field-asset-v5", currentVersion];
const rigParts = [...fieldJointNames, "head", "grip"] as const;
const costumeAttributes = { costumeSurface: "_costumesurface", costumeGlow: "_costumeglow" } as const;
const plainKinds: Readonly<Record<string, CostumeKind>> = {
  "Warden-skin": "skin",
  "Warden-buttons": "metal",
  "Warden-leather": "leather",
};

function findRig(root: Object3D, identity: PersonIdentity): CharacterRig {
  const [torso, armLeft, armRight, forearmLeft, forearmRight, legLeft, legRight, calfLeft, calfRight, head, hand] =
    rigParts.map((part) => {
      const node = root.getObjectByName(`rig-${part}`);
      if (!node) throw new Error(`Missing ${identity} ${part}`);
      return node;
    });
  return {
    root,
    torso,
    head,
    arms: [armLeft, armRight],
    forearms: [forearmLeft, forearmRight],
    legs: [legLeft, legRight],
    calves: [calfLeft, calfRight],
    hand,
  };
}

/** The game's costume material in place of the file's, which only says what kind it is. */
function wearCostume(mesh: SkinnedMesh): void {
  const { geometry, material: plain } = mesh;
  if (!(plain instanceof MeshStandardMaterial)) return;
  const kind: CostumeKind | undefined = plain.userData.fieldFinish;
  const material = heroCostumeMaterial(kind ?? plainKinds[plain.name] ?? "cloth", kind !== undefined);
  if (kind) {
    for (const [name, stored] of Object.entries(costumeAttributes)) {
      const attribute = geometry.getAttribute(stored);
      if (!attribute) throw new Error(`Missing ${name}`);
      geometry.setAttribute(name, attribute);
    }
    material.color.setScalar(1);
    material.vertexColors = true;
  } else {
    const { name, color, roughness, metalness } = plain;
    material.setValues({ name, color, roughness, metalness, vertexColors: geometry.hasAttribute("color") });
  }
  mesh.material = material;
  plain.dispose();
}

const place = new Vector3();
const eye = new Vector3();

/** From the street's camera most of a man's triangles are smaller than a pixel, and in a shadow they always are. */
function spareTriangles(mesh: Mesh): void {
  const { geometry, matrixWorld } = mesh;
  const { ownCorners } = geometry.userData; // the file's coarser set of triangles begins behind them
  if (ownCorners === undefined) return;
  const showCoarse = () => geometry.setDrawRange(ownCorners, Infinity);
  mesh.onBeforeShadow = showCoarse;
  mesh.onBeforeRender = (_renderer, _scene, camera) => {
    const distance = place.setFromMatrixPosition(matrixWorld).distanceTo(eye.setFromMatrixPosition(camera.matrixWorld));
    if (distance < closeup) geometry.setDrawRange(0, ownCorners);
    else showCoarse();
  };
}

/** Checks what a model file holds, and makes the game's man of it. */
export function prepareFieldAsset(file: GLTF, identity: PersonIdentity, portrait: Texture): FieldAsset {
  const root = file.scene.children.find(({ userData }) => userData.identity === identity);
  if (!root || !acceptedVersions.includes(root.userData.modelVersion)) {
    throw new Error(`Invalid ${identity} field asset`);
  }
  const rig = findRig(root, identity);
  let skeleton: Skeleton | undefined;
  for (const mesh of meshesOf(root)) {
    mesh.castShadow = mesh.receiveShadow = true;
    mesh.customDepthMaterial = new MeshDepthMaterial(); // as in `instancePool`
    spareTriangles(mesh);
    if (!(mesh instanceof SkinnedMesh)) continue;
    mesh.skeleton = skeleton ??= mesh.skeleton; // each part of the body comes with a copy of its own
    mesh.frustumCulled = false;
    wearCostume(mesh);
  }
  const head = rig.head.getObjectByName(`${identity}-field-head-v3`);
  if (!head) throw new Error(`Missing ${identity} anatomical head`);
  dressFieldHead(head, identity, portrait);
  if (root.userData.modelVersion === currentVersion) addFieldEquipment(root, identity);
  return { rig, head, skin: new FieldAssetController(rig, file.animations) };
}

/** Loads a man's newest model, or the one before when that can't be had or is incomplete. */
export async function loadFieldAsset(identity: PersonIdentity, portrait: Texture): Promise<FieldAsset> {
  const newest = `./models/${identity}-field-v6.glb`;
  const previous = `./models/${identity}-field-v3.glb`;
  try {
    const file = await assetQueue.run(() => loadDeliveredModel(new GLTFLoader(), newest));
    return prepareFieldAsset(file, identity, portrait);
  } catch (error) {
    console.warn(`Using previous ${identity} field asset after detail asset failure`, error);
    const file = await assetQueue.run(() => loadPlainModel(new GLTFLoader(), previous));
    return prepareFieldAsset(file, identity, portrait);
  }
}
