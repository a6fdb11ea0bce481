import { CylinderGeometry, Mesh, MeshBasicMaterial, Object3D, Vector3 } from "three";
import {
  type CompanionAction,
  type CompanionAttack,
  type CompanionRecord,
  companionConfig,
} from "../../combat/companion/companion";
import type { Point } from "../../core/geometry";
import { drawOrder, InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { flatRing, markMaterial } from "../../drawing/shapes/ground-shapes";

interface StrikeLook {
  flash: number; // s
  color: number;
  pieces: number; // of the line to each target
  width: number;
  ring?: number; // m
}

const mint = 0x91ffde;
const strikeLooks: Record<CompanionAttack, StrikeLook> = {
  laser: { flash: 0.3, color: mint, pieces: 1, width: 1 },
  ram: { flash: 0.3, color: mint, pieces: 1, width: 2 },
  shock: { flash: 0.3, color: mint, pieces: 4, width: 1, ring: 4.8 },
  jam: { flash: 0.8, color: 0xc9efff, pieces: 4, width: 1, ring: 9 },
};
const aimLooks = {
  plain: { color: mint, ring: 0.65, ringOpacity: 0.35, beamOpacity: 0.25 },
  linked: { color: 0xffda7c, ring: 1.15, ringOpacity: 0.8, beamOpacity: 0.65 },
} as const;

const boltConfig = { capacity: 12, radius: 0.025, height: 1.35, zigzag: 0.3, kinks: 17, fadeRate: 5 } as const; // m, rad, 1/s
const beamConfig = { height: 1.1, width: 0.4 } as const; // m, share of a bolt's
const pulseConfig = { height: 0.16, opacity: 0.7, brightestWave: 0.65 } as const;

const start = new Vector3();
const end = new Vector3();
const direction = new Vector3();

/** One of his rings of light on the ground, 1 m in radius. */
export function lightRing(color: number, opacity: number) {
  const ring = new Mesh(flatRing(0.84, 40), markMaterial(opacity, color));
  ring.material.toneMapped = false;
  ring.renderOrder = drawOrder.signs;
  return ring;
}

/** The light of his attacks: the aiming beam of a wind-up, then bolts and a spreading ring. */
export class CompanionStrikes {
  readonly pulse = lightRing(mint, pulseConfig.opacity);
  readonly segments = new InstancePool({
    geometry: new CylinderGeometry(boltConfig.radius, boltConfig.radius, 1, 5),
    material: new MeshBasicMaterial({ color: mint, transparent: true, depthWrite: false, toneMapped: false }),
    capacity: boltConfig.capacity,
    order: drawOrder.light,
  });
  private mode: CompanionAttack = "laser";
  private flash = 0; // seconds left
  private readonly from = new Vector3();
  private readonly targets = Array.from({ length: companionConfig.maxHits }, () => new Vector3());
  private targetCount = 0;

  strike(mode: CompanionAttack, from: Point, targets: readonly Point[]): void {
    this.mode = mode;
    this.flash = strikeLooks[mode].flash;
    this.from.set(from.x, boltConfig.height, from.z);
    this.targetCount = Math.min(targets.length, this.targets.length);
    for (let index = 0; index < this.targetCount; index++) {
      this.targets[index].set(targets[index].x, boltConfig.height, targets[index].z);
    }
  }

  update(companion: CompanionRecord, step: number, reduced: boolean): void {
    this.flash = Math.max(0, this.flash - step);
    this.pulse.visible = false;
    this.segments.begin();
    if (this.flash > 0) this.drawStrike(reduced);
    else if (companion.action) this.drawAim(companion, companion.action);
    this.segments.end();
  }

  clear(): void {
    this.flash = this.targetCount = 0;
    this.pulse.visible = false;
    this.segments.clear();
  }

  private drawStrike(reduced: boolean): void {
    const { flash, color, pieces, width, ring } = strikeLooks[this.mode];
    const spread = reduced ? 1 : 1 - this.flash / flash;
    if (ring) this.showPulse(this.from, ring * spread, color, Math.min(pulseConfig.brightestWave, this.flash));
    this.tintSegments(color, Math.min(1, boltConfig.fadeRate * this.flash));
    for (let index = 0; index < this.targetCount; index++) {
      end.copy(this.from);
      for (let piece = 1; piece <= pieces; piece++) {
        start.copy(end);
        end.lerpVectors(this.from, this.targets[index], piece / pieces);
        if (piece < pieces && !reduced) end.z += boltConfig.zigzag * Math.sin((boltConfig.kinks * piece) / pieces);
        this.addSegment(width, 1);
      }
    }
  }

  private drawAim(companion: Point, action: CompanionAction): void {
    const look = action.linked ? aimLooks.linked : aimLooks.plain;
    this.showPulse(action, look.ring, look.color, look.ringOpacity);
    this.tintSegments(look.color, look.beamOpacity);
    start.set(companion.x, beamConfig.height, companion.z);
    end.set(action.x, beamConfig.height, action.z);
    this.addSegment(beamConfig.width, beamConfig.width);
  }

  private showPulse(at: Point, radius: number, color: number, opacity: number): void {
    const { pulse } = this;
    pulse.visible = true;
    pulse.position.set(at.x, pulseConfig.height, at.z);
    pulse.scale.setScalar(radius);
    pulse.material.color.setHex(color);
    pulse.material.opacity = opacity;
  }

  private tintSegments(color: number, opacity: number): void {
    const { material } = this.segments.mesh;
    material.color.setHex(color);
    material.opacity = opacity;
  }

  /** From `start` to `end`. */
  private addSegment(width: number, depth: number): void {
    const pose = poseAt(0, 0, 0, width, start.distanceTo(end), depth);
    pose.position.lerpVectors(start, end, 0.5);
    pose.quaternion.setFromUnitVectors(Object3D.DEFAULT_UP, direction.subVectors(end, start).normalize());
    this.segments.add(pose);
  }
}
