import type { Surroundings } from "../core/services/surroundings";
import { page } from "./page";
import { quietGraphics } from "./quiet/graphics";
import { QuietInput, quietAudio, quietBreachDoor, quietHaptics, quietUi } from "./quiet/services";

/** The services of the game in the page. */
export const surroundings: Surroundings = {
  page,
  haptics: () => quietHaptics(),
  graphics: (settings) => quietGraphics(settings, page),
  ui: () => quietUi(),
  audio: () => quietAudio(),
  input: () => new QuietInput(),
  breachDoor: () => quietBreachDoor(),
};
