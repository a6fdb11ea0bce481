import { expect, test } from "vitest";
import { createHeadlessGame } from "../../app/quiet/headless";
import type { WrackfenGame } from "../../core/game";
import { random, seedRandom } from "../../core/random";
import type { RunState } from "../../core/run-state";
import { createRelay } from "../field/relay";
import { findRingSite, firstOpenSpot, planNearHero } from "../kit/sites";
import { planConvoy } from "../rescues/convoy-road";
import { planRescue } from "../rescues/survivor";
import { planAfterlightSites } from "./afterlight";
import { createCampaign } from "./campaign";
import { planWardenCure } from "./cure";
import { planWardenFinale } from "./finale";
import { planPursuit, planResearch } from "./research";
import { planTreatment } from "./treatment";

/** Plans every mission that a district can have, in a likely order, and answers those that found no place. */
function planStory(run: RunState, { supplyAccess: grid, graphics, navigationObstacles }: WrackfenGame): string[] {
  const { obstacles } = graphics;
  const missing: string[] = [];
  /** At the first try, wherever the hero is: before the Cycler comes, a mission may get no other. */
  const place = <Mission>(name: string, plan: (run: RunState) => Mission | null): Mission | undefined => {
    Object.assign(run.player, grid.cells[Math.floor(random() * grid.cells.length)]);
    const mission = plan(run);
    if (!mission) missing.push(name);
    return mission ?? undefined;
  };
  const relay = place("relay", ({ player }) => firstOpenSpot(player, (spot) => findRingSite(spot, grid, obstacles)));
  if (relay) run.relay = createRelay(relay.x, relay.z);
  run.rescue = place("rescue", (known) => planNearHero(known, (near) => planRescue(near, grid, obstacles)));
  if (run.rescue) run.rescue.phase = "complete";
  run.research = place("research", (known) => planNearHero(known, (near) => planResearch(near, grid, obstacles)));
  for (const mission of [run.relay, run.research]) if (mission) mission.phase = "complete";
  if (run.district === 1) run.convoy = place("convoy", (known) => planConvoy(known, grid));
  if (run.district === 2) {
    run.treatment = place("treatment", (known) => planTreatment(known, grid, obstacles));
    run.wardenCure = place("cure", (known) => planNearHero(known, (near) => planWardenCure(near, grid, obstacles)));
  }
  if (run.district === 3) {
    place("pursuit", (known) => planNearHero(known, (near) => planPursuit(near, grid, obstacles)));
  }
  if (run.district === 4) {
    place("finale", (known) => planNearHero(known, (near) => planWardenFinale(near, grid, obstacles)));
  }
  for (const mission of [run.convoy, run.operation]) if (mission) mission.phase = "complete";
  place("afterlight", (known) => planAfterlightSites(known, grid, navigationObstacles));
  return missing;
}

test.each([0, 1, 2, 3, 4])("wherever the hero is in district %i, the Warden's missions find a place", (district) => {
  const game = createHeadlessGame({ district });
  const wardenCampaign = { ...createCampaign(), signal: true, prototype: true, located: district > 3 };
  seedRandom(district + 1);
  for (let round = 0; round < 100; round++) {
    expect(planStory({ ...structuredClone(game.state), wave: 3, wardenCampaign }, game)).toEqual([]);
  }
});
