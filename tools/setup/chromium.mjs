import { existsSync } from "node:fs";
import { delimiter, join } from "node:path";

const commandNames = [
  "chromium",
  "chromium-browser",
  "google-chrome",
  "google-chrome-stable",
  "microsoft-edge",
  "chrome.exe",
];
// On macOS and Windows an installer puts no command on the PATH.
const macApps = ["Google Chrome", "Chromium", "Microsoft Edge"];
const windowsPrograms = [
  "Google/Chrome/Application/chrome.exe",
  "Chromium/Application/chrome.exe",
  "Microsoft/Edge/Application/msedge.exe",
];
const windowsFolders = ["ProgramFiles", "ProgramFiles(x86)", "LOCALAPPDATA"]; // the variables that name them

export const chromiumAdvice = "Install Chromium, Chrome or Edge, or set CHROMIUM_PATH to its program file.";

/** The browser that CHROMIUM_PATH names, else the first on the PATH, else the first in an installer's usual place. */
export function findChromium() {
  const { CHROMIUM_PATH, PATH = "" } = process.env;
  if (CHROMIUM_PATH) return existsSync(CHROMIUM_PATH) ? CHROMIUM_PATH : undefined;
  const folders = windowsFolders.flatMap((name) => process.env[name] ?? []);
  return [
    ...commandNames.flatMap((name) => PATH.split(delimiter).map((folder) => join(folder, name))),
    ...macApps.map((name) => `/Applications/${name}.app/Contents/MacOS/${name}`),
    ...windowsPrograms.flatMap((program) => folders.map((folder) => join(folder, program))),
  ].find((path) => existsSync(path));
}
