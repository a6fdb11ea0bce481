import { createCompanion, raiseCompanionStage } from "../combat/companion";
import { isAbsentOr, isBoolean, isIntegerIn, isRecord } from "../core/fields";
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

export function createCampaign(): WardenCampaign {
  return { version: 2, signal: false, prototype: false, located: false, cured: false };
}

/** A new run's campaign; none for a profile that made progress without one. */
export function initialWardenCampaign({ wardenCampaign }: PlayerProfile): WardenCampaign | undefined {
  if (wardenCampaign) return structuredClone(wardenCampaign);
  // A new player gets none before the buildings can be played: each run of the campaign owes one.
  return notBuilt("initialWardenCampaign of a new profile", undefined);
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

/** Raises a restored run to what the profile's campaign has reached. */
export function syncWardenCampaign(run: RunState, profile: PlayerProfile): void {
  notBuilt("syncWardenCampaign");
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

export function campaignSummary(campaign: WardenCampaign): string {
  return notBuilt("campaignSummary", "");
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

export function updateWardenCampaign(this: WrackfenGame, dt: number): void {
  notBuilt("updateWardenCampaign");
}

/** True while the reunion holds the street still. */
export function advanceMakerReunion(this: WrackfenGame, dt: number): boolean {
  return notBuilt("advanceMakerReunion", false);
}
