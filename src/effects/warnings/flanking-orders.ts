import { CylinderGeometry, Group, Vector3 } from "three";
import type { Enemy } from "../../combat/enemies/enemy";
import { type FlankOrder, flankOrderConfig } from "../../combat/enemies/entourage";
import { bearingTo, planarDistance } from "../../core/geometry";
import { poseAt } from "../../drawing/pools/instance-pool";
import { flatPolygon, flatRing, markPool } from "../../drawing/shapes/ground-shapes";
import { layBetween } from "../../drawing/shapes/solids";

const { limit, lead, duration, color } = flankOrderConfig;
const linkConfig = { height: 1.4, radius: 0.035 } as const; // m
const ringConfig = { height: 0.1, swing: 0.1, rate: 5 } as const; // m, share, rad/s
const arrowConfig = { count: 3, height: 0.105, width: 0.7, longest: 0.8 } as const; // m, scales
// biome-ignore format: across and forward
const chevron = [[-0.35, -0.3], [0, 0.15], [0.35, -0.3], [0.35, -0.04], [0, 0.42], [-0.35, -0.04]] as const;

const from = new Vector3();
const to = new Vector3();

function isLivingWarden({ kind, hp }: Enemy): boolean {
  return kind === "founder" && hp > 0;
}

/** Whom the Warden has sent round the hero's flanks, and where to. */
export class WardenFlankingOrders {
  readonly root = new Group();
  readonly links = markPool("flank-order-links", new CylinderGeometry(1, 1, 1, 4), limit, 0.5);
  readonly arrows = markPool("flank-order-arrows", flatPolygon(chevron), limit * arrowConfig.count, 0.85);
  readonly rings = markPool("flank-order-rings", flatRing(0.86, 24), limit, 0.85);
  private readonly batches = [this.links, this.arrows, this.rings];

  constructor() {
    this.root.name = "warden-flanking-orders";
    for (const batch of this.batches) this.root.add(batch.mesh);
  }

  update(enemies: readonly Enemy[], reduced = false): void {
    this.clear();
    const warden = enemies.find(isLivingWarden);
    if (!warden) return;
    for (const enemy of enemies) {
      const { hp, order } = enemy;
      if (hp <= 0 || order?.commander !== warden.id || order.time <= 0) continue;
      if (order.time > duration) this.addLink(warden, enemy);
      this.addOrder(enemy, order, reduced);
      if (this.rings.count === limit) break;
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
    const { links, arrows, rings, batches } = this;
    return { links: links.count, arrows: arrows.count, ordered: rings.count, batches: batches.length };
  }

  private addLink(warden: Enemy, enemy: Enemy): void {
    const { height, radius } = linkConfig;
    const rod = poseAt(0, 0, 0, radius);
    rod.scale.y = layBetween(rod, from.set(warden.x, height, warden.z), to.set(enemy.x, height, enemy.z));
    this.links.add(rod, color);
  }

  private addOrder(enemy: Enemy, order: FlankOrder, reduced: boolean): void {
    const age = duration + lead - order.time;
    const fade = Math.min(1, order.time);
    const pulse = reduced ? 1 : 1 - ringConfig.swing * (1 - Math.sin(ringConfig.rate * age));
    this.rings.add(poseAt(enemy.x, ringConfig.height, enemy.z, pulse * fade), color);

    const { count, height, width, longest } = arrowConfig;
    const gap = planarDistance(enemy, order) / (count + 1);
    const arrow = poseAt(enemy.x, height, enemy.z, width * fade, 1, Math.min(longest, gap) * fade);
    arrow.rotateY(bearingTo(enemy, order));
    for (let index = 0; index < count; index++) this.arrows.add(arrow.translateZ(gap), color);
  }
}
