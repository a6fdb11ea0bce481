import type { WrackfenGame } from "../game";
import { pauseFirst } from "../lifecycle";
import type { FilmPlayback, StoryFilmId } from "../services/page";

/** The street stops only for a film that really shows. */
function showFilm(game: WrackfenGame, start: () => FilmPlayback | undefined): void {
  if (game.page.filmShowing || game.practice || game.contextLost) return;
  const film = start();
  if (!film) return;
  game.intro = film;
  pauseFirst(game);
  game.audio.stopRadio();
  game.input.reset();
}

/** The hero's intro, unless a story film or the departure is asked for. */
export function playIntro(this: WrackfenGame, muted?: boolean, storyId?: StoryFilmId, departure = false): void {
  showFilm(this, () => this.page.playIntro(this, muted, storyId, departure));
}

export function playCoastalFilm(game: WrackfenGame): void {
  showFilm(game, () => game.page.playCoastalFilm(game));
}

export function finishIntro(this: WrackfenGame): void {
  this.intro?.finish();
}

export function enterFullscreen(this: WrackfenGame): void {
  const { page } = this;
  if (page.isPhoneApp || page.swipeEndsFullscreen || page.isFullscreen || !page.userActive) return;
  page.requestFullscreen().catch(() => {}); // the game plays as well in a window
}
