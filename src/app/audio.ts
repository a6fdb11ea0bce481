import type { Surroundings } from "../core/services/surroundings";
import { GameAudio } from "../sound/audio";

/** Apart from the other services' makers, since start-up needs sound before the game's code has loaded. */
export const createAudio: Surroundings["audio"] = (settings) => new GameAudio(settings);
