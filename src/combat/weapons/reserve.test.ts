import { expect, test } from "vitest";
import { createStillStreet, layPickup } from "../../../tests/empty-street";
import type { FieldAction } from "../../core/commands/actions";
import type { WrackfenGame } from "../../core/game";
import type { WeaponKind } from "../../core/tables";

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

test("a flamethrower found with the 5-speed in hand is stowed behind it, and not said to be in reserve", () => {
  const { game, toasts } = createStillStreet();
  game.action("secondary");
  game.action("transitioner");
  pickUp(game, "flamethrower");
  expect([toasts.at(-1), game.secondaryWeapon]).toEqual(["FLAMETHROWER / STORED IN LOADOUT", "chainsaw"]);
});
