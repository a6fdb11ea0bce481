import { notBuilt } from "../../core/not-built";
import type { GameUi } from "../ui";

export function chooseKit(ui: GameUi, id: string): void {
  notBuilt("ui.chooseKit");
}

export function chooseVehicle(ui: GameUi, kind: string): void {
  notBuilt("ui.chooseVehicle");
}
