import type { PlayerProfile } from "../core/progress/profile";
import type { RunState } from "../core/run-state";
import { hasLake } from "../core/street/district-layout";
import { districts, rowsOf } from "../core/tables";
import { buildingName } from "../interior/entrance";
import { buildingTargets } from "../interior/record";
import { coastalConfig, coastalReward, coastalSeconds, coastalUnlockWave } from "./field/coastal";
import { operationConfig, operationReward, operationSeconds } from "./field/operation";
import { relayConfig, relayScore } from "./field/relay";
import { detourConfig, detourReward } from "./field/salvage";
import type { BlockedReason, MissionMarker } from "./framework";
import { doneIndoors } from "./guidance/objectives";
import { type EscortRecord, rescueConfig, taskSeconds } from "./kit/escort";
import { awaitsBuilding } from "./kit/work";
import { operationTitle } from "./mission-list";
import { earnedPrizeLabel, prizeLabel, type QuestPrizeKey } from "./prizes";
import { keeperReserve } from "./rescues/brotherhood";
import { convoyProgress, isAtBarrier } from "./rescues/convoy";
import { convoyConfig } from "./rescues/convoy-road";
import { familyConfig } from "./rescues/family";
import { isCompanionRepairing, rescueTaskConfig, taskLabel, taskResults } from "./rescues/rescue-task";
import { type ShopRescueMission, shopRescueConfig } from "./rescues/shop-rescue";
import { survivorFor } from "./rescues/survivor";
import { isWardenSought } from "./warden/campaign";
import {
  afterlightCard,
  cureCard,
  finaleCard,
  pursuitCard,
  recoveryCard,
  researchCard,
  treatmentCard,
} from "./warden/story-cards";

/** A mission as the pause menu lists it. */
export interface MissionCard {
  id: MissionMarker;
  title: string;
  state: "locked" | "available" | "active" | "complete";
  status: string;
  detail: string;
  reward: string;
  progress: number; // 0..1
}

export type CardStage = [state: MissionCard["state"], status: string];

export interface CardTexts {
  title: string;
  stage: CardStage;
  detail: string;
  reward: string;
  progress: number; // 0..1
}

/** Nothing for a mission that isn't listed yet. */
type CardWriter = (run: RunState, profile?: PlayerProfile) => CardTexts | undefined;

/** The stage of a mission that every district has, before its record exists. */
function unplaced(wave: number, unlock: number): CardStage {
  return wave < unlock ? ["locked", `FROM WAVE ${unlock + 1}`] : ["available", "AWAITING SIGNAL"];
}

export function rewardLine(run: RunState, key: QuestPrizeKey, score: number, done: boolean): string {
  const prize = done ? earnedPrizeLabel(run, key) : prizeLabel(key);
  return prize ? `${score} score / ${prize}` : `${score} score`;
}

function relayStage({ relay, wave }: RunState): CardStage {
  if (!relay) return unplaced(wave, 1);
  const { phase, jammed, progress, remaining } = relay;
  if (phase === "complete") return ["complete", "LINK RESTORED"];
  if (phase === "expired") return ["available", "SIGNAL LOST"];
  if (phase === "available") return ["available", "SIGNAL LOCATED"];
  const link = `${Math.floor(progress)}/${relayConfig.seconds}s / ${Math.ceil(remaining)}s LEFT`;
  return ["active", jammed ? "CLEAR THE RING" : link];
}

const relayDetails: Partial<Record<string, string>> = {
  complete: "Air support reached the network.",
  expired: "Reconnect at the gold ring. Your linking progress is kept.",
};

function relayCard(run: RunState): CardTexts {
  const { relay, district } = run;
  return {
    title: "Rescue radio relay",
    stage: relayStage(run),
    detail:
      relayDetails[relay?.phase ?? ""] ??
      `Required: hold the drone ring clear for ${relayConfig.seconds} seconds. A lost connection can be retried.`,
    reward: `1 gunship / up to ${relayConfig.health} HP + ${relayConfig.shield} shield / ${relayScore * (district + 1)} score`,
    progress: (relay?.progress ?? 0) / relayConfig.seconds,
  };
}

