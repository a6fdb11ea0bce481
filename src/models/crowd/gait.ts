import type { Point } from "../../core/geometry";

/** How an enemy walks, kept from frame to frame. */
export interface CrowdGait extends Point {
  phase: number; // walk cycles
  stride: number; // 0 standing to 1
  heading: number; // smoothed
  frame: number; // in which it was drawn last
}

const gaitConfig = { crowdCycle: 1.4, wardenCycle: 2.7, longestStep: 0.25, leastSize: 0.1 } as const; // m, cycles

/** Reads records of one shape (ARCHITECTURE.md); `planarDistance` serves all. */
export function wayWalked(gait: CrowdGait, enemy: Point): number {
  return Math.sqrt((enemy.x - gait.x) ** 2 + (enemy.z - gait.z) ** 2);
}

/** Some back off from the hero and keep their eyes on him. */
export function backsOff({ x, z }: CrowdGait, enemy: Point & { angle: number }): boolean {
  return (enemy.x - x) * Math.sin(enemy.angle) + (enemy.z - z) * Math.cos(enemy.angle) < 0;
}

/** The part of a walk cycle that a way takes. */
export function gaitPhaseStep(distance: number, size: number, inCrowd: boolean): number {
  const { crowdCycle, wardenCycle, longestStep, leastSize } = gaitConfig;
  const cycle = Math.max(leastSize, size) * (inCrowd ? crowdCycle : wardenCycle);
  return Math.min(longestStep, Math.max(0, distance) / cycle);
}

/** The gait of an enemy; a new one starts with the first sight of it, facing that way. */
export function gaitOf(
  gaits: Map<number, CrowdGait>,
  enemy: Point & { id: number; seed: number },
  frame: number,
  heading: number,
): CrowdGait {
  let gait = gaits.get(enemy.id);
  if (!gait) {
    gait = { x: enemy.x, z: enemy.z, phase: enemy.seed, stride: 0, heading, frame };
    gaits.set(enemy.id, gait);
  }
  gait.frame = frame;
  return gait;
}

/** Forgets all that were not drawn in this frame. */
export function dropGaits(gaits: Map<number, CrowdGait>, frame: number): void {
  for (const [id, gait] of gaits) if (gait.frame !== frame) gaits.delete(id);
}
