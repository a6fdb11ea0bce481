import { decoyConfig } from "../../combat/support/decoy";
import type { PlayerProfile } from "../../core/progress/profile";
import type { RunState } from "../../core/run-state";
import { districtSpec } from "../../core/tables";
import { difficultyOf } from "../../core/waves/difficulty";
import type { MarkerId } from "../../missions/framework";
import { isPhoneApp } from "../../platform/phone-bridge";
import { actionButton, primaryButton, textButton } from "../buttons";
import { iconMarkup } from "../icons";
import { html, type Markup } from "../markup";
import { districtOrders, fieldAllyNotes, requiredMissionNotes } from "./pause-missions";
import { scoresAndStory } from "./scores-and-story";
import { stageLine } from "./stage-line";

const airSupports = [
  { value: "helicopter", stock: "helicopters", icon: "Radar", name: "GUNSHIP", label: "Call gunship and resume" },
  { value: "plane", stock: "planes", icon: "Plane", name: "AIR STRIKE", label: "Call air strike and resume" },
] as const;

function airSupportButtons({ player, runtime }: RunState): Markup[] {
  const active = runtime !== undefined && (runtime.heliTime > 0 || runtime.planeTime > 0);
  return airSupports.map(({ value, stock, icon, name, label }) => {
    const content = html`<span>${name}<small>${active ? "SUPPORT ACTIVE" : `${player[stock]} AVAILABLE`}</small></span>`;
    return actionButton("support-menu", content, { icon, value, label, disabled: active || player[stock] <= 0 });
  });
}

function decoyButton({ distraction, player, divinePending }: RunState): Markup {
  const left = distraction?.remaining ?? decoyConfig.charges;
  const working = distraction !== undefined && distraction.age < decoyConfig.flight + decoyConfig.duration;
  const disabled = left <= 0 || working || Boolean(player.vehicle) || Boolean(divinePending);
  return actionButton("lure-menu", `TOSS DECOY & RESUME / ${left}`, { icon: "Volume2", disabled });
}

function leaveButton(): Markup | undefined {
  if (isPhoneApp) return textButton("exit-game", "SAVE & EXIT GAME");
  if (document.fullscreenElement) return textButton("fullscreen", "LEAVE FULLSCREEN");
}

export function pauseScreen(run: RunState, profile: PlayerProfile, journal: Markup, leadsTo?: MarkerId): Markup {
  const { player } = run;
  return html`
    <section class="panel pause-menu mission-pause" aria-label="Mission paused">
      <p class="eyebrow">ROVAN / SIGNAL HELD</p>
      <h2>MISSION PAUSED</h2>
      <div class="pause-summary">
        <p><span>${districtSpec(run.district).name}</span><span>WAVE ${run.wave + 1}</span><span>${run.kills} ELIMINATED</span></p>
        <p>${stageLine(run)}<small>${difficultyOf(run).name.toUpperCase()}<span class="saving-promise"> / SAVED MISSION</span></small></p>
      </div>
      ${districtOrders(run, leadsTo)}
      ${primaryButton("resume", "RESUME", { icon: "Play" })}
      <div class="button-row">
        ${actionButton("save-game", "SAVE GAME", { icon: "Save" })}
        <small id="save-feedback" role="status"><span class="saving-promise">LOCAL SAVE / AUTO-SAVE ALSO ACTIVE</span></small>
      </div>
      ${requiredMissionNotes(run, profile)}${fieldAllyNotes(run)}${journal}
      <div class="pause-controls">
        <div class="button-row">
          ${actionButton("guide", "FIELD GUIDE", { icon: "BookOpen" })}
          <p class="pause-stock">
            <span>${iconMarkup("CircleDashed")}GRENADES <b>${player.grenade}</b></span>
            <span>${iconMarkup("Bomb")}BOMBS <b>${player.bombs}</b></span>
          </p>
        </div>
        <div class="button-row air-support" role="group" aria-label="Air support">${airSupportButtons(run)}</div>
        <div class="button-row">
          ${player.vehicle && actionButton("dismount-menu", "EXIT VEHICLE & RESUME", { icon: "LogOut" })}${decoyButton(run)}
        </div>
        <div class="button-row">
          ${actionButton("settings", "CONTROLS & SETTINGS", { icon: "BookOpen" })}
          ${actionButton("armory", "ARMORY", { icon: "Backpack" })}
        </div>
        <div class="button-row pause-exits">
          ${textButton("restart-confirm", "RESTART MISSION")}${textButton("save-exit", "SAVE & RETURN")}${leaveButton()}
        </div>
        ${scoresAndStory(profile, run)}
      </div>
    </section>`;
}

export const practicePauseScreen = html`
  <section class="panel pause-menu" aria-label="Practice paused">
    <p class="eyebrow">ROVAN / TRAINING SESSION</p>
    <h2>PRACTICE PAUSED</h2>
    ${primaryButton("resume", "RESUME PRACTICE", { icon: "Play" })}
    ${actionButton("guide", "CONTROLS & SETTINGS", { icon: "BookOpen" })}
    ${textButton("practice-exit", "EXIT PRACTICE")}
  </section>`;