const specialistTrouble: Record<Exclude<BlockedReason, "">, string> = {
  threat: "TAKING COVER",
  vehicle: "APPROACH ON FOOT",
  distance: "RETURN TO REGROUP",
  path: "RETURN TO REGROUP",
};

function specialistStage({ rescue, wave }: RunState): CardStage {
  if (!rescue) return unplaced(wave, 2);
  const { phase, blocked, task, progress } = rescue;
  if (phase === "complete") return ["complete", "SAFE AT EVAC"];
  if (phase === "waiting") return ["available", "NEEDS RESCUE"];
  if (blocked) return ["active", specialistTrouble[blocked]];
  if (task?.kind === "medical" && !task.collected) return ["active", "RECOVER TRAUMA KIT"];
  if (progress === 0) return ["active", "FOLLOWING ROVAN"];
  const seconds = taskSeconds(task);
  const held = Math.floor((progress / rescueConfig.seconds) * seconds);
  return ["active", `${taskLabel(task)} ${held}/${seconds}s`];
}

/** Where the work at the exit meant more than the usual one. */
const gateResults: Partial<Record<string, string>> = {
  "3 shutter": "The boat crew opened the harbor gate.",
  "4 power": "The ranger restored power to the refuge gate.",
};

function workshopDetail({ phase }: EscortRecord): string {
  return phase === "complete"
    ? "Marrek finished Brother's Keeper. His reinforcement and one small bike reserve are earned; the repair never grants a free vehicle."
    : `Escort Marrek to the green field workshop. Cover his ${rescueTaskConfig.workshop}-second repair; interrupted progress is kept. Wobbin can briefly help.`;
}

function specialistDetail(run: RunState): string {
  const { rescue, district } = run;
  const { story, short } = survivorFor(district);
  if (!rescue) return story;
  const { phase, task } = rescue;
  if (task?.workshop) return workshopDetail(rescue);
  if (phase === "complete") return gateResults[`${district} ${task?.kind}`] ?? taskResults[task?.kind ?? "safe"].detail;
  if (isCompanionRepairing(run)) return "Wobbin is helping with repairs. Cover them; his power is limited.";
  const [, role] = short.toLowerCase().split(" / ");
  if (task?.kind === "power") {
    return `Escort the ${role}; cover a ${rescueTaskConfig.power}-second power repair. Wobbin can briefly help.`;
  }
  if (task?.kind === "shutter") {
    const gate = district === districts.portDover ? "harbor gate" : "shutter";
    return `Escort the ${role}; clear the ${gate} during a ${rescueTaskConfig.shutter}-second repair. Wobbin can briefly help.`;
  }
  if (task?.kind === "medical") {
    return task.collected
      ? "Trauma kit secured. Escort the medic to green EVAC."
      : "Recover the blue trauma case together, then reach green EVAC.";
  }
  return phase === "escort" ? "Stay together. Secure the green evacuation ring." : story;
}

/** What a specialist gives, and the record without which a finished rescue didn't earn it. */
const specialistGifts: Partial<Record<number, [record: "allies" | "defense", text: string]>> = {
  0: ["allies", " / next ride reinforced"],
  1: ["defense", " / two engineer discharges"],
  2: ["allies", " / one emergency dressing"],
};

function specialistReward(run: RunState): string {
  const { rescue, district } = run;
  const { score, health } = rescueConfig;
  const [record, text] = specialistGifts[district] ?? [];
  const gift = record && (rescue?.phase !== "complete" || run[record]) ? text : "";
  const keeper = rescue?.task?.workshop ? ` / Brother's Keeper: ${keeperReserve.armor} bike armor, once` : "";
  return `${score * (district + 1)} score / up to ${health} HP${gift}${keeper}`;
}

function specialistCard(run: RunState): CardTexts {
  return {
    title: survivorFor(run.district).title,
    stage: specialistStage(run),
    detail: specialistDetail(run),
    reward: specialistReward(run),
    progress: (run.rescue?.progress ?? 0) / rescueConfig.seconds,
  };
}

/** What follows the specialist's rescue is announced once he is safe. */
function isAnnounced({ district, rescue }: RunState, home: number): boolean {
  return district === home && rescue?.phase === "complete";
}

