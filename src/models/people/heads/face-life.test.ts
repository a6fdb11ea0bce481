import { BufferGeometry, Group, Mesh } from "three";
import { expect, test } from "vitest";
import { expressionNames, FaceLife, updateFaceLife } from "./face-life";

function clocksOfBlinks(life: FaceLife, seconds: number): number[] {
  const blinks: number[] = [];
  for (let frame = 0; frame < seconds * 100; frame++) {
    const wasOpen = life.blink.value === 0;
    life.update(0.01);
    if (wasOpen && life.blink.value > 0) blinks.push(life.clock);
  }
  return blinks;
}

test("a face blinks every 4.7 seconds, and two men never together", () => {
  const [hero, warden] = [new FaceLife(1.1), new FaceLife(2.7)].map((life) => clocksOfBlinks(life, 10));
  expect(hero.map((clock) => clock.toFixed(1))).toEqual(["3.6", "8.3"]);
  expect(warden.map((clock) => clock.toFixed(1))).toEqual(["2.0", "6.7"]);
});

test("a speaking head moves its jaw and shuts its mouth afterwards; reduced motion holds the face still", () => {
  const mesh = new Mesh(new BufferGeometry());
  mesh.morphTargetDictionary = Object.fromEntries(expressionNames.map((name, index) => [name, index]));
  mesh.morphTargetInfluences = [0, 0, 0, 1];
  const head = new Group();
  const faceLife = new FaceLife(1.1);
  Object.assign(head.userData, { faceLife, expressionMeshes: [mesh] });
  const jaw = () => mesh.morphTargetInfluences?.[2] ?? Number.NaN;

  let widest = 0;
  for (let frame = 0; frame < 60; frame++) {
    updateFaceLife(head, 1 / 60, false, true);
    widest = Math.max(widest, jaw());
  }
  expect(widest).toBeGreaterThan(0.4);
  expect(mesh.morphTargetInfluences[3]).toBe(0);
  for (let frame = 0; frame < 30; frame++) updateFaceLife(head, 1 / 60);
  expect(jaw()).toBeLessThan(0.001);

  updateFaceLife(head, 1 / 60, false, true);
  const { clock } = faceLife;
  updateFaceLife(head, 1, true, true);
  expect([jaw(), faceLife.clock]).toEqual([0, clock]);
});
