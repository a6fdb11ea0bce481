import { expect, test } from "vitest";
import type { RunState } from "../../src/core/run-state";
import { defaultSettings } from "../../src/core/saves/settings";
import { addEnemy, quietRun } from "../radio-fixtures";
import { openPage } from "./open-page";

async function openUnlocked() {
  const tab = await openPage({ path: "fixtures/sound.html" });
  await tab.page.evaluate(() => window.sound.shot());
  expect(await tab.page.evaluate(() => window.sound.context)).toBeUndefined();
  await tab.page.click("button");
  await tab.page.evaluate(() => window.sound.loadMusic());
  await tab.until(() => window.sound.context?.state === "running" && window.sound.combatScore);
  return tab;
}

/** Runs in the page: the master's peak in the half second after a shot. */
async function peakOfShot(): Promise<number> {
  const { graph } = window.sound;
  if (!graph) return 0;
  const analyser = new AnalyserNode(graph.context, { fftSize: 32768 });
  const samples = new Float32Array(analyser.fftSize);
  graph.master.connect(analyser);
  const until = graph.context.currentTime + 0.2;
  window.sound.shot();
  while (graph.context.currentTime < until) await new Promise((resolve) => setTimeout(resolve, 10));
  analyser.getFloatTimeDomainData(samples);
  return Math.max(...samples);
}

/** Runs in the page: the second of the noise at which each of twenty bursts begins. */
function startsOfBursts(seconds: number): number[] {
  const starts: number[] = [];
  const { prototype } = AudioBufferSourceNode;
  const { start } = prototype;
  prototype.start = function (when, offset = 0) {
    starts.push(offset);
    start.call(this, when, offset);
  };
  for (let burst = 0; burst < 20; burst++) window.sound.noiseBurst(seconds, 0.01, 400);
  prototype.start = start;
  return starts;
}

/** Runs in the page: the largest step from sample to sample while each sound is thrice switched on and off. */
async function roughestSteps(run: RunState): Promise<Record<string, number>> {
  const { sound } = window;
  const { graph, combatScore } = sound;
  if (!graph || !combatScore) throw new Error("The sound isn't ready.");
  const pass = async (seconds: number) => {
    const until = graph.context.currentTime + seconds;
    while (graph.context.currentTime < until) await new Promise((resolve) => setTimeout(resolve, 5));
  };
  // Drums and voices have steps of their own, so here each recording is a constant.
  sound.updateCombat(run, 0, true);
  const recordings: unknown[] = combatScore.layers.map(({ source }) => source.buffer);
  sound.updateCombat(run, 0, false);
  recordings.push(await sound.radio?.load("support"));
  const film = sound.openingSoundtrack({
    music: "audio/quinvale-music-v3.mp3",
    effects: "audio/quinvale-effects-v3.mp3",
  });
  await film?.ready;
  for (const { buffer } of film?.stems ?? []) recordings.push(buffer);
  for (const recording of recordings) {
    if (recording instanceof AudioBuffer) recording.getChannelData(0).fill(0.9);
  }
  // How a line begins is up to its recording, so the radio is heard in the middle of one.
  sound.radioCall("support");
  await pass(0.1);
  sound.pauseRadio();

  const switches: Record<string, (on: boolean) => void> = {
    music: (on) => sound.updateCombat(run, 0, on),
    engine: (on) => sound.engine(on, 20, 20),
    saber: (on) => sound.updateBlade(on, false),
    radio: (on) => (on ? sound.resumeRadio() : sound.pauseRadio()),
    film: (on) => film?.sync(1, on),
  };
  const { prototype } = AudioBufferSourceNode;
  const { start } = prototype;
  prototype.start = function (...timing) {
    for (const late = performance.now() + 20; performance.now() < late; ); // a busy page
    start.apply(this, timing);
  };
  const steps: Record<string, number> = {};
  for (const [name, turn] of Object.entries(switches)) {
    await pass(0.1);
    const analyser = new AnalyserNode(graph.context, { fftSize: 32768 });
    const samples = new Float32Array(analyser.fftSize);
    graph.master.connect(analyser);
    for (let round = 0; round < 3; round++) {
      turn(true);
      await pass(0.15);
      turn(false);
      await pass(0.06);
    }
    analyser.getFloatTimeDomainData(samples);
    steps[name] = 0;
    for (let at = 1; at < samples.length; at++) {
      steps[name] = Math.max(steps[name], Math.abs(samples[at] - samples[at - 1]));
    }
  }
  return steps;
}

