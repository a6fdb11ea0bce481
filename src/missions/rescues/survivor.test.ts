import { expect, test } from "vitest";
import { createStillStreet, enterWave, placeHero, playUntil, walkHero } from "../../../tests/empty-street";
import { completeMissions } from "../../../tests/finished-missions";
import type { WrackfenGame } from "../../core/game";
import { planarDistance } from "../../core/geometry";
import { type EscortRecord, rescueConfig } from "../kit/escort";
import { createCampaign } from "../warden/campaign";
import { survivorObjective } from "./survivor";

/** Finds the specialist, and leads him to the exit, over his trauma kit if he needs one. */
function leadToExit(game: WrackfenGame): EscortRecord {
  const run = game.state;
  enterWave(game, 2);
  playUntil(game, () => run.rescue);
  const { rescue } = run;
  if (!rescue) throw new Error("Nobody to rescue");
  walkHero(game, rescue);
  const last = { x: rescue.x, z: rescue.z };
  const crossesNoWall = () => {
    expect(game.supplyAccess.clearRoute(last, rescue, 0.2)).toBe(true);
    Object.assign(last, { x: rescue.x, z: rescue.z });
  };
  if (rescue.task?.kit) walkHero(game, rescue.task.kit, crossesNoWall);
  walkHero(game, rescue.exit, crossesNoWall);
  playUntil(game, () => planarDistance(rescue, rescue.exit) <= 2.6);
  return rescue;
}

test.each([
  [0, 12, "MARREK / MECHANIC", "NEXT RIDE REINFORCED", "mechanic"],
  [1, 5, "CORRICK / ENGINEER", "BLUE ENGINEER GRID / 2 DISCHARGES", "engineer"],
  [2, 4, "DAKKO / MEDIC", "EMERGENCY DRESSING READY", "medic"],
  [3, 5, "EMRICK / BOAT CREW", "FIELD AID", undefined],
  [4, 6, "MARREK / RANGER", "FIELD AID", undefined],
])("in district %i the hold takes %i s", (district, seconds, who, earned, brother) => {
  const { game, toasts } = createStillStreet({ district });
  const run = game.state;
  run.companion = undefined;
  const rescue = leadToExit(game);
  run.companion = undefined;
  const done = rescue.progress / rescueConfig.seconds;
  expect(survivorObjective(run)).toMatchObject({ step: "hold", marker: "evac", progress: done, seconds });
  expect(playUntil(game, () => rescue.phase === "complete", 13)).toBeCloseTo(seconds * (1 - done), 1);
  expect(toasts).toContain(`REQUIRED RESCUE / ${who} NEEDS HELP`);
  expect(toasts).toContain(`SURVIVOR SAFE / +${500 * (district + 1)} SCORE / ${earned}`);
  expect(run.brotherhood?.home).toEqual(brother ? [brother] : []);
});

test.each([0, 2, 4])("in district %i the building that the specialist opens is marked as he comes home", (district) => {
  const wardenCampaign = { ...createCampaign(), signal: true, prototype: district === 4, located: district === 4 };
  const { game } = createStillStreet({ district, profile: { wardenArchive: "decoded", wardenCampaign } });
  const run = game.state;
  const rescue = leadToExit(game);
  if (district === 4) {
    // the Warden's finale waits for the coast, too
    run.coastal = completeMissions({ ...run }).coastal;
    enterWave(game, 3);
  }
  playUntil(game, () => rescue.phase === "complete", 20);
  expect(playUntil(game, () => run.breach)).toBeLessThan(0.1);
});

test("Wobbin speeds up the gate's repair for three seconds", () => {
  const { game } = createStillStreet({ district: 4 });
  const rescue = leadToExit(game);
  rescue.progress = 0;
  const { companion } = game.state;
  const { x, z } = rescue.exit;
  placeHero(game, rescue.exit);
  Object.assign(companion ?? {}, { phase: "active", visits: 1, x: x - 1.3, z: z + 0.25, remaining: 20, attacks: 5 });
  expect(playUntil(game, () => rescue.phase === "complete")).toBeCloseTo(4.5, 1);
  expect(rescue.wobbinWork).toBe(3);
});
