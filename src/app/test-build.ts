import type { ThumbBot } from "../../tests/page-bot";
import { scenes } from "../../tests/scenes";
import type { WrackfenGame } from "../core/game";
import type { RunState } from "../core/run-state";

declare global {
  interface Window {
    /** Only in a test build, and only once the scene that the address names is open. */
    game: WrackfenGame;
    /** From now on a bot plays whenever the game is played. */
    startBot(): Promise<void>;
    /** Thinks for a visitor with two thumbs, once `startBot` has been called. */
    thumbBot: ThumbBot;
  }
}

/** A restored run comes back playing, so the way to its own phase is gone once more. */
function openScene(game: WrackfenGame, run: RunState): void {
  const { phase } = run;
  game.restoreRun(run, false);
  game.ui.clearTransient();
  if (phase === "paused") game.pause();
  if (phase === "dead" || phase === "victory") game.end(phase === "victory");
}

/** Opens the scene of `?scene=name`, if any, and hands the game to whoever drives the browser. */
export function openForTests(game: WrackfenGame): void {
  const name = new URLSearchParams(location.search).get("scene");
  if (name !== null) {
    const scene = Object.hasOwn(scenes, name) ? scenes[name] : undefined;
    if (!scene) throw new Error(`No scene "${name}"; there are ${Object.keys(scenes).join(", ")}`);
    openScene(game, scene());
  }
  window.game = game;
  window.startBot = async () => {
    const { PageBot, ThumbBot } = await import("../../tests/page-bot");
    if (navigator.maxTouchPoints > 0) window.thumbBot = new ThumbBot(game);
    else new PageBot(game);
  };
}
