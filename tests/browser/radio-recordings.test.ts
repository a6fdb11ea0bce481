import { readdirSync } from "node:fs";
import { expect, test } from "vitest";
import { radioClipSeconds, radioClips, radioLineIds } from "../../src/radio/catalogue";
import { openPage } from "./open-page";

/** Runs in the page: a recording's peak, and its peaks just before and just after the reply's second. */
async function measure({ file, replyAt = 0 }: { file: string; replyAt?: number }) {
  const rate = 48000;
  const bytes = await (await fetch(file)).arrayBuffer();
  const samples = (await new OfflineAudioContext(1, 1, rate).decodeAudioData(bytes)).getChannelData(0);
  const peakOf = (from: number, to: number) =>
    samples.subarray(from * rate, to * rate).reduce((peak, sample) => Math.max(peak, Math.abs(sample)), 0);
  return {
    peak: peakOf(0, Infinity),
    before: peakOf(replyAt - 0.08, replyAt - 0.01),
    after: peakOf(replyAt, replyAt + 0.15),
  };
}

test("every recording decodes, loud and unclipped, and each reply starts at its second", async () => {
  const { page } = await openPage();
  const replySeconds = new Map(radioLineIds.map((id) => [radioClips[id], radioClipSeconds[id]]));
  for (const name of readdirSync("public/audio/radio")) {
    const file = `audio/radio/${name}`;
    const replyAt = replySeconds.get(file);
    const { peak, before, after } = await page.evaluate(measure, { file, replyAt });
    expect(peak, name).toBeGreaterThan(0.1);
    expect(peak, name).toBeLessThan(1);
    if (replyAt === undefined) continue;
    expect(before, name).toBeLessThan(0.01);
    expect(after, name).toBeGreaterThan(0.05);
  }
});
