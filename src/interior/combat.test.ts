import { expect, test, vi } from "vitest";
import { type Building, openBuilding, playBuilding, standInside } from "../../tests/building";
import { quietScreen } from "../app/quiet/page";
import { type WeaponKind, weaponTable } from "../core/tables";
import { BreachView } from "./breach-view";
import { cycleInteriorWeapon, equipInteriorWeapon } from "./combat";
import { storey } from "./plan";
import type { InteriorEnemy } from "./record";

const stand = { x: 0, y: 0, z: 6 }; // in the open on the ground floor
const chest = 1;
const head = 1.74;

/** The hero looks at a point so high on an enemy. */
function aimAt({ interior, view }: Building, { x, z, height }: InteriorEnemy, above: number): void {
  const distance = Math.hypot(x - interior.x, z - interior.z);
  interior.yaw = Math.atan2(interior.x - x, interior.z - z);
  interior.pitch = Math.atan2(height + above - interior.y - view.stance.height, distance);
}

async function faceWalker(distance = 4): Promise<{ building: Building; walker: InteriorEnemy }> {
  const building = await openBuilding({ district: 1 });
  Object.assign(building.interior, stand);
  const walker = standInside(building, "walker", distance, stand.z);
  walker.hp = walker.maxHp = 1000;
  aimAt(building, walker, chest);
  return { building, walker };
}

function carry({ run }: Building, kind: WeaponKind): void {
  run.weaponRack = { ...run.weaponRack, [kind]: weaponTable[kind].ammo };
  equipInteriorWeapon(run, kind);
}

test.each([
  ["rifle", false, 36, 54],
  ["shotgun", false, 96, 144],
  ["scope", true, 210, 420],
] as const)("the %s hits body and head", async (weapon, scope, body, headshot) => {
  const { building, walker } = await faceWalker();
  const { interior, view } = building;
  if (weapon === "shotgun") carry(building, weapon);
  interior.sniperAmmo = 2;
  interior.scope = scope;
  view.fire();
  expect(walker.hp).toBeCloseTo(1000 - body);
  aimAt(building, walker, head);
  view.fire();
  expect(walker.hp).toBeCloseTo(1000 - body - headshot);
  expect(view.hitText).toBe("HEADSHOT");
});

test.each([
  ["rifle", "8 degrees off the line of aim", chest, 8],
  ["plasma", "8 degrees off the line of aim", chest, 8],
  ["plasma", "who is aimed at in the head", head, 0],
  ["rocket", "8 degrees off the line of aim", chest, 8],
  ["rocket", "who is aimed at in the head", head, 0],
] as const)("the %s hits an enemy %s", async (kind, _, above, aside) => {
  const { building, walker } = await faceWalker();
  Object.assign(building.interior, { x: -8, z: 10 });
  Object.assign(walker, { x: 0, z: 10 });
  aimAt(building, walker, above);
  if (kind !== "rifle") carry(building, kind);
  building.interior.yaw += (aside * Math.PI) / 180;
  building.view.fire();
  playBuilding(building, 0.5);
  expect(walker.hp).toBeLessThan(1000);
});

test.each([
  ["level", 1.62, 0],
  ["level from a crouch", 1.02, 0],
  ["at the floor", 1.62, -0.7],
])("a hero who looks %s aims at an enemy within 60 cm of the line, also at arm's length", async (_, eye, pitch) => {
  const { building, walker } = await faceWalker();
  const { interior, view } = building;
  interior.pitch = pitch;
  view.stance.height = eye;
  Object.assign(walker, { x: 1.5, z: stand.z + 0.65 });
  expect(view.targetEnemy()).toBeUndefined();
  walker.z = stand.z + 0.55;
  view.fire();
  expect(walker.hp).toBeLessThan(1000);
});

test("a bullet is for whom the hero looks at, not for a nearer enemy beside the line; flames burn both", async () => {
  const { building, walker } = await faceWalker();
  const beside = standInside(building, "armored", 0.75, stand.z + 0.5);
  building.view.fire();
  expect([walker.hp < 1000, beside.hp]).toEqual([true, beside.maxHp]);
  walker.hp = 1000;
  carry(building, "flamethrower");
  building.view.fire();
  expect([walker.hp < 1000, beside.hp < beside.maxHp]).toEqual([true, true]);
});

test("a wall stops a shot and a blast, and a target behind it isn't aimed at", async () => {
  const { building, walker } = await faceWalker();
  Object.assign(building.interior, { x: -3, z: 3 });
  Object.assign(walker, { x: -3, z: -3 }); // the partition is between them
  aimAt(building, walker, chest);
  expect(building.view.targetEnemy()).toBeUndefined();
  building.view.fire();
  building.view.explode(building.interior, 7, 100);
  expect(walker.hp).toBe(1000);
});

