import { throughOutage } from "../drawing/loading/outage";

/** One that never came can't be read. */
function hasCome({ sheet }: HTMLLinkElement): boolean {
  try {
    return sheet !== null && sheet.cssRules.length > 0;
  } catch {
    return false;
  }
}

/** The colours and the typeface lie in the page's own style sheets, which the browser asks for only once. */
async function fetchSheets(): Promise<void> {
  for (const link of document.querySelectorAll<HTMLLinkElement>("link[rel=stylesheet]")) {
    if (hasCome(link)) continue;
    await fetch(link.href);
    const { rel, href, crossOrigin } = link;
    const again = Object.assign(document.createElement("link"), { rel, href, crossOrigin });
    const end = new Promise((resolve) => {
      again.onload = again.onerror = resolve;
    });
    link.replaceWith(again);
    await end;
  }
}

/** A face that has failed is never fetched again; one whose rule is written anew is. */
function renewFaces(): void {
  for (const sheet of document.styleSheets) {
    for (const [index, rule] of [...sheet.cssRules].entries()) {
      if (!(rule instanceof CSSFontFaceRule)) continue;
      sheet.deleteRule(index);
      sheet.insertRule(rule.cssText, index);
    }
  }
}

/** A face doesn't say why it failed, so the server is asked for an answer: that fails when the line is gone. */
async function fetchFaces(mayRetry = true): Promise<void> {
  try {
    await Promise.all([...document.fonts].map((face) => face.load()));
  } catch (cause) {
    await fetch("", { method: "HEAD", cache: "no-store" });
    renewFaces(); // only now: it also drops those that have come, which would flicker all through an outage
    if (!mayRetry) throw new Error("A font can't be had", { cause });
    await fetchFaces(false);
  }
}

/** Sees to the page's colours, and fetches its typeface before any text asks for it; the system's stands in for that. */
export async function loadLook(): Promise<void> {
  try {
    await throughOutage(fetchSheets);
    await throughOutage(() => fetchFaces());
  } catch (error) {
    console.warn("The page's colours or typeface did not load.", error);
  }
}
