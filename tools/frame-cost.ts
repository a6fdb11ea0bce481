import type { RunState } from "../src/core/run-state";
import { type Tab, withholdDraws } from "./browser/tab";
import { timeEngine, untouchedScript } from "./untouched-engine";

export interface FrameCost {
  /** Those of the quietest round, in ms: other work on the machine only adds to it. */
  frame: number;
  engine: number; // the untouched one's step with the same bodies
  /** kB a frame. */
  allocated: number;
}

const framePlan = {
  warmUp: 400, // frames
  sampled: 300, // frames
  rounds: 30,
  timed: 40, // frames a round
  length: 17, // ms: just over a step
} as const;

/** Runs in the page: puts the game into the run, and from then on withholds every frame of its own. */
async function enterRun(run: RunState): Promise<void> {
  const { game } = window;
  game.page.requestFrame = () => {};
  game.saves.save = () => true; // no stored run has such a crowd
  Object.assign(game.settings, { controlMode: "advanced", autoFire: false });
  game.restoreRun(run, false);
  if (game.graphics.preparing) await game.graphics.prepareBattlefield();
}

/** Runs in the page: the hero stands unhurt in the crowd, one step in each frame. Answers the frames' times in ms. */
function playFrames({ frames, length }: { frames: number; length: number }): number[] {
  const { game } = window;
  const times: number[] = [];
  const engineStep = game.physics.step;
  let steps = 0;
  game.physics.step = (...timing) => {
    engineStep.apply(game.physics, timing);
    steps++;
  };
  while (times.length < frames) {
    game.playerInvulnerable = 1;
    game.accumulator = 0;
    const before = performance.now();
    game.frame(game.previousFrame + length);
    times.push(performance.now() - before);
  }
  game.physics.step = engineStep;
  if (steps !== frames || game.state.phase !== "playing") throw new Error("The fight stopped while measured.");
  return times;
}

/** The mean of the middle half: the page's clock counts only tenths of a millisecond. */
function usual(times: number[]): number {
  const quarter = times.length >> 2;
  const middle = times.toSorted((a, b) => a - b).slice(quarter, -quarter);
  return middle.reduce((sum, time) => sum + time, 0) / middle.length;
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
  const { warmUp, rounds, timed, sampled, length } = framePlan;
  await page.evaluate(withholdDraws);
  await page.evaluate(enterRun, run);
  await page.evaluate(playFrames, { frames: warmUp, length });
  const inspector = await page.context().newCDPSession(page);
  await inspector.send("HeapProfiler.startSampling", {
    samplingInterval: 4096,
    includeObjectsCollectedByMajorGC: true,
    includeObjectsCollectedByMinorGC: true,
  });
  await page.evaluate(playFrames, { frames: sampled, length });
  const { profile } = await inspector.send("HeapProfiler.stopSampling");
  await page.addScriptTag({ path: untouchedScript });
  const round = { frames: timed, length };
  const beside = `(${timeEngine})(planck, game.physics, () => (${playFrames})(${JSON.stringify(round)}))`;
  let frame = Infinity;
  let engine = Infinity;
  for (let left = rounds; left > 0; left--) {
    frame = Math.min(frame, usual(await page.evaluate(playFrames, round)));
    engine = Math.min(engine, usual(await page.evaluate(beside)));
  }
  return { frame, engine, allocated: bytesOf(profile.head) / 1024 / sampled };
}
