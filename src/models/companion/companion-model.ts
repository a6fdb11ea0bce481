/*
 * Shows one companion record as a robot dog with a halo on the ground and the light of his
 * attacks. A caller hands the record to `update` every frame, which poses the figure, turns body
 * and head, sets the opacity and then advances the strikes. Heading, gaze and clock are kept here
 * between frames, and a missing or away record clears all but the clock. Attacks that have landed
 * come in separately through `strike`.
 */
import { type Camera, Group, type Scene, type WebGLRenderer } from "three";
import type { CompanionAttack, CompanionRecord } from "../../combat/companion/companion";
import { angleDifference, bearingTo, type Point } from "../../core/geometry";
import { safeStep } from "../../drawing/pools/time-step";
import { isMesh, materialsOf } from "../../drawing/shapes/meshes";
import { GazeYaw } from "../motion/gaze-yaw";
import { buildFigure, type CompanionFigure } from "./figure";
import { companionMaterials, finish, glowIntensity, wearTexture } from "./materials";
import { poseCompanion, presence, shownReaction } from "./pose";
import { CompanionStrikes, lightRing } from "./strikes";

const modelConfig = { longestStep: 0.5, turnRate: 12, faintest: 0.08 } as const; // s, 1/s, opacity
const haloConfig = { color: 0x7de9cf, height: 0.1, wide: 1, narrow: 0.55, opacity: 0.12, gain: 0.15 } as const; // m

/** Wobbin, the robot dog. Every scene that shows him has one of its own, and may move `root` or `body` after `update`. */
export class CompanionModel {
  readonly root = new Group();
  readonly wear = wearTexture();
  readonly materials = companionMaterials(this.wear);
  readonly figure: CompanionFigure;
  readonly body: Group;
  readonly halo = lightRing(haloConfig.color, haloConfig.opacity);
  readonly strikes = new CompanionStrikes();
  private readonly gaze = new GazeYaw();
  /**
   * Runs on through `clear`, so a new visit doesn't restart the cycles timed by it.
   */
  private clock = 0; // s
  /**
   * Undefined until the first turn of a visit, which then takes the wanted heading at once instead
   * of swinging round from an old one.
   */
  private heading: number | undefined;

  /** Beside a camera he isn't seen as a dog: his muzzle and ears would only cover its picture. */
  constructor(isDog = true) {
    this.figure = buildFigure(this.root, this.materials, isDog);
    this.body = this.figure.body;
    this.root.name = "wobbin-companion";
    this.root.add(this.strikes.segments.mesh, this.halo, this.strikes.pulse);
    // He starts hidden, and the first `update` with a record that isn't away shows him.
    this.clear();
  }

  update(companion: CompanionRecord | undefined, dt: number, reducedMotion = false, lookAt?: Point): void {
    if (!companion || companion.phase === "away") {
      this.clear();
      return;
    }
    const step = safeStep(dt, modelConfig.longestStep);
    this.root.visible = true;
    this.clock += step;
    poseCompanion(this.figure, companion, this.clock, reducedMotion);
    // After posing, because this sets the yaw of body and head and has to have the last word on
    // them.
    this.turn(companion, step, reducedMotion, lookAt);
    this.shine(companion);
    this.strikes.update(companion, step, reducedMotion);
  }

  /** Shows an attack that has landed, in place of the one before. */
  strike(mode: CompanionAttack, from: Point, targets: readonly Point[]): void {
    this.strikes.strike(mode, from, targets);
  }

  clear(): void {
    this.root.visible = false;
    this.heading = undefined;
    this.strikes.clear();
    this.gaze.reset();
  }

  /** Compiles his programs, hidden or not. */
  prepareGpu(renderer: Pick<WebGLRenderer, "compileAsync">, camera: Camera, scene: Scene): Promise<unknown> {
    // Restored in `finally`, which runs as soon as the call has returned its promise or thrown.
    // Awaiting the promise here would leave a hidden dog on show until compiling is done.
    const { visible } = this.root;
    this.root.visible = true;
    try {
      return renderer.compileAsync(this.root, camera, scene);
    } finally {
      this.root.visible = visible;
    }
  }

  diagnostics() {
    const { body, head, arms } = this.figure;
    return {
      visible: this.root.visible,
      segments: this.strikes.segments.count,
      position: body.position.toArray(),
      head: head.rotation.toArray(),
      arms: arms.map((arm) => arm.rotation.toArray()),
    };
  }

  dispose(): void {
    // A set, because the meshes share materials and each resource is to be freed once. The texture
    // is listed by hand as disposing of a material leaves its maps alone, and the segments' mesh
    // because it holds instance buffers besides its geometry.
    const owned = new Set<{ dispose(): void }>([this.wear, this.strikes.segments.mesh]);
    this.root.traverse((node) => {
      if (!isMesh(node)) return;
      for (const resource of [node.geometry, ...materialsOf(node)]) owned.add(resource);
    });
    for (const resource of owned) resource.dispose();
  }

  private turn(companion: CompanionRecord, step: number, reduced: boolean, lookAt?: Point): void {
    const reaction = shownReaction(companion);
    // A reaction turns him towards its place; otherwise he keeps the angle from the record.
    const wanted = reaction ? bearingTo(companion, reaction) : companion.angle;
    // The easing in the other branch doesn't depend on the frame rate: 0.1 s closes 1 - exp(-1.2),
    // about 70% of the gap, in one step or in two. The heading isn't wrapped, so it may pass a
    // half turn; `angleDifference` allows for that.
    if (this.heading === undefined || companion.phase === "arriving" || reduced) this.heading = wanted;
    else this.heading += angleDifference(wanted, this.heading) * (1 - Math.exp(-modelConfig.turnRate * step));
    // With an action or a repair there is nothing to watch, so the head eases back to straight. A
    // reaction comes before the caller's `lookAt`.
    const watched = companion.action || companion.repairing ? undefined : (reaction ?? lookAt);
    this.body.rotation.y = this.heading;
    // Needs the heading of this frame, since the head is a child of the body and its yaw is
    // relative to it.
    this.figure.head.rotation.y = this.gaze.update(companion, this.heading, watched, step, !reduced);
  }

  private shine(companion: CompanionRecord): void {
    const { materials, halo } = this;
    const here = presence(companion);
    // Solid materials go back to opaque at full presence; below that the opacity never sinks under
    // `faintest`, so 0.03 is shown as 0.08.
    for (const material of materials) {
      material.transparent = here < 1;
      material.opacity = Math.max(modelConfig.faintest, here);
    }
    materials[finish.glow].emissiveIntensity = companion.action ? glowIntensity.attacking : glowIntensity.calm;
    // The halo hangs on the root and not on the body, so it has to be moved here, and it stays
    // near the ground while he hovers.
    halo.position.set(companion.x, haloConfig.height, companion.z);
    halo.scale.setScalar(companion.phase === "active" ? haloConfig.narrow : haloConfig.wide);
    // Ranges from 0.12 when he is absent to 0.27 when he is fully there.
    halo.material.opacity = haloConfig.opacity + haloConfig.gain * here;
  }
}
