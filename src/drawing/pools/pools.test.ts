import { BufferAttribute } from "three";
import { expect, test } from "vitest";
import { flatQuad, markMaterial } from "../shapes/ground-shapes";
import { uploadInstanceRange } from "../shapes/meshes";
import { InstancePool, poseAt } from "./instance-pool";
import { LiveList } from "./slots";
import { safeStep } from "./time-step";

test("a bad time step is none, and a long one is capped only on request", () => {
  expect([Number.NaN, Infinity, -1, 0.5].map((dt) => safeStep(dt))).toEqual([0, 0, 0, 0.5]);
  expect(safeStep(0.5, 0.1)).toBe(0.1);
});

test("a pool refuses what is beyond it and uploads only its live part", () => {
  const geometry = flatQuad();
  const pool = new InstancePool({ geometry, material: markMaterial(1), capacity: 3, buffers: { pair: 2 } });
  expect([1, 2, 3, 4].map((x) => pool.add(poseAt(x, 0, 0)))).toEqual([true, true, true, false]);
  pool.begin();
  for (const x of [5, 7]) if (pool.add(poseAt(x, 0, 0))) pool.write("pair", x, x + 1);
  pool.end();
  expect(geometry.getAttribute("pair")).toMatchObject({
    array: new Float32Array([5, 6, 7, 8, 0, 0]),
    updateRanges: [{ start: 0, count: 4 }],
  });
  expect(pool.mesh.instanceMatrix.updateRanges).toEqual([{ start: 0, count: 32 }]);
});

test("a live list keeps its order, gives up its oldest and never shares a record", () => {
  const list = new LiveList(3, () => ({ id: 0 }));
  for (const id of [1, 2, 3, 4]) list.takeOrOldest().id = id;
  expect(list.take()).toBeUndefined();
  list.advance(0, ({ id }) => id !== 2);
  list.takeOrOldest().id = 5;
  expect(list.records.map(({ id }) => id)).toEqual([3, 4, 5]);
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
