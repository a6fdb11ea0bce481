import { Vector3 } from "three";
import type { Enemy } from "../../combat/enemies/enemy";
import type { CombatBeat } from "../../combat/hero/finishers";
import { clampNumber, type Point, planarDistance } from "../../core/geometry";
import type { SpacePoint } from "../../core/services/graphics";
import { enemyKindTable, isHostile } from "../../core/tables";
import type { Sightlines } from "./camera-lift";

// Lengths are metres; a zoom below 1 shows more of the street.
const framingConfig = {
  vehicleZoom: 0.86,
  divine: { zoom: 0.62, height: 0.7 },
  gunship: { zoom: 0.74, within: 7.2, highest: 8, pull: 1.8, radius: 2.4 },
  striker: { zoom: 0.8, within: 30, pull: 0.12, radius: 4 },
  rescue: { zoom: 0.78, within: 14, pull: 0.18, mostPull: 2, height: 2.6, radius: 3.1, threatWithin: 5 },
  large: { size: 1.5, within: 11 },
  enemy: { within: 4.5, pull: 0.18, mostPull: 1.05, closeWithin: 5, closeZoom: 1.08, farZoom: 0.94 },
  body: { height: 2.2, bossHeight: 2.4, finishedHeight: 1.8, radius: 0.65 }, // times the kind's size
  throng: { count: 18, within: 10, zoom: 0.86 },
  beat: { pull: 0.35, zoom: 0.55 },
} as const;

/** What the camera knows of the street; a position is there only while its thing is shown. */
export interface CameraContext extends Sightlines {
  zombies: readonly Enemy[];
  helicopter?: SpacePoint;
  plane?: SpacePoint;
  rescueCraft?: Point;
  divine: boolean;
  beat?: CombatBeat;
  health: number;
  vehicleStable: boolean;
}

export type SubjectKind = "enemy" | "giant" | "rescue" | "gunship" | "striker";

/** What the picture should hold beside the hero. One plan is filled anew in every frame. */
export class FramingPlan {
  zoom = 1;
  readonly offset = new Vector3(); // of the focus from the hero
  subject: SubjectKind | undefined;
  readonly subjectTop = new Vector3();
  subjectRadius = 0;

  start(zoom: number): void {
    this.zoom = zoom;
    this.offset.set(0, 0, 0);
    this.subject = undefined;
  }

  /** Takes a subject, and moves the focus a share of the way from the hero to it. */
  frame(subject: SubjectKind, at: Point, height: number, radius: number, hero: Point, share: number): void {
    this.subject = subject;
    this.subjectTop.set(at.x, height, at.z);
    this.subjectRadius = radius;
    this.offset.set((at.x - hero.x) * share, 0, (at.z - hero.z) * share);
  }
}

export function baseZoom(inVehicle: boolean): number {
  return inVehicle ? framingConfig.vehicleZoom : 1;
}

/** Whether an infected is within `reach`, or winds up an attack within `windupReach`. */
export function isThreatened(hero: Point, enemies: readonly Enemy[], reach: number, windupReach = Infinity): boolean {
  return enemies.some(
    (enemy) =>
      isHostile(enemy) && planarDistance(enemy, hero) < (enemy.intent?.phase === "windup" ? windupReach : reach),
  );
}

function nearestLiving(hero: Point, enemies: readonly Enemy[], within: number, leastSize = 0): Enemy | undefined {
  let nearest: Enemy | undefined;
  let reach = within;
  for (const enemy of enemies) {
    if (enemy.hp <= 0 || enemyKindTable[enemy.kind].size < leastSize) continue;
    const distance = planarDistance(enemy, hero);
    if (distance >= reach) continue;
    reach = distance;
    nearest = enemy;
  }
  return nearest;
}

function isThronged(hero: Point, enemies: readonly Enemy[]): boolean {
  const { within, count } = framingConfig.throng;
  let near = 0;
  for (const enemy of enemies) {
    if (enemy.hp > 0 && planarDistance(enemy, hero) < within) near++;
    if (near >= count) return true;
  }
  return false;
}

