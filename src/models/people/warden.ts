import type { Texture } from "three";
import type { EnemyIntent } from "../../combat/intents";
import { notBuilt } from "../../core/not-built";
import type { CharacterRig } from "./character-rig";

/** Turns a civilian into the Warden, who has plain skin for a face when his portrait is missing. */
export function dressWardenRig(rig: CharacterRig, portrait?: Texture): void {
  notBuilt("dressWardenRig");
}

/** The gait phase counts whole cycles. Recognition, from 0 to 1, raises his hand in greeting. */
export function poseWarden(
  rig: CharacterRig,
  time: number,
  gaitPhase: number,
  stride: number,
  intent?: EnemyIntent,
  recovering = false,
  gazeYaw = 0,
  reducedMotion = false,
  recognition = 0,
): void {
  notBuilt("poseWarden");
}
