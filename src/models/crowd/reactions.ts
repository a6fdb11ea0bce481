import type { DamageClass } from "../../combat/enemies/damage";
import type { Enemy } from "../../combat/enemies/enemy";
import { type Point, planarDistance } from "../../core/geometry";
import { enemyKindTable } from "../../core/tables";

// Lengths are metres, times seconds, angles radians.
const reactionConfig = { most: 64, deafFor: 0.065, blunted: 0.5, twist: 0.32, crouch: 0.055, peak: 0.18 } as const;
const hitLooks: Readonly<Record<DamageClass, { strength: number; duration: number }>> = {
  round: { strength: 0.17, duration: 0.23 },
  heavy: { strength: 0.42, duration: 0.32 },
  energy: { strength: 0.26, duration: 0.23 },
  flame: { strength: 0.065, duration: 0.16 },
  melee: { strength: 0.3, duration: 0.32 },
};

interface HitReaction {
  x: number; // away from the attacker
  z: number;
  age: number;
  duration: number;
  strength: number;
  twist: number;
}

/** Where a struck body is pushed, how far it turns, and what is left of its height. */
export interface ReactionSample {
  x: number;
  z: number;
  twist: number;
  compression: number;
}

/** How far a sample throws a body back, 0 to 1. */
export function recoilAmount(sample: ReactionSample | undefined): number {
  return sample ? (1 - sample.compression) / reactionConfig.crouch : 0;
}

/** How struck bodies flinch: one reaction for each enemy, and the first to have been hit is the first forgotten. */
export class HitReactions {
  private readonly entries = new Map<number, HitReaction>();

  get count(): number {
    return this.entries.size;
  }

  add(enemy: Enemy, attacker: Point, kind: DamageClass, blunted: boolean): void {
    const { entries } = this;
    const running = entries.get(enemy.id);
    if (enemy.kind === "founder" || (running && running.age < reactionConfig.deafFor)) return;
    if (!running && entries.size >= reactionConfig.most) {
      for (const oldest of entries.keys()) {
        entries.delete(oldest);
        break;
      }
    }
    const distance = planarDistance(enemy, attacker) || 1;
    const { duration, strength: base } = hitLooks[kind];
    const strength = (base / enemyKindTable[enemy.kind].size ** 0.65) * (blunted ? reactionConfig.blunted : 1);
    entries.set(enemy.id, {
      x: (enemy.x - attacker.x) / distance,
      z: (enemy.z - attacker.z) / distance,
      age: 0,
      duration,
      strength,
      twist: Math.sin(enemy.id * 2.7 + enemy.seed) * strength * reactionConfig.twist,
    });
  }

  update(dt: number): void {
    if (!(Number.isFinite(dt) && dt > 0)) return;
    for (const [id, reaction] of this.entries) {
      reaction.age += dt;
      if (reaction.age >= reaction.duration) this.entries.delete(id);
    }
  }

  /** Fills `out` and answers it, or nothing for a body at rest. */
  sample(id: number, out: ReactionSample): ReactionSample | undefined {
    const reaction = this.entries.get(id);
    if (!reaction) return;
    const { peak, crouch } = reactionConfig;
    const passed = reaction.age / reaction.duration;
    const envelope =
      passed < peak
        ? 0.3 + 0.7 * Math.sin(((passed / peak) * Math.PI) / 2)
        : Math.cos((((passed - peak) / (1 - peak)) * Math.PI) / 2) ** 2;
    const push = envelope * reaction.strength;
    out.x = reaction.x * push;
    out.z = reaction.z * push;
    out.twist = reaction.twist * envelope;
    out.compression = 1 - crouch * push;
    return out;
  }

  clear(): void {
    this.entries.clear();
  }
}
