import { planarDistance } from "../core/geometry";
import { type RunState, ruleStep } from "../core/run-state";
import { districts } from "../core/tables";
import { queueBrotherLine } from "../missions/rescues/brotherhood";
import { clearedThreats, coveredThreats, crossingStep, haveBrothersSetOut } from "./crossing";
import {
  circuitPoints,
  distance3,
  type InteriorPoint,
  interiorExit,
  labPowerPanel,
  rooftopCover,
  storey,
  upstairsObjective,
} from "./plan";
import { buildingTargets, createInteriorEnemy, exitConfig, type InteriorState, saveBreachCheckpoint } from "./record";

export interface InteriorObjective {
  point: Readonly<InteriorPoint>;
  title: string;
  seconds: number; // to hold there; 0 is no holding work
}

/** The read-out of the way and the work. */
export interface InteriorStatus {
  title: string;
  status: string;
  floor: "UPSTAIRS" | "DOWNSTAIRS" | "THIS FLOOR";
  next: Readonly<InteriorPoint>;
  direction: "AHEAD" | "BEHIND" | "RIGHT" | "LEFT";
  turn: number; // rad from the view to the next point, positive to the right
  distance: number; // whole metres
  progress: number; // 0..1
  waiting: boolean; // for the survivor, at the exit
}

const workConfig = { reach: 2.4, clear: 4, sameFloor: 1 } as const; // m
const holdSeconds = { usual: 2, cycle: 4, panel: 3 } as const;
const cycles = ["filter", "stabilize", "seal"] as const;

/** Each finished cycle draws a wave to the lab, which nobody at the console sees appear. */
const labWave = { z: 3, x: [3.7, 4.8, 5.9], kinds: ["walker", "walker", "runner"] } as const;

function hold(point: Readonly<InteriorPoint>, title: string, seconds: number = holdSeconds.usual): InteriorObjective {
  return { point, title, seconds };
}

/** What Corrick and Dakko need beyond the three cycles. */
function brothersObjective(interior: InteriorState): InteriorObjective | undefined {
  if (!interior.personal) return;
  if (!interior.powered) return hold(labPowerPanel, "Corrick / Restore the lab power panel", holdSeconds.panel);
  if (!haveBrothersSetOut(interior)) return;
  if (clearedThreats(interior) < coveredThreats || (interior.crossing ?? 0) < 1) {
    return hold(rooftopCover, `Cover Corrick and Dakko / Rooftop scoped fire / Clear ${coveredThreats} threats`, 0);
  }
  return hold(upstairsObjective, "Brothers across / Collect Dakko's sealed stabilizer at the lab console");
}

export function interiorObjective({ breach, district }: RunState): InteriorObjective | undefined {
  const interior = breach?.interior;
  if (!interior) return;
  const { secured, objective } = interior;
  if (secured) {
    const first = district === districts.riverside ? "Bring Emrick downstairs / Return to the street" : undefined;
    return hold(interiorExit, first ?? "Return downstairs / Exit to the street", 0);
  }
  const personal = brothersObjective(interior);
  if (personal) return personal;
  if (district === districts.turkeyPoint)
    return hold(circuitPoints[Math.min(2, objective)], `Disable circuit ${objective + 1}/3`);
  if (district === districts.portDover) {
    if (clearedThreats(interior) >= coveredThreats)
      return hold(upstairsObjective, "Reach the upstairs listening console");
    return hold(rooftopCover, `Rooftop / Stop ${coveredThreats} infected approaching the boat crew`, 0);
  }
  if (district !== districts.blackwater) return hold(upstairsObjective, buildingTargets[district].goal);
  return hold(upstairsObjective, `Prototype ${objective + 1}/3 / ${cycles[objective]}`, holdSeconds.cycle);
}

/** Whether somebody on the hero's floor is too near for him to work. */
export function isEnemyAdjacent({ breach }: RunState): boolean {
  const interior = breach?.interior;
  if (!interior) return false;
  return interior.enemies.some(
    (enemy) =>
      enemy.hp > 0 &&
      !enemy.sector &&
      Math.abs(enemy.height - interior.y) <= workConfig.sameFloor &&
      planarDistance(enemy, interior) <= workConfig.clear,
  );
}

/** Holds the current step; true when that completed it. */
export function advanceInteriorWork(run: RunState, dt: number): boolean {
  const interior = run.breach?.interior;
  const objective = interiorObjective(run);
  if (!interior || !objective || interior.secured || interior.failed || objective.seconds === 0) return false;
  if (distance3(interior, objective.point) > workConfig.reach || isEnemyAdjacent(run)) return false;
  interior.work = Math.min(objective.seconds, interior.work + ruleStep(dt));
  if (interior.work < objective.seconds) return false;
  interior.work = 0;
  completeStep(run, interior);
  saveBreachCheckpoint(run);
  return true;
}

