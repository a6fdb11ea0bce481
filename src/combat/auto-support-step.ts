import type { WrackfenGame } from "../core/game";
import { faceAim } from "../core/hero-movement";
import { hostilesInSight } from "../core/physics";
import { chooseAutoSupport, pickGrenadeTarget } from "./auto-support";
import type { Enemy } from "./enemy";
import { rotationWeapons } from "./rotation";
import { shouldAutoTransition } from "./transitioner";

const scanConfig = { every: 0.35, reach: 24, lowHealth: 0.25 } as const; // s, m, share

const groundSupport = {
  grenade: { cooldown: 5, toast: "AUTO DEFENSE / GRENADE OUT" },
  bomb: { cooldown: 9, toast: "AUTO DEFENSE / BOMB PLANTED" },
} as const;

/** With simple controls the hero reaches for transitioner, explosives and air support by himself. */
export function stepAutoSupport(game: WrackfenGame, dt: number): void {
  game.supportCooldown = Math.max(0, game.supportCooldown - dt);
  game.groundSupportCooldown = Math.max(0, game.groundSupportCooldown - dt);
  game.supportScan -= dt;
  if (game.supportScan > 0) return;
  game.supportScan = scanConfig.every;
  const nearby = hostilesInSight(game, scanConfig.reach);
  if (needsTransitioner(game, nearby)) game.action("transitioner");
  callSupport(game, nearby);
}

function needsTransitioner(game: WrackfenGame, nearby: Enemy[]): boolean {
  const run = game.state;
  if (game.graphics.finisherProtection(run) || run.time < game.manualWeaponUntil) return false;
  if (!shouldAutoTransition(run, nearby)) return false;
  // Otherwise the weapon rotation comes round to it.
  return (
    run.player.cells === 1 ||
    run.player.hp < run.upgrades.maxHp * scanConfig.lowHealth ||
    !game.settings.autoRotateWeapons ||
    rotationWeapons(run).length < 2
  );
}

function callSupport(game: WrackfenGame, nearby: Enemy[]): void {
  const { state: run, heliTime, planeTime } = game;
  const groundReady = game.groundSupportCooldown === 0;
  const airReady = game.supportCooldown === 0;
  const canThrow = groundReady && run.player.grenade > 0;
  const target = canThrow ? pickGrenadeTarget(run.player, nearby, (from, to) => game.fuelSight(from, to)) : undefined;
  const choice = chooseAutoSupport(run, nearby, heliTime, planeTime, run.zombies, groundReady, airReady, target);
  if (!choice) return;
  if (choice === "grenade") {
    if (!target) return;
    game.aimPoint.x = target.x;
    game.aimPoint.z = target.z;
    faceAim(run.player, target);
  }
  game.action(choice);
  if (choice !== "grenade" && choice !== "bomb") return;
  game.groundSupportCooldown = groundSupport[choice].cooldown;
  game.ui.toast(groundSupport[choice].toast);
}
