import { expect, test, vi } from "vitest";
import { createEmptyStreet, createStillStreet, enemyAt, placeHero, playUntil } from "../../../tests/empty-street";
import { advance, createHeadlessGame, steer } from "../../app/quiet/headless";
import { createRun, type RunState } from "../run-state";
import { RecordPickup, type RecordSite, recordIds } from "./street-records";

const sites: RecordSite[] = [
  { id: "velloran-work-order", panel: { x: 0, z: 3.5 }, stand: { x: 0, z: 5 } },
  { id: "quarro-receipt", panel: { x: 1, z: 3.5 }, stand: { x: 1, z: 5 } },
];

/** The hero on the first stand; a wall runs along x = 3. */
function atStand() {
  const run: RunState = { ...createRun(), phase: "playing" };
  const pickup = new RecordPickup();
  const hold = (scans: number, dt = 0.1) =>
    Array.from({ length: scans }, () =>
      pickup.advance(run, sites, dt, { clear: (from, to) => from.x < 3 === to.x < 3, visible: () => true }),
    ).filter(Boolean);
  return { run, pickup, hold };
}

test("every record hangs in its district", () => {
  const placed = [0, 1, 2, 3, 4].map((district) =>
    createHeadlessGame({ district }).memoryLocations.map(({ id }) => id),
  );
  expect(placed).toEqual([recordIds.slice(0, 2), recordIds.slice(2, 4), recordIds.slice(4), [], []]);
});

test("a record takes 1.2 s however long the steps, and the next one waits 8 s", () => {
  const { hold, run } = atStand();
  run.zombies = [enemyAt("walker", 6, 5), enemyAt("founder", 1, 5)];
  expect([hold(11, 0.5), hold(1)]).toEqual([[], ["velloran-work-order"]]);
  expect([hold(90), hold(3)]).toEqual([[], ["quarro-receipt"]]);
});

test.each<[string, (run: RunState) => void, boolean]>([
  ["an infected in the open", (run) => run.zombies.push(enemyAt("walker", -6, 5)), true],
  ["a step away", (run) => Object.assign(run.player, { x: -1.4 }), true],
  ["a ride", (run) => Object.assign(run.player, { vehicle: { kind: "car", armor: 1, time: 1 } }), false],
])("%s ends the hold", (_, disturb, guided) => {
  const { hold, run, pickup } = atStand();
  hold(6);
  expect(pickup.guidance(run)).toMatchObject({ title: "VELLORAN AUTO / WORK ORDER", progress: expect.closeTo(0.5) });
  disturb(run);
  expect([hold(20), pickup.progress, pickup.guidance(run) !== null]).toEqual([[], 0, guided]);
});

test("whoever walks up to a record as far as its wall reads it there", () => {
  const { game } = createStillStreet();
  const { panel } = game.memoryLocations[0];
  placeHero(game, { x: panel.x, z: panel.z + 5 });
  steer(game, { x: 0, z: -1 });
  playUntil(game, () => game.state.missionMemories, 5);
  expect(game.state.player.z - panel.z).toBeLessThan(0.1);
});

test("a record found in the street is announced and stays found in later runs", () => {
  const toast = vi.fn();
  const game = createEmptyStreet({ watch: { ui: { toast }, graphics: { companionVisible: () => true } } });
  const { stand } = game.memoryLocations[0];
  game.playerBody.setPosition({ x: stand.x, y: stand.z });
  advance(game, 1.4);
  expect(toast).toHaveBeenCalledWith("RECORD FOUND / THE LITTLE HELPER / JOURNAL", -1);
  game.reset(0, true);
  expect([game.state.memories, game.state.missionMemories]).toEqual([["velloran-work-order"], undefined]);
});
