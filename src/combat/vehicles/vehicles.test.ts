import { expect, test } from "vitest";
import {
  createHordeStreet,
  createStillStreet,
  layPickup,
  mountRide,
  placeHero,
  playStorable,
  playUntil,
  reopen,
  standEnemy,
  standRow,
} from "../../../tests/empty-street";
import { advance, steer } from "../../app/quiet/headless";
import { createRun } from "../../core/run-state";
import { memoryStorage } from "../../core/saves/storage";
import { vehicleFootprint } from "../../core/tables";
import { collisionDamage, contactDamage, createVehicle, normalizeVehicle, offeredVehicles } from "./vehicles";

test.each([
  [0, -2, 0, undefined],
  [1, -2, 8, "car"],
  [2, undefined, 9, "motorcycle"],
  [2, 1, 0, undefined],
  [3, 1, 11, "motorcycle"],
])("after wave %i, last ride at %s, %i rides are on offer", (wave, lastVehicleWave, count, first) => {
  const run = { ...createRun(), wave, lastVehicleWave };
  expect(offeredVehicles({ ...run, phase: "playing" })).toEqual([]);
  const offer = offeredVehicles({ ...run, phase: "upgrade" });
  expect([offer.length, offer[0]]).toEqual([count, first]);
});

test("a requisitioned ride replaces the parked ones, survives a reload and runs out of power", () => {
  const storage = memoryStorage();
  const { game } = createStillStreet({ storage });
  const run = Object.assign(game.state, { phase: "upgrade", wave: 1 });
  const parked = layPickup(game, "caddy", { x: 0, z: -20 });
  game.action("upgrade", "vehicle:tank");
  expect(run).toMatchObject({ phase: "upgrade", player: { vehicle: null } });
  game.action("upgrade", "vehicle:car");
  expect(run).toMatchObject({
    wave: 2,
    lastVehicleWave: 1,
    player: { vehicle: { kind: "car", armor: 260, time: 35 } },
  });
  expect(run.pickups).not.toContain(parked);

  const later = reopen(storage);
  expect(later.state.player.vehicle).toEqual(run.player.vehicle);
  Object.assign(later.state.player.vehicle ?? {}, { time: 0.5 });
  playStorable(later, 0.6);
  expect(later.state.player.vehicle).toBeNull();
  expect(later.playerInvulnerable).toBeGreaterThan(2);
});

test("a ride that loses its armour throws the hero out unhurt", () => {
  const { game, toasts } = createStillStreet();
  const { hp } = game.state.player;
  mountRide(game, "car");
  game.hurt(500, "brute");
  playStorable(game, 0.1);
  expect(game.state.player).toMatchObject({ hp, vehicle: null });
  expect(toasts).toContain("VEHICLE DESTROYED / EMERGENCY EJECT");
});

test("a car driven into the street's edge pays for the speed that it had gathered", () => {
  const { game } = createStillStreet();
  placeHero(game, { x: 0, z: -38 });
  mountRide(game, "car", Math.PI);
  steer(game, { x: 0, z: -1 });
  playStorable(game, 1.3);
  expect(game.state.player.vehicle?.armor).toBeCloseTo(100 - 2.4 * (11 - 3));
});

test.each([
  ["car", 0],
  ["car", 0.05],
  ["r8", 0.1],
  ["caddy", 0.1],
  ["motorcycle", 0.1],
] as const)("a %s held against a wall, %f rad off head-on, crashes once and can drive away", (kind, slant) => {
  const { game } = createStillStreet();
  const { player } = game.state;
  placeHero(game, { x: 0, z: -43 });
  mountRide(game, kind, Math.PI - slant);
  steer(game, { x: Math.sin(slant), z: -Math.cos(slant) });
  advance(game, 1);
  const armor = player.vehicle?.armor;
  advance(game, 2);
  expect(player.vehicle?.armor).toBe(armor);
  expect(Math.abs(player.x)).toBeLessThan(1 + 60 * slant);
  steer(game, { x: 0, z: 1 });
  advance(game, 1.5);
  expect(player.z).toBeGreaterThan(-43);
});

test("a motorcycle that boosts into a wall pays for one crash", () => {
  const { game } = createStillStreet();
  placeHero(game, { x: 0, z: -43 });
  mountRide(game, "motorcycle", Math.PI - 0.1);
  steer(game, { x: 0.1, z: -1 });
  game.action("dodge");
  advance(game, 2);
  expect(game.state.player.vehicle?.armor).toBe(100 - 55);
});

