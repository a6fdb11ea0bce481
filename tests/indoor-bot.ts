import { angleDifference, type Point, planarDistance } from "../src/core/geometry";
import { enemyKindTable } from "../src/core/tables";
import type { BreachView } from "../src/interior/breach-view";
import { interiorObjective } from "../src/interior/objective";
import { distance3, interiorExit, isOnTerrace, rooftopCover } from "../src/interior/plan";
import type { InteriorEnemy, InteriorState } from "../src/interior/record";

const indoorConfig = {
  fightReach: 9, // m
  tooNear: 3, // m, at which he backs away
  arrived: 1.2, // m from an objective
  atDoor: 2, // m
  radiansPerPixel: 0.0024,
} as const;
const parapet: Point = { x: rooftopCover.x, z: -21.4 }; // from farther back it hides the street

function chestOf({ height, kind }: InteriorEnemy): number {
  return height + 1.2 * enemyKindTable[kind].size;
}

/** Drags the mouse until the view points at an enemy's chest. */
function aimAt(view: BreachView, hero: InteriorState, enemy: InteriorEnemy): void {
  const { origin } = view.ray();
  const x = enemy.x - origin.x;
  const z = enemy.z - origin.z;
  const rise = chestOf(enemy) - origin.y;
  const yaw = angleDifference(Math.atan2(-x, -z), hero.yaw);
  const pitch = Math.atan2(rise, Math.hypot(x, z)) - hero.pitch;
  const pixels = (hero.scope ? view.scopeZoom : 1) / (indoorConfig.radiansPerPixel * view.host.settings.fpsSensitivity);
  view.look(-yaw * pixels, -pitch * pixels);
}

/** Pushes the stick towards a point, or away from it. */
function walkTo({ move }: BreachView, { x, z, yaw }: InteriorState, point: Point, backwards = false): void {
  const distance = planarDistance({ x, z }, point);
  const push = (backwards ? -1 : 1) * Math.min(1, distance * 2);
  const east = (push * (point.x - x)) / (distance || 1);
  const south = (push * (point.z - z)) / (distance || 1);
  move.x = east * Math.cos(yaw) - south * Math.sin(yaw);
  move.z = east * Math.sin(yaw) + south * Math.cos(yaw);
}

function nearestThreat({ physics }: BreachView, hero: InteriorState): InteriorEnemy | undefined {
  return hero.enemies
    .filter((enemy) => enemy.hp > 0 && !enemy.sector && planarDistance(enemy, hero) < indoorConfig.fightReach)
    .filter(({ x, z, height }) => physics.sight(hero, { x, y: height, z }))
    .sort((a, b) => planarDistance(a, hero) - planarDistance(b, hero))[0];
}

/** Whether nothing in the street hides an enemy's chest from the hero. */
function isInTheOpen(view: BreachView, enemy: InteriorEnemy): boolean {
  const { origin } = view.ray();
  const [x, y, z] = [enemy.x - origin.x, chestOf(enemy) - origin.y, enemy.z - origin.z];
  const distance = Math.hypot(x, y, z);
  return view.wallHit(origin, { x: x / distance, y: y / distance, z: z / distance }, distance) >= distance - 0.01;
}

function nearestBelow(view: BreachView, hero: InteriorState): InteriorEnemy | undefined {
  return hero.enemies
    .filter((enemy) => enemy.sector && enemy.hp > 0 && isInTheOpen(view, enemy))
    .sort((a, b) => planarDistance(a, hero) - planarDistance(b, hero))[0];
}

/** One thought of a player inside a building. He uses the player's controls alone, and tries again when he fell. */
export function playIndoors(view: BreachView): void {
  if (view.paused) view.action("resume");
  const { interior: hero, run, move } = view;
  const objective = interiorObjective(run);
  if (!hero || !objective) return;
  move.x = move.z = 0;
  const threat = nearestThreat(view, hero);
  const covering = objective.point === rooftopCover && isOnTerrace(hero);
  const target = threat ?? (covering ? nearestBelow(view, hero) : undefined);
  view.firing = target !== undefined;
  if (target) aimAt(view, hero, target);

  if (threat) {
    if (hero.scope) view.action("scope");
    if (planarDistance(threat, hero) < indoorConfig.tooNear) walkTo(view, hero, threat, true);
    return;
  }
  const hasCase = hero.items.some(({ kind, taken }) => kind === "sniper" && !taken);
  if (hasCase && hero.sniperAmmo === 0 && !view.scopeRequested && hero.objective === 0) view.action("scope"); // asks for it
  if (covering) {
    if (!hero.scope && hero.sniperAmmo > 0) view.action("scope");
    walkTo(view, hero, parapet);
    return;
  }
  if (hero.scope) view.action("scope");
  if (hero.secured && distance3(hero, interiorExit) < indoorConfig.atDoor) view.action("use");
  else if (view.scopeRequested || distance3(hero, objective.point) > indoorConfig.arrived) {
    walkTo(view, hero, view.routePoint);
  }
}
