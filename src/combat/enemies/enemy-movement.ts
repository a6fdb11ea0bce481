import type { Body } from "planck";
import type { WrackfenGame } from "../../core/game";
import { bearingTo, type Point, planarDistance } from "../../core/geometry";
import type { RunState } from "../../core/run-state";
import type { Obstacle } from "../../core/street/district-layout";
import { districts, type EnemyKind, enemyKindTable, isCommonKind } from "../../core/tables";
import { districtHeat } from "../../core/waves/spawn-plan";
import { detourAlarmTarget } from "../../missions/field/salvage";
import { isShopRescueOpen, shopAlarmTarget } from "../../missions/rescues/shop-rescue";
import { isRecoveryOpen } from "../../missions/warden/recovery";
import { alarmTarget } from "../hazards/hazards";
import { heldByCombatBeat } from "../hero/finishers";
import { decoyTarget } from "../support/decoy";
import { pinSpeed } from "../weapons/kits";
import { turnToward } from "./damage";
import { distanceToHero, type Enemy, isFlankKind } from "./enemy";
import { seesAcrossRack, stepAftershock, stepSpecialAttack } from "./enemy-attacks";
import { rememberRamContacts, touchHero } from "./enemy-contact";
import { flankTarget, isLiveWarden, postGuards, type WardenGesture, wardenGestureTarget } from "./entourage";
import { approachDirection, chargeSpeed } from "./intents";
import { firstBeside } from "./steering";
import { walkingMargin } from "./ways-to-hero";

const speedPerHeat = 0.08;
const earlyWaveFactors: readonly number[] = [1.2, 1.14, 1.08]; // Riverside's walkers and runners, by wave
const arrival = { decoy: 0.7, post: 0.35 } as const; // m
const sightSlack = 0.5; // m
const detourShortfall = 1; // m that a wall must cut off the way to the goal

/** Within `within` metres of the hero a kind slows to `hold` m/s, and below `below` it backs off. */
interface Standoff {
  within: number;
  hold: number;
  below: number;
  backOff: number;
  unseen?: true; // keeps its distance through walls too
}

const standoffs: Readonly<Partial<Record<EnemyKind, Standoff>>> = {
  spitter: { within: 12, hold: 0, below: 7, backOff: 1 },
  howler: { within: 12, hold: 0.1, below: 8, backOff: 0.7 },
  founder: { within: Infinity, hold: 0, below: 12, backOff: 1.6, unseen: true },
  charger: { within: 6, hold: 0, below: 4, backOff: 1 },
  oskid: { within: 2.9, hold: 0, below: 2.3, backOff: 0.45 },
};

/** What the enemy whose turn it is knows and wants. */
interface Turn {
  goal: Point;
  speed: number; // m/s
  beside: Obstacle | undefined;
  toHero: number; // m
  openToHero: number; // m before a wall
  sees: boolean;
}

const turn: Turn = { goal: { x: 0, z: 0 }, speed: 0, beside: undefined, toHero: 0, openToHero: 0, sees: false };
const direction: Point = { x: 0, z: 0 };
const standstill = { x: 0, y: 0 } as const;
const velocity = { x: 0, y: 0 };
const roll: Enemy[] = []; // a ram takes enemies out of the run's list and a summon adds to it

/** The first waves come on quicker, unless the hero has somebody to look after. */
function earlyWaveSpeed(run: RunState, kind: EnemyKind): number {
  if (run.district !== districts.riverside || !isCommonKind(kind)) return 1;
  const { rescue, family, shopRescue } = run;
  if (rescue?.phase === "escort" || family?.phase === "escort" || isShopRescueOpen(shopRescue)) return 1;
  return run.wave < earlyWaveFactors.length ? earlyWaveFactors[run.wave] : 1;
}

/** Sends the body along a direction of any length at the turn's speed. */
function drive(body: Body, { x, z }: Point): void {
  const scale = turn.speed / (Math.sqrt(x * x + z * z) || 1);
  velocity.x = x * scale;
  velocity.y = z * scale;
  body.setLinearVelocity(velocity);
}

/** True when a scene of his story holds the Warden in place; turns him to whom it is about. */
function holdForScene(run: RunState, warden: Enemy, gesture: WardenGesture | undefined): boolean {
  const { wardenRecovery: recovery, wardenFinale: finale, player: hero } = run;
  if (recovery?.commander === warden.id && isRecoveryOpen(recovery)) {
    warden.angle = recovery.phase === "contact" ? bearingTo(warden, hero) : recovery.patient.angle;
    warden.intent = undefined;
  } else if (finale?.commander === warden.id && finale.phase !== "complete") {
    warden.angle = bearingTo(warden, hero);
    warden.intent = undefined;
  } else if (gesture?.id === warden.id) {
    warden.angle = bearingTo(warden, gesture);
  } else {
    return false;
  }
  return true;
}

/** Lures come before the Warden's word, and that before the hero. */
function chooseGoal(game: WrackfenGame, enemy: Enemy, wardenId: number | undefined, dt: number): void {
  const run = game.state;
  const decoy = decoyTarget(run, enemy);
  const post = game.wardenEntourage.target(enemy, run.player);
  const lure =
    shopAlarmTarget(run, enemy) ?? decoy ?? detourAlarmTarget(run, enemy) ?? alarmTarget(run, enemy, game.hazardSites);
  turn.goal = lure ?? post ?? flankTarget(enemy, run.player, dt, wardenId);
  const heat = 1 + speedPerHeat * districtHeat(run.district);
  turn.speed = enemyKindTable[enemy.kind].speed * heat * earlyWaveSpeed(run, enemy.kind) * pinSpeed(enemy, dt);
  if (turn.goal === decoy && planarDistance(enemy, decoy) < arrival.decoy) turn.speed = 0;
  if (turn.goal === post && planarDistance(enemy, post) < arrival.post) {
    turn.speed = 0;
    turn.goal = run.player; // on his post a guard watches the hero
  }
}

