import { loadAppBrowser } from "../platform/phone-bridge";
import { communityPath, communityReturnUrl, parseAddress } from "./page-address";
import { siteSettings } from "./site-settings";

interface Listener {
  remove(): Promise<void>;
}

function checkAddress(address: string): void {
  const url = parseAddress(address);
  if (!url || url.origin !== siteSettings.origin || url.pathname !== communityPath) {
    throw new Error("Invalid community address");
  }
}

/**
 * Shows the community page over the phone app. `close` is called once: when the player leaves the browser,
 * or when the page's return link arrives.
 */
export async function openCommunityBrowser(address: string, close: () => void): Promise<void> {
  checkAddress(address);
  const { App, Browser } = await loadAppBrowser();
  const listeners: Listener[] = [];
  let isFinished = false;
  const drop = (listener: Listener) => void listener.remove().catch(() => undefined);
  const end = () => {
    isFinished = true;
    for (const listener of listeners.splice(0)) drop(listener);
  };
  const finish = () => {
    if (isFinished) return;
    end();
    close();
  };
  const keep = (listener: Listener) => {
    if (isFinished) drop(listener);
    else listeners.push(listener);
  };
  try {
    keep(await Browser.addListener("browserFinished", finish));
    keep(
      await App.addListener("appUrlOpen", ({ url }) => {
        if (url === communityReturnUrl) void Browser.close().then(finish, finish);
      }),
    );
    if (!isFinished) await Browser.open({ url: address, toolbarColor: "#141a19", presentationStyle: "fullscreen" });
  } catch (error) {
    end();
    throw error;
  }
}
