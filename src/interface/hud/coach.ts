import { notBuilt } from "../../core/not-built";
import type { GameUi } from "../ui";

export function showLesson(this: GameUi, lesson: number | null, counterplay = false): void {
  notBuilt("ui.showLesson");
}
