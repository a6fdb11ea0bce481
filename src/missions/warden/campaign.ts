import { createCompanion, raiseCompanionStage } from "../../combat/companion/companion";
import type { WrackfenGame } from "../../core/game";
import type { PlayerProfile } from "../../core/progress/profile";
import type { RunState } from "../../core/run-state";
import { isAbsentOr, isBoolean, isIntegerIn, isRecord } from "../../core/saves/fields";
import type { RadioLineId } from "../../radio/catalogue";
import { speakInTime } from "../../radio/speak";

/** How far the last rescue at Turkey Point has come; kept from one attempt to the next. */
export interface CampaignOperation {
  relays: number; // 0..2 broken
  guards: boolean;
  linked: boolean;
}

/** The search for the Warden, one flag for each district; flags only ever rise. */
export interface WardenCampaign {
  version: 2;
  signal: boolean;
  prototype: boolean;
  located: boolean;
  cured: boolean;
  operation?: CampaignOperation;
}

export function createCampaign(): WardenCampaign {
  return { version: 2, signal: false, prototype: false, located: false, cured: false };
}

function isNew(profile: PlayerProfile): boolean {
  const { unlocked, best, kills, lastMission, memories, homeContacts, wobbinDecoded, wardenArchive } = profile;
  // The later steps of the older story are kept only after this one.
  const progress = [unlocked, best, kills, lastMission, memories?.length, homeContacts?.length, wobbinDecoded];
  return !wardenArchive && !progress.some(Boolean);
}

/** A new run's campaign; none for a profile that made progress without one. */
export function initialWardenCampaign(profile: PlayerProfile): WardenCampaign | undefined {
  if (profile.wardenCampaign) return structuredClone(profile.wardenCampaign);
  return isNew(profile) ? createCampaign() : undefined;
}

function mergeOperation(stored?: CampaignOperation, incoming?: CampaignOperation): CampaignOperation {
  return {
    relays: Math.max(stored?.relays ?? 0, incoming?.relays ?? 0),
    guards: Boolean(stored?.guards || incoming?.guards),
    linked: Boolean(stored?.linked || incoming?.linked),
  };
}

export function mergeWardenCampaign(stored: WardenCampaign | undefined, incoming: WardenCampaign): WardenCampaign {
  const merged: WardenCampaign = {
    version: 2,
    signal: stored?.signal || incoming.signal,
    prototype: stored?.prototype || incoming.prototype,
    located: stored?.located || incoming.located,
    cured: stored?.cured || incoming.cured,
  };
  if (stored?.operation || incoming.operation) merged.operation = mergeOperation(stored?.operation, incoming.operation);
  return merged;
}

/** Raises Wobbin's translation stage in a campaign run; true when it rose. */
export function decodeSignal(run: RunState, stage: number): boolean {
  if (!run.wardenCampaign) return false;
  run.companion ??= createCompanion(run.time, undefined, stage);
  if (run.companion.decoded >= stage) return false;
  raiseCompanionStage(run.companion, stage);
  run.companion.signal = -1;
  return true;
}

/** Says a line about the Warden, unless he is on his way home by the time the radio gets to it. */
export function sayBeforeCure(game: WrackfenGame, line: RadioLineId): void {
  const run = game.state;
  speakInTime(game, line, () => !run.wardenCampaign?.cured && run.wardenRecovery?.phase !== "escort");
}

/** Whether the run tells of the search for the Warden: the one that brings him home is the last to do so. */
export function isWardenSought({ wardenCampaign, wardenFinale }: RunState): boolean {
  return wardenCampaign !== undefined && (!wardenCampaign.cured || wardenFinale?.phase === "complete");
}

const chapterBanners: readonly string[] = [
  "THE HIDDEN COMMAND / Wobbin recognizes something in the interference.",
  "HIS MAKER'S SIGNAL / Recover the research transmitter.",
  "A CHANCE, NOT A CURE / Rescue Dakko and secure the prototype.",
  "THE SHORE TRANSMISSION / Restore the listening station and locate the Warden.",
  "BRING HIM HOME / Break his network. Reach Wobbin's maker. Extract him alive.",
];

/** Empty outside the campaign. */
export function campaignChapterBanner({ wardenCampaign, district }: RunState): string {
  return wardenCampaign ? chapterBanners[district] : "";
}

/** The furthest step holds. */
const summaries = [
  [
    "cured",
    "The Warden is home. Wobbin recognized his maker, Rovan broke the command network, and Dakko completed the treatment after the Turkey Point extraction. Stack hands.",
  ],
  [
    "located",
    "The shore transmission points to Turkey Point. The prototype cannot work while his command network is active. Break the relays, separate his guards, cover Wobbin, defeat Cycler and extract his maker alive.",
  ],
  [
    "prototype",
    "Dakko has prepared a stabilizer, not a cure. The Warden is still missing. At Port Dover, restore the listening station and trace his command signal.",
  ],
  [
    "signal",
    "The recovered transmitter confirms Wobbin recognizes his maker. Reach Blackwater, rescue Dakko and secure the prototype.",
  ],
] as const;

const noTrace =
  "A hidden commander is organizing the infected. Wobbin recognizes the interference. Recover his maker's transmitter at Ironworks.";

export function campaignSummary(campaign: WardenCampaign): string {
  return summaries.find(([step]) => campaign[step])?.[1] ?? noTrace;
}

function isSoundOperation(value: unknown): boolean {
  if (!isRecord(value)) return false;
  const { relays, guards, linked } = value;
  if (!isIntegerIn(relays, 0, 2) || !isBoolean(guards) || !isBoolean(linked)) return false;
  return (!guards || relays === 2) && (!linked || guards === true);
}

export function isValidWardenCampaign(value: unknown): value is WardenCampaign {
  if (!isRecord(value) || value.version !== 2) return false;
  const { signal, prototype, located, cured, operation } = value;
  const steps = [signal, prototype, located, cured];
  const inOrder = steps.every((step, index) => isBoolean(step) && (!step || index === 0 || steps[index - 1]));
  return inOrder && isAbsentOr(operation, (stored) => located === true && isSoundOperation(stored));
}
