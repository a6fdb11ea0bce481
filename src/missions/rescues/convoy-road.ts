import { bearingTo, type Point, planarDistance } from "../../core/geometry";
import type { RunState } from "../../core/run-state";
import { type AccessGrid, isWalkableCell } from "../../core/street/access-grid";
import type { Obstacle } from "../../core/street/district-layout";
import { districts } from "../../core/tables";
import { operationPoints } from "../field/operation";
import { type BlockedReason, centralStreet, isMissionOpen } from "../framework";
import type { EscortPhase } from "../kit/escort";
import { isSpacedFrom, researchPoints } from "../kit/sites";

/** A transport full of survivors, escorted through a road barrier to the exit. */
export interface ConvoyMission {
  phase: EscortPhase;
  x: number;
  z: number;
  angle: number;
  route: [Point, Point, ...Point[]]; // the gate stands on the second point
  next: number; // index of the point it drives to; the route's length at the exit
  progress: number; // seconds held at the exit
  blocked: BlockedReason;
  gate?: { progress: number; open: boolean };
}

export interface ConvoyGate {
  x: number;
  z: number;
  angle: number;
  console: Point;
}

export const convoyConfig = {
  radius: 2.7,
  speed: 2.8,
  contact: 4.2,
  tether: 10,
  threat: 5.5,
  seconds: 4,
  score: 1500,
  gateSeconds: 6,
} as const;

const gateSize = { width: 6.9, depth: 0.36, consoleOffset: 4.1 } as const; // m

const convoyPlan = {
  crossing: 0.9, // m from the barrier to where the street is entered
  hero: 5, // m from the start
  gap: 6, // m from other missions' points to either end
  consoleGap: 5,
  gateRoom: 3.7,
} as const;

/** Half extents in metres: across, then along. */
export const bodySize = { transport: [1.16, 2.35], gate: [gateSize.width / 2, gateSize.depth / 2] } as const;

type ConvoyRoute = [start: Point, gate: Point, exit: Point];

export const convoyStart = 27; // m along a main street, from the crossing

/** Along either main street, in either direction. */
const convoyRoutes: readonly ConvoyRoute[] = [0, -3, 3].flatMap((aside) =>
  [-1, 1].flatMap((side) =>
    (["x", "z"] as const).map((axis): ConvoyRoute => {
      const at = (along: number) => (axis === "x" ? { x: along, z: aside } : { x: aside, z: along });
      return [at(convoyStart * side), at(0), at(-30 * side)];
    }),
  ),
);

export function isConvoyOpen(convoy: ConvoyMission | undefined): boolean {
  return isMissionOpen(convoy);
}

export function convoyGate({ route }: Pick<ConvoyMission, "route">): ConvoyGate {
  const [start, { x, z }] = route;
  const angle = bearingTo(start, { x, z });
  const { consoleOffset } = gateSize;
  return { x, z, angle, console: { x: x + consoleOffset * Math.cos(angle), z: z - consoleOffset * Math.sin(angle) } };
}

/** What a standing part of the convoy covers of the road. */
function footprint({ x, z, angle }: Point & { angle: number }, part: keyof typeof bodySize): Obstacle {
  const [across, along] = bodySize[part];
  const cos = Math.abs(Math.cos(angle));
  const sin = Math.abs(Math.sin(angle));
  return { x, z, w: 2 * (across * cos + along * sin), d: 2 * (across * sin + along * cos) };
}

/** The box that blocks the road while the gate is closed. */
export function gateBarrier(convoy: Pick<ConvoyMission, "route">): Obstacle {
  return footprint(convoyGate(convoy), "gate");
}

/** What the saved transport covers of the road, in which it stays. */
export function parkedTransport(convoy: ConvoyMission): Obstacle {
  return footprint(convoy, "transport");
}

export function convoyUnlocked({ district, wave, rescue }: RunState): boolean {
  return district === districts.ironworks && wave >= 3 && rescue?.phase === "complete";
}

/** The points of other missions, of those that are still open or of all. */
function otherPoints(run: RunState, onlyOpen: boolean): Point[] {
  const { relay, rescue } = run;
  const points = researchPoints(run);
  if (relay && (isMissionOpen(relay) || !onlyOpen)) points.push(relay);
  if (rescue && (isMissionOpen(rescue) || !onlyOpen)) points.push(rescue, rescue.exit);
  return points;
}

function isRouteOpen(run: RunState, access: AccessGrid, route: ConvoyRoute, others: readonly Point[]): boolean {
  const { crossing, hero, gap, consoleGap, gateRoom } = convoyPlan;
  const [start, gate, exit] = route;
  const { console } = convoyGate({ route });
  const jobs = operationPoints(run);
  const canDrive = (from: Point, to: Point) => access.clearRoute(from, to, convoyConfig.radius);
  return (
    isWalkableCell([gateBarrier({ route })], centralStreet.x, centralStreet.z, crossing) &&
    [start, exit, console].every((point) => isSpacedFrom(jobs, point)) &&
    planarDistance(run.player, start) >= hero &&
    [start, exit].every((end) => isSpacedFrom(others, end, gap)) &&
    isSpacedFrom(others, console, consoleGap) &&
    access.contains(console.x, console.z) &&
    access.clearRoute(gate, gate, gateRoom) &&
    canDrive(start, gate) &&
    canDrive(gate, exit) &&
    canDrive(exit, exit) &&
    access.route(run.player, start) !== null
  );
}

/** A finished mission's place is given up when the convoy would find no road beside it. */
export function planConvoy(run: RunState, access: AccessGrid): ConvoyMission | null {
  if (run.convoy || !convoyUnlocked(run)) return null;
  const toStart = ([start]: ConvoyRoute) => planarDistance(run.player, start);
  const routes = [...convoyRoutes].sort((a, b) => toStart(a) - toStart(b));
  const open = (others: Point[]) => routes.find((route) => isRouteOpen(run, access, route, others));
  const found = open(otherPoints(run, false)) ?? open(otherPoints(run, true));
  if (!found) return null;
  const [start, gate, exit] = structuredClone(found);
  return {
    phase: "waiting",
    x: start.x,
    z: start.z,
    angle: bearingTo(start, gate),
    route: [start, gate, exit],
    next: 1,
    progress: 0,
    blocked: "",
    gate: { progress: 0, open: false },
  };
}
