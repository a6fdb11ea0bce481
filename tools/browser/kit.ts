// The one way into a browser, for tests, pictures and throw-away scripts (`npm run tool my-script.ts`):
//
//   await withBrowser(async (browser) => {
//     const tab = await browser.open({ scene: "horde" });
//     await tab.play(2);
//     await tab.picture("horde");
//   });
import { execSync } from "node:child_process";
import { type Browser, chromium } from "playwright-core";
import { preview } from "vite";
import { chromiumAdvice, findChromium } from "../setup/chromium.mjs";
import { openTab, type Tab, type TabOptions } from "./tab";
import { takeEveryTurn } from "./turn";

// Mesa draws the game two to three times faster than Chromium's own software, but the page around it far slower.
const mesa = {
  flags: ["--use-gl=angle", "--use-angle=gl-egl", "--ignore-gpu-blocklist", "--disable-gpu-compositing"],
  env: { EGL_PLATFORM: "surfaceless", LIBGL_ALWAYS_SOFTWARE: "1" },
};
const phoneFlags = ["--pull-to-refresh=1"]; // a pull at the page's top loads it anew, as on Android
const offlineFlags = [
  "--disable-quic",
  "--no-first-run",
  "--disable-background-networking",
  "--disable-component-update",
  "--disable-sync",
];

export interface GameBrowser {
  /** Opens a page with a storage of its own. Close it before the next: an open game keeps drawing. */
  open(options?: TabOptions): Promise<Tab>;
  close(): Promise<void>;
}

function build(...flags: string[]): void {
  // In a process of its own: the test runner's NODE_ENV would make it a development build.
  const env = { ...process.env, NODE_ENV: "production" };
  execSync(["npx vite build --mode test --logLevel warn", ...flags].join(" "), { env, stdio: "inherit" });
}

/** Builds the game with its fixture pages, `?scene=` and `window.game`. */
export function buildForTests(): void {
  build();
}

function launchChromium(): Promise<Browser> {
  const executablePath = findChromium();
  if (!executablePath) throw new Error(chromiumAdvice);
  const onLinux = process.platform === "linux";
  return chromium.launch({
    executablePath,
    args: [...offlineFlags, ...phoneFlags, ...(onLinux ? mesa.flags : [])],
    env: { ...process.env, ...mesa.env },
  });
}

/** Starts Chromium and serves the last test build to it on a free port; calls `endTurn` once both have closed. */
export async function startBrowser(endTurn: () => void): Promise<GameBrowser> {
  const browser = await launchChromium();
  // In a folder, where an address that counts on the site's root fails.
  const server = await preview({ mode: "test", base: "/any/folder/", logLevel: "warn", preview: { port: 0 } });
  const address = server.resolvedUrls?.local[0];
  if (!address) throw new Error("The test build is served on no address.");
  return {
    open: (options = {}) => openTab(browser, address, options),
    async close() {
      await browser.close();
      await server.close();
      endTurn();
    },
  };
}

/** Builds with these flags, lends a browser to `use`, and leaves nothing running. */
export async function withBrowser(use: (browser: GameBrowser) => Promise<void>, ...flags: string[]): Promise<void> {
  const endTurn = await takeEveryTurn(); // before it builds: tests that run would lose their files
  build(...flags);
  const browser = await startBrowser(endTurn);
  try {
    await use(browser);
  } finally {
    await browser.close();
  }
}
