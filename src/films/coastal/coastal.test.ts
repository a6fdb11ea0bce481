/*
 * Checks the film's timing and framing functions with plain numbers, without drawing anything:
 * which still shows and how far it has faded in, where hero and boat stand, and how far back the
 * camera goes.
 */
import { PerspectiveCamera, Vector3 } from "three";
import { expect, test } from "vitest";
import { coastalCamera, coastalStaging, coastalStillPhase } from "./staging";

test("each still rises out of the dark when its part of the film begins", () => {
  // The second still starts at 28.3 s and takes 0.65 s to fade in, so 28.625 s is its halfway
  // point.
  const fades = [28.29, 28.3, 28.625, 28.95, 41.1].map((seconds) => {
    const { index, fade } = coastalStillPhase(seconds);
    return [index, fade];
  });
  expect(fades).toEqual([
    [0, 1],
    [1, 0],
    [1, expect.closeTo(0.5)],
    [1, expect.closeTo(1)],
    [2, 0],
  ]);
  expect([-3, Number.NaN, Number.POSITIVE_INFINITY].map((seconds) => coastalStillPhase(seconds).index)).toEqual([
    0, 0, 0,
  ]);
  expect(coastalStillPhase(60)).toEqual({ index: 2, progress: 1, fade: 1 });
});

test("Rovan waits at the beacon, walks the pier, climbs aboard and sails with the boat", () => {
  const at = (seconds: number) => coastalStaging(seconds);
  expect([at(14), at(28), at(40.5)].map(({ hero }) => hero)).toEqual([
    [-0.55, 0.16, 39.5],
    [expect.closeTo(0.2), 0.16, 42.7],
    [expect.closeTo(-0.3), 1.16, 46.75],
  ]);
  const [berth, lake] = [at(42), at(54.9)];
  expect(lake.boatZ).toBeCloseTo(57, 1);
  expect(lake.hero[2] - lake.boatZ).toBeCloseTo(berth.hero[2] - berth.boatZ);
});

test("a tall window sees him from further back", () => {
  const distance = (aspect: number) => {
    const camera = new PerspectiveCamera();
    coastalCamera(camera, 0, aspect, coastalStaging(0).hero);
    return camera.position.distanceTo(new Vector3(-0.2, 1.45, 39.5));
  };
  // The ratio of 1.76 fits a distance that grows as 0.88 / aspect in narrow windows and stays put
  // in wide ones.
  expect(distance(0.5) / distance(1.6)).toBeCloseTo(0.88 / 0.5);
});
