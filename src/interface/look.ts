import { loadCode, throughOutage } from "../drawing/loading/outage";

/** None for a style sheet that never came: in some browsers it can't be read, in others it isn't there. */
function rulesOf(sheet: CSSStyleSheet | null): CSSRule[] {
  try {
    return [...(sheet?.cssRules ?? [])];
  } catch {
    return [];
  }
}

/** The browser asks for a sheet once for each link, so that another one must take its place. */
function renewSheet(link: HTMLLinkElement): Promise<void> {
  const { rel, href, crossOrigin } = link;
  const again = Object.assign(document.createElement("link"), { rel, href, crossOrigin });
  return new Promise((resolve, reject) => {
    again.onload = () => {
      link.remove();
      resolve();
    };
    again.onerror = () => {
      again.remove();
      reject(new Error(`Loading ${href} failed`));
    };
    link.after(again);
  });
}

/** A face that has failed is never fetched again; one whose rule is written anew is. */
function renewFaces(): void {
  for (const sheet of document.styleSheets) {
    for (const [index, rule] of rulesOf(sheet).entries()) {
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

/** Fetches the page's typeface before any text asks for it, and its own style sheets if an outage has kept them away. */
export async function loadLook(): Promise<void> {
  const links = [...document.querySelectorAll<HTMLLinkElement>("link[rel=stylesheet]")]; // later ones come with code
  // An extension's can't be read either, and stays as it is.
  const own = links.filter(({ href }) => href.startsWith(`${location.origin}/`));
  const missing = own.filter(({ sheet }) => rulesOf(sheet).length === 0);
  try {
    for (const link of missing) await loadCode(() => renewSheet(link));
    await throughOutage(() => fetchFaces());
  } catch (error) {
    console.warn("The page's colours or typeface did not load.", error);
  }
}
