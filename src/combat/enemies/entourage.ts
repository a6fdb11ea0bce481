import type { WrackfenGame } from "../../core/game";
import { bearingTo, clampNumber, distanceAhead, type Point, planarDistance, pointAlong } from "../../core/geometry";
import { type RunState, ruleStep } from "../../core/run-state";
import type { Sight } from "../../core/street/sight";
import { districts, type EnemyKind, isHostile } from "../../core/tables";
import { removeEnemy } from "./damage";
import { type Enemy, isFlankKind } from "./enemy";

/** The Warden's order to go round to a point beside the hero. */
export interface FlankOrder {
  commander: number; // the Warden's id
  x: number;
  z: number;
  time: number; // seconds left
}

/** The Warden with this id turns to the robot dog at this point. */
export interface WardenGesture {
  id: number;
  x: number;
  z: number;
  time: number; // seconds left
}

export const flankOrderConfig = {
  limit: 6,
  lead: 0.9,
  duration: 5,
  range: 20,
  flank: 5,
  leash: 18,
  color: 0x9ecaff,
} as const;

const flankPoints = { rows: [-1.4, 0, 1.4], sides: [-1, 1] } as const; // m along the Warden's line to the hero
/** Metres: who may be sent, how long a way, and when an order has done its work. */
const flankLimits = {
  wardenGap: 1,
  heroGap: 4,
  shortestWay: 1.5,
  longestWay: 15,
  sideOffset: 0.5,
  engaged: 2.8,
  arrived: 0.8,
} as const;

const entourageConfig = { limit: 6, radius: 2.8, scan: 0.6, heroGap: 4.5, callRange: 16 } as const; // m; scan in s
const postMargins = { free: 0.85, route: 0.65 } as const; // m
const armoredEscorts = 2;

const visitConfig = {
  campaign: { time: 210, stay: 8 },
  legacy: { time: 150, stay: 18 },
  wave: 3,
  blackwaterWave: 2,
} as const;
const gestureConfig = { range: 12, dogCalm: 5, heroCalm: 7, shortest: 0.15, longest: 1.8 } as const; // m; s
const withdrawalRing = { radius: 3, color: 0x96dcff, life: 0.8 } as const;

type FreeTest = (point: Point) => boolean;

export function isLiveWarden(enemy: Enemy): boolean {
  return enemy.kind === "founder" && enemy.hp > 0;
}

function hasWarden(run: RunState): boolean {
  return run.zombies.some((enemy) => enemy.kind === "founder");
}

function wardenDue(run: RunState): boolean {
  return run.wave >= 1 && !run.founderSpawned && !hasWarden(run);
}

export function wardenVisitDue(run: RunState, treatmentPrepared: boolean): boolean {
  const { wardenCampaign: campaign, district, wave, time } = run;
  if (campaign) {
    const visited = district === districts.ironworks || district === districts.portDover;
    return !campaign.cured && visited && time >= visitConfig.campaign.time && wave >= visitConfig.wave;
  }
  if (time < visitConfig.legacy.time) return false;
  if (district === districts.blackwater) return treatmentPrepared && wave >= visitConfig.blackwaterWave;
  return wave >= visitConfig.wave;
}

/** While this holds he stays past his time to leave. */
export function isWardenVisitOpen({ wardenCampaign, district, wardenFinale, wardenRecovery }: RunState): boolean {
  if (!wardenCampaign) return district === districts.blackwater && wardenRecovery?.phase !== "complete";
  return district === districts.turkeyPoint && wardenFinale !== undefined && wardenFinale.phase !== "complete";
}

/** Brings a restored run under the one-visit rule. */
export function settleWardenVisit(run: RunState): void {
  const stillOwed = run.district === districts.blackwater && !run.wardenRecovery && !hasWarden(run);
  if (!run.wardenSingleVisit && stillOwed) run.founderSpawned = false;
  run.wardenSingleVisit = true;
  run.wardenNextAt = undefined;
}

export function wardenEscortKind(summoner: EnemyKind, index: number): EnemyKind {
  if (summoner === "founder" && index < armoredEscorts) return "armored";
  return index % 2 === 1 ? "runner" : "walker";
}

function isIdle(enemy: Enemy): boolean {
  return enemy.hp > 0 && isFlankKind(enemy) && !enemy.intent && !enemy.order;
}

/** The candidate with the shortest fitting way to the point; of equals the later one. */
function nearestFlanker(candidates: readonly Enemy[], point: Point, routeClear: Sight): Enemy | undefined {
  let nearest: Enemy | undefined;
  let least: number = flankLimits.longestWay;
  for (const enemy of candidates) {
    const way = planarDistance(enemy, point);
    if (way < flankLimits.shortestWay || way > least || !routeClear(enemy, point)) continue;
    least = way;
    nearest = enemy;
  }
  return nearest;
}

