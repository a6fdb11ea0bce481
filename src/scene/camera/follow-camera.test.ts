import { BoxGeometry, Group, Mesh, MeshStandardMaterial, PerspectiveCamera, Vector3 } from "three";
import { expect, test } from "vitest";
import type { Enemy } from "../../combat/enemies/enemy";
import { airSupportConfig, bombLine, gunshipPose, strikePlanePose } from "../../combat/support/air-support";
import { pointAlong } from "../../core/geometry";
import { districtLayout } from "../../core/street/district-layout";
import { isBodySeen, isOnScreen, projectToView } from "../../core/street/street-view";
import type { EnemyKind } from "../../core/tables";
import type { CameraContext } from "./camera-framing";
import { LocalCutaway } from "./cutaway";
import { CombatCamera, movementVector } from "./follow-camera";
import { cameraObstacles, cameraOffset } from "./street-camera";

const frame = 1 / 60;

function enemyAt(kind: EnemyKind, x: number, z: number): Enemy {
  return { id: 1, kind, x, z, angle: 0, hp: 1, maxHp: 1, hit: 0, attack: 0, seed: 0 };
}

function rig(street: Partial<CameraContext> = {}, phone = false) {
  const camera = new PerspectiveCamera();
  const follow = new CombatCamera();
  const hero = { x: 0, z: 0 };
  const context: CameraContext = {
    automatic: true,
    zombies: [],
    obstacles: [],
    divine: false,
    health: 100,
    vehicleStable: true,
    ...street,
  };
  follow.resize(camera, phone ? 844 : 1280, phone ? 390 : 720, "standard", phone);
  const play = (seconds: number, speed = 0, reduced = false) => {
    for (let time = 0; time < seconds; time += frame) {
      hero.x += speed * frame;
      follow.update(camera, hero.x, hero.z, frame, false, speed !== 0, reduced, context);
    }
  };
  return { camera, follow, hero, context, play };
}

test("the stick walks along the picture's own axes", () => {
  const { camera, play } = rig();
  play(frame);
  const right = movementVector(1, 0);
  const down = movementVector(0, 1);
  expect(right.x).toBeCloseTo(0.8805, 4);
  expect(right.z).toBeCloseTo(-0.4741, 4);
  const seen = projectToView(camera, down.x, down.z, 0.65);
  expect(seen.x).toBeCloseTo(0);
  expect(seen.y).toBeLessThan(0);
});

test("the focus leads a runner, jumps after a teleport, and never glides with reduced motion", () => {
  const { follow, hero, play } = rig();
  play(3, 7);
  expect(follow.focus.x - hero.x).toBeGreaterThan(0.3);
  hero.x = -30;
  play(frame);
  expect(follow.focus.x).toBeCloseTo(-30);
  play(1, 7, true);
  expect(follow.focus.x).toBeCloseTo(hero.x);
});

test("in Riverside's alley the camera rises and closes in", () => {
  const { obstacles, roofs } = districtLayout(0);
  const { camera, follow, hero, play } = rig({ obstacles: cameraObstacles(obstacles, roofs) });
  Object.assign(hero, { x: -23, z: -30.5 });
  play(frame);
  expect(follow.visibility.alley).toBe(true);
  expect(follow.visibility.lift).toBeGreaterThanOrEqual(0.55);
  expect(camera.zoom).toBeCloseTo(1.1);
});

test.each([true, false])("beside a house that hides who comes, the view rises only if automatic: %s", (automatic) => {
  const { obstacles, roofs } = districtLayout(0);
  const { follow, hero, play } = rig({ automatic, obstacles: cameraObstacles(obstacles, roofs) });
  Object.assign(hero, { x: -36, z: 8 });
  play(frame);
  expect(follow.visibility.lift > 0).toBe(automatic);
});

test("a building before the objective raises the camera, which waits before it sinks", () => {
  const { follow, context, play } = rig({ obstacles: [{ x: -6, z: 4, w: 4, d: 4, height: 7 }] });
  play(1);
  expect(follow.visibility.lift).toBe(0);
  context.objective = { x: -8, z: 0 };
  play(1);
  const raised = follow.visibility.lift;
  expect(raised).toBeGreaterThan(0.5);
  context.objective = undefined;
  play(1);
  expect(follow.visibility.lift).toBeGreaterThanOrEqual(raised);
  play(3);
  expect(follow.visibility.lift).toBeLessThan(0.02);
});

