import { readFileSync, realpathSync } from "node:fs";
import { dirname, join } from "node:path";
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

/** A missing one is no fault and stays unmentioned: the owner may want no community. */
function readConfiguration(file: string): unknown {
  try {
    return JSON.parse(readFileSync(file, "utf8"));
  } catch (error) {
    const problem = fieldOf(error, "code") ?? "not valid JSON"; // the parser's own message would quote the keys
    if (problem !== "ENOENT") console.error("The community's configuration can't be read:", problem);
    return undefined;
  }
}

function bytesOf(value: unknown): number {
  return typeof value === "string" ? Buffer.byteLength(value) : 0;
}

/** Read at every request, so that the owner can open, close and change the community while it runs. */
export function config(webRoot: string, remoteAddress: string | undefined): Configuration {
  const file = process.env.WF_COMMUNITY_CONFIG || join(dirname(webRoot), "wrackfen-community", "config");
  const record = readConfiguration(file);
  if (!outsideRoot(file, webRoot) || !isRecord(record) || record.enabled !== true) fail(503, closed);

  const { origin, hmac_key, storage, site_key, secret_key, admin_hash } = record;
  if (typeof origin !== "string" || typeof hmac_key !== "string" || typeof storage !== "string") fail(503, incomplete);
  const local = localOrigin.test(origin) && isLoopback(remoteAddress);
  if (!local && (origin !== siteSettings.origin || origin === "")) fail(503, incomplete);
  if (bytesOf(hmac_key) < leastBytes.hmac_key || !storage || !outsideRoot(storage, webRoot)) fail(503, incomplete);
  if (
    typeof site_key !== "string" ||
    typeof secret_key !== "string" ||
    !site_key ||
    !secret_key ||
    (!local && [site_key, secret_key].some((key) => testKey.test(key)))
  ) {
    fail(503, "Community spam protection is not configured.");
  }
  if (typeof admin_hash !== "string" || bytesOf(admin_hash) < leastBytes.admin_hash) {
    fail(503, "The private inbox is not configured.");
  }
  return { origin, hmac_key, storage, site_key, secret_key, admin_hash, local };
}
