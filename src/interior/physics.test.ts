import { expect, test } from "vitest";
import { openBuilding, playBuilding } from "../../tests/building";
import { quietScreen } from "../app/quiet/page";
import { angleDifference, bearingTo, clampNumber, planarDistance } from "../core/geometry";
import { random, seedRandom } from "../core/random";
import { AccessGrid } from "../core/street/access-grid";
import { isWithinAny } from "../core/street/district-layout";
import { BreachView } from "./breach-view";
import { InteriorPhysics } from "./physics";
import {
  circuitPoints,
  commandCabinets,
  crossingWay,
  distance3,
  type InteriorPoint,
  interiorExit,
  interiorWalls,
  isOnStairs,
  isUpstairs,
  labPowerPanel,
  rooftopCover,
  stairHeight,
  storey,
  streetCargo,
  upstairsObjective,
  wallsAndFurniture,
} from "./plan";
import { createInterior, type InteriorEnemy } from "./record";

const heroRadius = 0.301; // m
const floors = [0, 1].map((floor) => new AccessGrid(interiorWalls(floor)));

/** Where a hero can stand on a floor or the terrace; every other spot touches a wall. */
function spotsOnFloors(count: number): InteriorPoint[] {
  const spots: InteriorPoint[] = [];
  while (spots.length < count) {
    const floor = random() < 0.5 ? 0 : 1;
    const spot = { x: 22 * random() - 11, y: floor * storey, z: 34 * random() - 22 };
    const grid = floors[floor];
    const inLane = spot.x > 6.7 && Math.abs(spot.z) < 8.5;
    if (inLane || !grid.clearRoute(spot, spot, heroRadius) || grid.routeAnchor(spot, 0.3) === null) continue;
    const hugsWall = !grid.clearRoute(spot, spot, heroRadius + 0.1);
    if (hugsWall === (spots.length % 2 === 1)) spots.push(spot);
  }
  return spots;
}

function spotsOnStairs(count: number): InteriorPoint[] {
  return Array.from({ length: count }, () => {
    const x = 7 + 1.5 * random();
    const z = 16 * random() - 8;
    return { x, y: stairHeight(x, z, 0), z };
  });
}

function feet({ x, height, z }: InteriorEnemy): InteriorPoint {
  return { x, y: height, z };
}

/** How many seconds the hero needs when he goes where he is shown; 30 when he doesn't arrive. */
function followGuidance(from: InteriorPoint, to: InteriorPoint, district = 0, brothers = false): number {
  const hero = { ...createInterior(district, brothers), ...from };
  const physics = new InteriorPhysics(hero, district);
  let seconds = 0;
  for (; distance3(hero, to) > 1 && seconds < 30; seconds += 1 / 60) {
    const { x, z } = physics.guidance(hero, to);
    const pace = 4.4 / Math.max(0.01, Math.hypot(x - hero.x, z - hero.z));
    physics.move(hero, (x - hero.x) * pace, (z - hero.z) * pace, 1 / 60);
  }
  return seconds;
}

test("everybody inside finds the hero wherever he stands, and nobody jumps between the floors", async () => {
  seedRandom(7);
  for (const spot of [...spotsOnFloors(24), ...spotsOnStairs(6)]) {
    const building = await openBuilding({ district: 4, inhabited: true });
    const { interior, view } = building;
    const hunters = interior.enemies.filter(({ sector }) => !sector);
    const late = new Set(hunters);
    Object.assign(interior, spot, { shots: 1 });
    for (let steps = 0; steps < 60 * 60 && late.size > 0; steps++) {
      interior.invulnerable = 1;
      const heights = hunters.map(({ height }) => height);
      view.step(1 / 60);
      hunters.forEach((enemy, index) => {
        if (Math.abs(enemy.height - heights[index]) > 0.1)
          throw new Error(`${enemy.id} jumped at ${enemy.x}, ${enemy.z}`);
        if (distance3(feet(enemy), interior) < 1.9) late.delete(enemy);
      });
    }
    expect(
      [...late].map(({ id }) => id),
      `with the hero at ${JSON.stringify(spot)}`,
    ).toEqual([]);
  }
});

