import { createGameAnalytics } from "../community/analytics-page";
import { WrackfenGame } from "../core/game";
import { SaveStore } from "../core/saves/save-store";
import type { GameSettings } from "../core/saves/settings";
import type { KeyValueStorage } from "../core/saves/storage";
import type { AudioService } from "../core/services/audio";
import { isPhoneApp } from "../platform/phone-bridge";
import { buildStreet } from "../scene/stage";
import { listenToPage } from "./listeners";
import { surroundingsWith } from "./surroundings";

/** The heavy half of start-up, loaded on demand. Rejects where the street can't be drawn. */
export async function openGame(
  storage: KeyValueStorage,
  settings: GameSettings,
  audio: AudioService,
): Promise<WrackfenGame> {
  const saves = new SaveStore(storage);
  const street = await buildStreet(saves.load()?.district ?? 0); // the game opens there
  const game = new WrackfenGame(surroundingsWith(street), storage, { saves, settings, audio });
  listenToPage(game);
  const { ui, state } = game;
  ui.analytics = createGameAnalytics(isPhoneApp);
  ui.analytics.observePhase(state.phase, state.district + 1); // the first screen is already up
  return game;
}
