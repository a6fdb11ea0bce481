import { expect, test } from "vitest";
import type { Tab } from "../../tools/browser/tab";
import { openPage, pressIsOver } from "./open-page";

/** Runs in the page: two drawn frames. */
const frames = (tab: Tab) =>
  tab.page.evaluate(() => new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn))));

const cost = (tab: Tab) =>
  tab.page.evaluate(() => {
    const { drawCalls, geometries, textures, programs } = window.game.graphics.diagnostics();
    return { drawCalls, geometries, textures, programs };
  });

const enter = (tab: Tab) => tab.page.evaluate(() => window.game.openBreach());

async function leave(tab: Tab): Promise<void> {
  await tab.page.evaluate(() => window.game.breachView?.action("retreat"));
  await frames(tab);
}

/** Runs in the page: kills somebody with each weapon, and with a sword at last. */
async function useEveryWeapon() {
  const { state, breachView } = window.game;
  const interior = state.breach?.interior;
  if (!interior || !breachView) throw new Error("The hero is in no building");
  const rack = { shotgun: 9, machinegun: 9, plasma: 9, saber: 9, rocket: 9, axe: 9, sword: 9, mace: 9 };
  state.weaponRack = { ...state.weaponRack, ...rack, chainsaw: 9, flamethrower: 9 };
  const [victim] = interior.enemies;
  const ahead = { x: interior.x - 1.2 * Math.sin(interior.yaw), z: interior.z - 1.2 * Math.cos(interior.yaw) };
  for (const kind of ["rifle", ...Object.keys(state.weaponRack), "sword"]) {
    Object.assign(interior, { invulnerable: 9, cooldown: 0 });
    Object.assign(victim, { ...ahead, height: interior.y, hp: 1, fall: 0 });
    breachView.pause();
    breachView.action(`equip:${kind}`);
    breachView.action("resume");
    window.dispatchEvent(new KeyboardEvent("keydown", { code: "Space" }));
    await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
    window.dispatchEvent(new KeyboardEvent("keyup", { code: "Space" }));
  }
}

test("a building whose code can't be loaded leaves the hero at its door, and opens once it can", async () => {
  const tab = await openPage({ scene: "building-door", size: { width: 320, height: 180 }, early: true });
  const code = /\/assets\/screen-/;
  await tab.page.route(code, (route) => route.abort()); // before the game asks for it by itself
  await tab.until(() => window.game?.state);
  await tab.skipFilms();
  await enter(tab);
  expect(await tab.page.locator("#toast").textContent()).toBe("BUILDING NOT READY / PROGRESS RETAINED / TRY AGAIN");
  expect((await tab.state()).breach?.phase).toBe("available");
  await tab.page.unroute(code);
  await tab.page.evaluate(() => window.game.action("resume"));
  await enter(tab);
  expect((await tab.state()).breach?.phase).toBe("inside");
  tab.errors.length = 0; // told of the first try

  const ready = await cost(tab);
  await frames(tab);
  await tab.page.evaluate(useEveryWeapon);
  const used = await cost(tab);
  expect(used).toEqual({ ...ready, drawCalls: expect.any(Number) });
  expect(used.drawCalls).toBeLessThan(150);
  const drawn = await tab.page.evaluate(() => window.game.graphics.diagnostics());
  expect(drawn).toMatchObject({ characters: { finishers: { weapon: "sword" } } });

  await leave(tab);
  await enter(tab);
  await leave(tab);
  const { geometries, textures } = await cost(tab);
  await enter(tab);
  await leave(tab);
  expect(await cost(tab)).toMatchObject({ geometries, textures });
  expect(tab.errors).toEqual([]);
});

test("a picture that is lost inside is told of, and the fight waits when it is back, inside or in the street", async () => {
  const tab = await openPage({ undrawn: true, scene: "building-riverside" });
  const { page } = tab;
  await tab.until(() => window.game.breachView && !window.game.breachOpening);
  const loser = await page.evaluateHandle(() =>
    document.querySelector<HTMLCanvasElement>("#game canvas")?.getContext("webgl2")?.getExtension("WEBGL_lose_context"),
  );
  for (const leaves of [false, true]) {
    await loser.evaluate((context) => context?.loseContext());
    await page.getByText("Waiting for graphics recovery").waitFor();
    await pressIsOver(page);
    await page.keyboard.press("Escape"); // closes the menu
    await tab.untilPhase("playing");
    if (leaves) await leave(tab);
    expect(await page.locator(".field-preparation").isVisible()).toBe(false); // it would hide the word
    await loser.evaluate((context) => context?.restoreContext());
    await tab.untilPhase("paused");
  }
});
