import type { WrackfenGame } from "../core/game";
import type { FilmPlayback, StoryFilmId } from "../core/services/page";
import type { GameAudio } from "../sound/audio";
import {
  departureFilm,
  departureTracks,
  filmStems,
  heroIntroShots,
  heroTracks,
  storyFilmShot,
  storyFilms,
} from "./catalogue";
import { OpeningPlayer } from "./player";

function choose(storyId: StoryFilmId | undefined, departure: boolean) {
  if (departure) return { title: "Rovan: The departure", shots: departureFilm, tracks: departureTracks };
  if (storyId) return { title: storyFilms[storyId].title, shots: [storyFilmShot(storyId)], tracks: filmStems(storyId) };
  return { title: "Rovan: Emberwake opening", shots: heroIntroShots, tracks: heroTracks };
}

/** The hero's intro, a story film or the departure. */
export class IntroPlayback implements FilmPlayback {
  private readonly player: OpeningPlayer;

  constructor(game: WrackfenGame, audio: GameAudio, muted = false, storyId?: StoryFilmId, departure = false) {
    const { title, shots, tracks } = choose(storyId, departure);
    this.player = new OpeningPlayer({
      id: "rovan-intro",
      title,
      shots,
      settings: game.settings,
      muted,
      isPhoneApp: game.page.isPhoneApp,
      resetInput: () => game.input.reset(),
      soundtrack: { audio, tracks },
      onFinish: () => {},
    });
  }

  finish(): void {
    this.player.finish();
  }
}
