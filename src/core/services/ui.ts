import type { ObjectiveCard } from "../../missions/framework";
import type { GuidanceRoute } from "../../missions/guidance/routes";
import type { RadioLineId } from "../../radio/catalogue";
import type { DeployAction } from "../commands/actions";
import type { PlayerProfile } from "../progress/profile";
import type { MissionRecap } from "../progress/recap";
import type { StoryEntry } from "../progress/story-library";
import type { RecordId } from "../progress/street-records";
import type { RunPhase, RunState } from "../run-state";
import type { Obstacle, Roof } from "../street/district-layout";
import type { WeaponKind } from "../tables";
import type { AnalyticsService } from "./analytics";
import type { PreparationStep, SafeAreaBox, ScreenPoint } from "./graphics";

export type ToastKind = "reward" | "companion" | "warning";
export const settingsTabs = ["controls", "audio", "input", "display"] as const;
export type SettingsTab = (typeof settingsTabs)[number];

/** A hit that the hero takes. */
export interface Blow {
  single: boolean; // a touch hurts in every step
  /** The way on the screen, as it is now, from the hero to where the blow came from. */
  from(): ScreenPoint;
}

/** What comes and goes over the street. */
interface Messages {
  /** A toast of lower priority than the one showing is dropped; a reward waits its turn. */
  toast(text: string, priority?: number, kind?: ToastKind): void;
  /** News and rewards wait behind it, other toasts are dropped. A gear's banner gives way to whatever has priority. */
  banner(text: string, milliseconds?: number, kind?: "gear"): void;
  /** A `part` above 0 is the hero's reply; no id hides the caption. */
  combatCaption(id: RadioLineId | null, part?: number, text?: string): void;
  divineCue(phase: "slow" | "hold" | "strike" | "return" | "guardians" | null, progress?: number): void;
  killReward(run: RunState, kills: number): void;
  wardenArrival(): void;
  hurt(blow: Blow): void;
  clearTransient(): void;
  saveNotice(saved: boolean): void;
  saveStatus(failed: boolean): void;
  graphicsStatus(lost: boolean): void;
  fieldPreparation(show: boolean, step?: PreparationStep, place?: string): void;
}

interface Hud {
  readonly threatSafeAreas: { read(width: number, height: number): readonly SafeAreaBox[] };
  /** While the last press on a ride `holds`, the next one doesn't count, and the ride's button looks so. */
  update(run: RunState, vehicleLabel: string | null, dt: number, holds?: boolean): void;
  /** What the switch beside the weapon in hand brings; no weapon dims it. */
  showReserve(weapon?: WeaponKind): void;
  updateSupport(run: RunState, heliTime: number, planeTime: number, relay?: ScreenPoint): void;
  /** No card hides the objective tracker. */
  updateRescue(
    card: ObjectiveCard | null,
    direction?: ScreenPoint,
    hero?: ScreenPoint,
    route?: GuidanceRoute | null,
    reward?: string,
  ): void;
  wardenContact(warden: ScreenPoint | null, distance: number, phase: RunPhase): void;
  bossBearing(boss: ScreenPoint | null, hero: ScreenPoint): void;
  setMap(obstacles: readonly Obstacle[], roofs?: readonly Roof[]): void;
  /** No lesson hides the practice coach. */
  showLesson(lesson: number | null, counterplay?: boolean): void;
  controlLayout(): void;
  soundIcon(): void;
}

/** The phase screens, and the panels over them; a panel's `phase` is the one that it returns to. */
interface Screens {
  readonly garageOpen: boolean;
  showPhase(run: RunState, profile: PlayerProfile, hasCheckpoint: boolean, force?: boolean): void;
  restartConfirm(): void;
  /** Asks before a new game wipes the player's progress. */
  newGameConfirm(): void;
  /** Asks before a new mission replaces the saved run; the answer is the same order, confirmed. */
  deployConfirm(order: DeployAction): void;
  /** True while the settings, the armoury, the story library, a question or a note is open. */
  panelOpen(): boolean;
  /** Goes one step back from a note or from a record of the story library; false when there is none. */
  closeNote(): boolean;
  closePanel(): RunPhase;
  showSettings(phase: RunPhase, tab?: SettingsTab): void;
  showArmory(phase: RunPhase, run: RunState): void;
  armoryReserve(weapon: WeaponKind, ammo: number, enabled: boolean): void;
  showStory(
    phase: RunPhase,
    district: number,
    profile: PlayerProfile,
    run: RunState,
    tab?: StoryEntry["tab"] | "mission",
  ): void;
  showStoryRecord(phase: RunPhase, entry: StoryEntry): void;
  storyRead(id: StoryEntry["id"], profile: PlayerProfile, run: RunState): void;
  rememberMemories(ids: readonly RecordId[]): void;
  showGarage(phase: RunPhase, profile: PlayerProfile): void;
  garageFocus(focus: "room" | "bench" | "map"): void;
  analytics?: AnalyticsService | undefined;
  showVictoryCard(run: RunState): void;
  showCommunity(phase: RunPhase, lastMission?: MissionRecap): void;
}

/** The interface, as the rules know it. It answers only through actions. */
export interface UiService extends Messages, Hud, Screens {}
