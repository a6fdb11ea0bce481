import type { EnemyKind } from "../../core/tables";

/** Every body that the crowd is drawn with. No kind of enemy uses the colossus. */
export const crowdFamilies = [
  "zombie",
  "brute",
  "charger",
  "howler",
  "ribcage",
  "colossus",
  "bulwark",
  "oskid",
  "cycler",
] as const;
export type CrowdFamily = (typeof crowdFamilies)[number];

const familyOfKind: Readonly<Record<EnemyKind, CrowdFamily | "founder">> = {
  walker: "zombie",
  runner: "zombie",
  armored: "bulwark",
  spitter: "ribcage",
  brute: "brute",
  charger: "charger",
  howler: "howler",
  oskid: "oskid",
  cycler: "cycler",
  boss: "cycler",
  founder: "founder",
};

/** The body of a kind; the Warden has a model of his own. */
export function crowdFamily(kind: EnemyKind): CrowdFamily | "founder" {
  return familyOfKind[kind];
}

export function isCrowdFamily(family: CrowdFamily | "founder"): family is CrowdFamily {
  return family !== "founder";
}
