import type { Request } from "express";
import { parse } from "lossless-json";
import readBody from "raw-body";
import { fieldOf, isRecord } from "../core/saves/fields";
import { fail } from "./refusal";

const bodyConfig = { bytes: 12_000, levels: 16 } as const;
const unreadable = "The form could not be read.";
const integer = /^-?\d+$/;

/** The body as text; too many bytes are refused, declared or not. */
export async function bodyText(request: Request): Promise<string | undefined> {
  const tooLarge = "Message too large.";
  if (Number(request.headers["content-length"]) > bodyConfig.bytes) fail(413, tooLarge);
  const bytes = await readBody(request, { limit: bodyConfig.bytes }).catch((error: unknown) => {
    if (fieldOf(error, "type") === "entity.too.large") fail(413, tooLarge);
    if (request.destroyed) fail(400, unreadable); // the visitor has left, perhaps before this was called
    throw error;
  });
  try {
    return new TextDecoder("utf-8", { fatal: true, ignoreBOM: true }).decode(bytes);
  } catch {
    return undefined;
  }
}

function levelsOf(value: unknown): number {
  if (typeof value !== "object" || value === null) return 0;
  return 1 + Math.max(0, ...Object.values(value).map(levelsOf));
}

/** A number with a fraction or an exponent becomes no number, so that 1500.0 is not taken for an integer. */
export function jsonBody(text: string | undefined): Record<string, unknown> {
  try {
    const body = parse(text ?? "", undefined, (digits) => (integer.test(digits) ? Number(digits) : Number.NaN));
    if (levelsOf(body) <= bodyConfig.levels) {
      if (isRecord(body)) return body;
      if (Array.isArray(body)) return {};
    }
  } catch {}
  return fail(400, unreadable);
}
