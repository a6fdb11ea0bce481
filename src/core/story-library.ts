import type { RadioLineId } from "../radio/catalogue";
import { notBuilt } from "./not-built";
import type { PlayerProfile } from "./profile";
import type { RunState } from "./run-state";
import { recordIds } from "./street-records";

export const storyTabs = ["films", "records", "signals", "mission"] as const;
export type StoryTab = (typeof storyTabs)[number];

export const storyIds = [
  "departure",
  "garage",
  "ride",
  "warden",
  "coastal",
  "warden-search",
  "brother-marrek",
  "brothers-corrick-dakko",
  "brothers-home",
  ...recordIds,
  "signal-1",
  "signal-2",
  "signal-3",
  "wobbin-1",
  "wobbin-2",
  "wobbin-3",
  "wobbin-4",
] as const;
export type StoryId = (typeof storyIds)[number];

export interface StoryEntry {
  id: StoryId;
  tab: Exclude<StoryTab, "mission">;
  title: string;
  image: string;
  label: string; // of its open button
  open: boolean;
  hint: string; // how to open it
  text?: string;
  issuer?: string;
  radio?: RadioLineId;
  fresh: boolean;
}

export function storyEntries(profile: PlayerProfile, run?: RunState): StoryEntry[] {
  return notBuilt("storyEntries", []);
}

export function coastalFilmOpen(profile: PlayerProfile, run?: RunState): boolean {
  return notBuilt("coastalFilmOpen", false);
}
