import { BoxGeometry, Group } from "three";
import { type BossArrival, bossArrivalConfig } from "../../combat/enemies/boss";
import type { Enemy } from "../../combat/enemies/enemy";
import { clampNumber } from "../../core/geometry";
import { poseAt } from "../../drawing/pools/instance-pool";
import { flatRing, markPool } from "../../drawing/shapes/ground-shapes";

const markConfig = { capacity: 2, ringHeight: 0.095, fillHeight: 0.09, firstFill: 0.15 } as const; // m, share
const tickConfig = { count: 8, outside: 0.3, y: 0.12, width: 0.09, length: 0.6, height: 0.08, growth: 0.1 } as const; // m
const arrivalMark = { radius: 2.6, color: 0xf08b67 } as const; // m
const aftershockColor = 0xffbc61;

/** Where the boss is about to arrive, and where its aftershock will hit. */
export class FinaleWarnings {
  readonly root = new Group();
  readonly rings = markPool("finale-rings", flatRing(0.96, 64), markConfig.capacity, 0.85);
  readonly fills = markPool("finale-fills", flatRing(0, 48), markConfig.capacity, 0.12);
  readonly ticks = markPool("finale-ticks", new BoxGeometry(), markConfig.capacity * tickConfig.count, 0.8);
  private readonly batches = [this.rings, this.fills, this.ticks];

  constructor() {
    this.root.name = "district-finale-warnings";
    for (const batch of this.batches) this.root.add(batch.mesh);
  }

  update(arrival: BossArrival | undefined, enemies: readonly Enemy[], reduced = false): void {
    this.clear();
    if (arrival) {
      const progress = 1 - arrival.time / bossArrivalConfig.arrival;
      this.mark(arrival.x, arrival.z, arrivalMark.radius, progress, arrivalMark.color, reduced);
    }
    for (const { kind, hp, aftershock } of enemies) {
      if (kind !== "boss" || hp <= 0 || !aftershock) continue;
      const progress = 1 - aftershock.time / bossArrivalConfig.aftershock;
      this.mark(aftershock.x, aftershock.z, bossArrivalConfig.radius, progress, aftershockColor, reduced);
    }
    for (const batch of this.batches) batch.end();
  }

  clear(): void {
    for (const batch of this.batches) batch.clear();
  }

  dispose(): void {
    for (const batch of this.batches) batch.dispose();
  }

  diagnostics() {
    return { warnings: this.rings.count, marks: this.ticks.count, batches: this.batches.length };
  }

  /** A ring with ticks, which a disc fills as the countdown runs. */
  private mark(x: number, z: number, radius: number, progress: number, color: number, reduced: boolean): void {
    const { ringHeight, fillHeight, firstFill } = markConfig;
    if (!this.rings.add(poseAt(x, ringHeight, z, radius), color)) return;
    const run = clampNumber(progress, 0, 1);
    this.fills.add(poseAt(x, fillHeight, z, radius * (firstFill + (1 - firstFill) * run)), color);

    const { count, outside, y, width, length, height, growth } = tickConfig;
    for (let index = 0; index < count; index++) {
      const tick = poseAt(x, y, z, width, reduced ? height : height + growth * run, length);
      this.ticks.add(tick.rotateY((2 * Math.PI * index) / count).translateZ(radius + outside), color);
    }
  }
}
