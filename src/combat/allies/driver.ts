import type { WrackfenGame } from "../../core/game";
import { bearingTo, clampNumber, closestOnSegment, type Point, planarDistance, pointAlong } from "../../core/geometry";
import type { HomeRole } from "../../core/progress/home-contacts";
import { isFighting, type RunState, timerRounding } from "../../core/run-state";
import {
  aboveZero,
  isBoolean,
  isId,
  isNumberIn,
  isOneOf,
  isPointWithin,
  isRecord,
  isSetOf,
} from "../../core/saves/fields";
import { isOnScreen } from "../../core/street/street-view";
import { enemyKindTable, isHeavy, isHostile } from "../../core/tables";
import { rescueConfig, rescuedPeople } from "../../missions/kit/escort";
import { queueBrotherLine } from "../../missions/rescues/brotherhood";
import { convoyConfig } from "../../missions/rescues/convoy-road";
import { survivorFor } from "../../missions/rescues/survivor";
import { type Enemy, staggerEnemy } from "../enemies/enemy";
import { isLiveWarden } from "../enemies/entourage";
import { threatsWithin } from "../weapons/loadout";
import type { AllyCard } from "./allies";
import { isSupportDue, type SupportEvent, strikeCrowd, supportDamage, supportStep, supportWave } from "./ally-support";

type Lane = [start: Point, end: Point];
type Body = [at: Point, radius: number];

/** The rescue network's car, which makes one covering pass a mission. */
export interface RescueDriver {
  owner?: "marrek";
  phase: "ready" | "warning" | "driving" | "spent";
  route: Lane | null;
  progress: number; // metres driven
  warning: number; // seconds left
  scan: number; // seconds
  blocked: boolean; // braking
  hitIds: number[];
}

interface DriverView {
  clear: (from: Point, to: Point, margin: number) => boolean;
  visible: (point: Point) => boolean;
}

type DriverEvent = SupportEvent<"warning" | "started" | "held" | "hit" | "done">;

export const driverConfig = {
  warning: 2.4, // s
  scan: 3, // s
  speed: 9, // m/s
  clearance: 2.85, // m
  length: 40, // m
  room: 4, // m ahead, before he drives on
  hits: 24,
  damage: 500,
  perDistrict: 150,
  stagger: 0.65, // s
} as const;

/** Lanes run along the two main streets. All in metres. */
const laneConfig = {
  offsets: [0, -3, 3, -6, 6], // from the street's middle
  shift: 18, // the most that a lane's middle follows the hero
  offered: 16, // from the hero
  kept: 18,
  quarry: 18, // from the hero to the infected that count
  occupied: 2, // from the lane to one of them, when the warning ends
  seenAt: 0.5, // height
} as const;

/** What must stand in a lane to be worth the pass; a common infected weighs 1. */
const bait = { count: 2, weight: 3, heavy: 4, halfWidth: 1.35, perSize: 0.4 } as const;

/** The car's own outline, and the wider one that it keeps free of friends, in metres. */
const car = { halfLength: 2.35, halfWidth: 1.2, perSize: 0.35 } as const;
const berth = { ahead: 2.55, aside: 1.6, person: 1.05, companion: 0.85, warden: 1.2 } as const;

const crashSparks = { color: 0xddd5b2, count: 4 } as const;

const driverDetails: Readonly<Record<RescueDriver["phase"] | "blocked", string>> = {
  ready: `1 / 1 street pass. From wave ${supportWave}, wait near a clear street with several infected.`,
  warning: "Incoming car: keep the marked mint lane clear.",
  driving: "Covering pass in progress. Not a ride pickup.",
  blocked: "Driver braking for people or an obstruction. Clear the lane to let them leave.",
  spent: "One covering pass completed this mission.",
};

function segmentDistance([start, end]: Lane, point: Point): number {
  return planarDistance(closestOnSegment(start, end, point), point);
}

/** The part of a lane's line between two distances from its start, which may lie beyond its ends. */
function stretch([start, end]: Lane, from: number, to: number): Lane {
  const heading = bearingTo(start, end);
  return [pointAlong(start, heading, from), pointAlong(start, heading, to)];
}

