import { expect, test } from "vitest";
import { createEmptyStreet, enemyAt, standEnemy } from "../../../tests/empty-street";
import { advance } from "../../app/quiet/headless";
import type { WrackfenGame } from "../../core/game";
import { seededRandom } from "../../core/random";
import { createRun, type RunState, type WeaponRack } from "../../core/run-state";
import { isValidRun } from "../../core/saves/valid-run";
import { type WeaponKind, weaponKinds, weaponTable } from "../../core/tables";
import { installKit, isValidKitList, offeredKits } from "./kits";
import { ammoHeld, grantWeapon, syncWeaponRack } from "./loadout";
import { cycleWeapon, rotationWeapons } from "./rotation";

function runHolding(weapon: WeaponKind, ammo: number, weaponRack: WeaponRack = {}): RunState {
  const run: RunState = { ...createRun(), phase: "playing", weaponRack };
  Object.assign(run.player, { weapon, ammo, cells: 0 });
  return run;
}

test.each<[WeaponKind, number, WeaponKind, number | undefined, string, WeaponKind, number]>([
  ["plasma", 240, "plasma", 160, "ignored", "plasma", 240],
  ["plasma", 200, "plasma", 160, "refilled", "plasma", 240],
  ["plasma", 9, "shotgun", undefined, "stowed", "plasma", 60],
  ["plasma", 9, "rocket", 4, "equipped", "rocket", 4],
  ["plasma", 9, "rocket", 1.5, "ignored", "plasma", 0],
  ["plasma", 9, "rifle", 5, "ignored", "plasma", 0],
  ["plasma", 9, "axe", undefined, "ignored", "plasma", 0],
  ["plasma", 0, "axe", undefined, "equipped", "axe", 70],
])("%s with %d rounds is given %s (%s): %s", (hand, ammo, kind, amount, grant, inHand, stock) => {
  const run = runHolding(hand, ammo);
  expect(grantWeapon(run, kind, amount)).toBe(grant);
  expect([run.player.weapon, run.weaponRack?.[kind] ?? 0]).toEqual([inHand, stock]);
});

test("a found de-transitioner is raised at once, a single cell is kept for later", () => {
  expect(grantWeapon(runHolding("rifle", -1), "transitioner")).toBe("equipped");
  expect(grantWeapon(runHolding("rifle", -1), "transitioner", 1)).toBe("cells");
});

test("the rotation prefers heavy weapons, and against the boss plasma and rockets", () => {
  const run = runHolding("axe", 5, { machinegun: 9, rocket: 2, flamethrower: 9, shotgun: 9, saber: 9 });
  expect(rotationWeapons(run)).toEqual(["machinegun", "rocket", "flamethrower", "saber"]);
  run.weaponKits = ["rifle-heavy"];
  expect(rotationWeapons(run)).toContain("rifle");
  expect(rotationWeapons(run, true, [enemyAt("walker", 0, 14)])).toEqual(["machinegun", "rocket"]);
  run.bossSpawned = true;
  expect(rotationWeapons(run, true, [enemyAt("boss", 0, 14)])).toEqual(["rocket"]);
  const turns = Array.from({ length: 6 }, () => cycleWeapon(run));
  expect(turns).toEqual(["machinegun", "rocket", "flamethrower", "rifle", "saber", "machinegun"]);
  expect(cycleWeapon(runHolding("rifle", -1))).toBeUndefined();
});

test("every weapon but the melee finds has its turn, always in the same order", () => {
  const full = Object.fromEntries(weaponKinds.map((kind) => [kind, weaponTable[kind].ammo]));
  const run = runHolding("rifle", -1, full);
  run.player.cells = 1;
  run.weaponKits = ["rifle"];
  const heavy = ["machinegun", "plasma", "rocket", "flamethrower", "transitioner"];
  expect(rotationWeapons(run)).toEqual([...heavy, "rifle", "saber"]);
  for (const kind of ["machinegun", "plasma", "rocket", "flamethrower"] as const) full[kind] = 0;
  expect(rotationWeapons(run)).toEqual(["transitioner", "shotgun", "rifle", "saber"]);
});

