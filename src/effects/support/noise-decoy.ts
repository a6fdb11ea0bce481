import { CylinderGeometry, Group, Mesh, MeshStandardMaterial } from "three";
import { type Distraction, decoyConfig } from "../../combat/support/decoy";
import { quarterTurn, upTo } from "../../drawing/measures";
import { drawOrder } from "../../drawing/pools/instance-pool";
import { flatRing, signMaterial } from "../../drawing/shapes/ground-shapes";
import { type Arc, pointOnArc } from "../weapons/thrown";

const canArc: Arc = { start: 1.17, end: 0.12, bulge: 1.8 };
const canTumble = 7; // rad over the flight
const noiseConfig = {
  rings: 3,
  color: 0x77dedb,
  rate: 0.65, // cycles a second
  smallest: 0.4, // m
  spread: 4.5, // m
  height: 0.055, // m
  stacking: 0.003, // m
  opacity: 0.55,
  calmOpacity: 0.25,
  calmSpacing: 0.28, // of a cycle
} as const;

/** The thrown can, and the noise that spreads from it once it has landed. */
export class ThrownNoiseDecoy {
  readonly root = new Group();
  readonly can = new Mesh(
    new CylinderGeometry(0.1, 0.09, 0.23, 12),
    new MeshStandardMaterial({ color: 0xcac5a4, metalness: 0.7, roughness: 0.4 }),
  );
  readonly rings = upTo(noiseConfig.rings).map(() => new Mesh(flatRing(0.92, 36), signMaterial(0, noiseConfig.color)));

  constructor() {
    this.root.name = "thrown-noise-decoy";
    this.root.visible = false;
    this.root.add(this.can, ...this.rings);
    for (const ring of this.rings) ring.renderOrder = drawOrder.signs;
  }

  update(decoy: Distraction | undefined, reduced: boolean): void {
    const { flight, duration } = decoyConfig;
    this.root.visible = decoy !== undefined && decoy.age < flight + duration;
    if (!decoy || !this.root.visible) return;
    const flown = Math.min(1, decoy.age / flight);
    pointOnArc(decoy, canArc, flown, this.can.position);
    this.can.rotation.z = flown < 1 && !reduced ? canTumble * flown : quarterTurn;
    for (let index = 0; index < this.rings.length; index++) this.spreadRing(index, decoy, reduced);
  }

  private spreadRing(index: number, { age, x, z }: Distraction, reduced: boolean): void {
    const { rings, rate, smallest, spread, height, stacking, opacity, calmOpacity, calmSpacing } = noiseConfig;
    const ring = this.rings[index];
    const ringing = age - decoyConfig.flight;
    const phase = reduced ? calmSpacing * index : (ringing * rate + index / rings) % 1;
    ring.visible = ringing >= 0;
    ring.position.set(x, height + stacking * index, z);
    ring.scale.setScalar(smallest + spread * phase);
    ring.material.opacity = reduced ? calmOpacity : opacity * (1 - phase);
  }
}
