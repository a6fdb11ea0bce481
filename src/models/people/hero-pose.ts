import { notBuilt } from "../../core/not-built";
import type { WeaponKind } from "../../core/tables";
import type { MotionSampler } from "../motion-sampler";
import type { CharacterRig } from "./character-rig";

export type HeroMotion = Readonly<Pick<MotionSampler, "speed" | "phase" | "forward" | "sideways" | "turnRate">>;

/** What a blow adds to the pose. */
export interface MeleePose {
  swing: number; // 0 to 1
  twist: number; // rad, signed by the side
  reach: number; // m that the blade is thrust forward
}

/** Without a motion, the time drives the gait; without a stride, the speed does. */
export function poseHero(
  rig: CharacterRig,
  time: number,
  moving: boolean,
  melee: boolean,
  motion?: HeroMotion,
  recoil = 0,
  stride?: number,
  reducedMotion = false,
  weapon: WeaponKind = "rifle",
  lookYaw = 0,
  meleePose?: MeleePose,
): void {
  notBuilt("poseHero");
}