/** The common kinds in open street take their sight for granted: that saves most of the horde's rays. */
function lookAround(game: WrackfenGame, enemy: Enemy): void {
  const hero = game.state.player;
  turn.beside = game.navigationNeighborhood.first(enemy.x, enemy.z);
  turn.toHero = distanceToHero(enemy, hero);
  turn.openToHero = turn.toHero;
  if (turn.beside || !isFlankKind(enemy)) turn.openToHero = game.wallDistance(enemy.x, enemy.z, hero.x, hero.z);
  turn.sees = turn.openToHero >= turn.toHero - sightSlack;
}

/** The speed of a kind that is keeping its distance, negative when it backs off. */
function standoffSpeed(kind: EnemyKind, sees: boolean): number | undefined {
  const standoff = standoffs[kind];
  if (!standoff || turn.toHero >= standoff.within || !(sees || standoff.unseen)) return;
  return turn.toHero < standoff.below ? -standoff.backOff : standoff.hold;
}

function isWayBlocked(game: WrackfenGame, enemy: Enemy, goal: Point): boolean {
  const open = goal === game.state.player ? turn.openToHero : game.wallDistance(enemy.x, enemy.z, goal.x, goal.z);
  if (open < planarDistance(enemy, goal) - detourShortfall) return true;
  // Drums stop bodies, but not sight.
  const byDrum = firstBeside(game.fuelObstacles, enemy.x, enemy.z) !== undefined;
  return byDrum && !game.supplyAccess.clearRoute(enemy, goal, walkingMargin);
}

function detourCorner(game: WrackfenGame, enemy: Enemy, obstacle: Obstacle): Point | undefined {
  return game.obstacleDetours.nearest(obstacle, enemy, turn.goal, (x1, z1, x2, z2) =>
    game.wallDistance(x1, z1, x2, z2),
  );
}

/** Turns and drives an enemy that isn't attacking. */
function walk(game: WrackfenGame, enemy: Enemy, body: Body, sees: boolean, dt: number): void {
  const { player: hero, district } = game.state;
  const { goal, beside } = turn;
  const standoff = standoffSpeed(enemy.kind, sees);
  const chasing = goal === hero && turn.speed > 0 && standoff === undefined && !enemy.order;
  const waypoint = chasing ? game.heroSearch.waypoint(game.supplyAccess, enemy, hero) : undefined;
  if (standoff !== undefined) turn.speed = standoff;
  if (enemy.stagger) turn.speed = 0;
  enemy.angle = turnToward(enemy, waypoint ?? goal, dt);
  if (enemy.kind === "oskid" && !waypoint) {
    drive(body, approachDirection(enemy, hero, district, sees));
    return;
  }
  const detour = !waypoint && beside && isWayBlocked(game, enemy, goal) ? detourCorner(game, enemy, beside) : undefined;
  const next = waypoint ?? detour ?? goal;
  direction.x = next.x - enemy.x;
  direction.z = next.z - enemy.z;
  // Whoever stepped past a corner or a lure would turn back at once, and run on the spot.
  turn.speed = Math.min(turn.speed, Math.sqrt(direction.x ** 2 + direction.z ** 2) / dt);
  drive(body, direction);
}

function takeTurn(game: WrackfenGame, enemy: Enemy, body: Body, wardenId: number | undefined, dt: number): void {
  stepAftershock(game, enemy, dt);
  chooseGoal(game, enemy, wardenId, dt);
  lookAround(game, enemy);
  const sees = turn.sees || (enemy.kind === "oskid" && seesAcrossRack(game, enemy));
  stepSpecialAttack(game, enemy, sees, dt);
  const { intent } = enemy;
  if (intent) {
    enemy.angle = intent.heading;
    turn.speed = intent.phase === "active" && !enemy.stagger ? chargeSpeed : 0;
    direction.x = Math.sin(intent.heading);
    direction.z = Math.cos(intent.heading);
    drive(body, direction);
  } else {
    walk(game, enemy, body, sees, dt);
  }
  touchHero(game, enemy, dt);
}

/** Gives every enemy its turn. Only velocities are set: the physics step moves the horde and keeps it apart. */
export function moveEnemies(this: WrackfenGame, dt: number): void {
  const run = this.state;
  const beat = this.graphics.finisherProtection(run);
  const warden = run.zombies.find(isLiveWarden);
  const gesture = this.practice ? undefined : wardenGestureTarget(run);
  this.kickRackWarned = false;
  this.fuelThreats.clear();
  postGuards(this, warden, !this.practice && !isRecoveryOpen(run.wardenRecovery) && !gesture, dt);
  this.heroSearch.update(dt);

  roll.length = run.zombies.length;
  for (let place = 0; place < roll.length; place++) roll[place] = run.zombies[place];
  for (const enemy of roll) {
    const body = this.enemyBodies.get(enemy.id);
    if (!body) continue;
    enemy.hit = Math.max(0, enemy.hit - dt);
    if (heldByCombatBeat(beat, run.player, enemy)) {
      body.setLinearVelocity(standstill);
      continue;
    }
    enemy.attack -= dt;
    if (enemy.stagger) enemy.stagger = Math.max(0, enemy.stagger - dt);
    if (enemy.kind === "founder" && holdForScene(run, enemy, gesture)) body.setLinearVelocity(standstill);
    else takeTurn(this, enemy, body, warden?.id, dt);
  }
  rememberRamContacts(this);
}
