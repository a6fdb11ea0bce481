import { expect, test } from "vitest";
import { openPage } from "./open-page";

/** Runs in the page. */
function look() {
  const { state, graphics } = window.game;
  const vitals = document.querySelector("#ui .vitals");
  const { programs } = graphics.diagnostics();
  return { time: state.time, hud: vitals && getComputedStyle(vitals).visibility, programs };
}

/** Runs in the page: lets seconds of the finisher pass without drawing them, which would take minutes. */
function skip(seconds: number) {
  const { state, graphics } = window.game;
  for (let passed = 0; passed < seconds; passed += 0.05) {
    graphics.renderPlayer(state.player, 0, false, true, state.zombies, 0.05);
  }
}

/** Runs in the page: whether the next frame shows the names and dangers over the street's enemies. */
function drawsWarnings(): Promise<boolean> {
  const { graphics } = window.game;
  const { threats } = Reflect.get(graphics, "layers");
  return new Promise((resolve) => {
    Reflect.get(graphics, "scene").onBeforeRender = () => resolve(threats.root.visible);
  });
}

test("a saw kill in an alley holds the street still and is seen close up, without the HUD and without a new shader", async () => {
  const tab = await openPage({ scene: "alley", size: { width: 320, height: 180 } });
  await tab.until(() => document.querySelector('canvas[data-alley-closeup="true"]'));
  const lunge = await tab.page.evaluate(look);
  expect(lunge.hud).toBe("hidden");
  await tab.page.evaluate(skip, 1.4);
  expect(await tab.page.evaluate(drawsWarnings)).toBe(false);
  expect(await tab.page.evaluate(look)).toEqual(lunge);
  await tab.page.evaluate(skip, 1.6);
  await tab.until(() => document.querySelector('canvas[data-alley-closeup="false"]'));
  expect(await tab.page.evaluate(drawsWarnings)).toBe(true);
  expect(await tab.page.evaluate(look)).toMatchObject({ hud: "visible", programs: lunge.programs });
  await tab.play(0.1);
  expect(tab.errors).toEqual([]);
});