export function driverPosition(driver: RescueDriver): Point | undefined {
  if (!driver.route) return;
  const [start, end] = driver.route;
  const share = driver.progress / driverConfig.length;
  return { x: start.x + (end.x - start.x) * share, z: start.z + (end.z - start.z) * share };
}

/** A pass is announced or under way; one that is held up, also by the hero's ride, may be called off unseen. */
export function isDriverComing({ state: { driver, player }, graphics: { camera } }: WrackfenGame): boolean {
  if (!driver?.route || driver.phase === "spent") return false;
  const { progress, route, blocked } = driver;
  const ends = stretch(route, progress - car.halfLength, progress + car.halfLength);
  const isHeld = blocked || player.vehicle !== null;
  return !isHeld || ends.some(({ x, z }) => isOnScreen(camera, x, z));
}

export function createDriver(contacts: readonly HomeRole[] = [], brothers = false): RescueDriver | undefined {
  if (!contacts.includes("convoy")) return;
  return {
    ...(brothers && contacts.includes("mechanic") && { owner: "marrek" }),
    phase: "ready",
    route: null,
    progress: 0,
    warning: 0,
    scan: driverConfig.scan,
    blocked: false,
    hitIds: [],
  };
}

/** True when the convoy has just earned the driver. */
export function enableDriver(run: RunState): boolean {
  if (run.driver || !isFighting(run) || run.convoy?.phase !== "complete") return false;
  run.driver = createDriver(["convoy", "mechanic"], run.brotherhood?.home.includes("mechanic"));
  return true;
}

/** Whom the car must not touch, with their radius in metres. It only moves while the hero is on foot. */
function driverBodies(run: RunState): Body[] {
  const { player, companion, convoy, zombies } = run;
  const bodies = [player, ...rescuedPeople(run)].map((person): Body => [person, berth.person]);
  if (companion && companion.phase !== "away") bodies.push([companion, berth.companion]);
  if (convoy) bodies.push([convoy, convoyConfig.radius]);
  for (const enemy of zombies) if (isLiveWarden(enemy)) bodies.push([enemy, berth.warden]);
  return bodies;
}

/** A lane also keeps away from open exits: whoever came to rest there during a pass would hold the car for good. */
function laneBodies(run: RunState): Body[] {
  const led = rescuedPeople(run).filter(({ phase }) => phase !== "complete");
  return [...driverBodies(run), ...led.map(({ exit }): Body => [exit, rescueConfig.exitRadius + berth.person])];
}

function laneClear(way: Lane, bodies: readonly Body[]): boolean {
  const swept = stretch(way, -berth.ahead, planarDistance(...way) + berth.ahead);
  return bodies.every(([at, radius]) => segmentDistance(swept, at) > berth.aside + radius);
}

function isOpenRoad(way: Lane, bodies: readonly Body[], view: DriverView): boolean {
  return laneClear(way, bodies) && view.clear(...way, driverConfig.clearance);
}

/** Each starts at its end farther from the hero, so that the car comes towards him. */
function lanesBeside(hero: Point): Lane[] {
  const { shift, offsets } = laneConfig;
  return (["x", "z"] as const).flatMap((axis) => {
    const middle = clampNumber(hero[axis], -shift, shift);
    const half = ((hero[axis] < middle ? -1 : 1) * driverConfig.length) / 2;
    const at = (along: number, across: number) => (axis === "x" ? { x: along, z: across } : { x: across, z: along });
    return offsets.map((offset): Lane => [at(middle - half, offset), at(middle + half, offset)]);
  });
}

/** 0 for a lane that isn't worth the pass. */
function laneWeight(lane: Lane, quarry: readonly Enemy[]): number {
  const inLane = quarry.filter(
    (enemy) => segmentDistance(lane, enemy) < bait.halfWidth + bait.perSize * enemyKindTable[enemy.kind].size,
  );
  const weight = inLane.reduce((sum, { kind }) => sum + (isHeavy(kind) ? bait.heavy : 1), 0);
  return inLane.length >= bait.count && weight >= bait.weight ? weight : 0;
}

