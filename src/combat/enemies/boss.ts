import type { WrackfenGame } from "../../core/game";
import { bearingTo, type Point, planarDistance, pointAlong, ringPoints } from "../../core/geometry";
import { killQuota, type RunState, ruleStep } from "../../core/run-state";
import type { Sight } from "../../core/street/sight";
import { isOnScreen } from "../../core/street/street-view";
import { lastWave } from "../../core/tables";
import { readyForFinale } from "../../missions/framework";
import { grantBossReserves, stageFinaleAid } from "../supplies/field-supplies";
import { bodyRadius, type Enemy } from "./enemy";

/** The marked point at which the boss is about to appear. */
export interface BossArrival {
  x: number;
  z: number;
  time: number; // seconds left
}

/** The shock wave that follows a slam of the boss's last stand. */
export interface Aftershock {
  x: number;
  z: number;
  time: number; // seconds left
}

/** What makes an arrival fair; a test that is left out passes. */
interface ArrivalOptions {
  visible?: (spot: Point) => boolean;
  zombies?: readonly Enemy[];
  /** Where a person gets through. */
  escape?: Sight;
  /** The hero has waited long: a new mark may lie outside the picture, since from some places none is ever in it. */
  overdue?: boolean;
  /** A mark that has run out waits for the infected to walk off it: a horde crosses every new one, too. */
  patient?: boolean;
}

export const bossArrivalConfig = {
  arrival: 3,
  minimumDistance: 10,
  maximumDistance: 30,
  clearance: 1.65,
  aftershock: 1.4,
  radius: 5.5,
  damage: 30,
  lastStandDivisor: 3,
} as const;

const overdueAfter = 5; // s
const longestHold = 4; // s
const arrivalSearch = { radii: [16, 19, 22], extent: 44, elbowRoom: 0.3, markHeight: 1.2, every: 1 } as const; // m; s
/** The hero must be left two of the ways to his sides and back, given in half turns from the boss's bearing. */
const escapeWays = { turns: [-0.5, 0.5, 0.75, -0.75, 1], length: 6, needed: 2 } as const;
const finaleAid = { height: 0.6, retry: 3 } as const; // m, s

export function isBossLastStand(enemy: Enemy): boolean {
  return enemy.kind === "boss" && enemy.hp > 0 && enemy.hp <= enemy.maxHp / bossArrivalConfig.lastStandDivisor;
}

/** Called as a slam lands: in the last stand a second wave follows at the same spot. */
export function startAftershock(enemy: Enemy): boolean {
  const { intent } = enemy;
  if (!isBossLastStand(enemy) || enemy.aftershock || intent?.kind !== "slam" || intent.phase !== "recover")
    return false;
  enemy.aftershock = { x: intent.x, z: intent.z, time: bossArrivalConfig.aftershock };
  return true;
}

/** Answers the shock wave in the step in which it breaks. */
export function advanceAftershock(enemy: Enemy, dt: number): Aftershock | undefined {
  if (enemy.aftershock && (enemy.kind !== "boss" || enemy.hp <= 0)) enemy.aftershock = undefined;
  const shock = enemy.aftershock;
  if (!shock || ruleStep(dt) === 0) return;
  shock.time = Math.max(0, shock.time - dt);
  if (shock.time > 0) return;
  enemy.aftershock = undefined;
  return shock;
}

function standsOn(spot: Point, enemy: Enemy): boolean {
  const room = bossArrivalConfig.clearance + bodyRadius(enemy.kind) + arrivalSearch.elbowRoom;
  return enemy.hp > 0 && planarDistance(enemy, spot) < room;
}

function leavesEscape(hero: Point, spot: Point, passable: Sight): boolean {
  const { turns, length, needed } = escapeWays;
  const bearing = bearingTo(hero, spot);
  return turns.filter((turn) => passable(hero, pointAlong(hero, bearing + turn * Math.PI, length))).length >= needed;
}

function arrivalSpotSafe(hero: Point, spot: Point, options: ArrivalOptions): boolean {
  if (options.visible?.(spot) === false || options.zombies?.some((enemy) => standsOn(spot, enemy))) return false;
  return !options.escape || leavesEscape(hero, spot, options.escape);
}

function findBossArrivalSpot(
  hero: Point,
  free: (point: Point) => boolean,
  routeClear: Sight,
  options: ArrivalOptions,
): Point | undefined {
  return ringPoints(hero, arrivalSearch.radii).find(
    (spot) =>
      Math.max(Math.abs(spot.x), Math.abs(spot.z)) < arrivalSearch.extent &&
      free(spot) &&
      routeClear(hero, spot) &&
      arrivalSpotSafe(hero, spot, options),
  );
}

