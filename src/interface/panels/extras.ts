import { notBuilt } from "../../core/not-built";
import type { PlayerProfile } from "../../core/profile";
import type { MissionRecap } from "../../core/recap";
import type { RunPhase, RunState } from "../../core/run-state";
import type { StoryEntry, StoryTab } from "../../core/story-library";
import type { WeaponKind } from "../../core/tables";
import type { GameUi } from "../ui";

export function showArmory(this: GameUi, phase: RunPhase, run: RunState): void {
  notBuilt("ui.showArmory");
}

export function armoryReserve(this: GameUi, weapon: WeaponKind, ammo: number, enabled: boolean): void {
  notBuilt("ui.armoryReserve");
}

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

export function showGarage(this: GameUi, phase: RunPhase, profile: PlayerProfile): void {
  notBuilt("ui.showGarage");
}

export function garageFocus(this: GameUi, focus: "room" | "bench" | "map"): void {
  notBuilt("ui.garageFocus");
}

export function disposeGarage(this: GameUi): void {
  notBuilt("ui.disposeGarage");
}

export function showVictoryCard(this: GameUi, run: RunState): void {
  notBuilt("ui.showVictoryCard");
}

export function showCommunity(this: GameUi, phase: RunPhase, lastMission?: MissionRecap): void {
  notBuilt("ui.showCommunity");
}

export function disposeCommunity(this: GameUi): void {
  notBuilt("ui.disposeCommunity");
}

export function showLesson(this: GameUi, lesson: number | null, counterplay = false): void {
  notBuilt("ui.showLesson");
}
