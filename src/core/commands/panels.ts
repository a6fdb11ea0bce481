import { syncReserveAmmo } from "../../combat/weapons/reserve";
import type { WrackfenGame } from "../game";
import { pauseFirst, showPhaseScreen } from "../lifecycle";
import { playCoastalFilm } from "../presentation/films";
import { coastalFilmOpen, storyEntries, storyTabs } from "../progress/story-library";
import { storyFilmIds } from "../services/page";
import { settingsTabs } from "../services/ui";
import type { FilmAction, PanelAction } from "./actions";
import { type Command, isBetweenRuns, when } from "./command";
import { canEquipReserve } from "./pause-orders";

/** Stops the fight for a panel, and brings the reserve's rounds up to date for whatever shows them. */
function panel(show: Command): Command {
  return (game, value) => {
    pauseFirst(game);
    syncReserveAmmo(game);
    show(game, value);
  };
}

function showSettings({ ui, state }: WrackfenGame): void {
  ui.showSettings(state.phase);
}

function showSettingsTab({ ui, state }: WrackfenGame, value?: string): void {
  const tab = settingsTabs.find((id) => id === value);
  if (tab) ui.showSettings(state.phase, tab);
}

function showArmory(game: WrackfenGame): void {
  game.ui.showArmory(game.state.phase, game.state);
  game.ui.armoryReserve(game.secondaryWeapon, game.secondaryAmmo, canEquipReserve(game));
}

function showStory({ ui, state: run, saves }: WrackfenGame, value?: string): void {
  const tab = storyTabs.find((id) => id === value);
  ui.showStory(run.phase, run.district, saves.profile(), run, tab);
}

function openStoryEntry(game: WrackfenGame, id?: string): void {
  const { ui, state: run, saves } = game;
  const entry = storyEntries(saves.profile(), run).find((each) => each.id === id);
  if (game.practice || !entry?.open) return;
  pauseFirst(game);
  const marked = saves.markStorySeen(entry.id, run);
  if (entry.tab !== "films") {
    ui.showStoryRecord(run.phase, entry);
    return;
  }
  if (marked) ui.storyRead(entry.id, saves.profile(), run);
  if (entry.id === "departure" || entry.id === "coastal") game.action(`replay-${entry.id}`);
  else game.action("replay-story", entry.id);
}

function showCommunity(game: WrackfenGame): void {
  if (game.practice || game.state.phase === "upgrade") return;
  pauseFirst(game);
  game.input.reset();
  game.ui.showCommunity(game.state.phase, game.saves.profile().lastMission);
}

function showVictoryCard({ ui, state, practice }: WrackfenGame): void {
  if (state.phase === "victory" && !practice) ui.showVictoryCard(state);
}

function closePanel(game: WrackfenGame): void {
  if (game.ui.closeNote()) return; // what it was opened from stays
  game.ui.closePanel();
  showPhaseScreen(game);
}

export const panelCommands: Record<PanelAction, Command> = {
  settings: panel(showSettings),
  guide: panel(showSettings),
  "field-tab": showSettingsTab,
  armory: panel(showArmory),
  story: panel((game) => showStory(game)),
  "story-tab": panel(showStory),
  "story-entry": openStoryEntry,
  garage: when(isBetweenRuns, ({ ui, state, saves }) => ui.showGarage(state.phase, saves.profile())),
  "garage-room": ({ ui }) => ui.garageFocus("room"),
  "garage-bench": ({ ui }) => ui.garageFocus("bench"),
  "garage-map": ({ ui }) => ui.garageFocus("map"),
  community: showCommunity,
  "victory-card": showVictoryCard,
  "close-panel": closePanel,
};

function replayStory(game: WrackfenGame, value?: string): void {
  const film = storyFilmIds.find((id) => id === value);
  if (film) game.playIntro(undefined, film);
}

export const filmCommands: Record<FilmAction, Command> = {
  "replay-intro": (game) => game.playIntro(),
  "replay-departure": (game) => game.playIntro(undefined, undefined, true),
  "replay-coastal": when(({ saves, state }) => coastalFilmOpen(saves.profile(), state), playCoastalFilm),
  "replay-story": replayStory,
};
