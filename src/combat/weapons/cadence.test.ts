import { expect, test, vi } from "vitest";
import { openBuilding, playBuilding } from "../../../tests/building";
import { createStillStreet, mountRide } from "../../../tests/empty-street";
import { advance, steer } from "../../app/quiet/headless";
import { isVehicleKind, isWeaponKind, type VehicleKind, type WeaponKind, weaponTable } from "../../core/tables";
import { equipInteriorWeapon } from "../../interior/combat";

type Gun = WeaponKind | VehicleKind;

/** Plays on with the trigger held or released, and answers the shots fired meanwhile. */
type Play = (seconds: number, firing: boolean) => number;

function inStreet(gun: Gun, fireRate: number): Play {
  const { game } = createStillStreet();
  const { player, upgrades } = game.state;
  upgrades.fireRate = fireRate;
  if (isVehicleKind(gun)) mountRide(game, gun);
  else Object.assign(player, { weapon: gun, ammo: weaponTable[gun].ammo });
  const fire = vi.spyOn(game, "fire");
  return (seconds, firing) => {
    fire.mockClear();
    steer(game, { x: 0, z: 0 }, firing);
    advance(game, seconds);
    return fire.mock.calls.length;
  };
}

async function inBuilding(gun: Gun, fireRate: number): Promise<Play> {
  const building = await openBuilding();
  const { run, view, interior } = building;
  run.upgrades.fireRate = fireRate;
  if (isWeaponKind(gun)) run.weaponRack = { [gun]: weaponTable[gun].ammo };
  equipInteriorWeapon(run, isWeaponKind(gun) ? gun : "rifle");
  return (seconds, firing) => {
    const before = interior.shots;
    view.firing = firing;
    playBuilding(building, seconds);
    return interior.shots - before;
  };
}

const places = { street: inStreet, building: inBuilding } as const;

test.each<[keyof typeof places, Gun, number, number]>([
  ["street", "machinegun", 23, 28],
  ["street", "flamethrower", 23, 28],
  ["street", "rifle", 10, 12],
  ["street", "chainsaw", 18, 26],
  ["street", "motorcycle", 6, 7],
  ["street", "mech", 23, 23], // its gun takes no upgrades
  ["building", "machinegun", 23, 28],
  ["building", "flamethrower", 23, 28],
  ["building", "rifle", 10, 12],
  ["building", "chainsaw", 18, 26],
])(
  "in the %s the %s fires %i times in 1.5 s, and %i times with a fifth more fire rate",
  async (place, gun, plain, upgraded) => {
    const shots = [1, 1.2].map(async (fireRate) => (await places[place](gun, fireRate))(1.5, true));
    expect(await Promise.all(shots)).toEqual([plain, upgraded]);
  },
);

test.each(["street", "building"] as const)("in the %s a released trigger saves no time for later", async (place) => {
  const play = await places[place]("machinegun", 1.2);
  expect([play(0.1, true), play(0.5, false), play(4 / 60, true), play(1 / 60, true)]).toEqual([2, 0, 1, 1]);
});
