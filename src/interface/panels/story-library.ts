import { notBuilt } from "../../core/not-built";
import type { PlayerProfile } from "../../core/profile";
import type { RunPhase, RunState } from "../../core/run-state";
import type { StoryEntry, StoryTab } from "../../core/story-library";
import type { GameUi } from "../ui";

/** Until then its buttons stay out of sight. */
export const hasStoryLibrary = notBuilt<boolean>("ui.hasStoryLibrary", false);

export function showStory(
  this: GameUi,
  phase: RunPhase,
  district: number,
  profile: PlayerProfile,
  run: RunState,
  tab?: StoryTab,
): void {
  notBuilt("ui.showStory");
}

export function showStoryRecord(this: GameUi, phase: RunPhase, entry: StoryEntry): void {
  notBuilt("ui.showStoryRecord");
}

export function storyRead(this: GameUi, id: StoryEntry["id"], profile: PlayerProfile, run: RunState): void {
  notBuilt("ui.storyRead");
}
