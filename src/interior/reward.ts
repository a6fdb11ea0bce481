import { amend, type RunState } from "../core/run-state";
import { shopRescueConfig } from "../missions/rescues/shop-rescue";
import { isValidWardenCampaign, type WardenCampaign } from "../missions/warden/campaign";
import { researchConfig } from "../missions/warden/research";
import { treatmentConfig } from "../missions/warden/treatment";

/** Raises a step of the campaign, unless one before it is missing: such a campaign could not be stored. */
function raiseCampaign({ wardenCampaign: campaign }: RunState, step: Partial<WardenCampaign>): void {
  if (campaign && isValidWardenCampaign({ ...campaign, ...step })) amend(campaign, step);
}

/** What the secured building spares the hero in the street, by district. */
const streetRewards: readonly ((run: RunState) => void)[] = [
  ({ shopRescue: shop }) => {
    if (shop?.phase !== "sealed") return;
    amend(shop, { phase: "escort", choice: "quiet", progress: shopRescueConfig.quiet, alarm: 0, alertIds: [] });
    amend(shop.patient, { phase: "escort", path: [], blocked: "" });
  },
  (run) => {
    if (!run.research || run.research.phase === "complete") return;
    amend(run.research, { phase: "complete", progress: researchConfig.uplinkSeconds, blocked: "" });
    run.score += researchConfig.score;
    raiseCampaign(run, { signal: true });
  },
  (run) => {
    if (!run.treatment || run.treatment.phase === "complete") return;
    amend(run.treatment, { phase: "complete", stage: treatmentConfig.stages, progress: 0, blocked: "" });
    run.score += treatmentConfig.score;
    raiseCampaign(run, { prototype: true });
  },
  (run) => {
    if (!run.wardenPursuit || run.wardenPursuit.phase === "complete") return;
    amend(run.wardenPursuit, { phase: "complete", progress: researchConfig.uplinkSeconds, blocked: "" });
    run.score += researchConfig.score;
    raiseCampaign(run, { located: true });
  },
  (run) => {
    if (run.wardenFinale?.phase !== "relays") return;
    amend(run.wardenFinale, { relay: 2, phase: "breach", progress: 0, blocked: "" });
    const operation = run.wardenCampaign?.operation ?? { guards: false, linked: false };
    raiseCampaign(run, { operation: { ...operation, relays: 2 } });
  },
];

/** Pays for the secured building, once, in the district's street mission. */
export function applyBreachReward(run: RunState): boolean {
  const { breach, district } = run;
  if (breach?.phase !== "complete" || breach.rewarded) return false;
  breach.rewarded = true;
  streetRewards[district](run);
  return true;
}
