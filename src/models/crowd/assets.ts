import { type BufferGeometry, Float32BufferAttribute, type Material, type Mesh, MeshStandardMaterial } from "three";
import { type GLTF, GLTFLoader } from "three/addons/loaders/GLTFLoader.js";
import { assetQueue, settledValue } from "../../drawing/loading/asset-queue";
import { zeroDelay } from "../../drawing/loading/warming";
import { thinBeforeHero } from "../../drawing/shaders/hero-window";
import { materialsOf, meshesOf } from "../../drawing/shapes/meshes";
import { loadDeliveredModel, loadPlainModel } from "../delivery";
import { type CrowdFamily, crowdFamilies } from "./families";
import { addFarTriangles } from "./far-triangles";
import { absoluteMorphs, addRecoilFrame, addStrikeFrame, copyBody } from "./frames";
import { chargerGearFinish, fieldGearFinish } from "./gear-finish";
import { weatheredHordeMaterial } from "./horde-material";
import { crowdMorphTargetCount } from "./pose";
import { addCyclerEye, reshapeFamily } from "./reshape";

export const sculptFamilies = ["bulwark", "brute", "charger", "howler", "oskid", "cycler"] as const;
export const equipmentFamilies = ["bulwark", "charger", "brute", "howler", "colossus"] as const;
/**
 * Who towers over the hero and lets him through, and which share of them goes there. Of the slighter two only head, hands and
 * feet would be left, so some dots stay. Somebody of his own size would vanish from head to hip.
 */
const giants: Readonly<Partial<Record<CrowdFamily, number>>> = { brute: 1, cycler: 1, charger: 0.8, oskid: 0.8 };

/** What a family, or its gear, is drawn with. */
export interface CrowdModel {
  geometry: BufferGeometry;
  material: MeshStandardMaterial;
}

type Body = "patient" | "mutant" | "oskid";
const bodyOfFamily: Readonly<Record<CrowdFamily, Body>> = {
  zombie: "patient",
  bulwark: "patient",
  brute: "mutant",
  charger: "mutant",
  howler: "mutant",
  ribcage: "mutant",
  colossus: "mutant",
  cycler: "mutant",
  oskid: "oskid",
};
const bodies = ["patient", "mutant", "oskid"] as const;

const acceptedSculpts = [3, 4, 5];
const colossusLook = { color: 0xb1b9ac, roughness: 0.66, normalScale: 0.9 } as const;
const gearReflections = 0.35;

const frameCount = (family: Body | CrowdFamily): number => crowdMorphTargetCount + (family === "oskid" ? 1 : 0);

function loadVerified(loader: GLTFLoader, name: string): Promise<GLTF> {
  return assetQueue.run(() => loadDeliveredModel(loader, `./models/${name}.glb`));
}

/** The newest file, or the one before it. */
function loadWithFallback(loader: GLTFLoader, newest: string, previous: string, subject: string): Promise<GLTF> {
  return loadVerified(loader, newest).catch((error: unknown) => {
    console.warn(`Using previous ${subject} after detail asset failure`, error);
    const path = `./models/${previous}.glb`;
    return assetQueue.run(() => loadPlainModel(loader, path));
  });
}

/** The last mesh of a file, if it has this many frames. */
function posedMesh({ scene }: GLTF, frames: number): Mesh | undefined {
  const mesh = meshesOf(scene).at(-1);
  return mesh?.geometry.morphAttributes.position?.length === frames ? mesh : undefined;
}

function disposeSource({ geometry, material }: Mesh): void {
  geometry.dispose();
  for (const part of materialsOf({ material })) part.dispose();
}

function standardMaterial(material: Material | Material[]): MeshStandardMaterial {
  if (material instanceof MeshStandardMaterial) return material;
  throw new Error("A crowd model has no standard material");
}

async function loadOrdinaryCrowd(loader: GLTFLoader): Promise<BufferGeometry | undefined> {
  try {
    const mesh = posedMesh(await loadVerified(loader, "regular-crowd-v1"), crowdMorphTargetCount);
    if (mesh?.userData.regularCrowdVersion !== 1) throw new Error("Invalid regular crowd detail");
    const geometry = absoluteMorphs(mesh.geometry);
    geometry.userData.regularCrowdVersion = 1;
    disposeSource(mesh);
    return geometry;
  } catch (error) {
    console.warn("Using previous ordinary crowd after detail asset failure", error);
  }
}

/** Keeps of a sculpt's file what the crowd needs. */
function sculptGeometry(file: GLTF, family: CrowdFamily): BufferGeometry {
  const mesh = posedMesh(file, frameCount(family));
  if (!mesh || !acceptedSculpts.includes(mesh.userData.fieldSpecialVersion))
    throw new Error(`Invalid ${family} sculpt`);
  const geometry = absoluteMorphs(mesh.geometry);
  const mask = geometry.getAttribute("_sculptmask");
  if (!mask || !geometry.hasAttribute("color")) throw new Error(`Missing ${family} sculpt surface`);
  geometry.setAttribute("sculptMask", mask);
  geometry.userData.anatomicalVersion = 3;
  geometry.userData.fieldDetailVersion = mesh.userData.fieldDetailVersion;
  disposeSource(mesh);
  return geometry;
}

