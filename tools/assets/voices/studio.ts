import { spawnSync } from "node:child_process";

/** Mono samples at `sampleRate`. */
export type Sound = Float32Array;

export const sampleRate = 24000;

const masterConfig = { loudness: -17, ceiling: 0.75, passes: 3 } as const; // LUFS, amplitude
const soxRaw = ["-t", "f32", "-r", `${sampleRate}`, "-c", "1", "-"];
const ffmpegRaw = ["-f", "f32le", "-ar", `${sampleRate}`, "-ac", "1"];

/** Runs a program to its end and throws when it is missing or fails. */
function run(program: string, args: string[], input?: Uint8Array): { stdout: Buffer; stderr: Buffer } {
  const result = spawnSync(program, args, { input, maxBuffer: 1 << 26 });
  if (result.error) throw new Error(`Recording needs ${program}.`, { cause: result.error });
  if (result.status !== 0) throw new Error(`${program} failed: ${result.stderr}`);
  return result;
}

const toBytes = (sound: Sound) => new Uint8Array(sound.buffer, sound.byteOffset, sound.byteLength);
const toSound = (bytes: Buffer): Sound => new Float32Array(new Uint8Array(bytes).buffer);

function ffmpeg(sound: Sound, args: string[]) {
  return run("ffmpeg", ["-hide_banner", "-nostats", "-y", ...ffmpegRaw, "-i", "-", ...args], toBytes(sound));
}

export const secondsOf = (sound: Sound): number => sound.length / sampleRate;
export const silence = (seconds: number): Sound => new Float32Array(Math.round(seconds * sampleRate));

export function readSound(file: string): Sound {
  return toSound(run("ffmpeg", ["-v", "error", "-i", file, ...ffmpegRaw, "-"]).stdout);
}

export function writeMp3(sound: Sound, file: string): void {
  ffmpeg(sound, ["-c:a", "libmp3lame", "-b:a", "64k", "-id3v2_version", "0", file]);
}

/** Writes 16-bit samples, after a chain of sox effects. */
export function writeWave(sound: Sound, file: string, rate: number, effects: string): void {
  run("sox", ["-R", "-D", ...soxRaw, "-b", "16", "-r", `${rate}`, file, ...effects.split(" ")], toBytes(sound));
}

/** Sends a sound through a chain of sox effects. */
export function colour(sound: Sound, effects: string): Sound {
  return toSound(run("sox", ["-R", ...soxRaw, ...soxRaw, ...effects.split(" ")], toBytes(sound)).stdout);
}

/** Lays sounds over each other, each from its own second. */
export function mix(...tracks: (readonly [at: number, sound: Sound, gain?: number])[]): Sound {
  const mixed = silence(Math.max(...tracks.map(([at, sound]) => at + secondsOf(sound))));
  for (const [at, sound, gain = 1] of tracks) {
    const start = Math.floor(at * sampleRate);
    for (let i = 0; i < sound.length; i++) mixed[start + i] += sound[i] * gain;
  }
  return mixed;
}

export function sequence(sounds: Sound[], pause = 0): Sound {
  return sounds.reduce((before, next) => mix([0, before], [secondsOf(before) + pause, next]));
}

/** In LUFS. */
export function loudnessOf(sound: Sound): number {
  const report = ffmpeg(sound, ["-af", "apad=whole_dur=0.5,ebur128=framelog=verbose", "-f", "null", "-"]).stderr;
  const loudness = /I:\s+(-?[\d.]+) LUFS/.exec(report.toString());
  if (!loudness) throw new Error(`No loudness in: ${report}`);
  return Number(loudness[1]);
}

/** Brings a sound to the channel's one loudness, its peaks under the ceiling. */
export function level(sound: Sound): Sound {
  let levelled = sound;
  for (let pass = 0; pass < masterConfig.passes; pass++) {
    const gain = masterConfig.loudness - loudnessOf(levelled);
    if (pass > 0 && Math.abs(gain) < 0.2) break;
    const filters = `volume=${gain}dB,alimiter=limit=${masterConfig.ceiling}:level=false:latency=true`;
    levelled = toSound(ffmpeg(levelled, ["-af", filters, ...ffmpegRaw, "-"]).stdout);
  }
  return levelled;
}
