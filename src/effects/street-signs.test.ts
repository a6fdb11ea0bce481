import { Matrix4, PerspectiveCamera, Vector3 } from "three";
import { expect, test } from "vitest";
import { createHordeStreet, enemyAt, placeHero, standEnemy, standRow, vitality } from "../../tests/empty-street";
import { advance } from "../app/quiet/headless";
import { damageHazard } from "../combat/hazards";
import { startIntent } from "../combat/intents";
import type { WrackfenGame } from "../core/game";
import { createRun, type Point } from "../core/run-state";
import type { EnemyKind } from "../core/tables";
import { liftedDirection } from "../scene/camera-lift";
import { DangerZones } from "./danger-zones";
import type { InstancePool } from "./kit/instance-pool";
import { OverheadSigns } from "./overhead-signs";
import { WayTrail } from "./way-trail";

function poseOf({ mesh }: InstancePool, index: number): Matrix4 {
  const pose = new Matrix4();
  mesh.getMatrixAt(index, pose);
  return pose;
}

const placeOf = (pool: InstancePool, index: number) => new Vector3().setFromMatrixPosition(poseOf(pool, index));

/** Starts something in the street; answers the place that offsets count from. */
type Staging = (game: WrackfenGame) => Point;

const origin = { x: 0, z: 0 };

const attack =
  (kind: EnemyKind, distance: number): Staging =>
  (game) => {
    startIntent(Object.assign(standEnemy(game, kind, { x: 0, z: -distance }), { attack: 0 }), origin, true);
    return origin;
  };

const aftershock: Staging = (game) => {
  standEnemy(game, "boss", { x: 0, z: -30 }).aftershock = { ...origin, time: 0.5 };
  return origin;
};

const drum: Staging = (game) => {
  standRow(game, 6, { x: 2, z: -4 }); // it goes off only in a crowd
  game.state.fuelDrums = [{ id: 0, ...origin, hp: 0, phase: "burning", fuse: 0.5 }];
  return origin;
};

const hazard =
  (id: number): Staging =>
  (game) => {
    damageHazard(game.state, id, 999);
    return game.hazardSites[id];
  };

const ownBomb: Staging = (game) => {
  game.queueBlast(0, 0, 0.5, 9, 500, "bomb", origin);
  return origin;
};

// biome-ignore format: what happens, for how many seconds, where the hero stands, and whether it hurts him there
test.each<[string, Staging, number, number, number, boolean]>([
  ["a slam", attack("brute", 3), 1.3, 3.1, 0, true],
  ["a slam", attack("brute", 3), 1.3, 3.3, 0, false],
  ["acid", attack("spitter", 9), 1.3, 2.4, 0, true],
  ["acid", attack("spitter", 9), 1.3, 2.6, 0, false],
  ["a charge", attack("charger", 6), 2.1, 1.1, 2, true],
  ["a charge", attack("charger", 6), 2.1, 1.4, 2, false],
  ["a kick", attack("oskid", 2.5), 2.4, 1, 0, true],
  ["a kick", attack("oskid", 2.5), 2.4, 1.6, 0, false],
  ["a call", attack("howler", 5), 1.7, 0, -3, false],
  ["an aftershock", aftershock, 0.6, 0, 2, true],
  ["a drum", drum, 0.6, 0, 8.8, true],
  ["a drum", drum, 0.6, 0, 9.2, false],
  ["a wreck", hazard(0), 1.3, 5.8, 0, true],
  ["a wreck", hazard(0), 1.3, 6.2, 0, false],
  ["a cabinet", hazard(2), 0.7, 0, 0, false],
  ["his own bomb", ownBomb, 0.6, 0, 1, false],
])("the stripes of %s lie where it hurts (case %#)", (_, stage, seconds, x, z, hurts) => {
  const game = createHordeStreet();
  const from = stage(game);
  const hero = { x: from.x + x, z: from.z + z };
  placeHero(game, hero);
  const danger = new DangerZones();
  danger.update(game.state, game.hazardSites);
  const striped = danger.covers(hero);
  const before = vitality(game);
  advance(game, seconds);
  danger.update(game.state, game.hazardSites);
  expect({ striped, hurt: vitality(game) < before }).toEqual({ striped: hurts, hurt: hurts });
  expect(danger.zones.count).toBe(0);
});

