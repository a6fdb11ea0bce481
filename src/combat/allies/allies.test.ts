import { describe, expect, test, vi } from "vitest";
import {
  createStillStreet,
  enemyAt,
  mountRide,
  placeHero,
  playStorable,
  reopen,
  standEnemy,
  standRow,
} from "../../../tests/empty-street";
import { advance } from "../../app/quiet/headless";
import type { WrackfenGame } from "../../core/game";
import type { Point } from "../../core/geometry";
import { homeRoles } from "../../core/progress/home-contacts";
import { createRun, type RunState } from "../../core/run-state";
import { memoryStorage } from "../../core/saves/storage";
import { AccessGrid } from "../../core/street/access-grid";
import { districts } from "../../core/tables";
import { createFollower } from "../../missions/kit/escort";
import type { Enemy } from "../enemies/enemy";
import { allyCards, isValidAllies, readyAlly, reinforceRide } from "./allies";
import { advanceDefense, createDefense, defenseCards, enableDefense, isValidDefense } from "./defense";
import { advanceDriver, createDriver, enableDriver, findDriverLane, isValidDriver } from "./driver";
import { createLookout, enableLookout, isValidLookout, lookoutCards } from "./lookout";

const open = { clear: () => true, visible: () => true };

/** A third wave, by default Turkey Point's, with everybody home; of those who join the fight only `ally` is there. */
function coveredBy(ally: "lookout" | "driver" | "defense" | "allies", district = 4) {
  const storage = memoryStorage();
  const street = createStillStreet({
    storage,
    district,
    difficulty: "story",
    profile: { homeContacts: [...homeRoles] },
  });
  const run = street.game.state;
  run.wave = 2;
  run.pacing = undefined;
  for (const other of ["lookout", "driver", "defense"] as const) if (other !== ally) run[other] = undefined;
  if (run.companion) run.companion.nextAt = 1e3;
  return { ...street, storage };
}

function reload(game: WrackfenGame, storage: ReturnType<typeof memoryStorage>): WrackfenGame {
  game.saveCheckpoint();
  const next = reopen(storage);
  vi.spyOn(next, "moveEnemies").mockReturnValue();
  return next;
}

function wounds(game: WrackfenGame): number[] {
  return game.state.zombies.map(({ hp, maxHp }) => maxHp - hp);
}

function thirdWave(zombies: Enemy[], fields: Partial<RunState> = {}): RunState {
  const run: RunState = { ...createRun(), phase: "playing", wave: 2, ...fields };
  run.zombies = zombies.map((enemy, place) => ({ ...enemy, id: place + 1 }));
  return run;
}

describe("the lookout", () => {
  function underHisRoof() {
    const street = coveredBy("lookout");
    placeHero(street.game, { x: -21, z: -10 });
    standEnemy(street.game, "walker", { x: -19, z: -9 });
    standEnemy(street.game, "charger", { x: -15, z: -8 });
    return street;
  }

  test("fires ten shots of 420 at the most dangerous, and a reload refills none", () => {
    const { game, storage, toasts } = underHisRoof();
    playStorable(game, 10);
    expect(toasts).toContain("RESCUE NETWORK / ROOFTOP COVER / 10 SHOTS");
    expect(wounds(game)).toEqual([0, 3 * 420]);
    const next = reload(game, storage);
    expect(lookoutCards(next.state.lookout)[0].detail).toMatch(/^7 \/ 10 covering shots. Holding/);
    advance(next, 35);
    expect(wounds(next)).toEqual([0, 10 * 420]);
    expect(reload(next, storage).state.lookout?.rounds).toBe(0);
  });

  test("waits for the third wave, lowers his rifle for a ride, and wastes no round on a wall", () => {
    const { game } = underHisRoof();
    const run = game.state;
    run.wave = 1;
    advance(game, 1);
    expect(run.lookout?.roof).toBeNull();
    run.wave = 2;
    advance(game, 1.2);
    expect(run.lookout?.target).toBe(run.zombies[1].id);
    mountRide(game, "motorcycle");
    playStorable(game, 0.1);
    expect(run.lookout).toMatchObject({ target: null, aim: 0 });
    run.player.vehicle = null;
    advance(game, 0.5);
    vi.spyOn(game.graphics, "lookoutClear").mockReturnValue(false);
    playStorable(game, 1);
    expect(run.lookout?.rounds).toBe(10);
    expect(run.lookout?.cooldown).toBeGreaterThan(1.5);
  });

  test("keeps a near roof that is off screen, and leaves one far behind", () => {
    const { game } = underHisRoof();
    advance(game, 1);
    vi.spyOn(game.graphics, "lookoutVisible").mockReturnValue(false);
    playStorable(game, 1);
    expect(game.state.lookout).toMatchObject({ roof: expect.any(Number), target: null });
    placeHero(game, { x: 0, z: 40 });
    playStorable(game, 1);
    expect(game.state.lookout?.roof).toBeNull();
  });
});

