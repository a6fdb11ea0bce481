import { readFileSync, realpathSync, statSync } from "node:fs";
import { dirname, join } from "node:path";
import { unescape as decoded } from "node:querystring";
import { siteSettings } from "../community/site-settings";
import { fieldOf, isRecord } from "../core/saves/fields";
import { fail } from "./refusal";

export interface Configuration {
  origin: string;
  hmac_key: string;
  storage: string; // the database's folder
  site_key: string;
  secret_key: string;
  admin_hash: string;
  local: boolean; // a developer's own machine
}

const leastBytes = { hmac_key: 64, admin_hash: 50 } as const;
const localOrigin = /^http:\/\/127\.0\.0\.1:\d+$/;
const testKey = /^[123]x0/;
const usualFile = join("wrackfen-community", "config");
const closed = "Community features are not open yet. Your game is unaffected.";
const incomplete = "Community configuration is incomplete.";

function realPath(path: string): string | undefined {
  try {
    return realpathSync(path).replaceAll("\\", "/").replace(/\/$/, "").toLowerCase();
  } catch {
    return undefined;
  }
}

/** Whether a path exists and no address of the site can lead to it. */
function outsideRoot(path: string, root: string): boolean {
  const [inner, outer] = [realPath(path), realPath(root)];
  return inner !== undefined && outer !== undefined && !`${inner}/`.startsWith(`${outer}/`);
}

function isLoopback(address: string | undefined): boolean {
  return address === "127.0.0.1" || address === "::ffff:127.0.0.1";
}

let loggedFault = "";

/** Every visitor meets the same fault, and the log has it once. It quotes no value: one may be a key in the wrong line. */
function close(message: string, fault: string): never {
  if (fault !== loggedFault) console.error("The community is closed:", fault);
  loggedFault = fault;
  fail(503, message);
}

function readConfiguration(file: string): unknown {
  try {
    return JSON.parse(readFileSync(file, "utf8"));
  } catch (error) {
    const problem = fieldOf(error, "code") ?? "not valid JSON"; // the parser's own message would quote the keys
    close(closed, problem === "ENOENT" ? `there is no ${file}` : `${file} can't be read: ${problem}`);
  }
}

function bytesOf(value: unknown): number {
  return typeof value === "string" ? Buffer.byteLength(value) : 0;
}

function configurationFile(webRoot: string): string {
  return process.env.WF_COMMUNITY_CONFIG || join(dirname(webRoot), usualFile);
}

/** By content, as a network drive may give all files the same number, or one file many. */
function areAlike(path: string, other: string): boolean {
  try {
    return statSync(path).size === statSync(other).size && readFileSync(path).equals(readFileSync(other));
  } catch {
    return false;
  }
}

/** Whether an address of the site leads to the configuration: one put there by mistake must not give its keys away. */
export function isConfiguration(webRoot: string, address: string): boolean {
  const asked = join(webRoot, join("/", decoded(address))); // no ".." may lead a visitor out of the site
  const files = [configurationFile(webRoot), join(webRoot, usualFile)]; // the latter belongs beside the site
  return files.some((file) => areAlike(asked, file));
}

/** Read at every request, so that the owner can open, close and change the community while it runs. */
export function config(webRoot: string, remoteAddress: string | undefined): Configuration {
  const file = configurationFile(webRoot);
  const record = readConfiguration(file);
  if (!outsideRoot(file, webRoot)) close(closed, `${file} must not lie inside the site`);
  if (!isRecord(record) || record.enabled !== true) close(closed, '"enabled" is not true');

  const { origin, hmac_key, storage, site_key, secret_key, admin_hash } = record;
  const local = typeof origin === "string" && localOrigin.test(origin) && isLoopback(remoteAddress);
  if (typeof origin !== "string" || !origin || (!local && origin !== siteSettings.origin)) {
    close(incomplete, `"origin" must be VITE_SITE_ORIGIN, which was "${siteSettings.origin}" at the build`);
  }
  if (typeof hmac_key !== "string" || bytesOf(hmac_key) < leastBytes.hmac_key) {
    close(incomplete, `"hmac_key" must have at least ${leastBytes.hmac_key} characters`);
  }
  if (typeof storage !== "string" || !storage || !outsideRoot(storage, webRoot)) {
    close(incomplete, '"storage" must be a folder outside the site that the server can open');
  }
  if (
    typeof site_key !== "string" ||
    typeof secret_key !== "string" ||
    !site_key ||
    !secret_key ||
    (!local && [site_key, secret_key].some((key) => testKey.test(key)))
  ) {
    close(
      "Community spam protection is not configured.",
      '"site_key" and "secret_key" must be the two keys of your spam check, not its test keys',
    );
  }
  if (typeof admin_hash !== "string" || bytesOf(admin_hash) < leastBytes.admin_hash) {
    close("The private inbox is not configured.", '"admin_hash" must be what "npm run passphrase" prints');
  }
  loggedFault = "";
  return { origin, hmac_key, storage, site_key, secret_key, admin_hash, local };
}
