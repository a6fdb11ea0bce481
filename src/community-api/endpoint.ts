import type { Request, Response } from "express";
import type { CommunityBoard, CommunityMeta, CommunityReceipt } from "../community/protocol";
import { fieldOf } from "../core/saves/fields";
import { type Configuration, config } from "./config";
import { db, rate, whenFree } from "./database";
import { isTrapped, scoreInput, ticketInput } from "./fields";
import { csrfCheck, guest, originCheck, peer, type Sessions } from "./identity";
import { leaderboard } from "./leaderboard";
import { CommunityError, fail } from "./refusal";
import { bodyText, jsonBody } from "./request-body";
import { turnstile } from "./spam-check";
import { saveScore, saveTicket } from "./submissions";

const minute = 60; // s
const perMinute = { meta: 60, read: 120, attempt: 12 } as const;
const leastAge = 3; // s that a session must have before it submits
const retryAfter = "3600"; // s
const unavailable = "Community is temporarily unavailable. Your game and local save are unaffected.";

const replyHeaders = {
  "Content-Type": "application/json; charset=utf-8",
  "Cache-Control": "no-store",
  "X-Content-Type-Options": "nosniff",
  "Referrer-Policy": "no-referrer",
  "Content-Security-Policy": "default-src 'none'; frame-ancestors 'none'",
} as const;

/** What every request of the server works with. */
export interface Door {
  webRoot: string;
  sessions: Sessions;
  now(): number; // Unix seconds
}

/** Each check has its place: what a visitor is told depends on which comes first. */
async function submit(
  { sessions, now }: Door,
  configuration: Configuration,
  route: "score" | "ticket",
  request: Request,
  response: Response,
): Promise<CommunityReceipt> {
  originCheck(configuration, request);
  if (!request.headers["content-type"]?.toLowerCase().startsWith("application/json")) {
    fail(415, "Use the game form to submit.");
  }
  const body = jsonBody(await bodyText(request));
  const session = sessions.find(request, now());
  csrfCheck(session, request.headers["x-csrf-token"]);
  const visitor = peer(configuration, request, now());
  await rate(await db(configuration, now()), `attempt:${visitor}`, perMinute.attempt, minute, now());
  if (isTrapped(body) || now() - session.opened < leastAge) fail(422, "Please wait a moment and try again.");

  const input = route === "score" ? scoreInput(body) : ticketInput(body);
  const { token = "" } = body;
  if (typeof token !== "string") fail(422, "Please complete the spam check.");
  await turnstile(configuration, token, route);

  const who = { guest: guest(configuration, request, response), peer: visitor };
  const database = await db(configuration, now());
  if ("result" in input) return saveScore(database, who, input.nickname, input.result, now());
  return saveTicket(database, who, input, now());
}

async function answer(
  door: Door,
  request: Request,
  response: Response,
): Promise<CommunityMeta | CommunityBoard | CommunityReceipt> {
  const { sessions, now } = door;
  const configuration = config(door.webRoot, request.socket.remoteAddress);
  const { route = "board" } = request.query;
  const isAsked = (method: string, ...routes: string[]) => request.method === method && routes.includes(String(route));
  if (typeof route === "string" && isAsked("GET", "meta", "board")) {
    const database = await db(configuration, now());
    const limit = route === "meta" ? "meta" : "read";
    await rate(database, `${limit}:${peer(configuration, request, now())}`, perMinute[limit], minute, now());
    if (route === "board") return whenFree(() => leaderboard(database, request.query, now()));
    const { csrf } = sessions.open(configuration, request, response, now());
    return { csrf, siteKey: configuration.site_key };
  }
  if (request.method === "POST" && (route === "score" || route === "ticket")) {
    return submit(door, configuration, route, request, response);
  }
  response.set("Allow", "GET, POST");
  return fail(405, "Request not available.");
}

/** Answers the game's requests. */
export async function endpoint(door: Door, request: Request, response: Response): Promise<void> {
  response.set(replyHeaders);
  try {
    response.send(JSON.stringify(await answer(door, request, response)));
  } catch (error) {
    response.send(JSON.stringify({ error: refuse(response, error) ?? unavailable }));
  }
}

/** Sets the status and answers the refusal's sentence. What nobody foresaw has none, and goes to the log. */
export function refuse(response: Response, error: unknown): string | undefined {
  const refusal = error instanceof CommunityError ? error : undefined;
  if (!refusal) logFailure(error);
  if (refusal?.status === 429) response.set("Retry-After", retryAfter);
  response.status(refusal?.status ?? 503);
  return refusal?.message;
}

/** Only its kind and place: a message may quote what a visitor sent. The code tells a full disk from a damaged file. */
function logFailure(error: unknown): void {
  if (!(error instanceof Error)) console.error("Community request failed");
  else {
    const places = error.stack?.match(/^ {4}at .*/gm)?.join("\n");
    console.error(`Community request failed: ${error.name} ${fieldOf(error, "code") ?? ""}\n${places}`);
  }
}
