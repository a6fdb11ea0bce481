import type { GameAudio } from "./audio";
import type { Bus } from "./buses";
import { bufferInto, disconnect, fadeOut, gainInto } from "./synth";

/** The paths of a film's recordings, one for the whole film in each. */
export interface FilmTracks {
  music: string;
  effects: string;
  voice?: string;
}

const stemConfig = { drift: 0.16, fadeIn: 0.012 } as const; // s

const downloads = new Map<string, Promise<ArrayBuffer>>();

async function download(path: string, priority?: RequestPriority): Promise<ArrayBuffer> {
  const response = await fetch(path, { priority });
  if (!response.ok) throw new Error(`Opening audio: ${response.status}`);
  return response.arrayBuffer();
}

/** One download for all plays of a film; a failed one is tried again by the next. */
export function fetchOpeningAudio(path: string, priority?: RequestPriority): Promise<ArrayBuffer> {
  const pending = downloads.get(path) ?? download(path, priority);
  downloads.set(path, pending);
  pending.catch(() => downloads.delete(path));
  return pending;
}

function pathsOf({ music, effects, voice }: FilmTracks): string[] {
  return voice ? [music, effects, voice] : [music, effects];
}

export function prefetchTracks(tracks: FilmTracks, priority?: RequestPriority): void {
  for (const path of pathsOf(tracks)) fetchOpeningAudio(path, priority).catch(() => {});
}

interface Stem {
  readonly bus: AudioNode;
  buffer?: AudioBuffer;
  sounding?: { source: AudioBufferSourceNode; level: GainNode };
  anchor: number; // the context's time at which the film began
}

const stemBuses: readonly Bus[] = ["music", "effects", "voice"];

/** Nothing while sound is off. Where the platform holds sound back, the film plays silently until it is let go. */
export function openingSoundtrack(this: GameAudio, tracks: FilmTracks): OpeningSoundtrack | undefined {
  if (!this.settings.sound) return;
  this.unlock().catch(() => {});
  return this.graph && new OpeningSoundtrack(this.graph.context, tracks, this.graph);
}

/** A film's stems, kept in the film's own time: they stand while it loads, and a late one joins where it is. */
export class OpeningSoundtrack {
  readonly ready: Promise<unknown>;
  readonly stems: Stem[];
  private time = 0;
  private playing = false;
  private disposed = false;

  constructor(
    private readonly context: AudioContext,
    tracks: FilmTracks,
    buses: Readonly<Record<Bus, AudioNode>>,
  ) {
    const paths = pathsOf(tracks);
    this.stems = paths.map((_, index) => ({ bus: buses[stemBuses[index]], anchor: 0 }));
    this.ready = Promise.allSettled(paths.map((path, index) => this.load(this.stems[index], path)));
  }

  sync(seconds: number, playing: boolean): void {
    if (this.disposed) return;
    this.time = Number.isFinite(seconds) ? Math.max(0, seconds) : 0;
    this.playing = playing;
    for (const stem of this.stems) this.keepInTime(stem);
  }

  dispose(): void {
    this.disposed = true;
    for (const stem of this.stems) {
      this.stop(stem);
      stem.buffer = undefined;
    }
  }

  /** A stem that can't be had stays silent. Decoding eats its bytes, and a later play needs them again. */
  private async load(stem: Stem, path: string): Promise<void> {
    const bytes = await fetchOpeningAudio(path);
    const buffer = await this.context.decodeAudioData(bytes.slice(0));
    if (this.disposed) return;
    stem.buffer = buffer;
    this.sync(this.time, this.playing);
  }

  private keepInTime(stem: Stem): void {
    const { context, time } = this;
    const { buffer } = stem;
    if (!this.playing || !buffer || time >= buffer.duration || context.state !== "running") {
      this.stop(stem);
      return;
    }
    if (stem.sounding && Math.abs(context.currentTime - stem.anchor - time) < stemConfig.drift) return;
    this.stop(stem);
    const level = gainInto(stem.bus, 0);
    const source = bufferInto(level, { buffer });
    source.onended = () => {
      disconnect(source, level);
      stem.sounding = undefined;
    };
    source.start(0, time);
    const now = context.currentTime; // read after the start, or on a busy page the sound would begin half-way up
    level.gain.setValueAtTime(0, now).linearRampToValueAtTime(1, now + stemConfig.fadeIn);
    stem.sounding = { source, level };
    stem.anchor = context.currentTime - time;
  }

  /** At each change of shots, too: stems that were cut off would click. */
  private stop(stem: Stem): void {
    if (stem.sounding) fadeOut(stem.sounding.level, stem.sounding.source);
    stem.sounding = undefined;
  }
}
