import { request as plainRequest } from "node:http";
import { request as secureRequest } from "node:https";
import { text } from "node:stream/consumers";
import { communityLimits } from "../community/protocol";
import { siteSettings } from "../community/site-settings";
import { fieldOf } from "../core/saves/fields";
import type { Configuration } from "./config";
import { fail } from "./refusal";

const patience = { connect: 3000, whole: 8000 } as const; // ms
const testSite = "1x000"; // the service's key that always passes

/** Follows no redirect; over plain HTTP only on a developer's own machine. */
function post(url: URL, fields: Record<string, string>, local: boolean): Promise<string> {
  const secure = url.protocol === "https:";
  const send = secure ? secureRequest : plainRequest;
  return new Promise((resolve, reject) => {
    if (!secure && !(local && url.hostname === "127.0.0.1")) throw new Error("The spam check needs HTTPS");
    const request = send(url, {
      method: "POST",
      agent: false,
      headers: { "Content-Type": "application/x-www-form-urlencoded" },
      signal: AbortSignal.timeout(patience.whole),
    });
    request.on("socket", (socket) => {
      const timer = setTimeout(() => request.destroy(new Error("The spam check is out of reach")), patience.connect);
      for (const event of [secure ? "secureConnect" : "connect", "close"]) {
        socket.once(event, () => clearTimeout(timer));
      }
    });
    request.on("response", (response) => {
      if (response.statusCode === 200) text(response).then(resolve, reject);
      else request.destroy(new Error(`The spam check answered ${response.statusCode}`));
    });
    request.on("error", reject);
    request.end(new URLSearchParams(fields).toString());
  });
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** For the owner's log, which learns neither the token nor who sent it. */
function report(reason: unknown): void {
  console.error("Spam check failed:", JSON.stringify(reason));
}

/** Asks the service whether a person has just passed its check for this action. */
export async function turnstile(configuration: Configuration, token: string, action: string): Promise<void> {
  if (token === "" || Buffer.byteLength(token) > communityLimits.token) fail(422, "Please complete the spam check.");
  const { origin, secret_key, site_key, local } = configuration;
  const answer = await post(new URL(siteSettings.spamVerifyUrl), { secret: secret_key, response: token }, local).catch(
    (error: unknown) => {
      report(fieldOf(error, "code") ?? fieldOf(error, "message"));
      return fail(503, "Spam protection is temporarily unavailable. Your message was not sent.");
    },
  );
  const reply = parsed(answer);
  const hasPassed = fieldOf(reply, "success") === true;
  const isTest = local && site_key.startsWith(testSite);
  const isOurs = fieldOf(reply, "hostname") === new URL(origin).hostname && fieldOf(reply, "action") === action;
  if (hasPassed && (isTest || isOurs)) return;
  report(hasPassed ? "passed on another site or form" : (fieldOf(reply, "error-codes") ?? "no reason given"));
  fail(422, "The spam check expired or failed. Please try it again.");
}
