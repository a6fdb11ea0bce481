import "./shell.css";
import "./hud/hud.css";
import "./hud/visibility.css";
import "./panels/panels.css";
import "./screens/screens.css";
import "./motion.css";
import type { ActionCallback } from "../core/commands/actions";
import { clampNumber } from "../core/geometry";
import type { PlayerProfile } from "../core/progress/profile";
import type { StoryTab } from "../core/progress/story-library";
import type { RecordId } from "../core/progress/street-records";
import type { RunPhase, RunState } from "../core/run-state";
import type { GameSettings } from "../core/saves/settings";
import type { AnalyticsService } from "../core/services/analytics";
import type { ScreenPoint } from "../core/services/graphics";
import type { Blow, UiService } from "../core/services/ui";
import type { Roof } from "../core/street/district-layout";
import type { MarkerId } from "../missions/framework";
import type { GuidanceRoute } from "../missions/guidance/routes";
import { ActionDelegation } from "./delegation";
import { armAfterPause, closeNote, closePanel, focusModal, panelOpen, releasePanels, showDialog } from "./dialog";
import { disposeGarage, type GarageRoom, garageFocus, showGarage } from "./garage/dialog";
import {
  bossBearing,
  combatCaption,
  divineCue,
  killReward,
  updateKillReward,
  wardenArrival,
  wardenContact,
} from "./hud/cards";
import { showLesson } from "./hud/coach";
import { hudMarkup } from "./hud/elements";
import { drawMap, setMap } from "./hud/minimap";
import { showPhoneSheet } from "./hud/phone-sheets";
import { hurt } from "./hud/red-edge";
import { update, updateSupport, vital } from "./hud/refresh";
import { banner, clearTransient, type QueuedToast, toast } from "./hud/toasts";
import { updateRescue } from "./hud/tracker";
import { showReserve } from "./hud/weapon-panel";
import { fieldPreparation, graphicsStatus, saveNotice, saveStatus } from "./notices";
import { controlLayout, soundIcon, watchPhoneFocus } from "./page-state";
import { armoryReserve, showArmory } from "./panels/armoury";
import { showCommunity } from "./panels/community";
import { memoryJournal } from "./panels/manual/journals";
import { disposeCommunity, type OwnedPanel } from "./panels/on-demand";
import { MenuPager } from "./panels/pager";
import { showSettings } from "./panels/settings";
import { showStory, showStoryRecord, storyRead } from "./panels/story-library";
import { showVictoryCard } from "./panels/victory-card";
import { hideBrokenPictures } from "./pictures";
import { HudSafeAreas } from "./safe-areas";
import { deployConfirm, newGameConfirm, restartConfirm } from "./screens/confirm";
import { rememberMemories, showPhase } from "./screens/phase";
import { findIn, setHiddenIfChanged, setMarkup, setStyleIfChanged, setTextIfChanged } from "./writers";

/**
 * The street's interface, as a table of contents: each method lives with its thing.
 * It changes nothing in the game; whatever the player touches becomes a call of `onAction`.
 */
export class GameUi implements UiService {
  // The page
  readonly root = findIn(document, "#ui");
  private readonly cache = new Map<string, HTMLElement>();
  readonly threatSafeAreas: HudSafeAreas;
  phoneFocus = false;
  readonly controlLayout = controlLayout;
  readonly soundIcon = soundIcon;

  // Loading, saving and graphics notices
  preparation: HTMLElement | undefined;
  readonly fieldPreparation = fieldPreparation;
  readonly saveNotice = saveNotice;
  readonly saveStatus = saveStatus;
  readonly graphicsStatus = graphicsStatus;

  // HUD
  lastWeapon = ""; // the weapon or vehicle whose icon shows
  rescueRoute: GuidanceRoute | null = null;
  leadsTo: MarkerId | undefined; // the mission that the tracker showed last
  order = { name: "", before: "", since: 0 }; // what it says, and from when of the page's clock
  readonly mapLayer = document.createElement("canvas");
  mapRoofs: readonly Roof[] = [];
  mapReady = false;
  readonly update = update;
  readonly vital = vital;
  readonly showReserve = showReserve;
  readonly updateSupport = updateSupport;
  readonly updateRescue = updateRescue;
  readonly showPhoneSheet = showPhoneSheet;
  readonly setMap = setMap;
  readonly drawMap = drawMap;

