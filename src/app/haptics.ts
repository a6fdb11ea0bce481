import type { GameSettings } from "../core/saves/settings";
import type { HapticKind, HapticsService } from "../core/services/haptics";
import { hasPhoneHaptics, loadPhoneHaptics } from "../platform/phone-bridge";
import { touchQuery } from "../platform/window";

/** What talks to the device. */
export interface HapticsDriver {
  pulse(kind: HapticKind): unknown; // may be a promise
  ready?(): boolean;
  stop?(): void;
}

/** `gap` is the wait since the last pulse of any kind; `pattern` alternates on and off. Milliseconds. */
const pulses: Record<HapticKind, { gap: number; heavy: boolean; pattern: number[] }> = {
  blast: { gap: 1400, heavy: false, pattern: [55] },
  hyperlash: { gap: 600, heavy: true, pattern: [45, 25, 65] },
  divine: { gap: 600, heavy: true, pattern: [85] },
};

function phoneDriver(): HapticsDriver {
  let knock: ((heavy: boolean) => Promise<void>) | undefined;
  loadPhoneHaptics()
    .then((loaded) => {
      knock = loaded;
    })
    .catch(() => {}); // never ready, so never asked
  return { ready: () => knock !== undefined, pulse: (kind) => knock?.(pulses[kind].heavy) };
}

/** Nothing on a device that can't vibrate. */
function createHapticsDriver(): HapticsDriver | undefined {
  if (hasPhoneHaptics()) return phoneDriver();
  if (!navigator.maxTouchPoints || !navigator.vibrate || !matchMedia(touchQuery).matches) return;
  return { pulse: (kind) => navigator.vibrate(pulses[kind].pattern), stop: () => navigator.vibrate(0) };
}

/** Spaces the pulses out, and gives the device up at its first failure. */
export class HapticsGate implements HapticsService {
  private last = -Infinity; // ms
  private pending = false;
  private failed = false;
  private generation = 0;

  constructor(
    private readonly settings: Pick<GameSettings, "haptics">,
    private readonly driver = createHapticsDriver(),
    private readonly now = () => performance.now(),
    private readonly hidden = () => document.hidden,
  ) {}

  pulse(kind: HapticKind): boolean {
    const { driver } = this;
    if (!this.settings.haptics || this.hidden() || this.failed || this.pending) return false;
    if (!driver || driver.ready?.() === false) return false;
    const now = this.now();
    if (!Number.isFinite(now) || now - this.last < pulses[kind].gap) return false;
    this.last = now;
    this.pending = true;
    const generation = ++this.generation;
    try {
      Promise.resolve(driver.pulse(kind)).then(
        () => this.settle(generation, false),
        () => this.settle(generation, true),
      );
      return true;
    } catch {
      this.settle(generation, true);
      return false;
    }
  }

  stop(): void {
    this.generation++;
    this.pending = false;
    if (this.last === -Infinity) return; // the browser complains when nobody has touched the page yet
    try {
      this.driver?.stop?.();
    } catch {
      // The longest pulse ends by itself within a moment.
    }
  }

  /** The outcome of a pulse that was stopped meanwhile doesn't count. */
  private settle(generation: number, failed: boolean): void {
    if (generation !== this.generation) return;
    this.pending = false;
    this.failed = failed;
  }
}
