import { expect, test, vi } from "vitest";
import {
  createStillStreet,
  enterWave,
  mountRide,
  placeHero,
  playStorable,
  playUntil,
  reopen,
  standEnemy,
  walkHero,
} from "../../../tests/empty-street";
import { completeMissions } from "../../../tests/finished-missions";
import { steer } from "../../app/quiet/headless";
import { createCompanion } from "../../combat/companion/companion";
import type { WrackfenGame } from "../../core/game";
import { type Point, planarDistance } from "../../core/geometry";
import { memoryStorage } from "../../core/saves/storage";
import { createRelay, relayConfig } from "../field/relay";
import { workSight } from "../kit/work";
import { convoyObjective, convoyProgress, isValidConvoy } from "./convoy";
import { type ConvoyMission, convoyConfig, convoyGate } from "./convoy-road";

/** Ironworks with the specialist at home and a relay near one end of the only open lane. */
function findConvoy(game: WrackfenGame): ConvoyMission {
  const run = game.state;
  completeMissions(run);
  run.convoy = undefined;
  run.relay = { ...createRelay(0, -28), phase: "complete", progress: relayConfig.seconds };
  enterWave(game, 3);
  playUntil(game, () => run.convoy);
  if (!run.convoy) throw new Error("No convoy");
  return run.convoy;
}

/** Stands beside the transport, on its right. */
function keepPace(game: WrackfenGame, { x, z }: Point): void {
  placeHero(game, { x: x + 2.5, z });
}

/** The rescue driver has just set off northwards through the crossing. */
function sendDriver(hero: Point): WrackfenGame {
  const { game } = createStillStreet({ district: 1 });
  const run = game.state;
  const route: [Point, Point] = [
    { x: 0, z: 2 },
    { x: 0, z: -38 },
  ];
  run.driver = { phase: "driving", route, progress: 0, warning: 0, scan: 3, blocked: false, hitIds: [] };
  run.companion = undefined;
  placeHero(game, hero);
  return game;
}

test("the barrier goes up behind the rescue driver's car, which is called off only where nobody sees it", () => {
  const seen = sendDriver({ x: 0, z: -8 }); // in his way
  expect(() => findConvoy(seen)).toThrow("Still waiting");
  expect(seen.state.driver).toMatchObject({ phase: "driving", blocked: true });
  placeHero(seen, { x: 6, z: -8 });
  findConvoy(seen);
  expect(seen.state.driver?.phase).toBe("spent");

  const unseen = sendDriver({ x: 38, z: 0 });
  unseen.state.companion = { ...createCompanion(0), phase: "active", x: 0, z: -4, remaining: 30, attacks: 9 };
  vi.spyOn(unseen, "updateCompanion").mockReturnValue();
  findConvoy(unseen);
  expect(unseen.state.driver?.phase).toBe("ready");

  const ridden = sendDriver({ x: 38, z: 0 });
  mountRide(ridden, "caddy"); // the driver waits for a hero on foot
  findConvoy(ridden);
  expect(ridden.state.driver?.phase).toBe("ready");
});

test("no barrier goes up under a ride, but a hero on foot needn't step aside", () => {
  const { game } = createStillStreet({ district: 1 });
  placeHero(game, { x: 1, z: 2 });
  mountRide(game, "caddy");
  expect(() => findConvoy(game)).toThrow("Still waiting");
  game.exitVehicle();
  placeHero(game, { x: 1, z: 2 });
  expect(convoyGate(findConvoy(game))).toMatchObject({ x: 0, z: 0 });
});

test("the convoy is led through its barrier to the exit, and ways go round it there, also after a reload", () => {
  const storage = memoryStorage();
  const { game, toasts } = createStillStreet({ district: 1, storage });
  const run = game.state;
  run.companion = undefined;
  const convoy = findConvoy(game);
  const [start, gate, exit] = convoy.route;
  expect([planarDistance(start, gate), planarDistance(gate, exit ?? gate), gate]).toEqual([27, 30, { x: 0, z: 0 }]);

  placeHero(game, { x: 0, z: start.z - 4.5 * Math.sign(start.z) });
  playStorable(game, 0.5);
  expect([convoy.phase, convoyObjective(run)?.step]).toEqual(["waiting", "meet"]);
  keepPace(game, convoy);
  playStorable(game, 1 / 60);
  expect([convoy.phase, game.tracked.convoy]).toEqual(["escort", true]);
  expect(playUntil(game, () => convoy.blocked === "distance")).toBeCloseTo(9.68 / 2.8, 1);
  keepPace(game, convoy);
  const enemy = standEnemy(game, "walker", { x: convoy.x - 5, z: convoy.z });
  playStorable(game, 1);
  expect(convoyObjective(run)?.title).toBe("Clear the road for the convoy");
  run.zombies = run.zombies.filter((other) => other !== enemy);
  for (let rest = 0; rest < 3; rest++) {
    keepPace(game, convoy);
    playStorable(game, 3);
  }
  expect(planarDistance(convoy, gate)).toBeCloseTo(5.3);

  const { console } = convoyGate(convoy);
  expect(convoyObjective(run)).toMatchObject({ step: "fetch", target: console, seconds: 6 });
  walkHero(game, { x: console.x, z: console.z + 1 });
  expect(playUntil(game, () => convoy.gate?.open)).toBeLessThan(6.1);
  while (convoy.next < 3) {
    keepPace(game, convoy);
    playStorable(game, 0.5);
  }
  expect(convoyProgress(convoy)).toBe(1);
  const { score, player } = run;
  player.helicopters = 2;
  expect(game.supplyAccess.contains(convoy.x, convoy.z)).toBe(true);
  playUntil(game, () => convoy.phase === "complete");
  for (const street of [game, reopen(storage)]) {
    const past = { x: convoy.x, z: convoy.z - 6 };
    expect(street.supplyAccess.contains(convoy.x, convoy.z)).toBe(false);
    expect(street.supplyAccess.route({ x: convoy.x, z: convoy.z + 6 }, past)?.length).toBeGreaterThan(2);
  }
  expect([run.score - score, player.helicopters, run.driver !== undefined]).toEqual([2000, 2, true]);
  expect(toasts.filter((text) => /CONVOY|BARRIER/.test(text))).toEqual([
    "SIDE QUEST / CONVOY / EARN 1 GUNSHIP + 1500 SCORE",
    "CONVOY MOVING / STAY CLOSE AND CLEAR THE ROAD",
    "EVACUATION BARRIER OPEN / KEEP THE CONVOY MOVING",
    "CONVOY AT EXIT / HOLD THE ROAD CLEAR",
    "CONVOY SAFE / +1500 SCORE / +500 BONUS SCORE (STOCK FULL) / RESCUE DRIVER EARNED",
  ]);
});

