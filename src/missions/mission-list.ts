import { rowsOf } from "../core/tables";
import type { MissionKey, MissionMarker } from "./framework";

interface MissionEntry {
  title: string;
  marker: MissionMarker;
}

/** In checklist order, which is that of `MissionKey`. */
export const missionTable: Readonly<Record<MissionKey, MissionEntry>> = {
  relay: { title: "Restore the rescue relay", marker: "relay" },
  rescue: { title: "Rescue the district specialist", marker: "survivor" },
  family: { title: "Bring both siblings home", marker: "family" },
  shopRescue: { title: "Rescue the shopkeeper", marker: "shop" },
  convoy: { title: "Escort the evacuation convoy", marker: "convoy" },
  detour: { title: "Recover the salvage cache", marker: "detour" },
  research: { title: "Recover and transmit the research", marker: "research" },
  treatment: { title: "Prepare the treatment", marker: "treatment" },
  wardenRecovery: { title: "Bring the Warden home", marker: "recovery" },
  wardenCure: { title: "Complete the Warden treatment", marker: "cure" },
  afterlight: { title: "Afterlight / Trace the surviving Dem-T signal", marker: "afterlight" },
  coastal: { title: "Open the lakeshore evacuation route", marker: "coast" },
  operation: { title: "Secure shelter / restore district power", marker: "operation" },
  wardenPursuit: { title: "Locate the Warden at the shore listening station", marker: "pursuit" },
  wardenFinale: { title: "Bring Wobbin's maker home", marker: "warden-finale" },
  breach: { title: "Complete the building operation", marker: "breach" },
};

export const missionList = rowsOf(missionTable);

const operationTitles = [
  "Secure the street shelter",
  "Restore the factory grid",
  "Power the medical station",
  "Restore the lighthouse",
  "Defend the ranger refuge",
];

export function operationTitle(district: number): string {
  return operationTitles[district] ?? operationTitles[0];
}
