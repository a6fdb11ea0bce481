import type { MissionRecap } from "../core/progress/recap";
import { eligibleResult } from "./result";
import { siteSettings } from "./site-settings";

export const communityViews = ["board", "score", "ticket"] as const;
export type CommunityView = (typeof communityViews)[number];

/** What the community page's hash says. */
export interface CommunityHashView {
  view: CommunityView;
  returnToApp?: true;
  record?: MissionRecap;
}

export const communityPath = "/community/";
/** Brings the player from the page back into the phone app. */
export const communityReturnUrl = "wrackfenhyperlash://community-return";
const longestHash = 4096;

/** Nothing for what is no address. `URL.canParse` is too new. */
export function parseAddress(text: string): URL | undefined {
  try {
    return new URL(text);
  } catch {
    return;
  }
}

export function communityPageUrl(view: CommunityView, record?: MissionRecap, returnToApp = false): string {
  const parameters = new URLSearchParams({ view });
  if (returnToApp) parameters.set("return", "app");
  if (view === "score" && eligibleResult(record)) parameters.set("result", JSON.stringify(record));
  return `${siteSettings.origin}${communityPath}#${parameters}`;
}

function recordIn(text: string | null): MissionRecap | undefined {
  try {
    const record = JSON.parse(text ?? "null");
    return eligibleResult(record) ? record : undefined;
  } catch {
    return; // not JSON
  }
}

export function parseCommunityHash(hash: string): CommunityHashView {
  if (hash.length > longestHash) return { view: "board" };
  const parameters = new URLSearchParams(hash.replace(/^#/, ""));
  const named = parameters.get("view");
  const view = named === "score" || named === "ticket" ? named : "board";
  const record = view === "score" ? recordIn(parameters.get("result")) : undefined;
  return { view, ...(parameters.get("return") === "app" && { returnToApp: true }), ...(record && { record }) };
}
