import type { PlayerProfile } from "../../core/progress/profile";
import { freshStoryCount } from "../../core/progress/story-library";
import type { RunState } from "../../core/run-state";
import { textButton } from "../buttons";
import { html, type Markup } from "../markup";
import { isPractice } from "../page-state";

/** The last row of the pause and result screens. */
export function scoresAndStory(profile: PlayerProfile, run: RunState): Markup | undefined {
  if (isPractice()) return;
  const fresh = freshStoryCount(profile, run);
  return html`
    <div class="button-row scores-and-story">
      ${textButton("community", "SCORES & CONTACT", { icon: "Trophy" })}
      ${textButton("story", html`<span>STORY LIBRARY${fresh > 0 && html`<b>${fresh} NEW</b>`}</span>`, { icon: "BookOpen" })}
    </div>`;
}
