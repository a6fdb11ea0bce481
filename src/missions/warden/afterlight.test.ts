import { expect, test } from "vitest";
import { createStillStreet, enterWave, placeHero, playStorable, playUntil } from "../../../tests/empty-street";
import { createRelay } from "../field/relay";
import { createFollower } from "../kit/escort";
import { workSight } from "../kit/work";
import { planConvoy } from "../rescues/convoy-road";
import { afterlightObjective, afterlightSite } from "./afterlight";

const cured = {
  wardenArchive: "decoded",
  wardenTreatment: "prepared",
  wardenRecovery: "evacuated",
  wardenCure: "cured",
} as const;

test.each([
  [1, 1500, 2],
  [2, 2100, 2],
])("with %i air strikes the readings bring %i score", (planes, earned, left) => {
  const { game, toasts } = createStillStreet({ profile: cured });
  const run = game.state;
  const afterlight = run.afterlight ?? expect.unreachable();
  playStorable(game, 1);
  expect([afterlight.phase, afterlightObjective(run)]).toEqual(["pending", null]);
  enterWave(game, 1);
  playUntil(game, () => afterlight.phase === "survey"); // with every other mission still open
  const { score } = run;
  run.player.planes = planes;
  expect(afterlightObjective(run)?.title).toBe("Reading 1/3 / Pump-station residue");
  for (const seconds of [4, 4, 4, 8]) {
    placeHero(game, afterlightSite(afterlight) ?? expect.unreachable());
    const { index, phase } = afterlight;
    const isDone = () => afterlight.index > index || afterlight.phase !== phase;
    expect(playUntil(game, isDone)).toBeCloseTo(seconds, 1);
  }
  expect([run.score - score, run.player.planes, game.saves.profile().afterlight]).toEqual([earned, left, "mapped"]);
  expect(toasts.filter((toast) => /READING|AFTERLIGHT/.test(toast))).toEqual([
    "WARDEN / THE SIGNAL IS STILL OUT THERE. THREE READINGS MARKED.",
    "READING 1/3 SECURED / NEXT VIOLET CASE MARKED",
    "READING 2/3 SECURED / NEXT VIOLET CASE MARKED",
    "THREE READINGS SECURED / TRANSMIT TO THE WORKSHOP",
    "AFTERLIGHT / PORT DOVER LEAD CONFIRMED / REWARD SECURED",
  ]);
});

test("the convoy's transport never comes to stand on a reading", () => {
  const { game } = createStillStreet({ district: 1, profile: cured });
  const run = game.state;
  run.relay = createRelay(2, -26); // on the northern spot, which leaves room only beside it
  enterWave(game, 1);
  playUntil(game, () => run.afterlight?.phase === "survey");
  enterWave(game, 3);
  placeHero(game, { x: -3, z: 20 });
  run.rescue = { ...createFollower(-14, -14, { x: 14, z: -14 }), phase: "complete" };
  const convoy = planConvoy(run, game.supplyAccess) ?? expect.unreachable();
  const [, , exit] = convoy.route;
  expect(exit).toEqual({ x: -3, z: -30 });
  run.convoy = { ...convoy, ...exit, phase: "complete" };
  game.refreshStreetAccess();
  const isInTheOpen = workSight(game);
  expect(run.afterlight?.sites.filter((site) => !isInTheOpen(site, site))).toEqual([]);
});
