import { bearingTo, type Point, planarDistance } from "../../core/geometry";
import { isFighting, type RunState, ruleStep, timerRounding } from "../../core/run-state";
import { isNumberIn, isRecord } from "../../core/saves/fields";
import { buildingAt, overlaps } from "../../core/street/building-gaps";
import type { Obstacle } from "../../core/street/district-layout";
import { isHostile } from "../../core/tables";
import type { ObjectiveCard } from "../../missions/framework";
import { type CompanionRecord, type CompanionView, clearCompanionReaction } from "../companion/companion";

/** How far the alley's gate is from being open. */
export interface Shortcut {
  progress: number; // seconds of repair
  open: boolean;
  discovered: boolean;
}

/** The alley's mouth. */
export interface ServiceAlleyLayout {
  x: number;
  z: number;
  width: number;
  backs: [number, number]; // the +x faces of its two buildings
}

export const shortcutConfig = {
  seconds: 4,
  powerRate: 2, // battery seconds for a second of repair
  opening: 2.4, // m
  threat: 7, // m
  decoded: 1, // signal stage needed
} as const;

const alleyShape = { narrowest: 3.4, widest: 7, porch: 2.8, mouth: 0.42, wall: 0.4, gate: 0.28 } as const; // m

const repairConfig = {
  heroReach: 3, // m from the stand
  companionReach: 8, // m
  atStand: 0.45, // m
  speed: 8, // m/s
  cardReach: 5, // m from the gate
} as const;

export function createShortcut(): Shortcut {
  return { progress: 0, open: false, discovered: false };
}

export function isValidShortcut(value: unknown): value is Shortcut {
  return (
    isRecord(value) &&
    typeof value.discovered === "boolean" &&
    isNumberIn(value.progress, 0, value.discovered ? shortcutConfig.seconds : 0) &&
    value.open === (value.progress === shortcutConfig.seconds)
  );
}

export function findServiceAlley(obstacles: readonly Obstacle[]): ServiceAlleyLayout | undefined {
  const near = buildingAt(obstacles, 23, 22);
  const far = buildingAt(obstacles, 23, 39);
  if (!near || !far) return;
  const start = near.z + near.d / 2;
  const width = far.z - far.d / 2 - start;
  if (width < alleyShape.narrowest || width > alleyShape.widest) return;
  const backs: [number, number] = [near.x + near.w / 2, far.x + far.w / 2];
  const mouth = { x: Math.max(...backs) + alleyShape.porch, z: start + width / 2, w: alleyShape.mouth, d: width };
  if (obstacles.some((box) => box !== near && box !== far && overlaps(box, mouth))) return;
  return { x: mouth.x, z: mouth.z, width, backs };
}

/** While the alley is closed, the last box is its gate. */
export function serviceAlleyWalls({ x, z, width, backs }: ServiceAlleyLayout, open: boolean): Obstacle[] {
  const { opening } = shortcutConfig;
  const { wall, gate } = alleyShape;
  const jamb = (width - opening) / 2;
  const walls = [
    { x, z: z - (opening + jamb) / 2, w: wall, d: jamb },
    { x, z: z + (opening + jamb) / 2, w: wall, d: jamb },
    { x: (x + backs[0]) / 2, z: z - width / 2, w: x - backs[0] + wall, d: wall },
  ];
  return open ? walls : [...walls, { x, z, w: gate, d: opening }];
}

/** The panel on the hero's side of the gate, and where to stand for it. */
export function shortcutPanel(layout: ServiceAlleyLayout, hero: Point): { panel: Point; stand: Point } {
  const side = hero.x < layout.x ? -1 : 1;
  return {
    panel: { x: layout.x + 0.28 * side, z: layout.z - 1.5 },
    stand: { x: layout.x + 1.2 * side, z: layout.z - 0.3 },
  };
}

function knowsThePanel(companion: CompanionRecord): boolean {
  return companion.phase === "active" && companion.decoded >= shortcutConfig.decoded;
}