function familyStage({ family }: RunState): CardStage {
  if (!family) return ["locked", "FAMILY SIGNAL / FROM WAVE 4"];
  const { phase, members, roles } = family;
  if (phase === "complete") return ["complete", "BOTH SIBLINGS SAFE"];
  const met = members.filter((member) => member.phase !== "waiting").length;
  const status = met === 2 ? "ESCORT BOTH TO EVAC" : `${met}/2 ${roles ? "BROTHERS MET" : "FOLLOWING"}`;
  return [phase === "escort" ? "active" : "available", status];
}

function familyDetail({ family }: RunState): string {
  if (family?.phase === "complete") return "Corrick and Dakko made it home together.";
  return family?.roles
    ? `Neither brother leaves without the other. Meet both orange markers, escort both to green EVAC, then cover Corrick restoring power and Dakko treating the waiting survivors: ${familyConfig.seconds} seconds each. Progress is kept.`
    : `Marrek restored the shelter network. Meet Corrick and Dakko at both orange rings on foot, then escort both to green EVAC. Dakko moves more cautiously. Hold together for ${familyConfig.seconds} clear seconds.`;
}

function familyCard(run: RunState): CardTexts | undefined {
  const { family } = run;
  if (!family && !isAnnounced(run, 0)) return;
  const done = family?.phase === "complete";
  return {
    title: "No one left behind",
    stage: familyStage(run),
    detail: familyDetail(run),
    reward: rewardLine(run, "family", familyConfig.score, done),
    progress: (family?.progress ?? 0) / familyConfig.seconds,
  };
}

function shopStage({ phase, choice, progress }: ShopRescueMission): CardStage {
  if (phase === "complete") return ["complete", "SHOPKEEPER SAFE"];
  if (phase === "escort") return ["active", "ESCORT TO GREEN EVAC"];
  if (!choice) return ["available", "CHOOSE QUIET OR FAST"];
  const entry = choice === "quiet" ? "QUIET BYPASS" : "FORCE LOCK";
  return ["active", `${entry} / ${Math.floor(progress)}/${shopRescueConfig[choice]}s`];
}

const shopDetails: Readonly<Record<ShopRescueMission["phase"], string>> = {
  sealed: `Emrick is trapped. Stand in mint for a quiet ${shopRescueConfig.quiet}-second bypass, or amber for a ${shopRescueConfig.force}-second forced release. The alarm draws up to six nearby infected. Wobbin can briefly help with the circuit. Switching approaches resets the lock work.`,
  escort: `Stay close to Emrick on foot. Hold green EVAC together for ${rescueConfig.seconds} clear seconds.`,
  complete: "Emrick made it to the shelter.",
};

function shopShare({ phase, choice, progress, patient }: ShopRescueMission): number {
  if (phase === "complete") return 1;
  if (phase === "escort") return 0.5 + patient.progress / (2 * rescueConfig.seconds);
  return choice ? progress / (2 * shopRescueConfig[choice]) : 0;
}

function shopCard(run: RunState): CardTexts | undefined {
  const { shopRescue: shop, lookout } = run;
  if (!shop) return;
  const done = shop.phase === "complete";
  return {
    title: "Emrick / trapped in the stockroom",
    stage: shopStage(shop),
    detail: shopDetails[shop.phase],
    reward: `${rewardLine(run, "shop", shopRescueConfig.score, done)}${done && !lookout ? "" : " / rooftop lookout access"}`,
    progress: shopShare(shop),
  };
}

function convoyStage({ convoy }: RunState): CardStage {
  if (!convoy) return ["locked", "TRANSPORT SIGNAL / FROM WAVE 4"];
  if (convoy.phase === "complete") return ["complete", "SIX PEOPLE EVACUATED"];
  if (convoy.phase === "waiting") return ["available", "DRIVER NEEDS AN ESCORT"];
  if (convoy.blocked === "threat") return ["active", "CLEAR NEARBY INFECTED"];
  if (convoy.blocked && !isAtBarrier(convoy)) return ["active", "RETURN TO THE TRANSPORT"];
  return ["active", `ROUTE ${Math.floor(100 * convoyProgress(convoy))}%`];
}

