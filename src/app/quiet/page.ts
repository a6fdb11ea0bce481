import type { BreachScreen, InteriorHudService, InteriorSceneService } from "../../core/services/breach-view";
import type { Page } from "../../core/services/page";
import { BreachView } from "../../interior/breach-view";
import { interiorExit } from "../../interior/plan";
import { quiet } from "./quiet";

/** Shows nothing of a building. */
export function quietScreen(): BreachScreen {
  const scene = quiet<InteriorSceneService>({
    scopeZoom: 4,
    eyeHeight: 0,
    walking: 0,
    routeTarget: interiorExit,
    prepare: async () => {},
  });
  return { scene, hud: quiet<InteriorHudService>({}) };
}

/** A desktop window that nobody sees. It sends no frames, and its clock is the one handed in. */
export function quietPage(now: () => number): Page {
  return quiet<Page>({
    width: 1280,
    height: 720,
    hidden: false,
    filmShowing: false,
    isPhoneApp: false,
    isFullscreen: false,
    swipeEndsFullscreen: false,
    userActive: false,
    now,
    nextFrame: async () => {},
    requestFullscreen: async () => {},
    exitFullscreen: async () => {},
    exitApp: async () => {},
    playIntro: () => undefined,
    playCoastalFilm: () => undefined,
    loadBreachView: async () => (host) => new BreachView(host, quietScreen),
  });
}
