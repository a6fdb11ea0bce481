import { type Object3D, Vector3 } from "three";
import { describe, expect, test } from "vitest";
import { isMesh, meshesOf } from "../../drawing/shapes/meshes";
import { disposePartTree } from "../../drawing/shapes/parts";
import { type CharacterRig, createCharacterRig, rigJoints } from "./character-rig";
import { bakeHeroCostume, mergeHeroCostume } from "./costume-merging";
import { wearFieldKit } from "./field-kit";
import { dressHero } from "./hero-costume";
import { poseHero } from "./hero-pose";
import { RigSkinning } from "./rig-skinning";
import { dressWardenRig, poseWarden, type WardenPose } from "./warden";

const placeOf = (node: Object3D, x = 0, y = 0, z = 0) => node.localToWorld(new Vector3(x, y, z));
const soleOf = (rig: CharacterRig, index: number) => placeOf(rig.calves[index], 0, -0.492, 0);
const namesUnder = (joint: Object3D) => joint.children.filter(isMesh).map(({ name }) => name);

function streetHero(): CharacterRig {
  const rig = createCharacterRig("survivor");
  dressHero(rig, true);
  return rig;
}

describe("Rovan's costume", () => {
  test("replaces what he wore, and puts the watch and the hard shoulder on their sides", () => {
    const rig = streetHero();
    const pieces = meshesOf(rig.root).length;
    dressHero(rig, true);
    expect(meshesOf(rig.root)).toHaveLength(pieces);
    expect(namesUnder(rig.forearms[0])).toContain("field-watch-case");
    expect(namesUnder(rig.forearms[1])).not.toContain("field-watch-case");
    expect(namesUnder(rig.forearms[1])).toContain("fitted-field-phalanges");
    const guards = rig.arms.map((arm) => meshesOf(arm).find(({ name }) => name === "contoured-shoulder-guard"));
    expect(guards.map((guard) => guard?.material)).toMatchObject([{ name: "Rovan-webbing" }, { name: "Rovan-armor" }]);
  });

  test("bakes into four shared materials that keep each piece's finish and the radio's light", () => {
    const rig = streetHero();
    bakeHeroCostume(rig);
    const worn = rigJoints(rig).flatMap((joint) => joint.children.filter(isMesh));
    expect(new Set(worn.map(({ material }) => material)).size).toBe(4);
    const cloth = meshesOf(rig.torso).find(({ name }) => name === "field-Rovan-cloth");
    if (!cloth) throw new Error("No cloth");
    const { costumeSurface, costumeGlow } = cloth.geometry.attributes;
    const fabric = new Set(Array.from({ length: costumeSurface.count }, (_, index) => costumeSurface.getZ(index)));
    expect(fabric).toEqual(new Set([0, 1])); // its leather shows no weave
    expect(Math.max(...costumeGlow.array)).toBeGreaterThan(0.03);
  });

  test("becomes one skin whose elbow follows both bones", () => {
    const rig = streetHero();
    bakeHeroCostume(rig);
    const skin = new RigSkinning(rig);
    expect(skin.diagnostics()).toMatchObject({ bones: 9, batches: 4 });
    expect(skin.diagnostics().vertices).toBeLessThan(50_000);
    const cloth = skin.meshes.find(({ geometry }) => {
      const { skinIndex, skinWeight } = geometry.attributes;
      return Array.from({ length: skinIndex.count }, (_, index) => index).some(
        (index) => skinIndex.getX(index) === 2 && skinIndex.getY(index) === 4 && skinWeight.getY(index) > 0.25,
      );
    });
    expect(cloth).toBeDefined();
    rig.forearms[1].rotation.x = -1;
    skin.update();
    expect(skin.bones[4].rotation.x).toBeCloseTo(-1);
    expect(skin.bones[4].parent).toBe(skin.bones[2]);
  });

  test("is one kit for all who wear it baked, and outlasts each of them", () => {
    const [wearer, other] = [createCharacterRig("survivor"), createCharacterRig("civilian")];
    for (const rig of [wearer, other]) wearFieldKit(rig);
    const kitOf = (rig: CharacterRig) => rigJoints(rig).flatMap((joint) => joint.children.filter(isMesh));
    const kit = kitOf(wearer);
    expect(kit.map(({ geometry }) => geometry)).toEqual(kitOf(other).map(({ geometry }) => geometry));
    expect(kit.length).toBeGreaterThan(20);
    let freed = 0;
    for (const { geometry, material } of kit) {
      geometry.addEventListener("dispose", () => freed++);
      for (const part of [material].flat()) part.addEventListener("dispose", () => freed++);
    }
    dressHero(wearer, true);
    disposePartTree(other.root);
    expect(freed).toBe(0);
  });

  test("refuses to skin pieces that can't be one", () => {
    const rig = streetHero();
    mergeHeroCostume(rig);
    rig.torso.children.find(isMesh)?.geometry.deleteAttribute("uv");
    expect(() => new RigSkinning(rig)).toThrow("Field costume attributes do not match");
  });
});

