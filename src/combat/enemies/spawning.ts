import type { WrackfenGame } from "../../core/game";
import { bearingTo, clampNumber, type Point, planarDistance, pointAlong, ringPoints } from "../../core/geometry";
import { dailyRandom } from "../../core/progress/daily";
import { isBodySeen, projectToView, type ViewCamera } from "../../core/street/street-view";
import { type EnemyKind, enemyKindTable, isCommonKind } from "../../core/tables";
import { districtHeat, enemySlotLimit } from "../../core/waves/spawn-plan";
import { ambushSpot, isAmbushDistance } from "./alley-ambush";
import { bossArrivalConfig } from "./boss";
import type { Enemy } from "./enemy";
import { weaveMode } from "./intents";

const healthConfig = { base: 1.2, common: 1.12, perHeat: 0.38, perWave: 0.12 } as const;
const ownHealthBase: Partial<Record<EnemyKind, number>> = { founder: 1, boss: 1.1 };
const firstAttack = { least: 2, spread: 3 } as const; // s
const seedRange = 100;

const hordeRing = { tries: 45, extent: 45, marginPerSize: 0.4, beyond: 12 } as const; // m
const hiding = { tries: 120, detour: 30 } as const; // m
const bodyPerSize = { height: 2.2, radius: 0.6 } as const; // m, as it is drawn
const escortSpot = { margin: 0.9, beyond: 4.5 } as const; // m
const entrance = { margin: 0.9, sightSlack: 0.1, headHeight: 3.4 } as const; // m
const entranceRadii = { warden: [12, 14, 16], finaleWarden: [8, 10, 12, 14], oskid: [6.5, 8, 9, 11, 13] } as const;
const closeUpRadii = [5, 6.5, 8, 10] as const; // for the Warden, whose own rings lie outside a close camera's picture
/** The part of the picture, -1 to 1 with y up, that the HUD leaves free, and the best places in it. */
const stage = { side: 0.72, top: 0.55, bottom: -0.38, right: 0.36, left: -0.4, level: 0.1 } as const;

type SpotTest = (x: number, z: number) => boolean;

function enemyHealthScale(kind: EnemyKind, district: number, wave: number): number {
  const { base, common, perHeat, perWave } = healthConfig;
  const own = ownHealthBase[kind] ?? (isCommonKind(kind) ? common : base);
  return own * (1 + perHeat * districtHeat(district) + perWave * wave);
}

/** Of all the rings' points that are free, in sight and clear of the HUD, the one nearest the preferred place. */
export function findOnScreenSpot(
  camera: ViewCamera,
  centre: Point,
  free: SpotTest,
  sight: SpotTest,
  radii: readonly number[],
  preferX: number = stage.right,
): Point | undefined {
  let best: Point | undefined;
  let least = Infinity;
  for (const spot of ringPoints(centre, radii)) {
    if (!free(spot.x, spot.z) || !sight(spot.x, spot.z)) continue;
    const { x, y, z: depth } = projectToView(camera, spot.x, spot.z, entrance.headHeight);
    if (Math.abs(x) > stage.side || y > stage.top || y < stage.bottom || Math.abs(depth) > 1) continue;
    const offset = (x - preferX) ** 2 + (y - stage.level) ** 2;
    if (offset >= least) continue;
    least = offset;
    best = spot;
  }
  return best;
}

function wardenSpawnSpot(camera: ViewCamera, centre: Point, free: SpotTest, sight: SpotTest): Point | undefined {
  return findOnScreenSpot(camera, centre, free, sight, entranceRadii.warden);
}

function finaleWardenSpawnSpot(camera: ViewCamera, centre: Point, free: SpotTest, sight: SpotTest): Point | undefined {
  return findOnScreenSpot(camera, centre, free, sight, entranceRadii.finaleWarden);
}

function oskidSpawnSpot(
  camera: ViewCamera,
  centre: Point,
  free: SpotTest,
  sight: SpotTest,
  preferX: number,
): Point | undefined {
  return findOnScreenSpot(camera, centre, free, sight, entranceRadii.oskid, preferX);
}

/** The Warden and the Oskid appear where the player sees them come. */
function findEntrance(game: WrackfenGame, kind: "founder" | "oskid"): Point | undefined {
  const { player: hero, district, wardenFinale } = game.state;
  const { camera } = game.graphics;
  const free: SpotTest = (x, z) => game.isFree(x, z, entrance.margin);
  const sight: SpotTest = (x, z) =>
    game.wallDistance(hero.x, hero.z, x, z) >= planarDistance(hero, { x, z }) - entrance.sightSlack;
  if (kind === "oskid") {
    return oskidSpawnSpot(camera, hero, free, sight, weaveMode(district) === "left" ? stage.left : stage.right);
  }
  const ownSpot = wardenFinale?.phase === "breach" ? finaleWardenSpawnSpot : wardenSpawnSpot;
  return ownSpot(camera, hero, free, sight) ?? findOnScreenSpot(camera, hero, free, sight, closeUpRadii);
}

