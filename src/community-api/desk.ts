import { parse } from "node:querystring";
import type { Request, Response } from "express";
import { type Configuration, config } from "./config";
import { type Database, db, rate, transaction, whenFree } from "./database";
import { type DeskState, type DeskView, deskPage, deskViews } from "./desk-page";
import { type Door, refuse } from "./endpoint";
import { csrfCheck, originCheck, peer, type Session } from "./identity";
import { moderate, newestScores, newestTickets } from "./moderation";
import { isPassphrase } from "./passphrase";
import { fail } from "./refusal";
import { bodyText } from "./request-body";

export const deskPath = "/community-api/admin";
const looks = { most: 120, window: 60 } as const; // s
const signInConfig = { longest: 14_400, idle: 900, window: 900, each: 5, all: 30 } as const; // s; attempts

const pageHeaders = {
  "Content-Type": "text/html; charset=utf-8",
  "Cache-Control": "no-store",
  "X-Content-Type-Options": "nosniff",
  "Referrer-Policy": "same-origin",
  "Content-Security-Policy":
    "default-src 'none'; style-src 'self'; form-action 'self'; frame-ancestors 'none'; base-uri 'none'",
  "X-Robots-Tag": "noindex, nofollow, noarchive",
} as const;

interface Visit {
  door: Door;
  request: Request;
  response: Response;
  configuration: Configuration;
  database: Database;
  session: Session;
}

function adminActive(
  { admin_at, admin_seen, admin_hash }: Session,
  configuration: Configuration,
  now: number,
): boolean {
  if (admin_at === undefined || admin_seen === undefined || admin_hash !== configuration.admin_hash) return false;
  return now - admin_at < signInConfig.longest && now - admin_seen < signInConfig.idle;
}

/** A stranger's looks at the desk are counted, since each may open a session. */
async function meet({ door, request, response, configuration, database }: Omit<Visit, "session">): Promise<Session> {
  const now = door.now();
  const known = door.sessions.find(request, now);
  if (known && (request.method === "POST" || adminActive(known, configuration, now))) return known;
  await rate(database, `desk:${peer(configuration, request, now)}`, looks.most, looks.window, now);
  return door.sessions.open(configuration, request, response, now);
}

async function signIn(visit: Visit, password: unknown): Promise<void> {
  const { door, request, response, configuration, database } = visit;
  const { each, all, window } = signInConfig;
  await rate(database, `login-ip:${peer(configuration, request, door.now())}`, each, window, door.now());
  await rate(database, "login-global", all, window, door.now());
  if (!(await isPassphrase(password, configuration.admin_hash))) fail(403, "Sign-in failed.");
  const session = door.sessions.renew(visit.session, "owner", configuration, response, door.now());
  session.admin_at = session.admin_seen = door.now();
  session.admin_hash = configuration.admin_hash;
  session.opened = visit.session.opened; // the browser's visit goes on: its forms need no new wait
}

async function act(visit: Visit): Promise<void> {
  const { door, request, response, database, session } = visit;
  originCheck(visit.configuration, request);
  const { csrf, action, id, password } = parse((await bodyText(request)) ?? "");
  const configuration = config(door.webRoot, request.socket.remoteAddress); // may have changed while the form was sent
  csrfCheck(session, csrf);
  if (action === "login") {
    await signIn(visit, password);
  } else if (action === "logout") {
    door.sessions.renew(session, "visitor", configuration, response, door.now());
  } else {
    await transaction(database, () => {
      if (!adminActive(session, configuration, door.now())) fail(401, "Session expired. Sign in again.");
      if (typeof id !== "string" || typeof action !== "string") fail(422, "Invalid action.");
      moderate(database, action, id);
    });
    session.admin_seen = door.now();
  }
}

function inboxOf({ door, request, configuration, database, session }: Visit): DeskState["inbox"] {
  if (!adminActive(session, configuration, door.now())) return;
  session.admin_seen = door.now();
  const view = Object.keys(deskViews).find((name): name is DeskView => name === request.query.tab) ?? "pending";
  if (view === "messages") return { view, scores: [], tickets: newestTickets(database) };
  return { view, scores: newestScores(database, view), tickets: [] };
}

/** The owner's pages: server-made forms and links, without a script. */
export async function desk(door: Door, request: Request, response: Response): Promise<void> {
  response.set(pageHeaders);
  let session: Session | undefined;
  try {
    const configuration = config(door.webRoot, request.socket.remoteAddress);
    const database = await db(configuration, door.now());
    session = await meet({ door, request, response, configuration, database });
    const visit = { door, request, response, configuration, database, session };
    if (request.method === "POST") {
      await act(visit);
      response.redirect(303, deskPath);
    } else if (request.method === "GET") {
      const inbox = await whenFree(() => inboxOf(visit));
      response.send(deskPage({ csrf: session.csrf, inbox }));
    } else {
      fail(405, "Request not available.");
    }
  } catch (error) {
    const unavailable = "The private inbox is unavailable. Check the private server configuration.";
    response.send(deskPage({ csrf: session?.csrf, error: refuse(response, error) ?? unavailable }));
  }
}