/** Sends the common infected to points on both sides of the hero, and answers how many. */
export function issueFlankOrders(
  warden: Enemy,
  enemies: readonly Enemy[],
  hero: Point,
  free: FreeTest,
  routeClear: Sight,
): number {
  const { limit, range, flank, lead, duration } = flankOrderConfig;
  const toHero = (enemy: Enemy) => planarDistance(enemy, hero);
  if (!isLiveWarden(warden) || toHero(warden) < flankLimits.wardenGap) return 0;
  const forward = bearingTo(warden, hero);
  const across = forward - Math.PI / 2;
  const offsetAcross = (enemy: Enemy) => distanceAhead(hero, across, enemy);
  const candidates = enemies
    .filter((enemy) => isIdle(enemy) && toHero(enemy) >= flankLimits.heroGap && toHero(enemy) <= range)
    .sort((a, b) => toHero(a) - toHero(b) || a.id - b.id);
  const budget = limit - enemies.filter((enemy) => enemy.order).length;
  let given = 0;
  for (const row of flankPoints.rows) {
    for (const side of flankPoints.sides) {
      const point = pointAlong(pointAlong(hero, forward, row), across, side * flank);
      if (given >= budget || !free(point)) continue;
      const onSide = candidates.filter((enemy) => !enemy.order && side * offsetAcross(enemy) >= flankLimits.sideOffset);
      const flanker = nearestFlanker(onSide, point, routeClear);
      if (!flanker) continue;
      flanker.order = { commander: warden.id, ...point, time: lead + duration };
      given++;
    }
  }
  return given;
}

function orderStands(enemy: Enemy, order: FlankOrder, hero: Point, wardenId: number | undefined): boolean {
  if (enemy.hp <= 0 || !isFlankKind(enemy) || order.commander !== wardenId || order.time <= 0) return false;
  if (planarDistance(order, hero) > flankOrderConfig.leash) return false;
  return planarDistance(enemy, hero) > flankLimits.engaged && planarDistance(enemy, order) > flankLimits.arrived;
}

/** Runs the enemy's order down, and answers where it heads: its flank point, or the hero. */
export function flankTarget(enemy: Enemy, hero: Point, dt: number, wardenId: number | undefined): Point {
  if (enemy.order && ruleStep(dt) > 0) {
    enemy.order.time = Math.max(0, enemy.order.time - dt);
    if (!orderStands(enemy, enemy.order, hero, wardenId)) enemy.order = undefined;
  }
  return enemy.order && enemy.order.time <= flankOrderConfig.duration ? enemy.order : hero;
}

export function clearFlankOrders(enemies: readonly Enemy[]): void {
  for (const enemy of enemies) enemy.order = undefined;
}

function reunionGesture({ wardenFinale: finale, companion: dog }: RunState): WardenGesture | undefined {
  if (!finale?.reunion || finale.commander === undefined || !dog) return;
  const time = clampNumber(finale.reunion / 2, gestureConfig.shortest, gestureConfig.longest);
  return { id: finale.commander, x: dog.x, z: dog.z, time };
}

function isCalmAround(run: RunState, dog: Point): boolean {
  const disturbs = (enemy: Enemy) =>
    planarDistance(enemy, dog) < gestureConfig.dogCalm || planarDistance(enemy, run.player) < gestureConfig.heroCalm;
  return !run.zombies.some((enemy) => isHostile(enemy) && disturbs(enemy));
}

function recognitionGesture(run: RunState): WardenGesture | undefined {
  const { companion: dog, player: hero, phase } = run;
  const reaction = dog?.personality?.reaction;
  if (dog?.phase !== "active" || reaction?.kind !== "recognize" || reaction.time <= 0) return;
  if (dog.action || dog.repairing || dog.curing || run.divinePending || hero.hp <= 0 || hero.vehicle) return;
  if (phase !== "playing" && phase !== "paused" && phase !== "upgrade") return;
  const warden = run.zombies.find((enemy) => enemy.id === reaction.target && isLiveWarden(enemy));
  if (!warden || warden.intent || warden.id === run.wardenRecovery?.commander) return;
  if (planarDistance(warden, dog) > gestureConfig.range || !isCalmAround(run, dog)) return;
  return { id: warden.id, x: dog.x, z: dog.z, time: reaction.time };
}

export function wardenGestureTarget(run: RunState): WardenGesture | undefined {
  return reunionGesture(run) ?? recognitionGesture(run);
}

function canGuard(enemy: Enemy, hero: Point): boolean {
  return isIdle(enemy) && planarDistance(enemy, hero) > entourageConfig.heroGap;
}

interface GuardPost extends Point {
  place: number; // on the ring; 0 lies between the Warden and the hero
}

function openPosts(warden: Enemy, hero: Point, free: FreeTest, routeClear: Sight): GuardPost[] {
  const { limit, radius, heroGap } = entourageConfig;
  const front = bearingTo(warden, hero);
  return Array.from({ length: limit }, (_, place) => ({
    ...pointAlong(warden, front + (2 * Math.PI * place) / limit, radius),
    place,
  })).filter((post) => free(post) && planarDistance(post, hero) >= heroGap && routeClear(warden, post));
}

