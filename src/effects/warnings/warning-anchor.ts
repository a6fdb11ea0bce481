import { type Camera, MathUtils, Vector3 } from "three";
import type { Enemy } from "../../combat/enemies/enemy";
import { exposedFraction } from "../../combat/enemies/exposure";
import { isSummonInterrupted, isWallStunned } from "../../combat/enemies/intents";
import type { SafeAreaBox } from "../../core/services/graphics";
import { labelBox, labelFits, noBoxes } from "../../core/street/label-fit";
import { enemyKindTable } from "../../core/tables";
import { labelHeights, warningLabelSpan, warningLabelWidth } from "./warning-looks";
import { attackCue } from "./warning-texts";

// Metres; `scale` is times the kind's size, `sidestep` times the health bar's width.
const overhead = { scale: 2.19, gap: 0.51 } as const;
const beside = { scale: 0.88, gap: 0.3, y: 0.7, sidestep: 0.55 } as const;
// Of the way from the picture's centre to its side.
const heldOnScreen = { from: 1.1, within: 0.965, widest: 0.95 } as const;

/** Exposed or silenced: the moment to strike. */
export function isOpen(enemy: Enemy): boolean {
  return exposedFraction(enemy) > 0 || isSummonInterrupted(enemy);
}

export function warningLabelHeight(enemy: Enemy): number {
  if (isOpen(enemy)) return labelHeights.open;
  return attackCue(enemy) ? labelHeights.cue : labelHeights.title;
}

const anchor = new Vector3();
const right = new Vector3();

function fitsAt({ x, y, z }: Vector3, enemy: Enemy, camera: Camera, occupied = noBoxes): boolean {
  return labelFits(camera, x, y, z, warningLabelSpan(enemy), warningLabelHeight(enemy), occupied);
}

function moveBesideBody({ kind, x, z }: Enemy, { position }: Camera): void {
  const distance = Math.hypot(position.x - x, position.z - z) || 1;
  const share = (beside.scale * enemyKindTable[kind].size + beside.gap) / distance;
  anchor.set(x + (position.x - x) * share, beside.y, z + (position.z - z) * share);
}

function moveClearOfHud(enemy: Enemy, camera: Camera, safeAreas: readonly SafeAreaBox[]): void {
  moveBesideBody(enemy, camera);
  if (fitsAt(anchor, enemy, camera, safeAreas)) return;
  const sidestep = beside.sidestep * warningLabelWidth(enemy);
  right.setFromMatrixColumn(camera.matrixWorld, 0);
  anchor.addScaledVector(right, -sidestep);
  if (!fitsAt(anchor, enemy, camera, safeAreas)) anchor.addScaledVector(right, 2 * sidestep);
}

function holdOnScreen(enemy: Enemy, camera: Camera): void {
  const box = labelBox(camera, anchor.x, anchor.y, anchor.z, warningLabelSpan(enemy), warningLabelHeight(enemy));
  if (!box || Math.abs(box.x) > heldOnScreen.from || box.w >= heldOnScreen.widest) return;
  const limit = heldOnScreen.within - box.w;
  anchor
    .project(camera)
    .setX(MathUtils.clamp(box.x, -limit, limit))
    .unproject(camera);
}

/** The best point of the world for the enemy's label, which may still not fit. It holds until the next call. */
export function labelAnchor(enemy: Enemy, camera: Camera, safeAreas = noBoxes): Vector3 {
  const stunned = isWallStunned(enemy);
  anchor.set(enemy.x, overhead.scale * enemyKindTable[enemy.kind].size + overhead.gap, enemy.z);
  if (!stunned && isOpen(enemy)) moveBesideBody(enemy, camera);
  if (enemy.kind === "cycler" && !fitsAt(anchor, enemy, camera)) moveBesideBody(enemy, camera);
  if (safeAreas.length > 0 && !fitsAt(anchor, enemy, camera, safeAreas)) moveClearOfHud(enemy, camera, safeAreas);
  if (stunned) holdOnScreen(enemy, camera);
  return anchor;
}
