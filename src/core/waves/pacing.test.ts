import { expect, test } from "vitest";
import { enemyAt } from "../../../tests/empty-street";
import { createRun, type RunState } from "../run-state";
import { advancePacing, isValidPacing, notePlayerDamage, pacedSpawnPlan, pacingFor, sampleTension } from "./pacing";

const playingRun = (wave = 0): RunState => ({ ...createRun(), phase: "playing", wave });

test("a quiet street goes once through all four phases and can be saved all the way", () => {
  const run = playingRun();
  const changes: string[] = [];
  for (let tenth = 1; tenth <= 420; tenth++) {
    const before = pacingFor(run).phase;
    const recovering = advancePacing(run, 0.5, () => true); // counts as 0.1 s
    const { phase } = pacingFor(run);
    expect(isValidPacing(run.pacing, 0)).toBe(true);
    expect(recovering).toBe(before === "fade" && phase === "recover");
    if (phase !== before) changes.push(`${phase} ${Math.round(tenth / 10)}`);
  }
  expect(changes).toEqual(["peak 24", "fade 32", "recover 34", "build 40"]);
  expect(isValidPacing(run.pacing, 1)).toBe(false);
});

test("tension counts the sixteen nearest that are seen, and never the Warden", () => {
  const run = playingRun();
  run.zombies = [enemyAt("founder", 0, 6), enemyAt("brute", 7, 5), enemyAt("walker", 0, 19)];
  expect(sampleTension(run, () => true)).toBeCloseTo(1 / 9);
  run.zombies.push(...Array.from({ length: 16 }, () => enemyAt("walker", 0, 6)));
  expect(sampleTension(run, (enemy) => enemy.kind === "brute")).toBe(0);
});

test("a hurt hero gets smaller and slower packs without specials, but not from the boss", () => {
  const run = playingRun(4);
  notePlayerDamage(run, 0.5);
  for (let tenth = 0; tenth < 85; tenth++) advancePacing(run, 0.1, () => true);
  expect(pacedSpawnPlan(run)).toMatchObject({ pack: 6, interval: expect.closeTo(0.55), specials: false });
  run.bossSpawned = true;
  expect(pacedSpawnPlan(run)).toMatchObject({ pack: 8, specials: true, paced: false });
});

test("a thin horde is topped up faster, and specials wait six seconds", () => {
  const run = playingRun();
  expect(pacedSpawnPlan(run)).toMatchObject({ pack: 7, interval: expect.closeTo(0.58275), specials: false });
  pacingFor(run).elapsed = 6;
  expect(pacedSpawnPlan(run).specials).toBe(true);
});
