import { expect, test } from "vitest";
import { createStillStreet, layPickup, mountRide, playStorable, standEnemy } from "../../../tests/empty-street";
import { planarDistance } from "../../core/geometry";
import { createRun, type Pickup } from "../../core/run-state";
import { type PickupKind, type WeaponKind, weaponTable } from "../../core/tables";
import { holdWeapon } from "../weapons/loadout";
import { canAddPickup, evictPickup, neededDrop, pruneSupplies } from "./pickups";

const origin = { x: 0, z: 0 };
const sixWeapons: PickupKind[] = ["axe", "mace", "sword", "shotgun", "machinegun", "rocket"];

/** Each a metre farther out than the last. */
function field(kinds: PickupKind[], age = 0, from = 1): Pickup[] {
  return kinds.map((kind, index) => ({ id: index + 1, kind, x: from + index, z: 0, age }));
}

const kindsOf = (pickups: Pickup[]) => pickups.map((pickup) => pickup.kind);

test.each<[PickupKind[], PickupKind, boolean]>([
  [["health"], "health", true],
  [["health", "health"], "health", false],
  [["health", "health", "shield"], "shield", false],
  [["bomb"], "bomb", false],
  [["tank"], "car", false],
  [[...sixWeapons, "health", "health", "shield", "bomb", "plane", "tank"], "grenade", true],
  [[...sixWeapons, "health", "health", "shield", "bomb", "plane", "helicopter"], "grenade", false],
])("beside %j, room for %s: %s", (lying, kind, room) => {
  expect(canAddPickup(field(lying), kind)).toBe(room);
});

test("only the farthest lesser item makes room", () => {
  const weapons = field(sixWeapons);
  expect(kindsOf(evictPickup(weapons, "plasma", origin))).toEqual(["axe", "mace", "sword", "shotgun", "rocket"]);
  expect(evictPickup(weapons, "rocket", origin)).toBe(weapons);
  expect(evictPickup(field(["tank", "bomb"]), "car", origin)).toHaveLength(2);
});

test("pruning drops what was left behind and the least of too many, in the field's order", () => {
  const old = field(["shield", "shield", "health", "axe", "tank", "bomb"], 61, 12);
  expect(kindsOf(pruneSupplies(old, origin))).toEqual(["shield", "health", "axe", "tank"]);
  expect(kindsOf(pruneSupplies(field([...sixWeapons, "plasma"]), origin))).toEqual([...sixWeapons.slice(1), "plasma"]);
});

test("drops follow the hero's needs and the wave", () => {
  const run = createRun();
  expect([0, 0.15, 0.999].map((roll) => neededDrop(run, roll))).toEqual(["machinegun", "machinegun", "mace"]);
  run.wave = 2;
  holdWeapon(run, "machinegun", 126);
  expect([0, 0.999].map((roll) => neededDrop(run, roll))).toEqual(["shotgun", "rocket"]);
  run.player.hp = 29;
  expect([neededDrop(run, 0), neededDrop(run, 0, false)]).toEqual(["health", "shotgun"]);
});

test("a drop comes down beside what lies there already", () => {
  const { game } = createStillStreet();
  const corner = { x: 13.1, z: -0.1 }; // at a wreck
  for (const kind of ["grenade", "bomb", "shield"] as const)
    expect(game.addPickup(kind, corner.x, corner.z)).toBe(true);
  const [first, ...others] = game.state.pickups;
  expect(first).toMatchObject(corner);
  for (const other of others) expect(planarDistance(first, other)).toBeGreaterThan(1.2);
  expect(planarDistance(others[0], others[1])).toBeGreaterThan(1.2);
});

test("a medkit waits until it is needed", () => {
  const { game, toasts } = createStillStreet();
  const run = game.state;
  layPickup(game, "health", run.player);
  playStorable(game, 0.1);
  expect([run.pickups.length, toasts]).toEqual([1, []]);
  run.player.hp = 70;
  playStorable(game, 0.1);
  expect([run.pickups.length, run.player.hp, toasts]).toEqual([0, 100, ["MEDKIT ACQUIRED"]]);
});

test("weapons go to the hands, the reserve or the rack, or stay with one word of why", () => {
  const { game, toasts } = createStillStreet();
  const run = game.state;
  const finds: [PickupKind, Partial<Pickup>?][] = [
    ["machinegun", { ammoSupply: true }],
    ["axe"],
    ["shotgun"],
    ["shotgun"],
    ["rocket", { supplyAmmo: 20 }],
    ["rocket", { supplyAmmo: 12 }],
  ];
  for (const [kind, fields] of finds) {
    layPickup(game, kind, run.player, fields);
    playStorable(game, 0.05);
  }
  expect(toasts).toEqual([
    "RECOVERY AMMO / UP TO 120 MG ROUNDS",
    "AXE / RESERVE IN ARSENAL",
    "SHOTGUN / STORED IN LOADOUT",
    "MACHINE GUN RETAINED",
    "ROCKET LAUNCHER / +20 AMMO / EQUIPPED",
    "ROCKET LAUNCHER / +12 AMMO / REFILLED",
  ]);
  expect(run.weaponRack).toMatchObject({ machinegun: 120, shotgun: 60, rocket: 24 });
  expect([game.secondaryWeapon, game.secondaryAmmo, kindsOf(run.pickups)]).toEqual(["axe", 70, ["shotgun"]]);
});

test.each<WeaponKind>(["chainsaw", "axe"])("with %s in reserve, a new axe replaces a worn-out one", (reserve) => {
  const { game } = createStillStreet();
  const run = game.state;
  run.weaponRack = { axe: 0, rifle: -1 };
  Object.assign(game, { secondaryWeapon: reserve, secondaryAmmo: weaponTable[reserve].ammo });
  layPickup(game, "axe", run.player);
  playStorable(game, 0.1);
  game.action("secondary");
  expect([run.player.weapon, run.player.ammo]).toEqual(["axe", weaponTable.axe.ammo]);
});

test("a car collects along its length, and nobody through a wall", () => {
  const { game } = createStillStreet();
  const run = game.state;
  mountRide(game, "caddy", Math.PI / 2);
  layPickup(game, "grenade", { x: 4.5, z: 5 });
  layPickup(game, "bomb", { x: 0, z: 8 });
  game.collectPickups(0.01);
  expect(kindsOf(run.pickups)).toEqual(["bomb"]);
  run.upgrades.magnet = 9;
  game.wallSight.setWalls([{ x: 0, z: 7, w: 4, d: 0.2 }]);
  game.collectPickups(0.01);
  expect(kindsOf(run.pickups)).toEqual(["bomb"]);
});

test.each([
  ["simple", [false, true, true, false]], // and there it is kept a little farther than it is found
  ["advanced", [true, true, false, false]],
] as const)("with %s controls a vehicle is on offer within reach", (controlMode, expected) => {
  const { game } = createStillStreet({ settings: { controlMode } });
  const car = layPickup(game, "car", { x: 0, z: 5 });
  const offers = [3.5, 3.3, 3.9, 4.1].map((x) => {
    car.x = x;
    game.collectPickups(0.01);
    return game.nearbyVehicle === car;
  });
  expect(offers).toEqual(expected);
});

test("with simple controls a gunship found in a fight comes at once", () => {
  const { game } = createStillStreet({ settings: { controlMode: "simple" } });
  standEnemy(game, "walker", { x: 0, z: -10 });
  layPickup(game, "helicopter", game.state.player);
  game.collectPickups(0.01);
  expect([game.heliTime, game.state.player.helicopters]).toEqual([12, 2]);
});