test.each([
  ["Blackwater's cabinet", 2, false, { x: 3.2, y: 0, z: -6.7 }, { x: 3.2, z: -9.7 }],
  ["the cabinet that the hero leans on", 2, false, { x: 3.2, y: 0, z: -7.04 }, { x: 3.2, z: -9.7 }],
  ["a lab bench", 2, false, { x: -2.9, y: storey, z: -7 }, { x: -5, z: -7 }],
  ["a command cabinet", 4, false, { x: -7, y: 0, z: -6.4 }, { x: -7, z: -7.5 }],
  ["the crates that the hero crouches at", 0, true, { x: -7.1, y: 0, z: -9.97 }, { x: -9.8, z: -11.5 }],
])(
  "an infected comes round %s before it strikes, and can be shot then",
  async (_, district, crouched, hero, { x, z }) => {
    const building = await openBuilding({ district, settings: { controlMode: "simple" } });
    const { run, interior, view } = building;
    Object.assign(interior, hero);
    view.stance.crouched = crouched;
    const infected = standInside(building, "walker", x, z, hero.y > 0);
    const { shield } = run.player;
    for (let looks = 0; looks < 70; looks++) {
      aimAt(building, infected, chest);
      playBuilding(building, 0.1);
    }
    expect([infected.hp, run.player.shield]).toEqual([0, shield]);
  },
);

test.each([
  ["crouches in a shelf", 0, true, { x: -6.4, z: 4.5 }],
  ["stands in a lab bench", 2, false, { x: -7.5, z: -7.9 }],
])("a hero who %s is no safer there", async (_, district, crouched, at) => {
  const building = await openBuilding({ district });
  const { run, interior, view } = building;
  Object.assign(interior, at, { y: storey });
  view.stance.crouched = crouched;
  standInside(building, "walker", at.x, at.z + 4, true);
  const { shield } = run.player;
  playBuilding(building, 8);
  expect(run.player.shield).toBeLessThan(shield);
});

test("an infected that stands in the hero's very eyes is hit, whatever stands behind it", async () => {
  const building = await openBuilding({ district: 2 });
  Object.assign(building.interior, { x: 2.9, y: 0, z: -7 }); // at the lab's cabinet
  const armored = standInside(building, "armored", 2.9, -7.15);
  aimAt(building, armored, chest);
  building.view.fire();
  expect(armored.hp).toBeLessThan(armored.maxHp);
});

test("thirty shots empty the magazine, and the next trigger takes 1.15 s", async () => {
  const { building } = await faceWalker(20);
  const { interior, view } = building;
  view.keys.add("Space");
  while (interior.reload === 0) playBuilding(building, 1 / 60);
  expect(interior.shots).toBe(30);
  playBuilding(building, 1.13);
  expect(interior.shots).toBe(30);
  playBuilding(building, 0.1);
  expect(interior.shots).toBe(31);
});

test("a reload isn't begun anew by another tap, and holds no drawn blade back", async () => {
  const { building } = await faceWalker(20);
  const { interior, view } = building;
  interior.clip = 0;
  for (let taps = 0; taps < 3; taps++) {
    view.action("reload");
    playBuilding(building, 0.5);
  }
  expect(interior.clip).toBe(30);
  interior.clip = 0;
  view.action("reload");
  carry(building, "sword");
  view.keys.add("Space");
  playBuilding(building, 0.1);
  expect(interior.shots).toBe(1);
});

test.each([
  { y: 0, way: "DOWN" },
  { y: storey, way: "UP" },
])("the first scoped shot alone calls a runner $way the stairs; without rounds the scope comes down", async (hero) => {
  const { building } = await faceWalker();
  const { interior, view } = building;
  interior.y = hero.y;
  view.action("scope");
  expect(interior).toMatchObject({ scope: false, hint: "SCOPED RIFLE CASE / FOLLOW THE MINT ROUTE" });
  interior.sniperAmmo = 2;
  view.action("scope");
  view.fire();
  view.fire();
  expect(interior.enemies.map(({ id }) => id)).toEqual([1, 90]);
  expect(interior.hint).toBe(`FOOTSTEPS / SOMEONE IS COMING ${hero.way} THE STAIRS`);
  view.fire();
  expect(interior).toMatchObject({ scope: false, shots: 2, clip: 30 });
});

