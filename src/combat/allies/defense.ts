import type { WrackfenGame } from "../../core/game";
import { type Point, planarDistance } from "../../core/geometry";
import type { HomeRole } from "../../core/progress/home-contacts";
import { isFighting, type RunState, timerRounding } from "../../core/run-state";
import { aboveZero, isIntegerIn, isNumberIn, isRecord } from "../../core/saves/fields";
import type { AccessGrid } from "../../core/street/access-grid";
import type { Sight } from "../../core/street/sight";
import { districts, isHeavy, isHostile } from "../../core/tables";
import { queueBrotherLine } from "../../missions/rescues/brotherhood";
import type { Enemy } from "../enemies/enemy";
import type { AllyCard } from "./allies";
import { isSupportDue, type SupportEvent, strikeCrowd, supportDamage, supportStep, supportWave } from "./ally-support";

/** The engineer's grid: a circle in the street that discharges into those lured into it. */
export interface Defense {
  x: number;
  z: number;
  charges: number;
  phase: "ready" | "warning" | "discharge" | "spent";
  time: number; // seconds left of the phase; when ready, of the recharge
  scan: number; // seconds
}

interface DefenseView {
  clear: Sight;
  visible: (point: Point) => boolean;
}

type DefenseEvent = SupportEvent<"warning" | "pulse" | "cancel">;

export const defenseConfig = {
  charges: 2,
  radius: 4.5, // m
  warning: 1.4, // s
  discharge: 0.8, // s
  cooldown: 12, // s
  scan: 0.5, // s
  targets: 16,
  damage: 420,
  perDistrict: 100,
  clearance: 4.7, // m from every obstacle
  reach: 16, // m to the hero
  district: districts.ironworks, // where the engineer is rescued
} as const;

/** What must stand in the circle to be worth a charge; a common infected weighs 1. */
const bait = { count: 2, weight: 3, heavy: 2 } as const;

/** The first with room enough is taken. */
const defenseSpots: readonly Point[] = [
  { x: 0, z: -6 },
  { x: 0, z: 8 },
  { x: -8, z: 0 },
  { x: 8, z: 0 },
  { x: 0, z: -12 },
  { x: 0, z: 20 },
  { x: -20, z: 0 },
  { x: 20, z: 0 },
];

export function createDefense(contacts: readonly HomeRole[] | undefined, grid: AccessGrid): Defense | undefined {
  if (!contacts?.includes("engineer")) return;
  const spot = defenseSpots.find((at) => grid.contains(at.x, at.z) && grid.clearRoute(at, at, defenseConfig.clearance));
  return spot && { ...spot, charges: defenseConfig.charges, phase: "ready", time: 0, scan: 0 };
}

/** True when the engineer's rescue has just earned the grid. */
export function enableDefense(run: RunState, grid: AccessGrid): boolean {
  if (run.defense || run.district !== defenseConfig.district) return false;
  if (!isFighting(run) || run.rescue?.phase !== "complete") return false;
  run.defense = createDefense(["engineer"], grid);
  return run.defense !== undefined;
}

function gridTargets(run: RunState, centre: Point, view: DefenseView): Enemy[] {
  return run.zombies
    .filter(
      (enemy) => isHostile(enemy) && planarDistance(centre, enemy) <= defenseConfig.radius && view.clear(centre, enemy),
    )
    .slice(0, defenseConfig.targets);
}

function isWorthACharge(targets: readonly Enemy[]): boolean {
  const weight = targets.reduce((sum, { kind }) => sum + (isHeavy(kind) ? bait.heavy : 1), 0);
  return targets.length >= bait.count && weight >= bait.weight;
}

function isAttended(run: RunState, centre: Point, view: DefenseView): boolean {
  return planarDistance(run.player, centre) <= defenseConfig.reach && view.visible(centre);
}

function enter(defense: Defense, phase: Defense["phase"], seconds: number): void {
  defense.phase = phase;
  defense.time = seconds;
}

