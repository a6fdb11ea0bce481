import type { WrackfenGame } from "../core/game";
import { planarDistance } from "../core/run-state";
import { decoyConfig, updateDecoy } from "./decoy";

const hearingMargin = 0.35; // m
const beep = { perSecond: 1.6, reach: 24, fromHz: 940, toHz: 640, seconds: 0.16, gain: 0.08 } as const;

/** Flies the decoy, saves its landing and beeps while it lures. */
export function stepDecoy(game: WrackfenGame, dt: number): void {
  const run = game.state;
  const decoy = run.distraction;
  if (!decoy || game.practice) return;
  const beatBefore = Math.floor(decoy.age * beep.perSecond);
  const landed = updateDecoy(run, dt, (from, to) => game.supplyAccess.clearRoute(from, to, hearingMargin));
  if (landed) game.saveCheckpoint();

  const luring = decoy.age >= decoyConfig.flight && decoy.age < decoyConfig.flight + decoyConfig.duration;
  const due = landed || Math.floor(decoy.age * beep.perSecond) !== beatBefore;
  if (luring && due && planarDistance(run.player, decoy) < beep.reach) {
    game.audio.tone(beep.fromHz, beep.seconds, beep.gain, "triangle", beep.toHz);
  }
}
