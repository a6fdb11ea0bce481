const assetConfig = { slots: 3, patience: 30, doubt: 5 } as const; // s

/** Starts loads in the order in which they were asked for, only so many at a time. */
export class AssetQueue {
  private active = 0;
  private readonly waiting: (() => void)[] = [];

  constructor(private readonly limit: number = assetConfig.slots) {
    if (!Number.isInteger(limit) || limit < 1) throw new Error("Invalid asset concurrency");
  }

  run<Result>(task: () => Result | Promise<Result>): Promise<Result> {
    return new Promise((resolve, reject) => {
      const start = (): void => {
        this.active++;
        Promise.resolve()
          .then(task)
          .then(resolve, reject)
          .finally(() => {
            this.active--;
            this.waiting.shift()?.();
          });
      };
      if (this.active < this.limit) start();
      else this.waiting.push(start);
    });
  }
}

export const assetQueue = new AssetQueue();

/** The limited loads under way, with the seconds that each has left. */
const pending = new Set<{ left: number }>();

let silent = false; // from a load that stalled until anything arrives: what is tried meanwhile gets less time

export function isLineSilent(): boolean {
  return silent;
}

/** Something has arrived: the line is slow, not dead, and whatever else is on its way has its full time again. */
export function renewLoadLimits(): void {
  silent = false;
  for (const load of pending) load.left = assetConfig.patience;
}

/**
 * Fails a load that has stalled. It belongs inside the queue's task, so that the slot is freed and waiting is not timed.
 * Counts seconds one by one: after a standstill of the whole page, what has arrived meanwhile still gets its turn.
 */
export function withLoadLimit<Result>(load: Promise<Result>, name: string): Promise<Result> {
  return new Promise((resolve, reject) => {
    const patience: { left: number } = { left: silent ? assetConfig.doubt : assetConfig.patience };
    pending.add(patience);
    const end = () => {
      clearInterval(clock);
      pending.delete(patience);
    };
    const clock = setInterval(() => {
      patience.left--;
      if (patience.left > 0) return;
      end();
      silent = true;
      reject(new DOMException(`Loading ${name} timed out`, "TimeoutError"));
    }, 1000);
    const arrive = (result: Result) => {
      renewLoadLimits();
      resolve(result);
    };
    // A picture fails with a mere event, which says nothing in a message.
    const fail = (cause: unknown) =>
      reject(cause instanceof Error ? cause : new Error(`Loading ${name} failed`, { cause }));
    load.then(arrive, fail).finally(end);
  });
}

export function settledValue<Value>(result: PromiseSettledResult<Value>): Value {
  if (result.status === "rejected") throw result.reason;
  return result.value;
}
