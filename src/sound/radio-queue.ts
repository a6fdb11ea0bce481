import { clampNumber } from "../core/geometry";
import type { CaptionHandler } from "../core/services/audio";
import {
  type RadioLineId,
  type RadioVariant,
  radioClipSeconds,
  radioClips,
  radioLines,
  radioVariants,
} from "../radio/catalogue";
import {
  type CancelTimer,
  loadOnce,
  pageRadioHost,
  type RadioContext,
  type RadioHost,
  type RadioSource,
  type Recording,
} from "./radio-platform";
import { isAmbientLine, isDroppableLine, lineGapMs, radioPriority } from "./radio-priority";

interface RadioEntry {
  id: RadioLineId;
  allowed: () => boolean;
  delay: number; // s of silence before the sound
  offset: number; // s of the recording already heard
  performance: RadioVariant | undefined;
  queuedAt: number; // ms
  buffer?: Recording;
}

const queueConfig = {
  // milliseconds
  ambientSpacing: 50_000,
  staleAfter: 25_000,
  loadLimit: 2500,
  divineLoadLimit: 8000,
  breath: 120, // from the end of a line to the next look at the queue
  longestDelay: 1, // s
  decodedLines: 6,
} as const;

const divine = "divine-rescue";
const kick = "shelf-kick";
const replyPart = 1;

/** Plays one line at a time: the most pressing first, each after its quiet gap, and only while it still fits. */
export class RadioQueue {
  private queue: RadioEntry[] = [];
  private current: RadioEntry | undefined; // loading or sounding
  private source: RadioSource | undefined;
  private serial = 0; // moves on with the current line, so that a late load finds itself out of date
  private paused = false;
  private startedAt = 0; // s on the audio clock
  private endedAt = -Infinity; // ms
  private ambientAt = -Infinity; // ms
  private timeout: CancelTimer | undefined;
  private nextTimer: CancelTimer | undefined;
  private readonly captionTimers: CancelTimer[] = [];
  private readonly decoded = new Map<string, Promise<Recording>>(); // by address
  private readonly kept = new Map<RadioLineId, Promise<Recording>>(); // lines that must sound on cue

  constructor(
    private readonly context: RadioContext,
    private readonly bus: object,
    private readonly caption: CaptionHandler,
    private readonly host: RadioHost = pageRadioHost,
  ) {}

  get rovanSpeaking(): boolean {
    const { current, context } = this;
    if (!current || !this.source || !this.running || context.currentTime < this.startedAt) return false;
    const position = current.offset + context.currentTime - this.startedAt;
    return radioLines[current.id].speaker === "ROVAN" || position >= (radioClipSeconds[current.id] ?? Infinity);
  }

  /** Offers a line; true when it is now waiting or playing. Only the divine voice breaks off another. */
  play(id: RadioLineId, allowed: () => boolean, delay = 0): boolean {
    if (!allowed() || !this.running) return false;
    if (this.pending(id)) return true;
    if (id === divine) this.breakOff();
    const takes = radioVariants[id];
    const performance = takes?.[Math.floor(Math.random() * takes.length)];
    this.queue.push({ id, allowed, delay, offset: 0, performance, queuedAt: this.host.now() });
    this.drain();
    return true;
  }

  pause(): void {
    if (this.paused) return;
    this.paused = true;
    this.breakOff();
  }

  /** Cheap enough for every frame. */
  resume(): void {
    this.paused = false;
    if (!this.nextTimer) this.drain();
  }

  cancel(id: RadioLineId): void {
    this.queue = this.queue.filter((entry) => entry.id !== id);
    if (this.active(id)) this.finish();
  }

  /** Forgets everything, so that the next line needs no gap. */
  stop(): void {
    this.queue = [];
    this.paused = false;
    this.halt();
    this.endedAt = -Infinity;
    this.ambientAt = -Infinity;
  }

  active(id: RadioLineId): boolean {
    return this.current?.id === id;
  }

  pending(id: RadioLineId): boolean {
    return this.active(id) || this.queue.some((entry) => entry.id === id);
  }

  preloadDivine(): Promise<Recording> {
    return this.keep(divine);
  }

  preloadKick(): Promise<Recording> {
    return this.keep(kick);
  }

  load(id: RadioLineId, file = radioClips[id]): Promise<Recording> {
    const recording = loadOnce(this.decoded, `./${file}`, async (address) => {
      const bytes = await this.host.fetchBytes(address);
      return this.context.decodeAudioData(bytes.slice(0));
    });
    const [leastRecent] = this.decoded.keys();
    if (this.decoded.size > queueConfig.decodedLines) this.decoded.delete(leastRecent);
    return recording;
  }

