/*
 * Gives the street one object through which it loads, animates, draws and clears the hero and the
 * crowd. Loading fetches the street car and leaves its outcome as text in `error`, while `ready`
 * tells the caller whether to draw primitive figures instead. The other methods pass their own
 * name to `notBuilt`, and those with a result also pass a neutral value of the right type.
 */
import { type Camera, Group, type Object3D, type Scene, type Vector3, type WebGLRenderer } from "three";
import type { DamageClass } from "../combat/damage";
import type { Enemy } from "../combat/enemy";
import { notBuilt } from "../core/not-built";
import type { Point } from "../core/run-state";
import type { WeaponKind } from "../core/tables";
import type { WeaponPose } from "../effects/combat-motion";
import type { BorrowedFinisher, InteriorCast } from "./crowd/interior-cast";
import type { MotionSampler } from "./motion-sampler";
import { loadStreetCar } from "./vehicles/street-car";

/** The moment at which a finisher's cut lands. */
export interface FinisherImpact extends Point {
  weapon: WeaponKind;
  size: number;
}

/** How struck bodies flinch. */
class HitReactions {
  add(enemy: Enemy, attacker: Point, kind: DamageClass, blunted: boolean): void {
    notBuilt("HitReactions.add");
  }
}

/** The modelled hero and crowd. While `ready` is false the street draws primitive figures. */
export class FieldCharacters {
  /**
   * Readonly fixes the group, not its children, so a caller can add it to a scene once and keep it
   * there.
   */
  readonly root = new Group();
  ready = false;
  error = "";
  reducedMotion = false;
  speaking = false;
  survivor: { root: Object3D } | undefined;
  readonly finisherWarmup = new Group();
  readonly alleyCounterReady: boolean = false;
  readonly reactions = new HitReactions();

  /** Never fails: a failure lands in `error`. */
  async load(): Promise<void> {
    // Both steps stand inside the `try`, so that a throw from either ends in `error` and the
    // returned promise still resolves.
    try {
      await loadStreetCar();
      // Reached only once the car is in. A text in `error` therefore doesn't mean that the car
      // failed; the console warning below tells the two cases apart.
      this.error = notBuilt("FieldCharacters.load", "Character assets unavailable");
    } catch (error) {
      console.warn("The street car did not load", error);
      // Anything can be thrown, not just an `Error`, so the value is turned into text: `new
      // Error("x")` becomes "Error: x".
      this.error = String(error);
    }
  }

  animate(
    dt: number,
    moving: boolean,
    melee: boolean,
    motion: MotionSampler,
    recoil: number,
    weapon: WeaponKind,
    aimYaw: number,
    pose: WeaponPose,
  ): void {
    notBuilt("FieldCharacters.animate");
  }

  render(
    enemies: readonly Enemy[],
    camera: Camera,
    heldWarden: number | undefined,
    hero: Point,
    recognition?: Point & { id: number; time: number },
  ): void {
    notBuilt("FieldCharacters.render");
  }

  death(enemy: Enemy, purged: boolean, killer: Point, kind: DamageClass): void {
    notBuilt("FieldCharacters.death");
  }

  /**
   * The result may be undefined, so a caller has to cope with having no offset.
   */
  handOffset(parent: Object3D): Vector3 | undefined {
    return notBuilt("FieldCharacters.handOffset", undefined);
  }

  advanceRemains(dt: number): void {
    notBuilt("FieldCharacters.advanceRemains");
  }

  clearRemains(): void {
    notBuilt("FieldCharacters.clearRemains");
  }

  finishAlleyKill(enemy: Enemy, weapon: WeaponKind): boolean {
    return notBuilt("FieldCharacters.finishAlleyKill", false);
  }

  advanceFinisher(dt: number): void {
    notBuilt("FieldCharacters.advanceFinisher");
  }

  takeFinisherImpact(): FinisherImpact | undefined {
    return notBuilt("FieldCharacters.takeFinisherImpact", undefined);
  }

  /**
   * The value passed on is a promise already resolved, so awaiting it holds nothing up.
   */
  prepareFinisherGeometry(): Promise<void> {
    return notBuilt("FieldCharacters.prepareFinisherGeometry", Promise.resolve());
  }

  prepareFinishers(renderer: WebGLRenderer, camera: Camera, scene: Scene): Promise<void> {
    return notBuilt("FieldCharacters.prepareFinishers", Promise.resolve());
  }

  /**
   * The neutral cast has an empty root of its own and methods that do nothing, so it can be added,
   * updated and disposed of like any other.
   */
  createInteriorCast(): InteriorCast {
    return notBuilt("FieldCharacters.createInteriorCast", { root: new Group(), update() {}, dispose() {} });
  }

  borrowInteriorFinisher(): BorrowedFinisher {
    // `begin` answers false, which tells the borrower that no finisher has started; the other
    // methods can be called at any time without effect.
    const stub = { root: new Group(), begin: () => false, update() {}, clear() {}, release() {} };
    return notBuilt("FieldCharacters.borrowInteriorFinisher", stub);
  }

  diagnostics(): object {
    return notBuilt("FieldCharacters.diagnostics", {});
  }
}
