import { expect, vi } from "vitest";
import { advance, createHeadlessGame, type HeadlessOptions } from "../src/app/quiet/headless";
import type { Enemy } from "../src/combat/enemy";
import type { WrackfenGame } from "../src/core/game";
import type { Pickup, Point } from "../src/core/run-state";
import type { PickupKind } from "../src/core/tables";
import { brokenRule } from "../src/core/valid-run";
import { createEmptyStreet, standEnemy } from "./empty-street";

const holdingFire = { controlMode: "advanced", autoFire: false, autoRotateWeapons: false } as const;

/** An empty street whose hero does nothing unasked, and the toasts shown in it. */
export function createStillStreet(options: HeadlessOptions = {}): { game: WrackfenGame; toasts: string[] } {
  const toasts: string[] = [];
  const ui = { toast: (text: string) => toasts.push(text) };
  const game = createEmptyStreet({ ...options, settings: { ...holdingFire, ...options.settings }, watch: { ui } });
  toasts.length = 0;
  game.playerInvulnerable = 0;
  return { game, toasts };
}

/** Comes back to a stored run in a new page; nobody new joins the horde. */
export function reopen(storage: HeadlessOptions["storage"]): WrackfenGame {
  const game = createHeadlessGame({ storage, started: false });
  Object.assign(game.settings, holdingFire);
  vi.spyOn(game, "updateReinforcements").mockReturnValue();
  game.continueRun();
  return game;
}

/** Plays on, and fails at the first step after which the run could not be stored. */
export function playStorable(game: WrackfenGame, seconds: number): void {
  for (let steps = Math.round(seconds * 60); steps > 0; steps--) {
    advance(game, 1 / 60);
    expect(brokenRule(JSON.parse(JSON.stringify(game.state)))).toBeUndefined();
  }
}

export function placeHero(game: WrackfenGame, { x, z }: Point): void {
  Object.assign(game.state.player, { x, z });
  game.playerBody.setPosition({ x, y: z });
  game.graphics.resetCamera();
}

/** Sturdy walkers in a row along z, too far apart to push each other. */
export function standRow(game: WrackfenGame, count: number, { x, z }: Point): Enemy[] {
  return Array.from({ length: count }, (_, place) => standEnemy(game, "walker", { x, z: z + 0.8 * place }));
}

export function layPickup(game: WrackfenGame, kind: PickupKind, at: Point, fields: Partial<Pickup> = {}): Pickup {
  const pickup = { id: game.nextId++, kind, x: at.x, z: at.z, age: 0, ...fields };
  game.state.pickups.push(pickup);
  return pickup;
}
