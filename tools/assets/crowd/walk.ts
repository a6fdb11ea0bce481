// How a body walks: eight frames of one cycle, in which the planted foot goes straight back.
import { MathUtils } from "three";
import { footCycle } from "../../../src/models/people/gait";
import { type ArmPose, type BodyPose, type FootPose, type Side, sides, type Triple } from "./skeleton";

const { smoothstep } = MathUtils;
const walkConfig = { frames: 8, stride: 0.784, stance: 0.56 } as const; // m that a planted foot goes back; of the cycle

/** How far a body moves while it walks: metres, radians, and shares of a direction. */
export interface Carriage {
  width: number; // of each foot from the middle
  sway: number;
  crouch: number;
  twist: number;
  roll: number;
  lean: number;
  nod: number;
  swing: number;
  heel: number;
  lift: number; // of the usual height of a step
  /** A foot that is hauled along. */
  drags?: Side;
}

const plus = ([x, y, z]: Triple, a: number, b: number, c: number): Triple => [x + a, y + b, z + c];

/** The body's stand, set in motion. `phase` is a share of the cycle, at whose start the left foot is foremost. */
function walkPose(stand: BodyPose, carriage: Carriage, phase: number): BodyPose {
  const { width, sway, crouch, twist, roll, lean, nod, swing, heel, lift, drags } = carriage;
  const fore = Math.cos(2 * Math.PI * phase);
  const over = Math.cos(2 * Math.PI * (phase - walkConfig.stance / 2)); // the left leg carries
  const beat = Math.cos(4 * Math.PI * phase);
  const lurch = drags === "L" ? Math.max(0, over) : drags === "R" ? Math.max(0, -over) : 0;
  const foot = (side: Side): FootPose => {
    const cycle = MathUtils.euclideanModulo(phase + (side === "L" ? 0 : 0.5), 1);
    const step = footCycle(cycle * 2 * Math.PI, walkConfig.stride, { travel: 0, lift: 0 });
    const isHauled = side === drags;
    const pushOff = smoothstep(cycle, 0.34, 0.56) * (1 - smoothstep(cycle, 0.6, 0.82));
    return {
      x: width + (isHauled ? 0.02 : 0),
      z: step.travel + stand.hips.at[2],
      lift: step.lift * lift * (isHauled ? 0.25 : 1),
      heel: heel * pushOff * (isHauled ? 1.25 : 1),
      turn: stand.feet[side].turn + (isHauled ? 0.35 : 0),
    };
  };
  const arm = (side: Side): ArmPose => {
    const forwards = (side === "L" ? -fore : fore) * swing;
    const { upper, fore: lower, hand, roll: palm } = stand.arms[side];
    return {
      upper: plus(upper, 0, 0, forwards),
      fore: plus(lower, 0, forwards * 0.35, forwards * 0.8),
      hand: plus(hand, 0, -forwards * 0.3, forwards * 0.6),
      roll: palm,
    };
  };
  return {
    hips: {
      at: plus(stand.hips.at, over * sway, -crouch - Math.max(0, beat) * 0.02, 0),
      turn: plus(stand.hips.turn, lurch * 0.05, -twist * fore, over * roll),
    },
    belly: plus(stand.belly, lean * 0.5 + lurch * 0.06, twist * fore * 0.8, -over * roll * 0.9),
    chest: plus(stand.chest, lean * 0.5 + lurch * 0.08, twist * fore * 1.1, -over * roll * 0.8),
    neck: plus(stand.neck, nod * beat - lean * 0.3, -twist * fore * 0.5, over * roll * 0.5),
    head: plus(stand.head, nod * beat - lean * 0.3, -twist * fore * 0.4, -over * roll * 0.9),
    arms: { L: arm("L"), R: arm("R") },
    feet: { L: foot("L"), R: foot("R") },
  };
}

/** All frames of a body in the game's order: the walk, the stand, the wind-up and whatever follows it. */
export function framesOf(stand: BodyPose, carriage: Carriage, ...attacks: readonly BodyPose[]): BodyPose[] {
  const walk = Array.from({ length: walkConfig.frames }, (_, frame) =>
    walkPose(stand, carriage, frame / walkConfig.frames),
  );
  return [...walk, stand, ...attacks];
}

/** Both arms alike. */
export const bothArms = (arm: ArmPose): BodyPose["arms"] => ({ L: arm, R: arm });

export function standingFeet(width: number, turn = 0.18): BodyPose["feet"] {
  const foot = { x: width, z: 0.02, lift: 0, heel: 0, turn };
  return Object.fromEntries(sides.map((side) => [side, foot])) as BodyPose["feet"];
}
