import type { AudioService } from "../../core/services/audio";
import type { BreachDoorService } from "../../core/services/breach-door";
import type { HapticsService } from "../../core/services/haptics";
import type { InputService } from "../../core/services/input";
import type { UiService } from "../../core/services/ui";
import { quiet } from "./quiet";

export function quietHaptics(): HapticsService {
  return quiet<HapticsService>({ pulse: () => false });
}

export function quietUi(): UiService {
  return quiet<UiService>({
    threatSafeAreas: { read: () => [] },
    garageOpen: false,
    panelOpen: () => false,
    closeNote: () => false,
    closePanel: () => "ready",
  });
}

/** Like a sound engine that was never unlocked, it refuses every radio line. */
export function quietAudio(): AudioService {
  return quiet<AudioService>({
    context: undefined,
    rovanSpeaking: false,
    divineVoiceActive: false,
    unlock: async () => {},
    wake: async () => {},
    prepareDivine: async () => {},
    radioCall: () => false,
    divineVoice: () => false,
  });
}

export function quietBreachDoor(): BreachDoorService {
  return quiet<BreachDoorService>({});
}

/** Holds what it is told to hold, until the game resets it. */
export class QuietInput implements InputService {
  readonly direction = { x: 0, z: 0 };
  readonly mouse = { x: 0, y: 0, active: false, down: false };
  readonly aim = { x: 0, z: 0, active: false };
  firing = false;

  reset(): void {
    this.direction.x = this.direction.z = this.aim.x = this.aim.z = 0;
    this.firing = this.mouse.down = this.aim.active = false;
  }

  endClick(): void {}
}
