// Installs what is missing, with `--browser` Chromium too. Runs before any package is there, so it imports none.
import { spawnSync } from "node:child_process";
import { existsSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { chromiumAdvice, findChromium } from "./chromium.mjs";
import { installFolder, packagesInstalled } from "./packages.mjs";

const project = fileURLToPath(new URL("../..", import.meta.url));
const browserPackages = "chromium libgl1-mesa-dri libegl1 fonts-liberation";

/** @param {string} reason */
function giveUp(reason) {
  console.error(reason);
  process.exit(1);
}

/** On a Node that doesn't fit, npm only warns, and what it installs can't build the game. */
function checkNode() {
  const { node } = process.versions;
  const [major, minor] = node.split(".").map(Number);
  const fits = major === 20 ? minor >= 19 : major > 22 || (major === 22 && minor >= 12);
  if (!fits) giveUp(`The game needs Node 20.19 or newer, but not 21 or 22.0 to 22.11. This is Node ${node}.`);
}

/**
 * @param {string} command
 * @param {string} [cwd]
 */
function run(command, cwd = project) {
  console.log(`Setting up: ${command}`);
  const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
  const { status } = spawnSync(command, { cwd, env, shell: true, stdio: "inherit" });
  if (status !== 0) giveUp(`Setup failed at: ${command}`);
}

function installChromium() {
  const isRoot = process.getuid?.() === 0;
  if (isRoot && existsSync("/etc/debian_version") && !process.env.CHROMIUM_PATH) {
    // A machine that has just started updates itself first, and locks its lists for seconds and its packages for minutes.
    run("apt-get update || (sleep 60 && apt-get update)");
    run(`apt-get install -o DPkg::Lock::Timeout=600 --yes --no-install-recommends ${browserPackages}`);
  }
  if (!findChromium()) giveUp(chromiumAdvice);
}

/**
 * In a process of its own: a driver that was built for another Node can end it.
 * @param {"ignore" | "inherit"} stdio
 */
function opensDatabase(stdio) {
  const opening = 'new (require("better-sqlite3"))(":memory:")';
  return spawnSync(process.execPath, ["-e", opening], { cwd: project, stdio }).status === 0;
}

/** npm calls it a success when it built nothing, so the database must prove itself. */
function buildDatabase() {
  run("npm rebuild better-sqlite3 --ignore-scripts=false", installFolder(project));
  if (!opensDatabase("inherit")) giveUp("The database doesn't open, for the reason above.");
}

checkNode();
if (!packagesInstalled(project)) run("npm ci --include=dev --ignore-scripts --no-audit --no-fund");
if (process.argv.includes("--browser") && !findChromium()) installChromium();
// The only package with a build step, which a player need not wait for.
if (process.argv.includes("--database") && !opensDatabase("ignore")) buildDatabase();
