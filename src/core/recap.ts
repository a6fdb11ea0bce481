import type { Difficulty } from "./difficulty";
import type { HomeRole } from "./home-contacts";
import type { RecordId } from "./street-records";

export type RecapHighlight =
  "afterlight" | "cure" | "convoy" | "family" | "shop" | "rescue" | "records" | "boss" | "lure" | "held";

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
