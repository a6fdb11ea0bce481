import type { Page } from "../../core/services/page";
import { quiet } from "./quiet";

/** A desktop window that nobody sees. It sends no frames, and its clock is the one handed in. */
export function quietPage(now: () => number): Page {
  return quiet<Page>({
    width: 1280,
    height: 720,
    hidden: false,
    filmShowing: false,
    isPhoneApp: false,
    isFullscreen: false,
    userActive: false,
    now,
    nextFrame: async () => {},
    requestFullscreen: async () => {},
    exitFullscreen: async () => {},
    exitApp: async () => {},
    playIntro: () => undefined,
    playCoastalFilm: () => undefined,
    loadBreachView: async () => undefined,
  });
}
