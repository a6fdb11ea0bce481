import type { MissionKey, MissionMarker } from "./framework";

export interface MissionEntry {
  key: MissionKey;
  title: string;
  marker: MissionMarker;
}

/** In checklist order, which is that of `MissionKey`. */
export const missionList: readonly MissionEntry[] = [
  { key: "relay", title: "Restore the rescue relay", marker: "relay" },
  { key: "rescue", title: "Rescue the district specialist", marker: "survivor" },
  { key: "family", title: "Bring both siblings home", marker: "family" },
  { key: "shopRescue", title: "Rescue the shopkeeper", marker: "shop" },
  { key: "convoy", title: "Escort the evacuation convoy", marker: "convoy" },
  { key: "detour", title: "Recover the salvage cache", marker: "detour" },
  { key: "research", title: "Recover and transmit the research", marker: "research" },
  { key: "treatment", title: "Prepare the treatment", marker: "treatment" },
  { key: "wardenRecovery", title: "Bring the Warden home", marker: "recovery" },
  { key: "wardenCure", title: "Complete the Warden treatment", marker: "cure" },
  { key: "afterlight", title: "Afterlight / Trace the surviving Dem-T signal", marker: "afterlight" },
  { key: "coastal", title: "Open the lakeshore evacuation route", marker: "coast" },
  { key: "operation", title: "Secure shelter / restore district power", marker: "operation" },
  { key: "wardenPursuit", title: "Locate the Warden at the shore listening station", marker: "pursuit" },
  { key: "wardenFinale", title: "Bring Wobbin's maker home", marker: "warden-finale" },
  { key: "breach", title: "Complete the building operation", marker: "breach" },
];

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
