import type { Page } from "playwright-core";

const line = { downloadThroughput: 200_000, uploadThroughput: 200_000, latency: 150, offline: false } as const; // bytes/s, ms

declare global {
  interface Window {
    /** When the first large picture was on the screen, in ms since the page was asked for. */
    firstPicture?: number;
    /** The longest time between two frames while a film showed, in ms. */
    longestStall: number;
  }
}

/** Runs in the page, before its own scripts. The browser tells when an image was painted only if the image asks for it. */
function awaitFirstPicture(): void {
  const marking = new MutationObserver(() => {
    for (const image of document.images) image.setAttribute("elementtiming", "");
  });
  marking.observe(document, { childList: true, subtree: true });
  new PerformanceObserver((list, painting) => {
    const picture = list.getEntries().find((entry) => Reflect.get(entry, "intersectionRect").width > innerWidth / 2);
    if (!picture) return;
    window.firstPicture = picture.startTime;
    marking.disconnect();
    painting.disconnect();
  }).observe({ type: "element", buffered: true });
}

/** A line of 1.6 Mbit/s, for a page that is still empty. */
export async function slowLine(page: Page): Promise<void> {
  const network = await page.context().newCDPSession(page);
  await network.send("Network.emulateNetworkConditions", line);
  await page.addInitScript(awaitFirstPicture);
}

/** From now on, `longestStall` tells how long a film's SKIP would have waited. */
export function watchFrames(page: Page): Promise<void> {
  return page.evaluate(() => {
    window.longestStall = 0;
    let before = performance.now();
    let wasFilm = true;
    const look = () => {
      const now = performance.now();
      if (wasFilm) window.longestStall = Math.max(window.longestStall, now - before);
      before = now;
      wasFilm = document.body.dataset.intro === "true";
      requestAnimationFrame(look);
    };
    requestAnimationFrame(look);
  });
}
