import { isLineSilent, renewLoadLimits, withLoadLimit } from "./asset-queue";

const outageConfig = { patience: 30_000, pause: 2000, answer: 5000, glance: 1000, apart: 60_000 } as const; // ms

/** Of all downloads together, so that each of them needn't wait anew. In ms of the page's time. */
const outage = { since: 0, lastFailure: -Infinity };

/** A broken line makes a `TypeError`, and one that has gone silent a time-out; a server that answers makes neither. */
export function isLineFailure(error: unknown): boolean {
  return error instanceof TypeError || (error instanceof DOMException && error.name === "TimeoutError");
}

function isOutageShort(): boolean {
  const now = performance.now();
  if (now - outage.lastFailure > outageConfig.apart) outage.since = now; // it is another one
  outage.lastFailure = now;
  return now - outage.since <= outageConfig.patience;
}

/** Repeats a download while the line is gone, for half a minute. What the server refuses would only be refused again. */
export async function throughOutage<Result>(
  download: () => Promise<Result>,
  mayPass: (error: unknown) => boolean = isLineFailure,
): Promise<Result> {
  for (;;) {
    try {
      const result = await download();
      outage.lastFailure = -Infinity;
      return result;
    } catch (error) {
      if (!mayPass(error) || !isOutageShort()) throw error;
      await new Promise((resolve) => setTimeout(resolve, outageConfig.pause));
    }
  }
}

/** Soon known, also on a line that has gone silent. */
export function doesServerAnswer(): Promise<boolean> {
  const answer = fetch("", { method: "HEAD", cache: "no-store", signal: AbortSignal.timeout(outageConfig.glance) });
  return answer.then(
    ({ ok }) => ok,
    () => false,
  );
}

/** Any failure of code may be the line's, unless it is the very same each time: then the code has come, and is at fault. */
export function loadCode<Module>(load: () => Promise<Module>): Promise<Module> {
  let previous: unknown;
  return throughOutage(load, (error) => {
    const isNew = error !== previous;
    previous = error;
    return isNew;
  });
}

function showPicture(url: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = url;
  const arrival = new Promise<HTMLImageElement>((resolve, reject) => {
    image.onload = () => resolve(image);
    image.onerror = reject;
  });
  return withLoadLimit(arrival, url).catch((error: unknown) => {
    image.removeAttribute("src"); // or a stalled load keeps its connection
    throw error;
  });
}

/** A picture doesn't say why it failed, so the server is asked for it each time: that fails when the line is gone. */
async function fetchPicture(url: string, earlierTries = 0): Promise<HTMLImageElement> {
  const tries = earlierTries + (isLineSilent() ? 0 : 1); // a short one doesn't count
  try {
    return await showPicture(url);
  } catch (cause) {
    const { ok, status } = await fetch(url, { method: "HEAD", signal: AbortSignal.timeout(outageConfig.answer) });
    renewLoadLimits(); // the line answers again: the next try has its full time
    // Not the bare time-out, which would count as the line's and be repeated.
    if (!ok || tries === 2) throw new Error(`Loading ${url} failed: ${status}`, { cause });
  }
  return fetchPicture(url, tries);
}

export function loadPicture(url: string): Promise<HTMLImageElement> {
  return throughOutage(() => fetchPicture(url));
}
