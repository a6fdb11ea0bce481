import { isRecord } from "../core/saves/fields";

const patience = 15_000; // ms

/** The server has read the request and said no. */
export class CommunityRefusal extends Error {}

async function readReply(response: Response): Promise<Record<string, unknown>> {
  if (!response.headers.get("Content-Type")?.includes("application/json")) {
    throw new Error("Community is not available on this copy yet. Your game and local save still work.");
  }
  const reply: unknown = await response.json();
  const { error, ...fields } = isRecord(reply) ? reply : {};
  if (response.ok) return fields;
  throw new CommunityRefusal(typeof error === "string" ? error : "Community is temporarily unavailable.");
}

/** Asks the community server; ends early when `life` does. */
export async function askCommunity(
  query: Record<string, string>,
  life: AbortSignal,
  body?: object,
  csrf = "",
): Promise<Record<string, unknown>> {
  const request = new AbortController(); // `AbortSignal.any` is too new
  const { signal } = request;
  const end = () => request.abort();
  const timer = setTimeout(end, patience);
  life.addEventListener("abort", end);
  if (life.aborted) end();
  const post = body && {
    method: "POST",
    headers: { "Content-Type": "application/json", "X-CSRF-Token": csrf },
    body: JSON.stringify(body),
  };
  try {
    const address = `/community-api/?${new URLSearchParams(query)}`;
    return await readReply(await fetch(address, { ...post, signal, credentials: "same-origin", cache: "no-store" }));
  } catch (error) {
    throw signal.aborted ? new Error("The connection timed out. Please try again.") : error;
  } finally {
    clearTimeout(timer);
    life.removeEventListener("abort", end);
  }
}
