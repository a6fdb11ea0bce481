import { expect, test, vi } from "vitest";
import { openBuilding, playBuilding, standInside } from "../../tests/building";
import { playIndoors } from "../../tests/indoor-bot";
import { quietScreen } from "../app/quiet/page";
import { quiet } from "../app/quiet/quiet";
import { brokenRule } from "../core/saves/valid-run";
import type { InteriorHudService } from "../core/services/breach-view";
import { BreachView } from "./breach-view";
import { interiorStatus } from "./objective";
import { distance3, interiorExit, upstairsObjective } from "./plan";
import { saveBreachCheckpoint } from "./record";

test.each([
  [0, false, 1],
  [1, false, 1],
  [2, false, 3],
  [2, true, 4],
  [3, false, 1],
  [4, false, 3],
])(
  "the bot secures the building of district %i (with the brothers: %s) and comes back to its door",
  async (district, brothers, objective) => {
    const settings = { controlMode: "simple" } as const;
    const building = await openBuilding({ district, brothers, inhabited: true, settings });
    const { view, run } = building;
    const { time } = run;
    const inside = () => run.breach?.interior ?? building.interior;
    while (!inside().secured || distance3(inside(), interiorExit) > 2) {
      playIndoors(view);
      playBuilding(building, 0.1);
      expect(brokenRule(JSON.parse(JSON.stringify(run)))).toBeUndefined();
      expect(inside().clock).toBeLessThan(180);
    }
    expect(inside().objective).toBe(objective);
    expect(run.time).toBe(time);
  },
);

test("a pause saves once, drops what is held, and only then lets the hero equip", async () => {
  const save = vi.fn(() => true);
  const building = await openBuilding({ host: { save } });
  const { view, run, interior } = building;
  run.weaponRack = { rifle: -1, axe: 5 };
  view.keys.add("KeyW");
  view.firing = true;
  view.action("equip:axe");
  expect(run.player.weapon).toBe("rifle");
  view.pause();
  view.pause();
  expect(save).toHaveBeenCalledTimes(1);
  expect([view.keys.size, view.firing]).toEqual([0, false]);
  view.action("equip:axe");
  view.action("equip:constructor");
  expect(run.player.weapon).toBe("axe");
  playBuilding(building, 1);
  expect(interior.clock).toBe(0);
  view.action("pause");
  view.tick(0.2);
  expect(interior.clock).toBeCloseTo(3 / 60);
});

test("inside, too, a save that won't outlive the page is not called a success", async () => {
  const report = vi.fn();
  const screen = () => ({ ...quietScreen(), hud: quiet<InteriorHudService>({ report }) });
  const { view } = await openBuilding({ host: { persistent: false }, screen });
  view.pause();
  view.action("save");
  const failure = ["COULD NOT SAVE / TRY AGAIN"];
  expect(report.mock.calls).toEqual([failure, failure]);
});

test("at 144 Hz the hero's eye goes on and turns evenly, but follows the mouse at once", async () => {
  const building = await openBuilding();
  const { view, interior } = building;
  view.keys.add("KeyW").add("ArrowLeft");
  playBuilding(building, 0.3);
  const seen: { x: number; z: number; yaw: number }[] = [];
  vi.spyOn(view.screen.scene, "update").mockImplementation(() => {
    const { x, z, yaw } = interior;
    seen.push({ x, z, yaw });
  });
  for (let picture = 0; picture < 48; picture++) view.tick(1 / 144);
  for (const [picture, { x, z, yaw }] of seen.slice(1).entries()) {
    const last = seen[picture];
    expect(144 * Math.hypot(x - last.x, z - last.z)).toBeCloseTo(4.4, 1);
    expect(144 * (yaw - last.yaw)).toBeCloseTo(1.9);
  }
  view.keys.clear();
  view.look(-100, 0);
  const { yaw } = interior;
  view.tick(0);
  expect(seen.at(-1)?.yaw).toBeCloseTo(yaw, 1);
});

test("the door ignores an early tap, and opens after two seconds", async () => {
  const leave = vi.fn();
  const building = await openBuilding({ host: { leave } });
  const { view, run, interior } = building;
  view.action("scope");
  expect(view.soughtCase).toBeDefined();
  view.action("use");
  expect(interior.hint).toBe("OBJECTIVE ROUTE MARKED");
  expect(view.hint).toBe(interior.hint);
  expect(view.soughtCase, "the objective's route, not the rifle case's").toBeUndefined();
  playBuilding(building, 3.1);
  expect(view.hint).toBe("");
  view.action("use");
  expect(leave).toHaveBeenCalledWith(false);
  expect(run.breach?.phase).toBe("available");
});