describe("the driver", () => {
  test("makes one pass of 800, brakes for the hero, and goes on after a reload", () => {
    const { game, storage, toasts } = coveredBy("driver");
    placeHero(game, { x: 5, z: 0 });
    standRow(game, 3, { x: 0, z: -9 });
    standRow(game, 2, { x: 0, z: 8 });
    playStorable(game, 5.5);
    expect(toasts).toContain("RESCUE DRIVER / ONE COVERING PASS");
    placeHero(game, { x: 0, z: 2 });
    playStorable(game, 3);
    expect(toasts.filter((toast) => toast.startsWith("DRIVER BRAKING"))).toHaveLength(1);
    expect(wounds(game)).toEqual([800, 800, 800, 0, 0]);
    const next = reload(game, storage);
    placeHero(next, { x: 5, z: 0 });
    playStorable(next, 3);
    const last = reload(next, storage);
    advance(last, 8);
    expect(last.state.driver?.phase).toBe("spent");
    expect(wounds(last)).toEqual([800, 800, 800, 800, 800]);
  });

  test.each([
    [districts.riverside, "RESCUE DRIVER / ONE COVERING PASS", false],
    [districts.portDover, "MARREK / YOUR BROTHER IS COVERING THE STREET / ONE PASS", true],
    [districts.turkeyPoint, "RESCUE DRIVER / ONE COVERING PASS", false],
  ])("in district %i he is hailed by: %s", (district, toast, isMarrek) => {
    const { game, toasts } = coveredBy("driver", district);
    placeHero(game, { x: 5, z: 0 });
    standRow(game, 3, { x: 0, z: -9 });
    advance(game, 5.5);
    expect(toasts).toContain(toast);
    expect(game.state.brotherhood?.seen.includes("brother-marrek-return")).toBe(isMarrek);
  });

  test("comes for a brute and a walker but not for two walkers, and from the far end", () => {
    const laneFor = (kind: "walker" | "brute") => {
      const run = thirdWave([enemyAt("walker", 26, 0), enemyAt(kind, 28, 0)]);
      Object.assign(run.player, { x: 30, z: 5 });
      return findDriverLane(run, open);
    };
    expect(laneFor("walker")).toBeUndefined();
    expect(laneFor("brute")).toEqual([
      { x: -2, z: 0 },
      { x: 38, z: 0 },
    ]);
  });

  test("keeps away from where somebody is being led, who would then stand in his way for good", () => {
    const laneFor = (exit: Point) => {
      const rescue = createFollower(20, 20, exit);
      const run = thirdWave([enemyAt("walker", 26, 0), enemyAt("brute", 28, 0)], { rescue });
      Object.assign(run.player, { x: 30, z: 5 });
      return findDriverLane(run, open);
    };
    expect(laneFor({ x: 10, z: 5 })).toBeUndefined();
    expect(laneFor({ x: 10, z: 6 })).toBeDefined();
  });

  function passAlongX(hero: Point, fields?: Partial<RunState>): RunState {
    const run = thirdWave([], { driver: createDriver(["convoy"]), ...fields });
    const route = [-20, 20].map((x) => ({ x, z: 0 }));
    Object.assign(run.driver ?? {}, { phase: "driving", route });
    Object.assign(run.player, hero);
    return run;
  }

  test("drives on past the exit of somebody who was found only during the pass", () => {
    const run = passAlongX({ x: 0, z: 9 }, { rescue: createFollower(10, 20, { x: 10, z: 3 }) });
    for (let tenths = 0; tenths < 50; tenths++) advanceDriver(run, 0.1, open);
    expect(run.driver?.phase).toBe("spent");
  });

  test("brakes once behind somebody who runs ahead of the car, and not at every step", () => {
    const run = passAlongX({ x: -14, z: 0 });
    const events = Array.from({ length: 15 }, () => {
      run.player.x += 0.5;
      return advanceDriver(run, 0.1, open)?.kind;
    });
    expect(events.filter(Boolean)).toEqual(["held"]);
  });

  test("calls off a lane that the hero steps into, and hits no more than 24", () => {
    const crowd = Array.from({ length: 30 }, (_, place) => enemyAt("walker", place - 15, 0));
    const run = thirdWave(crowd, { driver: createDriver(["convoy"]) });
    const play = (tenths: number) =>
      Array.from({ length: tenths }, () => advanceDriver(run, 0.1, open)?.targets ?? []).flat();
    Object.assign(run.player, { x: 0, z: 5 });
    play(31);
    expect(run.driver?.phase).toBe("warning");
    run.player.z = 2;
    play(1);
    expect(run.driver).toEqual(createDriver(["convoy"]));
    run.player.z = 5;
    expect(new Set(play(110)).size).toBe(24);
    expect(run.driver?.phase).toBe("spent");
  });
});

