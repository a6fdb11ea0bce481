import { type BufferGeometry, type Camera, Group, type Material, type Scene, type WebGLRenderer } from "three";
import type { Enemy } from "../../combat/enemy";
import { notBuilt } from "../../core/not-built";
import type { Point } from "../../core/run-state";
import type { WeaponKind } from "../../core/tables";
import type { CrowdFamily } from "../crowd/families";

/** The moment at which a finisher's cut lands. */
export interface FinisherImpact extends Point {
  weapon: WeaponKind;
  size: number;
}

/** Shows one killed enemy's body parting. The bodies are cut beforehand. */
export class AlleyFinishers {
  readonly root = new Group();
  /** Everything that a finisher draws with, for the shaders' warm-up. */
  readonly warmup = new Group();

  constructor() {
    this.root.name = "alley-dismemberment";
    this.warmup.name = "alley-finisher-preparation";
  }

  /** Cuts a family's body for every style of weapon, once. */
  register(family: CrowdFamily, geometry: BufferGeometry, material: Material): void {
    notBuilt("AlleyFinishers.register");
  }

  prepareShadows(renderer: WebGLRenderer, camera: Camera, scene: Scene): Promise<void> {
    return notBuilt("AlleyFinishers.prepareShadows", Promise.resolve());
  }

  /** Whether a finisher with any weapon could begin on the family now. */
  readyForCounter(family: CrowdFamily): boolean {
    return notBuilt("AlleyFinishers.readyForCounter", false);
  }

  /** Takes over a killed enemy's body; false changes nothing. */
  begin(
    family: CrowdFamily | "founder",
    enemy: Pick<Enemy, "id" | "kind" | "x" | "z" | "hp" | "seed" | "angle">,
    weapon: WeaponKind,
    heading = enemy.angle,
  ): boolean {
    return notBuilt("AlleyFinishers.begin", false);
  }

  update(dt: number, reducedMotion = false): void {
    notBuilt("AlleyFinishers.update");
  }

  /** The cut, once. */
  takeImpact(): FinisherImpact | undefined {
    return notBuilt("AlleyFinishers.takeImpact", undefined);
  }

  clear(): void {
    notBuilt("AlleyFinishers.clear");
  }

  diagnostics(): object {
    return notBuilt("AlleyFinishers.diagnostics", {});
  }
}
