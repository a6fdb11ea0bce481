import { wearSaved } from "../../combat/allies/allies";
import { waveRewardPickup } from "../../combat/supplies/pickups";
import { installKit } from "../../combat/weapons/kits";
import type { WrackfenGame } from "../game";
import { showPhaseScreen } from "../lifecycle";
import { applyUpgrade, grantWaveBonus, isPowerUpId, killQuota } from "../run-state";
import { isVehicleKind } from "../tables";
import { createPacing, pacingConfig } from "../waves/pacing";

const waveStart = { shelter: 2, rewardOffset: { x: 3, z: -2 } } as const; // s, m
const prefixes = { vehicle: "vehicle:", kit: "kit:" } as const;

/** Takes the choice between two waves and starts the next; a refused choice leaves the screen up. */
export function chooseUpgrade(game: WrackfenGame, choice = ""): void {
  const { state: run, ui } = game;
  if (run.phase !== "upgrade" || !grantChoice(game, choice)) return;
  startNextWave(game);
  if (choice.startsWith(prefixes.vehicle)) announceRide(game);
  grantWaveBonus(run);
  game.saveCheckpoint();
  showPhaseScreen(game, false);
  ui.banner(`WAVE ${String(run.wave + 1).padStart(2, "0")} / ${killQuota(run.district, run.wave)} TO CLEAR`);
  game.audio.notify();
}

function grantChoice(game: WrackfenGame, choice: string): boolean {
  if (choice.startsWith(prefixes.vehicle)) {
    const kind = choice.slice(prefixes.vehicle.length);
    return isVehicleKind(kind) && game.requisition(kind);
  }
  if (choice.startsWith(prefixes.kit)) return installKit(game.state, choice.slice(prefixes.kit.length));
  applyUpgrade(game.state, choice);
  return isPowerUpId(choice);
}

function startNextWave(game: WrackfenGame): void {
  const run = game.state;
  run.wave++;
  run.waveKills = 0;
  run.phase = "playing";
  run.pacing = createPacing(run.wave);
  game.playerInvulnerable = waveStart.shelter;
  game.shotTimer = 0;
  game.spawnTimer = pacingConfig.grace;
  const reward = waveRewardPickup(run.wave);
  const { x, z } = waveStart.rewardOffset;
  if (reward) game.addPickup(reward, run.player.x + x, run.player.z + z, true);
}

function announceRide(game: WrackfenGame): void {
  game.speakRide();
  if (!game.state.player.vehicle?.reinforced) return;
  game.ui.toast(`MECHANIC / REINFORCED CHASSIS / ${wearSaved}% LESS ARMOR WEAR`, 1, "reward");
}