test("simple controls change weapons after 9 s of firing, but not a chosen one", () => {
  const game = createEmptyStreet();
  game.state.player.cells = 0;
  grantWeapon(game.state, "machinegun");
  grantWeapon(game.state, "plasma");
  standEnemy(game, "walker", { x: 0, z: 0 }).hp = 1e6;
  game.rotateLoadout(8.9, true);
  expect(game.state.player.weapon).toBe("plasma");
  advance(game, 0.2);
  expect(game.state.player.weapon).toBe("machinegun");
  game.cycleLoadout(false);
  game.rotateLoadout(10, true);
  expect(game.state.player.weapon).toBe("plasma");
});

test("the empty plasma repeater becomes the saber, and again only after new plasma", () => {
  const game = createEmptyStreet();
  const { player } = game.state;
  player.cells = 0;
  standEnemy(game, "walker", { x: 0, z: -3 });
  for (const rounds of [2, 1]) {
    grantWeapon(game.state, "plasma", rounds);
    advance(game, 0.15);
    expect(player).toMatchObject({ weapon: "saber", ammo: 48 });
    expect(game.state.weaponRack).toMatchObject({ plasma: 0, saber: 48 });
  }
  Object.assign(player, { weapon: "plasma", ammo: 0 });
  game.restoreDepletedWeapon();
  expect(player).toMatchObject({ weapon: "rifle", ammo: -1 });
});

test("kits are offered between waves, one for each gun that has rounds", () => {
  const run = runHolding("machinegun", 5, { rocket: 0 });
  expect(offeredKits(run)).toEqual([]);
  run.phase = "upgrade";
  const installed = ["rifle", "rifle-heavy", "rocket-wide", "constructor"].map((id) => installKit(run, id));
  expect(installed).toEqual([true, false, false, false]);
  expect(offeredKits(run)).toEqual(["machinegun", "machinegun-pierce"]);
  const lists = [run.weaponKits, ["rifle", "rifle-heavy"], ["laser"], "rifle"];
  expect(lists.map(isValidKitList)).toEqual([true, false, false, false]);
});

/** Each move answers the one kind whose rounds it may change. */
const moves: ((game: WrackfenGame, kind: WeaponKind) => WeaponKind | undefined)[] = [
  (game, kind) => (grantWeapon(game.state, kind) === "ignored" ? undefined : kind),
  (game, kind) => (grantWeapon(game.state, kind, 2) === "ignored" ? undefined : kind),
  (game) => void game.cycleLoadout(false),
  (game) => void game.cycleLoadout(true),
  (game) => void game.action("transitioner"),
  (game) => void game.action("rifle"),
  (game) => void game.action("secondary"),
  (game) => {
    game.state.player.transitionCooldown = 0;
    if (game.state.player.weapon === "transitioner") game.hyperlash();
  },
  (game) => {
    const { player } = game.state;
    const { weapon } = player;
    if (weapon !== "transitioner") player.ammo = Math.min(player.ammo, 1);
    game.fire();
    game.blasts = [];
    return weapon;
  },
];

test.each([1, 2, 3])("hand, stowed weapon, rack and reserve agree through random play (seed %d)", (seed) => {
  const game = createEmptyStreet({ settings: { controlMode: "advanced" } });
  const run = game.state;
  const { player } = run;
  const roll = seededRandom(seed);
  const draw = <Row>(rows: readonly Row[]) => rows[Math.floor(roll() * rows.length)];
  const counted = weaponKinds.filter((kind) => kind !== "transitioner" && kind !== "rifle");
  const stock = (kind: WeaponKind) =>
    kind === game.secondaryWeapon && run.weaponRack?.[kind] === undefined ? game.secondaryAmmo : ammoHeld(run, kind);
  for (let turn = 0; turn < 1000; turn++) {
    const before = counted.map(stock);
    const hadCore = !run.plasmaCoreSpent;
    const touched = draw(moves)(game, draw(weaponKinds));
    const ignited = hadCore && run.plasmaCoreSpent ? "saber" : undefined;
    expect(
      counted.filter((kind, place) => stock(kind) !== before[place] && kind !== touched && kind !== ignited),
    ).toEqual([]);
    expect(player.previousWeapon).not.toBe("transitioner");
    if (player.weapon !== "transitioner") expect(player.ammo).not.toBe(0);
    const rack = { ...run.weaponRack };
    expect(syncWeaponRack(structuredClone(run))).toMatchObject(rack);
    expect(counted.filter((kind) => stock(kind) < 0 || stock(kind) > weaponTable[kind].ammo)).toEqual([]);
    expect(isValidRun(run)).toBe(true);
  }
});
