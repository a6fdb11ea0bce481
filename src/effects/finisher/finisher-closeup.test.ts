import { PerspectiveCamera, Vector3 } from "three";
import { expect, test } from "vitest";
import { beatDuration, type CombatBeat, type FinisherWeapon } from "../../combat/hero/finishers";
import { createRun } from "../../core/run-state";
import { isOnScreen } from "../../core/street/street-view";
import { FirstPersonBeat } from "./finisher-closeup";

const closeup = new FirstPersonBeat();
const { player } = createRun();

function follow(aspect = 1.6): PerspectiveCamera {
  const camera = new PerspectiveCamera(40, aspect);
  camera.position.set(player.x, 20, player.z + 12);
  camera.lookAt(player.x, 0, player.z);
  camera.updateMatrixWorld();
  return camera;
}

function beatWith(weapon: FinisherWeapon): CombatBeat {
  const duration = beatDuration(weapon);
  const victim = { x: player.x + 2, z: player.z, size: 1, aimY: 1.2 };
  return { ...victim, remaining: duration, duration, weapon, equipped: weapon, melee: true, freeze: true };
}

/** Shows the beat at a share of its length. */
function showAt(beat: CombatBeat, share: number, camera = follow()): PerspectiveCamera {
  beat.remaining = beat.duration * (1 - share);
  return closeup.update(beat, player, camera);
}

test("the view glides from above into the hero's head and back, where it watches the body sink", () => {
  const beat = beatWith("chainsaw");
  const above = Object.assign(follow(), { zoom: 0.4 }); // as it is beside the gunship
  const start = showAt(beat, 0, above);
  expect(start.position.distanceTo(above.position)).toBeCloseTo(0);
  expect(start.getEffectiveFOV()).toBeCloseTo(above.getEffectiveFOV());
  expect(closeup.root.visible).toBe(false);

  const near = showAt(beat, 0.13);
  expect(closeup.root.visible).toBe(true);
  expect(closeup.trigger.getWorldPosition(new Vector3()).project(near).y).toBeLessThan(-1); // it rises into the picture

  const inside = showAt(beat, 0.3);
  expect(inside.position.distanceTo(new Vector3(player.x, 1.68, player.z))).toBeCloseTo(0);
  expect([closeup.root.visible, closeup.support.visible, closeup.trail.mesh.visible]).toEqual([true, true, false]);
  const gaze = () => inside.getWorldDirection(new Vector3());
  expect(gaze().x).toBeGreaterThan(0.99);
  const before = gaze().y;
  showAt(beat, 0.8);
  expect(gaze().y).toBeLessThan(before - 0.2);

  showAt(beat, 0.98);
  expect(closeup.root.visible).toBe(false);
  expect(closeup.update(undefined, player, above)).toBe(above);
});

test.each([12, 45])("with the camera %i m away, the hero leaves the picture before his hands show", (distance) => {
  const above = follow();
  above.position.set(player.x, 0, player.z).addScaledVector(above.getWorldDirection(new Vector3()), -distance);
  above.updateMatrixWorld();
  const beat = beatWith("saber");
  const shares = Array.from({ length: 100 }, (_, share) => share / 100);
  const hidden = shares.filter((share) => showAt(beat, share, above) && closeup.root.visible);
  expect(hidden.length).toBeGreaterThan(68);
  for (const share of hidden) expect(isOnScreen(showAt(beat, share, above), player.x, player.z)).toBe(false);
});

test("the saw's chain runs on with the beat, and a new beat doesn't make it jump", () => {
  const chain = closeup.models.chainsaw.getObjectByName("moving-saw-chain");
  const first = beatWith("chainsaw");
  showAt(first, 0.3);
  const start = chain?.userData.phase;
  showAt(first, 0.31);
  const later = chain?.userData.phase;
  expect(later).toBeGreaterThan(start);
  showAt(beatWith("chainsaw"), 0.1);
  expect(chain?.userData.phase).toBe(later);
});

test("the saber leaves light only behind its swing, and on a narrow screen the hand comes to the middle", () => {
  const beat = beatWith("saber");
  const trail = [0.29, 0.45, 0.73].map((share) => {
    showAt(beat, share);
    return closeup.trail.mesh.visible;
  });
  expect(trail).toEqual([false, true, false]);
  expect(closeup.support.visible).toBe(false);

  const place = (aspect: number) => {
    showAt(beat, 0.2, follow(aspect));
    return closeup.trigger.getWorldPosition(new Vector3()).z;
  };
  expect(place(0.5)).toBeLessThan(place(1.6) - 0.1);
});
