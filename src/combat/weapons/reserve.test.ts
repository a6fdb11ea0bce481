import { expect, test } from "vitest";
import { createStillStreet, layPickup, mountRide } from "../../../tests/empty-street";
import type { FieldAction } from "../../core/commands/actions";
import { reserveOnCall } from "../../core/commands/field";
import type { WrackfenGame } from "../../core/game";
import type { WeaponKind } from "../../core/tables";
import { equipInteriorWeapon } from "../../interior/combat";
import { createBreach, retryBreach, saveBreachCheckpoint } from "../../interior/record";

function pickUp(game: WrackfenGame, kind: WeaponKind): void {
  layPickup(game, kind, game.state.player);
  game.collectPickups(0);
}

/** The chainsaw is in hand, with part of its fuel, and the rifle in reserve. */
function drawChainsaw(): WrackfenGame {
  const { game } = createStillStreet();
  game.action("secondary");
  game.state.player.ammo = 120;
  return game;
}

test.each<{ steps: (FieldAction | "machinegun" | "flamethrower")[] }>([
  { steps: ["rifle"] },
  { steps: ["transitioner", "rifle"] },
  { steps: ["cycle-weapon", "cycle-weapon"] },
  { steps: ["machinegun"] },
  { steps: ["transitioner", "flamethrower"] },
  { steps: ["flamethrower", "flamethrower"] },
])("after $steps the reserve brings the chainsaw back with its fuel", ({ steps }) => {
  const game = drawChainsaw();
  const { player } = game.state;
  for (const step of steps) {
    if (step === "machinegun" || step === "flamethrower") pickUp(game, step);
    else game.action(step);
  }
  expect(player.weapon).not.toBe("chainsaw");
  game.action("secondary");
  expect([player.weapon, player.ammo]).toEqual(["chainsaw", 120]);
});

test("a blade that was picked up for the reserve stays there, and a used-up one doesn't get there", () => {
  const game = drawChainsaw();
  const { player } = game.state;
  pickUp(game, "axe");
  game.action("rifle");
  expect(game.secondaryWeapon).toBe("axe");
  game.action("secondary");
  Object.assign(player, { ammo: 1, cells: 0 });
  game.fire();
  expect([player.weapon, game.secondaryWeapon]).toEqual(["rifle", "rifle"]);
});

test.each<{ hand: WeaponKind; reserve: WeaponKind; rounds: number; cells: number; rides?: true; learns?: true }>([
  { hand: "rifle", reserve: "chainsaw", rounds: 300, cells: 0 },
  { hand: "axe", reserve: "rifle", rounds: -1, cells: 0 },
  { hand: "rifle", reserve: "chainsaw", rounds: 0, cells: 3 }, // used up
  { hand: "machinegun", reserve: "chainsaw", rounds: 0, cells: 0 },
  { hand: "rifle", reserve: "rifle", rounds: -1, cells: 3 },
  { hand: "rifle", reserve: "rifle", rounds: -1, cells: 0 },
  { hand: "transitioner", reserve: "sword", rounds: 9, cells: 1 },
  { hand: "axe", reserve: "rifle", rounds: -1, cells: 0, rides: true },
  { hand: "rifle", reserve: "rifle", rounds: -1, cells: 3, learns: true }, // no lesson lets him cycle
])("the switch shows what it brings: %j", ({ hand, reserve, rounds, cells, rides, learns }) => {
  const { game } = createStillStreet();
  if (learns) game.action("practice");
  const { player } = game.state;
  Object.assign(player, { weapon: hand, ammo: 50, cells });
  if (rides) mountRide(game, "car");
  Object.assign(game, { secondaryWeapon: reserve, secondaryAmmo: rounds });
  const shown = reserveOnCall(game);
  game.action("secondary");
  expect(player.weapon).toBe(shown ?? hand);
});

test("a flamethrower found with the 5-speed in hand is stowed behind it, and not said to be in reserve", () => {
  const { game, toasts } = createStillStreet();
  game.action("secondary");
  game.action("transitioner");
  pickUp(game, "flamethrower");
  expect([toasts.at(-1), game.secondaryWeapon]).toEqual(["FLAMETHROWER / STORED IN LOADOUT", "chainsaw"]);
});

const carried = {
  rifle: -1,
  machinegun: 300,
  flamethrower: 300,
  chainsaw: 200,
  sword: 100,
  mace: 40,
  axe: 50,
} as const;
type Carried = keyof typeof carried;

/** Goes into a building, draws a weapon there, completes a step, falls once and leaves. */
async function visitBuilding(game: WrackfenGame, drawn: Carried): Promise<void> {
  const { state: run } = game;
  const breach = createBreach(run.district, run.player);
  Object.assign(run, { breach, breachCampaign: true });
  await game.openBreach();
  equipInteriorWeapon(run, drawn);
  saveBreachCheckpoint(run);
  if (breach.interior) breach.interior.failed = true;
  expect(retryBreach(run)).toBe(true);
  game.leaveBreach(false);
}

test.each<Record<"hand" | "reserve" | "drawn" | "after", Carried>>([
  { hand: "axe", reserve: "rifle", drawn: "rifle", after: "axe" },
  { hand: "mace", reserve: "machinegun", drawn: "sword", after: "mace" },
  { hand: "axe", reserve: "machinegun", drawn: "axe", after: "machinegun" },
  { hand: "machinegun", reserve: "axe", drawn: "axe", after: "machinegun" },
  { hand: "machinegun", reserve: "flamethrower", drawn: "machinegun", after: "chainsaw" }, // cycling finds the other
  { hand: "machinegun", reserve: "rifle", drawn: "machinegun", after: "chainsaw" },
])("with $hand and $reserve into a building and out with $drawn, the reserve is $after", async (visit) => {
  const { hand, reserve, drawn, after } = visit;
  const { game } = createStillStreet();
  const { player } = game.state;
  game.state.weaponRack = { ...carried };
  Object.assign(player, { weapon: hand, ammo: carried[hand] });
  Object.assign(game, { secondaryWeapon: reserve, secondaryAmmo: carried[reserve] });
  await visitBuilding(game, drawn);
  expect([player.weapon, game.secondaryWeapon, game.secondaryAmmo]).toEqual([drawn, after, carried[after]]);
});
