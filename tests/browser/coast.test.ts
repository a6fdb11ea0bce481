import type { Page } from "playwright-core";
import sharp from "sharp";
import { expect, test } from "vitest";
import { openPage } from "./open-page";

declare global {
  interface Window {
    filmWakeLock?: WakeLockSentinel;
  }
}

const stills = "**/cinematics/coastal-*";
const grey = 200;

async function openFixture(prepare: (page: Page) => Promise<unknown>): Promise<Page> {
  const { page } = await openPage({ path: "fixtures/coast.html?low", size: { width: 160, height: 90 } });
  await prepare(page);
  await page.waitForFunction(() => window.coastFixture);
  return page;
}

test("the second still rises from 60 % of its light to all of it", async () => {
  const body = await sharp({ create: { width: 16, height: 9, channels: 3, background: { r: grey, g: grey, b: grey } } })
    .webp({ lossless: true })
    .toBuffer();
  const page = await openFixture((opened) => opened.route(stills, (route) => route.fulfill({ body })));
  const shown = await page.evaluate(async () => {
    const { renderer, open } = window.coastFixture;
    const scene = await open(true);
    const gl = renderer.getContext();
    return [28.29, 28.3, 28.95].map((seconds) => {
      const pixel = new Uint8Array(4);
      scene.render(seconds);
      gl.readPixels(80, 45, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
      return pixel[0];
    });
  });
  const light = shown.map((value) => (value / grey) ** 2.2);
  expect(light).toEqual([1, 0.6, 1].map((share) => expect.closeTo(share, 1)));
});

test("with a still missing the harbour is drawn live, Rovan goes aboard, and replays leave nothing behind", async () => {
  const page = await openFixture((opened) => opened.route("**/coastal-home-*", (route) => route.abort()));
  const replay = () =>
    page.evaluate(async () => {
      const { renderer, open, draw } = window.coastFixture;
      const scene = await open(true);
      const pictures = new Set([8, 48].map((seconds) => draw(scene, seconds)));
      const { y: height, z } = scene.hero.root.position;
      scene.dispose();
      const { geometries, textures } = renderer.info.memory;
      return { pictures: pictures.size, live: !scene.stills?.loaded, height, z, held: [geometries, textures] };
    });
  const first = await replay();
  expect(first).toMatchObject({ pictures: 2, live: true, height: expect.closeTo(1.16) });
  expect(first.z).toBeGreaterThan(46.75);
  await replay();
  await replay();
  expect((await replay()).held).toEqual(first.held);
});

/** Runs in the page: notes the lock that keeps a phone's screen on. */
function watchWakeLock(): void {
  const { request } = WakeLock.prototype;
  WakeLock.prototype.request = async function (type) {
    window.filmWakeLock = await request.call(this, type);
    return window.filmWakeLock;
  };
}

test("the film plays over the paused street, keeps the screen on meanwhile, and gives both back", async () => {
  const tab = await openPage({ undrawn: true, scene: "horde", profile: { unlocked: 3 } });
  const { page } = tab;
  await tab.until(() => !window.game.graphics.preparing); // else a slow machine gives the film up
  await page.route(stills, (route) => route.abort());
  await page.evaluate(watchWakeLock);
  await page.evaluate(() => window.game.action("replay-coastal"));
  await page.waitForFunction(() => {
    const { media, elapsed } = document.querySelector<HTMLElement>("#rovan-intro")?.dataset ?? {};
    return media === "scene" && Number(elapsed) > 1.2;
  });
  expect(await page.textContent(".opening-caption p")).toContain("Wobbin recognizes that shore beacon");
  await page.waitForFunction(() => window.filmWakeLock?.released === false);
  await page.keyboard.press("Escape");
  await page.waitForFunction(() => window.filmWakeLock?.released);
  expect(await page.evaluate(() => [window.game.page.filmShowing, window.game.state.phase])).toEqual([false, "paused"]);
});
