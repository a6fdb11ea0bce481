// Installs what is missing, with `--browser` Chromium too. Runs before any package is there, so it imports none.
import { spawnSync } from "node:child_process";
import { existsSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { chromiumAdvice, findChromium, isRoot } from "./chromium.mjs";
import { packagesInstalled } from "./packages.mjs";

const project = fileURLToPath(new URL("../..", import.meta.url));
const browserPackages = "chromium libgl1-mesa-dri libegl1 fonts-liberation";

/** @param {string} reason */
function giveUp(reason) {
  console.error(reason);
  process.exit(1);
}

/** @param {string} command */
function run(command) {
  console.log(`Setting up: ${command}`);
  const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
  const { status } = spawnSync(command, { cwd: project, env, shell: true, stdio: "inherit" });
  if (status !== 0) giveUp(`Set-up failed at: ${command}`);
}

function installChromium() {
  if (isRoot && existsSync("/etc/debian_version") && !process.env.CHROMIUM_PATH) {
    run("apt-get update");
    run(`apt-get install --yes --no-install-recommends ${browserPackages}`);
  }
  if (!findChromium()) giveUp(chromiumAdvice);
}

if (!packagesInstalled(project)) run("npm ci --include=dev --ignore-scripts --no-audit --no-fund");
if (process.argv.includes("--browser") && !findChromium()) installChromium();
