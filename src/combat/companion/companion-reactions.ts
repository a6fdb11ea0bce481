import { type Point, planarDistance } from "../../core/geometry";
import { isFighting, type RunState, ruleStep } from "../../core/run-state";
import { aboveZero } from "../../core/saves/fields";
import { isHostile } from "../../core/tables";
import type { RadioLineId } from "../../radio/catalogue";
import type { Enemy } from "../enemies/enemy";
import { isLiveWarden } from "../enemies/entourage";
import {
  type CompanionRecord,
  type CompanionView,
  clearCompanionReaction,
  companionPick,
  isGreeting,
  isInPlainView,
} from "./companion";
import { hasTimeToSpare, isHealthBelow } from "./companion-favours";

export type ReactionKind = "reunion" | "recognize" | "celebrate" | "paw" | "memory";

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

/** The signal stage from which he knows Rovan, his maker, and the way to save him. */
export const signalStages = { friend: 1, maker: 2, rescue: 3 } as const;

export const reactionConfig = {
  scan: 0.4, // s
  longestStep: 0.5, // s
  hush: 12, // s without chatter after a gesture
  pawHealth: 0.55, // share
  makerToCompanion: 12, // m
  makerToHero: 15, // m
} as const;

/** A gesture needs the two together and no infected this near, in metres; behind walls a few may be. */
const calm = { together: 6, toHero: 7, toCompanion: 5, attacking: 12, walledOff: 8 } as const;

/** What is no longer said once the Warden is home. */
const rescueLines: readonly RadioLineId[] = [
  "wobbin-save",
  "wobbin-maker",
  "wobbin-rovan-promise",
  "wobbin-radio-save",
];

export function reactionLines(kind: ReactionKind, decoded: number): RadioLineId[] {
  if (kind !== "recognize") return ["wobbin-stack", kind === "reunion" ? "wobbin-rovan-backup" : "wobbin-rovan-thanks"];
  return decoded >= signalStages.rescue ? ["wobbin-save", "wobbin-rovan-promise"] : ["wobbin-maker"];
}

export function isReactionLineAllowed(line: RadioLineId, evacuated: boolean): boolean {
  return !evacuated || !rescueLines.includes(line);
}

export function companionChatter(companion: CompanionRecord, wardenNear: boolean, evacuated = false): RadioLineId {
  const { decoded } = companion;
  if (decoded < signalStages.friend) return "wobbin-chirp";
  if (decoded >= signalStages.rescue && wardenNear && !evacuated) return "wobbin-save";
  const lines: RadioLineId[] = ["wobbin-chirp", "wobbin-stack"];
  if (decoded >= signalStages.maker && !evacuated) lines.push("wobbin-maker");
  if (decoded >= signalStages.rescue) lines.push("wobbin-cover");
  return companionPick(companion, lines);
}

function isCalm({ player, zombies }: RunState, companion: CompanionRecord, view: CompanionView): boolean {
  if (player.vehicle || planarDistance(player, companion) > calm.together) return false;
  if (!isInPlainView(view, player, companion)) return false;
  const near = zombies.filter(
    (enemy) =>
      isHostile(enemy) &&
      (planarDistance(player, enemy) <= (enemy.intent ? calm.attacking : calm.toHero) ||
        planarDistance(companion, enemy) <= calm.toCompanion),
  );
  if (near.length > calm.walledOff) return false;
  return !near.some((enemy) => view.clear(companion, enemy) || view.clear(player, enemy));
}

function isMakerInReach(companion: Point, enemy: Enemy): boolean {
  return isLiveWarden(enemy) && planarDistance(companion, enemy) <= reactionConfig.makerToCompanion;
}

/** Where a running gesture looks; nothing once its Warden is lost. */
function lookPoint(
  run: RunState,
  companion: Point,
  { kind, target }: CompanionReaction,
  cured: boolean,
): Point | undefined {
  if (kind !== "recognize") return run.player;
  if (cured || target === run.wardenRecovery?.commander) return;
  return run.zombies.find((enemy) => enemy.id === target && isMakerInReach(companion, enemy));
}

function playReaction(run: RunState, companion: CompanionRecord, elapsed: number, cured: boolean): void {
  const reaction = companion.personality?.reaction;
  if (!reaction) return;
  const look = lookPoint(run, companion, reaction, cured);
  reaction.time -= elapsed;
  if (!look || reaction.time < aboveZero) {
    clearCompanionReaction(companion);
    return;
  }
  reaction.x = look.x;
  reaction.z = look.z;
}

function makerToRecognize(run: RunState, companion: CompanionRecord, view: CompanionView): Enemy | undefined {
  if (companion.decoded < signalStages.maker || companion.personality?.makerSeen || run.wardenRecovery) return;
  const maker = run.zombies.find(
    (enemy) =>
      isMakerInReach(companion, enemy) &&
      !enemy.intent &&
      planarDistance(run.player, enemy) <= reactionConfig.makerToHero,
  );
  return maker && isInPlainView(view, companion, maker) ? maker : undefined;
}

function deservesPaw(run: RunState): boolean {
  const didWell = run.rescue?.phase === "complete" || run.operation?.phase === "complete";
  return didWell || isHealthBelow(run, reactionConfig.pawHealth);
}

/** The first gesture that is due, which is remembered as shown. */
function takeReaction(
  run: RunState,
  { decoded, visits }: CompanionRecord,
  personality: CompanionPersonality,
  cured: boolean,
  maker: Enemy | undefined,
): ReactionKind | undefined {
  if (cured && !personality.curedSeen && decoded >= signalStages.rescue) {
    personality.curedSeen = true;
    return "celebrate";
  }
  if (maker) {
    personality.makerSeen = true;
    return "recognize";
  }
  if (decoded < signalStages.friend) return;
  if (!personality.originSeen && run.missionMemories?.includes("velloran-work-order")) {
    personality.originSeen = true;
    personality.pawVisit = visits;
    return "memory";
  }
  if (visits > 1 && personality.greetedVisit < visits) return "reunion";
  if ((personality.pawVisit ?? 0) >= visits || !deservesPaw(run)) return;
  personality.pawVisit = visits;
  return "paw";
}

/** Plays his gesture on, and answers the one that starts now. `cured`: the Warden is well again. */
export function updateCompanionPersonality(
  run: RunState,
  dt: number,
  view: CompanionView,
  cured = false,
): ReactionKind | undefined {
  const { companion } = run;
  if (!companion || !isFighting(run) || ruleStep(dt) === 0) return;
  if (!hasTimeToSpare(companion) || isGreeting(companion)) {
    clearCompanionReaction(companion);
    return;
  }
  companion.personality ??= { scanIn: 0, greetedVisit: 0, makerSeen: false, curedSeen: false };
  const { personality } = companion;
  const elapsed = Math.min(dt, reactionConfig.longestStep);
  playReaction(run, companion, elapsed, cured);
  personality.scanIn -= elapsed;
  if (personality.scanIn > 0) return;
  personality.scanIn = reactionConfig.scan;
  if (!isCalm(run, companion, view)) {
    clearCompanionReaction(companion);
    return;
  }
  if (personality.reaction) return;

  const maker = cured ? undefined : makerToRecognize(run, companion, view);
  const kind = takeReaction(run, companion, personality, cured, maker);
  if (!kind) return;
  const { x, z } = maker ?? run.player;
  personality.greetedVisit = companion.visits;
  personality.reaction = { kind, time: reactionSeconds[kind], x, z, target: maker?.id };
  companion.chatter = Math.max(companion.chatter, reactionConfig.hush);
  return kind;
}
