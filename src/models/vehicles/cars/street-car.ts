import { Box3, Group } from "three";
import { GLTFLoader } from "three/addons/loaders/GLTFLoader.js";
import { assetQueue } from "../../../drawing/loading/asset-queue";
import { isMesh } from "../../../drawing/shapes/meshes";
import { loadDeliveredModel } from "../../delivery";

const streetCarConfig = { path: "./models/car.glb", length: 4 } as const; // m

let streetCar: Group | undefined;

/** The loaded car, to be cloned; nothing until its load has succeeded. */
export function streetCarModel(): Group | undefined {
  return streetCar;
}

/** Fails when neither of the car's files can be had. */
export async function loadStreetCar(): Promise<void> {
  if (streetCar) return;
  const { scene } = await assetQueue.run(() => loadDeliveredModel(new GLTFLoader(), streetCarConfig.path));
  const { min, max } = new Box3().setFromObject(scene);
  const scale = streetCarConfig.length / (max.z - min.z);
  scene.scale.setScalar(scale);
  scene.position.y = -min.y * scale;
  scene.traverse((node) => {
    if (isMesh(node)) node.castShadow = node.receiveShadow = true;
  });
  streetCar = new Group().add(scene);
}