function completeStep(run: RunState, interior: InteriorState): void {
  if (interior.personal && !interior.powered) {
    interior.powered = true;
    interior.hint = "CORRICK / POWER RESTORED / REACH DAKKO UPSTAIRS";
    queueBrotherLine(run, "brother-lab-power");
    return;
  }
  interior.objective++;
  if (interior.personal && interior.objective === crossingStep) {
    interior.hint = "CORRICK + DAKKO / CROSSING BELOW / REACH THE ROOFTOP";
    queueBrotherLine(run, "brother-lab-roof");
    return;
  }
  if (interior.objective >= stepsIn(run.district)) secure(run, interior);
  else if (run.district === districts.blackwater) sendLabWave(interior);
}

function stepsIn(district: number): number {
  if (district === districts.blackwater) return cycles.length;
  return district === districts.turkeyPoint ? circuitPoints.length : 1;
}

function sendLabWave({ enemies, objective }: InteriorState): void {
  labWave.kinds.forEach((kind, index) => {
    enemies.push(createInteriorEnemy(60 + 3 * objective + index, kind, labWave.x[index], labWave.z, storey));
  });
}

function secure({ district }: RunState, interior: InteriorState): void {
  interior.secured = true;
  if (district === districts.riverside) interior.joined = true;
  interior.hint = interior.joined ? "EMRICK / FOLLOWING / HEAD DOWNSTAIRS" : "OBJECTIVE SECURED / RETURN TO THE STREET";
}

const statusConfig = { otherFloor: 1, ahead: 0.35, behind: 2.5 } as const; // m, rad

function floorWord(rise: number): InteriorStatus["floor"] {
  if (rise > statusConfig.otherFloor) return "UPSTAIRS";
  return rise < -statusConfig.otherFloor ? "DOWNSTAIRS" : "THIS FLOOR";
}

function directionWord(turn: number): InteriorStatus["direction"] {
  if (Math.abs(turn) < statusConfig.ahead) return "AHEAD";
  if (Math.abs(turn) > statusConfig.behind) return "BEHIND";
  return turn > 0 ? "RIGHT" : "LEFT";
}

function statusLine(
  run: RunState,
  interior: InteriorState,
  { point, seconds }: InteriorObjective,
  floor: InteriorStatus["floor"],
): string {
  if (distance3(interior, point) < workConfig.reach) {
    if (interior.secured) return "EXIT READY";
    if (seconds > 0 && isEnemyAdjacent(run)) return "CLEAR NEARBY INFECTED";
    if (seconds > 0) return `SECURING / ${Math.ceil(Math.max(0, seconds - interior.work))}s`;
  }
  if (seconds === 0 && !interior.secured) {
    const cleared = Math.min(coveredThreats, clearedThreats(interior));
    return `${cleared}/${coveredThreats} ${interior.personal ? "BROTHERS' CROSSING" : "BOAT CREW"} THREATS CLEARED`;
  }
  return floor === "THIS FLOOR" ? "OBJECTIVE ROUTE" : `${floor} / STAIR ROUTE`;
}

/** `next` is the point that the hero is being led to. With `rifleCase` he looks for that first. */
export function interiorStatus(
  run: RunState,
  next: Readonly<InteriorPoint>,
  rifleCase?: Readonly<InteriorPoint>,
): InteriorStatus {
  const interior = run.breach?.interior;
  const objective = interiorObjective(run);
  if (!interior || !objective) throw new Error("The hero is in no building");
  const { yaw, secured, patient, work } = interior;
  const { point, title, seconds } = objective;
  const waiting =
    secured &&
    run.district === districts.riverside &&
    distance3(interior, interiorExit) < exitConfig.reach &&
    distance3(interior, patient) > exitConfig.escort;
  const floor = floorWord((rifleCase ?? point).y - interior.y);
  const x = next.x - interior.x;
  const z = next.z - interior.z;
  const turn = Math.atan2(x * Math.cos(yaw) - z * Math.sin(yaw), -x * Math.sin(yaw) - z * Math.cos(yaw));
  return {
    title: rifleCase ? "Collect the scoped rifle case" : title,
    status: waiting ? "WAITING FOR EMRICK" : statusLine(run, interior, objective, floor),
    floor,
    next,
    direction: directionWord(turn),
    turn,
    distance: Math.ceil(Math.hypot(x, z)),
    progress: seconds > 0 ? work / seconds : 0,
    waiting,
  };
}