test("the scope gives back the weapon that it was raised with, also to the street and in a stored run", async () => {
  const building = await openBuilding();
  const { run, interior, view } = building;
  carry(building, "rocket");
  Object.assign(interior, { sniperAmmo: 2, clip: 4 });
  run.player.ammo = 5;
  const inHand = () => [run.player.weapon, run.player.ammo, interior.scope];
  for (let round = 0; round < 2; round++) {
    view.action("scope");
    playBuilding(building, 0.1);
    expect(inHand()).toEqual(["rifle", -1, true]);
    view.action("scope");
    playBuilding(building, 0.1);
    expect(inHand()).toEqual(["rocket", 5, false]);
    expect(interior.clip).toBe(4);
  }
  view.pause();
  view.action("equip:sniper");
  expect(inHand()).toEqual(["rifle", -1, true]);
  view.resume();
  view.action("scope");
  expect(inHand()).toEqual(["rocket", 5, false]);
  view.action("scope");
  run.player.previousWeapon = "rocket"; // he came in with it
  const reopened = new BreachView(view.host, quietScreen); // as after the page was loaded anew
  reopened.action("retreat");
  expect(inHand()).toEqual(["rocket", 5, false]);
});

test("a cycle goes through the weapons that are carried, each with a full magazine", async () => {
  const building = await openBuilding();
  const { run, interior } = building;
  cycleInteriorWeapon(run, true);
  expect([run.player.weapon, interior.hint]).toEqual(["rifle", "Find the marked tool case downstairs"]);
  run.weaponRack = { rifle: -1, shotgun: 12, axe: 3, sword: 0 };
  interior.clip = 4;
  const held = [false, false, true, true].map((melee) => {
    cycleInteriorWeapon(run, melee);
    return [run.player.weapon, run.player.ammo, interior.clip];
  });
  expect(held).toEqual([
    ["shotgun", 12, 12],
    ["rifle", -1, 30],
    ["axe", 3, 3],
    ["axe", 3, 3],
  ]);
});

test("a blade that lands throws its victim back, and a kill counts for the street", async () => {
  const { building, walker } = await faceWalker(2);
  const { run, view } = building;
  const finish = vi.spyOn(view.screen.scene, "finish");
  carry(building, "sword");
  view.fire();
  expect(walker.x).toBeCloseTo(2.4);
  expect(walker.stagger).toBe(0.65);
  walker.hp = 1;
  view.fire();
  expect(run).toMatchObject({ kills: 1, waveKills: 1, score: 10 });
  expect(finish).toHaveBeenCalledWith(walker, "sword");
});

test.each([
  { weapon: "rocket", target: "wall", from: [0, 0, 8], yaw: Math.PI, pitch: 0, beside: [1.5, 11.4] },
  { weapon: "plasma", target: "wall", from: [0, 0, 8], yaw: Math.PI, pitch: 0, beside: [0.9, 11.4] },
  { weapon: "rocket", target: "shelf", from: [-9, 0, 5.4], yaw: -Math.PI / 2, pitch: -0.1, beside: [-7.2, 6.4] },
  { weapon: "rocket", target: "screen", from: [3.2, storey, 9.5], yaw: 0, pitch: 0, beside: [4.3, 6.3] },
] as const)("a $weapon at the $target hurts a walker beside it", async ({ weapon, from, yaw, pitch, beside }) => {
  const [x, y, z] = from;
  const { building, walker } = await faceWalker();
  const { interior, view } = building;
  Object.assign(interior, { x, y, z, yaw, pitch });
  Object.assign(walker, { x: beside[0], z: beside[1], height: y });
  carry(building, weapon);
  view.fire();
  playBuilding(building, 0.5);
  expect(interior.projectiles).toEqual([]);
  expect(walker.hp).toBeLessThan(1000);
});

test("a grenade thrown steeply stays under the ceiling, and from the terrace it falls into the street", async () => {
  const { building, walker } = await faceWalker(3);
  const { interior, view } = building;
  interior.pitch = 1;
  view.action("grenade");
  const [grenade] = interior.projectiles;
  let top = 0;
  while (interior.projectiles.length > 0) {
    playBuilding(building, 1 / 60);
    top = Math.max(top, grenade.y);
  }
  expect(top).toBeLessThan(3.8);
  expect(walker.hp).toBeLessThan(1000);

  Object.assign(interior, { x: 0, y: 4.2, z: -21, yaw: 0, pitch: -0.1 });
  view.action("grenade");
  const [thrown] = interior.projectiles;
  playBuilding(building, 1.5);
  expect(thrown.z).toBeLessThan(-23);
  expect(thrown.y).toBeLessThan(2);
});

test("a placed bomb goes off by the button, or a second later under an enemy", async () => {
  const { building, walker } = await faceWalker();
  const { interior, run, view } = building;
  view.action("bomb");
  expect(interior.mines).toHaveLength(1);
  view.action("bomb");
  expect([interior.mines.length, run.player.bombs]).toEqual([0, 1]);
  expect(walker.hp).toBe(450);
  view.action("bomb");
  Object.assign(walker, { x: 2 });
  playBuilding(building, 0.9);
  expect(interior.mines).toHaveLength(1);
  playBuilding(building, 0.2);
  expect(interior.mines).toHaveLength(0);
  expect(walker.hp).toBe(0);
});
