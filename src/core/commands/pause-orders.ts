import { isMarkerActive } from "../../missions/guidance/guidance";
import type { WrackfenGame } from "../game";
import type { PauseAction } from "./actions";
import { type Command, isHeroHeld, isPaused, isPausedInEarnest, when } from "./command";
import { airRefusal } from "./field";

function trackObjective(game: WrackfenGame, marker = ""): void {
  const run = game.state;
  if (!isMarkerActive(run, marker)) return;
  game.tracked = { [marker]: true };
  if (run.detour) run.detour.tracked = marker === "detour";
  game.rescueNavigator.clear();
  game.resume();
}

function orderSupport(game: WrackfenGame, call?: string): void {
  if ((call !== "helicopter" && call !== "plane") || airRefusal(game, call)) return;
  game.resume();
  game.action(call);
}

function dismount(game: WrackfenGame): void {
  if (!game.state.player.vehicle) return;
  game.resume();
  game.action("vehicle");
}

function orderLure(game: WrackfenGame): void {
  game.ui.closePanel();
  game.resume();
  game.action("lure");
}

export function canEquipReserve(game: WrackfenGame): boolean {
  return isPaused(game) && !game.state.player.vehicle && !isHeroHeld(game);
}

function equipReserve(game: WrackfenGame): void {
  if (game.secondaryAmmo === 0) return;
  game.ui.closePanel();
  game.resume();
  if (game.state.player.weapon !== game.secondaryWeapon) game.action("secondary");
  game.saveCheckpoint();
}

export const pauseOrders: Record<PauseAction, Command> = {
  "track-objective": when(isPausedInEarnest, trackObjective),
  "support-menu": when(isPausedInEarnest, orderSupport),
  "dismount-menu": when(isPaused, dismount),
  "lure-menu": when(isPausedInEarnest, orderLure),
  "equip-reserve": when(canEquipReserve, equipReserve),
};
