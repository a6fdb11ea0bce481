import { type Material, type Mesh, MeshStandardMaterial, type Object3D } from "three";
import { isMesh, materialsOf } from "../../drawing/shapes/meshes";
import { addArchLips } from "./cars/arch-lips";
import { applyBodyFinish, applyRoadGlass } from "./surface-patches";

/** What lies under these nodes is no bodywork, and keeps its own look. */
const riderNodes: readonly string[] = ["Rovan-motorcycle-rider", "blessed-bike-aura"];

/** Visits a vehicle's own meshes, leaving out the motorcycle's rider and aura. */
export function visitBodywork(node: Object3D, visit: (mesh: Mesh) => void): void {
  if (riderNodes.includes(node.name)) return;
  if (isMesh(node)) visit(node);
  for (const child of node.children) visitBodywork(child, visit);
}

/** A lit surface that gives no light of its own. */
export function isPlainSurface(material: Material): material is MeshStandardMaterial {
  return material instanceof MeshStandardMaterial && material.emissive.getHex() === 0;
}

/** Makes a clean model look used. Materials are patched in place and once, so later clones cost nothing. */
export function applyVehicleFinish<Model extends Object3D>(model: Model): Model {
  addArchLips(model);
  model.userData.equipmentGraphicsVersion = 3;
  visitBodywork(model, (mesh) => {
    for (const material of materialsOf(mesh)) {
      if (!isPlainSurface(material) || material.userData.fieldFinish) continue;
      if (/glass|window/i.test(material.name)) applyRoadGlass(material);
      else applyBodyFinish(material);
    }
  });
  return model;
}
