import { expect, test } from "vitest";
import {
  createStillStreet,
  enterWave,
  placeHero,
  playStorable,
  playUntil,
  standEnemy,
} from "../../../tests/empty-street";
import { createHeadlessGame } from "../../app/quiet/headless";
import type { WrackfenGame } from "../../core/game";
import { isValidOperation, type OperationMission, operationObjective } from "./operation";

/** The district's job, just announced. */
function beginOperation(game: WrackfenGame): OperationMission {
  playStorable(game, 0.1);
  expect(operationObjective(game.state)).toBeNull();
  enterWave(game, 2);
  playStorable(game, 1 / 60);
  const { operation } = game.state;
  if (!operation) throw new Error("No job to do");
  return operation;
}

test.each([
  [0, 30],
  [1, 18],
  [2, 18],
  [3, 30],
  [4, 30],
])("district %i has its job on the long street, %i m from the crossing", (district, far) => {
  const { operation } = createHeadlessGame({ district }).state;
  expect(operation).toMatchObject({ site: { x: 0, z: -far }, supplies: { x: 0, z: far } });
});

test("the shelter is defended amid the infected, and pays score for a grenade too many", () => {
  const { game, toasts } = createStillStreet();
  const run = game.state;
  const operation = beginOperation(game);
  placeHero(game, operation.supplies);
  const enemy = standEnemy(game, "walker", { x: 3.4, z: operation.supplies.z });
  playStorable(game, 1);
  expect(operationObjective(run)).toMatchObject({ step: "cover", title: "Clear the work area", progress: 0 });
  enemy.hp = 0;
  run.zombies = [];
  expect(playUntil(game, () => operation.phase === "work")).toBeCloseTo(2, 1);
  expect(operationObjective(run)).toMatchObject({ step: "fetch", progress: null, target: operation.site, seconds: 18 });

  placeHero(game, operation.site);
  game.playerInvulnerable = 60;
  standEnemy(game, "walker", { x: 1, z: operation.site.z });
  playStorable(game, 10);
  placeHero(game, { x: 0, z: operation.site.z + 5.2 });
  playStorable(game, 2);
  expect(operation).toMatchObject({ blocked: "distance", progress: expect.closeTo(10, 1) });
  placeHero(game, operation.site);
  run.player.grenade = 5;
  const { score } = run;
  expect(playUntil(game, () => operation.phase === "complete")).toBeCloseTo(8, 1);
  expect([run.score - score, run.player.grenade]).toEqual([800, 5]);
  expect(toasts.filter((text) => /SHELTER|CASE/.test(text))).toEqual([
    "REQUIRED / SECURE THE STREET SHELTER / AMBER CASE MARKED",
    "BATTERY SECURED / DEFEND THE AMBER SHELTER RING",
    "SECURE THE STREET SHELTER / 650 SCORE / 1 GRENADE (RESERVE CAP APPLIES)",
  ]);
});

test("the lighthouse is repaired in a wider ring, while nobody stands at its panel", () => {
  const { game } = createStillStreet({ district: 3 });
  const run = game.state;
  const operation = beginOperation(game);
  placeHero(game, operation.supplies);
  playUntil(game, () => operation.phase === "work");
  const { site } = operation;
  placeHero(game, { x: 4.4, z: site.z });
  standEnemy(game, "walker", { x: -3.4, z: site.z });
  playStorable(game, 1);
  expect(operation).toMatchObject({ blocked: "threat", progress: 0 });
  run.zombies = [];
  game.action("secondary");
  const { score } = run;
  expect(playUntil(game, () => operation.phase === "complete")).toBeCloseTo(6, 1);
  expect([run.score - score, run.player.weapon, game.secondaryWeapon]).toEqual([650, "rocket", "chainsaw"]);
});

const stored = { kind: "shelter", phase: "work", supplies: { x: 0, z: 30 }, site: { x: 0, z: -30 } };
const inHand = { ...stored, progress: 17, blocked: "", announced: true };

test.each<[boolean, object]>([
  [true, inHand],
  [false, { ...inHand, announced: undefined }],
  [false, { ...inHand, progress: 18 }],
  [false, { ...inHand, kind: "blackout" }],
  [false, { ...inHand, blocked: "signal" }],
  [false, { ...inHand, site: { x: 0, z: 15 } }],
  [false, { ...inHand, supplies: undefined }],
  [true, { ...inHand, phase: "complete", progress: 18 }],
  [false, { ...inHand, phase: "complete" }],
])("%s: %j can be stored", (valid, record) => {
  expect(isValidOperation(record)).toBe(valid);
});
