import type { ActionCallback } from "../commands/actions";
import type { GameSettings } from "../saves/settings";
import type { AudioService } from "./audio";
import type { BreachDoorService } from "./breach-door";
import type { GraphicsService } from "./graphics";
import type { HapticsService } from "./haptics";
import type { InputService } from "./input";
import type { Page } from "./page";
import type { UiService } from "./ui";

/** All that the game touches outside its rules. It calls each maker once, in this order. */
export interface Surroundings {
  readonly page: Page;
  haptics(settings: GameSettings): HapticsService;
  graphics(settings: GameSettings): GraphicsService;
  ui(action: ActionCallback, settings: GameSettings): UiService;
  audio(settings: GameSettings): AudioService;
  input(action: ActionCallback, settings: GameSettings): InputService;
  breachDoor(press: () => void, graphics: GraphicsService): BreachDoorService;
}
