import { existsSync, readFileSync } from "node:fs";
import { dirname, join } from "node:path";

// npm writes this stamp last in an install. The folder alone proves nothing: vite makes one for its cache.
const stampFile = "node_modules/.package-lock.json";

/** @type {(file: string) => Record<string, { version?: string, optional?: boolean }>} */
const packagesIn = (file) => JSON.parse(readFileSync(file, "utf8")).packages;

/** @type {(folder: string) => string | undefined} */
function nearestStamp(folder) {
  const stamp = join(folder, stampFile);
  if (existsSync(stamp)) return stamp;
  return dirname(folder) === folder ? undefined : nearestStamp(dirname(folder));
}

/**
 * The folder that holds the packages: the project's own, or one above a work tree.
 * @param {string} project
 */
export function installFolder(project) {
  const stamp = nearestStamp(project);
  return stamp && dirname(dirname(stamp));
}

/**
 * Whether the nearest install, in the project or a folder above it, holds all that the lock file asks for.
 * @param {string} project
 */
export function packagesInstalled(project) {
  const stamp = nearestStamp(project);
  if (!stamp) return false;
  const installed = packagesIn(stamp);
  // On a Node that doesn't fit, npm leaves the bundler's binary out.
  if (!Object.keys(installed).some((path) => path.includes("@rolldown/binding-"))) return false;
  return Object.entries(packagesIn(join(project, "package-lock.json"))).every(([path, wanted]) =>
    installed[path] ? installed[path].version === wanted.version : path === "" || wanted.optional,
  );
}
