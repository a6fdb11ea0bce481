import { expect, test, vi } from "vitest";
import { createEmptyStreet, mountRide } from "../../../tests/empty-street";
import { defeatFeedback, forgetDamageLog } from "./hurt";

test.each([
  ["story", 34],
  ["overrun", 27.6],
] as const)("a hit of 20 on %s leaves %d shield", (difficulty, shield) => {
  const game = createEmptyStreet({ difficulty });
  game.playerInvulnerable = 0;
  game.hurt(20, "walker");
  expect(game.state.player.shield).toBeCloseTo(shield);
  expect(game.state.player.hp).toBe(100);
  expect(game.state.pacing?.recentDamage).toBeCloseTo((2 * (50 - shield)) / 175);
});

test("neither an invulnerable hero nor a rider is hurt, and nothing is logged", () => {
  const game = createEmptyStreet();
  game.playerInvulnerable = 0.1;
  game.hurt(20, "walker");
  game.playerInvulnerable = 0;
  mountRide(game, "car");
  game.hurt(20, "walker");
  expect(game.state.player).toMatchObject({ hp: 100, shield: 50, vehicle: { armor: 80 } });
  expect(defeatFeedback(game.state).heading).toBe("RECENT DAMAGE UNAVAILABLE");
});

test("a single blow always shows, and of a touch, which hurts in every step, only some does", () => {
  const hurt = vi.fn();
  const game = createEmptyStreet({ watch: { ui: { hurt } } });
  game.playerInvulnerable = 0;
  for (let blow = 0; blow < 10; blow++) game.hurt(12, "wreck");
  expect(hurt).toHaveBeenCalledTimes(10);
  for (let step = 0; step < 100; step++) game.hurt(0.3, "walker");
  expect(hurt.mock.calls.length).toBeLessThan(50);
});

test("the defeat card blames the main source of the last 13 seconds, or none", () => {
  const game = createEmptyStreet();
  const run = game.state;
  game.playerInvulnerable = 0;
  game.hurt(30, "walker");
  run.time = 12.9;
  game.hurt(70, "acid");
  expect(defeatFeedback(run)).toEqual({
    heading: "ACID ATTACK",
    detail: "Acid attack 70 damage / Infected contact 30 damage",
    tip: "Move out of the acid warning area rather than holding your firing position.",
    stock: "Rifle: unlimited / Cells: 3 / Grenades: 4 / Bombs: 2",
    shield: "Shield depleted",
  });
  game.hurt(25, "founder");
  expect(defeatFeedback(run)).toMatchObject({
    heading: "MIXED PRESSURE",
    tip: expect.stringContaining("escape route"),
  });
  run.time = 13;
  expect(defeatFeedback(run).detail).toBe("Acid attack 70 damage / Unidentified damage 25 damage");
  game.hurt(1, "walker");
  expect(defeatFeedback(run).detail).toBe("Acid attack 70 damage / Unidentified damage 25 damage");
  forgetDamageLog(run);
  expect(defeatFeedback(run).detail).toBe("No recent damage was recorded in this session.");
});
