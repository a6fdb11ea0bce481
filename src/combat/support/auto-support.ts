import type { WrackfenGame } from "../../core/game";
import type { Point } from "../../core/geometry";
import type { RunState } from "../../core/run-state";
import { hostilesInSight } from "../../core/street/physics";
import type { Sight } from "../../core/street/sight";
import { isHeavy } from "../../core/tables";
import { crowdWorth, hostilesNear } from "../enemies/crowds";
import type { Enemy } from "../enemies/enemy";
import { faceAim } from "../hero/hero-movement";
import { rotationWeapons } from "../weapons/rotation";
import { shouldAutoTransition } from "../weapons/transitioner";

type AutoSupport = "bomb" | "plane" | "helicopter" | "grenade";

/** The crowd that is worth a grenade. */
const groundSupportRule = { minimum: 6, reach: 11, clusterRadius: 5 } as const; // hostiles, m, m

const airSupportRule = { reach: 24, strikeCrowd: 18, gunshipCrowd: 6 } as const; // m, hostiles, hostiles
const grenadeHealthCap = 260;
const scanConfig = { every: 0.35, reach: 24, lowHealth: 0.25 } as const; // s, m, share

const groundSupport = {
  grenade: { cooldown: 5, toast: "AUTO DEFENSE / GRENADE OUT" },
  bomb: { cooldown: 9, toast: "AUTO DEFENSE / BOMB PLANTED" },
} as const;

/** The hostile in throwing reach with the largest crowd around him; of equal crowds the tougher one. */
export function pickGrenadeTarget(hero: Point, enemies: readonly Enemy[], sight?: Sight): Enemy | undefined {
  const { minimum, reach, clusterRadius } = groundSupportRule;
  const candidates = hostilesNear(hero, enemies, reach);
  if (candidates.length < minimum) return;
  let best: Enemy | undefined;
  let largest: number = minimum;
  let highest = 0;
  for (const enemy of candidates) {
    if (sight && !sight(hero, enemy)) continue;
    const crowd = hostilesNear(enemy, enemies, clusterRadius, sight);
    const worth = crowdWorth(crowd, grenadeHealthCap);
    if (crowd.length < largest || (crowd.length === largest && worth <= highest)) continue;
    largest = crowd.length;
    highest = worth;
    best = enemy;
  }
  return best;
}

function chooseAirSupport({ player, zombies }: RunState): AutoSupport | undefined {
  const crowd = hostilesNear(player, zombies, airSupportRule.reach);
  if (player.planes > 0 && crowd.length >= airSupportRule.strikeCrowd) return "plane";
  const worthGunship = crowd.length >= airSupportRule.gunshipCrowd || crowd.some((enemy) => isHeavy(enemy.kind));
  return player.helicopters > 0 && worthGunship ? "helicopter" : undefined;
}

/** `nearby` are those in the hero's sight; aircraft count everybody. */
export function chooseAutoSupport(
  run: RunState,
  nearby: readonly Enemy[],
  groundReady: boolean,
  airReady: boolean,
  grenadeTarget?: Enemy,
): AutoSupport | undefined {
  const { player } = run;
  const { minimum, clusterRadius } = groundSupportRule;
  if (run.phase !== "playing") return;
  if (groundReady && player.bombs > 0 && hostilesNear(player, nearby, clusterRadius).length >= minimum) return "bomb";
  const air = airReady ? chooseAirSupport(run) : undefined;
  return air ?? (groundReady && player.grenade > 0 && grenadeTarget ? "grenade" : undefined);
}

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
  const run = game.state;
  const groundReady = game.groundSupportCooldown === 0;
  const airReady = game.supportCooldown === 0 && game.heliTime <= 0 && game.planeTime <= 0;
  const canThrow = groundReady && run.player.grenade > 0;
  const target = canThrow ? pickGrenadeTarget(run.player, nearby, (from, to) => game.fuelSight(from, to)) : undefined;
  const choice = chooseAutoSupport(run, nearby, groundReady, airReady, target);
  if (!choice) return;
  if (choice === "grenade" && target) {
    game.aimPoint.x = target.x;
    game.aimPoint.z = target.z;
    faceAim(run.player, target);
  }
  game.action(choice);
  if (choice !== "grenade" && choice !== "bomb") return;
  game.groundSupportCooldown = groundSupport[choice].cooldown;
  game.ui.toast(groundSupport[choice].toast);
}