export function findDriverLane(run: RunState, view: DriverView): Lane | undefined {
  const { player } = run;
  const quarry = threatsWithin(run, run.zombies, laneConfig.quarry);
  const bodies = laneBodies(run);
  let best: Lane | undefined;
  let heaviest = 0;
  for (const lane of lanesBeside(player)) {
    const nearest = closestOnSegment(...lane, player);
    if (planarDistance(nearest, player) > laneConfig.offered || !view.visible(nearest)) continue;
    const weight = isOpenRoad(lane, bodies, view) ? laneWeight(lane, quarry) : 0;
    if (weight <= heaviest) continue;
    best = lane;
    heaviest = weight;
  }
  return best;
}

/** Calls off a pass; he makes it later, from its start. */
export function resetDriver(driver: RescueDriver): void {
  driver.phase = "ready";
  driver.route = null;
  driver.progress = driver.warning = 0;
  driver.scan = driverConfig.scan;
  driver.blocked = false;
  driver.hitIds = [];
}

function lookForLane(run: RunState, driver: RescueDriver, elapsed: number, view: DriverView): DriverEvent | undefined {
  driver.scan -= elapsed;
  if (driver.scan > timerRounding) return;
  driver.scan = driverConfig.scan;
  driver.route = findDriverLane(run, view) ?? null;
  if (!driver.route) return;
  driver.phase = "warning";
  driver.warning = driverConfig.warning;
  return { kind: "warning", targets: [] };
}

function isOccupied(run: RunState, lane: Lane): boolean {
  const quarry = threatsWithin(run, run.zombies, laneConfig.quarry);
  return quarry.some((enemy) => segmentDistance(lane, enemy) <= laneConfig.occupied);
}

function warn(
  run: RunState,
  driver: RescueDriver,
  lane: Lane,
  elapsed: number,
  view: DriverView,
): DriverEvent | undefined {
  const safe = isOpenRoad(lane, laneBodies(run), view) && segmentDistance(lane, run.player) <= laneConfig.kept;
  driver.warning -= elapsed;
  if (safe && driver.warning > timerRounding) return;
  if (!safe || !isOccupied(run, lane)) {
    resetDriver(driver);
    return;
  }
  driver.warning = 0;
  driver.phase = "driving";
  return { kind: "started", targets: [] };
}

/** The enemies under the car's body whom it has not hit before. */
function runOver(run: RunState, { hitIds }: RescueDriver, body: Lane): Enemy[] {
  const targets = run.zombies
    .filter(
      (enemy) =>
        isHostile(enemy) &&
        segmentDistance(body, enemy) < car.halfWidth + car.perSize * enemyKindTable[enemy.kind].size &&
        !hitIds.includes(enemy.id),
    )
    .slice(0, driverConfig.hits - hitIds.length);
  for (const { id } of targets) hitIds.push(id);
  return targets;
}

function drive(
  run: RunState,
  driver: RescueDriver,
  lane: Lane,
  elapsed: number,
  view: DriverView,
): DriverEvent | undefined {
  const { progress: from, blocked: wasBlocked } = driver;
  const { length, speed, room } = driverConfig;
  const to = Math.min(length, from + speed * elapsed);
  // Behind somebody who walks ahead he would else brake, with his horn, at every step.
  const needed = wasBlocked ? Math.min(length, from + room) : to;
  driver.blocked = !isOpenRoad(stretch(lane, from, needed), driverBodies(run), view);
  if (driver.blocked) return wasBlocked ? undefined : { kind: "held", targets: [] };
  driver.progress = to;
  const targets = runOver(run, driver, stretch(lane, from - car.halfLength, to + car.halfLength));
  if (to < length) return targets.length > 0 ? { kind: "hit", targets } : undefined;
  driver.phase = "spent";
  return { kind: "done", targets };
}

export function advanceDriver(run: RunState, dt: number, view: DriverView): DriverEvent | undefined {
  const { driver } = run;
  const elapsed = supportStep(run, dt);
  if (!driver || driver.phase === "spent" || elapsed === 0 || !isSupportDue(run)) return;
  if (!driver.route) return lookForLane(run, driver, elapsed, view);
  return (driver.phase === "warning" ? warn : drive)(run, driver, driver.route, elapsed, view);
}

