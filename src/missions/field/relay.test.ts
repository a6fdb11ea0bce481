import { expect, test } from "vitest";
import { createStillStreet, enterWave, placeHero, playStorable, playUntil } from "../../../tests/empty-street";
import { addEnemy, quietRun, relayIn, seatIn } from "../../../tests/radio-fixtures";
import { advanceRelay, relayObjective, relayStatus } from "./relay";

test("seven seconds of link survive a lost connection, and five more bring the gunship", () => {
  const { game, toasts } = createStillStreet();
  const run = game.state;
  playStorable(game, 1);
  expect(run.relay).toBeUndefined();
  enterWave(game, 1);
  playUntil(game, () => run.relay);
  const { x = 0, z = 0 } = run.relay ?? {};
  expect(relayObjective(run)).toMatchObject({ step: "meet", progress: null, target: { x, z } });
  run.player.hp = 50;
  run.player.shield = 0;
  const { score, player } = run;
  const { helicopters } = player;

  placeHero(game, { x: x + 2, z });
  playStorable(game, 7);
  expect(relayObjective(run)).toMatchObject({ step: "hold", seconds: 12, progress: expect.closeTo(7 / 12) });
  expect(relayStatus(run)).toMatch(/^[67]\/12s \/ 3[89]s$/);
  placeHero(game, { x: x + 5, z });
  expect(playUntil(game, () => run.relay?.phase === "expired", 40)).toBeCloseTo(38, 0);
  playStorable(game, 1 / 60);
  expect(run.relay).toMatchObject({ phase: "available", remaining: 45, progress: expect.closeTo(7) });

  placeHero(game, { x, z });
  expect(playUntil(game, () => run.relay?.phase === "complete")).toBeCloseTo(5, 1);
  expect([run.score - score, player.helicopters - helicopters, player.shield]).toEqual([350, 1, 35]);
  expect(player.hp).toBeCloseTo(75);
  expect(toasts.filter((text) => /RELAY|RING|SIGNAL/.test(text))).toEqual([
    "SIDE QUEST / RELAY / EARN A GUNSHIP + FIELD AID",
    "HOLD THE RING CLEAR / 12 SECONDS",
    "RELAY CONNECTION LOST / WORK SAVED / RECONNECT AT THE GOLD RING",
    "HOLD THE RING CLEAR / 12 SECONDS",
    "SIGNAL RESTORED / +1 GUNSHIP / FIELD AID",
  ]);
});

test("an enemy in the ring jams the relay, a ride doesn't, and the deadline caps the link", () => {
  const run = { ...quietRun(), relay: { ...relayIn("linking"), remaining: 0.2 } };
  seatIn(run, "motorcycle");
  const enemy = addEnemy(run, "walker", 3.79);
  advanceRelay(run, 0.1);
  expect([run.relay.progress, relayStatus(run), relayObjective(run)?.step]).toEqual([0, "JAMMED / 1s", "cover"]);
  enemy.x = 3.8;
  expect(advanceRelay(run, 0.5)).toBe("expired");
  expect(run.relay.progress).toBeCloseTo(0.1);
});