/** The ring of guards round the Warden; not saved. */
export class WardenEntourage {
  private commander: number | undefined;
  private scan = 0; // seconds until the posts are dealt again
  private readonly slots = new Map<number, GuardPost>();

  get size(): number {
    return this.slots.size;
  }

  clear(): void {
    this.commander = undefined;
    this.scan = 0;
    this.slots.clear();
  }

  update(
    warden: Enemy | undefined,
    enemies: readonly Enemy[],
    hero: Point,
    dt: number,
    active: boolean,
    free: FreeTest,
    routeClear: Sight,
  ): void {
    if (!active || !warden || !isLiveWarden(warden)) {
      this.clear();
      return;
    }
    if (ruleStep(dt) === 0) return;
    if (warden.id !== this.commander) this.clear();
    this.commander = warden.id;
    this.scan -= dt;
    if (this.scan > 0) return;
    this.scan = entourageConfig.scan;
    this.deal(openPosts(warden, hero, free, routeClear), this.candidates(warden, enemies, hero), routeClear);
  }

  target(enemy: Enemy, hero: Point): Point | undefined {
    const post = this.slots.get(enemy.id);
    return post && canGuard(enemy, hero) ? post : undefined;
  }

  /** Guards who are already posted come first, so that the same ones stay with him. */
  private candidates(warden: Enemy, enemies: readonly Enemy[], hero: Point): Enemy[] {
    const toWarden = (enemy: Enemy) => planarDistance(enemy, warden);
    const rank = (enemy: Enemy) => (this.slots.has(enemy.id) ? 0 : 1);
    return enemies
      .filter((enemy) => canGuard(enemy, hero) && toWarden(enemy) < entourageConfig.callRange)
      .sort((a, b) => rank(a) - rank(b) || toWarden(a) - toWarden(b) || a.id - b.id);
  }

  /** A guard keeps his place while he can reach it: dealt afresh each time, they would swap for ever. */
  private deal(posts: readonly GuardPost[], candidates: readonly Enemy[], routeClear: Sight): void {
    const held = new Map(this.slots);
    this.slots.clear();
    const fill = (post: GuardPost, eligible: (enemy: Enemy) => boolean) => {
      const guard = candidates.find((enemy) => eligible(enemy) && routeClear(enemy, post));
      if (guard) this.slots.set(guard.id, post);
      return guard !== undefined;
    };
    const vacant = posts.filter((post) => !fill(post, ({ id }) => held.get(id)?.place === post.place));
    for (const post of vacant) fill(post, ({ id }) => !this.slots.has(id));
  }
}

/** The tests of the street for guard posts and flank points: room to stand, and room to walk there. */
function postTests(game: WrackfenGame): [FreeTest, Sight] {
  return [
    ({ x, z }) => game.isFree(x, z, postMargins.free),
    (from, to) => game.supplyAccess.clearRoute(from, to, postMargins.route),
  ];
}

export function postGuards(game: WrackfenGame, warden: Enemy | undefined, active: boolean, dt: number): void {
  const { zombies, player } = game.state;
  game.wardenEntourage.update(warden, zombies, player, dt, active, ...postTests(game));
}

export function orderFlanks(game: WrackfenGame, warden: Enemy): void {
  const { zombies, player } = game.state;
  if (issueFlankOrders(warden, zombies, player, ...postTests(game)) > 0) game.ui.toast("WARDEN / FLANKING ORDER");
}

/** With a reward he has been brought home; it waits while the next signal is announced. Otherwise he is just gone. */
export function withdrawWarden(this: WrackfenGame, reward?: string): void {
  const run = this.state;
  clearFlankOrders(run.zombies);
  for (const warden of run.zombies.filter((enemy) => enemy.kind === "founder")) {
    removeEnemy(this, warden);
    this.graphics.ring(warden.x, warden.z, withdrawalRing.radius, withdrawalRing.color, withdrawalRing.life);
  }
  run.wardenLeaveAt = undefined;
  if (reward) this.ui.toast(reward, 0, "reward");
  else this.ui.toast("THE WARDEN / SIGNAL LOST");
}

/** Asked at every reinforcement tick: brings the Warden to the screen's edge when his one visit is due. */
export function tryWardenVisit(game: WrackfenGame): void {
  const run = game.state;
  // The profile is read from storage, so it is asked last.
  if (game.wardenEvacuated || !wardenDue(run) || !wardenVisitDue(run, true)) return;
  if (!wardenVisitDue(run, game.saves.profile().wardenTreatment === "prepared")) return;
  const warden = game.spawnEnemy("founder");
  if (!warden) return;
  run.founderSpawned = true;
  run.wardenLeaveAt = run.time + visitConfig[run.wardenCampaign ? "campaign" : "legacy"].stay;
  run.wardenNextAt = undefined;
  const stillCommands = () =>
    run.zombies.includes(warden) && !game.wardenEvacuated && run.wardenRecovery?.commander !== warden.id;
  game.ui.wardenArrival();
  game.audio.enemyAlert("founder");
  game.speak("warden-warning");
  game.speak("warden-jacked", stillCommands);
  game.dialogue.scene("warden-entourage", run);
}
