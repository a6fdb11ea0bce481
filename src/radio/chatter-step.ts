import type { WrackfenGame } from "../core/game";
import { voiceLineRelevant } from "./relevance";

const chatterConfig = { alleyQuipEvery: 65, sightMargin: 0.35 } as const; // s, m

/** Asks for a quip in an alley and lets the scheduler say what is due. */
export function stepChatter(game: WrackfenGame, dt: number): void {
  const run = game.state;
  game.alleyTalkIn = Math.max(0, game.alleyTalkIn - dt);
  if (game.graphics.alleyView && game.alleyTalkIn === 0 && !run.player.vehicle) {
    game.dialogue.scene("alley-quip", run);
    game.alleyTalkIn = chatterConfig.alleyQuipEvery;
  }
  game.dialogue.update(
    run,
    (id, allowed) =>
      game.audio.radioCall(id, 0, () => game.state === run && voiceLineRelevant(id, run) && (allowed?.() ?? true)),
    (from, to) => game.supplyAccess.clearRoute(from, to, chatterConfig.sightMargin),
  );
}
