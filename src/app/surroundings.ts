import type { Surroundings } from "../core/services/surroundings";
import { GameUi } from "../interface/ui";
import { page } from "./page";
import { quietGraphics } from "./quiet/graphics";
import { QuietInput, quietAudio, quietBreachDoor, quietHaptics } from "./quiet/services";

/** The services of the game in the page. */
export const surroundings: Surroundings = {
  page,
  haptics: () => quietHaptics(),
  graphics: (settings) => quietGraphics(settings, page),
  ui: (action, settings) => new GameUi(action, settings),
  audio: () => quietAudio(),
  input: () => new QuietInput(),
  breachDoor: () => quietBreachDoor(),
};
