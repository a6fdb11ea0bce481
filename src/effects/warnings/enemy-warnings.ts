import { type Camera, Group, type Sprite, type Texture } from "three";
import { type Enemy, enemyTitles } from "../../combat/enemies/enemy";
import { type Point, planarDistance } from "../../core/geometry";
import { noBoxes } from "../../core/street/label-fit";
import { projectToView } from "../../core/street/street-view";
import { enemyKindTable } from "../../core/tables";
import { longestStep, safeStep } from "../../drawing/pools/time-step";
import type { WardenRecoveryMission } from "../../missions/warden/recovery";
import { isOpen } from "./warning-anchor";
import { WarningLabels } from "./warning-labels";
import { WarningMarks } from "./warning-marks";

const viewEdge = 1.1; // of the way from the picture's centre to its border
const headStart = 6; // m for a name that is already shown, or names would blink in a throng

function isInView({ kind, x, z }: Enemy, camera: Camera): boolean {
  const seen = projectToView(camera, x, z, enemyKindTable[kind].size);
  return Math.abs(seen.x) < viewEdge && Math.abs(seen.y) < viewEdge && Math.abs(seen.z) < 1;
}

function urgency(enemy: Enemy): number {
  return 4 * Number(enemy.kind === "founder") + 2 * Number(enemy.intent?.phase === "windup") + Number(isOpen(enemy));
}

/** Labels, bars and danger marks of the special enemies. */
export class SpecialEnemyWarnings {
  readonly root = new Group();
  readonly marks = new WarningMarks();
  readonly labels = new WarningLabels();
  /** The special enemies in view, most urgent first. */
  private readonly visible: Enemy[] = [];
  /** By enemy id, the clock when it was first seen. */
  private readonly entrances = new Map<number, number>();
  private readonly liveIds = new Set<number>();
  private clock = 0;

  constructor() {
    const { marks, labels } = this;
    this.root.name = "special-enemy-warnings";
    this.root.add(...marks.meshes, labels.backs.mesh, labels.health.mesh, ...labels.sprites);
  }

  get labelSprites(): readonly Sprite[] {
    return this.labels.sprites;
  }

  get labelTextures(): readonly Texture[] {
    return this.labels.texts.textures;
  }

  update(
    enemies: readonly Enemy[],
    camera: Camera,
    hero: Point,
    compact: boolean,
    recovery: WardenRecoveryMission | undefined,
    dt = 0,
    reduced = false,
    safeAreas = noBoxes,
  ): void {
    const { marks, visible } = this;
    this.clock += safeStep(dt, longestStep);
    this.findVisible(enemies, camera, hero, recovery?.phase === "complete" ? recovery.commander : undefined);
    this.forgetDead(enemies);
    marks.begin();
    for (const enemy of visible) if (enemy.kind !== "founder") marks.entrance(enemy, this.seenFor(enemy), reduced);
    for (const enemy of enemies) {
      if (enemy.kind === "founder" && enemy.id !== recovery?.commander) marks.warden(enemy);
      marks.telegraph(enemy);
    }
    for (const enemy of visible) marks.stance(enemy, hero);
    marks.end();
    this.labels.update(visible, camera, hero, compact, recovery, safeAreas);
  }

  resize(viewportHeight: number): void {
    this.labels.viewportHeight = viewportHeight;
  }

  /** Every special enemy flashes again when it is next seen. */
  clear(): void {
    this.entrances.clear();
    this.liveIds.clear();
    this.clock = 0;
    this.marks.entranceRings.clear();
  }

  diagnostics() {
    const { marks, labels } = this;
    return {
      labels: labels.shown,
      attackLabels: labels.attackLabels,
      entrances: marks.entranceRings.count,
      healthBars: labels.health.count,
      rings: marks.rings.count,
      lanes: marks.lanes.count,
      arrows: marks.arrows.count,
      openings: marks.openings,
      guards: marks.guards.count,
      kicks: marks.kicks.count,
      silenced: marks.silencedCount,
    };
  }

  /** Only a plain name has a head start: advice and openings go to the nearest at once. */
  private farness(enemy: Enemy, hero: Point): number {
    const named = urgency(enemy) === 0 && this.labels.owners.includes(enemy.id);
    return planarDistance(enemy, hero) - (named ? headStart : 0);
  }

  private outranks(enemy: Enemy, other: Enemy, hero: Point): boolean {
    return (urgency(enemy) - urgency(other) || this.farness(other, hero) - this.farness(enemy, hero)) > 0;
  }

  /** Sorts as it inserts: `sort` would copy the list every frame. */
  private findVisible(enemies: readonly Enemy[], camera: Camera, hero: Point, recoveredId?: number): void {
    const { visible } = this;
    let count = 0;
    for (const enemy of enemies) {
      if (!enemyTitles[enemy.kind] || enemy.hp <= 0 || enemy.id === recoveredId || !isInView(enemy, camera)) continue;
      let place = count++;
      for (; place > 0 && this.outranks(enemy, visible[place - 1], hero); place--) visible[place] = visible[place - 1];
      visible[place] = enemy;
    }
    visible.length = count;
  }

  private forgetDead(enemies: readonly Enemy[]): void {
    const { entrances, liveIds } = this;
    let living = 0;
    for (const { id, hp } of enemies) if (hp > 0 && entrances.has(id)) living++;
    if (living === entrances.size) return;
    liveIds.clear();
    for (const { id, hp } of enemies) if (hp > 0) liveIds.add(id);
    for (const id of entrances.keys()) if (!liveIds.has(id)) entrances.delete(id);
  }

  private seenFor({ id }: Enemy): number {
    const since = this.entrances.get(id);
    if (since === undefined) this.entrances.set(id, this.clock);
    return this.clock - (since ?? this.clock);
  }
}
