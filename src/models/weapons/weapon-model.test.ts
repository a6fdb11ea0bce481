import { Box3, type Object3D } from "three";
import { expect, test } from "vitest";
import { weaponKinds } from "../../core/tables";
import { fieldWeaponModel, stillWeaponModel } from "./weapon-model";

const meshCount = (model: Object3D) => model.getObjectsByProperty("isMesh", true).length;

function corners(model: Object3D): number[] {
  const { min, max } = new Box3().setFromObject(model, true);
  return [...min, ...max];
}

test.each(weaponKinds)("a lying %s has the held one's shape in fewer meshes", (kind) => {
  const still = stillWeaponModel(kind);
  const held = fieldWeaponModel(kind);
  expect(meshCount(still)).toBeLessThan(meshCount(held));
  expect(corners(still)).toEqual(corners(held).map((value) => expect.closeTo(value)));
});
