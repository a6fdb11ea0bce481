import { WrackfenGame } from "../core/game";
import type { AudioService } from "../core/services/audio";
import type { GameSettings } from "../core/settings";
import type { KeyValueStorage } from "../core/storage";
import { listenToPage } from "./listeners";
import { surroundings } from "./surroundings";

/** The heavy half of start-up, loaded on demand. Throws where the street can't be drawn. */
export function openGame(storage: KeyValueStorage, settings: GameSettings, audio: AudioService): WrackfenGame {
  const game = new WrackfenGame(surroundings, storage, { settings, audio });
  listenToPage(game);
  return game;
}
