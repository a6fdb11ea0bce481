import { createGameAnalytics } from "../community/analytics-page";
import { WrackfenGame } from "../core/game";
import type { GameSettings } from "../core/saves/settings";
import type { KeyValueStorage } from "../core/saves/storage";
import type { AudioService } from "../core/services/audio";
import { isPhoneApp } from "../platform/phone-bridge";
import { listenToPage } from "./listeners";
import { surroundings } from "./surroundings";

/** The heavy half of start-up, loaded on demand. Throws where the street can't be drawn. */
export function openGame(storage: KeyValueStorage, settings: GameSettings, audio: AudioService): WrackfenGame {
  const game = new WrackfenGame(surroundings, storage, { settings, audio });
  listenToPage(game);
  const { ui, state } = game;
  ui.analytics = createGameAnalytics(isPhoneApp);
  ui.analytics.observePhase(state.phase, state.district + 1); // the first screen is already up
  return game;
}