function watchCircle(run: RunState, defense: Defense, elapsed: number, view: DefenseView): DefenseEvent | undefined {
  if (defense.time > 0 || !isAttended(run, defense, view)) return;
  defense.scan -= elapsed;
  if (defense.scan > 0) return;
  defense.scan = defenseConfig.scan;
  if (!isWorthACharge(gridTargets(run, defense, view))) return;
  enter(defense, "warning", defenseConfig.warning);
  return { kind: "warning", targets: [] };
}

/** A charge that the hero walks away from, or that finds nobody, costs nothing. */
function charge(run: RunState, defense: Defense, view: DefenseView): DefenseEvent | undefined {
  const attended = isAttended(run, defense, view);
  if (attended && defense.time > timerRounding) return;
  const targets = attended ? gridTargets(run, defense, view) : [];
  if (targets.length === 0) {
    enter(defense, "ready", 0);
    defense.scan = defenseConfig.scan;
    return { kind: "cancel", targets };
  }
  defense.charges--;
  enter(defense, "discharge", defenseConfig.discharge);
  return { kind: "pulse", targets };
}

export function advanceDefense(run: RunState, dt: number, view: DefenseView): DefenseEvent | undefined {
  const { defense } = run;
  const elapsed = supportStep(run, dt);
  if (!defense || defense.phase === "spent" || elapsed === 0 || !isSupportDue(run)) return;
  defense.time = Math.max(0, defense.time - elapsed);
  if (defense.phase === "ready") return watchCircle(run, defense, elapsed, view);
  if (defense.phase === "warning") return charge(run, defense, view);
  if (defense.time > timerRounding) return;
  if (defense.charges > 0) enter(defense, "ready", defenseConfig.cooldown);
  else enter(defense, "spent", 0);
}

export function isValidDefense(value: unknown): value is Defense {
  if (!isRecord(value) || !defenseSpots.some(({ x, z }) => value.x === x && value.z === z)) return false;
  if (!isNumberIn(value.scan, 0, defenseConfig.scan)) return false;
  const { phase, charges, time } = value;
  const { charges: full, cooldown, warning, discharge } = defenseConfig;
  if (phase === "ready") return isIntegerIn(charges, 1, full) && isNumberIn(time, 0, cooldown);
  if (phase === "warning") return isIntegerIn(charges, 1, full) && isNumberIn(time, aboveZero, warning);
  if (phase === "discharge") return isIntegerIn(charges, 0, full - 1) && isNumberIn(time, aboveZero, discharge);
  return phase === "spent" && charges === 0 && time === 0;
}

export function defenseCards(defense: Defense | undefined): AllyCard[] {
  if (!defense) return [];
  const advice =
    defense.phase === "spent"
      ? "Power spent this mission."
      : `Blue circle on map; lead a group through it on foot from wave ${supportWave}.`;
  return [
    { name: "Corrick / Engineer grid", detail: `${defense.charges} / ${defenseConfig.charges} discharges. ${advice}` },
  ];
}

export function updateDefense(this: WrackfenGame, dt: number): void {
  const run = this.state;
  const { defense } = run;
  if (!defense || this.practice || this.divineMoment) return;
  const event = advanceDefense(run, dt, {
    clear: (from, to) => this.fuelSight(from, to),
    visible: (point) => this.graphics.companionVisible(point),
  });
  if (!event) return;
  this.requestCheckpoint();
  if (event.kind === "warning") {
    this.audio.notify();
    this.ui.toast("ENGINEER GRID CHARGING / LURE INFECTED INTO THE BLUE CIRCLE", 0, "companion");
  } else if (event.kind === "pulse") {
    queueBrotherLine(run, "brother-corrick-return");
    strikeCrowd(this, event.targets, supportDamage(run, defenseConfig), true, defense);
    this.audio.shot(true);
    this.audio.noiseBurst(0.3, 0.12, 1600);
    this.ui.toast(`ENGINEER GRID / ${defense.charges} DISCHARGES LEFT`, 0, "companion");
  }
}
