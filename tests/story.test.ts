import { expect, test } from "vitest";
import { advance, createHeadlessGame } from "../src/app/quiet/headless";
import { peopleRescued } from "../src/core/progress/home-contacts";
import { mountRide } from "./empty-street";
import { winDistrict } from "./story";

test("the first district is won from an empty profile, and who came home helps in the next run", async () => {
  const game = createHeadlessGame({ started: false });
  await winDistrict(game, 0);
  const { lastMission, wardenCampaign, unlocked } = game.saves.profile();
  expect(peopleRescued(lastMission?.rescued ?? [])).toBe(4);
  expect([wardenCampaign?.signal, unlocked]).toEqual([false, 1]);

  game.reset(0, true);
  expect(game.state.lookout).toBeDefined();
  mountRide(game, "motorcycle");
  const armor = () => Math.round(game.state.player.vehicle?.armor ?? 0);
  for (const [before, after] of [
    [70, 94],
    [70, 70],
  ]) {
    Object.assign(game.state.player.vehicle ?? {}, { armor: before });
    advance(game, 1 / 60);
    expect(armor()).toBe(after);
  }
});
