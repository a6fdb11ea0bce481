import type { Page } from "../core/services/page";
import { withLoadLimit } from "../drawing/loading/asset-queue";
import { loadCode } from "../drawing/loading/outage";
import { CoastalMemoryFilm } from "../films/coastal/memory-film";
import { IntroPlayback } from "../films/intro-playback";
import { isAppleTouchDevice } from "../platform/devices";
import { exitApp, isPhoneApp } from "../platform/phone-bridge";
import { isFilmShowing, nextFrame } from "../platform/window";
import { GameAudio } from "../sound/audio";

export const page: Page = {
  get width() {
    return innerWidth;
  },
  get height() {
    return innerHeight;
  },
  get hidden() {
    return document.hidden;
  },
  get filmShowing() {
    return isFilmShowing();
  },
  get isFullscreen() {
    return Boolean(document.fullscreenElement);
  },
  swipeEndsFullscreen: isAppleTouchDevice(),
  get userActive() {
    return navigator.userActivation?.isActive ?? false;
  },
  isPhoneApp,
  now: () => performance.now(),
  requestFrame: (callback) => requestAnimationFrame(callback),
  nextFrame,
  // Async, so that a browser without fullscreen rejects instead of throwing.
  requestFullscreen: async () => document.documentElement.requestFullscreen({ navigationUI: "hide" }),
  exitFullscreen: async () => document.exitFullscreen(),
  exitApp,
  playIntro: (game, muted, storyId, departure) =>
    game.audio instanceof GameAudio ? new IntroPlayback(game, game.audio, muted, storyId, departure) : undefined,
  playCoastalFilm: (game) => (game.audio instanceof GameAudio ? new CoastalMemoryFilm(game, game.audio) : undefined),
  loadBreachView: async () => (await withLoadLimit(import("../interior/view/screen"), "the building")).openBuilding,
};

/**
 * The code of what is opened later, the building first: an update replaces the files behind an open page. What can't be had
 * even after an outage is asked for again when it is wanted.
 */
export function fetchLaterScreens(): Promise<unknown> {
  const screens: (() => Promise<unknown>)[] = [
    () => import("../interior/view/screen"),
    () => import("../interface/garage/diorama"),
    () => import("../community/panel"),
    () => import("../interface/panels/victory-card-panel"),
    () => import("../films/coastal/memory-scene"),
  ];
  return Promise.allSettled(screens.map(loadCode));
}
