/*
 * Plays telegraphed attacks out against the hero and checks when they land, what they cost him and
 * what they leave behind. windUp brings an enemy to the start of its attack, the test may then
 * move the hero, and land runs on to the recovery. An unhurt hero has a vitality of 150, so losses
 * are read against that.
 */
import { expect, test, vi } from "vitest";
import { createHordeStreet, placeHero, playUntil, standEnemy, vitality } from "../../../tests/empty-street";
import { advance } from "../../app/quiet/headless";
import type { WrackfenGame } from "../../core/game";
import type { UiService } from "../../core/services/ui";
import { type EnemyKind, isEnemyKind } from "../../core/tables";
import { spawnPlan } from "../../core/waves/spawn-plan";
import type { Enemy } from "./enemy";
import { specialAttacks } from "./intents";

/**
 * The enemy stands on the hero's smaller-z side with attack at zero, and time runs until it has an
 * intent. A slam or spit has its aim by then, so a hero moved afterwards can step out of it.
 */
function windUp(game: WrackfenGame, kind: EnemyKind, distance: number): Enemy {
  const { x, z } = game.state.player;
  const enemy = standEnemy(game, kind, { x, z: z - distance });
  enemy.attack = 0;
  playUntil(game, () => enemy.intent);
  return enemy;
}

function land(game: WrackfenGame, enemy: Enemy): number {
  return playUntil(game, () => enemy.intent?.phase === "recover");
}

test.each<[EnemyKind, number, number, number]>([
  ["spitter", 10, 1.2, 24],
  ["brute", 5, 1.25, 32],
  ["oskid", 3, 2.3, 34],
])("a %s %d m away lands after %d s for %d, unless the hero steps aside", (kind, distance, windup, damage) => {
  for (const aside of [0, 3.3]) {
    const game = createHordeStreet();
    const enemy = windUp(game, kind, distance);
    placeHero(game, { x: aside, z: 5 });
    expect(land(game, enemy)).toBeCloseTo(windup, 1);
    expect(150 - vitality(game)).toBe(aside ? 0 : damage);
    // A spit that falls wide is not marked as missed, unlike a slam or a kick.
    expect(enemy.intent?.missed ?? false).toBe(aside > 0 && kind !== "spitter");
    playUntil(game, () => !enemy.intent);
  }
});

test.each<[EnemyKind, number]>([
  ["walker", 0.8],
  ["charger", 6],
  ["spitter", 10],
  ["brute", 5],
  ["oskid", 3],
])("the red edge shows from where a %s struck, also once it has run past", (kind, distance) => {
  const hurt = vi.fn<UiService["hurt"]>();
  const game = createHordeStreet({ watch: { ui: { hurt } } });
  const { x, z } = game.state.player;
  const enemy = standEnemy(game, kind, { x, z: z - distance });
  enemy.attack = 0;
  playUntil(game, () => hurt.mock.calls.length > 0);
  enemy.z = z + distance;
  // from is called after the enemy has moved to the other side, so it must answer with the place
  // of the blow and not look the enemy up again.
  expect(hurt.mock.calls[0][0].from().y).toBeLessThan(-1);
});

test.each(Object.entries(specialAttacks))(
  "a run can be saved at every moment of an attack, hit or missed: %s",
  (kind, at) => {
    if (!isEnemyKind(kind)) throw new Error(`No such kind: ${kind}`);
    // The body expects nothing itself: it fails if a helper throws. 0 keeps the hero in the way, 9
    // takes him out of it.
    for (const aside of [0, 9]) {
      const game = createHordeStreet();
      const enemy = windUp(game, kind, (at.within + (at.beyond ?? 0)) / 2);
      placeHero(game, { x: aside, z: 5 });
      playUntil(game, () => !enemy.intent);
    }
  },
);

test("a kick throws the hero back", () => {
  const game = createHordeStreet();
  land(game, windUp(game, "oskid", 3));
  advance(game, 0.5);
  expect(game.state.player.z).toBeGreaterThan(6);
});

test("the Oskid kicks at a hero behind the rack, and opens the passage", () => {
  const game = createHordeStreet();
  const rack = game.kickRackLayout;
  if (!rack) throw new Error("Riverside has a rack");
  // With the hero 1.5 m past the rack and the Oskid 3.5 m from him, the rack is 2 m in front of
  // the Oskid and takes the kick.
  placeHero(game, { x: rack.x, z: rack.z + 1.5 });
  const oskid = windUp(game, "oskid", 3.5);
  expect(game.kickRackWarned).toBe(true);
  land(game, oskid);
  expect(vitality(game)).toBe(150);
  expect(game).toMatchObject({ kickRackWarned: false, kickRackBody: undefined });
  expect(game.isFree(rack.x, rack.z)).toBe(true);
  placeHero(game, { x: rack.x, z: rack.z + 6 });
  playUntil(game, () => oskid.z > rack.z);
});

test("a howler calls six, and the Warden no more than the street has room for", () => {
  const game = createHordeStreet();
  const { zombies } = game.state;
  land(game, windUp(game, "howler", 10));
  expect(zombies.slice(1).map(({ kind }) => kind)).toEqual("walker runner walker runner walker runner".split(" "));
  const warden = windUp(game, "founder", 14);
  // The street is filled in the last 0.05 s of the call, up to one below the cap, so that a single
  // follower fits.
  playUntil(game, () => warden.intent && warden.intent.time < 0.05);
  const { cap } = spawnPlan(0, 0);
  while (zombies.length < cap - 1) game.spawnEnemy("walker", 40);
  land(game, warden);
  expect(zombies.slice(cap - 1)).toMatchObject([{ kind: "armored" }]);
});

test.each([
  [1 / 3, 30],
  [0.34, 0],
])("a boss at %d of its health follows a missed slam with a shock of %d", (share, damage) => {
  const game = createHordeStreet();
  const boss = windUp(game, "boss", 8);
  boss.maxHp = 9000;
  boss.hp = 9000 * share;
  // The slam is aimed at where the hero was, so stepping to 11 dodges it. He is back at 9 for the
  // shock, which comes between 1.3 and 1.5 s after the slam.
  placeHero(game, { x: 0, z: 11 });
  land(game, boss);
  placeHero(game, { x: 0, z: 9 });
  advance(game, 1.3);
  expect(vitality(game)).toBe(150);
  advance(game, 0.2);
  expect(150 - vitality(game)).toBe(damage);
});
