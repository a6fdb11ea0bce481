import type { Object3D } from "three";
import type { PreparationStatus, PreparationStep } from "../core/services/graphics";
import { zeroDelay } from "../drawing/loading/warming";
import { disposePartTree } from "../drawing/shapes/parts";

const poll = 200; // ms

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
  /** Gets ahead behind a film or while the characters are on their way, without drawing. */
  workAhead(revision: number): void;
  warmBattlefield(run: StepRunner): Promise<void>;
}

/** Brings the graphics card up to date with the scene, one run at a time. */
export class BattlefieldPreparation {
  preparationStep: PreparationStep = "models";
  /** Counts changes to what is drawn; `resourceRevision` only those that need a full pass. */
  private preparationRevision = 0;
  private preparedRevision = -1;
  private resourceRevision = 0;
  private warmedResourceRevision = -1;
  private preparationTimings: PreparationStatus["timings"] = [];
  private preparationPasses = 0;
  private preparationError = "";
  private battlefieldPreparation: Promise<void> | undefined;
  private preparationTimer: ReturnType<typeof setTimeout> | undefined;
  private readonly disposals: (() => void)[] = [];

  constructor(private readonly warming: Warming) {}

  /** False after a failure: the game then goes on with what is ready. */
  get preparing(): boolean {
    return !this.preparationError && this.preparedRevision !== this.preparationRevision;
  }

  status(): PreparationStatus {
    return {
      step: this.preparationStep,
      error: this.preparationError || this.warming.charactersError,
      timings: [...this.preparationTimings],
      fullPasses: this.preparationPasses,
    };
  }

  invalidate(): void {
    this.preparationRevision++;
    this.schedulePreparation();
  }

  invalidateResources(): void {
    this.resourceRevision++;
    this.invalidate();
  }

  schedulePreparation(): void {
    clearTimeout(this.preparationTimer);
    if (this.warming.filmShowing || !this.warming.charactersSettled) {
      // Not at once: while the game opens, the street changes several times in a row.
      this.preparationTimer = setTimeout(() => {
        this.warming.workAhead(this.preparationRevision);
        this.schedulePreparation();
      }, poll);
      return;
    }
    this.preparationError = "";
    queueMicrotask(() => {
      this.prepare().catch(() => {}); // the run has reported its failure
    });
  }

  /** Callers share one run. It also ends, with nothing recorded as prepared, when the context is lost. */
  prepare(): Promise<void> {
    if (!this.battlefieldPreparation && this.preparedRevision !== this.preparationRevision)
      this.battlefieldPreparation = this.run();
    return this.battlefieldPreparation ?? Promise.resolve();
  }

  /** Holds a disposal back until the next run has ended, since a compile may still use what it frees. */
  afterwards(dispose: () => void): void {
    this.disposals.push(dispose);
  }

  /** Takes a pickup or a weapon out of the scene and frees it as soon as that is safe. */
  release(model: Object3D): void {
    model.removeFromParent();
    if (this.battlefieldPreparation) this.afterwards(() => disposePartTree(model));
    else disposePartTree(model);
  }

  private async run(): Promise<void> {
    this.preparationTimings = [];
    try {
      await this.preparationWork("models", () => this.warming.awaitAssets());
      while (this.preparedRevision !== this.preparationRevision && !this.warming.contextLost) await this.catchUp();
    } catch (error) {
      this.preparationError = String(error);
      console.warn("Battlefield preparation failed", error);
      throw error;
    } finally {
      this.battlefieldPreparation = undefined;
      this.preparationStep = "ready";
      for (const dispose of this.disposals.splice(0)) dispose();
    }
  }

  private async catchUp(): Promise<void> {
    await this.warming.awaitAssets(); // some may have been asked for anew during the last pass
    const { preparationRevision, resourceRevision, warming } = this;
    if (resourceRevision !== this.warmedResourceRevision) {
      this.preparationPasses++;
      await warming.warmBattlefield(this.preparationWork).catch((error: unknown) => {
        // A pass that its context was taken from is repeated, not failed.
        if (!warming.contextLost && resourceRevision === this.resourceRevision) throw error;
      });
    }
    if (warming.contextLost) return;
    this.warmedResourceRevision = resourceRevision;
    this.preparedRevision = preparationRevision;
  }

  private readonly preparationWork: StepRunner = async (step, work) => {
    this.preparationStep = step;
    await zeroDelay();
    const start = performance.now();
    try {
      await work();
    } finally {
      this.preparationTimings.push({ step, ms: performance.now() - start });
    }
  };
}
