import { clampNumber, type Point } from "./geometry";
import { fixedStep } from "./run-state";

const stray = 0.045; // steps by which a 60 Hz display and its clock may miss a whole one

/**
 * How many steps the picture is ahead of the rules after so many seconds more; below 0 it lies within their last one.
 * A 60 Hz display is led to the steps' ends, so that each of its pictures shows just one new step.
 */
export function aheadAfter(ahead: number, seconds: number): number {
  const gap = seconds / fixedStep;
  const next = ahead + gap;
  if (Math.abs(gap - Math.round(gap)) > stray) return next;
  return next + clampNumber(Math.round(next) - next, -stray, stray);
}

/** What is shown on its way, and how far that takes it in a step at most: whatever went farther was put there. */
const fields = [
  { names: ["x", "y", "z", "height", "eyeHeight", "angle", "yaw", "pitch", "progress"], farthest: 1 }, // m, rad
  {
    names: ["time", "phaseTime", "heliTime", "planeTime", "age", "elapsed", "strike", "attack", "fall", "crossing"],
    farthest: 0.02, // s, or a share
  },
] as const;
type Field = (typeof fields)[number]["names"][number];

/** A record that changes step by step. */
export type Mover = { [field in Field]?: number };

interface Way {
  mover: Mover;
  field: Field;
  farthest: number;
  now: number | undefined;
  back: number; // from there to where it was before the step
}

type Walker = Point & { angle: number };

/** Shows a quick display everybody on his way from one step to the next. Nothing but the drawing sees him there. */
export class BetweenSteps {
  private ways: readonly Way[] = [];
  private horde: readonly Walker[] = [];
  // Three numbers for each of the horde.
  private readonly now: number[] = [];
  private readonly back: number[] = [];

  /** Takes a step, and notes how far it brings everybody. The horde is read as one shape (ARCHITECTURE.md). */
  follow(step: () => void, movers: readonly Mover[], horde: readonly Walker[] = []): void {
    const { now, back } = this;
    this.ways = movers.flatMap(waysOf);
    this.horde = [...horde]; // the step may take some out of the run's own list
    readPlaces(this.horde, back);
    step();
    readPlaces(this.horde, now);
    for (let slot = 0; slot < 3 * this.horde.length; slot++) back[slot] = wayBack(back[slot], now[slot], 1);
    for (const way of this.ways) way.back = wayBack(way.back, way.mover[way.field] ?? Number.NaN, way.farthest);
  }

  /** Draws everybody where he was that share of a step before its end. */
  show(share: number, draw: () => void): void {
    if (share <= 0) {
      draw();
      return;
    }
    // Since the step, the mouse may have turned the view, and a bomb ended an attack.
    readPlaces(this.horde, this.now);
    for (const way of this.ways) way.now = way.mover[way.field];
    try {
      this.place(share);
      draw();
    } finally {
      this.place(0);
    }
  }

  private place(share: number): void {
    const { now, back } = this;
    let slot = 0;
    for (const walker of this.horde) {
      walker.x = now[slot] + share * back[slot++];
      walker.z = now[slot] + share * back[slot++];
      walker.angle = now[slot] + share * back[slot++];
    }
    for (const way of this.ways) if (way.now !== undefined) way.mover[way.field] = way.now + share * way.back;
  }
}

function waysOf(mover: Mover): Way[] {
  const ways: Way[] = [];
  for (const { names, farthest } of fields) {
    for (const field of names) {
      const now = mover[field];
      if (now !== undefined) ways.push({ mover, field, farthest, now, back: now });
    }
  }
  return ways;
}

function wayBack(before: number, now: number, farthest: number): number {
  const way = before - now;
  return Math.abs(way) < farthest ? way : 0;
}

function readPlaces(horde: readonly Walker[], places: number[]): void {
  let slot = 0;
  for (const { x, z, angle } of horde) {
    places[slot++] = x;
    places[slot++] = z;
    places[slot++] = angle;
  }
}
