import { type Camera, MathUtils, type Object3D, PlaneGeometry, Sprite, type Vector3 } from "three";
import type { Enemy } from "../combat/enemy";
import { exposedBonus, exposedFraction } from "../combat/exposure";
import { boxesOverlap, labelBox, labelFits } from "../core/label-fit";
import type { Point } from "../core/run-state";
import type { SafeAreaBox } from "../core/services/graphics";
import type { WardenRecoveryMission } from "../missions/recovery";
import { markPool } from "./kit/ground-shapes";
import { HeroBox } from "./kit/hero-box";
import { drawOrder, type InstancePool, poseAt } from "./kit/instance-pool";
import { makeSlots } from "./kit/slots";
import { aboveHead, isQuiet, labelAnchor, onChest, warningLabelHeight } from "./warning-anchor";
import { warningColour, warningLabelSpan, warningLabelWidth } from "./warning-looks";
import { attackCue, WarningTexts } from "./warning-texts";

const labelLimit = { wide: 6, compact: 3 } as const;
const spacing = { barRoom: 0.3, margin: 0.025 } as const; // m, screen units
const barConfig = { gap: 0.08, back: 0.115, fill: 0.055, lift: 0.012 } as const; // m
const barBack = { color: 0x171b1a, opacity: 0.95 } as const;
/** From the bar down to the head of the one it belongs to. */
const stem = { width: 0.06, length: 0.3 } as const; // m
/**
 * How high a label wants to be in pixels, and how far it may shrink or grow for that.
 * On a screen lower or higher than `screens`, it keeps its share of the picture instead.
 */
const zoomRules = {
  advice: { pixels: 32, screens: [0, Infinity], least: 1, most: 1.8 }, // it has to be read in a second
  boss: { pixels: 36, screens: [480, 720], least: 1, most: 1.8 },
  name: { pixels: 16, screens: [520, 720], least: 0.5, most: 1.6 }, // near or far, about the same
} as const;

function zoomRule(enemy: Enemy) {
  if (enemy.kind === "boss") return zoomRules.boss;
  if (attackCue(enemy)) return zoomRules.advice;
  if (isQuiet(enemy)) return zoomRules.name;
}

/** Untested against depth, like the text: no body hides what a label says. */
function barPool(order: number, piecesEach: number): InstancePool {
  const pool = markPool("", new PlaneGeometry(), labelLimit.wide * piecesEach, barBack.opacity);
  pool.mesh.renderOrder = order;
  pool.mesh.material.depthTest = false;
  return pool;
}

/** The drop is down the screen: down the world it would look shorter, and the bar would cross the text. */
function facing(camera: Camera, { x, y, z }: Vector3, drop: number, width: number, height: number): Object3D {
  const pose = poseAt(x, y, z, width, height, 1);
  pose.quaternion.copy(camera.quaternion);
  return pose.translateY(-drop);
}

/** Names, advice and health bars: a few at a time, clear of the hero, of the HUD and of each other. */
export class WarningLabels {
  readonly texts = new WarningTexts();
  readonly sprites = makeSlots(labelLimit.wide, () => new Sprite(this.texts.sample));
  readonly backs = barPool(drawOrder.barBacks, 1);
  readonly health = barPool(drawOrder.bars, 2);
  shown = 0;
  attackLabels = 0;
  viewportHeight = 720; // px
  heroRingScale = 1;
  private readonly heroBox = new HeroBox();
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
    this.heroBox.measure(camera, hero, this.heroRingScale);
    this.backs.begin();
    this.health.begin();
    for (const sprite of this.sprites) sprite.visible = false;
    for (const enemy of enemies) {
      if (this.shown >= (compact ? labelLimit.compact : labelLimit.wide)) break;
      const text = this.texts.choose(enemy, hero, recovery);
      if (!text) continue;
      let zoom = this.zoomOf(enemy, camera);
      let anchor = this.place(enemy, zoom, camera, safeAreas);
      if (!anchor && zoom > 1 && !isQuiet(enemy)) {
        zoom = 1; // small advice is better than none
        anchor = this.place(enemy, zoom, camera, safeAreas);
      }
      if (!anchor) continue;
      const sprite = this.sprites[this.shown++];
      sprite.material = text;
      sprite.visible = true;
      sprite.position.copy(anchor);
      sprite.scale.set(zoom * warningLabelSpan(enemy), zoom * warningLabelHeight(enemy), 1);
      if (attackCue(enemy)) this.attackLabels++;
      if (enemy.kind !== "founder") this.healthBar(anchor, enemy, zoom, camera);
    }
    this.backs.end();
    this.health.end();
  }

  private zoomOf(enemy: Enemy, camera: Camera): number {
    const rule = zoomRule(enemy);
    const { x, y, z } = aboveHead(enemy);
    const box = labelBox(camera, x, y, z, warningLabelSpan(enemy), warningLabelHeight(enemy));
    if (!rule || !box) return 1;
    const screenHeight = MathUtils.clamp(this.viewportHeight, rule.screens[0], rule.screens[1]);
    return MathUtils.clamp(rule.pixels / (box.h * screenHeight), rule.least, rule.most);
  }

  /** A mere name is over its head or left out. The boss is so tall that his often has to go on his chest. */
  private place(enemy: Enemy, zoom: number, camera: Camera, hud: readonly SafeAreaBox[]): Vector3 | undefined {
    if (isQuiet(enemy)) return this.placeAt(aboveHead(enemy), enemy, zoom, camera, hud);
    const onBoss =
      enemy.kind === "boss" &&
      (this.placeAt(aboveHead(enemy), enemy, zoom, camera, hud) ??
        this.placeAt(onChest(enemy), enemy, zoom, camera, hud));
    return onBoss || this.placeAt(labelAnchor(enemy, camera, hud), enemy, zoom, camera, hud);
  }

  /** Where it would cover the hero, a mere name is left out and any other label steps aside. */
  private placeAt(anchor: Vector3, enemy: Enemy, zoom: number, camera: Camera, hud: readonly SafeAreaBox[]) {
    const width = zoom * warningLabelSpan(enemy);
    const height = zoom * warningLabelHeight(enemy) + 2 * spacing.barRoom;
    if (isQuiet(enemy) && this.heroBox.sidestep(anchor, width, height, camera) !== 0) return;
    this.heroBox.moveClear(anchor, width, height, camera);
    if (this.claim(anchor, enemy, zoom, camera, hud)) return anchor;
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
    const width = Math.min(1, zoom) * warningLabelWidth(enemy);
    const left = MathUtils.clamp(enemy.hp / enemy.maxHp, 0, 1);
    this.backs.add(facing(camera, anchor, drop, width, barConfig.back), barBack.color);
    const fill = facing(camera, anchor, drop, width * left, barConfig.fill);
    fill.translateX((-width * (1 - left)) / 2).translateZ(barConfig.lift);
    this.health.add(fill, exposed ? exposedBonus.color : warningColour(enemy));
    if (anchor.x !== enemy.x || anchor.z !== enemy.z) return;
    const stemDrop = drop + (barConfig.back + stem.length) / 2;
    this.health.add(facing(camera, anchor, stemDrop, stem.width, stem.length), warningColour(enemy));
  }
}
