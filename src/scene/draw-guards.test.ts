import { Group, InstancedMesh, Skeleton, SkinnedMesh } from "three";
import { expect, test, vi } from "vitest";
import { EmptyInstances, SkeletonFrame, updateShownMatrices } from "./draw-guards";

test("a shared skeleton updates once in each frame", () => {
  const skeleton = new Skeleton();
  const update = vi.spyOn(skeleton, "update");
  const scene = new Group().add(...[0, 1].map(() => Object.assign(new SkinnedMesh(), { skeleton })));
  const guard = new SkeletonFrame();
  for (const frames of [1, 2]) {
    guard.begin(scene);
    skeleton.update();
    skeleton.update();
    guard.end();
    expect(update).toHaveBeenCalledTimes(frames);
  }
  expect(skeleton.update).toBe(update);
});

test("only empty pools without children are hidden, and only for the frame", () => {
  const pools = [0, 0, 1].map((count) => new InstancedMesh(undefined, undefined, count));
  pools[1].add(new Group());
  const guard = new EmptyInstances();
  guard.begin(new Group().add(...pools));
  expect(pools.map((pool) => pool.visible)).toEqual([false, true, true]);
  guard.end();
  expect(pools[0].visible).toBe(true);
});

test("what is hidden is placed when it is shown again", () => {
  const [root, hidden, child] = [new Group(), new Group(), new Group()];
  root.add(hidden.add(child));
  hidden.visible = false;
  root.position.x = 3;
  child.matrixAutoUpdate = false;
  updateShownMatrices(root);
  expect(child.matrixWorld.elements[12]).toBe(0);
  hidden.visible = true;
  updateShownMatrices(root);
  expect(child.matrixWorld.elements[12]).toBe(3);
});