describe("Rovan's pose", () => {
  const moving = { speed: 4.5, phase: 0, forward: 1, sideways: 0, turnRate: 0 };

  test("stands on both feet", () => {
    const rig = createCharacterRig("survivor");
    poseHero(rig, 0, false, false);
    expect(rig.legs[0].position.y).toBeCloseTo(0.93);
    expect(rig.torso.position.y).toBeCloseTo(1);
    for (const index of [0, 1]) expect(soleOf(rig, index).y).toBeCloseTo(0.008, 3);
  });

  test("plants each foot while it steps, sideways too", () => {
    const rig = createCharacterRig("survivor");
    for (const way of [
      { forward: 1, sideways: 0 },
      { forward: 0, sideways: -1 },
    ]) {
      const feet = Array.from({ length: 40 }, (_, step) => {
        const phase = (2 * Math.PI * step) / 40 / 1.55;
        poseHero(rig, 0, true, false, { motion: { ...moving, ...way, phase }, stride: 1 });
        return [soleOf(rig, 0), soleOf(rig, 1)];
      });
      expect(Math.max(...feet.map(([left, right]) => Math.min(left.y, right.y)))).toBeLessThan(0.03);
      expect(Math.max(...feet.flat().map(({ y }) => y))).toBeGreaterThan(0.15);
      const travelled = feet[0][0].clone().sub(feet[20][0]);
      expect(travelled.x * way.sideways + travelled.z * way.forward).toBeGreaterThan(0.5);
    }
  });

  test.each([
    ["rifle", 0.14],
    ["rocket", 0.14],
    ["saber", 0.295],
    ["axe", 0.295],
  ] as const)("keeps both hands on the %s, the right one %d m out", (weapon, out) => {
    const rig = createCharacterRig("survivor");
    const melee = weapon === "saber" || weapon === "axe";
    const meleePose = melee ? { swing: 1, twist: 0.3, reach: 0.1 } : undefined;
    poseHero(rig, 0, false, melee, { motion: moving, recoil: melee ? 0 : 0.2, weapon, meleePose });
    const [support, trigger] = rig.forearms.map((forearm) => placeOf(forearm, 0, -0.34, 0.018));
    expect(support.distanceTo(trigger)).toBeGreaterThan(0.15);
    expect(support.distanceTo(trigger)).toBeLessThan(0.45);
    expect(placeOf(rig.hand).distanceTo(trigger)).toBeCloseTo(0);
    expect(trigger.x).toBeCloseTo(out);
  });
});

describe("the Warden", () => {
  test("wears his coat on a civilian's joints, one mesh for each material", () => {
    const rig = createCharacterRig("civilian");
    dressWardenRig(rig);
    const trunk = namesUnder(rig.torso);
    expect(new Set(trunk).size).toBe(trunk.length);
    expect(trunk).toContain("costume-Warden-wool");
    expect(rig.arms[1].position.x).toBeCloseTo(0.28);
  });

  test("raises an arm for his orders, but not while he recovers, and greets only without an order", () => {
    const rig = createCharacterRig("civilian");
    const order = { kind: "summon", phase: "active", time: 1, heading: 0, x: 0, z: 0, hit: false } as const;
    const handHeight = (pose?: WardenPose) => {
      poseWarden(rig, 0, 0, 0, pose);
      return placeOf(rig.hand).y;
    };
    const atRest = handHeight();
    expect(handHeight({ intent: order })).toBeGreaterThan(atRest + 0.25);
    expect(handHeight({ intent: order, recovering: true })).toBeCloseTo(atRest, 1);
    expect(handHeight({ recognition: 1 })).toBeGreaterThan(atRest + 0.15);
    expect(handHeight({ intent: order, recognition: 1 })).toBeCloseTo(handHeight({ intent: order }));
  });
});
