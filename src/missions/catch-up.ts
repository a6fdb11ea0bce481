import { createCompanion, raiseCompanionStage } from "../combat/companion/companion";
import type { WrackfenGame } from "../core/game";
import type { PlayerProfile } from "../core/progress/profile";
import { amend, type RunState } from "../core/run-state";
import type { SaveStore } from "../core/saves/save-store";
import { isMissionOpen } from "./framework";
import { isConvoyOpen } from "./rescues/convoy-road";
import { isFamilyOpen } from "./rescues/family";
import { completeAfterlight } from "./warden/afterlight";
import { mergeWardenCampaign, type WardenCampaign } from "./warden/campaign";
import { completeCure } from "./warden/cure";
import { awaitWarden, completeRecovery, isRecoveryOpen } from "./warden/recovery";
import { completeResearch } from "./warden/research";
import { completeTreatment } from "./warden/treatment";

/**
 * The profile holds each step of the Warden's story twice, and a failed write may have kept only one half. Either half
 * raises the other, and all steps before: with one missing the next could never open.
 */
export function mendCampaign(saves: SaveStore, ofRun?: WardenCampaign): void {
  const { wardenCampaign: stored, wardenArchive, wardenTreatment, wardenRecovery, wardenCure } = saves.profile();
  const campaign = ofRun ? mergeWardenCampaign(stored, ofRun) : stored;
  if (!campaign) return;
  const cured = campaign.cured || wardenRecovery === "evacuated";
  const located = cured || campaign.located;
  const prototype = located || campaign.prototype || wardenTreatment === "prepared";
  const signal = prototype || campaign.signal || wardenArchive === "decoded";
  if (signal && wardenArchive !== "decoded") saves.rememberResearch("decoded");
  if (prototype && wardenTreatment !== "prepared") saves.rememberTreatment("prepared");
  if (cured && !wardenRecovery) saves.rememberWardenRecovery();
  if (cured && !wardenCure) saves.rememberCure();
  const isBehind = signal !== campaign.signal || prototype !== campaign.prototype || cured !== campaign.cured;
  if (isBehind || located !== campaign.located) {
    saves.rememberCampaign({ ...campaign, signal, prototype, located, cured });
  }
}

/** Raises a restored run to what the profile's campaign has reached. */
export function syncWardenCampaign(run: RunState, { wardenCampaign: stored }: PlayerProfile): void {
  const { wardenCampaign: campaign } = run;
  if (!campaign || !stored) return;
  const wasCured = campaign.cured;
  amend(campaign, mergeWardenCampaign(campaign, stored));
  if (campaign.signal && run.research) completeResearch(run.research);
  if (campaign.located && run.wardenPursuit) completeResearch(run.wardenPursuit);
  if (campaign.cured && !wasCured) run.wardenFinale = run.wardenRecovery = undefined;
  else catchUpFinale(run, campaign);
}

function catchUpFinale({ wardenFinale: finale }: RunState, { operation }: WardenCampaign): void {
  if (!finale || !operation) return;
  if (finale.phase === "relays" && operation.relays > finale.relay) {
    const phase = operation.relays === finale.relays.length ? "breach" : "relays";
    amend(finale, { relay: operation.relays, phase, progress: 0, blocked: "" });
  }
  if (operation.guards) finale.guardsResolved = true;
}

/** Run and profile are written apart, so a restored run may be behind the profile or ahead of it: the further one holds. */
export function catchUpStory(game: WrackfenGame, profile: PlayerProfile): void {
  const { state: run, saves } = game;
  catchUpCompanion(run, profile.wobbinDecoded ?? 0);
  catchUpResearch(run, profile.wardenArchive);
  completeTreatment(run, profile.wardenTreatment);
  game.treatmentLead = profile.wardenArchive === "decoded" && !profile.wardenTreatment;

  const evacuatedInRun = run.wardenRecovery?.phase === "complete";
  if (evacuatedInRun && !profile.wardenRecovery) saves.rememberWardenRecovery();
  game.wardenEvacuated = evacuatedInRun || profile.wardenRecovery === "evacuated";
  completeRecovery(run, game.wardenEvacuated);
  awaitWarden(run, profile);

  if (run.wardenCure?.phase === "complete") saves.rememberCure();
  if (run.afterlight?.phase === "complete") saves.rememberAfterlight();
  const { wardenCure, afterlight } = saves.profile();
  game.wardenCured = wardenCure === "cured";
  completeCure(run, game.wardenCured);
  completeAfterlight(run, afterlight === "mapped");
}

function catchUpCompanion(run: RunState, decoded: number): void {
  run.companion ??= createCompanion(run.time, undefined, decoded);
  raiseCompanionStage(run.companion, decoded);
}

function catchUpResearch({ research }: RunState, archive: PlayerProfile["wardenArchive"]): void {
  if (!research) return;
  if (archive === "decoded") {
    completeResearch(research);
  } else if (archive === "carrying" && research.phase === "cache") {
    amend(research, { phase: "uplink", progress: 0, blocked: "" });
  }
}

/** What the player tracked is not saved: after a restore the guidance leads to whatever is under way. */
export function trackOpenMissions(game: WrackfenGame): void {
  const run = game.state;
  game.tracked = {
    research: run.research !== undefined,
    treatment: isMissionOpen(run.treatment),
    recovery: isRecoveryOpen(run.wardenRecovery),
    cure: isMissionOpen(run.wardenCure),
    afterlight: isMissionOpen(run.afterlight),
    coast: isMissionOpen(run.coastal),
    family: isFamilyOpen(run.family),
    shop: run.shopRescue?.phase === "escort",
    convoy: isConvoyOpen(run.convoy),
  };
}