test("the view waits before it sinks, also after a house over which a little less height would have done", () => {
  const house = { x: 6, z: 11, w: 6, d: 6 };
  const { follow, context, play } = rig({ obstacles: [{ ...house, height: 16 }] });
  play(3);
  const raised = follow.visibility.lift;
  context.obstacles = [{ ...house, height: 10 }];
  play(3);
  context.obstacles = [];
  play(1);
  expect(follow.visibility.lift).toBeCloseTo(raised);
  play(3);
  expect(follow.visibility.lift).toBeLessThan(0.02);
});

test("the camera has risen before a house hides a runner, and doesn't rise when he runs up to one's front", () => {
  const house = { x: 20, z: 11, w: 12, d: 12, height: 8 };
  const { camera, follow, hero, play } = rig({ obstacles: [{ x: -8.2, z: 0, w: 4, d: 4, height: 8 }, house] });
  play(0.95, -6);
  expect(follow.visibility.lift).toBe(0);
  let hidden = 0;
  for (let time = 0; time < 5; time += frame) {
    play(frame, 6);
    if (!isBodySeen(camera, [{ ...house, y: house.height }], hero, { height: 1.3, radius: 0 })) hidden += frame;
  }
  expect(hidden).toBe(0);
});

test.each([
  [0, -34, 10],
  [1, -23, 29],
])("in district %i the view holds still while the hero paces a ring beside a house, at %i, %i", (district, x, z) => {
  const { obstacles, roofs } = districtLayout(district);
  const { follow, hero, play } = rig({ obstacles: cameraObstacles(obstacles, roofs) });
  Object.assign(hero, { x, z });
  const lifts = [-3, 3, -3, 3].map((speed) => {
    play(1, speed);
    play(2.5);
    return follow.visibility.lift;
  });
  for (const lift of lifts) expect(lift).toBeCloseTo(0.55);
});

test("a camera that isn't automatic frames nobody, but rises over a house that hides the hero", () => {
  const house = { x: 6, z: 11, w: 6, d: 6, height: 8 };
  const { camera, follow, context, play } = rig({ automatic: false, zombies: [enemyAt("boss", -4, -8)] });
  play(5);
  expect([follow.visibility.lift, camera.zoom]).toEqual([0, 1]);
  context.obstacles = [house];
  play(2);
  expect(follow.visibility.lift).toBeGreaterThan(0.2);
});

test("the boss fits from head to foot, and the view stays wide for a while after him", () => {
  const { camera, context, play } = rig({ zombies: [enemyAt("boss", -4, -8)] });
  play(5);
  expect(projectToView(camera, -4, -8, 7.9).y).toBeLessThan(0.73);
  expect(isOnScreen(camera, 0, 0, 0)).toBe(true);
  const wide = camera.zoom;
  expect(wide).toBeLessThan(0.9);
  context.zombies = [];
  play(1);
  expect(camera.zoom).toBeCloseTo(wide, 1);
  play(5);
  expect(camera.zoom).toBeCloseTo(1, 1);
});

test.each([
  ["a desktop holds the gunship", false, true],
  ["a phone goes back to the hero", true, false],
])("%s", (_, phone, framed) => {
  const { camera, play } = rig({ helicopter: { x: 6, y: 9, z: -4 } }, phone);
  play(1);
  expect(camera.zoom).toBeLessThan(0.75);
  play(4);
  expect(camera.zoom < 0.75).toBe(framed);
});

const { gunshipDuration, strikeDuration } = airSupportConfig;
const towardsCamera = Math.atan2(cameraOffset.x, cameraOffset.z);
test.each([
  ["the gunship", "helicopter", gunshipDuration, 0],
  ["a striker that flies away from the camera", "plane", strikeDuration, towardsCamera + Math.PI],
  ["a striker that flies at the camera", "plane", strikeDuration, towardsCamera],
] as const)("%s neither appears nor vanishes within the picture", (_, aircraft, duration, angle) => {
  const { camera, follow, context, play } = rig();
  play(1);
  const seen: boolean[] = [];
  for (let left = duration; left > 0; left -= frame) {
    const pose =
      aircraft === "plane"
        ? strikePlanePose({ x: 0, z: 0, angle }, left, [], follow.lowPlace("striker"))
        : gunshipPose({ x: 0, z: 0 }, left, []);
    context[aircraft] = pose;
    play(frame);
    seen.push(isOnScreen(camera, pose.x, pose.z, pose.y));
    if (seen.at(-1)) expect(camera.position.distanceTo(pose)).toBeGreaterThan(6);
  }
  expect([seen[0], seen.includes(true), seen.at(-1)]).toEqual([false, true, false]);
});

