// Prints what the player hears on the radio in a headless run: npm run tool tools/transcript.ts [district] [seed]
import { readFileSync } from "node:fs";
import { createHeadlessGame } from "../src/app/quiet/headless";
import type { AudioService, CaptionHandler } from "../src/core/services/audio";
import { districtTable } from "../src/core/tables";
import { radioLines } from "../src/radio/catalogue";
import { Bot } from "../tests/bot";
import { RadioBench } from "../tests/radio-bench";
import { sampleRate } from "./assets/voices/studio";

const transcriptConfig = { seconds: 600, tick: 0.1 } as const; // s
const [district = 0, seed = 1] = process.argv.slice(2).map(Number);

/** The decoded length, from the encoder's header: all frames, less the padding at both ends. */
function secondsOfRecording(address: string): number {
  const file = readFileSync(`public/${address}`);
  const header = file.indexOf("Info");
  const padding = file.readUIntBE(header + 141, 3);
  return (file.readUInt32BE(header + 8) * 576 - (padding >> 12) - (padding & 0xfff)) / sampleRate;
}

let tellGame: CaptionHandler | undefined;
const print: CaptionHandler = (id, part, text) => {
  tellGame?.(id, part, text);
  if (!id) return;
  const { speaker, line, reply } = radioLines[id];
  const second = bench.currentTime.toFixed(1).padStart(6);
  console.log(part ? `${second}  ROVAN: ${reply}` : `${second}  ${speaker}: ${text ?? line}`);
};

const bench = new RadioBench(print, secondsOfRecording);
const { queue } = bench;
const audio: Partial<AudioService> = {
  setCaptionHandler: (handler) => {
    tellGame = handler;
  },
  radioCall: (id, delay, allowed = () => true) => queue.play(id, allowed, delay),
  stopRadio: () => queue.stop(),
  pauseRadio: () => queue.pause(),
  resumeRadio: () => queue.resume(),
  divineVoice: (delay) => queue.play("divine-rescue", () => true, delay),
  get divineVoiceActive() {
    return queue.active("divine-rescue");
  },
};
const game = createHeadlessGame({ district, seed, watch: { audio } });
const bot = new Bot(game, { busy: true, tended: true });

// After a district he goes on to the next.
while (bench.currentTime < transcriptConfig.seconds) {
  const run = game.state;
  await bot.play(transcriptConfig.tick);
  await bench.pass(transcriptConfig.tick);
  if (run.phase === "upgrade") console.log(`-- wave ${run.wave + 1} cleared; a line that it broke off goes on`);
  if (run.phase === "victory" || run.phase === "dead") {
    console.log(`-- ${districtTable[run.district].name}: ${run.phase} after ${run.time.toFixed(0)} s`);
    game.reset((run.district + 1) % districtTable.length, true);
  }
}
