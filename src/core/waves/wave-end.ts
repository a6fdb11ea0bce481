import { allMissionsComplete, readyForFinale } from "../../missions/framework";
import type { WrackfenGame } from "../game";
import { showPhaseScreen } from "../lifecycle";
import { killQuota } from "../run-state";
import { lastWave } from "../tables";

/** With the wave's kills made: the upgrade screen, or in the last wave the boss and then the victory. */
export function checkWaveEnd(game: WrackfenGame, dt: number): void {
  const run = game.state;
  if (run.waveKills < killQuota(run.district, run.wave) || isSceneShowing(game)) return;
  if (run.wave < lastWave) offerUpgrade(game);
  else advanceFinale(game, dt);
}

// A run on the upgrade screen can't be saved while a rescue is pending.
function isSceneShowing({ state, divineFinishAt, audio, graphics }: WrackfenGame): boolean {
  if (state.divinePending || state.time < divineFinishAt || graphics.finisherProtection(state)) return true;
  return audio.divineVoiceActive || graphics.divinePresentationActive;
}

function offerUpgrade(game: WrackfenGame): void {
  game.state.phase = "upgrade";
  game.input.reset();
  game.saveCheckpoint();
  showPhaseScreen(game, false);
  game.audio.notify();
}

function advanceFinale(game: WrackfenGame, dt: number): void {
  const run = game.state;
  const cleared = run.bossDefeated && allMissionsComplete(run);
  if (!cleared && !readyForFinale(run)) {
    run.bossArrival = undefined;
    game.finaleWait = 0;
  } else if (run.bossSpawned) {
    if (cleared && !run.wardenFinale?.reunion) game.end(true);
  } else if (game.finaleWait > 0) {
    game.updateFinale(dt);
  } else {
    game.finaleWait = dt;
    game.scans = {}; // all planners look in the next step: what the last mission has opened is placed before his mark
  }
}
