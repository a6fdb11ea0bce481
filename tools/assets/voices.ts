// Records the radio's lines into public/audio/radio: all of them, or those whose ids are given.
import { mkdirSync } from "node:fs";
import {
  type RadioLineId,
  radioClipSeconds,
  radioClips,
  radioLineIds,
  radioLines,
  radioVariants,
} from "../../src/radio/catalogue";
import { perform } from "./voices/cast";
import { mix, type Sound, secondsOf, writeMp3 } from "./voices/studio";

const callConfig = { breath: 0.12, hurry: 0.025, fastest: 0.8 } as const; // s before the reply; stretches
const rovanVoice = radioLines.horde.voice;

/** The call, hurried just enough to be over before the reply's second, and the reply exactly there. */
function callAndReply(id: RadioLineId, words: string, reply: string, replyAt: number): Sound {
  const { speaker, voice } = radioLines[id];
  for (let stretch = 1; stretch >= callConfig.fastest; stretch -= callConfig.hurry) {
    const call = perform(speaker, { words, voice, stretch });
    if (secondsOf(call) > replyAt - callConfig.breath) continue;
    return mix([0, call], [replyAt, perform("ROVAN", { words: reply, voice: rovanVoice, stretch: 1 })]);
  }
  throw new Error(`The call of "${id}" doesn't fit into ${replyAt} s: shorten it.`);
}

function record(id: RadioLineId, words: string, file: string): void {
  const { speaker, voice, reply } = radioLines[id];
  const replyAt = radioClipSeconds[id];
  const sound =
    reply && replyAt ? callAndReply(id, words, reply, replyAt) : perform(speaker, { words, voice, stretch: 1 });
  writeMp3(sound, `public/${file}`);
  console.log(`${file}  ${secondsOf(sound).toFixed(2)} s`);
}

const asked = process.argv.slice(2);
const unknown = asked.filter((id) => !(id in radioLines));
if (unknown.length > 0) throw new Error(`No such line: ${unknown.join(", ")}`);

mkdirSync("public/audio/radio", { recursive: true });
for (const id of radioLineIds) {
  if (asked.length > 0 && !asked.includes(id)) continue;
  const { line, spokenText } = radioLines[id];
  for (const take of radioVariants[id] ?? [{ file: radioClips[id], line: spokenText ?? line }])
    record(id, take.line, take.file);
}
