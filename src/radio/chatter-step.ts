import type { WrackfenGame } from "../core/game";
import type { RadioPlay } from "./dialogue";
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
  const inAlley = () => game.graphics.alleyView;
  const play: RadioPlay = (id, allowed) => radioPlay(game, id === "alley-quip" ? inAlley : undefined)(id, allowed);
  game.dialogue.update(run, play, (from, to) => game.supplyAccess.clearRoute(from, to, chatterStepConfig.sightMargin));
}
