/** Reports visits and stages for a player who has agreed to it. */
export interface AnalyticsService {
  /** False where nothing is ever reported, such as in the phone app or on a copy. */
  readonly available: boolean;
  readonly enabled: boolean;
  readonly nextVisit: boolean;
  /** Answers whether it is on now. */
  setConsent(on: boolean): boolean;
  /** `stage` counts from 1; `reset` forgets the run, as for practice. */
  observePhase(phase: string, stage: number, reset?: boolean): void;
}