describe("the grid", () => {
  test("discharges twice for 620, with its recharge kept over a reload", () => {
    const { game, storage, toasts } = coveredBy("defense");
    const { x, z } = game.state.defense ?? { x: Number.NaN, z: Number.NaN };
    placeHero(game, { x: x + 3, z });
    standRow(game, 3, { x, z });
    playStorable(game, 4);
    expect(toasts).toContain("ENGINEER GRID / 1 DISCHARGES LEFT");
    for (const enemy of game.state.zombies) enemy.x = x; // the blow threw them aside
    const next = reload(game, storage);
    advance(next, 10);
    expect(wounds(next)).toEqual([620, 620, 620]);
    playStorable(next, 4);
    const last = reload(next, storage);
    advance(last, 15);
    expect(wounds(last)).toEqual([1240, 1240, 1240]);
    expect(defenseCards(last.state.defense)[0].detail).toBe("0 / 2 discharges. Power spent this mission.");
  });

  test.each([
    ["a brute alone", ["brute"], 0],
    ["two walkers and the Warden", ["walker", "walker", "founder"], 0],
    ["a brute and a walker", ["brute", "walker"], 2],
    ["twenty walkers", Array<"walker">(20).fill("walker"), 16],
  ] as const)("whom it strikes of %s", (_, kinds, struck) => {
    const crowd = kinds.map((kind) => enemyAt(kind, 0, -6));
    const run = thirdWave(crowd, { defense: createDefense(["engineer"], new AccessGrid([])) });
    expect(Array.from({ length: 20 }, () => advanceDefense(run, 0.1, open)?.targets ?? []).flat()).toHaveLength(struck);
  });

  test("a charge that the hero walks away from costs nothing", () => {
    const crowd = [enemyAt("brute", 0, -6), enemyAt("walker", 1, -6)];
    const run = thirdWave(crowd, { defense: createDefense(["engineer"], new AccessGrid([])) });
    expect(advanceDefense(run, 0.1, open)?.kind).toBe("warning");
    run.player.z = 11;
    expect(advanceDefense(run, 0.1, open)?.kind).toBe("cancel");
    expect(run.defense).toMatchObject({ phase: "ready", charges: 2 });
  });
});

describe("the brothers", () => {
  test.each([
    [25, 50],
    [31, 21],
    [10, 0],
  ])("a hit of 10 at %d health leaves %d", (before, after) => {
    const { game } = createStillStreet({ profile: { homeContacts: ["medic"] } });
    Object.assign(game.state.player, { hp: before, shield: 0 });
    game.state.upgrades.maxHp = 100;
    game.hurt(10);
    expect(game.state.player.hp).toBe(after);
  });

  test("the dressing comes once a mission, reload or not", () => {
    const { game, storage, toasts } = coveredBy("allies");
    Object.assign(game.state.player, { hp: 15, shield: 0 });
    game.hurt(1);
    expect(toasts).toContain("MEDIC / EMERGENCY DRESSING / +35 HP");
    const next = reload(game, storage);
    next.state.player.hp = 15;
    next.playerInvulnerable = 0;
    next.hurt(1);
    expect(next.state.player.hp).toBeLessThan(15);
    expect(allyCards(next.state.allies)[1]).toEqual({
      name: "Dakko / Medic",
      detail: "Emergency field dressing used.",
    });
  });

  test("the mechanic reinforces one ride", () => {
    const { game } = coveredBy("allies");
    mountRide(game, "motorcycle");
    expect(reinforceRide(game.state)).toBe(true);
    playStorable(game, 0.1);
    mountRide(game, "tank");
    expect(reinforceRide(game.state)).toBe(false);
  });
});

test.each([
  ["rescue", 0, (run: RunState) => readyAlly(run) === "mechanic"],
  ["rescue", 1, (run: RunState) => enableDefense(run, new AccessGrid([]))],
  ["rescue", 2, (run: RunState) => readyAlly(run) === "medic"],
  ["shopRescue", 0, enableLookout],
  ["convoy", 1, enableDriver],
])("a finished %s in district %d earns its ally, once", (mission, district, earn) => {
  const run = thirdWave([], { district });
  expect(earn(run)).toBe(false);
  Object.assign(run, { [mission]: { phase: "complete" } });
  expect([earn(run), earn(run)]).toEqual([true, false]);
});

const lane = [
  { x: 3, z: -20 },
  { x: 3, z: 20 },
];
const driving = { ...createDriver(["convoy"]), phase: "driving", route: lane };
const aiming = { ...createLookout(["shopkeeper"]), roof: 3, target: 7, aim: 1, cooldown: 0 };
const charged = createDefense(["engineer"], new AccessGrid([]));

test.each([
  [isValidLookout, aiming, [{ roof: null }, { roof: 12 }, { rounds: 0 }, { rounds: 11 }, { aim: 0 }, { cooldown: 1 }]],
  [
    isValidDriver,
    driving,
    [{ route: null }, { route: [lane[0], { x: 3, z: 19 }] }, { progress: 40 }, { hitIds: [1, 1] }, { phase: "spent" }],
  ],
  [isValidDefense, charged, [{ x: 1 }, { charges: 0 }, { phase: "warning" }, { phase: "discharge", time: 0.5 }]],
  [isValidAllies, { medic: "used" }, [{ medic: true }, { engineer: "ready" }]],
])("%o refuses a spoiled record", (isValid, sound, spoilers) => {
  expect([isValid(sound), isValid(null), isValid([])]).toEqual([true, false, false]);
  expect(spoilers.filter((spoiler) => isValid({ ...sound, ...spoiler }))).toEqual([]);
});
