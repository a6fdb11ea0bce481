import type { RunState } from "../run-state";
import { isAbsentOr, isBoolean, isIntegerIn, isKeyOf, isRecord } from "../saves/fields";
import { lastDistrict, lastWave } from "../tables";
import { type Difficulty, isDifficulty } from "../waves/difficulty";
import { isMakerCured } from "./badges";
import { type HomeRole, isValidHomeContacts, rescuedRoles } from "./home-contacts";
import { isValidRecordIds, mergeRecordIds, type RecordId } from "./street-records";

export const cureEvidenceLabels = [
  "No new cure evidence",
  "Maker archive recovered",
  "Maker archive decoded",
  "Treatment prepared",
  "Warden evacuated",
  "Warden cured",
] as const;

const recapHighlights = {
  afterlight: "Wobbin and his maker traced a surviving signal to Port Dover.",
  cure: "Wobbin got his maker back.",
  convoy: "Six seats. Six people brought home.",
  family: "Corrick and Dakko made it out together.",
  shop: "The stockroom owner lives to open another day.",
  rescue: "Someone made it home because you stayed.",
  records: "Another piece of the life before the outbreak.",
  boss: "The Cycler fell. The district remembers.",
  lure: "A little noise bought a way through.",
  held: "Held the line through wave {wave}.",
} as const;
export type RecapHighlight = keyof typeof recapHighlights;

/** The short summary of a finished run. */
export interface MissionRecap {
  difficulty?: Difficulty;
  district: number;
  won: boolean;
  wave: number; // 1 to 5, as shown
  kills: number;
  score: number;
  seconds: number;
  rescued: HomeRole[];
  memories: RecordId[];
  cure: number; // index into cureEvidenceLabels
  highlight: RecapHighlight;
}

function cureEvidence(run: RunState): number {
  if (isMakerCured(run)) return 5;
  if (run.wardenRecovery?.phase === "complete") return 4;
  if (run.treatment?.phase === "complete") return 3;
  if (run.research?.phase === "complete") return 2;
  return run.research?.phase === "uplink" ? 1 : 0;
}

/** In this run, and not in an earlier one of the campaign. */
export function broughtMakerHome({ wardenCure, wardenFinale }: RunState): boolean {
  return wardenCure?.phase === "complete" || wardenFinale?.phase === "complete";
}

function highlightOf(run: RunState, rescued: HomeRole[]): RecapHighlight {
  if (run.afterlight?.phase === "complete") return "afterlight";
  if (broughtMakerHome(run)) return "cure";
  if (rescued.includes("convoy")) return "convoy";
  if (rescued.includes("family")) return "family";
  if (rescued.includes("shopkeeper")) return "shop";
  if (rescued.length > 0) return "rescue";
  if (run.missionMemories?.length) return "records";
  if (run.bossDefeated) return "boss";
  return run.distraction?.ids.length ? "lure" : "held";
}

export function missionRecap(run: RunState, won: boolean): MissionRecap {
  const rescued = rescuedRoles(run);
  return {
    difficulty: run.difficulty ?? "survival",
    district: run.district,
    won,
    wave: run.wave + 1,
    kills: run.kills,
    score: Math.floor(run.score),
    seconds: Math.floor(run.time),
    rescued,
    memories: mergeRecordIds(run.missionMemories),
    cure: cureEvidence(run),
    highlight: highlightOf(run, rescued),
  };
}

export function recapHighlight(recap: MissionRecap): string {
  return recapHighlights[recap.highlight].replace("{wave}", String(recap.wave));
}

export function isValidRecap(value: unknown): value is MissionRecap {
  return (
    isRecord(value) &&
    isAbsentOr(value.difficulty, isDifficulty) &&
    isIntegerIn(value.district, 0, lastDistrict) &&
    isBoolean(value.won) &&
    isIntegerIn(value.wave, 1, lastWave + 1) &&
    [value.kills, value.score, value.seconds].every((count) => isIntegerIn(count)) &&
    isValidHomeContacts(value.rescued) &&
    isValidRecordIds(value.memories) &&
    isIntegerIn(value.cure, 0, cureEvidenceLabels.length - 1) &&
    isKeyOf(value.highlight, recapHighlights)
  );
}
