import { EqualStencilFunc, InvertStencilOp } from "three";
import { distanceAhead, distanceAside } from "../combat/bearings";
import { bossArrivalConfig } from "../combat/boss";
import { chargeHitReach } from "../combat/charge";
import type { Enemy } from "../combat/enemy";
import { fuelDrumConfig } from "../combat/fuel-drums";
import type { HazardSite } from "../combat/hazard-sites";
import { chargeLaneLength, shelfKickConfig, telegraphRadius } from "../combat/intents";
import { clampNumber, type Point, type RunState } from "../core/run-state";
import { effectMaterial } from "./kit/effect-shader";
import { flatQuad } from "./kit/ground-shapes";
import { drawOrder, InstancePool, poseAt } from "./kit/instance-pool";
import { makeSlots } from "./kit/slots";

const zoneConfig = { capacity: 48, height: 0.05, stripe: 0.62 } as const; // m

/** A zone is all ground within `margin` of a stretch along its z axis, and within `halfAngle` of that axis. */
const zoneShader = {
  glowing: true,
  varyings: "varying vec2 vOnZone; varying vec2 vGround; varying vec3 vShape;",
  vertex: /* glsl */ `
    attribute vec3 shape; // margin, half the stretch, half angle
    vec4 place() {
      vShape = shape;
      vOnZone = position.xz * vec2(shape.x, shape.x + shape.y);
      vGround = (instanceMatrix * vec4(position, 1.0)).xz;
      return placed();
    }`,
  fragment: /* glsl */ `
    const vec3 red = vec3(1.0, 0.035, 0.025);
    float metresInside() {
      float inside = vShape.x - length(vec2(vOnZone.x, max(0.0, abs(vOnZone.y) - vShape.y)));
      return vShape.z == 0.0 ? inside : min(inside, vOnZone.y * sin(vShape.z) - abs(vOnZone.x) * cos(vShape.z));
    }
    vec4 shade() {
      float inside = metresInside();
      float across = (vGround.x + 0.35 * vGround.y) / ${zoneConfig.stripe};
      float blur = 2.0 * fwidth(across);
      float stripe = smoothstep(0.5 - blur, 0.5 + blur, abs(2.0 * fract(across) - 1.0));
      float band = fall(0.0, 0.04, inside - 0.3 - 0.08 * vShape.x);
      vec4 field = vec4(red, mix(0.1, 0.38, stripe) * mix(0.45, 1.0, fall(1.5, 4.0, inside)));
      vec4 paint = mix(field, mix(vec4(0.03, 0.0, 0.0, 0.45), vec4(red, 0.85), stripe), band);
      return vec4(paint.rgb, paint.a * smoothstep(0.0, fwidth(inside), inside));
    }`,
};

/** Only on pixels that nothing has claimed: zones that overlap are no redder than one, and the hero's ring stays clear. */
const paintedOnce = {
  stencilWrite: true,
  stencilRef: 0,
  stencilFunc: EqualStencilFunc,
  stencilZPass: InvertStencilOp,
};

/** Red stripes on all ground that is about to hurt the hero, and on no other. */
export class DangerZones {
  readonly zones = new InstancePool({
    name: "danger-zones",
    geometry: flatQuad(2, 2),
    material: Object.assign(effectMaterial(zoneShader), paintedOnce),
    capacity: zoneConfig.capacity,
    order: drawOrder.danger,
    buffers: { shape: 3 },
  });
  readonly mesh = this.zones.mesh;
  private readonly shapes = makeSlots(zoneConfig.capacity, () => ({
    x: 0,
    z: 0,
    margin: 0,
    heading: 0,
    stretch: 0,
    halfAngle: 0,
  }));

  update(run: RunState | undefined, hazardSites: readonly HazardSite[]): void {
    this.zones.begin();
    if (run) {
      this.markFuel(run, hazardSites);
      for (const enemy of run.zombies) if (enemy.hp > 0) this.markAttacks(enemy, run.player.vehicle !== null);
    }
    this.zones.end();
  }

  covers(point: Point): boolean {
    for (let index = 0; index < this.zones.count; index++) {
      const zone = this.shapes[index];
      const ahead = distanceAhead(zone, zone.heading, point);
      const aside = distanceAside(zone, zone.heading, point);
      if (zone.halfAngle > 0 && Math.atan2(aside, ahead) > zone.halfAngle) continue;
      if (Math.hypot(aside, ahead - clampNumber(ahead, 0, zone.stretch)) < zone.margin) return true;
    }
    return false;
  }

  private markFuel({ fuelDrums, scenery }: RunState, hazardSites: readonly HazardSite[]): void {
    if (fuelDrums) for (const drum of fuelDrums) if (drum.phase === "burning") this.mark(drum, fuelDrumConfig.radius);
    for (const site of hazardSites) {
      if (site.kind !== "wreck") continue;
      if (scenery?.props.some(({ id, fuse, spent }) => id === site.id && fuse > 0 && !spent))
        this.mark(site, site.radius);
    }
  }

  private markAttacks(enemy: Enemy, riding: boolean): void {
    const { intent, aftershock } = enemy;
    if (aftershock) this.mark(aftershock, bossArrivalConfig.radius);
    if (!intent || intent.phase === "recover" || intent.kind === "summon") return;
    if (intent.kind === "kick") this.mark(enemy, shelfKickConfig.range, intent.heading, 0, shelfKickConfig.halfAngle);
    else if (intent.kind !== "charge") this.mark(intent, telegraphRadius(enemy));
    else this.mark(enemy, chargeHitReach(enemy, riding), intent.heading, chargeLaneLength(intent));
  }

  private mark({ x, z }: Point, margin: number, heading = 0, stretch = 0, halfAngle = 0): void {
    const pose = poseAt(x, zoneConfig.height, z, margin, 1, margin + stretch / 2);
    if (!this.zones.add(pose.rotateY(heading).translateZ(stretch / 2))) return;
    this.zones.write("shape", margin, stretch / 2, halfAngle);
    Object.assign(this.shapes[this.zones.count - 1], { x, z, margin, heading, stretch, halfAngle });
  }
}
