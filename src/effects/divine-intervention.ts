import { type Camera, Group, type PerspectiveCamera, type Scene, type WebGLRenderer } from "three";
import { notBuilt } from "../core/not-built";
import type { Point } from "../core/run-state";

/** The storm and the guardians of the divine rescue. */
export class DivineIntervention {
  readonly root = Object.assign(new Group(), { visible: false });
  readonly angels = { root: Object.assign(new Group(), { visible: false }) };

  arrive(x: number, z: number): void {
    notBuilt("DivineIntervention.arrive");
  }

  follow(x: number, z: number): void {
    notBuilt("DivineIntervention.follow");
  }

  trigger(x: number, z: number, radius: number, targets: readonly Point[], reduced: boolean): void {
    notBuilt("DivineIntervention.trigger");
  }

  flyover(x: number, z: number, radius: number, age = 0): void {
    notBuilt("DivineIntervention.flyover");
  }

  sweep(side: number, targets: readonly Point[]): void {
    notBuilt("DivineIntervention.sweep");
  }

  update(dt: number, reduced: boolean, camera: PerspectiveCamera): void {
    notBuilt("DivineIntervention.update");
  }

  prepareGpu(renderer: WebGLRenderer, camera: Camera, scene: Scene): Promise<void> {
    return notBuilt("DivineIntervention.prepareGpu", Promise.resolve());
  }

  clear(): void {
    notBuilt("DivineIntervention.clear");
  }

  diagnostics(): object {
    return notBuilt("DivineIntervention.diagnostics", {});
  }
}
