import { expect, test } from "vitest";
import { createHeadlessGame } from "../app/quiet/headless";
import { random, seedRandom } from "../core/random";
import type { RunState } from "../core/run-state";
import { planFamily } from "./family";
import { operationPoints } from "./operation";
import { createRelay } from "./relay";
import { planShopRescue } from "./shop-rescue";
import { findRingSite, firstOpenSpot, planNearHero } from "./sites";
import { planRescue } from "./survivor";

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
  if (!run.rescue || run.district > 0) return;
  run.rescue.phase = "complete";
  wander();
  run.shopRescue = planShopRescue(run, obstacles, grid) ?? undefined;
  run.family = planNearHero(run, (nearby) => planFamily(nearby, grid, obstacles)) ?? undefined;
}

test.each([0, 1, 2, 3, 4])("wherever the hero is in district %i, everybody to rescue finds a place", (district) => {
  const game = createHeadlessGame({ district });
  seedRandom(district + 1);
  for (let round = 0; round < 100; round++) {
    const run = { ...structuredClone(game.state), wave: 3 };
    planRescues(run, game);
    const found = [run.relay, run.rescue, ...(district === 0 ? [run.shopRescue, run.family] : [])];
    expect(found).not.toContain(undefined);
  }
});
