import { Box3, Vector3 } from "three";
import { expect, test } from "vitest";
import type { CoastalMission } from "../../missions/coastal";
import { meshesOf } from "../../scene/kit/meshes";
import { LakeshoreRescueCraft } from "./rescue-craft";

const lake = 0.035; // m
const boardwalk = { edge: 44.7, top: 0.1 } as const; // m

function coastalAt(phase: CoastalMission["phase"], progress: number): CoastalMission {
  return { phase, beacon: { x: 0, z: 20 }, shore: { x: 2, z: 38 }, progress, blocked: "" };
}

const aboard = ({ crew, passengers }: LakeshoreRescueCraft) =>
  [crew, ...passengers].filter(({ root }) => root.visible).length;

test("the boat comes in over the held shore, takes people aboard and sails for 9 s", () => {
  const launch = new LakeshoreRescueCraft();
  const { craft, wake, root } = launch;
  const mission = coastalAt("shore", 3.5);
  launch.update(3, mission, 0.1);
  expect(craft.position.z).toBe(50);
  expect(wake.position.z).toBeGreaterThan(50);
  expect(new Box3().setFromObject(craft).min.y).toBeLessThan(lake - 0.1);

  Object.assign(mission, { phase: "evacuate", progress: 0 });
  for (const [progress, people] of [
    [0, 2],
    [5, 3],
    [14, 4],
  ]) {
    mission.progress = progress;
    launch.update(3, mission, 0.1);
    expect(aboard(launch)).toBe(people);
  }
  expect(craft.position.z).toBe(46);
  expect(launch.boardingRing.visible).toBe(true);

  mission.phase = "complete";
  for (let step = 0; step < 20; step++) launch.update(3, mission, 0);
  expect(craft.position.z).toBe(46);
  for (let step = 0; step < 89; step++) launch.update(3, mission, 0.1);
  expect(root.visible).toBe(true);
  expect(craft.position.z).toBeCloseTo(54, 0);
  expect(new Vector3(0, 0, -1).applyQuaternion(craft.quaternion).z).toBeCloseTo(1, 3);
  expect(wake.position.z).toBeLessThan(craft.position.z);
  for (let step = 0; step < 2; step++) launch.update(3, mission, 0.1);
  expect(root.visible).toBe(false);
});

test("where the boat reaches over the boardwalk, its hull clears the planks", () => {
  const { craft } = new LakeshoreRescueCraft();
  craft.position.set(0, 0.08, 46);
  craft.updateWorldMatrix(true, true);
  const corner = new Vector3();
  for (const { geometry, matrixWorld } of meshesOf(craft)) {
    const corners = geometry.getAttribute("position");
    for (let index = 0; index < corners.count; index++) {
      corner.fromBufferAttribute(corners, index).applyMatrix4(matrixWorld);
      if (corner.z < boardwalk.edge) expect(corner.y).toBeGreaterThan(boardwalk.top);
    }
  }
});

test("a film's boat has its people aboard until its first update", () => {
  const launch = new LakeshoreRescueCraft(true);
  expect(aboard(launch)).toBe(4);
  launch.update(3, coastalAt("evacuate", 14), 0.1);
  expect(aboard(launch)).toBe(0);
  expect(launch.boardingRing.visible).toBe(false);
});

test.each([
  ["inland", 2, "shore"],
  ["in a run restored after the evacuation", 3, "complete"],
  ["before the shore is held", 4, "decode"],
] as const)("no boat comes %s", (_, district, phase) => {
  const launch = new LakeshoreRescueCraft();
  launch.update(district, coastalAt(phase, 1), 0.1);
  expect(launch.root.visible).toBe(false);
});
