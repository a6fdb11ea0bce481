import { actionButton } from "../buttons";
import type { Markup } from "../markup";
import { isPractice } from "../page-state";

/** In the manual and among the display settings. */
export function replayIntroButton(): Markup {
  const duringPractice = isPractice() && { disabled: true, title: "Exit practice to replay the intro" };
  return actionButton("replay-intro", "REPLAY ROVAN INTRO", { icon: "Play", ...duringPractice });
}
