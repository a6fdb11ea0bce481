import type { GameAudio } from "../sound/audio";
import { prefetchTracks } from "../sound/opening-soundtrack";
import { heroTracks, studioShots, studioTracks } from "./catalogue";
import { OpeningPlayer } from "./player";

const credit: string = import.meta.env.VITE_STUDIO_CREDIT ?? "";

/** The studio's film, while the game's code loads. */
export class StudioIntro {
  private readonly player: OpeningPlayer;

  /** For `onFinish`, a film that was seen or skipped is completed, and one that the page's leaving ended is not. */
  constructor(
    audio: GameAudio,
    resetInput: () => void,
    isPhoneApp: boolean,
    onFinish: (completed: boolean, muted: boolean) => void,
    soundIcon: () => void,
  ) {
    const { settings } = audio;
    if (settings.sound && settings.storyIntro) prefetchTracks(heroTracks);
    this.player = new OpeningPlayer({
      id: "studio-intro",
      title: credit ? `Quinvale Studio, ${credit}` : "Quinvale Studio",
      shots: studioShots,
      settings,
      isPhoneApp,
      resetInput,
      soundtrack: { audio, tracks: studioTracks },
      onFinish,
    });
  }

  finish(completed = true): void {
    this.player.finish(completed);
  }
}
