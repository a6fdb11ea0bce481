import type { RunState } from "../../core/run-state";
import { stageLabel } from "../hud/stage-label";
import { html, type Markup } from "../markup";
import { isPractice } from "../page-state";

/** Nothing during practice, which is no stage of the campaign. */
export function stageLine(run: RunState): Markup | undefined {
  if (isPractice()) return;
  return html`<strong class="stage-line" aria-label="Campaign stage">${stageLabel(run)}</strong>`;
}
