import { describe, expect, test } from "vitest";
import { drawnBuffer, drawnColor, drawnPose } from "../../../tests/drawn";
import { createHeadlessGame } from "../../app/quiet/headless";
import type { Enemy } from "../../combat/enemies/enemy";
import type { FirePatch } from "../../combat/hazards/ground-fire";
import { BlastClouds } from "./blast-clouds";
import { FuelFire } from "./fuel-fire";
import { sheetStyle } from "./fuel-fire-shaders";
import { WreckAtmosphere } from "./wreck-atmosphere";

function sheetsOf(fire: FuelFire, style: keyof typeof sheetStyle): number {
  const styles = drawnBuffer(fire.sheets.mesh, "fireStyle").filter((_, index) => index % 4 === 0);
  return styles.filter((drawn) => drawn === sheetStyle[style]).length;
}

function walkers(count: number): Enemy[] {
  const walker = createHeadlessGame().spawnEnemy("walker");
  if (!walker) throw new Error("No room for a walker.");
  return Array.from({ length: count }, (_, id) => ({ ...walker, id, x: id }));
}

describe("clouds", () => {
  test("dust and smoke leave room for blasts, and a burst is cut short at the capacity", () => {
    const clouds = new BlastClouds();
    for (let puff = 0; puff < 45; puff++) clouds.dust(0, 0);
    clouds.engineSmoke(0, 1, 0, 1);
    expect(clouds.count).toBe(40);
    for (let burst = 0; burst < 3; burst++) clouds.emit(0, 0, true);
    expect(clouds.count).toBe(64);
  });

  test("a blast is orange, then grey, then gone", () => {
    const clouds = new BlastClouds();
    clouds.emit(0, 0, false);
    clouds.update(0);
    expect(drawnColor(clouds.mesh)).toBe(0xffa33f);
    clouds.update(0.65);
    expect(drawnColor(clouds.mesh)).toBe(0x555957);
    clouds.update(0.76);
    expect(clouds.mesh.count).toBe(0);
  });
});

describe("fuel fire", () => {
  test("the 13th to burn replaces the first, even a refreshed one, and the dead stop burning", () => {
    const fire = new FuelFire();
    const enemies = walkers(13);
    for (const enemy of [...enemies.slice(0, 12), enemies[0], enemies[12]]) fire.burn(enemy);
    enemies[1].hp = 0;
    fire.update(0);
    expect(fire.diagnostics()).toMatchObject({ burning: 11, sheets: 22 });
    expect(drawnPose(fire.sheets.mesh).position.x).toBeCloseTo(1.8);
  });

  test("on low quality the ground's flames leave explosions their share of the budget", () => {
    const fire = new FuelFire();
    const patch: FirePatch = { x: 0, z: 0, radius: 2, remaining: 3, dps: 1, source: "barrel" };
    for (const enemy of walkers(12)) fire.burn(enemy);
    const drums = Array.from({ length: 8 }, (_, id) => ({ id, x: 0, z: 0, hp: 0, phase: "burning" as const, fuse: 1 }));
    fire.setState(drums, Array(30).fill(patch), true, false);
    fire.explode(0, 0, []);
    fire.update(0.2);
    expect(fire.diagnostics()).toMatchObject({ patches: 24, sheets: 80 + 6 });
    for (let burst = 0; burst < 9; burst++) fire.explode(0, 0, Array(13).fill(patch));
    fire.update(0.2);
    expect(fire.diagnostics()).toMatchObject({ bursts: 8, sheets: 128 });
  });

  test.each([
    { age: 0.1, reduced: false, sheets: [5, 0, 13] },
    { age: 0.5, reduced: true, sheets: [5, 5, 0] },
    { age: 0.9, reduced: false, sheets: [0, 5, 0] },
    { age: 2.5, reduced: false, sheets: [0, 0, 0] },
  ])("fireballs, smoke and embers after $age s, reduced $reduced", ({ age, reduced, sheets }) => {
    const fire = new FuelFire();
    fire.setState([], [], false, reduced);
    fire.explode(0, 0, Array(20).fill({ x: 3, z: 3 }));
    fire.update(age);
    expect([sheetsOf(fire, "fireball"), sheetsOf(fire, "smoke"), sheetsOf(fire, "flame")]).toEqual(sheets);
  });
});

test("wrecks smoke only on high quality, and stand still with reduced motion", () => {
  const wrecks = new WreckAtmosphere();
  wrecks.update(1, false, true);
  expect([wrecks.smoke.visible, wrecks.smoke.count, wrecks.fire.count]).toEqual([true, 12, 3]);
  wrecks.update(1, true, false);
  expect([wrecks.smoke.visible, wrecks.fire.visible, wrecks.clock]).toEqual([false, true, 1]);
});
