// Installs what is missing, with `--browser` Chromium too. Runs before any package is there, so it imports none.
import { spawnSync } from "node:child_process";
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { chromiumAdvice, findChromium, isRoot } from "./chromium.mjs";
import { installFolder, packagesInstalled } from "./packages.mjs";

const project = fileURLToPath(new URL("../..", import.meta.url));
const browserPackages = "chromium libgl1-mesa-dri libegl1 fonts-liberation";

/** @param {string} reason */
function giveUp(reason) {
  console.error(reason);
  process.exit(1);
}

/** npm only warns of a Node that is too old, and what it installs then dies on its own. */
function checkNode() {
  const { engines } = JSON.parse(readFileSync(join(project, "package.json"), "utf8"));
  const oldest = engines.node.replace(">=", "");
  const { node } = process.versions;
  if (node.localeCompare(oldest, "en", { numeric: true }) < 0) {
    giveUp(`The game needs Node ${oldest} or newer, and this is Node ${node}.`);
  }
}

/**
 * @param {string} command
 * @param {string} [cwd]
 */
function run(command, cwd = project) {
  console.log(`Setting up: ${command}`);
  const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
  const { status } = spawnSync(command, { cwd, env, shell: true, stdio: "inherit" });
  if (status !== 0) giveUp(`Set-up failed at: ${command}`);
}

function installChromium() {
  if (isRoot && existsSync("/etc/debian_version") && !process.env.CHROMIUM_PATH) {
    run("apt-get update");
    run(`apt-get install --yes --no-install-recommends ${browserPackages}`);
  }
  if (!findChromium()) giveUp(chromiumAdvice);
}

/** In a process of its own: a driver that was built for another Node can end it. */
function opensDatabase() {
  const opening = 'new (require("better-sqlite3"))(":memory:")';
  return spawnSync(process.execPath, ["-e", opening], { cwd: project }).status === 0;
}

checkNode();
if (!packagesInstalled(project)) run("npm ci --include=dev --ignore-scripts --no-audit --no-fund");
if (process.argv.includes("--browser") && !findChromium()) installChromium();
// The only package with a build step, which a player need not wait for.
if (process.argv.includes("--database") && !opensDatabase()) run("npm rebuild better-sqlite3", installFolder(project));
