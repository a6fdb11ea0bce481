import { expect, test } from "vitest";
import {
  createStillStreet,
  enterWave,
  placeHero,
  playStorable,
  playUntil,
  walkHero,
} from "../../../tests/empty-street";
import { completeMissions } from "../../../tests/finished-missions";
import { addEnemy, quietRun } from "../../../tests/radio-fixtures";
import type { WrackfenGame } from "../../core/game";
import type { Point } from "../../core/geometry";
import { isMissionAssigned } from "../framework";
import { advanceFamily, createFamily, type FamilyMission, familyObjective, isValidFamily } from "./family";

/** Riverside after the specialist's rescue, with Corrick and Dakko waiting. */
function findFamily(game: WrackfenGame): FamilyMission {
  const run = game.state;
  completeMissions(run);
  run.family = undefined;
  enterWave(game, 3);
  playUntil(game, () => run.family);
  if (!run.family) throw new Error("Nobody to rescue");
  return run.family;
}

test("the brothers wait for each other, walk home together and work for eight seconds", () => {
  const { game, toasts } = createStillStreet();
  const run = game.state;
  const family = findFamily(game);
  const [corrick, dakko] = family.members;
  const away = (from: Point, by: Point) => ({ x: 2 * from.x - by.x, z: 2 * from.z - by.z });
  placeHero(game, away(corrick, dakko));
  playStorable(game, 0.1);
  expect([corrick.phase, dakko.phase]).toEqual(["escort", "waiting"]);
  expect(familyObjective(run)?.title).toBe("Corrick won't leave without Dakko");
  const met = { x: corrick.x, z: corrick.z };
  placeHero(game, { x: corrick.x, z: corrick.z + 6 });
  playStorable(game, 1);
  expect(corrick).toMatchObject(met);
  walkHero(game, away(dakko, corrick));
  expect(dakko.phase).toBe("escort");

  const last = family.members.map(({ x, z }) => ({ x, z }));
  walkHero(game, corrick.exit, () => {
    family.members.forEach((member, index) => {
      expect(game.supplyAccess.clearRoute(last[index], member, 0.2)).toBe(true);
      last[index] = { x: member.x, z: member.z };
    });
  });
  playUntil(game, () => family.progress > 0);
  expect(familyObjective(run)).toMatchObject({ title: "Corrick / Restore evacuation power", seconds: 8 });
  const { score, player } = run;
  player.bombs = 0;
  const left = 8 * (1 - family.progress / 4);
  expect(left).toBeGreaterThan(7);
  expect(playUntil(game, () => family.phase === "complete")).toBeCloseTo(left, 1);
  expect([run.score - score, player.bombs]).toEqual([1200, 1]);
  expect(run.brotherhood?.home).toContain("family");
  expect(toasts.filter((text) => /FAMILY|BROTHER/.test(text))).toEqual([
    "SIDE QUEST / FAMILY / EARN 1 BOMB + 1200 SCORE",
    "ONE BROTHER MET / HE WON'T LEAVE WITHOUT THE OTHER / MEET THE OTHER ORANGE MARKER",
    "BOTH WITH YOU / KEEP THE FAMILY TOGETHER",
    "FAMILY SAFE / +1200 SCORE / +1 BOMB",
  ]);
  expect(isMissionAssigned(run, "family")).toBe(true);
});

test("the building that the family's rescue opens is marked at once", () => {
  const { game } = createStillStreet();
  const run = game.state;
  const family = findFamily(game);
  Object.assign(run, { shopRescue: undefined, breach: undefined, breachCampaign: true });
  playStorable(game, 1); // between two searches
  const [{ exit }] = family.members;
  for (const member of family.members) Object.assign(member, { ...exit, phase: "escort" });
  family.phase = "escort";
  placeHero(game, exit);
  playUntil(game, () => family.phase === "complete");
  expect(playUntil(game, () => run.breach)).toBeLessThan(0.1);
});

test("an enemy near the exit stops both, and their work is kept", () => {
  const run = quietRun();
  const family = createFamily({ x: 1, z: 0 }, { x: -1, z: 0 }, { x: 0, z: 0 });
  Object.assign(run, { family });
  const advance = (steps: number) => {
    for (let step = 0; step < steps; step++) advanceFamily(run, 0.1, () => true);
  };
  advance(10);
  expect(family.progress).toBeCloseTo(1);
  const enemy = addEnemy(run, "walker", 3.1);
  advance(5);
  expect([family.progress, ...family.members.map(({ blocked }) => blocked)]).toEqual([
    expect.closeTo(1),
    "threat",
    "threat",
  ]);
  enemy.hp = 0;
  advance(30);
  expect(family.phase).toBe("complete");
});

test.each<[boolean, (family: FamilyMission) => void]>([
  [true, () => {}],
  [true, ({ members }) => Object.assign(members[0], { phase: "escort", x: 47 })],
  [false, ({ members }) => Object.assign(members[1], { x: 47 })],
  [false, (family) => Object.assign(family, { phase: "waiting" })],
  [false, (family) => Object.assign(family, { progress: 1 })],
  [false, ({ members }) => Object.assign(members[1], { exit: { x: 1, z: 0 } })],
])("%s is the answer to a family after %s", (sound, change) => {
  const family = createFamily({ x: 20, z: 0 }, { x: 22, z: 0 }, { x: 0, z: 0 });
  Object.assign(family.members[0], { phase: "escort" });
  family.phase = "escort";
  change(family);
  expect(isValidFamily(family)).toBe(sound);
});
