import type { Surroundings } from "../core/services/surroundings";
import { GameUi } from "../interface/ui";
import { createAudio } from "./audio";
import { HapticsGate } from "./haptics";
import { page } from "./page";
import { quietGraphics } from "./quiet/graphics";
import { quietBreachDoor } from "./quiet/services";
import { StreetInput } from "./street-input";

/** The services of the game in the page. */
export const surroundings: Surroundings = {
  page,
  haptics: (settings) => new HapticsGate(settings),
  graphics: (settings) => quietGraphics(settings, page),
  ui: (action, settings) => new GameUi(action, settings),
  audio: createAudio,
  input: (action, settings) => new StreetInput(action, settings),
  breachDoor: () => quietBreachDoor(),
};
