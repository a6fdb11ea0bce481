import { hostilesNear } from "../../combat/enemies/crowds";
import type { Enemy } from "../../combat/enemies/enemy";
import { angleDifference, bearingTo, clampNumber, type Point, planarDistance, pointAlong } from "../../core/geometry";
import { amend, isFighting, type RunState, ruleStep } from "../../core/run-state";
import type { Sight } from "../../core/street/sight";
import { isHostile } from "../../core/tables";
import type { BlockedReason } from "../framework";
import { companionRepairBonus, type RescueTask, repairThreat, rescueTaskConfig } from "../rescues/rescue-task";
import { addProgress, isThreatened } from "./work";

export type EscortPhase = "waiting" | "escort" | "complete";

/** A person who follows the hero's trail to an exit. */
export interface EscortRecord {
  x: number;
  z: number;
  angle: number; // from +z towards +x
  exit: Point;
  phase: EscortPhase;
  path: Point[]; // breadcrumbs
  progress: number; // 0..4 of the hold at the exit, however long that takes
  blocked: BlockedReason;
  task?: RescueTask; // the specialist only
  wobbinWork?: number; // the specialist only: seconds of help spent
}

export interface EscortPoint {
  point: Point;
  kind: "person" | "transport";
}

export const rescueConfig = {
  contact: 2.6, // m
  follow: 1.8, // m
  tether: 12, // m
  speed: 4.2, // m/s
  threat: 3.2, // m
  exitRadius: 2.6, // m
  seconds: 4,
  pathLimit: 96,
  health: 15,
  score: 500, // times the district's number
} as const;

/** A hero who brushes round a corner must still be seen from the crumb before, or the trail ends there. */
const trailConfig = { spacing: 0.35, arrival: 0.04 } as const; // m
const besideHero = 1; // rad to either side of the way from him to the exit
const kitConfig = { reach: 1.6, tether: 8 } as const; // m
const coverConfig = { stride: 0.3, contact: 1.7, together: 0.01, slack: 0.001 } as const; // m

/** Metres within which an enemy counts as being after an escort. */
const guardReach = { person: 3.5, transport: 5.5 } as const;

export interface EscortOptions {
  patient?: EscortRecord; // the specialist when absent
  finish?: boolean; // false leaves the hold at the exit to the caller
  speed?: number;
  follow?: number;
  score?: number;
  health?: number;
  coveredAdvance?: boolean; // walks on towards the hero under threat
}

export function createFollower(x: number, z: number, exit: Point): EscortRecord {
  return { x, z, angle: 0, exit: copyOf(exit), phase: "waiting", path: [], progress: 0, blocked: "" };
}

/** How long the hold at the exit takes. */
export function taskSeconds(task: RescueTask | undefined): number {
  if (!task || task.kind === "medical") return rescueConfig.seconds;
  return rescueTaskConfig[task.workshop ? "workshop" : task.kind];
}

function copyOf({ x, z }: Point): Point {
  return { x, z };
}

export function isAtExit({ exit }: EscortRecord, who: Point): boolean {
  return planarDistance(who, exit) <= rescueConfig.exitRadius;
}

/** The one who is led, and the hero with him. */
export function areAtExit(person: EscortRecord, hero: Point): boolean {
  return isAtExit(person, person) && isAtExit(person, hero);
}

function isInDanger(run: RunState, person: EscortRecord, clear: Sight): boolean {
  if (isThreatened(run, person, rescueConfig.threat, clear)) return true;
  const { task, phase, exit } = person;
  if (phase !== "escort" || !task || task.kind === "medical" || !isAtExit(person, person)) return false;
  return isThreatened(run, exit, repairThreat[task.kind], clear);
}

/** A step towards the hero is safe when it leads away from every enemy within arm's reach. */
function canAdvanceCovered({ player, zombies }: RunState, person: EscortRecord, clear: Sight): boolean {
  if (person.phase !== "escort" || areAtExit(person, player)) return false;
  const { stride, contact, together, slack } = coverConfig;
  const next =
    planarDistance(person, player) > together ? pointAlong(person, bearingTo(person, player), stride) : person;
  const barsTheWay = (enemy: Enemy) =>
    !clear(person, player) || planarDistance(enemy, next) <= planarDistance(enemy, person) + slack;
  return clear(person, next) && !hostilesNear(person, zombies, contact, clear).some(barsTheWay);
}

function escortBlocker(run: RunState, person: EscortRecord, halted: boolean): BlockedReason {
  if (run.player.vehicle) return "vehicle";
  if (halted) return "threat";
  return planarDistance(person, run.player) > rescueConfig.tether ? "distance" : "";
}

function joinHero(person: EscortRecord, hero: Point, clear: Sight): "joined" | undefined {
  if (planarDistance(person, hero) > rescueConfig.contact) return;
  if (!clear(person, hero)) {
    person.blocked = "path";
    return;
  }
  person.phase = "escort";
  person.angle = bearingTo(person, hero); // as he has looked at him until now
  person.path = [copyOf(hero)];
  return "joined";
}

function collectKit(person: EscortRecord, hero: Point, clear: Sight): boolean {
  const { task } = person;
  if (!task?.kit || task.collected || planarDistance(person, hero) >= kitConfig.tether) return false;
  if (planarDistance(hero, task.kit) > kitConfig.reach || !clear(hero, task.kit)) return false;
  task.collected = true;
  return true;
}

