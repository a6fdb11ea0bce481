import { Capacitor } from "@capacitor/core";

// The phone's services load on demand, so the web game never fetches them.

export const isPhoneApp = Capacitor.isNativePlatform();

export async function exitApp(): Promise<void> {
  const { App } = await import("@capacitor/app");
  await App.exitApp();
}

export async function listenToApp(onBackground: () => void, onBackButton: () => void): Promise<void> {
  const { App } = await import("@capacitor/app");
  await App.addListener("appStateChange", ({ isActive }) => {
    if (!isActive) onBackground();
  });
  await App.addListener("backButton", onBackButton);
}

export async function lockLandscape(): Promise<void> {
  const { ScreenOrientation } = await import("@capacitor/screen-orientation");
  await ScreenOrientation.lock({ orientation: "landscape" });
}

export function hasPhoneHaptics(): boolean {
  return isPhoneApp && Capacitor.isPluginAvailable("Haptics");
}

/** Answers the function that gives one knock. */
export async function loadPhoneHaptics(): Promise<(heavy: boolean) => Promise<void>> {
  const { Haptics, ImpactStyle } = await import("@capacitor/haptics");
  return (heavy) => Haptics.impact({ style: heavy ? ImpactStyle.Heavy : ImpactStyle.Medium });
}

/** The browser that opens a page over the app, and the app, which hears of the links that lead back to it. */
export async function loadAppBrowser() {
  const [{ App }, { Browser }] = await Promise.all([import("@capacitor/app"), import("@capacitor/browser")]);
  return { App, Browser };
}
