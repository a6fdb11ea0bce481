import { scenes } from "../../tests/scenes";
import type { WrackfenGame } from "../core/game";
import type { RunState } from "../core/run-state";

declare global {
  interface Window {
    /** Only in a test build, and only once the scene that the address names is open. */
    game: WrackfenGame;
  }
}

function adoptRun(game: WrackfenGame, run: RunState): void {
  game.state = run;
  game.graphics.setDistrict(run.district);
  game.buildPhysics();
  game.graphics.stageDeployment(run.player, run.pickups, run.zombies);
  game.ui.showPhase(run, game.saves.profile(), false, true);
}

/** Opens the scene of `?scene=name`, if any, and hands the game to whoever drives the browser. */
export function openForTests(game: WrackfenGame): void {
  const name = new URLSearchParams(location.search).get("scene");
  if (name !== null) {
    const scene = Object.hasOwn(scenes, name) ? scenes[name] : undefined;
    if (!scene) throw new Error(`No scene "${name}"; there are ${Object.keys(scenes).join(", ")}`);
    adoptRun(game, scene());
  }
  window.game = game;
}
