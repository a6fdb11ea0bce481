import type { Object3D } from "three";
import type { PreparationStatus, PreparationStep } from "../core/services/graphics";
import { zeroDelay } from "../drawing/loading/warming";
import { disposePartTree } from "../drawing/shapes/parts";

const filmPoll = 200; // ms

/** Runs a piece of work under the name of its step, which the loading overlay shows. */
export type StepRunner = (step: PreparationStep, work: () => unknown) => Promise<void>;

/** The work that a preparation puts in order. */
export interface Warming {
  readonly contextLost: boolean;
  readonly filmShowing: boolean;
  /** Whether the characters have loaded or failed; what they bring would undo an earlier warm-up. */
  readonly charactersSettled: boolean;
  readonly charactersError: string;
  awaitAssets(): Promise<unknown>;
  /** Gets ahead behind a film, without drawing. */
  workAhead(revision: number): void;
  fullPass(run: StepRunner): Promise<void>;
}

/** Brings the graphics card up to date with the scene, one run at a time. */
export class BattlefieldPreparation {
  step: PreparationStep = "models";
  /** Counts changes to what is drawn; `resourceRevision` only those that need a full pass. */
  private revision = 0;
  private preparedRevision = -1;
  private resourceRevision = 0;
  private warmedResourceRevision = -1;
  private timings: PreparationStatus["timings"] = [];
  private fullPasses = 0;
  private error = "";
  private running: Promise<void> | undefined;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private readonly disposals: (() => void)[] = [];

  constructor(private readonly warming: Warming) {}

  /** False after a failure: the game then goes on with what is ready. */
  get preparing(): boolean {
    return !this.error && this.preparedRevision !== this.revision;
  }

  status(): PreparationStatus {
    const { step, fullPasses } = this;
    return { step, error: this.error || this.warming.charactersError, timings: [...this.timings], fullPasses };
  }

  invalidate(): void {
    this.revision++;
    if (this.warming.charactersSettled) this.schedule();
  }

  invalidateResources(): void {
    this.resourceRevision++;
    this.invalidate();
  }

  schedule(): void {
    clearTimeout(this.timer);
    if (this.warming.filmShowing) {
      this.warming.workAhead(this.revision);
      this.timer = setTimeout(() => this.schedule(), filmPoll);
      return;
    }
    this.error = "";
    queueMicrotask(() => {
      this.prepare().catch(() => {}); // the run has reported its failure
    });
  }

  /** Callers share one run. It also ends, with nothing recorded as prepared, when the context is lost. */
  prepare(): Promise<void> {
    if (!this.running && this.preparedRevision !== this.revision) this.running = this.run();
    return this.running ?? Promise.resolve();
  }

  /** Holds a disposal back until the next run has ended, since a compile may still use what it frees. */
  afterwards(dispose: () => void): void {
    this.disposals.push(dispose);
  }

  /** Takes a pickup or a weapon out of the scene and frees it as soon as that is safe. */
  release(model: Object3D): void {
    model.removeFromParent();
    if (this.running) this.afterwards(() => disposePartTree(model));
    else disposePartTree(model);
  }

  private async run(): Promise<void> {
    this.timings = [];
    try {
      await this.runStep("models", () => this.warming.awaitAssets());
      while (this.preparedRevision !== this.revision && !this.warming.contextLost) await this.catchUp();
    } catch (error) {
      this.error = String(error);
      console.warn("Battlefield preparation failed", error);
      throw error;
    } finally {
      this.running = undefined;
      this.step = "ready";
      for (const dispose of this.disposals.splice(0)) dispose();
    }
  }

  private async catchUp(): Promise<void> {
    const { revision, resourceRevision, warming } = this;
    if (resourceRevision !== this.warmedResourceRevision) {
      this.fullPasses++;
      await warming.fullPass(this.runStep).catch((error: unknown) => {
        // A pass that its context was taken from is repeated, not failed.
        if (!warming.contextLost && resourceRevision === this.resourceRevision) throw error;
      });
    }
    if (warming.contextLost) return;
    this.warmedResourceRevision = resourceRevision;
    this.preparedRevision = revision;
  }

  private readonly runStep: StepRunner = async (step, work) => {
    this.step = step;
    await zeroDelay();
    const start = performance.now();
    try {
      await work();
    } finally {
      this.timings.push({ step, ms: performance.now() - start });
    }
  };
}
