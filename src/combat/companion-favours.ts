import { notBuilt } from "../core/not-built";
import type { Pickup, RunState } from "../core/run-state";

export type FavourKind = "cover" | "marrek" | "supplies";
export type ReactionKind = "reunion" | "recognize" | "celebrate" | "paw" | "memory";

/** The one piece of help that the hero asks for in a visit. */
export interface CompanionFavour {
  kind: FavourKind;
  remaining: number; // seconds
  shots?: number; // free attacks made
  pickup?: number; // id of the marked supply
}

export interface CompanionReaction {
  kind: ReactionKind;
  time: number; // seconds left
  x: number; // where he looks
  z: number;
  target?: number; // the Warden's id
}

/** Which gestures he has shown already. */
export interface CompanionPersonality {
  scanIn: number; // seconds
  greetedVisit: number;
  makerSeen: boolean;
  curedSeen: boolean;
  pawVisit?: number;
  originSeen?: boolean;
  reaction?: CompanionReaction;
}

export const reactionSeconds: Record<ReactionKind, number> = {
  reunion: 1.6,
  recognize: 2.2,
  celebrate: 2,
  paw: 1.4,
  memory: 1.8,
};

/** The signal journal's text, by decoded stage. */
export const signalTexts = [
  "Unknown signal. Rescue radio is listening for a pattern. Stay near Wobbin during his visits.",
  'First phrase decoded: "Stack hands." There is more hidden in his signal.',
  "The Warden built Wobbin before the infection to immortalize his little dog of the same name. The robot still recognizes his creator.",
  "Wobbin wants to bring the Warden back. His search for a cure is not over.",
] as const;

/** The pickup that a supplies favour leads to. */
export function favourPickup(run: RunState): Pickup | undefined {
  return notBuilt("favourPickup", undefined);
}
