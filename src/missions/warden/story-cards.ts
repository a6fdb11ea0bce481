import type { PlayerProfile } from "../../core/progress/profile";
import type { RunState } from "../../core/run-state";
import { districts } from "../../core/tables";
import type { CardStage, CardTexts } from "../cards";
import { rescueConfig } from "../kit/escort";
import {
  afterlightConfig,
  afterlightMessage,
  afterlightReadings,
  afterlightRewardText,
  afterlightSeconds,
} from "./afterlight";
import { campaignSummary, type WardenCampaign } from "./campaign";
import { cureConfig, cureSeconds, wardenCureMessage } from "./cure";
import { finaleConfig, finaleObjective, finaleTexts } from "./finale";
import { recoveryConfig, wardenRecoveryObjective } from "./recovery";
import { researchConfig } from "./research";
import { treatmentConfig, treatmentStages } from "./treatment";

const caseSeconds = researchConfig.cacheSeconds;

/** The chain of the older story is also known from the profile. */
function isOlderStory({ wardenCampaign }: RunState): boolean {
  return wardenCampaign === undefined;
}

export function researchCard({ research }: RunState, profile?: PlayerProfile): CardTexts | undefined {
  if (!research) return;
  const { phase, progress } = research;
  const outlook = profile?.wardenCure === "cured" ? "" : " The search for a cure continues.";
  const texts = {
    cache: [
      "available",
      "RECOVER THE VIOLET CASE",
      `Stay beside the violet case for ${researchConfig.cacheSeconds} seconds on foot. Then take the notes to the uplink.`,
    ],
    uplink: [
      "active",
      "REACH THE VIOLET UPLINK",
      `Hold the uplink clear on foot for ${researchConfig.uplinkSeconds} seconds. Progress is kept if you leave.`,
    ],
    complete: ["complete", "BLACKWATER LEAD", `His treatment notes survived.${outlook}`],
  } as const;
  const [state, status, detail] = texts[phase];
  return {
    title: "The Warden / Lost research",
    stage: [state, status],
    detail,
    reward: `${researchConfig.score} score / treatment lead`,
    progress: progress / (phase === "cache" ? caseSeconds : researchConfig.uplinkSeconds),
  };
}

/** Where the way to the lab stands before there is one. */
function labLead({ district, rescue }: RunState, isMedicSafe: boolean): [status: string, detail: string] {
  if (district !== districts.blackwater) {
    return ["REACH BLACKWATER", "The treatment trial was in Blackwater. Reclaim districts to reach it."];
  }
  return isMedicSafe || rescue?.phase === "complete"
    ? ["LAB SIGNAL / FROM WAVE 3", "The medic is safe. Watch for the cyan field-lab marker."]
    : ["RESCUE THE MEDIC", "Rescue the Blackwater medic. Recover the trauma case and escort them to green EVAC."];
}

export function treatmentCard(run: RunState, profile?: PlayerProfile): CardTexts | undefined {
  const { treatment } = run;
  if (!treatment && profile?.wardenArchive !== "decoded") return;
  const card = {
    title: "The Warden / A chance to return",
    reward: `${treatmentConfig.score} score / prototype treatment`,
  };
  if (treatment?.phase === "complete" || profile?.wardenTreatment === "prepared") {
    const detail =
      profile?.wardenRecovery === "evacuated"
        ? "Prototype delivered. It stabilized the Warden for his evacuation."
        : "A prototype, not a cure yet. The Warden still needs to be reached safely.";
    return { ...card, stage: ["complete", "PROTOTYPE SECURED"], detail, progress: 1 };
  }
  if (!treatment) {
    const [status, detail] = labLead(run, profile?.wardenTreatment === "medic-safe");
    return { ...card, stage: ["locked", status], detail, progress: 0 };
  }
  const { stage, progress } = treatment;
  const { stages, seconds } = treatmentConfig;
  return {
    ...card,
    stage: ["active", `${treatmentStages[stage]} / ${stage + 1} OF ${stages}`],
    detail: `Stay on foot in the cyan lab ring. Clear nearby infected for three ${treatmentConfig.seconds}-second cycles. Progress is kept.`,
    progress: (stage + progress / seconds) / stages,
  };
}

function recoveryStage({ wardenRecovery: recovery, district }: RunState): CardStage {
  if (recovery) return ["active", recovery.phase === "escort" ? "ESCORT THE WARDEN" : "REACH HIM ON FOOT"];
  return ["locked", district === districts.blackwater ? "WAIT FOR HIS NEXT VISIT / WAVE 3+" : "RETURN TO BLACKWATER"];
}

export function recoveryCard(run: RunState, profile?: PlayerProfile): CardTexts | undefined {
  const { wardenRecovery: recovery } = run;
  if (!recovery && !(isOlderStory(run) && profile?.wardenTreatment === "prepared")) return;
  const card = { title: "The Warden / Bring him home", reward: `${recoveryConfig.score} score / Warden evacuated` };
  if (recovery?.phase === "complete" || profile?.wardenRecovery === "evacuated") {
    const detail =
      profile?.wardenCure === "cured"
        ? "Wobbin brought his maker home. The final treatment succeeded."
        : "Stabilized, not cured. Wobbin got his maker to safety.";
    return { ...card, stage: ["complete", "SAFE WITH THE MEDICS"], detail, progress: 1 };
  }
  const isFollowing = recovery?.phase === "escort";
  const contact = (recovery?.contact ?? 0) / (2 * recoveryConfig.seconds);
  return {
    ...card,
    stage: recoveryStage(run),
    detail: isFollowing
      ? `Lead him to mint EVAC. Stay together and clear the ring for ${rescueConfig.seconds} seconds.`
      : `Wobbin can deliver the prototype. Approach the ice-blue ring on foot for ${recoveryConfig.seconds} clear seconds. The Warden cannot be shot.`,
    progress: isFollowing ? 0.5 + recovery.patient.progress / (2 * rescueConfig.seconds) : contact,
  };
}

