import type { WrackfenGame } from "../core/game";
import { notBuilt } from "../core/not-built";
import type { PlayerProfile } from "../core/profile";
import type { RunState } from "../core/run-state";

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

/** A new run's campaign; none for a profile that made progress without one. */
export function initialWardenCampaign(profile: PlayerProfile): WardenCampaign | undefined {
  return notBuilt("initialWardenCampaign", undefined);
}

export function mergeWardenCampaign(stored: WardenCampaign | undefined, incoming: WardenCampaign): WardenCampaign {
  return notBuilt("mergeWardenCampaign", incoming);
}

/** Raises a restored run to what the profile's campaign has reached. */
export function syncWardenCampaign(run: RunState, profile: PlayerProfile): void {
  notBuilt("syncWardenCampaign");
}

/** Raises Wobbin's translation stage in a campaign run; true when it rose. */
export function decodeSignal(run: RunState, stage: number): boolean {
  return notBuilt("decodeSignal", false);
}

export function campaignSummary(campaign: WardenCampaign): string {
  return notBuilt("campaignSummary", "");
}

export function isValidWardenCampaign(value: unknown): value is WardenCampaign {
  return notBuilt("isValidWardenCampaign", value === undefined);
}

export function updateWardenCampaign(this: WrackfenGame, dt: number): void {
  notBuilt("updateWardenCampaign");
}

/** True while the reunion holds the street still. */
export function advanceMakerReunion(this: WrackfenGame, dt: number): boolean {
  return notBuilt("advanceMakerReunion", false);
}
