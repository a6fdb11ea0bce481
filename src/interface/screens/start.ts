import type { PlayerProfile } from "../../core/progress/profile";
import type { RunState } from "../../core/run-state";
import { districtSpec, districtTable } from "../../core/tables";
import { difficulties, difficultyOf, difficultyPresets } from "../../core/waves/difficulty";
import { chapterFor } from "../../missions/chapters";
import { isWardenSought } from "../../missions/warden/campaign";
import { actionButton, iconButton, primaryButton, textButton } from "../buttons";
import { iconMarkup } from "../icons";
import { html, type Markup } from "../markup";
import { isPractice } from "../page-state";
import { titlePicture } from "../pictures";
import { stageLine } from "./stage-line";

const afterlightBrief = html`
  <aside class="afterlight-brief">
    <strong>AFTERLIGHT / NEW WORKSHOP MISSION</strong>
    <p>The Warden is home. Three field readings may explain why the infection is still spreading. Signal available from wave 2.</p>
  </aside>`;

function heading(run: RunState): Markup {
  return html`
    <div class="deployment-top">
      <div class="operation-line">${iconMarkup("Radio")}<span>OPERATION / EMBERWAKE</span><b>0${run.district + 1}</b></div>
      <p class="eyebrow">EVERYONE IS INFECTED. HE STILL BELIEVES.</p>
      <h1>${titlePicture}<span>ROVAN / EMBERWAKE</span></h1>
      <p class="game-summary">The world is infected. Rovan is still fighting for it.<br>A rescue radio. A rebuilt engine. One last chance to save everyone.</p>
    </div>`;
}

function districtButtons(run: RunState, profile: PlayerProfile): Markup[] {
  return districtTable.map(({ name }, index) => {
    const locked = index > profile.unlocked;
    const chosen = index === run.district;
    return actionButton("select-district", html`<span>${name}</span><b>0${index + 1}</b>`, {
      icon: locked ? "Lock" : "MapPin",
      value: index,
      className: chosen ? "selected" : undefined,
      pressed: chosen,
      disabled: locked,
    });
  });
}

function difficultyButtons(run: RunState): Markup[] {
  return difficulties.map((value) => {
    const preset = difficultyPresets[value];
    return actionButton("difficulty", preset.name, {
      value,
      title: preset.detail,
      pressed: preset === difficultyOf(run),
    });
  });
}

function briefing(run: RunState, profile: PlayerProfile): Markup {
  return html`
    <div class="deployment-briefing">
      <p class="mission-line">
        ${stageLine(run) ?? html`<strong>Rovan, reclaim ${districtSpec(run.district).name}.</strong>`}
        <span>${chapterFor(run.district, isWardenSought(run)).objective}</span>
      </p>
      <div class="district-selector">${districtButtons(run, profile)}</div>
      <div class="difficulty-choice" role="group" aria-labelledby="difficulty-title">
        <small id="difficulty-title">MISSION DIFFICULTY</small>${difficultyButtons(run)}
      </div>
    </div>`;
}

/** Whoever comes back sees at once that his run goes on, and Enter resumes it. */
function launchButtons(hasSave: boolean): Markup {
  const deploy = html`DEPLOY${iconMarkup("ArrowRight")}`;
  if (!hasSave) return primaryButton("deploy", deploy, { icon: "Play" });
  return html`${actionButton("deploy", deploy, { icon: "Play" })}${primaryButton("continue", "RESUME SAVED RUN")}`;
}

export function startScreen(run: RunState, profile: PlayerProfile, hasSave: boolean): Markup {
  return html`
    <section class="deployment" aria-label="Rovan mission deployment">
      ${heading(run)}${briefing(run, profile)}${run.afterlight && afterlightBrief}
      <div class="deployment-actions${hasSave && " has-save"}">
        ${launchButtons(hasSave)}
        ${textButton("new-game", "NEW GAME", { icon: "RotateCcw", title: "Start a fresh story and replace this device's saved run" })}
      </div>
      <nav class="deployment-bottom" aria-label="Game menus">
        ${iconButton("guide", "Gamepad2", "Controls and settings")}
        ${actionButton("story", "ROVAN'S STORY", { icon: "UserRound" })}
        ${iconButton("armory", "Backpack", "Armory")}
        ${iconButton("garage", "Hammer", "The garage")}
        ${!isPractice() && actionButton("community", "SCORES & CONTACT", { icon: "Trophy" })}
      </nav>
    </section>`;
}