function convoyCard(run: RunState): CardTexts | undefined {
  const { convoy, driver } = run;
  if (!convoy && !isAnnounced(run, 1)) return;
  const done = convoy?.phase === "complete";
  const travelled = convoy ? 0.9 * convoyProgress(convoy) + (0.1 * convoy.progress) / convoyConfig.seconds : 0;
  return {
    title: "Last transport out",
    stage: convoyStage(run),
    detail: done
      ? "The engineer opened the route. Rovan got the transport through."
      : `Escort the amber transport on foot. Stay within ${convoyConfig.tether}m and clear infected. At the road barrier, hold the amber panel for ${convoyConfig.gateSeconds} clear seconds; Wobbin can speed it up. Secure its green exit for ${convoyConfig.seconds} seconds.`,
    reward: `${rewardLine(run, "convoy", convoyConfig.score, done)}${done && !driver ? "" : " / rescue driver access"}`,
    progress: done ? 1 : travelled,
  };
}

function salvageCard({ detour: cache }: RunState): CardTexts | undefined {
  if (!cache || cache.phase === "dormant") return;
  const states = { available: "available", opening: "active", complete: "complete" } as const;
  const done = cache.phase === "complete";
  return {
    title: "Salvage cache",
    stage: [states[cache.phase], done ? "CACHE SECURED" : "REQUIRED / AMBER CACHE"],
    detail: done
      ? "Recovered supplies are in the loadout. Full reserves became score."
      : `Hold the amber cache for ${detourConfig.seconds} clear seconds on foot. Noise draws up to six nearby infected. Leave to fight; work is kept. No acceptance button or deadline.`,
    reward: detourReward(cache),
    progress: cache.progress / detourConfig.seconds,
  };
}

const coastalWork = {
  beacon: "RESTORE SHORE BEACON",
  decode: "RECOVER WOBBIN MEMORY",
  shore: "OPEN EVAC LANDING",
  evacuate: "COVER THE BOARDING CREW",
} as const;

function coastalStage({ coastal, wave }: RunState): CardStage {
  if (coastal?.phase === "complete") return ["complete", "RESCUE BOATS CLEAR"];
  if (wave < coastalUnlockWave) return ["locked", `FROM WAVE ${coastalUnlockWave + 1}`];
  return coastal ? ["active", coastalWork[coastal.phase]] : ["available", "SIGNAL SEARCH"];
}

function coastalDetail({ coastal }: RunState): string {
  if (!coastal) return "Reach the shore signal after wave 2.";
  if (coastal.phase === "complete") return "The lakeshore evacuation route is open.";
  if (coastal.phase === "evacuate") {
    return `Fight inside the ${coastalConfig.boardingRadius}m landing ring for ${coastalConfig.boardingSeconds} seconds while the crew boards. Leaving keeps your progress.`;
  }
  if (coastal.voyage) {
    return "Restore the beacon, decode Wobbin's memory, reach the landing, then cover the crew as they board. Work is saved.";
  }
  return coastal.memory
    ? `Restore the beacon, decode Wobbin's memory for ${coastalConfig.decodeSeconds} clear seconds, then deliver it to the shore crew. Work is saved.`
    : "Hold both marked locations clear on foot. Work is saved when you leave.";
}

function coastalShare({ coastal }: RunState): number {
  if (!coastal) return 0;
  const { phase, memory, voyage, progress } = coastal;
  if (phase === "complete") return 1;
  const phases = ["beacon", memory && "decode", "shore", voyage && "evacuate"].filter((step) => step !== undefined);
  return (phases.indexOf(phase) + progress / coastalSeconds(coastal)) / phases.length;
}

function coastalCard(run: RunState): CardTexts | undefined {
  const { district } = run;
  if (!hasLake(district)) return;
  return {
    title: district === districts.portDover ? "Port Dover / Open the harbor" : "Turkey Point / Open the refuge",
    stage: coastalStage(run),
    detail: coastalDetail(run),
    reward: `${coastalConfig.score} score / ${coastalReward(district)}`,
    progress: coastalShare(run),
  };
}