function isLaneEnd(value: unknown): value is Point {
  return isPointWithin(value, laneConfig.shift + driverConfig.length / 2);
}

function isLane(value: unknown): boolean {
  if (!Array.isArray(value) || value.length !== 2) return false;
  const [start, end]: unknown[] = value;
  if (!isLaneEnd(start) || !isLaneEnd(end)) return false;
  const follows = (axis: "x" | "z") => start[axis] === end[axis] && isOneOf(start[axis], laneConfig.offsets);
  return (follows("x") || follows("z")) && Math.abs(planarDistance(start, end) - driverConfig.length) <= 1e-6;
}

export function isValidDriver(value: unknown): value is RescueDriver {
  if (!isRecord(value) || !isOneOf(value.owner, [undefined, "marrek"])) return false;
  const { phase, route, progress, warning, scan, blocked, hitIds } = value;
  const { length, hits } = driverConfig;
  const hasSetOff = phase === "driving" || phase === "spent";
  if (!isNumberIn(scan, 0, driverConfig.scan) || !isSetOf(hitIds, hasSetOff ? hits : 0, isId)) return false;
  if (phase === "ready" ? route !== null : !isLane(route)) return false;
  if (phase === "warning" ? !isNumberIn(warning, aboveZero, driverConfig.warning) : warning !== 0) return false;
  if (phase === "driving") return isBoolean(blocked) && isNumberIn(progress, 0, length) && progress !== length;
  return isOneOf(phase, ["ready", "warning", "spent"]) && blocked === false && progress === (hasSetOff ? length : 0);
}

export function driverCards(driver: RescueDriver | undefined): AllyCard[] {
  return driver ? [{ name: "Rescue driver", detail: driverDetails[driver.blocked ? "blocked" : driver.phase] }] : [];
}

function crash(game: WrackfenGame, targets: readonly Enemy[], at: Point): void {
  strikeCrowd(game, targets, supportDamage(game.state, driverConfig), false, at);
  for (const enemy of targets) staggerEnemy(enemy, driverConfig.stagger);
  game.audio.enemyCrash();
  game.graphics.spark(at.x, at.z, crashSparks.color, crashSparks.count);
}

function announceStart(game: WrackfenGame, { owner }: RescueDriver): void {
  // Where Marrek himself is the one to rescue, somebody else is at the wheel.
  const marrek = owner === "marrek" && survivorFor(game.state.district).name !== "Marrek";
  const text = marrek ? "MARREK / YOUR BROTHER IS COVERING THE STREET / ONE PASS" : "RESCUE DRIVER / ONE COVERING PASS";
  game.ui.toast(text, 1, "companion");
  if (marrek) queueBrotherLine(game.state, "brother-marrek-return");
  game.audio.rescueDriver(true);
}

export function updateDriver(this: WrackfenGame, dt: number): void {
  const { driver } = this.state;
  if (!driver || this.practice || this.divineMoment) return;
  const event = advanceDriver(this.state, dt, {
    clear: (from, to, margin) => this.supplyAccess.clearRoute(from, to, margin),
    visible: ({ x, z }) => this.graphics.lookoutVisible({ x, y: laneConfig.seenAt, z }),
  });
  if (!event) return;
  const { kind, targets } = event;
  const at = driverPosition(driver);
  if (at && targets.length > 0) crash(this, targets, at);
  if (kind === "warning") this.ui.toast("RESCUE DRIVER INCOMING / KEEP THE MINT LANE CLEAR", 1, "companion");
  if (kind === "started") announceStart(this, driver);
  if (kind === "held") this.ui.toast("DRIVER BRAKING / CLEAR THE CAR'S PATH", 0, "companion");
  if (kind === "done") this.ui.toast("RESCUE DRIVER / PASS COMPLETE", 0, "companion");
  if (kind === "warning" || kind === "held") this.audio.rescueDriver();
  if (kind !== "hit" && kind !== "held") this.requestCheckpoint();
}
