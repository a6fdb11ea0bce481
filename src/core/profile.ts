import type { WardenCampaign } from "../missions/campaign";
import type { BadgeId } from "./badges";
import type { HomeRole } from "./home-contacts";
import type { MissionRecap } from "./recap";
import type { StoryId } from "./story-library";
import type { RecordId } from "./street-records";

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
