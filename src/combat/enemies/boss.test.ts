import { expect, test, vi } from "vitest";
import { createHordeStreet, enemyAt, placeHero, playStorable, playUntil } from "../../../tests/empty-street";
import { completeMissions } from "../../../tests/finished-missions";
import type { WrackfenGame } from "../../core/game";
import { type Point, planarDistance } from "../../core/geometry";
import { createRun, killQuota, type RunState } from "../../core/run-state";
import { bossArrivalConfig, stageBossArrival } from "./boss";

const open = () => true;

function reachFinale(run: RunState): RunState {
  run.phase = "playing";
  run.wave = 4;
  run.pacing = undefined;
  run.kills = run.waveKills = killQuota(run.district, run.wave);
  return completeMissions(run);
}

/** Leaves none of the boss's places in the picture. */
function zoomIn({ graphics }: WrackfenGame): void {
  const { position, matrixWorldInverse, projectionMatrix } = graphics.camera;
  const elements = Array.from(projectionMatrix.elements, (entry, place) => (place < 8 ? 10 * entry : entry));
  vi.spyOn(graphics, "camera", "get").mockReturnValue({ position, matrixWorldInverse, projectionMatrix: { elements } });
}

test("the boss arrives 3 s after its mark, on the mark, and brings the reserves once", () => {
  const game = createHordeStreet();
  const toast = vi.fn();
  game.ui.toast = toast;
  const run = reachFinale(game.state);
  playUntil(game, () => run.bossArrival);
  const { x, z } = run.bossArrival ?? run.player;
  expect(planarDistance({ x, z }, run.player)).toBeGreaterThan(15.9);
  expect(playUntil(game, () => run.bossSpawned)).toBeCloseTo(3, 1);
  expect(run).toMatchObject({ zombies: [{ kind: "boss", x, z }], bossArrival: undefined, bossReservesGranted: true });
  const arrivedAt = run.time;
  playUntil(game, () => run.time > arrivedAt + 3.5);
  expect(toast.mock.calls.filter(([text]) => text.startsWith("FINAL STAND"))).toHaveLength(1);
});

test.each<[string, (run: RunState, mark: Point) => void]>([
  ["the hero comes within 10 m", (run, mark) => Object.assign(run.player, { z: mark.z - 9.9 })],
  ["the hero runs beyond 30 m", (run, mark) => Object.assign(run.player, { z: mark.z - 30.1 })],
  ["an enemy stands on it at the end", (run, mark) => run.zombies.push(enemyAt("walker", mark.x + 2.3, mark.z))],
])("the mark moves when %s", (_name, disturb) => {
  const run = reachFinale(createRun());
  const stage = (dt: number) => stageBossArrival(run, dt, open, open, { zombies: run.zombies });
  expect([stage(0.1), stage(2.9)]).toEqual(["marked", "waiting"]);
  const mark = { x: 0, z: 21 };
  expect(run.bossArrival).toMatchObject(mark);
  disturb(run, mark);
  expect(stage(0.2)).toBe("marked");
  expect(run.bossArrival).not.toMatchObject(mark);
});

test("a mark stays when the hero runs on behind a house and it leaves the picture", () => {
  const game = createHordeStreet();
  const run = reachFinale(game.state);
  playUntil(game, () => run.bossArrival);
  const { x, z } = run.bossArrival ?? run.player;
  const { cells } = game.supplyAccess;
  const corner = cells.find((cell) => {
    const distance = planarDistance(cell, { x, z });
    return distance > 12 && distance < 28 && !game.supplyAccess.leadsStraight(cell, { x, z });
  });
  placeHero(game, corner ?? { x, z });
  zoomIn(game);
  expect(playUntil(game, () => run.bossSpawned)).toBeCloseTo(3, 1);
  expect(run.zombies).toMatchObject([{ kind: "boss", x, z }]);
});

test("the boss never arrives on top of somebody, however long that takes, and comes as soon as a mark stays free", () => {
  const game = createHordeStreet();
  const run = reachFinale(game.state);
  const wait = (seconds: number, crowd: (mark: Point) => void) => {
    for (let left = seconds; left > 0 && !run.bossSpawned; left -= 0.1) {
      if (run.bossArrival) crowd(run.bossArrival);
      game.updateFinale(0.1);
    }
  };
  wait(12, ({ x, z }) => run.zombies.splice(0, 1, enemyAt("walker", x, z)));
  expect(run.bossSpawned).toBe(false);
  wait(4, () => run.zombies.splice(0, 1));
  expect(run.bossSpawned).toBe(true);
});

test.each([
  [3.5, true],
  [4.5, false],
])("a boss whose mark is taken for %d s too long still arrives on it: %s", (seconds, arrives) => {
  const game = createHordeStreet();
  const run = reachFinale(game.state);
  const wait = (time: number) => {
    for (let left = time; left > 0; left -= 0.1) game.updateFinale(0.1);
  };
  wait(0.1);
  const { x, z } = run.bossArrival ?? run.player;
  run.zombies = [enemyAt("walker", x, z)];
  wait(bossArrivalConfig.arrival + seconds);
  run.zombies = [];
  wait(0.2);
  expect(run.zombies.some((boss) => boss.x === x && boss.z === z)).toBe(arrives);
});

test.each([
  ["when he is overdue", false],
  ["no sooner for a wait that a mission has ended", true],
])("the boss comes from outside a picture that shows none of its places, %s", (_, isInterrupted) => {
  const game = createHordeStreet();
  zoomIn(game);
  const run = reachFinale(game.state);
  if (isInterrupted) {
    playUntil(game, () => game.finaleWait > 4);
    const { relay } = run;
    run.relay = undefined;
    playStorable(game, 0.1);
    run.relay = relay;
  }
  expect(playUntil(game, () => run.bossArrival)).toBeGreaterThan(4.9);
  expect(playUntil(game, () => run.bossSpawned)).toBeCloseTo(3, 1);
});

test("the boss waits while the hero has only one way out, however long", () => {
  const run = reachFinale(createRun());
  const southwards = (from: Point, to: Point) => to.z - from.z > 5.9;
  expect(stageBossArrival(run, 0.1, open, open, { escape: southwards, overdue: true })).toBe("waiting");
  expect(run.bossArrival).toBeUndefined();
});
