/*
 * Plays the coastal shot through an `OpeningPlayer` and, unless motion is reduced, loads a live
 * scene for it in the background. The player reaches that scene through the callbacks from
 * `liveScene`, which report it as not ready until loading is done. The two flags join both sides:
 * `sceneReady` lets the drawing begin, and `finished` stops a load that comes too late.
 */
import type { WrackfenGame } from "../../core/game";
import type { FilmPlayback } from "../../core/services/page";
import { isMotionReduced } from "../../platform/window";
import type { GameAudio } from "../../sound/audio";
import { type FilmScene, OpeningPlayer } from "../player";
import type { CoastalMemoryScene } from "./memory-scene";
import { coastalMemoryShot, coastalTracks } from "./story";

/** The film of the shore, drawn live on the game's canvas unless motion is reduced. */
export class CoastalMemoryFilm implements FilmPlayback {
  private readonly player: OpeningPlayer;
  private scene: CoastalMemoryScene | undefined;
  private sceneReady = false;
  private finished = false;

  constructor(game: WrackfenGame, audio: GameAudio) {
    const { settings, page } = game;
    const reduced = isMotionReduced(settings);
    this.player = new OpeningPlayer({
      id: "rovan-intro",
      title: coastalMemoryShot.title,
      shots: [coastalMemoryShot],
      settings,
      isPhoneApp: page.isPhoneApp,
      resetInput: () => game.input.reset(),
      soundtrack: { audio, tracks: coastalTracks },
      scene: reduced ? undefined : this.liveScene(game),
      onFinish: () => {},
    });
    // Comes after the player is set, because a failed load ends the film through it.
    if (!reduced) void this.openScene(game);
  }

  finish(): void {
    this.player.finish();
  }

  private liveScene({ graphics }: WrackfenGame): FilmScene {
    return {
      ready: () => this.sceneReady,
      render: (seconds) => {
        graphics.fitWindow();
        this.scene?.render(seconds);
      },
      finish: () => {
        this.finished = true;
        this.scene?.dispose();
      },
    };
  }

  private async openScene({ graphics }: WrackfenGame): Promise<void> {
    try {
      const [{ openCoastalScene }] = await Promise.all([import("./memory-scene"), graphics.prepareBattlefield()]);
      // The film may end during the imports, when there is no scene yet to dispose of, so none is
      // opened.
      if (this.finished) return;
      // Stored before the wait, so that a film that ends meanwhile can still dispose of it.
      this.scene = openCoastalScene(graphics);
      await this.scene.ready;
      this.sceneReady = true;
    } catch (error) {
      console.warn("The coastal film can't be drawn", error);
      this.finish();
    }
  }
}
