import { Matrix4, PerspectiveCamera, Vector3 } from "three";
import { expect, test } from "vitest";
import { upTo } from "../../drawing/measures";
import { DivineIntervention } from "./divine-intervention";
import { divineStrikePoints } from "./lightning";

const reachOf = ({ x, z }: { x: number; z: number }) => Number(Math.hypot(x, z).toFixed(2));

function struck(reduced = false): DivineIntervention {
  const storm = new DivineIntervention();
  storm.arrive(10, 20);
  storm.update(0.6, reduced);
  storm.trigger(10, 20, 24, [], reduced);
  storm.flyover(10, 20, 24);
  storm.update(1, reduced);
  return storm;
}

test("bolts land on the farthest enemy near each bearing, and else at fixed distances", () => {
  const points = divineStrikePoints(0, 0, 24, [{ x: 0, z: 10 }]);
  expect(points.map(reachOf)).toEqual([0, 6.72, 6.72, 6.72, 10, 21.6, 21.6, 21.6]);
  expect(points[4]).toEqual({ x: 0, z: 10 });
  const line = [5, 12, 20, 25].map((z) => ({ x: 0, z }));
  expect(divineStrikePoints(0, 0, 24, line).map(reachOf)).toEqual([0, 5, 6.72, 6.72, 20, 21.6, 21.6, 21.6]);
});

test("the lightning lasts 1.3 s, and the storm until the guardians have faded", () => {
  const storm = struck();
  expect(storm.diagnostics()).toMatchObject({ bolts: 8, life: 1.3, guardians: { angels: 2, age: 0 } });
  expect(storm.arrival.visible).toBe(false);
  storm.update(Number.NaN, false);
  storm.update(6.15, false);
  expect(storm.diagnostics()).toMatchObject({ active: true, bolts: 0, lightning: false });
  expect(storm.angels.bodies.mesh.material.opacity).toBeCloseTo(0.5);
  storm.update(0.36, false);
  expect([storm.root.visible, storm.angels.root.visible]).toEqual([false, false]);
});

test("a restored fly-over goes on at its age", () => {
  const storm = new DivineIntervention();
  storm.flyover(0, 0, 24, 3);
  storm.update(0.2, false);
  expect(storm.diagnostics()).toMatchObject({ active: true, bolts: 0, guardians: { angels: 2, age: 3 } });
});

test("a sweep spreads six beams over its targets, each ending at its guardian", () => {
  const storm = struck();
  storm.sweep(
    1,
    upTo(10).map((index) => ({ x: 10 + index, z: 20 })),
  );
  storm.update(0.1, false);
  const { targets, beams } = storm.angels;
  expect(targets.filter(({ life }) => life > 0).map(({ x }) => x)).toEqual([0, 1, 3, 5, 6, 8]);
  const top = new Vector3(0, 1, 0).applyMatrix4(new Matrix4().fromArray(beams.mesh.instanceMatrix.array));
  expect(top.distanceTo(new Vector3(...storm.diagnostics().guardians.positions[1]))).toBeLessThan(1e-4);
  storm.update(0.81, false);
  expect(beams.count).toBe(0);
});

test("reduced motion keeps dim bolts, the full ring and guardians that stand still", () => {
  const storm = struck(true);
  const before = storm.diagnostics().guardians.positions;
  storm.sweep(0, [{ x: 0, z: 0 }]);
  storm.update(0.3, true);
  expect(storm.diagnostics()).toMatchObject({ boltOpacity: 0.4, guardians: { beams: 0, positions: before } });
  expect([storm.glow.mesh.visible, storm.contacts.mesh.visible, storm.ring.scale.x]).toEqual([false, false, 24]);
});

test("guardians stay whole in a narrow view", () => {
  const camera = new PerspectiveCamera(38, 0.46);
  camera.position.set(17, 11, 33);
  camera.lookAt(10, 0, 20);
  const storm = struck();
  const { mesh } = storm.angels.wings;
  const { position } = mesh.geometry.attributes;
  const point = new Vector3();
  let widest = 0;
  for (const wing of upTo(40).map((step) => step % 4)) {
    storm.update(0.1, false, camera);
    const pose = new Matrix4().fromArray(mesh.instanceMatrix.array, 16 * wing);
    for (const vertex of upTo(position.count)) {
      point.fromBufferAttribute(position, vertex).applyMatrix4(pose).add(storm.root.position).project(camera);
      widest = Math.max(widest, Math.abs(point.x), Math.abs(point.y));
    }
  }
  expect(widest).toBeGreaterThan(0.7);
  expect(widest).toBeLessThan(1);
});
