import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdirSync } from "node:fs";
import { dirname } from "node:path";
import { framesPerSecond } from "./timings";

export type Size = readonly [width: number, height: number];
export const landscape: Size = [1280, 720];
export const portrait: Size = [720, 1280];

/** Encodes frames of raw RGBA pixels, one after the other; the index comes first, so that play starts at once. */
export async function writeVideo(
  file: string,
  [width, height]: Size,
  seconds: number,
  frameAt: (seconds: number, index: number) => Promise<Uint8Array>,
  mostKilobits = 1100, // a second; a short film may go over it
): Promise<void> {
  mkdirSync(dirname(file), { recursive: true });
  const raw = ["-f", "rawvideo", "-pix_fmt", "rgba", "-s", `${width}x${height}`, "-r", `${framesPerSecond}`, "-i", "-"];
  const effort = ["-preset", "veryslow", "-refs", "5"]; // with the preset's own 16, many phones can't play the film
  const codec = ["-c:v", "libx264", ...effort, "-crf", "24", "-pix_fmt", "yuv420p", "-movflags", "+faststart"];
  const single = ["-threads", "1", "-fflags", "+bitexact", "-flags:v", "+bitexact", "-map_metadata", "-1"]; // the same bytes each time
  const args = [
    "-v",
    "error",
    "-y",
    ...raw,
    "-an",
    ...codec,
    "-maxrate",
    `${mostKilobits}k`,
    "-bufsize",
    `${2 * mostKilobits}k`,
    ...single,
    file,
  ];
  const encoder = spawn("ffmpeg", args, { stdio: ["pipe", "inherit", "inherit"] });
  const ended = once(encoder, "exit");
  for (let index = 0; index < Math.round(seconds * framesPerSecond); index++) {
    const isTaken = encoder.stdin.write(await frameAt(index / framesPerSecond, index));
    if (!isTaken) await once(encoder.stdin, "drain");
  }
  encoder.stdin.end();
  const [status] = await ended;
  if (status !== 0) throw new Error(`ffmpeg ended with ${status} at ${file}.`);
}
