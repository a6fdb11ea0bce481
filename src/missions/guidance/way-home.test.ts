import { expect, test, vi } from "vitest";
import { createStillStreet, enterWave, playUntil } from "../../../tests/empty-street";
import { completeMissions } from "../../../tests/finished-missions";
import { steer } from "../../app/quiet/headless";
import type { WrackfenGame } from "../../core/game";
import { bearingTo, type Point, pointAlong } from "../../core/geometry";
import type { UiService } from "../../core/services/ui";
import type { MissionKey } from "../framework";

const still: Point = { x: 0, z: 0 };

/** Walks where the tracker leads, and stands still on "wait" and "hold". */
function obey(game: WrackfenGame, [card, , , route]: Partial<Parameters<UiService["updateRescue"]>>): void {
  const isTold = !card || card.step === "wait" || card.step === "hold";
  const next = route?.points[1] ?? card?.target ?? still;
  steer(game, isTold ? still : pointAlong(still, bearingTo(game.state.player, next), 1));
}

test.each<[number, MissionKey[]]>([
  [0, ["rescue", "family", "shopRescue"]],
  [1, ["rescue", "convoy"]],
  [2, ["rescue"]],
  [3, ["rescue"]],
  [4, ["rescue"]],
])("alone in district %i, who only does what the tracker says completes %j", (district, keys) => {
  const { game } = createStillStreet({ district, profile: { unlocked: 4 } });
  const run = completeMissions(game.state);
  for (const key of keys) run[key] = undefined;
  enterWave(game, 3);
  const tracker = vi.spyOn(game.ui, "updateRescue");
  const isEverybodyHome = () => {
    obey(game, tracker.mock.lastCall ?? []);
    return keys.every((key) => run[key]?.phase === "complete");
  };
  expect(playUntil(game, isEverybodyHome, 120)).toBeGreaterThan(10);
});