test.each([0, 1, 2, 3, 4])("in district %i nobody begins in furniture or walks through it", async (district) => {
  const { interior, view } = await openBuilding({ district, inhabited: true });
  const walls = [0, 1].map((floor) => wallsAndFurniture(floor, district));
  const hunters = interior.enemies.filter(({ sector }) => !sector);
  const within = new Set<number>();
  for (const goal of [rooftopCover, interiorExit]) {
    for (let steps = 0; steps < 60 * 45; steps++) {
      for (const { id, x, z, height } of hunters) {
        if (!isOnStairs({ x, z }) && isWithinAny(walls[isUpstairs(height) ? 1 : 0], x, z, 0.1)) within.add(id);
      }
      Object.assign(interior, goal, { shots: 1, invulnerable: 1 });
      view.step(1 / 60);
    }
    for (const enemy of hunters) expect(distance3(feet(enemy), interior)).toBeLessThan(4);
  }
  expect([...within]).toEqual([]);
});

test("the infected in the street stand in no cargo, nor in the brothers or each other", async () => {
  const { interior, view } = await openBuilding({ district: 2, brothers: true, inhabited: true });
  interior.enemies = interior.enemies.filter(({ sector }) => sector);
  const wait = (seconds: number) => {
    for (let steps = 0; steps < 60 * seconds; steps++) {
      view.step(1 / 60);
      for (const { id, x, z } of interior.enemies) expect(isWithinAny(streetCargo, x, z, 0.3), `${id}`).toBe(false);
    }
  };
  wait(30);
  Object.assign(interior, { powered: true, objective: 3 });
  for (const crossing of [0, 0.25, 0.5, 0.75]) {
    wait(40);
    expect(interior.crossing).toBe(crossing);
    const x = crossingWay.from + crossingWay.width * crossing;
    const brothers = [0, crossingWay.gap].map((gap) => ({ x, z: crossingWay.z - gap }));
    const standing = [...brothers, ...interior.enemies.filter(({ hp }) => hp > 0)];
    const gaps = standing.flatMap((one, index) => standing.slice(index + 1).map((other) => planarDistance(one, other)));
    expect(Math.min(...gaps)).toBeGreaterThan(0.8);
    const [corrick, , infected, ...others] = standing;
    expect(Math.max(...others.map((other) => planarDistance(other, corrick)))).toBeLessThan(6);
    Object.assign(infected, { hp: 0 });
  }
});

test.each([
  { place: "the rail at the foot of the stairs", x: 6.95, y: 0, z: 8.2, to: upstairsObjective, south: -1 },
  { place: "the wall at the foot of the stairs", x: 8.65, y: 0, z: 8.4, to: upstairsObjective, south: -1 },
  { place: "the far side of the landing", x: 8.8, y: 0, z: 9, to: upstairsObjective, south: -1 },
  { place: "the rail at their top", x: 6.95, y: storey, z: -8.2, to: interiorExit, south: 1 },
  { place: "the end of a wall", x: -7.6, y: 0, z: -0.8, to: interiorExit, south: 1 },
])("a hero who brushes $place is led on, and not back", ({ x, y, z, to, south }) => {
  const next = new InteriorPhysics(createInterior(0, false), 0).guidance({ x, y, z }, to);
  expect((next.z - z) * south).toBeGreaterThan(1);
});

test.each([
  ["up", { x: 7.8, y: 0, z: 9 }, upstairsObjective],
  ["down", { x: 7.8, y: storey, z: -9 }, interiorExit],
])("whoever stands before the stairs sees arrows all the way %s", (_, hero, to) => {
  const next = new InteriorPhysics(createInterior(0, false), 0).guidance(hero, to);
  expect(Math.abs(next.z - hero.z)).toBeGreaterThan(8);
});

test("an infected who has come round a corner doesn't turn back when the hero steps behind it", () => {
  const infected = { x: 7.7, y: 0, z: 8.1 }; // at the foot of the stairs
  const hero = { x: -1, y: 0, z: 6 };
  const physics = new InteriorPhysics(createInterior(0, false), 0);
  while (infected.x > 6.4) physics.advance(infected, hero, 3, 1 / 60);
  const { x } = infected;
  hero.z = 4.2;
  physics.advance(infected, hero, 3, 1 / 60);
  expect(infected.x).toBeLessThan(x);
});

test("an infected finds a hero who stands between a desk and the stairs' wall", () => {
  const infected = { x: 5.16, y: 0, z: -4.48 };
  const hero = { x: 5.26, y: storey, z: 5.59 };
  const physics = new InteriorPhysics(createInterior(0, false), 0);
  for (let steps = 0; steps < 60 * 20; steps++) physics.advance(infected, hero, 3, 1 / 60);
  expect(distance3(infected, hero)).toBeLessThan(1);
});

test.each([
  [interiorExit, upstairsObjective],
  [upstairsObjective, interiorExit],
])("guidance leads from %j to %j without a detour", (from, to) => {
  const seconds = followGuidance(from, to);
  expect(seconds).toBeGreaterThan(10);
  expect(seconds).toBeLessThan(14);
});

