import { expect, test } from "vitest";
import {
  createStillStreet,
  enemyAt,
  enterWave,
  placeHero,
  playStorable,
  playUntil,
  walkHero,
} from "../../../tests/empty-street";
import { completeMissions } from "../../../tests/finished-missions";
import { quietRun } from "../../../tests/radio-fixtures";
import type { WrackfenGame } from "../../core/game";
import type { RunState } from "../../core/run-state";
import { createCampaign } from "../warden/campaign";
import {
  advanceShopRescue,
  createShopRescue,
  type ShopRescueMission,
  shopAlarmTarget,
  shopEntryPoints,
  shopRescueObjective,
} from "./shop-rescue";

const open = () => true;

/** Riverside after the other rescues, with the stockroom still locked. */
function findStockroom(game: WrackfenGame): ShopRescueMission {
  const run = game.state;
  completeMissions(run);
  run.shopRescue = undefined;
  enterWave(game, 3);
  playUntil(game, () => run.shopRescue);
  if (!run.shopRescue) throw new Error("Nobody to rescue");
  return run.shopRescue;
}

test("the shopkeeper is let out in silence and brought home, and then keeps watch", () => {
  const { game, toasts } = createStillStreet({ profile: { unlocked: 1 } });
  const run = game.state;
  run.companion = undefined;
  const shop = findStockroom(game);
  const { quiet } = shopEntryPoints(shop);
  placeHero(game, quiet);
  expect(shopRescueObjective(run)).toMatchObject({ step: "hold", seconds: 7, title: "Bypass the alarm / quiet" });
  expect(playUntil(game, () => shop.phase === "escort")).toBeCloseTo(7, 1);
  expect(game.tracked.shop).toBe(true);
  const last = { x: shop.patient.x, z: shop.patient.z };
  walkHero(game, shop.patient.exit, () => {
    expect(game.supplyAccess.clearRoute(last, shop.patient, 0.2)).toBe(true);
    Object.assign(last, { x: shop.patient.x, z: shop.patient.z });
  });
  const { score, player } = run;
  player.grenade = 4;
  playUntil(game, () => shop.phase === "complete");
  expect([run.score - score, player.grenade, run.lookout !== undefined]).toEqual([900, 5, true]);
  expect(toasts.filter((text) => /STOCKROOM|SHOPKEEPER/.test(text))).toEqual([
    "REQUIRED MISSION / STOCKROOM / EARN 2 GRENADES + 750 SCORE",
    "QUIET RELEASE / SHOPKEEPER FOLLOWING / GREEN EVAC",
    "SHOPKEEPER SAFE / +750 SCORE / +1 GRENADES / +150 BONUS SCORE (STOCK FULL) / ROOFTOP COVER EARNED",
  ]);
});

test("Wobbin's help makes the bypass a second shorter", () => {
  const { game } = createStillStreet({ profile: { unlocked: 1 } });
  const shop = findStockroom(game);
  const { quiet } = shopEntryPoints(shop);
  const { companion } = game.state;
  placeHero(game, quiet);
  Object.assign(companion ?? {}, {
    phase: "active",
    visits: 1,
    x: quiet.x - 0.8,
    z: quiet.z,
    remaining: 20,
    attacks: 5,
  });
  expect(playUntil(game, () => shop.phase === "escort")).toBeCloseTo(6, 1);
  expect(shop.wobbinWork).toBe(2);
});

function atDoor(): RunState & { shopRescue: ShopRescueMission } {
  return { ...quietRun(), shopRescue: createShopRescue({ x: -1.9, z: -2.6 }, { x: 30, z: 0 }) };
}

test("changing the ring starts over, and force draws the six nearest who may hear it", () => {
  const run = atDoor();
  const { shopRescue: shop, player } = run;
  player.x = -3.8; // the quiet ring
  const advance = (steps: number) => Array.from({ length: steps }, () => advanceShopRescue(run, 0.1, open));
  expect(advance(10)).toEqual(["working", ...Array(9).fill(undefined)]);
  player.x = 0; // the loud one
  expect([...advance(1), shop.choice, shop.progress]).toEqual(["working", "force", 0.1]);
  run.zombies = [9, 8, 7, 6, 5, 4, 3, 2].map((id) => enemyAt("walker", 10, id < 4 ? 0 : id, { id }));
  run.zombies.push(enemyAt("brute", 8, 0, { id: 10 }), enemyAt("walker", 30, 0, { id: 11 }));
  expect(advance(19).at(-1)).toBe("opened");
  expect(shop).toMatchObject({ phase: "escort", alarm: 8, alertIds: [2, 3, 4, 5, 6, 7] });
  const drawn = run.zombies.find(({ id }) => id === 2) ?? enemyAt("walker", 0, 0);
  expect(shopAlarmTarget(run, drawn)).toEqual({ x: -1.9, z: -1.5 });
  drawn.x = 3.4;
  expect(shopAlarmTarget(run, drawn)).toBeNull();
  advance(81);
  expect(shop).toMatchObject({ alarm: 0, alertIds: [] });
});

test("in the campaign the door waits for the building", () => {
  const { game } = createStillStreet({ profile: { wardenCampaign: createCampaign() } });
  const shop = findStockroom(game);
  game.state.breach = undefined;
  placeHero(game, shopEntryPoints(shop).force);
  playStorable(game, 3);
  expect(shop).toMatchObject({ phase: "sealed", choice: null });
});
