import { throughOutage } from "../drawing/loading/outage";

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

/** Fetches the page's typeface before any text asks for it. What can't be had is written in the system's. */
export async function loadTypeface(): Promise<void> {
  try {
    await throughOutage(() => fetchFaces());
  } catch (error) {
    console.warn("The typeface did not load.", error);
  }
}
