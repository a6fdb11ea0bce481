import { type Camera, MathUtils, type Object3D, PlaneGeometry, Sprite, type Vector3 } from "three";
import type { Enemy } from "../../combat/enemies/enemy";
import { exposedBonus, exposedFraction } from "../../combat/enemies/exposure";
import type { Point } from "../../core/geometry";
import type { SafeAreaBox } from "../../core/services/graphics";
import { boxesOverlap, labelBox, labelFits } from "../../core/street/label-fit";
import { drawOrder, type InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { makeSlots } from "../../drawing/pools/slots";
import { overPeople } from "../../drawing/shaders/over-people";
import { markPool } from "../../drawing/shapes/ground-shapes";
import type { WardenRecoveryMission } from "../../missions/warden/recovery";
import { labelAnchor, warningLabelHeight } from "./warning-anchor";
import { warningColour, warningLabelSpan, warningLabelWidth } from "./warning-looks";
import { attackCue, WarningTexts } from "./warning-texts";

const labelLimit = { wide: 6, compact: 3 } as const;
const spacing = { barRoom: 0.3, margin: 0.025 } as const; // m, screen units
const barConfig = { gap: 0.08, back: 0.115, fill: 0.055, lift: 0.012 } as const; // m
const barBack = { color: 0x171b1a, opacity: 0.95 } as const;
/** Advice has to be read in a second, so a far one grows until its two lines are this high. */
const adviceConfig = { leastHeight: 32, mostZoom: 1.8 } as const; // px

function barPool(order: number): InstancePool {
  const pool = markPool("", new PlaneGeometry(), labelLimit.wide, barBack.opacity);
  pool.mesh.renderOrder = order;
  overPeople(pool.mesh.material);
  return pool;
}

/** The drop is down the screen: down the world it would look shorter, and the bar would cross the text. */
function facing(camera: Camera, { x, y, z }: Vector3, drop: number, width: number, height: number): Object3D {
  const pose = poseAt(x, y, z, width, height, 1);
  pose.quaternion.copy(camera.quaternion);
  return pose.translateY(-drop);
}

/** Names, advice and health bars: a few at a time, clear of the HUD and of each other. */
export class WarningLabels {
  readonly texts = new WarningTexts();
  readonly sprites = makeSlots(labelLimit.wide, () => new Sprite(this.texts.sample));
  readonly backs = barPool(drawOrder.barBacks);
  readonly health = barPool(drawOrder.bars);
  /** By sprite, the id of the enemy whose label it shows. */
  readonly owners: number[] = [];
  shown = 0;
  attackLabels = 0;
  viewportHeight = 720; // px
  private readonly boxes = makeSlots<SafeAreaBox>(labelLimit.wide, () => ({ x: 0, y: 0, w: 0, h: 0 }));

  constructor() {
    for (const sprite of this.sprites) {
      sprite.visible = false;
      sprite.renderOrder = drawOrder.labels;
    }
  }

  /** The enemies come most urgent first, and so have first claim on the screen. */
  update(
    enemies: readonly Enemy[],
    camera: Camera,
    hero: Point,
    compact: boolean,
    recovery: WardenRecoveryMission | undefined,
    safeAreas: readonly SafeAreaBox[],
  ): void {
    this.shown = this.attackLabels = 0;
    this.backs.begin();
    this.health.begin();
    for (const sprite of this.sprites) sprite.visible = false;
    for (const enemy of enemies) {
      if (this.shown >= (compact ? labelLimit.compact : labelLimit.wide)) break;
      const anchor = labelAnchor(enemy, camera, safeAreas);
      const text = this.texts.choose(enemy, hero, recovery);
      if (!text) continue;
      let zoom = this.adviceZoom(anchor, enemy, camera);
      if (!this.claim(anchor, enemy, zoom, camera, safeAreas)) {
        zoom = 1; // small advice is better than none
        if (!this.claim(anchor, enemy, zoom, camera, safeAreas)) continue;
      }
      this.owners[this.shown] = enemy.id;
      const sprite = this.sprites[this.shown++];
      sprite.material = text;
      sprite.visible = true;
      sprite.position.copy(anchor);
      sprite.scale.set(zoom * warningLabelSpan(enemy), zoom * warningLabelHeight(enemy), 1);
      if (attackCue(enemy)) this.attackLabels++;
      if (enemy.kind !== "founder") this.healthBar(anchor, enemy, zoom, camera);
    }
    this.owners.length = this.shown;
    this.backs.end();
    this.health.end();
  }

  private adviceZoom({ x, y, z }: Vector3, enemy: Enemy, camera: Camera): number {
    const box = attackCue(enemy) && labelBox(camera, x, y, z, warningLabelSpan(enemy), warningLabelHeight(enemy));
    return box
      ? MathUtils.clamp(adviceConfig.leastHeight / (box.h * this.viewportHeight), 1, adviceConfig.mostZoom)
      : 1;
  }

  /** Takes the label's piece of the screen, unless the HUD or an earlier label has it. */
  private claim(
    { x, y, z }: Vector3,
    enemy: Enemy,
    zoom: number,
    camera: Camera,
    hud: readonly SafeAreaBox[],
  ): boolean {
    const width = zoom * warningLabelSpan(enemy);
    const height = zoom * warningLabelHeight(enemy);
    if (!labelFits(camera, x, y, z, width, height, hud)) return false;
    const box = labelBox(camera, x, y, z, width, height + spacing.barRoom);
    if (!box) return false;
    for (let index = 0; index < this.shown; index++) {
      if (boxesOverlap(box, this.boxes[index], spacing.margin)) return false;
    }
    Object.assign(this.boxes[this.shown], box);
    return true;
  }

  private healthBar(anchor: Vector3, enemy: Enemy, zoom: number, camera: Camera): void {
    const exposed = exposedFraction(enemy) > 0;
    const drop = (zoom * warningLabelHeight(enemy)) / 2 + barConfig.gap;
    const width = warningLabelWidth(enemy);
    const left = MathUtils.clamp(enemy.hp / enemy.maxHp, 0, 1);
    this.backs.add(facing(camera, anchor, drop, width, barConfig.back), barBack.color);
    const fill = facing(camera, anchor, drop, width * left, barConfig.fill);
    fill.translateX((-width * (1 - left)) / 2).translateZ(barConfig.lift);
    this.health.add(fill, exposed ? exposedBonus.color : warningColour(enemy));
  }
}
