import { type Point, planarDistance } from "../../../core/geometry";
import type { RunState } from "../../../core/run-state";
import { isHostile } from "../../../core/tables";
import { longestStep, safeStep } from "../../../drawing/pools/time-step";

const reunionConfig = {
  near: 6, // m
  leave: 10, // m that the hero must have been away
  seconds: 2.2,
  cooldown: 18, // s
  scan: 0.25, // s
  steady: 0.65, // weight under reduced motion
} as const;
const danger = { near: 8, attack: 12 } as const; // m

function isHeroFree({ phase, player, divinePending }: RunState): boolean {
  return phase === "playing" && player.hp > 0 && !player.vehicle && !divinePending;
}

/** Whether it is calm enough to wave to the hero from that point. */
export function isReunionSafe(run: RunState | undefined, point: Point): boolean {
  if (!run || !isHeroFree(run)) return false;
  const { player, zombies } = run;
  return !zombies.some((enemy) => {
    if (!isHostile(enemy)) return false;
    const distance = planarDistance(enemy, player);
    return (
      distance <= danger.near ||
      planarDistance(enemy, point) <= danger.near ||
      (enemy.intent !== undefined && distance <= danger.attack)
    );
  });
}

/** The wave of somebody who was rescued for a hero who comes back in a calm moment. */
export class ReunionMoment {
  private record: object | undefined;
  private isArmed = false;
  private isSafe = false;
  private age: number = reunionConfig.seconds;
  private cooldown = 0; // s left
  private scan = 0; // s left

  /** `record` is the rescue, `active` whether its person has time to wave; answers the wave's weight, 0 to 1. */
  update(
    record: object | undefined,
    active: boolean,
    dt: number,
    point: Point,
    hero: Point | undefined,
    run: RunState | undefined,
    reduced = false,
  ): number {
    const { near, leave, seconds, cooldown, scan } = reunionConfig;
    const distance = hero ? planarDistance(hero, point) : Infinity;
    if (record !== this.record) {
      this.record = record;
      this.isArmed = distance > leave;
      this.isSafe = false;
      this.age = seconds;
      this.cooldown = this.scan = 0;
    }
    if (!record || !active) {
      this.isArmed = false;
      return this.stop();
    }
    const step = safeStep(dt, longestStep);
    if (step === 0) return this.weight(reduced);
    this.cooldown = Math.max(0, this.cooldown - step);
    this.age = Math.min(seconds, this.age + step);
    this.scan -= step;
    if (distance > leave) this.isArmed = true;
    if (distance > near || !run || !isHeroFree(run)) return this.stop();
    if (this.scan <= 0) {
      this.scan = scan;
      this.isSafe = isReunionSafe(run, point);
    }
    if (!this.isSafe) return this.stop();
    if (this.isArmed && this.cooldown === 0 && this.age === seconds) {
      this.age = 0;
      this.isArmed = false;
      this.cooldown = cooldown;
    }
    return this.weight(reduced);
  }

  weight(reduced: boolean): number {
    const { seconds, steady } = reunionConfig;
    if (this.age >= seconds) return 0;
    return reduced ? steady : Math.sin((Math.PI * this.age) / seconds);
  }

  private stop(): number {
    this.age = reunionConfig.seconds;
    return 0;
  }
}
