import type { RunState } from "../src/core/run-state";
import type { Tab } from "./browser/tab";

export interface FrameCost {
  /** Medians, in ms. */
  frame: number;
  physics: number;
  /** kB a frame. */
  allocated: number;
}

const framePlan = { warmUp: 400, timed: 600, sampled: 300, length: 17 } as const; // frames, and ms: just over a step

/** Runs in the page: from then on nothing reaches the graphics card, while the game counts what it would draw. */
export function withholdDraws(): void {
  const gl = document.querySelector<HTMLCanvasElement>("#game canvas")?.getContext("webgl2");
  if (!gl) throw new Error("The page shows no street.");
  for (const draw of ["drawArrays", "drawElements", "drawArraysInstanced", "drawElementsInstanced"] as const) {
    gl[draw] = () => {};
  }
}

/** Runs in the page: puts the game into the run, and from then on withholds every frame of its own. */
async function enterRun(run: RunState): Promise<void> {
  const { game } = window;
  game.page.requestFrame = () => {};
  game.saves.save = () => true; // no stored run has such a crowd
  Object.assign(game.settings, { controlMode: "advanced", autoFire: false });
  game.restoreRun(run, false);
  if (game.graphics.preparing) await game.graphics.prepareBattlefield();
}

/** Runs in the page: the hero stands unhurt in the crowd, one physics step in each frame. */
function playFrames({ frames, length }: { frames: number; length: number }): { frame: number; physics: number } {
  const { game } = window;
  const whole: number[] = [];
  const inside: number[] = [];
  const engineStep = game.physics.step;
  game.physics.step = (...timing) => {
    const before = performance.now();
    engineStep.apply(game.physics, timing);
    inside.push(performance.now() - before);
  };
  while (whole.length < frames) {
    game.playerInvulnerable = 1;
    game.accumulator = 0;
    const before = performance.now();
    game.frame(game.previousFrame + length);
    whole.push(performance.now() - before);
  }
  game.physics.step = engineStep;
  if (inside.length !== frames || game.state.phase !== "playing") throw new Error("The fight stopped while measured.");
  const median = (times: number[]) => times.toSorted((a, b) => a - b)[times.length >> 1];
  return { frame: median(whole), physics: median(inside) };
}

interface AllocationNode {
  selfSize: number;
  children: AllocationNode[];
}

function bytesOf({ selfSize, children }: AllocationNode): number {
  return children.reduce((total, child) => total + bytesOf(child), selfSize);
}

/** What a whole frame of the run costs the page's thread when nothing is drawn. */
export async function measureFrames({ page }: Tab, run: RunState): Promise<FrameCost> {
  const { warmUp, timed, sampled, length } = framePlan;
  await page.evaluate(withholdDraws);
  await page.evaluate(enterRun, run);
  await page.evaluate(playFrames, { frames: warmUp, length });
  const times = await page.evaluate(playFrames, { frames: timed, length });
  const inspector = await page.context().newCDPSession(page);
  await inspector.send("HeapProfiler.startSampling", {
    samplingInterval: 4096,
    includeObjectsCollectedByMajorGC: true,
    includeObjectsCollectedByMinorGC: true,
  });
  await page.evaluate(playFrames, { frames: sampled, length });
  const { profile } = await inspector.send("HeapProfiler.stopSampling");
  return { ...times, allocated: bytesOf(profile.head) / 1024 / sampled };
}
