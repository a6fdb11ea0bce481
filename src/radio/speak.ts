import type { WrackfenGame } from "../core/game";
import type { RadioLineId } from "./catalogue";
import type { RadioPlay } from "./dialogue";
import { voiceLineRelevant } from "./relevance";

/** The game's way onto the radio: a line sounds only while its run is current, it still fits, and `condition` holds. */
export function radioPlay(game: WrackfenGame, condition?: () => boolean): RadioPlay {
  const run = game.state;
  const fits = (id: RadioLineId) => game.state === run && voiceLineRelevant(id, run, game.dialogue.begun.has(id));
  return (id, allowed) =>
    game.audio.radioCall(id, 0, () => fits(id) && (condition?.() ?? true) && (allowed?.() ?? true));
}

/** Says a scripted line, subject to its cooldown; true when the radio took it. */
export function speak(this: WrackfenGame, id: RadioLineId, allowed?: () => boolean): boolean {
  const run = this.state;
  if (this.practice || run.phase !== "playing" || run.player.hp <= 0) return false;
  return this.dialogue.say(id, run.time, radioPlay(this, allowed));
}

/** Says a line that must begin while it fits; once begun, Rovan's reply in it keeps its caption. */
export function speakInTime(game: WrackfenGame, id: RadioLineId, fits: () => boolean): void {
  game.speak(id, () => fits() || game.dialogue.begun.has(id));
}