function operationStage({ operation, wave }: RunState): CardStage {
  if (operation?.phase === "complete") return ["complete", "DISTRICT SUPPORT SECURED"];
  if (wave < operationConfig.unlock) return ["locked", `FROM WAVE ${operationConfig.unlock + 1}`];
  if (operation?.phase === "supplies") return ["active", "RECOVER MARKED SUPPLIES"];
  return ["active", operation?.kind === "shelter" ? "DEFEND THE SHELTER" : "REPAIR THE POWER PANEL"];
}

function operationDetail(phase: string, kind: string): string {
  if (phase === "complete") return "The required operation is complete. Rewards cannot be claimed twice.";
  return kind === "shelter"
    ? `Collect the amber battery for ${operationConfig.supplySeconds} clear seconds. Defend the marked ${operationConfig.defendRadius}m ring for ${operationConfig.defendSeconds} seconds; fight while the timer runs. Leave and return without losing progress.`
    : `Collect the amber fuse for ${operationConfig.supplySeconds} clear seconds, then hold the power panel for ${operationConfig.repairSeconds} clear seconds. Clear infected near the work; progress is kept.`;
}

function operationCard(run: RunState): CardTexts | undefined {
  const { operation, district } = run;
  if (!operation) return;
  const { phase, kind, progress } = operation;
  const finished = phase === "work" ? 1 : 0;
  return {
    title: operationTitle(district),
    stage: operationStage(run),
    detail: operationDetail(phase, kind),
    reward: operationReward(operation),
    progress: phase === "complete" ? 1 : (finished + progress / operationSeconds(operation)) / 2,
  };
}

function nameOfBuilding({ breach, district }: RunState): string {
  return breach ? buildingName(breach) : buildingTargets[district].name;
}

function buildingCard(run: RunState): CardTexts | undefined {
  const { breachCampaign, breach } = run;
  if (!breachCampaign) return;
  const done = breach?.phase === "complete";
  const marked: CardStage = breach ? ["available", "ENTRANCE MARKED"] : ["locked", "AWAITING DISTRICT LEAD"];
  return {
    title: nameOfBuilding(run),
    stage: done ? ["complete", "BUILDING SECURED"] : marked,
    detail: done
      ? "The building objective is secure. Continue the district rescue."
      : "Select ENTER at the marked doorway on foot. First-person combat, stairs and rooftop cover; your street mission is held. Interior checkpoints preserve supplies and progress.",
    reward: isWardenSought(run) ? "District rescue / Warden investigation" : "District rescue",
    progress: done ? 1 : 0,
  };
}

/** In the order in which the pause menu lists them. */
const cardWriters = rowsOf<MissionMarker, CardWriter>({
  relay: relayCard,
  survivor: specialistCard,
  family: familyCard,
  shop: shopCard,
  convoy: convoyCard,
  research: researchCard,
  treatment: treatmentCard,
  recovery: recoveryCard,
  cure: cureCard,
  detour: salvageCard,
  afterlight: afterlightCard,
  coast: coastalCard,
  operation: operationCard,
  pursuit: pursuitCard,
  "warden-finale": finaleCard,
  breach: buildingCard,
});

/** The mission that is worked on inside the building leads to its door. */
function leadIndoors(run: RunState): Partial<MissionCard> {
  const status = run.breach ? "BUILDING ENTRANCE MARKED" : "AWAITING BUILDING LEAD";
  const detail = `Approach ${nameOfBuilding(run)} on foot and select ENTER at the marked doorway. Complete the interior objective, then return to the street; this replaces the outdoor work.`;
  return { status, detail };
}

/** Without a profile, what only the profile knows of is left out. */
export function requiredMissions(stored: RunState, profile?: PlayerProfile): MissionCard[] {
  const run: RunState = { ...stored, phase: "playing" }; // the menu pauses the run, which takes the objectives away
  const indoors = awaitsBuilding(run) ? doneIndoors[run.district] : undefined;
  return cardWriters.flatMap(([id, write]) => {
    const texts = write(run, profile);
    if (!texts) return [];
    const { stage, ...rest } = texts;
    const [state, status] = stage;
    return [{ id, state, status, ...rest, ...(id === indoors && state !== "complete" && leadIndoors(run)) }];
  });
}