const cureWork = {
  power: "RESTORE RELAY POWER",
  uplink: "TRANSMIT CALIBRATION",
  confirm: "AWAITING MEDIC CONFIRMATION",
} as const;

function cureStage({ wardenCure: cure, district }: RunState): CardStage {
  if (!cure)
    return ["locked", district === districts.blackwater ? "MEDICAL SIGNAL / FROM WAVE 4" : "RETURN TO BLACKWATER"];
  if (cure.phase === "complete") return ["complete", "WARDEN CURED"];
  if (cure.blocked === "threat") return ["active", "PROTECT THE LINK"];
  return ["active", cure.blocked === "signal" ? "WOBBIN CONNECTING" : cureWork[cure.phase]];
}

export function cureCard(run: RunState, profile?: PlayerProfile): CardTexts | undefined {
  const { wardenCure: cure } = run;
  if (!cure && !(isOlderStory(run) && profile?.wardenRecovery === "evacuated")) return;
  const done = cure?.phase === "complete" || profile?.wardenCure === "cured";
  const phases = Object.keys(cureWork);
  const share = cure ? (phases.indexOf(cure.phase) + cure.progress / cureSeconds(cure)) / phases.length : 0;
  return {
    title: "The Warden / One last signal",
    stage: done ? ["complete", "WARDEN CURED"] : cureStage(run),
    detail: done
      ? wardenCureMessage(true)
      : `Restore the white power station for ${cureConfig.powerSeconds} clear seconds. At the separate antenna, cover Wobbin for ${cureConfig.uplinkSeconds} seconds, then hold for the medics' ${cureConfig.confirmSeconds}-second confirmation. Stay on foot; progress is kept.`,
    reward: `${cureConfig.score} score / Warden cured`,
    progress: done ? 1 : share,
  };
}

export function afterlightCard({ afterlight }: RunState): CardTexts | undefined {
  if (!afterlight) return;
  const { phase, index, progress } = afterlight;
  const readings = afterlightReadings.length;
  const stages: Record<typeof phase, CardStage> = {
    pending: ["locked", "WORKSHOP SIGNAL / FROM WAVE 2"],
    survey: ["active", `${index}/${readings} READINGS SECURED`],
    uplink: ["active", "TRANSMIT TO THE WORKSHOP"],
    complete: ["complete", "PORT DOVER LEAD"],
  };
  return {
    title: "Afterlight / The signal remains",
    stage: stages[phase],
    detail:
      phase === "complete"
        ? afterlightMessage(true)
        : `The cured Warden and Wobbin need three readings. Hold each violet case for ${afterlightConfig.scanSeconds} clear seconds, then the antenna for ${afterlightConfig.uplinkSeconds}. Follow the marked route on foot; work is kept.`,
    reward: afterlightRewardText,
    progress: (index + progress / afterlightSeconds(afterlight)) / (readings + 1),
  };
}

export function pursuitCard({ wardenCampaign, wardenPursuit, district }: RunState): CardTexts | undefined {
  if (district !== districts.portDover || !wardenCampaign || wardenCampaign.cured) return;
  const card = {
    title: "The Warden / The shore transmission",
    reward: `${researchConfig.score} score / final rescue location`,
  };
  if (wardenCampaign.located || wardenPursuit?.phase === "complete") {
    const detail = "His maker is still infected. The final rescue is at Turkey Point.";
    return { ...card, stage: ["complete", "TURKEY POINT LOCATION CONFIRMED"], detail, progress: 1 };
  }
  const seconds = wardenPursuit?.phase === "cache" ? caseSeconds : researchConfig.uplinkSeconds;
  return {
    ...card,
    stage: wardenPursuit ? ["active", "LISTENING STATION MARKED"] : ["locked", "DELIVER WOBBIN'S SHORE MEMORY"],
    detail: `Finish the shore evacuation and memory. Recover the receiver, then cover the separate violet listening station for ${researchConfig.uplinkSeconds} seconds.`,
    progress: (wardenPursuit?.progress ?? 0) / seconds,
  };
}

const finalePhases = ["relays", "breach", "connect", "cycler", "extract"];

/** Before the Cycler the tracker leads to the district's other missions; the card still says so. */
function finaleOrders(run: RunState, campaign: WardenCampaign): [title: string, detail: string] {
  const { wardenFinale: finale, wardenRecovery } = run;
  const objective = wardenRecovery ? wardenRecoveryObjective(run) : finaleObjective(run);
  if (objective) return [objective.title, objective.detail];
  if (finale?.phase === "cycler") return finaleTexts(run, finale);
  return ["SECURE THE REFUGE / FROM WAVE 4", campaignSummary(campaign)];
}

export function finaleCard(run: RunState): CardTexts | undefined {
  const { wardenCampaign: campaign, wardenFinale: finale, district } = run;
  if (district !== districts.turkeyPoint || !campaign) return;
  const [title, detail] = finaleOrders(run, campaign);
  return {
    title: "The Warden / Bring his maker home",
    stage: campaign.cured
      ? ["complete", "CURE CONFIRMED / STACK HANDS"]
      : [finale ? "active" : "locked", title.toUpperCase()],
    detail,
    reward: `${recoveryConfig.score} extraction + ${finaleConfig.score} cure score / his maker returns home`,
    progress: campaign.cured ? 1 : Math.max(0, finalePhases.indexOf(finale?.phase ?? "")) / finalePhases.length,
  };
}