function ringPlace(game: WrackfenGame, kind: EnemyKind, distance: number, bearing: number): Point | undefined {
  const { player } = game.state;
  const { extent, marginPerSize, beyond } = hordeRing;
  const place = pointAlong(player, bearing, distance);
  place.x = clampNumber(place.x, -extent, extent);
  place.z = clampNumber(place.z, -extent, extent);
  const isFree = game.isFree(place.x, place.z, marginPerSize * enemyKindTable[kind].size);
  return isFree && planarDistance(place, player) > beyond ? place : undefined;
}

/** The player would see somebody appear there out of thin air. */
function isInSight({ graphics }: WrackfenGame, kind: EnemyKind, place: Point): boolean {
  const { size } = enemyKindTable[kind];
  const body = { height: bodyPerSize.height * size, radius: bodyPerSize.radius * size };
  return isBodySeen(graphics.camera, graphics.roofs, place, body);
}

/** A place out of the player's sight, first sought close to the given one: the horde still comes from all sides. */
function findHiddenPlace(game: WrackfenGame, kind: EnemyKind, distance: number, bearing: number): Point | undefined {
  const { tries, detour } = hiding;
  for (let attempt = 1; attempt <= tries; attempt++) {
    const share = attempt / tries;
    const turn = 2 * Math.PI * (dailyRandom(game.state) - 0.5) * share;
    const farther = detour * share ** 1.5 * dailyRandom(game.state); // late, since a long way in thins out the fight
    const place = ringPlace(game, kind, distance + farther, bearing + turn);
    if (place && !isInSight(game, kind, place)) return place;
  }
}

function findRingPlace(game: WrackfenGame, kind: EnemyKind, distance: number): Point | undefined {
  const run = game.state;
  for (let attempt = 0; attempt < hordeRing.tries; attempt++) {
    const bearing = 2 * Math.PI * dailyRandom(run);
    const place = ringPlace(game, kind, distance, bearing);
    if (!place) continue;
    const isSeen = run.time > 0 && isInSight(game, kind, place); // at its start the camera is not there yet
    return (isSeen && findHiddenPlace(game, kind, distance, bearing)) || place;
  }
}

type PointRule = (game: WrackfenGame, point: Point, heroDistance: number) => boolean;

const fitsEscort: PointRule = (game, { x, z }, heroDistance) =>
  game.isFree(x, z, escortSpot.margin) && heroDistance > escortSpot.beyond;

/** The kinds that may be put at a given point, and where. */
const pointRules: Partial<Record<EnemyKind, PointRule>> = {
  walker: (game, point, heroDistance) =>
    game.isFree(point.x, point.z, ambushSpot.margin) &&
    isAmbushDistance(heroDistance) &&
    game.supplyAccess.clearRoute(game.state.player, point, ambushSpot.routeMargin),
  armored: fitsEscort,
  runner: fitsEscort,
  boss: (game, { x, z }, heroDistance) =>
    game.isFree(x, z, bossArrivalConfig.clearance) && heroDistance >= bossArrivalConfig.minimumDistance,
};

function findPlace(game: WrackfenGame, kind: EnemyKind, distance: number, point?: Point): Point | undefined {
  const fits = pointRules[kind];
  if (point && fits) return fits(game, point, planarDistance(point, game.state.player)) ? point : undefined;
  return kind === "founder" || kind === "oskid" ? findEntrance(game, kind) : findRingPlace(game, kind, distance);
}

/** Puts an enemy on the street; null when the run is full or no place is found. */
export function spawnEnemy(this: WrackfenGame, kind: EnemyKind, distance = 25, point?: Point): Enemy | null {
  const run = this.state;
  if (run.zombies.length >= enemySlotLimit(run, kind, point !== undefined)) return null;
  const place = findPlace(this, kind, distance, point);
  if (!place) return null;
  const hp = enemyKindTable[kind].hp * enemyHealthScale(kind, run.district, run.wave);
  const enemy: Enemy = {
    id: this.nextId++,
    kind,
    x: place.x,
    z: place.z,
    angle: kind === "armored" ? bearingTo(place, run.player) : 0,
    hp,
    maxHp: hp,
    hit: 0,
    attack: firstAttack.least + firstAttack.spread * dailyRandom(run),
    seed: seedRange * dailyRandom(run),
    // Named from the start, so that the whole horde is of one shape (ARCHITECTURE.md).
    stagger: undefined,
    intent: undefined,
    order: undefined,
    suppression: undefined,
    aftershock: undefined,
  };
  run.zombies.push(enemy);
  this.createEnemyBody(enemy);
  return enemy;
}
