// Whatever this file imports is loaded before anything shows: keep the renderer and the physics out of it.
import { rememberTurn } from "../core/commands/second-press";
import type { WrackfenGame } from "../core/game";
import { storedSettings } from "../core/saves/settings";
import { loadCode } from "../drawing/loading/outage";
import { studioShots } from "../films/catalogue";
import { shotMedia } from "../films/film";
import { StudioIntro } from "../films/studio-intro";
import { loadLook } from "../interface/look";
import { isPhoneApp, listenToApp, lockLandscape } from "../platform/phone-bridge";
import { nextFrame } from "../platform/window";
import { createAudio } from "./audio";
import { pageStorage } from "./storage";

/**
 * A tab that the browser opens again comes from its store, however old. Such a page starts, but an update has replaced the
 * code that it asks for later, as for a building.
 */
async function renewOldPage(): Promise<void> {
  const [visit] = performance.getEntriesByType("navigation");
  if (!(visit instanceof PerformanceNavigationTiming) || visit.type !== "back_forward") return;
  const answer = await fetch(`?${Date.now()}`); // while such a page loads, the store answers for each address that it knows
  const code = document.querySelector("script[type=module]")?.getAttribute("src") ?? "";
  const isOld = answer.ok && !(await answer.text()).includes(code);
  const { phase = "ready" } = document.body.dataset;
  if (isOld && phase === "ready") location.reload(); // but never amid a fight
}

/** Brings up the page's one game behind the studio's film; rejects with the first error on the way. */
export async function bootGame(): Promise<WrackfenGame> {
  // Browsers of 2021, as televisions have them, read the code: there a film or the first mission would stand still without a word.
  if (!("structuredClone" in window && "findLast" in Array.prototype)) throw new Error("This browser is too old");
  renewOldPage().catch(() => {}); // without a line it plays as it is
  const storage = pageStorage();
  const settings = storedSettings(storage);
  settings.sound = true; // in memory only
  const audio = createAudio(settings);
  let game: WrackfenGame | undefined;
  let introMuted: boolean | undefined; // how the completed film ended, until there is a game to go on with
  let placard: HTMLElement | undefined;
  const afterFilm = (completed: boolean, muted: boolean) => {
    if (game) {
      if (completed && settings.storyIntro) game.playIntro(muted);
      return;
    }
    if (completed) introMuted = muted;
    placard = showPlacard();
  };
  const film = new StudioIntro(
    audio,
    () => game?.input.reset(),
    isPhoneApp,
    afterFilm,
    () => game?.ui.soundIcon(),
  );
  document.querySelector("picture")?.remove(); // the film holds it now, and a turned phone would fetch the other shape
  void loadLook();
  try {
    await nextFrame();
    // In two halves side by side, or the 3D library would be asked for only once all the rest has come.
    const [{ openGame }] = await loadCode(() => Promise.all([import("./open-game"), import("../scene/stage")]));
    game = await openGame(storage, settings, audio);
    audio.update();
    game.ui.soundIcon();
    if (introMuted !== undefined && settings.storyIntro && !document.hidden) game.playIntro(introMuted);
    if (isPhoneApp) connectPhone(game, film);
    return game;
  } catch (error) {
    film.finish(false);
    throw error;
  } finally {
    placard?.remove();
  }
}

function showPlacard(): HTMLElement {
  const [shot] = studioShots;
  const placard = document.createElement("section");
  const picture = new Image();
  placard.className = "launch-wait";
  placard.setAttribute("role", "status");
  picture.src = shotMedia(shot, !isPhoneApp && innerHeight > innerWidth).poster;
  picture.alt = shot.title;
  placard.append(picture, document.createElement("span"));
  placard.lastElementChild?.append("Loading battlefield");
  return document.body.appendChild(placard);
}

export function showFatalError(error: unknown): void {
  console.error(error);
  const notice = document.createElement("div");
  notice.className = "fatal-error";
  notice.setAttribute("role", "alert");
  notice.textContent = "The battlefield could not start. Enable hardware acceleration or try another browser.";
  document.body.append(notice);
}

/** The game runs on without any service that the phone fails to give. */
function connectPhone(game: WrackfenGame, film: StudioIntro): void {
  const endFilms = () => {
    film.finish(false);
    game.finishIntro();
  };
  const toBackground = () => {
    endFilms();
    game.pause();
  };
  void Promise.allSettled([listenToApp(toBackground, () => goBack(game, endFilms)), lockLandscape()]);
}

function goBack(game: WrackfenGame, endFilms: () => void): void {
  if (game.page.filmShowing) {
    endFilms();
    rememberTurn(game, "pause"); // or a second press leaves the app
  } else game.action(game.state.phase === "ready" && !game.ui.panelOpen() ? "exit-game" : "pause");
}
