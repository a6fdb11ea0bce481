import {
  AnimationClip,
  Bone,
  BoxGeometry,
  Group,
  type Object3D,
  QuaternionKeyframeTrack,
  Skeleton,
  SkinnedMesh,
  Uint16BufferAttribute,
} from "three";
import { expect, test } from "vitest";
import { createCharacterRig } from "./character-rig";
import { FieldAssetController, fieldJointNames } from "./field-asset-controller";
import { addFieldEquipment } from "./field-equipment";
import { fillAttribute } from "./rig-merging";

const clip = (name: string, turn: number) =>
  new AnimationClip(name, 1, [
    new QuaternionKeyframeTrack("anatomy-0.quaternion", [0, 1], [0, 0, 0, 1, Math.sin(turn), 0, 0, Math.cos(turn)]),
  ]);

/** A rig with a skeleton of which only the joints and bones matter. */
function delivered(secondaryBones = 5, withoutJoint?: number) {
  const rig = createCharacterRig("survivor");
  const joints: Object3D[] = [rig.torso, ...rig.arms, ...rig.forearms, ...rig.legs, ...rig.calves];
  const bones = joints.map((joint, index) => {
    joint.name = `rig-${fieldJointNames[index]}`;
    const bone = new Bone();
    if (index !== withoutJoint) bone.name = `field-joint-${index}`;
    return bone;
  });
  const secondary = Array.from({ length: secondaryBones }, (_, index) => {
    const bone = new Bone();
    bone.name = `anatomy-${index}`;
    return bone;
  });
  const geometry = new BoxGeometry();
  geometry.setAttribute("skinIndex", new Uint16BufferAttribute(new Uint16Array(96), 4));
  fillAttribute(geometry, "skinWeight", [1, 0, 0, 0]);
  const body = new SkinnedMesh(geometry);
  rig.root.add(body, ...bones, ...secondary);
  body.bind(new Skeleton([...bones, ...secondary]));
  return { rig, body, secondary };
}

test("a delivered man follows his posed joints, and what hangs on him moves by his clips alone", () => {
  const { rig, secondary } = delivered();
  const skin = new FieldAssetController(rig, [clip("idle", 0), clip("travel", 0.5)]);
  rig.forearms[1].rotation.set(-1, 0, 0);
  skin.update(0);
  expect(skin.bones[4].quaternion.toArray()).toEqual(rig.forearms[1].quaternion.toArray());

  for (let frame = 0; frame < 4; frame++) skin.update(0.5, true, false, true);
  expect(skin.diagnostics()).toMatchObject({ bones: 14, batches: 1, animation: "travel" }); // he has no "command"
  expect(secondary[0].quaternion.x).toBeGreaterThan(0.1);
  expect(secondary[0].quaternion.x).toBeLessThan(0.25); // long frames count as a tenth of a second
  skin.update(0.1, true, true);
  expect(secondary[0].quaternion.x).toBe(0);
});

test.each([
  ["Incomplete field asset deformation", delivered(4), ["idle", "travel"]],
  ["Invalid field asset skeleton", delivered(5, 3), ["idle", "travel"]],
  ["Missing field asset animations", delivered(), ["idle"]],
])("refuses a model with the message %j", (message, { rig }, clips) => {
  const animations = clips.map((name) => clip(name, 0));
  expect(() => new FieldAssetController(rig, animations)).toThrow(message);
});

test("equipment hangs on the bones that are there, once", () => {
  const { rig, body } = delivered(5, 3);
  addFieldEquipment(rig.root, "rovan");
  addFieldEquipment(rig.root, "rovan");
  const added = rig.root.getObjectsByProperty("name", "field-equipment-v1");
  expect(added).toHaveLength(1);
  const [equipment] = added;
  if (!(equipment instanceof SkinnedMesh)) throw new Error("The equipment has no skin");
  expect(equipment.skeleton).toBe(body.skeleton);
  const bones = new Set(Array.from(equipment.geometry.attributes.skinIndex.array).filter((_, at) => at % 4 === 0));
  expect([...bones].sort()).toEqual([0, 4]);

  const bodiless = new Group();
  addFieldEquipment(bodiless, "warden");
  expect(bodiless.children).toHaveLength(0);
});
