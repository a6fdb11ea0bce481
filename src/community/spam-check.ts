import { siteSettings } from "./site-settings";

/** The spam check's programming interface, as far as the forms need it. */
export interface SpamCheck {
  render(
    slot: HTMLElement,
    options: {
      sitekey: string;
      action: string;
      theme: "dark";
      size: "compact";
      callback(token: string): void;
      "expired-callback"(): void;
      "error-callback"(): void;
    },
  ): string;
  remove(widget: string): void;
  reset(widget: string): void;
}

declare global {
  interface Window {
    turnstile?: SpamCheck;
  }
}

const patience = 12_000; // ms
let loading: Promise<SpamCheck> | undefined;

function fetchScript(): Promise<SpamCheck> {
  const script = document.createElement("script");
  const address = new URL(siteSettings.spamScriptUrl, location.href);
  address.searchParams.set("render", "explicit");
  Object.assign(script, { async: true, src: address.href });
  return new Promise<SpamCheck>((resolve, reject) => {
    const fail = (message: string) => reject(new Error(message));
    const timer = setTimeout(() => fail("Spam check did not load. Please try again."), patience);
    script.onload = () => {
      clearTimeout(timer);
      if (window.turnstile) resolve(window.turnstile);
      else fail("Spam check is unavailable.");
    };
    script.onerror = () => {
      clearTimeout(timer);
      fail("Spam check is unavailable. Check your connection.");
    };
    document.head.append(script);
  }).catch((error: unknown) => {
    script.remove();
    loading = undefined; // the next form tries again
    throw error;
  });
}

/** Fetches the spam check once for the page. */
export async function loadSpamCheck(): Promise<SpamCheck> {
  if (window.turnstile) return window.turnstile;
  loading ??= fetchScript();
  return loading;
}
