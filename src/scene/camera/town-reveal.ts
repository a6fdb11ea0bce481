/*
 * Decides when the camera may show the town and returns the strength of that look, from 0 to 1,
 * once a frame. Each update compares position and health with those of the frame before, then
 * rests, resets or advances. Idle time gathers quiet seconds and metres walked until a look is
 * due; danger clears both and cuts a running look short.
 */
import { clampNumber } from "../../core/geometry";

const revealConfig = {
  duration: 3.4, // s
  firstCooldown: 8,
  cooldown: 65,
  cutShortCooldown: 35,
  quietFor: 2.5,
  damageHold: 6,
  firstWalk: 8, // m
  walk: 20,
  leastHealth: 40,
  noticedDamage: 0.5,
} as const;

/** A longer move between two frames is no walk: the camera jumps after it. */
export const teleportDistance = 8; // m
export const longestCameraStep = 0.1; // s

/** On a phone's narrow view, a quiet walk now and then earns a short look at the town. */
export class TownReveal {
  strength = 0;
  private cooldown: number = revealConfig.firstCooldown;
  private quiet = 0; // seconds
  private traveled = 0;
  private active = -1; // seconds into the reveal; -1 while idle
  private damageHold = 0;
  private health = Number.NaN; // none seen yet: every comparison with it fails
  private readonly previous = { x: Number.NaN, z: Number.NaN };
  private first = true;

  reset(): void {
    this.rest(0);
    this.cooldown = revealConfig.firstCooldown;
    this.damageHold = 0;
    this.first = true;
    this.remember(Number.NaN, Number.NaN, Number.NaN);
  }

  update(dt: number, x: number, z: number, enabled: boolean, quiet: boolean, health: number, moving: boolean): number {
    const step = clampNumber(dt, 0, longestCameraStep);
    // Nothing is remembered on a frame without time, so the distance moved in it counts in the
    // next one.
    if (enabled && step === 0) return this.strength;
    // The first frame after a reset has no earlier position: the distance is NaN, which becomes 0.
    const walked = Math.hypot(x - this.previous.x, z - this.previous.z) || 0;
    // Repeating this while disabled holds the cooldown at 8 s or more, so a look cannot start at
    // once when enabled again.
    if (!enabled) this.rest(revealConfig.firstCooldown);
    else if (walked > teleportDistance) this.reset();
    else this.advance(step, walked, quiet, health, moving);
    this.remember(x, z, health);
    return this.strength;
  }

  private advance(dt: number, walked: number, quiet: boolean, health: number, moving: boolean): void {
    const hurt = this.health - health > revealConfig.noticedDamage;
    this.damageHold = hurt ? revealConfig.damageHold : Math.max(0, this.damageHold - dt);
    this.cooldown = Math.max(0, this.cooldown - dt);
    if (!quiet || health <= revealConfig.leastHealth || this.damageHold > 0) {
      // Danger while idle costs the gathered quiet and walk but adds no cooldown; during a look it
      // also sets at least 35 s.
      this.rest(this.active < 0 ? 0 : revealConfig.cutShortCooldown);
      return;
    }
    this.quiet += dt;
    if (this.active < 0) {
      this.traveled += walked;
      // Movement matters just for the start: a look that has begun goes on when the hero stops.
      if (!moving || !this.isDue()) return;
      this.active = 0;
      this.first = false;
    }
    this.active += dt;
    // The squared sine starts and ends flat: 0.5 after 0.85 s, 1 after 1.7 s, and back to 0 at 3.4
    // s.
    if (this.active >= revealConfig.duration) this.rest(revealConfig.cooldown);
    else this.strength = Math.sin((Math.PI * this.active) / revealConfig.duration) ** 2;
  }

  private isDue(): boolean {
    const walk = this.first ? revealConfig.firstWalk : revealConfig.walk;
    return this.cooldown <= 0 && this.quiet >= revealConfig.quietFor && this.traveled >= walk;
  }

  private rest(leastCooldown: number): void {
    this.active = -1;
    this.strength = this.quiet = this.traveled = 0;
    // Taking the larger value means that a rest cannot shorten a cooldown already running.
    this.cooldown = Math.max(this.cooldown, leastCooldown);
  }

  private remember(x: number, z: number, health: number): void {
    this.previous.x = x;
    this.previous.z = z;
    this.health = health;
  }
}