test.each([
  ["wall", { x: -7.72, y: 0, z: -0.57 }],
  ["shelf", { x: -6.77, y: 0, z: 7.22 }],
  ["wall upstairs", { x: -1.395, y: storey, z: 1.72 }],
  ["lab bench", { x: -8.05, y: storey, z: -8.7 }, 2],
  ["command desk", { x: -9.45, y: storey, z: -10.3 }, 4],
])("guidance leads a hero on who leans round the corner of a %s", (_, corner, district = 0) => {
  expect(followGuidance(corner, upstairsObjective, district)).toBeLessThan(20);
});

test.each([0, 1, 2, 3, 4])("in district %i the marked way between console and roof makes no detour", (district) => {
  expect(followGuidance(upstairsObjective, rooftopCover, district)).toBeLessThan(5);
  expect(followGuidance(rooftopCover, upstairsObjective, district)).toBeLessThan(5);
});

test.each([
  ["down", { x: 4.21, y: storey, z: -7.25 }, interiorExit],
  ["up", { x: 1.03, y: 0, z: 11.39 }, upstairsObjective],
])("the marked way %s the stairs never turns about under a player who turns 0.2 s late", (_, from, to) => {
  const hero = { ...createInterior(0, false), ...from };
  const physics = new InteriorPhysics(hero, 0);
  const bearings: number[] = [];
  let heading = bearingTo(hero, physics.guidance(hero, to));
  while (distance3(hero, to) > 1 && bearings.length < 60 * 20) {
    const bearing = bearingTo(hero, physics.guidance(hero, to));
    if (bearings.length > 0) expect(Math.abs(angleDifference(bearing, bearings[bearings.length - 1]))).toBeLessThan(2);
    bearings.push(bearing);
    const seen = bearings[Math.max(0, bearings.length - 13)];
    heading += clampNumber(angleDifference(seen, heading), -0.12, 0.12);
    physics.move(hero, 4.4 * Math.sin(heading), 4.4 * Math.cos(heading), 1 / 60);
  }
  expect(distance3(hero, to)).toBeLessThan(1);
});

test.each([
  [{ x: 6.25, y: 0, z: 8.29 }, upstairsObjective],
  [{ x: 6.25, y: storey, z: -8.29 }, interiorExit],
  [{ x: -2, y: 0, z: 8.8 }, upstairsObjective],
  [{ x: 8.7, y: 0, z: 8.75 }, upstairsObjective],
])("an infected from %j, who may cling to the stairs' wall, gets round its end and never steps back", (from, to) => {
  const infected = { ...from };
  const physics = new InteriorPhysics(createInterior(0, false), 0);
  let heading: number | undefined;
  for (let steps = 0; distance3(infected, to) > 1 && steps < 60 * 16; steps++) {
    const before = { ...infected };
    physics.advance(infected, to, 3, 1 / 60);
    const now = bearingTo(before, infected);
    expect(Math.abs(angleDifference(now, heading ?? now))).toBeLessThan(2.4);
    heading = now;
  }
  expect(distance3(infected, to)).toBeLessThan(1);
});

test("Emrick keeps up with a hero who goes down the marked way", () => {
  const hero = createInterior(0, false);
  Object.assign(hero, upstairsObjective);
  const physics = new InteriorPhysics(hero, 0);
  const { patient } = hero;
  for (let steps = 0; steps < 60 * 13; steps++) {
    const { x, z } = physics.guidance(hero, interiorExit);
    const pace = distance3(hero, interiorExit) > 1 ? 4.4 / Math.max(0.01, Math.hypot(x - hero.x, z - hero.z)) : 0;
    physics.move(hero, (x - hero.x) * pace, (z - hero.z) * pace, 1 / 60);
    if (distance3(patient, hero) > 2) physics.advance(patient, hero, 3.7, 1 / 60);
    expect(distance3(patient, hero)).toBeLessThan(11);
  }
  expect(distance3(patient, interiorExit)).toBeLessThan(4);
});

test("guidance leads round the command cabinets, which stop the hero", () => {
  const [ground, second, last] = circuitPoints;
  for (const [from, to] of [
    [interiorExit, ground],
    [ground, second],
    [second, last],
    [last, interiorExit],
  ]) {
    expect(followGuidance(from, to, 4)).toBeLessThan(14);
  }
  const hero = { ...createInterior(4, false), ...second };
  const physics = new InteriorPhysics(hero, 4);
  for (let steps = 0; steps < 60; steps++) physics.move(hero, 0, -4.4, 1 / 60);
  expect(hero.z).toBeGreaterThan(5.5);
  const [downstairs] = commandCabinets[0]; // earlier versions let him stand in one, and runs were stored there
  expect(followGuidance({ x: downstairs.x, y: 0, z: downstairs.z }, interiorExit, 4)).toBeLessThan(14);
});