test.each([0, 1, 2, 3, 4, 5])(
  "an air strike 15 m away at bearing %i shows its plane and its bombs, and no wide view of the town",
  (bearing) => {
    const { camera, follow, context, play } = rig();
    play(1);
    let seen = 0;
    let bursts = 0;
    const target = { ...pointAlong({ x: 0, z: 0 }, bearing, 15), angle: bearing + Math.PI / 2 };
    const bombs = bombLine(target);
    for (let left = strikeDuration; left > 0; left -= frame) {
      const plane = strikePlanePose(target, left, [], follow.lowPlace("striker"));
      context.plane = plane;
      play(frame);
      seen += isOnScreen(camera, plane.x, plane.z, plane.y) ? frame : 0;
      expect(camera.zoom).toBeGreaterThan(0.55);
      const falling = bombs.filter(({ time }) => Math.abs(strikeDuration - left - time) < frame / 2);
      bursts += falling.filter(({ x, z }) => isOnScreen(camera, x, z)).length;
    }
    expect(seen).toBeGreaterThan(0.8); // s
    expect(bursts).toBeGreaterThan(2);
  },
);

test.each([0, 1, 2, 3, 4, 5])("an air strike at bearing %i never fills the close camera's picture", (bearing) => {
  const { camera, follow, context, play } = rig();
  follow.resize(camera, 1280, 720, "close");
  play(1);
  const target = { ...pointAlong({ x: 0, z: 0 }, bearing, 8), angle: bearing + Math.PI / 2 };
  let widest = 0;
  for (let time = strikeDuration; time > 0; time -= frame) {
    const plane = strikePlanePose(target, time, [], follow.lowPlace("striker"));
    context.plane = plane;
    play(frame);
    if (!isOnScreen(camera, plane.x, plane.z, plane.y)) continue;
    const wing = pointAlong({ x: 0, z: 0 }, plane.angle + Math.PI / 2, 4);
    const left = { ...projectToView(camera, plane.x + wing.x, plane.z + wing.z, plane.y) };
    const right = projectToView(camera, plane.x - wing.x, plane.z - wing.z, plane.y);
    widest = Math.max(widest, Math.hypot(left.x - right.x, left.y - right.y));
  }
  expect(widest).toBeLessThan(1.5); // 2 is the picture's width
});

test("where a phone's view has risen beside a house, the gunship neither fills nor widens it", () => {
  const house = { x: 0, z: 1.5, w: 8, d: 1, height: 12 };
  const { camera, follow, hero, context, play } = rig({ obstacles: [house] }, true);
  play(1);
  for (let left = gunshipDuration; left > 0; left -= frame) {
    const gunship = gunshipPose(hero, left, [], follow.lowPlace("gunship"));
    context.helicopter = gunship;
    play(frame);
    expect(isOnScreen(camera, gunship.x, gunship.z, gunship.y)).toBe(false);
    expect(camera.zoom).toBeCloseTo(1);
  }
});

test("a phone shows the town on a quiet walk, unless an attack is wound up", () => {
  const calm = rig({}, true);
  calm.play(9.7, 2);
  expect(calm.follow.townReveal.strength).toBeCloseTo(1, 1);
  expect(calm.camera.zoom).toBeLessThan(0.85);
  calm.context.health -= 5;
  calm.play(frame, 2);
  expect(calm.follow.townReveal.strength).toBe(0);

  const spitter = enemyAt("spitter", 10, 25);
  spitter.intent = { kind: "acid", phase: "windup", time: 1, heading: 0, x: 0, z: 0, hit: false };
  const threatened = rig({ zombies: [spitter] }, true);
  threatened.play(9.7, 2);
  expect(threatened.follow.townReveal.strength).toBe(0);
});

test("the cutaway patches a shared wall and its shadow once, and opens only while asked", () => {
  const material = new MeshStandardMaterial();
  const walls = [new Mesh(new BoxGeometry(), material), new Mesh(new BoxGeometry(), material)];
  const cutaway = new LocalCutaway();
  cutaway.attach(new Group().add(...walls));
  expect(material.customProgramCacheKey()).toBe("local-cutaway-v1");
  expect(walls[1].customDepthMaterial).toBe(walls[0].customDepthMaterial);
  expect(walls[0].customDepthMaterial?.customProgramCacheKey()).toBe("local-cutaway-v1");

  const camera = new PerspectiveCamera();
  cutaway.update(camera, new Vector3(), { x: 13, z: 0 }, true, 0, true);
  expect([cutaway.uniforms.cutStrength.value, cutaway.uniforms.cutGoalActive.value]).toEqual([0.92, 0]);
  cutaway.update(camera, new Vector3(), { x: 11, z: 0 }, false, 0.1);
  expect(cutaway.uniforms.cutStrength.value).toBeCloseTo(0.41);
  expect(cutaway.uniforms.cutGoalActive.value).toBe(1);
});