  // Toasts and cards; an `Until` is a time of the page's clock
  toastTimer = 0;
  toastPriority = 0;
  toastDuration = 0; // ms
  toastUntil = 0;
  activeReward = "";
  readonly rewards: QueuedToast[] = [];
  bannerTimer = 0;
  bannerHolds = false; // the line, until it has been read
  killRewardRun: RunState | undefined;
  readonly killRewards: number[] = [];
  killRewardTime = 0; // seconds that the first card has shown
  wardenUntil = 0;
  hero: ScreenPoint | undefined; // his middle at the last refresh: the camera also shows him beside the window's
  flashTime = 0; // seconds left
  blow: Blow | undefined; // which the flash shows
  nextBlow: Blow | undefined;
  readonly toast = toast;
  readonly banner = banner;
  readonly clearTransient = clearTransient;
  readonly killReward = killReward;
  readonly updateKillReward = updateKillReward;
  readonly wardenArrival = wardenArrival;
  readonly wardenContact = wardenContact;
  readonly bossBearing = bossBearing;
  readonly divineCue = divineCue;
  readonly combatCaption = combatCaption;
  readonly hurt = hurt;

  // The dialog layer and the phase screens
  readonly modal: HTMLElement;
  phase: RunPhase | "" = ""; // whose screen is shown
  armedAt = 0; // clock time from which the dialog's buttons act
  selectedDistrict = 0;
  readonly showDialog = showDialog;
  readonly focusModal = focusModal;
  readonly armAfterPause = armAfterPause;
  readonly showPhase = showPhase;
  readonly restartConfirm = restartConfirm;
  readonly newGameConfirm = newGameConfirm;
  readonly deployConfirm = deployConfirm;

  // How far the story has come, for the panels
  memories: RecordId[] = [];
  wobbinDecoded = 0;
  wardenArchive: PlayerProfile["wardenArchive"];
  wardenTreatment: PlayerProfile["wardenTreatment"];
  wardenRecovery: PlayerProfile["wardenRecovery"];
  wardenCure: PlayerProfile["wardenCure"];
  analytics: AnalyticsService | undefined; // start-up attaches it
  wardenCampaign: PlayerProfile["wardenCampaign"];
  readonly rememberMemories = rememberMemories;

  // Panels
  readonly pager: MenuPager;
  returnPhase: RunPhase = "ready";
  settingsOpen = false;
  armoryOpen = false;
  storyOpen = false;
  storyTab: StoryTab = "films"; // the last one shown
  storyAudio: HTMLAudioElement | undefined; // the replay of the record shown
  community: OwnedPanel | undefined; // the community's panel or the victory card
  communityEpoch = 0; // moves on when the player leaves a panel
  garage: GarageRoom | undefined;
  readonly panelOpen = panelOpen;
  readonly releasePanels = releasePanels;
  readonly closeNote = closeNote;
  readonly closePanel = closePanel;
  readonly showSettings = showSettings;
  readonly memoryJournal = memoryJournal;
  readonly showArmory = showArmory;
  readonly armoryReserve = armoryReserve;
  readonly showStory = showStory;
  readonly showStoryRecord = showStoryRecord;
  readonly storyRead = storyRead;
  readonly showGarage = showGarage;
  readonly garageFocus = garageFocus;
  readonly disposeGarage = disposeGarage;
  readonly showVictoryCard = showVictoryCard;
  readonly showCommunity = showCommunity;
  readonly disposeCommunity = disposeCommunity;
  readonly showLesson = showLesson;

  constructor(
    readonly onAction: ActionCallback,
    readonly settings: Readonly<GameSettings>,
  ) {
    hideBrokenPictures(this.root);
    setMarkup(this.root, hudMarkup);
    this.modal = this.el("modal-layer");
    this.threatSafeAreas = new HudSafeAreas(this.root);
    watchPhoneFocus(this);
    this.pager = new MenuPager(this.modal);
    new ActionDelegation(this);
    this.controlLayout();
    this.soundIcon();
  }

  /** While it is, the street neither moves nor draws. */
  get garageOpen(): boolean {
    return this.garage !== undefined;
  }

  /** A HUD element by its id. Not for what is in the dialog layer, which comes and goes. */
  el(id: string): HTMLElement {
    const element = this.cache.get(id) ?? findIn(this.root, `#${id}`);
    this.cache.set(id, element);
    return element;
  }

  /** Answers `shown`. */
  show(id: string, shown: boolean): boolean {
    setHiddenIfChanged(this.el(id), !shown);
    document.body.classList.toggle(`shows-${id}`, shown); // for the style sheets: not every browser has `:has`
    return shown;
  }

  /** Answers whether it has changed. */
  text(id: string, text: string | number): boolean {
    return setTextIfChanged(this.el(id), String(text));
  }

  fill(id: string, fraction: number): void {
    setStyleIfChanged(this.el(id), "width", `${clampNumber(fraction * 100, 0, 100)}%`);
  }
}
