import { createHash } from "node:crypto";
import { readFileSync, type Stats } from "node:fs";
import type { ServerResponse } from "node:http";

const tags = new Map<string, { written: number; tag: string }>();

function tagOf(path: string, written: number): string {
  const known = tags.get(path);
  if (known?.written === written) return known.tag;
  const tag = `W/"${createHash("sha256").update(readFileSync(path)).digest("base64url")}"`;
  tags.set(path, { written, tag });
  return tag;
}

/** By its date, every browser would fetch a file again after each build, or keep an old one that is dated alike. */
export function tagByContent(response: ServerResponse, path: string, { ctimeMs }: Stats): void {
  try {
    response.setHeader("ETag", tagOf(path, ctimeMs));
  } catch {} // a file that has just gone: the answer will say so
}