test("music, engine, saber, radio and films begin and stop without a click", async () => {
  const { page } = await openUnlocked();
  const steps = await page.evaluate(roughestSteps, quietRun());
  for (const [name, step] of Object.entries(steps)) {
    expect(step, name).toBeGreaterThan(0);
    expect(step, name).toBeLessThan(0.03);
  }
});

/** Runs in the page: whether the effects and music buses have settled at these gains. */
function busesAt([effects, music]: number[]): boolean {
  const { graph } = window.sound;
  return !!graph && Math.hypot(graph.effects.gain.value - effects, graph.music.gain.value - music) < 0.005;
}

test("after a click effects sound, and they and the music duck under voices", async () => {
  const { page, errors } = await openUnlocked();
  expect(await page.evaluate(peakOfShot)).toBeGreaterThan(0.02);

  // No two alike, and none runs into the end of the one second of noise.
  const starts = await page.evaluate(startsOfBursts, 0.85);
  expect(new Set(starts).size).toBe(20);
  expect(Math.max(...starts)).toBeLessThanOrEqual(0.15);

  const ducked = (effects: number, music: number) =>
    page.waitForFunction(busesAt, [effects, music * defaultSettings.musicVolume], { polling: 20, timeout: 20_000 });
  // A bus that nothing plays on doesn't move its gain.
  await page.evaluate((run) => {
    window.sound.updateCombat(run, 0, true);
    window.sound.updateBlade(true);
  }, quietRun());
  await page.evaluate(() => window.sound.radioCall("rescue-ready"));
  await ducked(0.68, 0.5);
  await page.evaluate(() => window.sound.divineVoice(0.24));
  await ducked(0.38, 0.2);
  await ducked(0.68, 0.5);
  await ducked(1, 1);

  const silenced = await page.evaluate(() => {
    const { sound } = window;
    sound.radioCall("support");
    sound.divineThunder();
    sound.settings.sound = false;
    sound.update();
    sound.updateBlade(true);
    return [sound.radio?.pending("support"), sound.thunderStop, sound.blade, sound.radioCall("support")];
  });
  expect(silenced).toEqual([false, undefined, undefined, false]);
  expect(errors).toEqual([]);
});

/** Runs in the page: the moods played after 1.7, 1.9 and 10 s of a fresh start, in frames of 0.05 s. */
function moodsOver(run: RunState) {
  window.sound.updateCombat(run, 0, false);
  window.sound.updateCombat(run, 0, true);
  return [34, 4, 162].map((frames) => {
    for (let frame = 0; frame < frames; frame++) window.sound.updateCombat(run, 0.05, true);
    return window.sound.combatScore?.mood;
  });
}

test("the music follows a crowd after 1.8 s and the Cycler at once, in loops of one length", async () => {
  const { page } = await openUnlocked();
  const run = quietRun();
  for (let count = 0; count < 8; count++) addEnemy(run, "walker", 11);
  expect(await page.evaluate(moodsOver, run)).toEqual(["travel", "travel", "travel"]);
  addEnemy(run, "walker", 11);
  expect(await page.evaluate(moodsOver, run)).toEqual(["travel", "pressure", "pressure"]);
  addEnemy(run, "boss", 29);
  expect(await page.evaluate(moodsOver, run)).toEqual(["cycler", "cycler", "cycler"]);

  const seconds = await page.evaluate(() =>
    window.sound.combatScore?.layers.map(({ source }) => source.buffer?.duration),
  );
  expect(seconds).toEqual([32, 32, 32]);
});