function isFreeToRepair(companion: CompanionRecord): boolean {
  const { action, curing, remaining, attacks } = companion;
  return knowsThePanel(companion) && !action && !curing && remaining > 0 && attacks > 0;
}

function shortcutThreatened(run: RunState, stand: Point, tools: CompanionView): boolean {
  const menaces = (enemy: Point, point: Point) =>
    planarDistance(enemy, point) < shortcutConfig.threat && tools.clear(enemy, point);
  return run.zombies.some((enemy) => isHostile(enemy) && (menaces(enemy, run.player) || menaces(enemy, stand)));
}

function canWorkAt(run: RunState, companion: Point, stand: Point, tools: CompanionView): boolean {
  return (
    planarDistance(run.player, stand) <= repairConfig.heroReach &&
    planarDistance(companion, stand) <= repairConfig.companionReach &&
    tools.free(stand) &&
    tools.visible(stand) &&
    tools.clear(run.player, stand) &&
    tools.clear(companion, stand) &&
    !shortcutThreatened(run, stand, tools)
  );
}

/** A step towards the stand; he works once he is that close to it. */
export function walkToPanel(
  companion: CompanionRecord,
  stand: Point,
  panel: Point,
  elapsed: number,
  atStand: number = repairConfig.atStand,
): void {
  const share = Math.min(1, (repairConfig.speed * elapsed) / planarDistance(companion, stand));
  companion.x += (stand.x - companion.x) * share;
  companion.z += (stand.z - companion.z) * share;
  companion.goal = stand;
  companion.angle = bearingTo(companion, panel);
  companion.greeting = 0;
  clearCompanionReaction(companion);
  companion.repairing = planarDistance(companion, stand) <= atStand;
}

/** Answers nothing when the companion isn't on this job. */
export function repairShortcut(
  run: RunState,
  layout: ServiceAlleyLayout | undefined,
  dt: number,
  tools: CompanionView,
): "approach" | "working" | "opened" | undefined {
  const { shortcut, companion, player } = run;
  const elapsed = ruleStep(dt);
  if (!layout || !shortcut?.discovered || shortcut.open || !isFighting(run) || player.vehicle || elapsed === 0) return;
  if (!companion || !isFreeToRepair(companion)) return;
  const { panel, stand } = shortcutPanel(layout, player);
  if (!canWorkAt(run, companion, stand, tools)) return;

  walkToPanel(companion, stand, panel, elapsed);
  if (!companion.repairing) {
    companion.remaining = Math.max(0, companion.remaining - elapsed);
    return "approach";
  }
  const { seconds, powerRate } = shortcutConfig;
  const work = Math.min(elapsed, seconds - shortcut.progress, companion.remaining / powerRate);
  shortcut.progress += work;
  companion.remaining -= work * powerRate;
  if (shortcut.progress < seconds - timerRounding) return "working";
  shortcut.progress = seconds;
  shortcut.open = true;
  return "opened";
}

function guidanceDetail({ player, companion }: RunState, working: boolean): string {
  if (working) return "Cover Wobbin. This will open a new way through.";
  if (player.vehicle) return "A footpath, not a road. The main street stays open.";
  if (companion && knowsThePanel(companion))
    return "Stay by the panel and clear nearby infected. Wobbin can repair it.";
  return "Wobbin can open this after his first translation. The street route stays open.";
}

export function shortcutGuidance(
  run: RunState,
  layout: ServiceAlleyLayout | undefined,
  working: boolean,
): ObjectiveCard | null {
  const { shortcut, player } = run;
  if (!layout || !shortcut?.discovered || shortcut.open || run.phase !== "playing" || player.hp <= 0) return null;
  if (planarDistance(player, layout) > repairConfig.cardReach) return null;
  const { stand } = shortcutPanel(layout, player);
  return {
    marker: "shortcut",
    step: "hold",
    title: working ? "Wobbin is opening the alley" : "Sealed service alley",
    detail: guidanceDetail(run, working),
    target: stand,
    distance: Math.round(planarDistance(player, stand)),
    progress: working ? shortcut.progress / shortcutConfig.seconds : null,
    seconds: shortcutConfig.seconds,
  };
}