test("a press that is answered in words is answered each time, and nothing cuts that short", async () => {
  const building = await openBuilding({ district: 3 });
  const { view } = building;
  for (let x = 0; x < 4; x++) Object.assign(standInside(building, "walker", x, -33), { sector: true, hp: 0 });
  playBuilding(building, 0.2);
  expect(view.hint).toBe("BOAT CREW CLEAR / REACH THE UPSTAIRS LISTENING CONSOLE");
  for (let press = 0; press < 2; press++) {
    view.action("melee");
    playBuilding(building, 2.9);
    expect(view.hint).toBe("Find the marked tool case downstairs");
    playBuilding(building, 0.2);
    expect(view.hint).toBe("");
  }
});

test("neither the next visit nor a retry begins with old news", async () => {
  const { view, run, interior } = await openBuilding();
  view.action("scope");
  expect(new BreachView(view.host, quietScreen).hint).toBe("");
  saveBreachCheckpoint(run);
  view.action("crouch");
  interior.failed = true;
  view.action("resume");
  expect(view.hint).toBe("");
});

test.each([
  ["survival", 10],
  ["story", 8],
] as const)("on %s a walker's blow takes %i, and a hit in its wind-up stops it", async (difficulty, damage) => {
  const building = await openBuilding();
  const { run, interior, view } = building;
  run.difficulty = difficulty;
  run.player.shield = 0;
  interior.invulnerable = 0;
  const walker = standInside(building, "walker", interior.x + 1.2, interior.z);
  playBuilding(building, 0.25);
  expect(walker.strike).toBeGreaterThan(0);
  interior.yaw = -Math.PI / 2;
  view.fire();
  playBuilding(building, 0.3);
  expect(run.player.hp).toBe(100);
  playBuilding(building, 1.2);
  expect(run.player.hp).toBe(100 - damage);
});

test("two blows at once hurt like one, which the red edge tells of", async () => {
  const building = await openBuilding();
  const { run, interior, view } = building;
  run.player.shield = 0;
  interior.invulnerable = 0;
  const [first] = [-1.2, 1.2].map((side) => standInside(building, "walker", interior.x + side, interior.z));
  playBuilding(building, 0.9);
  expect(run.player.hp).toBe(90);
  expect(view.attacker).toBe(first);
});

test("a fall pauses the building, and the hero can neither leave nor play on", async () => {
  const leave = vi.fn();
  const report = vi.fn();
  const screen = () => ({ ...quietScreen(), hud: quiet<InteriorHudService>({ report }) });
  const building = await openBuilding({ host: { leave, save: () => false }, screen });
  const { run, interior, view } = building;
  run.player.hp = 1;
  run.player.shield = 0;
  interior.invulnerable = 0;
  standInside(building, "walker", interior.x + 1.2, interior.z);
  playBuilding(building, 1);
  expect([interior.failed, run.phase]).toEqual([true, "paused"]);
  expect(report).toHaveBeenCalledExactlyOnceWith("COULD NOT SAVE / TRY AGAIN");
  view.action("retreat");
  view.action("pause");
  expect(leave).not.toHaveBeenCalled();
  expect(view.paused).toBe(true);
});

test("the read-out tells the way, the work and who is in its way", async () => {
  const building = await openBuilding({ district: 2 });
  const { run, interior } = building;
  const status = () => interiorStatus(run, { x: -6, y: 0, z: 4 });
  expect(status()).toMatchObject({ status: "UPSTAIRS / STAIR ROUTE", direction: "AHEAD", distance: 6, progress: 0 });
  interior.yaw = Math.PI / 2;
  expect(status()).toMatchObject({ direction: "RIGHT", turn: expect.closeTo(Math.PI / 2) });
  interior.yaw = Math.PI;
  expect(status().direction).toBe("BEHIND");
  Object.assign(interior, upstairsObjective, { work: 1.2 });
  expect(status()).toMatchObject({ title: "Prototype 1/3 / filter", status: "SECURING / 3s", progress: 0.3 });
  standInside(building, "walker", interior.x + 3.9, interior.z, true);
  expect(status().status).toBe("CLEAR NEARBY INFECTED");
  interior.enemies[0].height = 0;
  expect(status().status).toBe("SECURING / 3s");
  building.view.action("scope");
  const search = interiorStatus(run, upstairsObjective, building.view.soughtCase);
  expect(search).toMatchObject({ floor: "DOWNSTAIRS", status: "SECURING / 3s" });
  interior.enemies = [];
  playBuilding(building, 3);
  expect(interior.objective).toBe(1);
  expect(building.view.soughtCase, "the next order comes before the rifle case").toBeUndefined();
});
