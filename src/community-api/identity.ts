import { createHash, createHmac, randomBytes, timingSafeEqual } from "node:crypto";
import { parseCookie } from "cookie";
import type { CookieOptions, Request, Response } from "express";
import { LRUCache } from "lru-cache";
import type { Configuration } from "./config";
import { fail } from "./refusal";

export interface Session {
  csrf: string; // empty once the session has ended
  opened: number; // Unix seconds
  used: number;
  admin_at?: number; // the owner's sign-in
  admin_seen?: number;
  admin_hash?: string; // the passphrase's, as it was then
}

const sessionConfig = { cookie: "wf_community_session", idle: 86_400 } as const; // s
const guestConfig = { cookie: "wf_community_player", days: 90 } as const;
const guestForm = /^([0-9a-f]{48})\.([0-9a-f]{64})$/;

export function randomHex(bytes: number): string {
  return randomBytes(bytes).toString("hex");
}

export function sha256(text: string): string {
  return createHash("sha256").update(text).digest("hex");
}

function signed(text: string, key: string): string {
  return createHmac("sha256", key).update(text).digest("hex");
}

/** In constant time, once the lengths agree. */
function isSameText(given: string, wanted: string): boolean {
  const [a, b] = [Buffer.from(given), Buffer.from(wanted)];
  return a.length === b.length && timingSafeEqual(a, b);
}

function cookieOptions({ local }: Configuration): CookieOptions {
  return { path: "/community-api/", secure: !local, httpOnly: true, sameSite: "strict" };
}

function cookieOf(request: Request, name: string): string {
  return parseCookie(request.headers.cookie ?? "")[name] ?? "";
}

/** An IPv6 line has 2^64 addresses, and could send each request from another: their first half stands for them all. */
function lineOf(address: string): string {
  if (!address.includes(":") || address.startsWith("::ffff:")) return address; // IPv4, the latter in a socket for both
  const zeros = "0:".repeat(9 - address.split(":").length);
  return address.replace("::", `:${zeros}`).split(":", 4).join(":");
}

/** An address's name for one day; the address itself is never kept, and no header may claim another. */
export function peer({ hmac_key }: Configuration, request: Request, now: number): string {
  const day = new Date(now * 1000).toISOString().slice(0, 10);
  return signed(`${day}|${lineOf(request.socket.remoteAddress ?? "unknown")}`, hmac_key);
}

type Role = "visitor" | "owner";

/** The browser sessions. They end with the process. However many visitors come, they never crowd out the owner. */
export class Sessions {
  private readonly kept: Record<Role, LRUCache<string, Session>> = {
    visitor: new LRUCache({ max: 50_000 }),
    owner: new LRUCache({ max: 100 }),
  };

  find(request: Request, now: number): Session | undefined {
    const id = cookieOf(request, sessionConfig.cookie);
    const known = this.kept.owner.get(id) ?? this.kept.visitor.get(id);
    if (!known?.csrf || now - known.used > sessionConfig.idle) return;
    known.used = now;
    return known;
  }

  open(configuration: Configuration, request: Request, response: Response, now: number): Session {
    return this.find(request, now) ?? this.issue("visitor", configuration, response, now);
  }

  /** A new id and form token, so that nothing handed out before the change of rights is worth anything after it. */
  renew(old: Session, role: Role, configuration: Configuration, response: Response, now: number): Session {
    Object.assign(old, { csrf: "", admin_at: undefined }); // a request on its way may still hold it
    return this.issue(role, configuration, response, now);
  }

  private issue(role: Role, configuration: Configuration, response: Response, now: number): Session {
    const id = randomHex(24);
    const session = { csrf: randomHex(24), opened: now, used: now };
    this.kept[role].set(id, session);
    response.cookie(sessionConfig.cookie, id, cookieOptions(configuration));
    return session;
  }
}

let loggedOrigin = "";

/** Refuses other sites' forms, and all forms where visitors use another address than the configured one: hence the log. */
export function originCheck({ origin }: Configuration, request: Request): void {
  if (request.headers.origin === origin) return;
  if (origin !== loggedOrigin) console.error(`A form was refused: it didn't come from "origin", which is "${origin}"`);
  loggedOrigin = origin;
  fail(403, "Please reopen Community from the game.");
}

export function csrfCheck(session: Session | undefined, token: unknown): asserts session {
  if (session && typeof token === "string" && token !== "" && isSameText(token, session.csrf)) return;
  fail(403, "This form expired. Reopen Community and try again.");
}

/** Who submits, over 90 days; a forged or missing cookie gets a new name. Only the name's hash is stored. */
export function guest(configuration: Configuration, request: Request, response: Response): string {
  const [, known, signature] = guestForm.exec(cookieOf(request, guestConfig.cookie)) ?? [];
  if (known && isSameText(signature, signed(known, configuration.hmac_key))) return sha256(known);
  const id = randomHex(24);
  response.cookie(guestConfig.cookie, `${id}.${signed(id, configuration.hmac_key)}`, {
    ...cookieOptions(configuration),
    maxAge: guestConfig.days * 86_400_000,
  });
  return sha256(id);
}
