import { expect, test } from "vitest";
import { createHeadlessGame } from "../src/app/quiet/headless";
import { brokenRule } from "../src/core/saves/valid-run";
import { Bot } from "./bot";
import { scenes } from "./scenes";

const variants = Object.keys(scenes).filter((name) => name.startsWith("building-") && name !== "building-door");
const longest = 180; // s inside

test.each(variants)("%s is played from the door to its reward, also across a reload", async (name) => {
  const atDoor = scenes[name]();
  Object.assign(atDoor.breach ?? {}, { phase: "available", interior: undefined, checkpoint: undefined });
  const game = createHeadlessGame({ started: false });
  game.restoreRun(atDoor);
  const { time } = game.state;
  const bot = new Bot(game);

  for (let second = 0; second < longest && !game.state.breach?.rewarded; second++) {
    await bot.play(1);
    expect(brokenRule(JSON.parse(JSON.stringify(game.state)))).toBeUndefined();
    if (second !== 12) continue;
    const { clock = 0 } = game.state.breach?.interior ?? {};
    game.action("save-exit");
    expect(game.state.phase).toBe("ready");
    game.action("continue");
    await bot.play(0.1);
    expect(game.state.breach?.interior?.clock).toBeCloseTo(clock + 0.1);
  }

  const { breach } = game.state;
  expect(breach).toMatchObject({ phase: "complete", rewarded: true });
  expect(breach?.interior?.clock).toBeLessThan(longest);
  if (name === "building-lab") expect(breach?.interior?.objective).toBe(4);
  expect(game.state.time - time).toBeLessThan(1.01); // what was left of the last second
});
