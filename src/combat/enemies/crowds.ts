import { type Point, planarDistance } from "../../core/geometry";
import type { Sight } from "../../core/street/sight";
import { isHeavy, isHostile } from "../../core/tables";
import { type Enemy, isLurable } from "./enemy";

const heavyWorth = 1.6;

function menaces(enemy: Enemy, centre: Point, reach: number, sight?: Sight): boolean {
  return planarDistance(centre, enemy) < reach && isHostile(enemy) && (!sight || sight(centre, enemy));
}

/** The live hostiles closer than `reach`, in a list of their own: it is safe to kill while walking it. */
export function hostilesNear(centre: Point, enemies: readonly Enemy[], reach: number, sight?: Sight): Enemy[] {
  return enemies.filter((enemy) => menaces(enemy, centre, reach, sight));
}

/** Looks no further than the first of them: in a crowd every line of sight counts. */
export function hasHostileNear(centre: Point, enemies: readonly Enemy[], reach: number, sight?: Sight): boolean {
  return enemies.some((enemy) => menaces(enemy, centre, reach, sight));
}

/** What a blast that deals `cap` to each would get out of a crowd. */
export function crowdWorth(crowd: readonly Enemy[], cap: number): number {
  return crowd.reduce((sum, enemy) => sum + Math.min(enemy.hp, cap) * (isHeavy(enemy.kind) ? heavyWorth : 1), 0);
}

/** The ids of those whom a noise draws away from the hero, nearest first. */
export function luredIds(
  noise: Point,
  enemies: readonly Enemy[],
  hero: Point,
  lure: { range: number; maxTargets: number },
  sight: Sight,
): number[] {
  return hostilesNear(noise, enemies, lure.range, sight)
    .filter((enemy) => isLurable(enemy, hero))
    .sort((a, b) => planarDistance(noise, a) - planarDistance(noise, b) || a.id - b.id)
    .slice(0, lure.maxTargets)
    .map((enemy) => enemy.id);
}
