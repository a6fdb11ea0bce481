// What a single kind of device does otherwise, and no feature of the page tells.

/** An iPhone or iPad, in whatever browser, also where it calls itself a Mac: no other device knows this style. */
export function isAppleTouchDevice(): boolean {
  return CSS.supports("-webkit-touch-callout", "none");
}

/** Opened from an iPhone's or iPad's Home Screen. `display-mode` says so only where the site's manifest was found. */
export function isOnAppleHomeScreen(): boolean {
  return isAppleTouchDevice() && "standalone" in navigator && navigator.standalone === true;
}

/** Safari on a Mac, every browser of an iPhone or iPad, and the few elsewhere that share their engine. */
export function isAppleBrowser(): boolean {
  return navigator.vendor.startsWith("Apple");
}

/** Chrome, Edge and their kin on Windows. */
export function isChromiumOnWindows(): boolean {
  return /Windows.*Chrome/.test(navigator.userAgent);
}