/** The gunship is held only while it is near and low: for a climbing one, the view would widen to the world's end. */
function frameAircraft(plan: FramingPlan, hero: Point, { helicopter, plane }: CameraContext): void {
  const { gunship, striker } = framingConfig;
  plan.zoom = Math.min(plan.zoom, helicopter ? gunship.zoom : striker.zoom);
  if (helicopter) {
    const distance = planarDistance(helicopter, hero);
    if (distance >= gunship.within) return;
    const share = gunship.pull / Math.max(1, distance);
    plan.frame("gunship", helicopter, Math.min(helicopter.y, gunship.highest), gunship.radius, hero, share);
  } else if (plane && planarDistance(plane, hero) < striker.within) {
    plan.frame("striker", plane, plane.y, striker.radius, hero, striker.pull);
  }
}

/** False while the craft is away, or the hero has more pressing things to see. */
function frameRescueCraft(plan: FramingPlan, hero: Point, { rescueCraft, zombies }: CameraContext): boolean {
  const { zoom, within, pull, mostPull, height, radius, threatWithin } = framingConfig.rescue;
  if (!rescueCraft || planarDistance(rescueCraft, hero) >= within) return false;
  if (isThreatened(hero, zombies, threatWithin)) return false;
  plan.zoom = zoom;
  plan.frame("rescue", rescueCraft, height, radius, hero, pull);
  plan.offset.clampScalar(-mostPull, mostPull);
  return true;
}

function frameEnemy(plan: FramingPlan, hero: Point, enemy: Enemy): void {
  const { pull, mostPull, closeWithin, closeZoom, farZoom } = framingConfig.enemy;
  const { height, bossHeight, radius } = framingConfig.body;
  const { size } = enemyKindTable[enemy.kind];
  const distance = planarDistance(enemy, hero);
  const share = Math.min(mostPull, pull * distance) / Math.max(0.01, distance);
  const giant = enemy.kind === "boss";
  plan.zoom *= distance < closeWithin ? closeZoom : farZoom;
  plan.frame(giant ? "giant" : "enemy", enemy, size * (giant ? bossHeight : height), size * radius, hero, share);
}

function frameFight(plan: FramingPlan, hero: Point, inVehicle: boolean, context: CameraContext): void {
  const { large, enemy, throng } = framingConfig;
  const largeEnemy = nearestLiving(hero, context.zombies, large.within, large.size);
  if (!inVehicle && !largeEnemy && frameRescueCraft(plan, hero, context)) return;
  const subject = largeEnemy ?? nearestLiving(hero, context.zombies, enemy.within);
  if (subject) frameEnemy(plan, hero, subject);
  if (isThronged(hero, context.zombies)) plan.zoom = Math.min(plan.zoom, baseZoom(inVehicle) * throng.zoom);
}

/** Fills the plan with what matters most now. An aircraft's height of focus is the camera's to set. */
export function combatFraming(
  plan: FramingPlan,
  hero: Point,
  inVehicle: boolean,
  context: CameraContext | undefined,
  allowSupport: boolean,
): void {
  plan.start(context?.divine ? framingConfig.divine.zoom : baseZoom(inVehicle));
  if (!context) return;
  if (context.divine) plan.offset.y = framingConfig.divine.height;
  else if (allowSupport && (context.helicopter || context.plane)) frameAircraft(plan, hero, context);
  else frameFight(plan, hero, inVehicle, context);
}

/** Swells from 0 to 1 and back over a finisher's length. */
export function beatSwell({ remaining, duration }: CombatBeat): number {
  return Math.sin(Math.PI * clampNumber(1 - remaining / duration, 0, 1));
}

export function frameBeat(plan: FramingPlan, hero: Point, beat: CombatBeat): void {
  const { finishedHeight, radius } = framingConfig.body;
  const swell = beatSwell(beat);
  plan.zoom = 1 + framingConfig.beat.zoom * swell;
  plan.frame("enemy", beat, beat.size * finishedHeight, beat.size * radius, hero, framingConfig.beat.pull * swell);
}
