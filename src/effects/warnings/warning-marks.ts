import { Color, type Object3D } from "three";
import { armoredConfig } from "../../combat/enemies/damage";
import type { Enemy } from "../../combat/enemies/enemy";
import { blindSideCone, exposedBonus, exposedFraction, hasBlindSide } from "../../combat/enemies/exposure";
import {
  chargeLaneLength,
  type EnemyIntent,
  intentWindupProgress,
  isSummonInterrupted,
  isSummonWindup,
  shelfKickConfig,
  silencedRingColor,
  telegraphRadius,
} from "../../combat/enemies/intents";
import { type Point, planarDistance } from "../../core/geometry";
import { enemyKindTable } from "../../core/tables";
import { poseAt } from "../../drawing/pools/instance-pool";
import { flatQuad, flatRing, markPool } from "../../drawing/shapes/ground-shapes";
import { warningColour } from "./warning-looks";
import { chargeArrowGeometry, flatArc } from "./warning-shapes";

// Metres; `scale` is times the kind's size.
const entranceMark = { y: 0.085, seconds: 1.2, scale: 1.05, growth: 0.6, stillScale: 1.2, fading: 0.5 } as const;
const wardenMark = { y: 0.08, radius: 2.5 } as const;
const kickMark = { y: 0.08, color: 0xff4949, light: 0.75, rise: 0.4 } as const;
const laneMark = { y: 0.065, scale: 0.9, shortest: 0.05 } as const;
const arrowMark = { y: 0.08, count: 4, length: 0.8, growth: 0.3, laneShare: 1 / 6, light: 0.75, rise: 0.35 } as const;
const areaMark = { y: 0.07, discY: 0.058, summonRadius: 3 } as const;
const blindSideMark = { y: 0.09, scale: 1.15 } as const;
const silencedMark = { y: 0.075, radius: 1.5 } as const;
const guardMark = { y: 0.08, scale: 1.12, color: 0xffd080 } as const;
const openingMark = { y: 0.075, discY: 0.06, scale: 0.88 } as const;

const tint = new Color();

function lit(color: number, light: number): Color {
  return tint.setHex(color).multiplyScalar(light);
}

function around({ x, z }: Point, y: number, radius: number, heading = 0): Object3D {
  const pose = poseAt(x, y, z, radius);
  pose.rotation.y = heading;
  return pose;
}

function ahead(from: Point, heading: number, distance: number, y: number, width: number, length: number): Object3D {
  const pose = poseAt(
    from.x + Math.sin(heading) * distance,
    y,
    from.z + Math.cos(heading) * distance,
    width,
    1,
    length,
  );
  pose.rotation.y = heading;
  return pose;
}

function sizeOf({ kind }: Enemy): number {
  return enemyKindTable[kind].size;
}

/** What the special enemies paint on the street: where an attack will land, and where they are open to one. */
export class WarningMarks {
  readonly lanes = markPool("", flatQuad(), 16, 0.28);
  readonly countdowns = markPool("", flatRing(0, 48), 32, 0.17);
  readonly kicks = markPool("shelf-kick-cones", flatArc(0, 32, shelfKickConfig.halfAngle), 4, 0.38);
  readonly entranceRings = markPool("", flatRing(0.82, 32), 8, 0.55);
  readonly rings = markPool("", flatRing(0.93, 48), 32, 0.85);
  readonly arrows = markPool("", chargeArrowGeometry(), 64, 0.84);
  readonly guards = markPool("shield-facing-arcs", flatArc(0.9, 24, armoredConfig.halfAngle), 8, 0.8);
  readonly blindSides = markPool("cycler-blind-side", flatArc(0.91, 24, blindSideCone.halfAngle), 1, 0.9);
  private readonly pools = [
    this.lanes,
    this.countdowns,
    this.kicks,
    this.entranceRings,
    this.rings,
    this.arrows,
    this.guards,
    this.blindSides,
  ];
  readonly meshes = this.pools.map(({ mesh }) => mesh);
  openings = 0;
  silencedCount = 0;

  begin(): void {
    for (const pool of this.pools) pool.begin();
    this.openings = this.silencedCount = 0;
  }

