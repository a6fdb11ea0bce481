import { expect, test } from "vitest";
import type { GraphicsService } from "../../src/core/services/graphics";
import type { BattlefieldGraphics } from "../../src/scene/graphics";
import { openPage } from "./open-page";

/** What may stand before him, with the share of him, his ring or his ride that is seen nevertheless. */
const hidings = [
  ["the Cycler, whom he strikes", 0.8],
  ["a crate's board", 0.8],
  ["the fire of his rocket", 0.8],
  ["a street lamp", 0.8],
  ["whoever stands on his ring", 0.6], // its far half stays behind them
  ["a tree beside his ride", 0.8],
] as const;

/** Runs in the page: puts this before the hero, and answers which share of him, his ring or his ride is seen a moment later. */
function shareSeen(hiding: (typeof hidings)[number][0]): number {
  const { game } = window;
  const { graphics, state } = game;
  const isDrawn = (service: GraphicsService): service is BattlefieldGraphics => "hero" in service;
  if (!isDrawn(graphics)) throw new Error("The street isn't drawn");
  const { scene, renderer, hero, lights } = graphics;
  const before = (metres: number) => ({ x: state.player.x + 0.47 * metres, z: state.player.z + 0.88 * metres });
  if (hiding === "a street lamp") Object.assign(state.player, { x: -12.94, z: -12.76 });
  if (hiding === "a tree beside his ride") {
    Object.assign(state.player, { x: 5, z: 36, vehicle: { kind: "motorcycle", armor: 300, time: 30 } });
  }
  const { x, z } = before(2);
  graphics.clearEffects();
  state.zombies = [];
  state.pickups = hiding === "a crate's board" ? [{ id: 1, kind: "health", age: 0, ...before(1.6) }] : [];
  if (hiding === "the fire of his rocket") graphics.rocketExplosion(x, z, 4);
  const cycler = hiding === "the Cycler, whom he strikes" && game.spawnEnemy("boss");
  const isRing = hiding === "whoever stands on his ring";
  const walkers = isRing ? [-0.5, 0, 0.5].map((aside) => ({ aside, walker: game.spawnEnemy("walker") })) : [];
  for (let step = 0; step < 12; step++) {
    for (const { aside, walker } of walkers) {
      const at = before(0.9);
      if (walker) Object.assign(walker, { x: at.x + 0.88 * aside, z: at.z - 0.47 * aside });
    }
    if (cycler) Object.assign(cycler, { x, z });
    game.buildPhysics();
    game.frame(game.previousFrame + 1000 / 60);
    if (cycler) graphics.hitEnemy(cycler, false, true);
  }

  const card = renderer.getContext();
  const [width, height] = [card.drawingBufferWidth, card.drawingBufferHeight];
  const shown = isRing ? hero.selection : (hero.ride?.model ?? hero.playerBody);
  /** Where he, his ring or his ride changes the picture. */
  const findHero = () => {
    const [withHim, without] = [true, false].map((isThere) => {
      shown.visible = isThere;
      graphics.draw();
      const pixels = new Uint8Array(4 * width * height);
      card.readPixels(0, 0, width, height, card.RGBA, card.UNSIGNED_BYTE, pixels);
      return pixels;
    });
    return withHim.map((shade, at) => Number(Math.abs(shade - without[at]) > 4));
  };
  const seen = findHero();
  const others = scene.children.filter((child) => child.visible && child !== hero.root && child !== lights.root);
  for (const other of others) other.visible = false;
  const whole = findHero();
  for (const other of others) other.visible = true;
  shown.visible = true;
  const count = (share: Uint8Array) => share.reduce((sum, one) => sum + one, 0);
  return count(seen.map((one, at) => one * whole[at])) / count(whole);
}

test("the hero is seen through whatever hides him in a fight", async () => {
  const tab = await openPage({
    scene: "play",
    size: { width: 640, height: 360 },
    settings: { controlMode: "advanced", autoFire: false },
  });
  await tab.until(() => !window.game.graphics.preparing);
  await tab.page.evaluate(() => {
    window.game.page.requestFrame = () => {};
  });
  for (const [hiding, share] of hidings) {
    expect.soft(await tab.page.evaluate(shareSeen, hiding), hiding).toBeGreaterThan(share); // else it is at most 0.65, or 0.41 of the ring
  }
  expect(tab.errors).toEqual([]);
});
