import { BufferGeometry, Material, type Object3D, Texture } from "three";

/** Frees all that a district, or any other group, has on the graphics card, but for the shared textures. */
export function disposeDistrict(root: Object3D): void {
  const geometries = new Set<BufferGeometry>();
  const materials = new Set<Material>();
  root.traverse((object) => {
    if ("geometry" in object && object.geometry instanceof BufferGeometry) geometries.add(object.geometry);
    const drawnWith = "material" in object ? object.material : undefined;
    for (const material of [drawnWith, object.customDepthMaterial, object.customDistanceMaterial].flat()) {
      if (material instanceof Material) materials.add(material);
    }
  });
  const held = [...materials].flatMap((material): unknown[] => Object.values(material));
  const textures = new Set(held.filter((value) => value instanceof Texture).filter((map) => !map.userData.sharedAsset));
  for (const resource of [...textures, ...materials, ...geometries]) resource.dispose();
  root.clear();
}
