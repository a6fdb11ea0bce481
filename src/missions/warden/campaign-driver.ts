import type { WrackfenGame } from "../../core/game";
import { areVoicesOff } from "../../core/presentation/street-sound";
import { areMissionsRunning, awaitsBuilding, isScanDue, workSight } from "../kit/work";
import { campaignChapterBanner } from "./campaign";
import { placeFinale, stepFinale, summonCommand } from "./finale";
import { placePursuit, stepPursuit } from "./research";

const campaignScanPeriod = 3; // s
const sightMargin = 0.6; // m

/** In Riverside the first word of a commander is the radio's, after Wobbin has been there to hear him. */
function isChapterOpen(game: WrackfenGame): boolean {
  const { state: run, settings } = game;
  if (run.wave < 1) return false;
  if (run.district > 0) return true;
  return Boolean(run.companion?.visits) && (game.speak("maker-hidden") || areVoicesOff(settings));
}

function announceChapter(game: WrackfenGame): void {
  const run = game.state;
  if (run.wardenCampaignNotice || !isChapterOpen(game)) return;
  run.wardenCampaignNotice = true;
  game.ui.toast(campaignChapterBanner(run), 1);
  game.saveCheckpoint();
}

export function updateWardenCampaign(this: WrackfenGame, dt: number): void {
  const run = this.state;
  if (!run.wardenCampaign || run.wardenCampaign.cured || !areMissionsRunning(this)) return;
  const clear = workSight(this, sightMargin);
  if (isScanDue(this, "campaign", campaignScanPeriod, dt)) {
    announceChapter(this);
    placePursuit(this);
    placeFinale(this);
    summonCommand(this, clear);
  }
  if (awaitsBuilding(run)) return;
  stepPursuit(this, dt, clear);
  stepFinale(this, dt, clear);
}
