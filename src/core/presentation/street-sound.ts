import { vehicleHandling } from "../../combat/vehicles/handling";
import type { WrackfenGame } from "../game";
import type { GameSettings } from "../saves/settings";
import type { AudioService } from "../services/audio";
import { vehicleTable } from "../tables";

export function areVoicesOff({ sound, voiceVolume, volume }: GameSettings): boolean {
  return !sound || voiceVolume <= 0 || volume <= 0;
}

/** The radio speaks during play, and over the victory that ends the Warden's story. */
export function gateRadio({ state, audio, settings, dialogue, divineMoment }: WrackfenGame): void {
  const playing = state.phase === "playing";
  if (state.phase === "victory" && state.wardenFinale?.phase === "complete") {
    audio.resumeRadio();
  } else if (!playing) {
    audio.pauseRadio();
    audio.stopDivineThunder();
  } else if (!divineMoment || divineMoment.struck) {
    audio.resumeRadio();
    audio.updateShelfKick();
  }
  if (!playing || areVoicesOff(settings)) dialogue.cancelRide();
}

/** A saber that falls silent in the hand, as in a pause, stays drawn: it hums on later without igniting anew. */
export function humWithSaber(audio: AudioService, isDrawn: boolean, isHeard: boolean): void {
  if (isDrawn && !isHeard) audio.stopBlade();
  else audio.updateBlade(isDrawn);
}

/** Music, blade hum and engine drone. `watched`: the street is what the player sees. */
export function playStreetSound(game: WrackfenGame, real: number, watched: boolean): void {
  const { state, audio } = game;
  const playing = watched && state.phase === "playing";
  audio.updateCombat(state, real, playing && !game.practice);

  const acting = playing && !game.divineMoment;
  const ride = state.player.vehicle?.kind;
  humWithSaber(audio, !ride && state.player.weapon === "saber", acting);

  const handling = ride && vehicleHandling[ride];
  const hasEngine = ride === "motorcycle" || handling !== undefined;
  audio.engine(acting && hasEngine, game.graphics.motion.speed, ride ? vehicleTable[ride].speed : 1, handling?.tone);
}
