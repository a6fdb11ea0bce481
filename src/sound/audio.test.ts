import { afterEach, expect, test, vi } from "vitest";
import { addEnemy, quietRun } from "../../tests/radio-fixtures";
import { defaultSettings } from "../core/saves/settings";
import type { EnemyKind } from "../core/tables";
import { GameAudio } from "./audio";
import { pickCombatMood } from "./combat-score";

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test("where the platform has no audio, unlocking fails and everything else stays silent", async () => {
  const audio = new GameAudio({ ...defaultSettings });
  await expect(audio.unlock()).rejects.toThrow();
  await audio.prepareDivine();
  audio.update();
  audio.explosion();
  audio.energyBlade(true);
  audio.engine(true, 5, 10);
  audio.divineThunder();
  audio.updateCombat(quietRun(), 1, true);
  expect([audio.radioCall("horde"), audio.divineVoice(), audio.rovanSpeaking]).toEqual([false, false, false]);
  expect([audio.context, audio.blade, audio.motor, audio.thunderStop].filter(Boolean)).toEqual([]);
});

test.each([
  ["an iPhone or Mac, but not while it is still starting", "Apple Computer, Inc.", [0, 0, 0, 0, 0, 1, 1, 1]],
  ["no other device", "Google Inc.", Array(8).fill(0)],
])("sound whose clock stands still is stopped and started anew on %s", async (_, vendor, expected) => {
  vi.stubGlobal("navigator", { vendor });
  const audio = new GameAudio({ ...defaultSettings });
  const context = { state: "running", currentTime: 0, suspend: vi.fn(), resume: vi.fn() };
  audio.graph = Object.assign(Object.create(null), { context });
  const clock = vi.spyOn(performance, "now");
  const restarts: number[] = [];
  for (const [milliseconds, heard] of [
    [1000, 0], // wireless headphones wake up
    [2800, 0],
    [3200, 0.2],
    [9000, 2.1], // back from a call
    [11000, 2.1],
    [12100, 2.1],
    [12500, 2.1],
    [13000, 2.5],
  ]) {
    clock.mockReturnValue(milliseconds);
    context.currentTime = heard;
    await audio.wake();
    restarts.push(Math.min(context.suspend.mock.calls.length, context.resume.mock.calls.length));
  }
  expect(restarts).toEqual(expected);
});

test.each([
  ["a broken line is asked for again", () => Promise.reject(new TypeError("Failed to fetch")), 2],
  ["a refusal is not", async () => new Response("", { status: 404 }), 1],
])("music that fails by %s", async (_, answer, requests) => {
  const fetch = vi.spyOn(globalThis, "fetch").mockImplementation(answer);
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const audio = new GameAudio({ ...defaultSettings });
  audio.loadMusic();
  expect(fetch).not.toHaveBeenCalled(); // there is no sound yet
  audio.graph = Object.assign(Object.create(null), { context: {} });
  const clock = vi.spyOn(performance, "now");
  for (const milliseconds of [0, 16, 30_000]) {
    clock.mockReturnValue(milliseconds);
    audio.loadMusic();
    await vi.waitFor(() => expect(warn).toHaveBeenCalled());
  }
  expect(fetch).toHaveBeenCalledTimes(requests);
});

test("each family of effects keeps its spacing", () => {
  const audio = new GameAudio({ ...defaultSettings });
  const clock = vi.spyOn(performance, "now");
  const layers = [vi.spyOn(audio, "noiseBurst"), vi.spyOn(audio, "tone")];
  const calls: [milliseconds: number, call: () => void, sounds: boolean][] = [
    [1000, () => audio.shot(), true],
    [1030, () => audio.weaponShot("plasma"), false],
    [1040, () => audio.shot(true), true],
    [1050, () => audio.hit(), true],
    [1080, () => audio.shot(), false],
    [1130, () => audio.hit(true), false],
    [2000, () => audio.enemyAlert("spitter"), false],
    [2200, () => audio.enemyAlert("charger"), false],
    [2400, () => audio.enemyAlert("charger"), true],
    [3000, () => Object.assign(audio.settings, { sound: false }) && audio.enemyCrash(), false],
    [3010, () => Object.assign(audio.settings, { sound: true }) && audio.enemyCrash(), true],
    [3180, () => audio.enemyCrash(), false],
    [4000, () => audio.notify(), true],
    [4000, () => audio.notify(), false],
    [4060, () => audio.notify(), true],
  ];
  for (const [milliseconds, call, sounds] of calls) {
    clock.mockReturnValue(milliseconds);
    for (const layer of layers) layer.mockClear();
    call();
    const played = layers.some((layer) => layer.mock.calls.length > 0);
    expect(played, `at ${milliseconds} ms`).toBe(sounds);
  }
});

test.each<[EnemyKind, number, number, string]>([
  ["walker", 12, 50, "travel"],
  ["cycler", 11.9, 50, "pressure"],
  ["founder", 2, 50, "travel"],
  ["boss", 29, 50, "cycler"],
  ["boss", 30, 50, "travel"],
  ["boss", 2, 0, "travel"],
])("eight walkers and a %s %d m away with %i health make the mood %s", (kind, distance, hp, mood) => {
  const run = quietRun();
  for (let count = 0; count < 8; count++) addEnemy(run, "walker", 5);
  addEnemy(run, kind, distance).hp = hp;
  expect(pickCombatMood(run)).toBe(mood);
});
