import { expect, test } from "vitest";
import {
  createStillStreet,
  enemyAt,
  mountRide,
  playStorable,
  playUntil,
  reopen,
  standEnemy,
} from "../../../tests/empty-street";
import { createRun } from "../../core/run-state";
import { memoryStorage } from "../../core/saves/storage";
import type { Enemy } from "../enemies/enemy";
import { advanceHolyChain, type HolyChainState, isValidHolyChain } from "./holy-chain";

/** A rider at the origin whose chain is ready. */
function riderAmong(district: number, ...zombies: Enemy[]) {
  const run = Object.assign(createRun(district), { phase: "playing", zombies });
  const chain: HolyChainState = { cooldown: 0, scan: 0 };
  Object.assign(run.player, { x: 0, z: 0, vehicle: { kind: "motorcycle", armor: 9, time: 9, chain } });
  const view = { clear: true, onScreen: true };
  const sight = () => view.clear;
  return { chain, view, step: () => advanceHolyChain(run, 0.1, sight, () => view.onScreen) };
}

test("the chain strikes the nearest heavy kind once, and a reload doesn't repeat the blow", () => {
  const storage = memoryStorage();
  const { game, toasts } = createStillStreet({ storage });
  const { player } = game.state;
  mountRide(game, "motorcycle");
  const spared = [
    standEnemy(game, "walker", { x: player.x - 3, z: player.z }),
    standEnemy(game, "charger", { x: player.x, z: player.z - 7 }),
  ];
  const brute = standEnemy(game, "brute", { x: player.x + 5, z: player.z });
  expect(playUntil(game, () => player.vehicle?.chain?.attack)).toBeCloseTo(1.2, 1);
  expect(toasts).toContain("EMBERWAKE / HOLY CHAIN");
  expect(playUntil(game, () => brute.stagger)).toBeCloseTo(0.33, 1);
  expect([brute, ...spared].map(({ hp, maxHp }) => maxHp - hp)).toEqual([280, 0, 0]);

  const later = reopen(storage);
  const chain = later.state.player.vehicle?.chain;
  expect(chain?.attack).toMatchObject({ target: brute.id, struck: true });
  expect(playUntil(later, () => !chain?.attack)).toBeCloseTo(0.53, 1);
  playStorable(later, 0.2);
  expect(chain?.cooldown).toBeCloseTo(6.93, 1);
  expect(later.state.zombies.find(({ id }) => id === brute.id)?.hp).toBe(brute.hp);
});

test("a target is picked within the range and held half a metre beyond it", () => {
  const charger = enemyAt("charger", 10.2, 0);
  const { chain, step } = riderAmong(2, charger);
  expect(step()).toBeUndefined();
  charger.x = 10;
  expect([step()?.kind, step()?.kind]).toEqual([undefined, "windup"]);
  charger.x = 10.5;
  expect([step(), step(), step(), step()].at(-1)).toEqual({ kind: "strike", target: charger, damage: 620 });
  charger.x = 11;
  step();
  expect(chain.attack?.x).toBe(10.5);
});

test.each([
  [{ hp: 0 }, {}],
  [{ x: 8.6 }, {}],
  [{}, { clear: false }],
  [{}, { onScreen: false }],
])("a wind-up that loses its target (%j, %j) frees the chain within 2 s", (change, lostView) => {
  const boss = enemyAt("boss", 8, 0);
  const { chain, view, step } = riderAmong(0, boss);
  expect(step()?.kind).toBe("windup");
  Object.assign(boss, change);
  Object.assign(view, lostView);
  expect(step()).toBeUndefined();
  expect(chain).toMatchObject({ attack: undefined, cooldown: 2 });
});

const attack = { target: 1, x: 0, z: 0, elapsed: 0.4, struck: true };

test.each([
  [{ attack }, true],
  [{ cooldown: 8.1 }, false],
  [{ scan: Number.NaN }, false],
  [{ attack: null }, false],
  [{ attack: { ...attack, struck: false } }, false],
  [{ attack: { ...attack, elapsed: 0.3 } }, false],
  [{ attack: { ...attack, target: 0 } }, false],
  [{ attack: { ...attack, x: 50 } }, false],
])("a stored chain with %j is accepted: %s", (fields, valid) => {
  expect(isValidHolyChain({ cooldown: 1, scan: 0, ...fields })).toBe(valid);
});
