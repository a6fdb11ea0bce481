import { BufferAttribute, Group, InstancedMesh, Mesh, MeshBasicMaterial, Skeleton, SkinnedMesh, Texture } from "three";
import { expect, test, vi } from "vitest";
import { EmptyInstances, SkeletonFrame, updateShownMatrices } from "../scene/draw-guards";
import { AssetQueue, assetQueue, withLoadLimit } from "./loading/asset-queue";
import { uploadInstanceRange } from "./shapes/meshes";
import { addBoxPart, disposePartTree, partGeometry } from "./shapes/parts";

test("a fourth load waits for a slot, which three stalled ones give up after 30 s", async () => {
  vi.useFakeTimers();
  const stall = () => assetQueue.run(() => withLoadLimit(new Promise(() => {}), "a model")).catch(String);
  const stalled = [stall(), stall(), stall()];
  const fourth = vi.fn();
  void assetQueue.run(fourth);
  await vi.advanceTimersByTimeAsync(29_999);
  expect(fourth).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(fourth).toHaveBeenCalled();
  expect(await stalled[0]).toBe("Error: Loading a model timed out");
  vi.useRealTimers();
});

test("a load that arrives while the whole page stands still is not late", async () => {
  vi.useFakeTimers();
  let arrive = (_model: string): void => {};
  const load = withLoadLimit(new Promise<string>((resolve) => (arrive = resolve)), "a model");
  vi.advanceTimersToNextTimer(); // on waking up, the page first runs the timer that is overdue
  arrive("the model");
  expect(await load).toBe("the model");
  vi.useRealTimers();
});

test("a picture that can't be had says which one it was", async () => {
  await expect(withLoadLimit(Promise.reject(new Event("error")), "face.png")).rejects.toThrow(
    "Loading face.png failed",
  );
});

test("a task that throws fails alone", async () => {
  const queue = new AssetQueue(1);
  const broken = queue.run(() => JSON.parse("{"));
  const sound = queue.run(() => 7);
  await expect(broken).rejects.toThrow(SyntaxError);
  expect(await sound).toBe(7);
  expect(() => new AssetQueue(1.5)).toThrow("Invalid asset concurrency");
});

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

test.each([
  [0, []],
  [2, [{ start: 0, count: 6 }]],
  [9, [{ start: 0, count: 12 }]],
])("%i used of a pool of four uploads %j", (used, ranges) => {
  const attribute = new BufferAttribute(new Float32Array(12), 3);
  uploadInstanceRange(attribute, used);
  expect(attribute.updateRanges).toEqual(ranges);
});

test("an unchanged pool uploads nothing, and one that isn't drawn for a while catches up", () => {
  const attribute = new BufferAttribute(new Float32Array(12), 3);
  const draw = () => attribute.clearUpdateRanges(); // as the renderer does
  uploadInstanceRange(attribute, 4);
  draw();
  const { version } = attribute;
  uploadInstanceRange(attribute, 4);
  uploadInstanceRange(attribute, 2);
  expect(attribute).toMatchObject({ version, updateRanges: [] });

  attribute.setX(3, 7);
  uploadInstanceRange(attribute, 4);
  attribute.setX(0, 5);
  uploadInstanceRange(attribute, 1);
  uploadInstanceRange(attribute, 4);
  expect(attribute.updateRanges).toEqual([{ start: 0, count: 12 }]);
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

test("disposing a figure frees its own label and keeps the kit", () => {
  const figure = new Group();
  const part = addBoxPart(figure, 0, 0, 0, 1, 1, 1, 0x123456);
  const map = new Texture();
  figure.add(new Mesh(partGeometry.sphere, new MeshBasicMaterial({ map })));
  const spies = [map, part.material, part.geometry, partGeometry.sphere].map((owned) => vi.spyOn(owned, "dispose"));
  disposePartTree(figure);
  expect(spies.map((spy) => spy.mock.calls.length)).toEqual([1, 0, 0, 0]);
});
