import { expect, test, vi } from "vitest";
import { createStillStreet, enemyAt, playStorable, standEnemy, standRow } from "../../../tests/empty-street";
import { createHeadlessGame } from "../../app/quiet/headless";
import { createRun } from "../../core/run-state";
import type { Enemy } from "../enemies/enemy";
import {
  damageFuelDrum,
  drumOnRay,
  type FuelDrum,
  pickFuelDrumTarget,
  updateBurningDrums,
} from "../hazards/fuel-drums";

const clear = () => true;
const lost = (enemy: Enemy) => enemy.maxHp - enemy.hp;
const crowd = (count: number, z = 0) => Array.from({ length: count }, () => enemyAt("walker", 1, z));

function drumAt(z: number, fields: Partial<FuelDrum> = {}): FuelDrum {
  return { id: 0, x: 0, z, hp: 55, phase: "sealed", fuse: 0, ...fields };
}

test("a grenade kills a whole crowd and spares the hero; acid doesn't", () => {
  const { game } = createStillStreet();
  const { player } = game.state;
  for (const enemy of standRow(game, 6, { x: 2, z: 3 })) enemy.hp = 200;
  game.queueBlast(0, 5, 0.5, 6, 260, "grenade", player);
  playStorable(game, 0.45);
  expect(game.state.kills).toBe(0);
  playStorable(game, 0.1);
  expect([game.state.kills, game.blasts, player.shield]).toEqual([6, [], 50]);
  game.queueBlast(2.4, 5, 0.01, 2.5, 20, "acid");
  game.updateBlasts(0.02);
  expect(player.shield).toBe(30);
});

test.each([
  ["grenade", 100],
  ["rocket", 0],
] as const)("behind a wall a %s deals %i", (kind, damage) => {
  const { game } = createStillStreet();
  const walker = standEnemy(game, "walker", { x: 0, z: -3 });
  game.wallSight.setWalls([{ x: 0, z: -1, w: 4, d: 1 }]);
  game.queueBlast(0, 0, 0.01, 5, 100, kind);
  game.updateBlasts(0.02);
  expect(lost(walker)).toBe(damage);
});

test("a focused rocket on a plasma mark hits harder and arcs once", () => {
  const { game, toasts } = createStillStreet();
  const brute = standEnemy(game, "brute", { x: 0, z: -8 });
  const walkers = standRow(game, 3, { x: 2, z: -8 });
  game.state.plasmaCombo = { target: brute.id, until: 4, readyAt: 0 };
  const rocket = { x: 0, z: -8, time: 0.01, radius: 5, damage: 100, kind: "rocket" } as const;
  game.blasts.push({ ...rocket }, { ...rocket, focused: true });
  game.updateBlasts(0.02);
  expect([brute, ...walkers].map(lost)).toEqual([350, 320, 320, 200]);
  expect(toasts).toEqual(["PLASMA + ROCKET / ARC BURST"]);
});

test("a drum takes three hits and a crowd of six", () => {
  const drum = drumAt(0);
  const hit = (hostiles: number) => [damageFuelDrum(drum, 600, crowd(hostiles), clear), drum.hp];
  expect([hit(6), hit(6), hit(5), hit(6), hit(6)]).toEqual([
    [false, 35],
    [false, 15],
    [false, 1],
    [true, 0],
    [false, 0],
  ]);
  expect(drum).toMatchObject({ phase: "burning", fuse: 1.2 });
});

test("two drums explode in a step; the third waits, and holds if the crowd is gone", () => {
  const drums = [0, 1, 2].map((z) => drumAt(z, { hp: 0, phase: "burning", fuse: 0.05 }));
  expect(updateBurningDrums(drums, Number.NaN, crowd(6), clear)).toEqual([]);
  expect(updateBurningDrums(drums, 0.1, crowd(6), clear)).toEqual(drums.slice(0, 2));
  expect(updateBurningDrums(drums, 0.1, crowd(5), clear)).toEqual([]);
  expect(drums[2]).toMatchObject({ phase: "sealed", hp: 1, fuse: 0 });
});

test("a drum's life: lit, exploded, its neighbour after it, and the fire burnt out", () => {
  const { game } = createStillStreet();
  const run = game.state;
  const drums = [drumAt(-2, { hp: 5 }), drumAt(-7, { id: 1, hp: 15 })];
  run.fuelDrums = drums;
  const [halfway, onRim] = [standEnemy(game, "walker", { x: 4.5, z: -2 }), standEnemy(game, "walker", { x: 9, z: -2 })];
  standRow(game, 6, { x: -2, z: -7 });
  const damage = vi.spyOn(game, "damageEnemy");
  game.damageDrum(drums[0], 36);
  playStorable(game, 1.25);
  expect([lost(halfway), lost(onRim), run.player.shield]).toEqual([368, 0, 32]);
  expect([drums[0].phase, drums[1].phase, run.groundFire?.patches.length]).toEqual(["spent", "burning", 13]);
  playStorable(game, 6.5);
  expect([drums[1].phase, run.groundFire]).toEqual(["spent", { patches: [], tick: 0 }]);
  expect(damage.mock.calls.some(([, amount]) => Math.abs(amount - 9.6) < 1e-9)).toBe(true);
});

test("a shot meets the nearest unspent drum; automatic aim only one that can't reach the hero", () => {
  const drums = [drumAt(9), drumAt(3, { phase: "spent" }), drumAt(6, { x: 0.5 }), drumAt(-2)];
  const origin = { x: 0, z: 0 };
  expect([0, 0.1].map((width) => drumOnRay(drums, origin, 0, 20, width)?.along)).toEqual([9, 6]);
  const pick = (fuelDrums: FuelDrum[], zombies: Enemy[]) =>
    pickFuelDrumTarget({ ...createRun(), fuelDrums, zombies }, 24, clear, clear)?.z;
  expect(pick([drumAt(16)], crowd(6, 17))).toBe(16);
  expect(pick([drumAt(15)], crowd(6, 17))).toBeUndefined();
  expect(pick([drumAt(20), drumAt(12)], crowd(6, 22))).toBeUndefined();
  expect(pick([drumAt(16)], [...crowd(6, 17), ...crowd(1, 6)])).toBeUndefined();
});

test.each([0, 1, 2, 3, 4])("district %i has its drums, hazards, alley and rack", (district) => {
  const game = createHeadlessGame({ district });
  expect([game.state.fuelDrums?.length, game.hazardSites.length, game.shortcutWalls.length]).toEqual([8, 6, 4]);
  expect(game.kickRackBody).toBeDefined();
});
