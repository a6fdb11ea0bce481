import { Box3, BoxGeometry, Group, InstancedMesh, Mesh, MeshBasicMaterial, Texture } from "three";
import { expect, test, vi } from "vitest";
import { mergeMeshesByMaterial, sharedMesh, staticBatch, weldVertices } from "./merging";
import { addBoxPart, addCylinderPart, addNamedGroup, disposePartTree, partGeometry, partMaterial } from "./parts";

function assembly(): Group {
  const root = addNamedGroup(new Group(), "root", 5, 0, 0);
  addBoxPart(root, 0, 1, 0, 1, 1, 1, 0xff0000);
  addBoxPart(root, 0, 1, 2, 1, 2, 1, 0xff0000);
  addCylinderPart(addNamedGroup(root, "turret", 0, 3, 0), 1, 0, 0, 0.5, 1, 0x00ff00);
  return root;
}

const extent = (model: Group) => new Box3().setFromObject(model, true);

test("merging leaves one mesh a material where the parts stood, and frees only what is not shared", () => {
  const root = assembly();
  const meshes = [
    new Mesh(new BoxGeometry(), partMaterial(0xff0000)),
    sharedMesh(new BoxGeometry(), partMaterial(0xff0000)),
  ];
  const disposals = meshes.map(({ geometry }) => vi.spyOn(geometry, "dispose"));
  const before = extent(root.add(...meshes));
  mergeMeshesByMaterial(root);
  expect(root.children.map((mesh) => mesh.userData.sharedAsset)).toEqual([true, true]);
  expect(extent(root)).toEqual(before);
  expect(disposals.map((spy) => spy.mock.calls.length)).toEqual([1, 0]);
});

test("batching keeps the moving parts and the belts, and leaves its source alone", () => {
  const root = assembly();
  addNamedGroup(root, "empty", 0, 0, 0).scale.setScalar(2);
  root.add(Object.assign(new InstancedMesh(new BoxGeometry(), partMaterial(0), 1), { name: "belt" }));
  const batch = staticBatch(root);
  expect(batch.children.map(({ name }) => name)).toEqual(["turret", "empty", "belt", ""]);
  expect(batch.children[1].scale.x).toBe(1);
  expect(extent(batch)).toEqual(extent(root));
  expect(root.children).toHaveLength(5);
});

test("welding joins only the corners that agree in all they have", () => {
  const loose = new BoxGeometry(2, 1, 1).toNonIndexed();
  const welded = weldVertices(loose);
  expect([loose, welded].map(({ attributes }) => attributes.position.count)).toEqual([36, 24]);
  expect(welded.toNonIndexed().attributes).toEqual(loose.attributes);
});

test("disposing a figure frees its own label and keeps the kit", () => {
  const figure = new Group();
  const part = addBoxPart(figure, 0, 0, 0, 1, 1, 1, 0x123456);
  const map = new Texture();
  figure.add(new Mesh(partGeometry.sphere, new MeshBasicMaterial({ map })));
  const spies = [map, part.material, part.geometry, partGeometry.sphere].map((owned) => vi.spyOn(owned, "dispose"));
  disposePartTree(figure);
  expect(spies.map((spy) => spy.mock.calls.length)).toEqual([1, 0, 0, 0]);
});
