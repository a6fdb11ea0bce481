import { type CompanionRecord, companionConfig, isGreeting } from "../../combat/companion/companion";
import { type CompanionReaction, type ReactionKind, reactionSeconds } from "../../combat/companion/companion-reactions";
import { clampNumber } from "../../core/geometry";
import type { CompanionFigure } from "./figure";

/** A slow swing: how far, and how many radians of it pass in a second. */
type Sway = readonly [reach: number, rate: number];
type Arms = readonly [left: number, right: number];

/** What a reaction adds to his pose at its height. Angles are in radians. */
interface Gesture {
  nod: number;
  tilt: number;
  eyes: number; // share of their height
  armRoll: Arms;
  armLift: Arms;
  /** Swings a rolled arm out: unturned, it would lie inside his chest. */
  armTurn: Arms;
  wags?: boolean;
  /** He leans into the touch, and rocks. */
  nuzzles?: boolean;
}

const reunion: Gesture = { nod: 0.14, tilt: 0.13, eyes: 0, armRoll: [0, -0.55], armLift: [0, 1.05], armTurn: [0, 0.9] };
const touch: Gesture = { ...reunion, armRoll: [0, -0.67], armLift: [0, 1.3], wags: true, nuzzles: true };
const gestures: Record<ReactionKind, Gesture> = {
  reunion,
  recognize: { ...reunion, nod: -0.12, tilt: 0.22, eyes: 0.18, armLift: [0.25, 1.2] },
  celebrate: {
    nod: -0.08,
    tilt: -0.1,
    eyes: -0.18,
    armRoll: [0.9, -0.9],
    armLift: [0.85, 0.85],
    armTurn: [-2.2, 2.2],
    wags: true,
  },
  paw: touch,
  memory: touch,
};
const noGesture: Gesture = { nod: 0, tilt: 0, eyes: 0, armRoll: [0, 0], armLift: [0, 0], armTurn: [0, 0] };

const sways = {
  bob: [0.065, 4],
  nod: [0.025, 1.6],
  tilt: [0.055, 0.9],
  tail: [0.07, 3],
  wag: [0.3, 9],
  arm: [0.07, 2],
  wave: [0.24, 9],
} as const satisfies Record<string, Sway>;

const hoverConfig = { height: 1.1, sinkSpeed: 3, climb: 4 } as const; // m, m/s, m
const headConfig = { repairing: 0.12, attacking: -0.035, greetingTilt: 0.12, nuzzleTilt: 0.18 } as const; // rad
const rockConfig = { reach: 0.025, swings: 2 } as const; // rad, in one gesture
const blinkConfig = { every: 4.1, closing: 0.07, slit: 0.12, ramSquint: 0.7 } as const; // s, s, shares of the eye
const armPitch = { repairing: -1.1, jamming: -0.95, attacking: -0.5 } as const; // rad
const greetingArms = { roll: [1.3, -0.8], turn: [-2.4, 2.4] } as const; // rad

/** The frame being posed; filled anew by every `poseCompanion`. */
const moment = { clock: 0, still: false, gesture: noGesture, progress: 0, strength: 0 };

/** How much of him is here, from 0 to 1. */
export function presence({ phase, phaseTime }: CompanionRecord): number {
  if (phase === "arriving") return 1 - phaseTime / companionConfig.arrival;
  return phase === "leaving" ? phaseTime / companionConfig.departure : 1;
}

/** His reaction, unless he has his paws full. */
export function shownReaction(companion: CompanionRecord): CompanionReaction | undefined {
  const busy = companion.action || companion.repairing || companion.curing || companion.phase !== "active";
  return busy ? undefined : companion.personality?.reaction;
}

function swing(sway: Sway, lead = 0): number {
  return moment.still ? 0 : sway[0] * Math.sin(sway[1] * moment.clock + lead);
}

function rise(companion: CompanionRecord): number {
  if (moment.still) return 0;
  if (companion.phase === "arriving") return hoverConfig.sinkSpeed * companion.phaseTime;
  return hoverConfig.climb * (1 - presence(companion));
}

function nuzzle(): number {
  return moment.gesture.nuzzles && !moment.still ? moment.strength : 0;
}

function poseBody({ body, tail }: CompanionFigure, companion: CompanionRecord): void {
  body.position.set(companion.x, hoverConfig.height + swing(sways.bob) + rise(companion), companion.z);
  body.rotation.z = rockConfig.reach * nuzzle() * Math.sin(2 * Math.PI * rockConfig.swings * moment.progress);
  tail.rotation.z = swing(isGreeting(companion) || moment.gesture.wags ? sways.wag : sways.tail);
}

function restingNod({ repairing, action }: CompanionRecord): number {
  if (moment.still) return 0;
  if (repairing) return headConfig.repairing;
  return action ? headConfig.attacking : swing(sways.nod);
}

function eyesOpen(): number {
  const { every, closing, slit } = blinkConfig;
  return moment.still ? 1 : clampNumber(Math.abs((moment.clock % every) - closing) / closing, slit, 1);
}

function poseHead({ head, eyes }: CompanionFigure, companion: CompanionRecord): void {
  const { still, gesture, strength } = moment;
  const tilt = isGreeting(companion) && !still ? headConfig.greetingTilt : swing(sways.tilt);
  const squint = companion.action?.kind === "ram" ? blinkConfig.ramSquint : 1;
  head.rotation.x = restingNod(companion) + strength * gesture.nod;
  head.rotation.z = tilt + strength * gesture.tilt + nuzzle() * headConfig.nuzzleTilt;
  eyes.scale.y = eyesOpen() * squint * (1 + strength * gesture.eyes);
}

function workingPitch({ repairing, action }: CompanionRecord): number {
  if (repairing) return armPitch.repairing;
  if (!action) return 0;
  return action.kind === "jam" ? armPitch.jamming : armPitch.attacking;
}

function poseArm({ arms }: CompanionFigure, index: 0 | 1, companion: CompanionRecord): void {
  const { still, gesture, strength } = moment;
  const greeting = isGreeting(companion) && !still;
  const wave = index === 0 ? swing(sways.wave) : 0;
  const roll = greeting ? greetingArms.roll[index] + wave : swing(sways.arm, index);
  arms[index].rotation.set(
    workingPitch(companion) - strength * gesture.armLift[index],
    greeting ? greetingArms.turn[index] : strength * gesture.armTurn[index],
    roll + strength * gesture.armRoll[index],
  );
}

/** All of his pose but the turn of body and head. When `still`, nothing sways and a gesture is held at its height. */
export function poseCompanion(
  figure: CompanionFigure,
  companion: CompanionRecord,
  clock: number,
  still: boolean,
): void {
  const reaction = shownReaction(companion);
  moment.clock = clock;
  moment.still = still;
  moment.gesture = reaction ? gestures[reaction.kind] : noGesture;
  moment.progress = reaction ? clampNumber(1 - reaction.time / reactionSeconds[reaction.kind], 0, 1) : 0;
  moment.strength = still ? 1 : Math.sin(Math.PI * moment.progress);
  poseBody(figure, companion);
  poseHead(figure, companion);
  poseArm(figure, 0, companion);
  poseArm(figure, 1, companion);
}
