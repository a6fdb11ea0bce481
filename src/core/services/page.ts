import type { WrackfenGame } from "../game";
import type { BreachHost, BreachViewService } from "./breach-view";

export const storyFilmIds = ["garage", "ride", "warden"] as const;
export type StoryFilmId = (typeof storyFilmIds)[number];

/** A film that is showing. */
export interface FilmPlayback {
  finish(): void;
}

/** The window that the game runs in. */
export interface Page {
  readonly width: number;
  readonly height: number;
  readonly hidden: boolean;
  readonly filmShowing: boolean;
  readonly isPhoneApp: boolean;
  readonly isFullscreen: boolean;
  /** Whether a thumb that pulls a stick down ends fullscreen, as on an iPad: then only the player himself asks for it. */
  readonly swipeEndsFullscreen: boolean;
  /** The player has just pressed something, so a request for fullscreen may be granted. */
  readonly userActive: boolean;
  /** Milliseconds, on the clock of the frames' timestamps. */
  now(): number;
  requestFrame(callback: (timestamp: number) => void): void;
  /** Resolves once what was just put on the page has been painted. */
  nextFrame(): Promise<void>;
  /** These three reject when the platform refuses. */
  requestFullscreen(): Promise<void>;
  exitFullscreen(): Promise<void>;
  exitApp(): Promise<void>;
  /** The hero's intro, unless a story film or the departure is asked for; nothing where no film can show. */
  playIntro(game: WrackfenGame, muted?: boolean, storyId?: StoryFilmId, departure?: boolean): FilmPlayback | undefined;
  playCoastalFilm(game: WrackfenGame): FilmPlayback | undefined;
  /** Loads the interior's code and answers the maker of its view; nothing where no interior can show. */
  loadBreachView(): Promise<((host: BreachHost) => BreachViewService) | undefined>;
}
