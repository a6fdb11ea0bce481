import { armoredConfig } from "../combat/enemies/damage";
import type { WrackfenGame } from "../core/game";
import { planarDistance } from "../core/geometry";
import { isOnScreen } from "../core/street/street-view";
import { enemyKindTable } from "../core/tables";
import type { RadioLineId } from "./catalogue";
import type { RadioPlay } from "./dialogue";
import { radioPlay } from "./speak";

const chatterStepConfig = { alleyQuipEvery: 65, sightMargin: 0.35 } as const; // s, m

function isShieldSeen({ state: run, graphics: { camera } }: WrackfenGame, reach = Infinity): boolean {
  return run.zombies.some(
    ({ kind, hp, x, z }) =>
      kind === "armored" &&
      hp > 0 &&
      planarDistance({ x, z }, run.player) <= reach &&
      isOnScreen(camera, x, z, enemyKindTable.armored.size),
  );
}

/** Lines that point at something, which the player must see. */
const subjects: Partial<Record<RadioLineId, (game: WrackfenGame) => boolean>> = {
  "alley-quip": ({ graphics }) => graphics.alleyView,
  "armored-warning": isShieldSeen,
};

/** Asks for a quip in an alley and lets the scheduler say what is due. */
export function stepChatter(game: WrackfenGame, dt: number): void {
  const run = game.state;
  game.alleyTalkIn = Math.max(0, game.alleyTalkIn - dt);
  if (game.graphics.alleyView && game.alleyTalkIn === 0 && !run.player.vehicle) {
    game.dialogue.scene("alley-quip", run);
    game.alleyTalkIn = chatterStepConfig.alleyQuipEvery;
  }
  const play: RadioPlay = (id, allowed) => {
    // Offered once the shield is marked; by the line's turn its carrier may have fallen back a little.
    if (id === "armored-warning" && !isShieldSeen(game, armoredConfig.shownWithin)) return false;
    return radioPlay(game, () => subjects[id]?.(game) ?? true)(id, allowed);
  };
  game.dialogue.update(run, play, (from, to) => game.supplyAccess.clearRoute(from, to, chatterStepConfig.sightMargin));
}
