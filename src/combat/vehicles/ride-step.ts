import type { WrackfenGame } from "../../core/game";
import { hostilesInSight } from "../../core/street/physics";
import { triggerDivineRescue } from "./divine-rescue";
import { blessingTier, type PlayerVehicle, pulseReady } from "./vehicles";

const pulseRing = { colour: 0xfff0b0, seconds: 0.8 } as const;

/** Runs the ride down; answers "rescued" in the step in which its loss begins the divine rescue. */
export function stepRide(game: WrackfenGame, dt: number): "rescued" | undefined {
  const { vehicle } = game.state.player;
  if (!vehicle) return;
  vehicle.time = Math.max(0, vehicle.time - dt);
  if (!game.practice && beginDivineRescue(game)) return "rescued";
  if (vehicle.armor <= 0) game.exitVehicle("destroyed");
  else if (vehicle.time <= 0) game.exitVehicle("empty");
  else if (vehicle.kind === "motorcycle") {
    if (!game.practice) game.updateHolyChain(dt);
    chargeCleansingPulse(game, vehicle, dt);
  }
}

function beginDivineRescue(game: WrackfenGame): boolean {
  const run = game.state;
  const rescue = triggerDivineRescue(run);
  if (!rescue) return false;
  const { x, z } = run.player;
  const targetIds = rescue.targets.map((enemy) => enemy.id);
  run.divinePending = { x, z, radius: rescue.radius, targetIds, angelIds: rescue.angelIds, stage: 0, elapsed: 0 };
  game.exitVehicle("divine");
  game.divineMoment = { elapsed: 0, struck: false };
  game.divineDirty = true;
  game.divineRenderElapsed = 0;
  game.divineVisualElapsed = 0;
  announceDivineRescue(game);
  game.saveCheckpoint();
  return true;
}

function announceDivineRescue({ state, dialogue, audio, ui, graphics }: WrackfenGame): void {
  dialogue.cancelRide();
  dialogue.cancelChatter();
  audio.pauseRadio();
  audio.stopEngine();
  audio.prepareDivine();
  ui.clearTransient();
  ui.divineCue("slow", 0);
  graphics.divineArrival(state.player.x, state.player.z);
  audio.divineArrival();
}

function chargeCleansingPulse(game: WrackfenGame, vehicle: PlayerVehicle, dt: number): void {
  const { player, upgrades, district } = game.state;
  const { pulseRadius, pulseDamage, pulseCooldown } = blessingTier(district);
  if (!pulseReady(vehicle, dt, () => hostilesInSight(game, pulseRadius).length, pulseCooldown)) return;
  const damage = pulseDamage * upgrades.damage;
  for (const enemy of hostilesInSight(game, pulseRadius))
    game.damageEnemy(enemy, damage, { knockback: true, energy: true });
  game.graphics.ring(player.x, player.z, pulseRadius, pulseRing.colour, pulseRing.seconds);
  game.audio.blessing(true);
  game.ui.toast("EMBERWAKE / CLEANSING PULSE");
}
