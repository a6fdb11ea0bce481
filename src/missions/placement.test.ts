import { expect, test } from "vitest";
import { createHeadlessGame } from "../app/quiet/headless";
import { random, seedRandom } from "../core/random";
import type { RunState } from "../core/run-state";
import { operationPoints } from "./field/operation";
import { createRelay } from "./field/relay";
import { findRingSite, firstOpenSpot, isSpacedFrom, planNearHero } from "./kit/sites";
import { planConvoy } from "./rescues/convoy-road";
import { planFamily } from "./rescues/family";
import { planShopRescue } from "./rescues/shop-rescue";
import { planRescue } from "./rescues/survivor";
import { planAfterlightSites } from "./warden/afterlight";

/** Plans the rescues one after the other, with the hero somewhere else each time. */
function planRescues(run: RunState, { supplyAccess: grid, graphics }: ReturnType<typeof createHeadlessGame>): void {
  const { obstacles } = graphics;
  const wander = () => Object.assign(run.player, grid.cells[Math.floor(random() * grid.cells.length)]);
  const avoid = operationPoints(run);
  wander();
  const site = firstOpenSpot(run.player, (centre) => findRingSite(centre, grid, obstacles, avoid));
  if (site) run.relay = createRelay(site.x, site.z);
  wander();
  run.rescue = planNearHero(run, (nearby) => planRescue(nearby, grid, obstacles)) ?? undefined;
  if (!run.rescue || run.district > 1) return;
  run.rescue.phase = "complete";
  if (run.relay) run.relay.phase = "complete";
  wander();
  if (run.district === 1) {
    run.convoy = planConvoy(run, grid) ?? undefined;
    return;
  }
  run.shopRescue = planShopRescue(run, obstacles, grid) ?? undefined;
  run.family = planNearHero(run, (nearby) => planFamily(nearby, grid, obstacles)) ?? undefined;
}

test.each([0, 1, 2, 3, 4])("wherever the hero is in district %i, everybody to rescue finds a place", (district) => {
  const game = createHeadlessGame({ district });
  seedRandom(district + 1);
  for (let round = 0; round < 100; round++) {
    const run = { ...structuredClone(game.state), wave: 3 };
    planRescues(run, game);
    const found: unknown[] = [run.relay, run.rescue, run.detour, run.operation];
    if (district === 0) found.push(run.shopRescue, run.family);
    if (district === 1) found.push(run.convoy);
    if (district > 2) found.push(run.coastal);
    expect(found).not.toContain(undefined);
  }
});

test.each([0, 1, 2, 3])(
  "in district %i neither people to rescue nor the salvage are on a reading after the cure",
  (district) => {
    const game = createHeadlessGame({ district });
    seedRandom(district + 1);
    for (let round = 0; round < 100; round++) {
      const run = { ...structuredClone(game.state), wave: 3 };
      const sites = planAfterlightSites(run, game.supplyAccess, game.navigationObstacles) ?? expect.unreachable();
      run.afterlight = { phase: "survey", sites, index: 0, progress: 0, blocked: "" };
      planRescues(run, game);
      const rescue = run.rescue ?? expect.unreachable();
      const others = [rescue, rescue.exit, ...(run.family?.members ?? []), run.detour ?? expect.unreachable()];
      if (run.convoy) others.push(run.convoy);
      expect(others.filter((other) => !isSpacedFrom(sites, other, 6))).toEqual([]);
    }
  },
);
