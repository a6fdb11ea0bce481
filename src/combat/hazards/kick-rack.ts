import { type Point, pointAlong } from "../../core/geometry";
import { isFighting, type RunState } from "../../core/run-state";
import { isRecord } from "../../core/saves/fields";
import { buildingAt, overlaps } from "../../core/street/building-gaps";
import type { Obstacle } from "../../core/street/district-layout";
import type { Sight } from "../../core/street/sight";
import type { Enemy } from "../enemies/enemy";
import { shelfKickConfig } from "../enemies/intents";

/** The shelf rack that blocks a passage until the Oskid kicks it down. */
export interface KickRack {
  broken: boolean;
}

export type KickRackLayout = Obstacle;

export const kickRackConfig = { depth: 0.8, settle: 1.1, parts: 21 } as const; // m, s, pieces of its collapse
const rackShape = { narrowest: 2, widest: 5, standOff: 0.55, overhang: 0.3 } as const; // m

export function createKickRack(): KickRack {
  return { broken: false };
}

export function isValidKickRack(value: unknown): value is KickRack {
  return isRecord(value) && typeof value.broken === "boolean";
}

export function findKickRack(obstacles: readonly Obstacle[]): KickRackLayout | undefined {
  const left = buildingAt(obstacles, 23, -22);
  const right = buildingAt(obstacles, 38, -22);
  if (!left || !right) return;
  const start = left.x + left.w / 2;
  const gap = right.x - right.w / 2 - start;
  if (gap < rackShape.narrowest || gap > rackShape.widest) return;
  const front = Math.max(left.z + left.d / 2, right.z + right.d / 2);
  const rack = {
    x: start + gap / 2,
    z: front + rackShape.standOff,
    w: gap + rackShape.overhang,
    d: kickRackConfig.depth,
  };
  return obstacles.some((box) => overlaps(box, rack)) ? undefined : rack;
}

/** Where a kick along the heading meets the rack. */
export function castKickRack(
  box: KickRackLayout,
  from: Point,
  heading: number,
  range: number = shelfKickConfig.range,
): { x: number; z: number; distance: number } | undefined {
  const stepX = Math.sin(heading) || 0; // never -0, which would swap the faces
  const stepZ = Math.cos(heading);
  // Metres to the near and far faces on each axis; a ray parallel to a face gets infinite ones.
  const halfX = (stepX < 0 ? -box.w : box.w) / 2;
  const halfZ = (stepZ < 0 ? -box.d : box.d) / 2;
  const enter = Math.max((box.x - halfX - from.x) / stepX, (box.z - halfZ - from.z) / stepZ);
  const leave = Math.min((box.x + halfX - from.x) / stepX, (box.z + halfZ - from.z) / stepZ);
  if (!(enter > 0 && enter <= leave && enter <= range)) return;
  return { ...pointAlong(from, heading, enter), distance: enter };
}

/** Answers the point struck when the enemy's kick has just broken the rack. */
export function breakKickRack(
  run: RunState,
  box: KickRackLayout | undefined,
  enemy: Enemy,
  sight: Sight,
): Point | undefined {
  const { intent } = enemy;
  if (!box || !run.kickRack || run.kickRack.broken || !isFighting(run)) return;
  if (enemy.kind !== "oskid" || enemy.hp <= 0 || intent?.kind !== "kick" || intent.phase !== "recover") return;
  const hit = castKickRack(box, enemy, intent.heading);
  if (!hit || !sight(enemy, hit)) return;
  run.kickRack.broken = true;
  return hit;
}
