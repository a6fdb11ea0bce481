import { MathUtils } from "three";
import { bearingTo, pointAlong } from "../combat/bearings";
import { angleDifference, type Point, planarDistance } from "../core/run-state";
import { cameraOffset } from "../scene/street-camera";
import type { DangerZones } from "./danger-zones";
import { Clearing, clearingGlsl } from "./kit/clearing";
import { effectMaterial } from "./kit/effect-shader";
import { flatQuad } from "./kit/ground-shapes";
import { InstancePool, poseAt } from "./kit/instance-pool";
import { safeStep } from "./kit/time-step";

export const trailConfig = {
  shortest: 2.4,
  longest: 5,
  upScreen: 3.6,
  height: 0.06,
  color: 0xffc783,
  opacity: 0.95,
} as const; // m
const pieces = { head: 1.8, headWidth: 1.2, dot: 0.42, dots: 9, gap: 0.8, clear: 1.3 } as const; // m
const easing = { fade: 14, turn: 10, stretch: 6, faintest: 0.02, widestTurn: 0.8 } as const; // 1/s; a share; rad

const towardsCamera = Math.atan2(cameraOffset.x, cameraOffset.z);

const trailShader = {
  glowing: true,
  varyings: "varying vec2 vPiece; varying vec3 vSeen;",
  vertex: /* glsl */ `
    attribute vec2 piece; // 1 for the head, opacity
    vec4 place() {
      vPiece = piece;
      vSeen = placed().xyz;
      return placed();
    }`,
  fragment: /* glsl */ `
    ${clearingGlsl}
    vec4 shade() {
      vec2 p = centred();
      float head = max(0.88 * abs(p.x) - 0.47 * p.y - 0.45, 0.88 * p.y - 0.47 * abs(p.x) - 0.44);
      float outside = mix(0.4 * (length(p) - 0.95), head, vPiece.x);
      float blur = fwidth(outside);
      float opacity = vPiece.y * fall(-blur, 0.0, outside) * fall(0.7, 1.0, overClearing(vSeen));
      return vec4(mix(vec3(0.01), vTint, fall(-blur, 0.0, outside + 0.08)), opacity);
    }`,
};

/** A dotted line with an arrow at its end, from the hero towards the tracked objective. No crowd hides it. */
export class WayTrail {
  private readonly clearing = new Clearing();
  readonly pieces = new InstancePool({
    name: "way-trail",
    geometry: flatQuad(),
    material: Object.assign(effectMaterial({ ...trailShader, uniforms: { clearing: this.clearing } }), {
      depthTest: false,
    }),
    capacity: pieces.dots + 1,
    tinted: true,
    buffers: { piece: 2 },
  });
  readonly mesh = this.pieces.mesh;
  private heading = 0;
  private length = 0;
  private shown = 0;

  /** It fades away without a next point, and while it would lead through danger. */
  update(hero: Point, next: Point | undefined, danger: Pick<DangerZones, "covers">, dt: number): void {
    const step = safeStep(dt);
    if (next) this.aim(hero, next, step);
    this.shown = MathUtils.damp(this.shown, next && this.isSafe(hero, danger) ? 1 : 0, easing.fade, step);
    this.clearing.moveTo(hero.x, hero.z);
    this.pieces.begin();
    if (this.shown > easing.faintest) {
      this.lay(hero, this.length, true);
      for (let out = this.length - pieces.gap; out > pieces.clear; out -= pieces.gap) this.lay(hero, out, false);
    }
    this.pieces.end();
  }

  clear(): void {
    this.shown = 0;
    this.pieces.clear();
  }

  private aim(hero: Point, next: Point, dt: number): void {
    const bearing = bearingTo(hero, next);
    // Up the screen it is foreshortened, and has to reach past the arrowhead over him.
    const longest = trailConfig.longest + trailConfig.upScreen * Math.max(0, -Math.cos(bearing - towardsCamera));
    const length = MathUtils.clamp(planarDistance(hero, next) - pieces.head, trailConfig.shortest, longest);
    const turn = angleDifference(bearing, this.heading);
    // A sweep to a new objective would point at wrong places on its way.
    const eased = this.shown > easing.faintest && Math.abs(turn) < easing.widestTurn ? dt : Infinity;
    this.heading += MathUtils.damp(0, turn, easing.turn, eased);
    this.length = MathUtils.damp(this.length, length, easing.stretch, eased);
  }

  private isSafe(hero: Point, danger: Pick<DangerZones, "covers">): boolean {
    for (let out = this.length; out > 0; out -= pieces.gap)
      if (danger.covers(pointAlong(hero, this.heading, out))) return false;
    return true;
  }

  private lay({ x, z }: Point, out: number, isHead: boolean): void {
    const pose = poseAt(
      x,
      trailConfig.height,
      z,
      isHead ? pieces.headWidth : pieces.dot,
      1,
      isHead ? pieces.head : pieces.dot,
    );
    if (!this.pieces.add(pose.rotateY(this.heading).translateZ(out), trailConfig.color)) return;
    this.pieces.write("piece", Number(isHead), this.shown * trailConfig.opacity);
  }
}
