import { expect, test } from "vitest";
import { openPage } from "./open-page";

const some = expect.toSatisfy((count: number) => count > 0);

/** Runs in the page: throws a grenade, and pauses while its blast and a shot are both in the air. */
async function pauseMidFight() {
  const { game } = window;
  game.playerInvulnerable = 60;
  game.action("grenade");
  do {
    game.fire();
    await new Promise(requestAnimationFrame);
  } while (game.blasts.length > 0);
  game.pause();
}

/** Runs in the page: the street without the menu over it. */
async function picture() {
  await new Promise(requestAnimationFrame);
  window.game.graphics.update(0, 0);
  return document.querySelector<HTMLCanvasElement>("#game canvas")?.toDataURL();
}

test("a fight compiles no shader, stands still in a pause, and finishes after it", async () => {
  const tab = await openPage({
    scene: "horde",
    size: { width: 320, height: 180 },
    settings: { controlMode: "advanced", autoFire: false },
  });
  const drawn = () => tab.page.evaluate(() => window.game.graphics.diagnostics());
  await tab.until(() => !window.game.graphics.preparing);
  const { programs } = await drawn();

  await tab.page.evaluate(pauseMidFight);
  const paused = await tab.page.evaluate(picture);
  await tab.page.waitForTimeout(1000);
  expect(await tab.page.evaluate(picture)).toBe(paused);
  expect(await drawn()).toMatchObject({ clouds: some, particles: some, marks: some, combat: { tracers: some } });
  expect((await tab.state()).kills).toBeGreaterThan(0);

  await tab.page.evaluate(() => {
    const { game } = window;
    game.state.zombies.length = 0; // jostled by the crowd, he would keep kicking up new clouds
    game.buildPhysics();
    game.action("resume");
  });
  await tab.play(0.3);
  expect(await drawn()).toMatchObject({ clouds: some, combat: { tracers: 0 } });
  await tab.play(1.2);
  expect(await drawn()).toMatchObject({ clouds: 0, programs });
  expect(tab.errors).toEqual([]);
});