  end(): void {
    for (const pool of this.pools) pool.end();
  }

  /** The flash of an enemy that was first seen `age` seconds ago. */
  entrance(enemy: Enemy, age: number, reduced: boolean): void {
    const { y, seconds, scale, growth, stillScale, fading } = entranceMark;
    if (age >= seconds) return;
    const radius = sizeOf(enemy) * (reduced ? stillScale : scale + growth * age);
    this.entranceRings.add(around(enemy, y, radius), lit(warningColour(enemy), 1 - fading * age));
  }

  warden(enemy: Enemy): void {
    this.rings.add(around(enemy, wardenMark.y, wardenMark.radius), warningColour(enemy));
  }

  /** The ground that the enemy's attack is about to cover. */
  telegraph(enemy: Enemy): void {
    const { intent } = enemy;
    if (!intent || intent.phase === "recover") return;
    const progress = intentWindupProgress(intent);
    if (intent.kind === "kick") this.kickCone(enemy, intent, progress);
    else if (intent.kind === "charge") this.chargeLane(enemy, intent, progress);
    else this.strikeArea(enemy, intent, progress);
  }

  /** Where the enemy is shielded or weak. */
  stance(enemy: Enemy, hero: Point): void {
    const distance = planarDistance(enemy, hero);
    if (hasBlindSide(enemy) && distance <= blindSideCone.range) {
      const { y, scale } = blindSideMark;
      this.blindSides.add(around(enemy, y, scale * sizeOf(enemy), enemy.intent.heading + Math.PI), exposedBonus.color);
    }
    if (isSummonInterrupted(enemy)) {
      if (this.rings.add(around(enemy, silencedMark.y, silencedMark.radius), silencedRingColor)) this.silencedCount++;
    }
    if (enemy.kind === "armored" && distance <= armoredConfig.shownWithin) {
      this.guards.add(around(enemy, guardMark.y, guardMark.scale * sizeOf(enemy), enemy.angle), guardMark.color);
    }
    this.opening(enemy);
  }

  private kickCone(enemy: Enemy, { heading }: EnemyIntent, progress: number): void {
    const { y, color, light, rise } = kickMark;
    this.kicks.add(around(enemy, y, shelfKickConfig.range, heading), lit(color, light + rise * progress));
  }

  private chargeLane(enemy: Enemy, intent: EnemyIntent, progress: number): void {
    const { heading } = intent;
    const reach = chargeLaneLength(intent);
    if (reach < laneMark.shortest) return;
    const color = warningColour(enemy);
    const lane = ahead(enemy, heading, reach / 2, laneMark.y, laneMark.scale * sizeOf(enemy), reach);
    if (!this.lanes.add(lane, color)) return;
    const { y, count, length, growth, laneShare, light, rise } = arrowMark;
    const arrowLength = Math.min(length + growth * progress, reach * laneShare);
    const glow = lit(color, light + rise * progress);
    for (let arrow = 1; arrow <= count; arrow++) {
      this.arrows.add(ahead(enemy, heading, (reach * arrow) / (count + 1), y, 1, arrowLength), glow);
    }
  }

  /** The disc's area, not its radius, keeps time with the wind-up. */
  private strikeArea(enemy: Enemy, intent: EnemyIntent, progress: number): void {
    const summoning = intent.kind === "summon";
    const centre = summoning ? enemy : intent;
    const radius = summoning ? areaMark.summonRadius : telegraphRadius(enemy);
    const color = warningColour(enemy);
    if (!this.rings.add(around(centre, areaMark.y, radius), color)) return;
    if (summoning && !isSummonWindup(enemy)) return;
    this.countdowns.add(around(centre, areaMark.discY, radius * Math.sqrt(progress)), color);
  }

  private opening(enemy: Enemy): void {
    const left = exposedFraction(enemy);
    if (left <= 0 || this.countdowns.count >= this.countdowns.capacity) return;
    const radius = openingMark.scale * sizeOf(enemy);
    if (!this.rings.add(around(enemy, openingMark.y, radius), exposedBonus.color)) return;
    this.countdowns.add(around(enemy, openingMark.discY, radius * Math.sqrt(left)), exposedBonus.color);
    this.openings++;
  }
}
