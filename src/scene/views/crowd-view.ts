import { Group, Matrix4, MeshBasicMaterial, PlaneGeometry, type Texture } from "three";
import { damageClass } from "../../combat/enemies/damage";
import type { Enemy } from "../../combat/enemies/enemy";
import { type Point, planarDistance } from "../../core/geometry";
import { enemyKindTable } from "../../core/tables";
import { drawOrder } from "../../drawing/pools/instance-pool";
import { instancePool, uploadInstanceRange } from "../../drawing/shapes/meshes";
import { paintTexture } from "../../drawing/surfaces/canvas";
import type { WardenRecoveryMission } from "../../missions/warden/recovery";
import { type RemainsRecord, remainsMiddle } from "../../models/crowd/remains";
import type { BattlefieldGraphics } from "../graphics";
import { CrowdFigures, crowdCapacity } from "./crowd-figures";

const compactWindow = 600; // px on the shorter side
const shadowConfig = { width: 2.6, opacity: 0.75, height: 0.026, scale: 0.85 } as const;
const handsReach = { from: 0.7, arms: 0.6 } as const; // m, and m for an enemy of size 1

// Heights, marks and rings are times the kind's size.
const hitConfig = { height: 1.25, spread: 0.65, count: 2, flameCount: 1, bluntedCount: 5 } as const;
const hitLooks = {
  energy: { color: 0x8affdf, style: "purge" },
  blunted: { color: 0xffd28b, style: "spark" },
  plain: { color: 0x58594c, style: "debris" },
} as const;
const deathConfig = { mark: 1.6, count: 10, bossCount: 35, ringColor: 0x8cffe0, ringLife: 0.3 } as const;
const deathLooks = {
  purged: { color: 0x9affe5, spread: 0.7, style: "purge" },
  plain: { color: 0x59594b, spread: 1.1, style: "debris" },
} as const;

const placed = new Matrix4();

function softShadowTexture(): Texture {
  return paintTexture(64, 64, (brush) => {
    const fade = brush.createRadialGradient(32, 32, 4, 32, 32, 31);
    fade.addColorStop(0, "#000000a0");
    fade.addColorStop(0.45, "#00000060");
    fade.addColorStop(1, "#00000000");
    brush.fillStyle = fade;
    brush.fillRect(0, 0, 64, 64);
  });
}

/** Contact shadows, and primitive figures until the characters have loaded. The root is in the scene. */
export class CrowdView {
  readonly root = new Group();
  /** Slot 0 is the hero's. */
  readonly contactShadows = instancePool(
    new PlaneGeometry(shadowConfig.width, shadowConfig.width).rotateX(-Math.PI / 2),
    new MeshBasicMaterial({
      map: softShadowTexture(),
      transparent: true,
      opacity: shadowConfig.opacity,
      depthWrite: false,
      toneMapped: false, // black stays black
    }),
    crowdCapacity + 1,
  );
  figures: CrowdFigures | undefined;

  constructor() {
    this.figures = new CrowdFigures();
    this.contactShadows.renderOrder = drawOrder.shadows;
    this.root.add(this.contactShadows, this.figures.root);
  }

  dropFallbackFigures(): void {
    this.figures?.dispose();
    this.figures = undefined;
  }

  castShadow(slot: number, { x, z }: Point, height: number, scale: number): void {
    this.contactShadows.setMatrixAt(slot, placed.makeScale(scale, 1, scale).setPosition(x, height, z));
  }

  /** Under the body's middle, or the dead would seem to hang in the air. */
  private castFallenShadow(slot: number, body: RemainsRecord, reduced: boolean): void {
    const middle = remainsMiddle(body, reduced);
    const scale = enemyKindTable[body.zombie.kind].size * shadowConfig.scale * middle.left;
    this.castShadow(slot, middle, shadowConfig.height, scale);
  }

  update(enemies: readonly Enemy[], remains: readonly RemainsRecord[], time: number, reduced: boolean): void {
    this.figures?.update(enemies, time);
    let slot = 1;
    for (const enemy of enemies) {
      this.castShadow(slot++, enemy, shadowConfig.height, enemyKindTable[enemy.kind].size * shadowConfig.scale);
    }
    // The primitive figures leave no bodies.
    if (!this.figures) for (const body of remains) this.castFallenShadow(slot++, body, reduced);
    this.contactShadows.count = slot;
    uploadInstanceRange(this.contactShadows.instanceMatrix, slot);
  }
}

