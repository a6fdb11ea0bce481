import type { WrackfenGame } from "../core/game";
import { radioPlay } from "./speak";

const chatterStepConfig = { alleyQuipEvery: 65, sightMargin: 0.35 } as const; // s, m

/** Asks for a quip in an alley and lets the scheduler say what is due. */
export function stepChatter(game: WrackfenGame, dt: number): void {
  const run = game.state;
  game.alleyTalkIn = Math.max(0, game.alleyTalkIn - dt);
  if (game.graphics.alleyView && game.alleyTalkIn === 0 && !run.player.vehicle) {
    game.dialogue.scene("alley-quip", run);
    game.alleyTalkIn = chatterStepConfig.alleyQuipEvery;
  }
  game.dialogue.update(run, radioPlay(game), (from, to) =>
    game.supplyAccess.clearRoute(from, to, chatterStepConfig.sightMargin),
  );
}
