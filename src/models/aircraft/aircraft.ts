import { DoubleSide, type Object3D } from "three";
import { type GLTF, GLTFLoader } from "three/addons/loaders/GLTFLoader.js";
import { assetQueue, withLoadLimit } from "../../drawing/loading/asset-queue";
import { isMesh } from "../../drawing/shapes/meshes";
import { loadDeliveredModel } from "../delivery";
import { applyVehicleFinish } from "../vehicles/finish";
import { addAircraftHardware, applyAircraftFinish, materialsUnder } from "./aircraft-finish";
import { addRotorDiscs, forgetRotorParts } from "./aircraft-rotors";

const detailedVersion = 3;
const versionsTried = [detailedVersion, 2] as const;

interface Airframe {
  scene: Object3D;
  model: string;
  version: number;
}

function carriesDetailMark(node: Object3D): boolean {
  return node.userData.aircraftGraphicsVersion === detailedVersion || node.children.some(carriesDetailMark);
}

function dress(scene: Object3D, version: number, isPlane: boolean): void {
  const detailed = version === detailedVersion;
  if (detailed && !carriesDetailMark(scene)) throw new Error("Aircraft detail version missing");
  scene.traverse((node) => {
    if (isMesh(node)) node.castShadow = node.receiveShadow = true;
  });
  for (const material of materialsUnder(scene)) material.side = DoubleSide;
  if (detailed) applyAircraftFinish(scene);
  else {
    addAircraftHardware(scene, isPlane);
    applyVehicleFinish(scene);
  }
  addRotorDiscs(scene, isPlane);
}

/** Fails as soon as the search is given up, so that a stalled download frees its place in the queue. */
function download(model: string, givenUp: AbortSignal): Promise<GLTF> {
  return new Promise((resolve, reject) => {
    givenUp.throwIfAborted();
    givenUp.addEventListener("abort", () => reject(givenUp.reason));
    loadDeliveredModel(new GLTFLoader(), `./models/${model}.glb`).then(resolve, reject);
  });
}

async function newestAirframe(name: string, isPlane: boolean, givenUp: AbortSignal): Promise<Airframe | undefined> {
  for (const version of versionsTried) {
    const model = `${name}-v${version}`;
    try {
      const { scene } = await assetQueue.run(() => download(model, givenUp));
      dress(scene, version, isPlane);
      return { scene, model, version };
    } catch (error) {
      if (givenUp.aborted) return;
      console.warn(`Support aircraft ${model} unavailable`, error);
    }
  }
}

/** Whether its model could not be had; not while that is on its way for the first time. */
export function hasStayedPlain({ userData }: Object3D): boolean {
  return userData.aircraftGraphicsVersion === 0;
}

/** Does nothing for one that is there. Never rejects, and has one time limit for all its tries: a later model is dropped, for it would miss the warm-up. */
export async function loadSupportAircraft(aircraft: Object3D, isPlane: boolean): Promise<void> {
  if (aircraft.userData.aircraftGraphicsVersion > 0) return;
  const name = isPlane ? "support-striker" : "support-gunship";
  const search = new AbortController();
  const airframe = await withLoadLimit(newestAirframe(name, isPlane, search.signal), name).catch((error: unknown) => {
    search.abort();
    console.warn(`Support aircraft ${name} unavailable`, error);
    return undefined;
  });
  aircraft.userData.model = airframe?.model ?? "fallback";
  aircraft.userData.aircraftGraphicsVersion = airframe?.version ?? 0;
  if (!airframe) return;
  aircraft.clear().add(airframe.scene);
  forgetRotorParts(aircraft);
}