/** A body stains the ground once it lies there: until then the stain would lie beside somebody who still stands. */
function stainGround({ layers, characters, reduced }: BattlefieldGraphics): void {
  for (const body of characters.remains) {
    if (body.stained || body.purged) continue;
    const { x, z, rests } = remainsMiddle(body, reduced);
    if (!rests) continue;
    body.stained = true;
    layers.battleMarks.emit(x, z, enemyKindTable[body.zombie.kind].size * deathConfig.mark);
  }
}

/** In a finisher's close-up whoever is at the hero's side would be a pair of giant hands before his eyes. */
function outOfHisFace({ firstPersonBeat, hero }: BattlefieldGraphics, enemies: readonly Enemy[]): readonly Enemy[] {
  if (!firstPersonBeat.root.visible) return enemies;
  const { position } = hero.player;
  const { from, arms } = handsReach;
  return enemies.filter((enemy) => planarDistance(enemy, position) > from + arms * enemyKindTable[enemy.kind].size);
}

export function renderZombies(
  this: BattlefieldGraphics,
  enemies: readonly Enemy[],
  recovery?: WardenRecoveryMission,
  recognition?: Point & { id: number; time: number },
  dt = 0,
): void {
  const { layers, reduced } = this;
  const hero = this.hero.player.position;
  const heldWarden = recovery?.phase === "complete" ? undefined : recovery?.commander;
  const compact = Math.min(innerWidth, innerHeight) < compactWindow;
  const seen = outOfHisFace(this, enemies);
  this.characters.render(seen, this.activeCamera, heldWarden, hero, recognition);
  layers.wardenOrders.update(enemies, reduced);
  layers.enemyEffects.telegraph(enemies);
  layers.threats.update(enemies, this.camera, hero, compact, recovery, dt, reduced, this.threatSafeAreas);
  this.crowd.update(seen, this.characters.remains, this.time, reduced);
  if (!this.crowd.figures) stainGround(this);
}

export function hitEnemy(
  this: BattlefieldGraphics,
  enemy: Enemy,
  blunted = false,
  energy = false,
  exposed = false,
): void {
  if (enemy.kind === "founder") return;
  const { hero, layers } = this;
  const { id, x, z } = enemy;
  const { size } = enemyKindTable[enemy.kind];
  const kind = damageClass(hero.currentWeapon, hero.ride !== undefined, energy);
  const y = size * hitConfig.height;
  if (layers.feedback.hit(id, { x, y, z }, size, kind, blunted, exposed) && !this.reduced) {
    const { color, style } = kind === "energy" ? hitLooks.energy : hitLooks[blunted ? "blunted" : "plain"];
    const count = kind === "flame" ? hitConfig.flameCount : hitConfig.count;
    layers.particles.emit(x, z, color, blunted ? hitConfig.bluntedCount : count, y, hitConfig.spread, style);
  }
  this.characters.reactions.add(enemy, hero.player.position, kind, blunted);
}

export function death(this: BattlefieldGraphics, enemy: Enemy, energy = false): void {
  const { hero, layers } = this;
  const { x, z } = enemy;
  const { size } = enemyKindTable[enemy.kind];
  const { color, spread, style } = deathLooks[energy ? "purged" : "plain"];
  const count = enemy.kind === "boss" ? deathConfig.bossCount : deathConfig.count;
  const kind = damageClass(hero.currentWeapon, hero.ride !== undefined, energy);
  this.characters.death(enemy, energy, hero.player.position, kind);
  if (energy || this.crowd.figures) layers.battleMarks.emit(x, z, size * deathConfig.mark, energy); // no body will lie
  layers.particles.emit(x, z, color, count, size, spread, style);
  if (!this.reduced) layers.blastClouds.dust(x, z, true);
  if (energy) this.ring(x, z, size, deathConfig.ringColor, deathConfig.ringLife);
}