function isBossDue(run: RunState): boolean {
  if (run.phase !== "playing" || run.wave !== lastWave || run.bossSpawned || run.bossDefeated) return false;
  return run.waveKills >= killQuota(run.district, lastWave);
}

function isInArrivalRange(hero: Point, mark: Point): boolean {
  const distance = planarDistance(hero, mark);
  return distance >= bossArrivalConfig.minimumDistance && distance <= bossArrivalConfig.maximumDistance;
}

/** Marks a fair point in the picture and counts it down, also out of sight; one that stops being fair is replaced. */
export function stageBossArrival(
  run: RunState,
  dt: number,
  free: (point: Point) => boolean,
  routeClear: Sight,
  options: ArrivalOptions = {},
): "waiting" | "marked" | "ready" {
  if (!isBossDue(run) || ruleStep(dt) === 0) return "waiting";
  const { player: hero, bossArrival: mark } = run;
  const unseen = { ...options, visible: undefined };
  // The hero may run on round a corner: the boss finds the same way.
  if (mark && isInArrivalRange(hero, mark) && free(mark)) {
    mark.time = Math.max(0, mark.time - dt);
    if (mark.time > 0) return "waiting";
    if (arrivalSpotSafe(hero, mark, unseen)) return "ready";
    if (options.patient && arrivalSpotSafe(hero, mark, { ...unseen, zombies: undefined })) return "waiting";
  }
  const search = (wanted: ArrivalOptions) => findBossArrivalSpot(hero, free, routeClear, wanted);
  const spot = search(options) ?? (options.overdue ? search(unseen) : undefined);
  run.bossArrival = spot && { ...spot, time: bossArrivalConfig.arrival };
  return spot ? "marked" : "waiting";
}

export function updateFinale(this: WrackfenGame, dt: number): void {
  const { state: run, supplyAccess: grid } = this;
  if (this.practice || !readyForFinale(run)) return;
  this.finaleWait += dt;
  this.finaleHold = run.bossArrival?.time === 0 ? this.finaleHold + dt : 0;
  if (!run.bossArrival && run.time < this.finaleSearchAt) return;
  const { clearance } = bossArrivalConfig;
  const stage = stageBossArrival(
    run,
    dt,
    ({ x, z }) => this.isFree(x, z, clearance),
    (from, to) => grid.clearRoute(from, to, clearance),
    {
      zombies: run.zombies,
      visible: ({ x, z }) => isOnScreen(this.graphics.camera, x, z, arrivalSearch.markHeight),
      escape: (from, to) => grid.contains(to.x, to.z) && grid.leadsStraight(from, to),
      overdue: this.finaleWait >= overdueAfter,
      patient: this.finaleHold < longestHold,
    },
  );
  if (!run.bossArrival) this.finaleSearchAt = run.time + arrivalSearch.every;
  else if (stage === "marked") announceMark(this);
  else if (stage === "ready") releaseBoss(this, run.bossArrival);
}

function announceMark(game: WrackfenGame): void {
  game.ui.toast("HEAVY CONTACT / APPROACH MARKED");
  game.speak("boss-warning");
  game.audio.tone(85, 0.45, 0.16, "triangle", 42);
}

function releaseBoss(game: WrackfenGame, mark: Point): void {
  const run = game.state;
  if (!game.spawnEnemy("boss", undefined, mark)) return;
  run.bossSpawned = true;
  run.bossArrival = undefined;
  game.updateFinaleAid();
  game.ui.banner("CYCLER / DEM-T MUTATION");
  game.speak("boss-cycler", () => run.phase === "playing");
  game.audio.explosion(true);
  game.saveCheckpoint();
}

/** The final stand: heavy reserves once, and a medkit as soon as there is a place for it. */
export function updateFinaleAid(this: WrackfenGame, dt = 0): void {
  const run = this.state;
  if (!run.bossSpawned || run.bossDefeated || run.finaleAidStaged || run.player.hp <= 0 || run.divinePending) return;
  const first = !run.bossReservesGranted;
  if (first) {
    grantBossReserves(run);
    run.bossReservesGranted = true;
  }
  this.finaleAidReviewIn = Math.max(0, this.finaleAidReviewIn - dt);
  if (this.finaleAidReviewIn > 0) return;
  const visible = ({ x, z }: Point) => isOnScreen(this.graphics.camera, x, z, finaleAid.height);
  const { kit } = stageFinaleAid(run, this.supplyAccess, () => this.nextId++, visible);
  if (kit) run.finaleAidStaged = true;
  else this.finaleAidReviewIn = finaleAid.retry;
  if (!kit && !first) return;
  this.ui.toast(`FINAL STAND / RESERVES LOADED / ${kit ? "MEDKIT MARKED" : "CLEAR A SUPPLY LANE"}`, 1, "reward");
  this.saveCheckpoint();
}