test.each([0, 1, 2, 3, 4])("in district %i the hero is led on from every case", (district) => {
  for (const item of createInterior(district, false).items) {
    expect(followGuidance({ ...item }, upstairsObjective, district)).toBeLessThan(14);
  }
});

test("a run that was stored amid furniture opens beside it", async () => {
  const { interior, view } = await openBuilding();
  Object.assign(interior, { x: -7, z: -11 }); // in the crates, where earlier versions let him walk
  const { physics } = new BreachView(view.host, quietScreen);
  expect(interior.z).toBeGreaterThan(-10);
  const { x, z } = interior;
  physics.move(interior, 0, 0, 1 / 60);
  expect(interior).toMatchObject({ x, z });

  const corner = { x: -5.24, z: -10.065 }; // the crates', round which he leans
  Object.assign(interior, corner);
  physics.stepOutOfFurniture(interior, interior.y);
  expect(interior).toMatchObject(corner);
});

test.each([
  ["onto the terrace", { x: 5, z: -10.8 }, { x: -3, z: -3 }, -13],
  ["back in", { x: 0, z: -13.2 }, { x: 3, z: 1.5 }, -10.8],
])("the hero slides along the wall %s, and catches on no frame", (_, from, pace, past) => {
  const hero = { ...createInterior(0, false), ...from, y: storey };
  const physics = new InteriorPhysics(hero, 0);
  for (let steps = 0; steps < 240; steps++) physics.move(hero, pace.x, pace.z, 1 / 60);
  expect((hero.z - past) * pace.z).toBeGreaterThan(0);
});

test("upstairs the hero stops at the loose boards, which hang at his head's height", () => {
  const hero = { ...createInterior(0, false), x: -8, y: storey, z: 5 };
  const physics = new InteriorPhysics(hero, 0);
  for (let steps = 0; steps < 60; steps++) physics.move(hero, 4.4, 0, 1 / 60);
  expect(hero.x).toBeLessThan(-6.8);
});

test.each([true, false])("the hero goes round Corrick and his panel, where they are: %s", (brothers) => {
  const hero = { ...createInterior(2, brothers), x: 3, z: 9 };
  const physics = new InteriorPhysics(hero, 2);
  for (let steps = 0; steps < 60; steps++) physics.move(hero, 0, -4, 1 / 60);
  expect(hero.z > 7.5).toBe(brothers);
  expect(followGuidance({ x: 3, y: 0, z: 4 }, labPowerPanel, 2, brothers)).toBeLessThan(3);
});

test("the stairs are entered at their ends alone", () => {
  const hero = createInterior(0, false);
  const physics = new InteriorPhysics(hero, 0);
  const blindEnds = [
    { x: 7.8, y: 0, z: -9.5, south: 1 },
    { x: 7.8, y: storey, z: 9.5, south: -1 },
    { x: 10, y: 0, z: 9.5, south: -1 },
    { x: 10, y: storey, z: -9.5, south: 1 },
  ];
  for (const { south, ...spot } of blindEnds) {
    Object.assign(hero, spot);
    for (let steps = 0; steps < 120; steps++) physics.move(hero, 0, 4.4 * south, 1 / 60);
    expect(hero.y).toBe(spot.y);
    expect(Math.abs(hero.z)).toBeGreaterThan(8.5);
  }
});

test("both lab waves come to the console, and he who stands there doesn't see them appear", async () => {
  const building = await openBuilding({ district: 2 });
  const { interior, run, view } = building;
  Object.assign(interior, upstairsObjective, { shots: 1 });
  run.upgrades.maxHp = run.player.hp = 9999;
  for (const wave of [1, 2]) {
    playBuilding(building, 4.1);
    expect(interior.enemies).toHaveLength(3 * wave);
    if (wave === 1) expect(interior.enemies.some((enemy) => view.physics.sight(feet(enemy), interior))).toBe(false);
    playBuilding(building, 12);
    for (const enemy of interior.enemies) {
      expect(distance3(feet(enemy), interior)).toBeLessThan(2.4);
      enemy.hp = 0;
    }
  }
  playBuilding(building, 4.1);
  expect(interior).toMatchObject({ objective: 3, secured: true });
});
