import { createCompanion, raiseCompanionStage } from "../combat/companion";
import type { WrackfenGame } from "../core/game";
import type { PlayerProfile } from "../core/profile";
import type { RunState } from "../core/run-state";
import { completeAfterlight } from "./afterlight";
import { isConvoyOpen } from "./convoy";
import { completeCure } from "./cure";
import { isFamilyOpen } from "./family";
import { isMissionOpen } from "./framework";
import { completeRecovery, isRecoveryOpen } from "./recovery";
import { researchConfig } from "./research";
import { completeTreatment } from "./treatment";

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
    Object.assign(research, { phase: "complete", progress: researchConfig.uplinkSeconds, blocked: "" });
  } else if (archive === "carrying" && research.phase === "cache") {
    Object.assign(research, { phase: "uplink", progress: 0, blocked: "" });
  }
}

/** What the player tracked is not saved: after a restore the guidance leads to whatever is under way. */
export function trackOpenMissions(game: WrackfenGame): void {
  const run = game.state;
  game.researchTracked = run.research !== undefined;
  game.treatmentTracked = isMissionOpen(run.treatment);
  game.recoveryTracked = isRecoveryOpen(run.wardenRecovery);
  game.cureTracked = isMissionOpen(run.wardenCure);
  game.afterlightTracked = isMissionOpen(run.afterlight);
  game.coastalTracked = isMissionOpen(run.coastal);
  game.familyTracked = isFamilyOpen(run.family);
  game.shopTracked = run.shopRescue?.phase === "escort";
  game.convoyTracked = isConvoyOpen(run.convoy);
}
