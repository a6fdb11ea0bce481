import { vi } from "vitest";
import { advance, type HeadlessOptions } from "../src/app/quiet/headless";
import type { WrackfenGame } from "../src/core/game";
import type { Point } from "../src/core/run-state";
import { brokenRule } from "../src/core/valid-run";
import { createEmptyStreet } from "./empty-street";

const stepSeconds = 1 / 60;

/** An empty street in which added enemies steer and strike, and the hero neither shoots nor gets help. */
export function createHordeStreet(options: HeadlessOptions = {}): WrackfenGame {
  const settings = { controlMode: "advanced", autoFire: false, ...options.settings } as const;
  const game = createEmptyStreet({ ...options, settings });
  vi.mocked(game.moveEnemies).mockRestore();
  game.state.companion = undefined;
  game.playerInvulnerable = 0;
  return game;
}

export function placeHero(game: WrackfenGame, { x, z }: Point): void {
  Object.assign(game.state.player, { x, z });
  game.playerBody.setPosition({ x, y: z });
}

/** Health and shield together. */
export function vitality({ state: { player } }: WrackfenGame): number {
  return player.hp + player.shield;
}

/** Plays until something is so, and answers the seconds that took. The run must be fit to save at every step. */
export function playUntil(game: WrackfenGame, done: () => unknown, limit = 10): number {
  for (let steps = 0; steps * stepSeconds <= limit; steps++) {
    if (done()) return steps * stepSeconds;
    advance(game, stepSeconds);
    const broken = brokenRule(JSON.parse(JSON.stringify(game.state)));
    if (broken) throw new Error(`The run can't be saved: ${broken}`);
  }
  throw new Error(`Still waiting after ${limit} s for ${done}`);
}
