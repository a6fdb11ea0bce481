import { notBuilt } from "../../core/not-built";
import type { ScreenPoint } from "../../core/services/graphics";
import type { ObjectiveCard } from "../../missions/framework";
import type { GuidanceRoute } from "../../missions/routes";
import type { GameUi } from "../ui";

export function updateRescue(
  this: GameUi,
  card: ObjectiveCard | null,
  direction?: ScreenPoint,
  hero?: ScreenPoint,
  route: GuidanceRoute | null = null,
  reward = "",
): void {
  notBuilt("ui.updateRescue");
}

export function showPhoneSheet(this: GameUi, sheet: "phone-map" | "phone-objective"): void {
  notBuilt("ui.showPhoneSheet");
}
