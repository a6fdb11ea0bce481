import { nextFrame } from "../platform/window";
import type { GameAudio } from "../sound/audio";
import { prefetchTracks } from "../sound/opening-soundtrack";
import { heroIntroShots, heroTracks, studioShots, studioTracks } from "./catalogue";
import { shotMedia } from "./film";
import { OpeningPlayer } from "./player";

const credit: string = import.meta.env.VITE_STUDIO_CREDIT ?? "";

/** For the life of the page: a picture that nobody holds is fetched anew. */
const heroPictures: HTMLImageElement[] = [];

/** On a slow line the studio's film comes first, then the first picture with the game's code, then the rest. */
async function fetchHeroIntro(portrait: boolean, sound: boolean): Promise<void> {
  await nextFrame(); // until the studio's film has asked for its own
  if (sound) prefetchTracks(heroTracks, "low");
  for (const shot of heroIntroShots) {
    const picture = new Image();
    picture.fetchPriority = shot === heroIntroShots[0] ? "high" : "auto";
    picture.src = shotMedia(shot, portrait).poster;
    heroPictures.push(picture);
  }
}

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
    if (settings.storyIntro) void fetchHeroIntro(this.player.portraitLayout, settings.sound);
  }

  finish(completed = true): void {
    this.player.finish(completed);
  }
}
