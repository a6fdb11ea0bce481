import { transitionerConfig } from "../../combat/weapons/transitioner";
import { buildingName } from "../../interior/entrance";
import { canEnterBuilding } from "../../interior/record";
import type { WrackfenGame } from "../game";
import type { RunState } from "../run-state";
import { pickupDisplay } from "../tables";

/** What the context button means now. */
export interface ContextAction {
  action: "vehicle" | "breach-enter" | "transitioner" | "";
  label: string;
  name: string; // also the intent that a press sends
  icon: string;
  disabled: boolean;
}

export function nearbyVehicleLabel({ nearbyVehicle }: WrackfenGame): string | null {
  return nearbyVehicle && pickupDisplay(nearbyVehicle.kind).label;
}

function offer(action: ContextAction["action"], label: string, name: string, icon = "Zap"): ContextAction {
  return { action, label, name, icon, disabled: action === "" };
}

export function contextAction(run: RunState, nearbyVehicle: string | null): ContextAction {
  const { player: hero, breach } = run;
  if (hero.vehicle) return offer("vehicle", "EXIT", "Exit vehicle", "LogOut");
  if (breach && canEnterBuilding(run)) {
    return offer("breach-enter", "ENTER", `Enter ${buildingName(breach)}`, "DoorOpen");
  }
  if (hero.weapon === "transitioner") {
    return offer(
      "",
      `${Math.floor((hero.transition / transitionerConfig.fullCharge) * 100)}%`,
      "De-transition charging",
    );
  }
  if (nearbyVehicle) {
    return offer("vehicle", "RIDE", `Enter ${nearbyVehicle}`, /motorcycle/i.test(nearbyVehicle) ? "Bike" : "CarFront");
  }
  if (hero.transitionCooldown > 0) return offer("", `${Math.ceil(hero.transitionCooldown)}s`, "Power cooling down");
  if (hero.cells <= 0) return offer("", "EMPTY", "No power cells available");
  return offer("transitioner", "5-SPEED", "Activate 5-speed de-transitioner");
}
