import type { Surroundings } from "../core/services/surroundings";
import { GameUi } from "../interface/ui";
import { BreachDoor } from "../interior/view/door";
import { BattlefieldGraphics } from "../scene/graphics";
import type { BuiltStreet } from "../scene/stage";
import { createAudio } from "./audio";
import { HapticsGate } from "./haptics";
import { fetchLaterScreens, page } from "./page";
import { StreetInput } from "./street-input";

function streetContainer(): HTMLElement {
  const container = document.getElementById("game");
  if (!container) throw new Error("The page has no element #game.");
  return container;
}

/** The services of the game in the page. */
export const surroundingsWith = (street: BuiltStreet): Surroundings => ({
  page,
  haptics: (settings) => new HapticsGate(settings),
  graphics(settings) {
    const graphics = new BattlefieldGraphics(streetContainer(), settings, street);
    void fetchLaterScreens(); // at once: the models take minutes on a slow line, and this code a second
    return graphics;
  },
  ui: (action, settings) => new GameUi(action, settings),
  audio: createAudio,
  input: (action, settings) => new StreetInput(action, settings),
  breachDoor(press, graphics) {
    const door = new BreachDoor(press);
    if (graphics instanceof BattlefieldGraphics) graphics.scene.add(door.root);
    return door;
  },
});
