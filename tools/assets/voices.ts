// Records the radio's lines into public/audio/radio: all of them, or those whose ids are given.
import { mkdirSync } from "node:fs";
import { basename } from "node:path";
import {
  type RadioLineId,
  radioClipSeconds,
  radioClips,
  radioLineIds,
  radioLines,
  radioVariants,
} from "../../src/radio/catalogue";
import { askInChirps, perform } from "./voices/cast";
import { mix, secondsOf, writeMp3 } from "./voices/studio";

function record(id: RadioLineId, file: string): void {
  const { speaker } = radioLines[id];
  const take = basename(file).replace(/-v\d+\.mp3$/, "");
  const replyAt = radioClipSeconds[id];
  const call = id === "wobbin-chirp" ? askInChirps() : perform(speaker, take, replyAt);
  const sound = replyAt ? mix([0, call], [replyAt, perform("ROVAN", `${take}-reply`)]) : call;
  writeMp3(sound, `public/${file}`);
  console.log(`${file}  ${secondsOf(sound).toFixed(2)} s`);
}

const asked = process.argv.slice(2);
const unknown = asked.filter((id) => !(id in radioLines));
if (unknown.length > 0) throw new Error(`No such line: ${unknown.join(", ")}`);

mkdirSync("public/audio/radio", { recursive: true });
for (const id of radioLineIds) {
  if (asked.length > 0 && !asked.includes(id)) continue;
  for (const { file } of radioVariants[id] ?? [{ file: radioClips[id] }]) record(id, file);
}
