import {
  decodeSignal,
  isValidWardenCampaign,
  mergeWardenCampaign,
  type WardenCampaign,
} from "../../missions/warden/campaign";
import { clampNumber } from "../geometry";
import type { RunState } from "../run-state";
import { isIntegerIn, isNumberIn, isRecord } from "../saves/fields";
import { districts, lastDistrict } from "../tables";
import { type BadgeId, earnedBadges, isValidBadges } from "./badges";
import { dailyGoalMet, dailyWinKey, dailyWinsKept, isValidDailyWins } from "./daily";
import { type HomeRole, isValidHomeContacts, mergeHomeContacts, rescuedRoles } from "./home-contacts";
import { isValidRecap, type MissionRecap, missionRecap } from "./recap";
import { isValidStorySeen, type StoryId } from "./story-library";
import { isValidRecordIds, mergeRecordIds, type RecordId } from "./street-records";

/** What lasts between runs. */
export interface PlayerProfile {
  storySeen?: StoryId[];
  badges?: BadgeId[];
  dailyWins?: string[];
  homeContacts?: HomeRole[];
  lastMission?: MissionRecap;
  wardenCampaign?: WardenCampaign;
  best: number;
  kills: number;
  unlocked: number; // index of the furthest district open
  wobbinDecoded?: number;
  wardenArchive?: "carrying" | "decoded";
  wardenTreatment?: "medic-safe" | "prepared";
  wardenRecovery?: "evacuated";
  wardenCure?: "cured";
  afterlight?: "mapped";
  memories?: RecordId[];
}

type WardenChain = Pick<
  PlayerProfile,
  "wardenArchive" | "wardenTreatment" | "wardenRecovery" | "wardenCure" | "afterlight"
>;

export function isSignalStage(value: unknown): value is number {
  return isIntegerIn(value, 1, 3);
}

function tally(stored: unknown): number {
  return isNumberIn(stored, 0) ? Number(stored) : 0;
}

/** The steps of the Warden's older story, as far as none is missing. */
function unbrokenChain(stored: Record<string, unknown>): WardenChain {
  const { wardenArchive, wardenTreatment, wardenRecovery, wardenCure, afterlight } = stored;
  if (wardenArchive !== "decoded") return wardenArchive === "carrying" ? { wardenArchive } : {};
  const chain: WardenChain = { wardenArchive };
  if (wardenTreatment === "medic-safe" || wardenTreatment === "prepared") chain.wardenTreatment = wardenTreatment;
  if (wardenTreatment === "prepared" && wardenRecovery === "evacuated") chain.wardenRecovery = wardenRecovery;
  if (chain.wardenRecovery && wardenCure === "cured") chain.wardenCure = wardenCure;
  if (chain.wardenCure && afterlight === "mapped") chain.afterlight = afterlight;
  return chain;
}

/** Keeps each stored field that is sound and drops the others; nothing at all gives a fresh profile. */
export function sanitizeProfile(value: unknown): PlayerProfile {
  const stored = isRecord(value) ? value : {};
  const { storySeen, badges, dailyWins, homeContacts, lastMission, wardenCampaign, wobbinDecoded, memories } = stored;
  return {
    ...(isValidStorySeen(storySeen) && { storySeen }),
    ...(isValidBadges(badges) && { badges }),
    ...(isValidDailyWins(dailyWins) && { dailyWins }),
    ...(isValidHomeContacts(homeContacts) && { homeContacts }),
    ...(isValidRecap(lastMission) && { lastMission }),
    ...(isValidWardenCampaign(wardenCampaign) && { wardenCampaign }),
    best: tally(stored.best),
    kills: tally(stored.kills),
    unlocked: Number.isInteger(stored.unlocked) ? clampNumber(Number(stored.unlocked), 0, lastDistrict) : 0,
    ...(isSignalStage(wobbinDecoded) && { wobbinDecoded }),
    ...unbrokenChain(stored),
    ...(isValidRecordIds(memories) && memories.length > 0 && { memories: mergeRecordIds(memories) }),
  };
}

/** What a run has earned for good even before it ends: the people brought home, and the campaign. */
export function addProgress(profile: PlayerProfile, run: RunState): void {
  profile.homeContacts = mergeHomeContacts(profile.homeContacts, rescuedRoles(run));
  if (run.wardenCampaign) profile.wardenCampaign = mergeWardenCampaign(profile.wardenCampaign, run.wardenCampaign);
}

export function addFinishedRun(profile: PlayerProfile, run: RunState, won: boolean): void {
  profile.lastMission = missionRecap(run, won);
  if (won && run.district === districts.riverside && run.wardenCampaign) {
    decodeSignal(run, 1);
    profile.wobbinDecoded ??= 1;
  }
  addProgress(profile, run);
  const earned = earnedBadges(run, won);
  if (profile.wardenCure === "cured") earned.push("maker"); // the run that cured him may have been left
  profile.badges = [...new Set([...(profile.badges ?? []), ...earned])];
  if (run.daily && dailyGoalMet(run, won)) {
    profile.dailyWins = [...new Set([...(profile.dailyWins ?? []), dailyWinKey(run.daily)])].slice(-dailyWinsKept);
  }
  if (run.memories?.length) profile.memories = mergeRecordIds(profile.memories, run.memories);
  profile.best = Math.max(profile.best, run.score);
  profile.kills += run.kills;
  if (won) profile.unlocked = Math.max(profile.unlocked, Math.min(lastDistrict, run.district + 1));
}
