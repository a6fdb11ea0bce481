import { existsSync } from "node:fs";
import { delimiter, join } from "node:path";

const commandNames = ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable", "chrome.exe"];

export const isRoot = process.getuid?.() === 0;
export const chromiumAdvice = "Install Chromium and put it on the PATH, or set CHROMIUM_PATH to its program file.";

/** The browser that CHROMIUM_PATH names, else the first on the PATH. */
export function findChromium() {
  const { CHROMIUM_PATH, PATH = "" } = process.env;
  const onPath = commandNames.flatMap((name) => PATH.split(delimiter).map((folder) => join(folder, name)));
  return (CHROMIUM_PATH ? [CHROMIUM_PATH] : onPath).find((path) => existsSync(path));
}
