import {
  aboveZero,
  isAbsentOr,
  isBoolean,
  isId,
  isIntegerIn,
  isKeyOf,
  isNumberIn,
  isOneOf,
  isPointWithin,
  isRecord,
} from "../../core/saves/fields";
import {
  type CompanionAction,
  type CompanionRecord,
  companionConfig,
  isCompanionIdle,
  isGreeting,
  largestSeed,
  linkedShotConfig,
} from "./companion";
import { attackConfig, attackWindups, jamConfig } from "./companion-attacks";
import { favourConfig, favourKinds } from "./companion-favours";
import {
  type CompanionPersonality,
  type ReactionKind,
  reactionConfig,
  reactionSeconds,
  signalStages,
} from "./companion-reactions";
import { visitConfig } from "./companion-visit";

const turnLimit = 1e6; // rad

const numberBounds = {
  nextAt: [0, Infinity],
  angle: [-turnLimit, turnLimit],
  orbit: [-turnLimit, turnLimit],
  remaining: [0, companionConfig.visitMax],
  phaseTime: [0, companionConfig.arrival],
  think: [0, visitConfig.think],
  cooldown: [0, attackConfig.restMax],
  chatter: [-0.1, visitConfig.chatMax],
  signal: [-1, visitConfig.decodeSeconds],
} as const;

const flags = ["favourUsed", "jamUsed", "linkedUsed", "repairing", "curing"] as const;

function isFocus(focus: unknown): boolean {
  return isRecord(focus) && isId(focus.target) && isNumberIn(focus.remaining, 0, linkedShotConfig.focus);
}

function isAction(action: unknown): boolean {
  return (
    isRecord(action) &&
    isKeyOf(action.kind, attackWindups) &&
    isNumberIn(action.time, 0) &&
    isId(action.target) &&
    isPointWithin(action) &&
    isPointWithin({ x: action.fromX, z: action.fromZ }, companionConfig.roam) &&
    isAbsentOr(action.linked, isBoolean) &&
    isAbsentOr(action.favourFree, isBoolean)
  );
}

function isFavour(favour: unknown): boolean {
  if (!isRecord(favour) || !isKeyOf(favour.kind, favourKinds)) return false;
  if (!isNumberIn(favour.remaining, aboveZero, favourConfig.duration)) return false;
  if (favour.kind === "supplies") return isId(favour.pickup) && favour.shots === undefined;
  return (
    favour.pickup === undefined && isAbsentOr(favour.shots, (shots) => isIntegerIn(shots, 0, favourConfig.shots - 1))
  );
}

function isReaction(reaction: unknown): boolean {
  return (
    isRecord(reaction) &&
    isKeyOf(reaction.kind, reactionSeconds) &&
    isNumberIn(reaction.time, aboveZero) &&
    isPointWithin(reaction) &&
    (reaction.kind === "recognize" ? isId(reaction.target) : reaction.target === undefined)
  );
}

function isPersonality(personality: unknown): boolean {
  return (
    isRecord(personality) &&
    isNumberIn(personality.scanIn, 0, reactionConfig.scan) &&
    isIntegerIn(personality.greetedVisit) &&
    isBoolean(personality.makerSeen) &&
    isBoolean(personality.curedSeen) &&
    isAbsentOr(personality.pawVisit, isIntegerIn) &&
    isAbsentOr(personality.originSeen, isBoolean) &&
    isAbsentOr(personality.reaction, isReaction)
  );
}

/** Each field by itself; whether they agree is asked afterwards. */
function hasCompanionFields(value: unknown): value is CompanionRecord {
  return (
    isRecord(value) &&
    isOneOf(value.phase, ["away", "arriving", "active", "leaving"]) &&
    isIntegerIn(value.seed, 1, largestSeed) &&
    isIntegerIn(value.attacks, 0, visitConfig.attacksMax) &&
    isIntegerIn(value.visits) &&
    isIntegerIn(value.decoded, 0, signalStages.rescue) &&
    isPointWithin(value, companionConfig.roam) &&
    isPointWithin(value.goal, companionConfig.roam) &&
    Object.entries(numberBounds).every(([field, [min, max]]) => isNumberIn(value[field], min, max)) &&
    flags.every((flag) => isAbsentOr(value[flag], isBoolean)) &&
    isAbsentOr(value.greeting, (seconds) => isNumberIn(seconds, 0, visitConfig.greeting)) &&
    isAbsentOr(value.focus, isFocus) &&
    isAbsentOr(value.action, isAction) &&
    isAbsentOr(value.favour, isFavour) &&
    isAbsentOr(value.personality, isPersonality)
  );
}

function mayAttackSo(
  companion: CompanionRecord,
  { kind, time, duration, linked, favourFree }: CompanionAction,
): boolean {
  const { phase, decoded, attacks } = companion;
  if (phase !== "active" || duration !== (linked ? linkedShotConfig.windup : attackWindups[kind]) || time > duration)
    return false;
  if (favourFree) return companion.favourUsed === true && !linked && kind !== "jam";
  if (linked)
    return (
      kind === "laser" &&
      companion.linkedUsed === true &&
      decoded >= linkedShotConfig.decoded &&
      attacks >= linkedShotConfig.cost
    );
  return kind !== "jam" || (companion.jamUsed === true && attacks >= jamConfig.attacks);
}

function mayWorkSo({ phase, action, attacks, repairing, curing }: CompanionRecord): boolean {
  if (repairing && (action || phase !== "active")) return false;
  return !curing || (!action && attacks === 0 && (phase === "arriving" || phase === "active"));
}

function isValidFavour({ favour, favourUsed, phase }: CompanionRecord): boolean {
  return !favour || (favourUsed === true && phase === "active");
}

const reactionNeeds: Record<ReactionKind, (shown: CompanionPersonality, companion: CompanionRecord) => boolean> = {
  recognize: (shown) => shown.makerSeen,
  celebrate: (shown) => shown.curedSeen,
  memory: (shown) => shown.originSeen === true,
  paw: (shown, { visits }) => shown.pawVisit === visits,
  reunion: (_, { visits }) => visits > 1,
};

function isValidPersonality(companion: CompanionRecord): boolean {
  const { personality, decoded, visits } = companion;
  if (!personality) return true;
  const { greetedVisit, pawVisit = 0, makerSeen, curedSeen, originSeen, reaction } = personality;
  if (greetedVisit > visits || pawVisit > visits) return false;
  if (decoded < signalStages.friend && (pawVisit > 0 || originSeen || reaction)) return false;
  if ((makerSeen && decoded < signalStages.maker) || (curedSeen && decoded < signalStages.rescue)) return false;
  return (
    !reaction ||
    (isCompanionIdle(companion) &&
      !isGreeting(companion) &&
      greetedVisit === visits &&
      reaction.time <= reactionSeconds[reaction.kind] &&
      reactionNeeds[reaction.kind](personality, companion))
  );
}

export function isValidCompanion(value: unknown): value is CompanionRecord {
  return (
    hasCompanionFields(value) &&
    value.visits >= value.decoded &&
    (value.phase !== "away" || value.remaining === 0) &&
    (!value.jamUsed || value.decoded >= jamConfig.decoded) &&
    (!value.action || mayAttackSo(value, value.action)) &&
    mayWorkSo(value) &&
    isValidFavour(value) &&
    isValidPersonality(value)
  );
}
