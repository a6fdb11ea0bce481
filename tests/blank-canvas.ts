import { vi } from "vitest";

/** Takes every call and paints nothing; what a call answers, such as a gradient, does the same. */
function blankBrush(): object {
  const brush: object = new Proxy({}, { get: () => answer, set: () => true });
  const answer = () => brush;
  return brush;
}

/** Lets the town be built without a page: canvases stay blank and every picture arrives at once. */
export function stubCanvas(): void {
  vi.stubGlobal("document", { createElement: () => ({ getContext: blankBrush }) });
  vi.stubGlobal(
    "Image",
    class {
      set onload(arrived: () => void) {
        queueMicrotask(arrived);
      }
    },
  );
}
