import { setImmediate } from "node:timers/promises";
import type { CaptionHandler } from "../src/core/services/audio";
import type { CancelTimer, RadioContext, RadioHost, RadioSource, Recording } from "../src/sound/radio-platform";
import { RadioQueue } from "../src/sound/radio-queue";

/** The real radio queue on a clock that is wound by hand. A recording is no more than its length. */
export class RadioBench implements RadioContext, RadioHost {
  readonly queue: RadioQueue;
  readonly started: { at: number; offset: number }[] = []; // s
  state = "running";
  private clock = 0; // ms
  private readonly timers = new Set<{ due: number; act: () => void }>();

  constructor(
    caption: CaptionHandler,
    private readonly secondsOf: (address: string) => number | Promise<number>,
  ) {
    this.queue = new RadioQueue(this, {}, caption, this);
  }

  get currentTime(): number {
    return this.clock / 1000;
  }

  /** Fires the timers in their order, and lets loads settle between them. */
  async pass(seconds: number): Promise<void> {
    const end = this.clock + seconds * 1000;
    for (;;) {
      await setImmediate();
      const [next] = [...this.timers].sort((a, b) => a.due - b.due);
      if (!next || next.due > end) break;
      this.timers.delete(next);
      this.clock = next.due;
      next.act();
    }
    this.clock = end;
  }

  now(): number {
    return this.clock;
  }

  after(milliseconds: number, act: () => void): CancelTimer {
    const timer = { due: this.clock + milliseconds, act };
    this.timers.add(timer);
    return () => this.timers.delete(timer);
  }

  async fetchBytes(address: string): Promise<ArrayBuffer> {
    return Float64Array.of(await this.secondsOf(address)).buffer;
  }

  async decodeAudioData(bytes: ArrayBuffer): Promise<Recording> {
    return { duration: new Float64Array(bytes)[0] };
  }

  startSource(_bus: object, recording: Recording, at: number, offset: number, onEnd: () => void): RadioSource {
    this.started.push({ at, offset });
    return { stop: this.after((at + recording.duration - offset) * 1000 - this.clock, onEnd) };
  }
}