function layTrail(person: EscortRecord, hero: Point, clear: Sight): void {
  const { path } = person;
  const last = path.at(-1) ?? person;
  if (path.length >= rescueConfig.pathLimit || planarDistance(last, hero) <= trailConfig.spacing) return;
  if (clear(last, hero)) path.push(copyOf(hero));
}

function walkTrail(person: EscortRecord, hero: Point, metres: number, follow: number, clear: Sight): void {
  const { path } = person;
  let budget = metres;
  while (path.length > 0 && budget > 0) {
    const [crumb] = path;
    if (path.length === 1 && planarDistance(person, hero) <= follow) return;
    if (!clear(person, crumb)) {
      person.blocked = "path";
      return;
    }
    const gap = planarDistance(person, crumb);
    if (gap > trailConfig.arrival) {
      const stride = Math.min(budget, gap);
      person.angle = bearingTo(person, crumb);
      amend(person, pointAlong(person, person.angle, stride));
      budget -= stride;
      if (stride < gap) return;
    }
    path.shift();
  }
}

/** Behind a hero who stops just inside the exit's ring a follower would stay outside: he comes in beside him. */
function enterRing(person: EscortRecord, hero: Point, metres: number, follow: number, clear: Sight): void {
  const inwards = bearingTo(hero, person.exit);
  const aside = clampNumber(angleDifference(bearingTo(hero, person), inwards), -besideHero, besideHero);
  person.path = [pointAlong(hero, inwards + aside, follow)];
  walkTrail(person, hero, metres, 0, clear);
}

function followHero(person: EscortRecord, hero: Point, step: number, clear: Sight, options: EscortOptions): void {
  const { speed = rescueConfig.speed, follow = rescueConfig.follow } = options;
  const lag = planarDistance(person, hero) - follow;
  if (lag < trailConfig.arrival && isAtExit(person, hero) && !isAtExit(person, person)) {
    enterRing(person, hero, speed * step, follow, clear);
    return;
  }
  const inSight = clear(person, hero);
  if (inSight) person.path = [copyOf(hero)];
  else layTrail(person, hero, clear);
  walkTrail(person, hero, inSight ? Math.min(speed * step, lag) : speed * step, follow, clear);
  if (person.path.length === 0 && lag > 0 && !clear(person, hero)) person.blocked = "path";
}

function isReadyToHold(person: EscortRecord, hero: Point, clear: Sight): boolean {
  const { blocked, task, exit } = person;
  if (blocked) return false;
  if (!task) return true;
  return (task.kind !== "medical" || task.collected === true) && clear(hero, exit) && clear(person, exit);
}

function bringToSafety(run: RunState, person: EscortRecord, options: EscortOptions): "saved" {
  const { score = rescueConfig.score * (run.district + 1), health = rescueConfig.health } = options;
  person.phase = "complete";
  person.path = [];
  run.score += score;
  run.player.hp = Math.min(run.upgrades.maxHp, run.player.hp + health);
  return "saved";
}

/** One step of a person's way home: waiting, following the hero's trail, holding the exit with him. */
export function advanceEscort(
  run: RunState,
  dt: number,
  clear: Sight,
  options: EscortOptions = {},
): "joined" | "supplied" | "saved" | undefined {
  const hero = run.player;
  const person = options.patient ?? run.rescue;
  const step = ruleStep(dt);
  if (!person || person.phase === "complete" || !isFighting(run) || step === 0) return;

  const threatened = isInDanger(run, person, clear);
  const halted = threatened && !(options.coveredAdvance && canAdvanceCovered(run, person, clear));
  person.blocked = escortBlocker(run, person, halted);
  if (person.blocked) return;
  if (person.phase === "waiting") return joinHero(person, hero, clear);
  if (collectKit(person, hero, clear)) return "supplied";

  followHero(person, hero, step, clear, options);
  if (!areAtExit(person, hero)) return;
  if (threatened) person.blocked = "threat";
  if (options.finish === false || !isReadyToHold(person, hero, clear)) return;
  const worked = step + (options.patient ? 0 : companionRepairBonus(run, step, clear));
  const { seconds } = rescueConfig;
  if (addProgress(person, (worked * seconds) / taskSeconds(person.task), seconds)) {
    return bringToSafety(run, person, options);
  }
}

/** Everybody whom the hero leads to an exit, also before and after that. */
export function rescuedPeople({ rescue, shopRescue, family, wardenRecovery }: RunState): EscortRecord[] {
  const people = [rescue, shopRescue?.patient, ...(family?.members ?? []), wardenRecovery?.patient];
  return people.filter((person) => person !== undefined);
}

/** Everybody and everything under escort now. */
export function escortPoints(run: RunState): EscortPoint[] {
  const led = rescuedPeople(run).filter(({ phase }) => phase === "escort");
  const escorts = led.map((point): EscortPoint => ({ point, kind: "person" }));
  if (run.convoy?.phase === "escort") escorts.push({ point: run.convoy, kind: "transport" });
  return escorts;
}

export function threatensEscort(enemy: Enemy, escorts: readonly EscortPoint[], clear: Sight = () => true): boolean {
  return (
    isHostile(enemy) &&
    escorts.some(({ point, kind }) => planarDistance(point, enemy) < guardReach[kind] && clear(point, enemy))
  );
}
