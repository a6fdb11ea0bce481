// What the radio queue asks of the platform: narrow enough to be played without a page.

import { bufferInto, disconnect, fadeOut, gainInto, glide } from "./synth";

const resumeLag = 0.008; // s

export interface Recording {
  readonly duration: number; // s
}

export interface RadioSource {
  /** Breaks the recording off, which then never reports its end. */
  stop(): void;
}

export interface RadioContext {
  readonly state: string;
  readonly currentTime: number; // s
  decodeAudioData(bytes: ArrayBuffer): Promise<Recording>;
}

export type CancelTimer = () => void;

export interface RadioHost {
  now(): number; // ms
  after(milliseconds: number, act: () => void): CancelTimer;
  /** The bytes are shared: decode a copy. */
  fetchBytes(address: string): Promise<ArrayBuffer>;
  /** Sounds a recording from `offset` on; both times in seconds. */
  startSource(bus: object, recording: Recording, at: number, offset: number, onEnd: () => void): RadioSource;
}

/** Every radio file is fetched once a page. */
const radioFetchCache = new Map<string, Promise<ArrayBuffer>>();

export const pageRadioHost: RadioHost = {
  now: () => performance.now(),
  after(milliseconds, act) {
    const timer = setTimeout(act, Math.ceil(milliseconds));
    return () => clearTimeout(timer);
  },
  fetchBytes: (address) => loadOnce(radioFetchCache, address, download),
  /** A line that is broken off, or goes on in the middle of a word, would click without its own level. */
  startSource(bus: AudioNode, buffer: AudioBuffer, at, offset, onEnd) {
    const level = gainInto(bus, offset > 0 ? 0 : 1);
    const source = bufferInto(level, { buffer });
    source.onended = () => {
      disconnect(source, level);
      onEnd();
    };
    source.start(at, offset);
    glide(level.gain, 1, resumeLag, at); // after the start, or a busy page would hear it begin half-way up
    return { stop: () => fadeOut(level, source) };
  },
};

async function download(address: string): Promise<ArrayBuffer> {
  const response = await fetch(address);
  if (!response.ok) throw new Error("Radio unavailable");
  return response.arrayBuffer();
}

/** Shares a load that is pending or done, and forgets one that failed. The cache lists the last used last. */
export function loadOnce<Key, Loaded>(
  cache: Map<Key, Promise<Loaded>>,
  key: Key,
  load: (key: Key) => Promise<Loaded>,
): Promise<Loaded> {
  const loading: Promise<Loaded> =
    cache.get(key) ??
    load(key).catch((error) => {
      if (cache.get(key) === loading) cache.delete(key);
      throw error;
    });
  cache.delete(key);
  cache.set(key, loading);
  return loading;
}