  private get running(): boolean {
    return this.context.state === "running";
  }

  private keep(id: RadioLineId): Promise<Recording> {
    return loadOnce(this.kept, id, () => this.load(id));
  }

  /** Starts the most pressing line, or waits for it: nothing slips into its gap. */
  private drain(): void {
    if (this.paused || this.current || !this.running) return;
    this.cancelCheck();
    if (this.queue.length === 0) return;
    const now = this.host.now();
    this.queue = this.queue.filter((entry) => entry.allowed() && !isStale(entry, now));
    if (this.queue.length === 0) return;

    const next = this.queue.reduce((best, entry) => (radioPriority(entry.id) > radioPriority(best.id) ? entry : best));
    const wait = this.earliestStart(next) - now;
    if (wait > 0) this.checkAfter(wait);
    else void this.start(next);
  }

  private earliestStart({ id, offset }: RadioEntry): number {
    if (offset > 0 || id === divine) return -Infinity;
    const afterGap = this.endedAt + lineGapMs(id);
    return isAmbientLine(id) ? Math.max(afterGap, this.ambientAt + queueConfig.ambientSpacing) : afterGap;
  }

  private checkAfter(milliseconds: number): void {
    this.nextTimer = this.host.after(milliseconds, () => {
      this.nextTimer = undefined;
      this.drain();
    });
  }

  private cancelCheck(): void {
    this.nextTimer?.();
    this.nextTimer = undefined;
  }

  private async start(entry: RadioEntry): Promise<void> {
    this.queue.splice(this.queue.indexOf(entry), 1);
    this.current = entry;
    const serial = ++this.serial;
    const limit = entry.id === divine ? queueConfig.divineLoadLimit : queueConfig.loadLimit;
    this.timeout = this.host.after(limit, () => this.finish());

    const buffer = entry.buffer ?? (await this.obtain(entry));
    if (serial !== this.serial) return;
    this.timeout();
    const playable = buffer && entry.allowed() && this.running;
    if (playable) entry.buffer = buffer;
    if (playable && entry.offset < buffer.duration) this.sound(entry, buffer);
    else this.finish();
  }

  private async obtain({ id, performance }: RadioEntry): Promise<Recording | undefined> {
    try {
      return await (id === divine || id === kick ? this.keep(id) : this.load(id, performance?.file));
    } catch (error) {
      console.warn(`The radio skips "${id}".`, error);
    }
  }

  private sound(entry: RadioEntry, buffer: Recording): void {
    const { id, offset } = entry;
    const delay = clampNumber(entry.delay, 0, queueConfig.longestDelay);
    if (offset === 0 && isAmbientLine(id)) this.ambientAt = this.host.now();
    this.startedAt = this.context.currentTime + delay;
    this.source = this.host.startSource(this.bus, buffer, this.startedAt, offset, () => this.finish());

    const untilReply = (radioClipSeconds[id] ?? Infinity) - offset;
    if (untilReply > 0 && untilReply < Infinity) this.captionAfter(delay + untilReply, entry, replyPart);
    this.captionAfter(delay, entry, untilReply <= 0 ? replyPart : undefined);
  }

  /** A late caption is withheld when its line no longer fits, though the sound plays out. */
  private captionAfter(seconds: number, { id, allowed, performance }: RadioEntry, part?: number): void {
    const show = () => this.caption(id, part, performance?.line);
    if (seconds === 0) show();
    else this.captionTimers.push(this.host.after(seconds * 1000, () => allowed() && show()));
  }

  /** A line that never loaded imposes no gap. */
  private finish(): void {
    if (this.current?.buffer) this.endedAt = this.host.now();
    this.halt();
    if (this.queue.length > 0) this.checkAfter(queueConfig.breath);
  }

  /** Puts the current line back at the front, to go on from where it was last heard. */
  private breakOff(): void {
    const { current } = this;
    if (current) {
      if (this.source) current.offset += Math.max(0, this.context.currentTime - this.startedAt);
      current.delay = 0;
      this.queue.unshift(current);
    }
    this.halt();
  }

  private halt(): void {
    this.cancelCheck();
    if (!this.current) return;
    this.serial++;
    this.current = undefined;
    this.timeout?.();
    for (const cancel of this.captionTimers.splice(0)) cancel();
    this.source?.stop();
    this.source = undefined;
    this.caption(null);
  }
}

function isStale({ id, queuedAt }: RadioEntry, now: number): boolean {
  return isDroppableLine(id) && now - queuedAt >= queueConfig.staleAfter;
}