test.each([
  ["aslant", 1, 9],
  ["almost head-on", 0.2, 3],
])("a motorcycle that meets a wall %s rolls on along it", (_how, aside, metres) => {
  const { game } = createStillStreet();
  placeHero(game, { x: -9, z: -44 });
  mountRide(game, "motorcycle", Math.PI - Math.atan(aside));
  steer(game, { x: aside, z: -1 });
  advance(game, 2);
  expect(game.state.player.x).toBeGreaterThan(metres - 9);
});

test.each(["motorcycle", "r8", "caddy"] as const)("a %s whose nose brushes a drum rolls on past it", (kind) => {
  const { game } = createStillStreet();
  game.state.fuelDrums = [{ id: 0, x: 0, z: 10, hp: 0, phase: "spent", fuse: 0 }];
  game.buildPhysics();
  placeHero(game, { x: vehicleFootprint(kind).halfWidth, z: 2 });
  mountRide(game, kind);
  steer(game, { x: 0, z: 1 });
  advance(game, 3);
  expect(game.state.player.z).toBeGreaterThan(12);
});

test.each(["motorcycle", "car", "mustang"] as const)(
  "a %s beside a wall sets off through a crowd before it",
  (kind) => {
    const game = createHordeStreet();
    const { player } = game.state;
    placeHero(game, { x: -10, z: -48 });
    mountRide(game, kind, Math.PI / 2);
    standRow(game, 3, { x: player.x + 3, z: -48 });
    advance(game, 1.5);
    steer(game, { x: 1, z: 0 });
    advance(game, 1.5);
    expect(player.x).toBeGreaterThan(-5);
  },
);

test.each([
  ["walker", 0.1, 3.85, 0.45],
  ["brute", 1, 35.2, 1.44],
  ["boss", 2, 108, 4.5],
] as const)("ramming a %s at %f of full speed costs %f, then at most %f a step", (kind, pace, collision, contact) => {
  expect(collisionDamage(kind, pace)).toBeCloseTo(collision);
  expect(contactDamage(kind, 1)).toBeCloseTo(contact);
});

test("running a walker down costs one collision and a little scraping", () => {
  const game = createHordeStreet();
  const { player } = game.state;
  const walker = Object.assign(standEnemy(game, "walker", { x: player.x, z: player.z - 10 }), { hp: 68 });
  mountRide(game, "car", Math.PI);
  steer(game, { x: 0, z: -1 });
  playUntil(game, () => walker.hp <= 0, 2);
  expect(player.vehicle?.armor).toBeCloseTo(100 - 5.5 - 3 * 0.15);
});

test("the cleansing pulse waits for a third target, then for its cooldown", () => {
  const { game, toasts } = createStillStreet();
  const { player } = game.state;
  mountRide(game, "motorcycle");
  Object.assign(player.vehicle ?? {}, { blessingCooldown: 0.2 });
  const near = standRow(game, 2, { x: player.x + 4, z: player.z });
  const far = standEnemy(game, "walker", { x: player.x, z: player.z - 6.5 });
  playStorable(game, 0.5);
  expect(player.vehicle?.blessingCooldown).toBe(0);
  near.push(standEnemy(game, "walker", { x: player.x - 4, z: player.z }));
  advance(game, 1 / 60);
  expect(player.vehicle?.blessingCooldown).toBe(14);
  playStorable(game, 0.5);
  expect([...near, far].map(({ hp, maxHp }) => maxHp - hp)).toEqual([420, 420, 420, 0]);
  expect(toasts).toContain("EMBERWAKE / CLEANSING PULSE");
});

test.each([
  [0, 420],
  [2, 960],
])("a motorcycle restored in district %i has at most %i armour", (district, armor) => {
  const run = createRun(district);
  run.player.vehicle = createVehicle("motorcycle", 4);
  normalizeVehicle(run);
  expect(run.player.vehicle.armor).toBe(armor);
});

test.each([
  [{ kind: "car", armor: 999, time: 60 }, { kind: "car", armor: 260, time: 35, blessingCooldown: 14 }, 2],
  [{ kind: "car", armor: 0, time: 9 }, null, 2],
  [{ kind: "motorcycle", armor: 0, time: 9 }, { kind: "motorcycle", armor: 0, time: 9, blessingCooldown: 14 }, 2],
  [{ kind: "motorcycle", armor: 9, time: 0, divineUsed: true }, null, 2],
  [null, null, -2],
] as const)("an older save's ride %j becomes %j", (stored, vehicle, lastVehicleWave) => {
  const run = { ...createRun(), wave: 3, lastVehicleWave: undefined };
  run.player.vehicle = stored && { ...stored };
  run.pickups = [{ id: 1, kind: "tank", x: 0, z: 0, age: 0 }];
  normalizeVehicle(run);
  expect(run).toMatchObject({ lastVehicleWave, pickups: [], player: { vehicle } });
});
