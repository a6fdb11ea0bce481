import { readdirSync } from "node:fs";
import { expect, test } from "vitest";
import { filmStems, heroIntroShots, heroTracks, storyFilmShot } from "../../src/films/catalogue";
import { coastalMemoryShot, coastalTracks } from "../../src/films/coastal/story";
import { radioClipSeconds, radioClips, radioLineIds } from "../../src/radio/catalogue";
import { openPage } from "./open-page";

const gamelessPage = "manifest.webmanifest"; // a game would play on beside the decoding

/** Runs in the page: a recording's peak, and its peaks just before and just after a second. */
async function measure({ file, at = 0 }: { file: string; at?: number }) {
  const rate = 48000;
  const bytes = await (await fetch(file)).arrayBuffer();
  const samples = (await new OfflineAudioContext(1, 1, rate).decodeAudioData(bytes)).getChannelData(0);
  const peakOf = (from: number, to: number) =>
    samples.subarray(from * rate, to * rate).reduce((peak, sample) => Math.max(peak, Math.abs(sample)), 0);
  return {
    peak: peakOf(0, Infinity),
    before: peakOf(at - 0.08, at - 0.01),
    after: peakOf(at, at + 0.15),
  };
}

test("every recording decodes, loud and unclipped, and each reply starts at its second", async () => {
  const { page } = await openPage({ path: gamelessPage });
  const replySeconds = new Map(radioLineIds.map((id) => [radioClips[id], radioClipSeconds[id]]));
  for (const name of readdirSync("public/audio/radio")) {
    const file = `audio/radio/${name}`;
    const replyAt = replySeconds.get(file);
    const { peak, before, after } = await page.evaluate(measure, { file, at: replyAt });
    expect(peak, name).toBeGreaterThan(0.1);
    expect(peak, name).toBeLessThan(1);
    if (replyAt === undefined) continue;
    expect(before, name).toBeLessThan(0.01);
    expect(after, name).toBeGreaterThan(0.05);
  }
});

test("in the films each voice begins with its caption", async () => {
  const { page } = await openPage({ path: gamelessPage });
  const stories = (["garage", "ride", "warden"] as const).map((key) => [[storyFilmShot(key)], filmStems(key)] as const);
  for (const [shots, { voice = "" }] of [
    [heroIntroShots, heroTracks],
    [[coastalMemoryShot], coastalTracks],
    ...stories,
  ] as const) {
    let start = 0;
    for (const { captions = [], duration } of shots) {
      for (const { at, line } of captions) {
        const { before, after } = await page.evaluate(measure, { file: voice, at: start + at });
        expect(before, line).toBeLessThan(0.01);
        expect(after, line).toBeGreaterThan(0.05);
      }
      start += duration;
    }
  }
});
