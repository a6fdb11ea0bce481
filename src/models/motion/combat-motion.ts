import { type WeaponKind, weaponTable } from "../../core/tables";
import { longestStep, safeStep } from "../../drawing/pools/time-step";

export interface WeaponPose {
  recoil: number;
  pitch: number;
  yaw: number;
  roll: number;
  swing: number; // 0 to 1
  twist: number;
  reach: number; // m
}

type ByWeapon = Readonly<Partial<Record<WeaponKind, number>>>;

const weaponKick: ByWeapon = {
  rifle: 0.13,
  machinegun: 0.1,
  shotgun: 0.23,
  rocket: 0.27,
  plasma: 0.075,
  transitioner: 0.15,
  flamethrower: 0.035,
};
const recoilDecay: ByWeapon = { rifle: 20, machinegun: 26, shotgun: 15, rocket: 12, plasma: 22 }; // per s
const motionConfig = { usualKick: 0.1, usualDecay: 18, reduced: 0.3, longestSwing: 0.52, bite: 0.18 } as const; // s
/** Radians: how a chopping weapon is carried, raised by the blow, and led through it. */
const chops = {
  sword: { pitch: -0.28, yaw: -0.22, raise: 0.32, follow: 0.3, sweep: 1.15 },
  heavy: { pitch: -0.48, yaw: 0, raise: 0.5, follow: 0.65, sweep: 0.45 },
} as const;
const restPose: Readonly<WeaponPose> = { recoil: 0, pitch: 0, yaw: 0, roll: 0, swing: 0, twist: 0, reach: 0 };

/** The kick and the swing of the held weapon. */
export class CombatMotion {
  readonly pose: WeaponPose = { ...restPose };
  private weapon: WeaponKind = "rifle";
  private kick = 0;
  private shots = 0;
  private shotAge = Infinity; // s
  private age = Infinity; // s since the last strike
  private side = 1;

  fire(weapon: WeaponKind): void {
    if (weaponTable[weapon].melee) {
      this.strike(weapon);
      return;
    }
    this.hold(weapon);
    this.kick = Math.min(1.5 * this.fullKick, 0.3 * this.kick + this.fullKick);
    this.shots++;
    this.shotAge = 0;
  }

  strike(weapon: WeaponKind): void {
    if (!weaponTable[weapon].melee) return;
    this.hold(weapon);
    if (weapon !== "chainsaw" || this.age === Infinity) this.side = -this.side;
    this.age = 0;
  }

  /** Answers the same record every time. */
  update(dt: number, weapon: WeaponKind, reduced = false): WeaponPose {
    this.hold(weapon);
    const step = safeStep(dt, longestStep);
    this.age += step;
    this.shotAge += step;
    this.kick *= Math.exp(-step * (recoilDecay[weapon] ?? motionConfig.usualDecay));

    const amplitude = reduced ? motionConfig.reduced : 1;
    Object.assign(this.pose, restPose);
    if (!weaponTable[weapon].melee) this.poseFirearm(amplitude);
    else if (weapon === "chainsaw") this.poseChainsaw(amplitude);
    else if (weapon === "saber") this.poseSaber(amplitude);
    else this.poseChop(amplitude);
    return this.pose;
  }

  reset(): void {
    this.kick = this.shots = 0;
    this.age = this.shotAge = Infinity;
    this.side = 1;
    Object.assign(this.pose, restPose);
  }

  private get fullKick(): number {
    return weaponKick[this.weapon] ?? motionConfig.usualKick;
  }

  private get swingProgress(): number {
    return Math.min(1, this.age / Math.min(motionConfig.longestSwing, 0.85 * weaponTable[this.weapon].interval));
  }

  private hold(weapon: WeaponKind): void {
    if (weapon !== this.weapon) this.reset();
    this.weapon = weapon;
  }

  private poseFirearm(amplitude: number): void {
    if (this.shots === 0) return;
    const { pose, shotAge } = this;
    const ringDown = Math.sin(31 * shotAge) * Math.exp(-14 * shotAge) * amplitude;
    const lean = this.shots % 2 === 1 ? 1 : -1;
    pose.recoil = this.kick * amplitude;
    pose.pitch = -0.4 * pose.recoil + 0.045 * ringDown * this.fullKick;
    pose.roll = 0.1 * pose.recoil * lean;
    pose.yaw = 0.012 * ringDown * lean;
  }

  private poseChainsaw(amplitude: number): void {
    const { pose, age } = this;
    pose.pitch = -0.08;
    if (age >= motionConfig.bite) return;
    pose.swing = (1 - age / motionConfig.bite) * amplitude;
    pose.reach = 0.045 * pose.swing;
    pose.roll = 0.018 * Math.sin(120 * age) * pose.swing;
  }

  private poseSaber(amplitude: number): void {
    const { pose, side, swingProgress } = this;
    pose.pitch = -0.18;
    if (swingProgress === 1) return;
    pose.swing = Math.sin(Math.PI * swingProgress) * amplitude;
    pose.pitch += 0.55 * pose.swing;
    pose.yaw = 1.42 * side * pose.swing;
    pose.roll = 0.62 * side * pose.swing;
    pose.twist = 0.42 * side * pose.swing;
    pose.reach = 0.12 * (1 - swingProgress) * amplitude;
  }

  private poseChop(amplitude: number): void {
    const { pose, side, swingProgress } = this;
    const chop = this.weapon === "sword" ? chops.sword : chops.heavy;
    pose.pitch = chop.pitch;
    pose.yaw = chop.yaw;
    if (swingProgress === 1) return;
    pose.swing = Math.cos((Math.PI * swingProgress) / 2) ** 2 * amplitude;
    const followThrough = Math.sin(Math.PI * swingProgress) * pose.swing;
    pose.pitch += chop.raise * pose.swing + chop.follow * followThrough;
    pose.yaw += chop.sweep * side * followThrough;
    pose.roll = 0.28 * side * followThrough;
    pose.twist = 0.22 * side * followThrough;
    pose.reach = 0.085 * pose.swing;
  }
}
