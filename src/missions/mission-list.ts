import type { MissionKey, MissionMarker } from "./framework";

export interface MissionEntry {
  key: MissionKey;
  title: string;
  marker: MissionMarker;
}

/**
 * In checklist order, which is that of `MissionKey`. A key without a row is never assigned, and a row makes its
 * mission required: add it together with the planner that creates the record.
 */
export const missionList: readonly MissionEntry[] = [
  { key: "relay", title: "Restore the rescue relay", marker: "relay" },
  { key: "rescue", title: "Rescue the district specialist", marker: "survivor" },
  { key: "family", title: "Bring both siblings home", marker: "family" },
  { key: "shopRescue", title: "Rescue the shopkeeper", marker: "shop" },
  { key: "convoy", title: "Escort the evacuation convoy", marker: "convoy" },
  { key: "detour", title: "Recover the salvage cache", marker: "detour" },
  { key: "coastal", title: "Open the lakeshore evacuation route", marker: "coast" },
  { key: "operation", title: "Secure shelter / restore district power", marker: "operation" },
  { key: "breach", title: "Complete the building operation", marker: "breach" },
];