async function loadSculpts(loader: GLTFLoader): Promise<Map<CrowdFamily, BufferGeometry>> {
  const sculpts = new Map<CrowdFamily, BufferGeometry>();
  const files = await Promise.allSettled(
    sculptFamilies.map((family) =>
      loadWithFallback(loader, `${family}-field-v5`, `${family}-field-v3`, `${family} sculpt`),
    ),
  );
  for (const [index, family] of sculptFamilies.entries()) {
    try {
      sculpts.set(family, sculptGeometry(settledValue(files[index]), family));
    } catch (error) {
      console.warn(`Using legacy ${family} model after sculpt asset failure`, error);
    }
    await zeroDelay();
  }
  return sculpts;
}

function letHeroThrough(family: CrowdFamily, material: Material): void {
  const share = giants[family];
  if (share) thinBeforeHero(material, share);
}

/** A family's own geometry, or what its body gives for it. */
function familyGeometry(family: CrowdFamily, base: BufferGeometry, own: BufferGeometry | undefined): BufferGeometry {
  let geometry = own ?? (bodyOfFamily[family] === "mutant" ? reshapeFamily(base, family) : copyBody(base));
  if (family === "cycler") {
    if (own)
      own.setAttribute("cyclerEye", new Float32BufferAttribute(new Float32Array(own.attributes.position.count), 1));
    else {
      const eyeless = geometry;
      geometry = addCyclerEye(eyeless);
      eyeless.dispose();
    }
  }
  if (family !== "oskid") addStrikeFrame(geometry);
  if (family === "zombie") addRecoilFrame(geometry);
  return geometry;
}

/** All nine families. Fails when one of the three authored bodies does. */
export async function loadCrowdSet(): Promise<Map<CrowdFamily, CrowdModel>> {
  const loader = new GLTFLoader();
  const authored = Promise.allSettled(bodies.map((body) => loadVerified(loader, `authored-${body}`)));
  const [ordinary, sculpts] = await Promise.all([loadOrdinaryCrowd(loader), loadSculpts(loader)]);
  const files = await authored;
  const crowd = new Map<CrowdFamily, CrowdModel>();
  for (const [index, body] of bodies.entries()) {
    const mesh = posedMesh(settledValue(files[index]), frameCount(body));
    if (!mesh) throw new Error(`Invalid authored ${body} animation`);
    const source = standardMaterial(mesh.material);
    const base = absoluteMorphs(mesh.geometry);
    for (const family of crowdFamilies.filter((name) => bodyOfFamily[name] === body)) {
      const sculpt = sculpts.get(family);
      const material = weatheredHordeMaterial(source, family, sculpt !== undefined);
      if (family === "colossus") {
        material.color.setHex(colossusLook.color);
        material.roughness = colossusLook.roughness;
        material.normalScale.setScalar(colossusLook.normalScale);
      }
      letHeroThrough(family, material);
      const own = family === "zombie" ? ordinary : sculpt;
      const geometry = familyGeometry(family, base, own);
      await addFarTriangles(geometry, family === "zombie" ? 3 : 1); // only they come in such numbers
      crowd.set(family, { geometry, material });
      await zeroDelay();
    }
    base.dispose();
    disposeSource(mesh);
  }
  return crowd;
}

/** The gear of the five families that wear some. Fails when one of them has no usable file. */
export async function loadEquipmentSet(): Promise<Map<CrowdFamily, CrowdModel>> {
  const loader = new GLTFLoader();
  const files = await Promise.allSettled(
    equipmentFamilies.map((family) => {
      const previous = `${family}-equipment-${family === "charger" ? "v2" : "v1"}`;
      return loadWithFallback(loader, `${family}-equipment-v3`, previous, `${family} equipment`);
    }),
  );
  const equipment = new Map<CrowdFamily, CrowdModel>();
  for (const [index, family] of equipmentFamilies.entries()) {
    const mesh = posedMesh(settledValue(files[index]), crowdMorphTargetCount);
    if (!mesh) throw new Error(`Invalid ${family} equipment poses`);
    const geometry = absoluteMorphs(mesh.geometry);
    geometry.userData.fieldGearVersion = mesh.userData.fieldGearVersion;
    const material = standardMaterial(mesh.material);
    material.name = `field-equipment-${family}`;
    material.envMapIntensity = gearReflections;
    (family === "charger" ? chargerGearFinish : fieldGearFinish)(geometry, material);
    letHeroThrough(family, material);
    addStrikeFrame(geometry);
    equipment.set(family, { geometry, material });
    mesh.geometry.dispose();
    await zeroDelay();
  }
  return equipment;
}