test("Wobbin opens the barrier in half the time", () => {
  const { game } = createStillStreet({ district: 1 });
  const { companion } = game.state;
  const convoy = findConvoy(game);
  const { console } = convoyGate(convoy);
  convoy.phase = "escort";
  placeHero(game, console);
  const beside = { x: console.x, z: console.z + 1 };
  Object.assign(companion ?? {}, { phase: "active", visits: 1, ...beside, remaining: 20, attacks: 5 });
  expect(playUntil(game, () => convoy.gate?.open)).toBeCloseTo(3, 1);
});

test("from behind the closed barrier the tracker leads round it, to the infected and to the panel", () => {
  const { game } = createStillStreet({ district: 1 });
  const convoy = findConvoy(game);
  const { console } = convoyGate(convoy);
  const ahead = -Math.sign(convoy.z);
  convoy.phase = "escort";
  convoy.z = -6 * ahead;
  const shown = (hero: Point) => {
    placeHero(game, hero);
    playStorable(game, 1 / 60);
    const card = convoyObjective(game.state, workSight(game));
    const route = game.rescueNavigator.update(game.state.time, hero, card);
    return [card?.step, route && route.points.length > 2 ? "round" : "straight on"];
  };
  expect(shown({ x: 0.8 * console.x, z: 0.8 * ahead })).toEqual(["fetch", "round"]);
  standEnemy(game, "walker", { x: 2, z: convoy.z });
  expect(shown({ x: 0, z: 3 * ahead })).toEqual(["cover", "round"]);
});

test("neither the hero nor the horde passes through transport and barrier, also after a reload", () => {
  const storage = memoryStorage();
  const { game } = createStillStreet({ district: 1, storage });
  findConvoy(game);
  game.saveCheckpoint();
  for (const street of [game, reopen(storage)]) {
    street.playerInvulnerable = 60;
    const { convoy, player } = street.state;
    if (!convoy) throw new Error("No convoy");
    for (const { x, z } of [convoy.route[1], convoy]) {
      placeHero(street, { x, z: z + 4 });
      const enemy = standEnemy(street, "walker", { x: x + 0.9, z: z - 4 });
      for (let steps = 0; steps < 120; steps++) {
        steer(street, { x: 0, z: -1 });
        street.enemyBodies.get(enemy.id)?.setLinearVelocity({ x: 0, y: 3 });
        playStorable(street, 1 / 60);
      }
      expect(player.z).toBeGreaterThan(z);
      expect(enemy.z).toBeLessThan(z);
      street.state.zombies = [];
      street.buildPhysics();
    }
  }
});

test("a motorcycle that meets the transport almost head-on rolls on along it", () => {
  const { game } = createStillStreet({ district: 1 });
  const { x, z } = findConvoy(game);
  placeHero(game, { x, z: z + 5 });
  mountRide(game, "motorcycle", Math.PI);
  steer(game, { x: 0.2, z: -1 });
  playStorable(game, 3);
  expect(game.state.player.z).toBeLessThan(z);
});

const route = [
  { x: 0, z: 27 },
  { x: 0, z: 0 },
  { x: 0, z: -30 },
];
const waiting = { phase: "waiting", x: 0, z: 27, angle: Math.PI, route, next: 1, progress: 0, blocked: "" };
const shut = { ...waiting, gate: { progress: 0, open: false } };
const { seconds, gateSeconds } = convoyConfig;
const passed = { ...waiting, phase: "escort", z: -10, next: 2, gate: { progress: gateSeconds, open: true } };

test.each<[boolean, object]>([
  [true, waiting],
  [true, shut],
  [true, passed],
  [false, { ...passed, x: 1 }],
  [false, { ...passed, progress: 1 }],
  [false, { ...passed, gate: { progress: 5, open: false } }],
  [false, { ...passed, gate: { progress: 5, open: true } }],
  [false, { ...passed, gate: null }],
  [false, { ...shut, z: 20 }],
  [false, { ...shut, next: 1.5 }],
  [false, { ...shut, route: [...route, route[2]] }],
  [true, { ...passed, phase: "complete", z: -30, next: 3, progress: seconds }],
  [false, { ...passed, phase: "complete", z: -29, next: 3, progress: seconds }],
])("%s: %j can be stored", (valid, record) => {
  expect(isValidConvoy(record)).toBe(valid);
});
