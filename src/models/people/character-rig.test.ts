import { type Mesh, type Object3D, Raycaster, Vector3 } from "three";
import { describe, expect, test } from "vitest";
import { isMesh, meshesOf } from "../../drawing/shapes/meshes";
import { bodyMaterial } from "./body-material";
import { createCharacterRig, limbLengths } from "./character-rig";
import { footCycle } from "./gait";
import { mergeRigMeshes } from "./rig-merging";
import { poseCharacterRig } from "./walk-pose";

const placeOf = (node: Object3D) => node.getWorldPosition(new Vector3()).toArray();

describe("a rig", () => {
  test("carries its palm and its soles where the poses expect them", () => {
    const rig = createCharacterRig("survivor");
    rig.root.updateMatrixWorld(true);
    expect(placeOf(rig.hand).map((value) => Number(value.toFixed(6)))).toEqual([0.31, 0.93, 0.018]);
    const sole = Math.min(
      ...meshesOf(rig.calves[0]).map((mesh) => {
        mesh.geometry.computeBoundingBox();
        return mesh.geometry.boundingBox?.applyMatrix4(mesh.matrixWorld).min.y ?? Number.NaN;
      }),
    );
    expect(sole).toBeCloseTo(1.01 - limbLengths.thigh - limbLengths.shin, 2);
  });

  test("walks with opposite legs, and bends only the knee in front", () => {
    const rig = createCharacterRig("civilian");
    poseCharacterRig(rig, Math.PI / 2, true);
    const [left, right] = rig.legs.map((leg) => leg.rotation.x);
    expect(left).toBeCloseTo(-right);
    expect(left).toBeLessThan(0); // forward
    expect(rig.calves[0].rotation.x).toBeGreaterThan(0.1);
    expect(rig.calves[1].rotation.x).toBeCloseTo(0.04);
    expect(rig.arms[1].rotation.x).toBeLessThan(rig.arms[0].rotation.x);
  });

  test("holds a long gun with both hands, and lets go again", () => {
    const rig = createCharacterRig("survivor");
    poseCharacterRig(rig, 0, false, true);
    const held = rig.forearms[1].localToWorld(new Vector3(0, -limbLengths.forearm, 0));
    expect(held.distanceTo(new Vector3(0.18, 1.35, 0.34))).toBeLessThan(0.001);
    poseCharacterRig(rig, 0, false, true, true);
    expect(rig.forearms[1].rotation.toArray().slice(0, 3)).toEqual([-0.18, 0, 0]);
  });

  test.each([false, true])("shows the whole straps of a survivor's pack (finely cut: %s)", (detailed) => {
    const rig = createCharacterRig("civilian", detailed);
    rig.root.updateMatrixWorld(true);
    const gaze = new Raycaster(undefined, new Vector3(0, 0, -1));
    for (const x of [-0.19, -0.17, 0.17, 0.19]) {
      for (let y = 1.2; y < 1.54; y += 0.03) {
        gaze.ray.origin.set(x, y, 1);
        const [seen] = gaze.intersectObjects(meshesOf(rig.torso));
        expect(seen.object, `${x}, ${y}`).toHaveProperty("material", bodyMaterial(0x485958));
      }
    }
  });

  test("looks at whoever stands before a finely cut civilian, and has a mouth", () => {
    const rig = createCharacterRig("civilian", true);
    rig.root.updateMatrixWorld(true);
    const seenAt = (x: number, y: number) => {
      const gaze = new Raycaster(rig.head.localToWorld(new Vector3(x, y, 1)), new Vector3(0, 0, -1));
      return gaze.intersectObjects(meshesOf(rig.head))[0].object;
    };
    const [iris, white, lip, skin] = [seenAt(0.045, 0.177), seenAt(0.058, 0.177), seenAt(0, 0.062), seenAt(0, 0.03)];
    expect(seenAt(-0.045, 0.177)).toHaveProperty("material", (iris as Mesh).material);
    expect(new Set([iris, white, lip, skin].map((part) => (part as Mesh).material)).size).toBe(4);
  });

  test("merges into one mesh for each joint and leaves the shared head to the next rig", () => {
    const rig = createCharacterRig("survivor");
    const headMeshes = meshesOf(rig.head);
    let disposed = 0;
    for (const { geometry } of headMeshes) geometry.addEventListener("dispose", () => disposed++);
    mergeRigMeshes(rig);
    for (const joint of [rig.torso, ...rig.arms, ...rig.forearms, ...rig.legs, ...rig.calves, rig.head.children[0]]) {
      expect(joint.children.filter(isMesh)).toHaveLength(1);
    }
    expect(disposed).toBe(0);
    expect(meshesOf(createCharacterRig("survivor").head).map(({ geometry }) => geometry)).toEqual(
      headMeshes.map(({ geometry }) => geometry),
    );
  });
});

test.each([
  [0, 0.5, 0],
  [-2 * Math.PI * 0.72, 0, 0],
  [2 * Math.PI * 0.56, -0.5, 0],
  [2 * Math.PI * 0.78, 0, 0.17],
])("at phase %f a foot is at %f of its stride and %f m up", (phase, travel, lift) => {
  const step = footCycle(phase, 1, { travel: 0, lift: 0 });
  expect(step.travel).toBeCloseTo(travel, 5);
  expect(step.lift).toBeCloseTo(lift, 5);
});
