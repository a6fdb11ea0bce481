import type { Enemy } from "../combat/enemy";
import type { WrackfenGame } from "./game";
import { notBuilt } from "./not-built";
import type { RunState } from "./run-state";

/** What the game asks of the lesson tracker. */
export interface PracticeSession {
  readonly returnRun: RunState;
  readonly simple: boolean;
  readonly counterplay: boolean;
  readonly index: number;
  readonly lesson: { id: string };
  begin(run: RunState): void;
  advance(run: RunState): void;
  counterattack(enemy: Enemy, exposed: boolean): boolean;
  update(run: RunState, dt: number, firing: boolean, heliTime: number, planeTime: number): boolean;
}

export function startPractice(this: WrackfenGame, counterplay = false): void {
  notBuilt("startPractice");
}

export function prepareLesson(this: WrackfenGame): void {
  notBuilt("prepareLesson");
}

export function nextLesson(this: WrackfenGame): void {
  notBuilt("nextLesson");
}

export function exitPractice(this: WrackfenGame): void {
  notBuilt("exitPractice");
}
