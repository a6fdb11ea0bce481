import { Box3, InstancedMesh, Matrix4, Raycaster, Vector3 } from "three";
import { expect, test, vi } from "vitest";
import { type WeaponKind, weaponKinds } from "../../core/tables";
import { isMesh, meshesOf } from "../../drawing/shapes/meshes";
import { disposePartTree } from "../../drawing/shapes/parts";
import { gripMaterial } from "./materials";
import { advanceSawChain, animateWeaponAction, SaberMotion } from "./moving-parts";
import { fieldWeaponModel } from "./weapon-model";

const namedParts: Partial<Record<WeaponKind, string[]>> = {
  rifle: ["reciprocating-bolt", "removable-magazine"],
  machinegun: ["reciprocating-bolt"],
  shotgun: ["reciprocating-bolt"],
  transitioner: ["charge-0", "charge-1", "charge-2", "charge-3", "charge-4"],
  saber: ["saber-blade"],
  chainsaw: ["moving-saw-chain"],
};

function sawChain(): InstancedMesh {
  const [chain] = fieldWeaponModel("chainsaw").children;
  if (!(chain instanceof InstancedMesh)) throw new Error("The saw has no chain.");
  return chain;
}

function linkAt(chain: InstancedMesh, link: number): Vector3 {
  return new Vector3().setFromMatrixPosition(chain.getMatrixAt(link, new Matrix4()));
}

test.each(weaponKinds)("the %s has its named parts, few meshes, and clones that share them", (kind) => {
  const model = fieldWeaponModel(kind);
  const names = namedParts[kind] ?? [];
  const body = model.children.slice(names.length).filter(isMesh);
  expect(model.name).toBe(`field-weapon-${kind}`);
  expect(model.children.map(({ name }) => name)).toEqual([...names, ...body.map(() => "")]);
  expect(new Set(body.map(({ material }) => material)).size).toBe(body.length);
  expect(body.length).toBeLessThanOrEqual(6);
  const { min, max } = new Box3().setFromObject(model);
  expect(max.z).toBeGreaterThan(-2 * min.z); // it points ahead

  const twins = meshesOf(fieldWeaponModel(kind));
  meshesOf(model).forEach((mesh, index) => {
    expect(mesh).not.toBe(twins[index]);
    expect(mesh.geometry).toBe(twins[index].geometry);
    expect(mesh.userData.sharedAsset).toBe(true);
    expect(mesh.castShadow).toBe(mesh.parent?.name !== "saber-blade");
  });
});

test("a look into the rifle's muzzle meets the dark wall of its bore", () => {
  const rifle = fieldWeaponModel("rifle");
  rifle.updateMatrixWorld();
  const [hit] = new Raycaster(new Vector3(0, 0.01, 1.55), new Vector3(1, 0.1, -2).normalize()).intersectObject(rifle);
  expect(hit.object).toHaveProperty("material", gripMaterial);
  expect(hit.point.x).toBeCloseTo(0.055, 2);
  expect(hit.normal?.x).toBeLessThan(-0.9);
});

test("the saber's blade is half out after 0.21 s, and waits while the game is paused", () => {
  const saber = fieldWeaponModel("saber");
  const [blade] = saber.children;
  const motion = new SaberMotion();
  motion.bind(saber);
  expect(blade.visible).toBe(false);
  for (const dt of [0.07, 0.07, 0.07, 0, 0, Number.NaN, -1]) motion.update(dt);
  expect(blade.scale.z).toBeCloseTo(0.5);
  expect(blade.visible).toBe(true);
  expect(fieldWeaponModel("saber").children[0].scale.z).toBe(1);
  motion.update(0, true);
  expect(motion.extension).toBe(1);
  motion.clear();
  expect(motion.extension).toBe(0);
});

test.each([
  { dt: 1, cutting: true, reduced: false, moved: 0.48 },
  { dt: 1, cutting: false, reduced: false, moved: 0.13 },
  { dt: 1, cutting: true, reduced: true, moved: 0 },
  { dt: -1, cutting: true, reduced: false, moved: 0 },
  { dt: Number.NaN, cutting: true, reduced: false, moved: 0 },
])("the chain moves $moved m in a frame of $dt s (cutting $cutting, reduced $reduced)", (frame) => {
  const chain = sawChain();
  advanceSawChain(chain, frame.dt, frame.cutting, frame.reduced);
  expect(linkAt(chain, 0).distanceTo(new Vector3(0.16, 0, 0.42 + frame.moved))).toBeCloseTo(0);
  expect(linkAt(sawChain(), 0).z).toBeCloseTo(0.42);
});

test("the chain stays a closed loop around its bar", () => {
  const chain = sawChain();
  for (let frame = 0; frame < 7; frame++) {
    advanceSawChain(chain, 0.1, true);
    for (let link = 0; link < chain.count; link++) {
      const at = linkAt(chain, link);
      expect(Math.hypot(at.x, Math.max(0, at.z - 1.37, 0.42 - at.z))).toBeCloseTo(0.16);
      expect(at.distanceTo(linkAt(chain, (link + 1) % chain.count))).toBeCloseTo(0.097);
    }
  }
});

test("a saw that is put away frees its own links and nothing that is shared", () => {
  const chain = sawChain();
  const freed = { links: vi.fn(), shape: vi.spyOn(chain.geometry, "dispose") };
  chain.addEventListener("dispose", freed.links);
  disposePartTree(chain);
  expect(freed.links).toHaveBeenCalledOnce();
  expect(freed.shape).not.toHaveBeenCalled();
});

test.each([
  { recoil: 3, reload: 2, reduced: false, slide: -0.13, drop: -0.28 },
  { recoil: 1, reload: 0.5, reduced: true, slide: -0.0455, drop: -0.14 },
  { recoil: -1, reload: -1, reduced: false, slide: 0, drop: 0 },
])("recoil $recoil and reload $reload move the bolt and the magazine from their rest", (pose) => {
  const rifle = fieldWeaponModel("rifle");
  const [bolt, magazine] = rifle.children;
  animateWeaponAction(rifle, 1, 1);
  animateWeaponAction(rifle, pose.recoil, pose.reload, pose.reduced);
  expect(bolt.position.z).toBeCloseTo(pose.slide, 4);
  expect(magazine.position.y).toBeCloseTo(pose.drop, 4);
});
