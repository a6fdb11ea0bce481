// What the radio queue asks of the platform: narrow enough to be played without a page.

export interface Recording {
  readonly duration: number; // s
}

export interface RadioSource {
  buffer: Recording | null;
  onended: ((event: Event) => void) | null;
  connect(bus: object): void;
  disconnect(): void;
  start(at: number, offset: number): void;
  stop(): void;
}

export interface RadioContext {
  readonly state: string;
  readonly currentTime: number; // s
  createBufferSource(): RadioSource;
  decodeAudioData(bytes: ArrayBuffer): Promise<Recording>;
}

export type CancelTimer = () => void;

export interface RadioHost {
  now(): number; // ms
  after(milliseconds: number, act: () => void): CancelTimer;
  /** The bytes are shared: decode a copy. */
  fetchBytes(address: string): Promise<ArrayBuffer>;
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
