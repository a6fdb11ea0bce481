import type { GameSettings } from "../core/saves/settings";
import { GameAudio } from "../sound/audio";

/** Apart from the other services' makers, since start-up needs sound before the game's code has loaded. */
export const createAudio = (settings: GameSettings): GameAudio => new GameAudio(settings);
