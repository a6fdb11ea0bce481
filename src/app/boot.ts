// Whatever this file imports is loaded before anything shows: keep the renderer and the physics out of it.
import type { WrackfenGame } from "../core/game";
import { storedSettings } from "../core/settings";
import { createAudio } from "./audio";
import { isPhoneApp, listenToApp, lockLandscape } from "./phone-bridge";
import { pageStorage } from "./storage";
import { nextFrame } from "./window";

/** Brings up the page's one game; rejects with the first error on the way. */
export async function bootGame(): Promise<WrackfenGame> {
  const storage = pageStorage();
  const settings = storedSettings(storage);
  settings.sound = true; // in memory only
  const audio = createAudio(settings);
  const placard = showPlacard();
  try {
    await nextFrame();
    const { openGame } = await import("./open-game");
    const game = openGame(storage, settings, audio);
    audio.update();
    game.ui.soundIcon();
    game.ui.saveStatus(!game.saves.persistent);
    if (settings.storyIntro && !document.hidden) game.playIntro();
    if (isPhoneApp) connectPhone(game);
    return game;
  } finally {
    placard.remove();
  }
}

function showPlacard(): HTMLElement {
  const placard = document.createElement("section");
  placard.className = "launch-wait";
  placard.role = "status";
  placard.appendChild(document.createElement("span")).textContent = "Loading battlefield";
  return document.body.appendChild(placard);
}

export function showFatalError(error: unknown): void {
  console.error(error);
  const notice = document.createElement("div");
  notice.className = "fatal-error";
  notice.role = "alert";
  notice.textContent = "The battlefield could not start. Enable hardware acceleration or try another browser.";
  document.body.append(notice);
}

/** The game runs on without any service that the phone fails to give. */
function connectPhone(game: WrackfenGame): void {
  const toBackground = () => {
    game.finishIntro();
    game.pause();
  };
  void Promise.allSettled([listenToApp(toBackground, () => goBack(game)), lockLandscape()]);
}

function goBack(game: WrackfenGame): void {
  if (game.page.filmShowing) game.finishIntro();
  else game.action(game.state.phase === "ready" && !game.ui.panelOpen() ? "exit-game" : "pause");
}