const hero = { ...createRun().player, ...origin };

function cameraAt(lift: number): PerspectiveCamera {
  const camera = new PerspectiveCamera(38, 16 / 9);
  liftedDirection(lift, camera.position).multiplyScalar(22);
  camera.lookAt(0, 0, 0);
  camera.updateMatrixWorld();
  return camera;
}

test.each([0, 0.55, 0.94])("at a lift of %d the arrowhead is above the hero and his ring on the screen", (lift) => {
  const camera = cameraAt(lift);
  const overhead = new OverheadSigns();
  overhead.update(camera, hero, 1, { enemies: [], blasts: [] });
  const halfHeight = new Vector3().setFromMatrixScale(poseOf(overhead.signs, 0)).y / 2;
  const tip = placeOf(overhead.signs, 0).applyMatrix4(camera.matrixWorldInverse);
  tip.y -= halfHeight;
  const ringTop = camera.position.clone().setY(0).setLength(-0.82);
  const figureTop = Math.max(...[new Vector3(0, 2.1, 0), ringTop].map((point) => point.project(camera).y));
  expect(tip.applyMatrix4(camera.projectionMatrix).y).toBeGreaterThan(figureTop);
});

test("a warning stands over those who claw or are about to, the clawing first, and over nobody else", () => {
  const warned = (...enemies: Parameters<typeof enemyAt>[]) => {
    const overhead = new OverheadSigns();
    overhead.update(cameraAt(0), hero, 1, { enemies: enemies.map((enemy) => enemyAt(...enemy)), blasts: [] });
    const signs = overhead.mesh.geometry.getAttribute("signData");
    return Array.from({ length: overhead.signs.count - 1 }, (_, index) => signs.getY(index));
  };
  expect(
    warned(["walker", 4, 0], ["founder", 1, 0], ["walker", 1, 0, { stagger: 1 }], ["runner", 1, 0, { hp: 0 }]),
  ).toEqual([]);
  const near = Array.from({ length: 9 }, (): Parameters<typeof enemyAt> => ["walker", 2.2, 0]);
  const [first, ...others] = warned(...near, ["walker", -1, 0]);
  expect([first, others.length]).toEqual([1, 2]);
  expect(Math.max(...others)).toBeLessThan(1);
});

test("however much is in the air, the hero keeps his arrowhead", () => {
  const overhead = new OverheadSigns();
  const grenade = {
    kind: "grenade",
    x: 5,
    z: 0,
    fromX: 0,
    fromZ: 0,
    time: 0.4,
    duration: 0.75,
    radius: 6,
    damage: 1,
  } as const;
  const far = { x: 9, y: 0, z: 9 };
  const enemies = new Array(20).fill(enemyAt("walker", 1, 0));
  overhead.update(cameraAt(0), hero, 1, {
    enemies,
    blasts: new Array(20).fill(grenade),
    goal: far,
    bossArrival: far,
    gunship: far,
  });
  const { array } = overhead.mesh.geometry.getAttribute("signData");
  expect([...array].filter((_, index) => index % 2 === 0)).toEqual([1, 1, 1, 3, 3, 3, 3, 1, 2, 0]);
});

test("the trail points to the next corner, and fades where it would cross danger or once he is there", () => {
  const trail = new WayTrail();
  const danger = { covers: ({ x }: Point) => x < -2 && x > -3 };
  const headAfter = (frames: number, next?: Point, dt = 0.05) => {
    for (let frame = 0; frame < frames; frame++) trail.update(origin, next, danger, dt);
    return trail.pieces.count > 0 ? placeOf(trail.pieces, 0) : undefined;
  };
  expect(headAfter(1, { x: 20, z: 0 })).toMatchObject({ x: expect.closeTo(5), z: expect.closeTo(0) });
  expect(headAfter(9, { x: 20, z: 5 }, 0)?.z).toBeCloseTo(0); // it stands still while time does
  expect(headAfter(1, { x: 0, z: -4 })).toMatchObject({ x: expect.closeTo(0), z: expect.closeTo(-2.4) });
  expect(headAfter(20)).toBeUndefined();
  expect(headAfter(20, { x: -20, z: 0 })).toBeUndefined();
});
