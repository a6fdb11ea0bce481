import { isFilmShowing } from "../platform/window";
import { type AnalyticsRuntime, cookiePrefix, GameAnalytics, isAnalyticsAllowed } from "./analytics";
import { siteSettings } from "./site-settings";

const consentKey = "wrackfen.analytics.v1";
const probeKey = `${consentKey}.check`;
const measurementId = /^G-[A-Z0-9]+$/;
const cookieName = new RegExp(`^${cookiePrefix}_ga(_[A-Z0-9]+)?$`);

declare global {
  var gameAnalyticsLayer: unknown[] | undefined; // what the hosted tag reads
  var __GAME_ANALYTICS_DISABLED__: boolean | undefined;
}

export function isStorageWritable(storage: Storage): boolean {
  try {
    storage.setItem(probeKey, "ok");
    const written = storage.getItem(probeKey);
    storage.removeItem(probeKey);
    return written === "ok" && storage.getItem(probeKey) === null;
  } catch {
    return false;
  }
}

function clearCookies(): void {
  if (location.origin !== siteSettings.origin) return;
  try {
    for (const cookie of document.cookie.split("; ")) {
      const [name] = cookie.split("=");
      // biome-ignore lint/suspicious/noDocumentCookie: the other way is missing from some browsers
      if (cookieName.test(name)) document.cookie = `${name}=; Max-Age=0; Path=/; SameSite=Lax; Secure`;
    }
  } catch {
    // a page without cookies has none to clear
  }
}

function pageRuntime(native: boolean): AnalyticsRuntime {
  return {
    referrer: document.referrer,
    allowed: () =>
      measurementId.test(siteSettings.analyticsId) &&
      isAnalyticsAllowed(location.href, native, navigator.webdriver || globalThis.__GAME_ANALYTICS_DISABLED__ === true),
    writable: () => {
      try {
        return isStorageWritable(localStorage);
      } catch {
        return false; // the page may not even reach it
      }
    },
    read: () => localStorage.getItem(consentKey),
    write: (choice) => localStorage.setItem(consentKey, choice),
    disable: (flag) => {
      Object.assign(globalThis, { [`ga-disable-${siteSettings.analyticsId}`]: flag });
    },
    command() {
      globalThis.gameAnalyticsLayer ??= [];
      // biome-ignore lint/complexity/noArguments: the hosted tag takes no list for a command
      globalThis.gameAnalyticsLayer.push(arguments);
    },
    clearQueue: () => {
      if (globalThis.gameAnalyticsLayer) globalThis.gameAnalyticsLayer.length = 0;
    },
    clearCookies,
    load: (onError) => {
      const script = document.createElement("script");
      const address = new URL(siteSettings.analyticsTagUrl);
      address.searchParams.set("id", siteSettings.analyticsId);
      address.searchParams.set("l", "gameAnalyticsLayer");
      Object.assign(script, { async: true, referrerPolicy: "no-referrer", src: address.href, onerror: onError });
      document.head.append(script);
      return () => {
        script.onerror = null;
        script.remove();
      };
    },
    defer: (work) => {
      const timer = setTimeout(work);
      return () => clearTimeout(timer);
    },
  };
}

/** Calls `work` once, when the main menu is on screen and no film runs over it. */
function whenMenuShows(work: () => void): void {
  const { body } = document;
  const watching = new AbortController();
  let timer = 0;
  const check = () => {
    timer = 0;
    if (watching.signal.aborted || body.dataset.phase !== "ready" || isFilmShowing() || document.hidden) return;
    watching.abort();
    observer.disconnect();
    work();
  };
  const plan = () => {
    if (!timer) timer = window.setTimeout(check);
  };
  const observer = new MutationObserver(plan);
  observer.observe(body, { attributeFilter: ["data-phase", "data-intro"] });
  document.addEventListener("visibilitychange", plan, { signal: watching.signal });
  plan(); // not at once: start-up may be about to play the story's film
}

export function createGameAnalytics(native: boolean): GameAnalytics {
  const analytics = new GameAnalytics(pageRuntime(native));
  if (!analytics.available) return analytics;
  addEventListener("storage", ({ key }) => {
    if (key === consentKey || key === null) analytics.syncConsent();
  });
  whenMenuShows(() => analytics.menuReady());
  return analytics;
}
