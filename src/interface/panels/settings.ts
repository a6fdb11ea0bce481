import type { RunPhase } from "../../core/run-state";
import type { GameSettings } from "../../core/saves/settings";
import { type SettingsTab, settingsTabs } from "../../core/services/ui";
import { isPhoneApp } from "../../platform/phone-bridge";
import { actionButton, iconButton, textButton } from "../buttons";
import { focusInPlace } from "../focus";
import { html, type Markup } from "../markup";
import { isPractice } from "../page-state";
import type { GameUi } from "../ui";
import { findIn } from "../writers";
import { analyticsSettingsMarkup } from "./analytics-choice";
import { fieldManual } from "./field-manual";
import { replayIntroButton } from "./replay-intro";
import { choice, followSlider, type SettingRow, slider, toggle } from "./setting-rows";

const audioRows = [
  toggle("sound", "Sound"),
  slider("volume", "Master volume"),
  slider("effectsVolume", "Sound effects"),
  slider("voiceVolume", "Voices"),
  slider("musicVolume", "Music"),
  toggle("dialogueCaptions", "Combat subtitles"),
];

const inputRows = [
  choice("controlMode", "Controls", isPractice),
  toggle("haptics", "Vibration"),
  toggle("leftHanded", "Left-handed"),
  slider("controlScale", "Control size"),
  slider("controlOpacity", "Control opacity"),
];

const modeRows: Record<GameSettings["controlMode"], SettingRow[]> = {
  simple: [toggle("autoRotateWeapons", "Automatic weapon rotation")],
  advanced: [
    toggle("autoAim", "Aim assist"),
    toggle("autoFire", "Automatic fire"),
    choice("touchMode", "Touch controls"),
  ],
};

const displayRows = [
  toggle("automaticCamera", "Automatic action camera"),
  toggle("cinematicCombat", "Rare first-person alley finishes"),
  choice("cameraDistance", "Camera distance"),
  choice("quality", "Graphics quality"),
  toggle("shake", "Camera shake"),
  toggle("reducedMotion", "Reduced motion"),
  toggle("storyIntro", "Play Rovan intro at startup"),
];

function audioTab({ settings }: GameUi): Markup {
  return html`
    ${audioRows.map((row) => row(settings))}
    ${actionButton("test-audio", "TEST SOUND", { icon: "Volume2" })}
    <p class="menu-note"><span class="saving-promise">Volume changes are saved automatically. </span>Browser audio starts after your first tap.</p>`;
}

function inputTab({ settings }: GameUi): Markup {
  return html`${[...inputRows, ...modeRows[settings.controlMode]].map((row) => row(settings))}`;
}

function displayTab({ settings, analytics }: GameUi): Markup {
  return html`
    ${displayRows.map((row) => row(settings))}
    <div class="button-row">
      ${replayIntroButton()}
      ${actionButton("fullscreen", "FULLSCREEN", { icon: "Maximize" })}
    </div>
    <p class="menu-note">Battery saver reduces shadows and resolution. Reduced motion uses a still briefing and disables camera look-ahead.</p>
    ${analytics && analyticsSettingsMarkup(analytics)}`;
}

const tabs: Record<SettingsTab, { name: string; icon: string; content(ui: GameUi): Markup }> = {
  controls: { name: "Controls", icon: "BookOpen", content: fieldManual },
  audio: { name: "Audio", icon: "Volume2", content: audioTab },
  input: { name: "Input", icon: "Gamepad2", content: inputTab },
  display: { name: "Display", icon: "Monitor", content: displayTab },
};

function settingsPanel(ui: GameUi, shown: SettingsTab): Markup {
  const tabButtons = settingsTabs.map((value) =>
    actionButton("field-tab", tabs[value].name, { icon: tabs[value].icon, value, pressed: value === shown }),
  );
  return html`
    <section class="panel field-menu" data-tab="${shown}" aria-label="Controls and settings">
      <div class="menu-title">
        <div><p class="eyebrow">ROVAN / FIELD MANUAL</p><h2>CONTROLS &amp; SETTINGS</h2></div>
        ${iconButton("close-panel", "X", "Close controls and settings")}
      </div>
      <nav class="field-tabs" aria-label="Manual sections">${tabButtons}</nav>
      <div class="field-scroll">${tabs[shown].content(ui)}</div>
      <footer class="field-footer">
        <small class="saving-promise">Settings save automatically.</small>
        ${isPhoneApp && textButton("exit-game", "EXIT GAME", { icon: "LogOut" })}
      </footer>
    </section>`;
}

export function showSettings(this: GameUi, phase: RunPhase, tab: SettingsTab = "controls"): void {
  this.releasePanels();
  this.returnPhase = phase;
  this.settingsOpen = true;
  this.showDialog(settingsPanel(this, tab));
  const panel = findIn(this.modal, ".field-menu");
  panel.addEventListener("input", followSlider);
  // The street's input leaves a form field all its keys, the pause key too.
  panel.addEventListener("keydown", ({ key, target }) => {
    if (key === "Escape" && target instanceof Element && target.matches("input, select")) this.onAction("close-panel");
  });
  focusInPlace(findIn(panel, '.field-tabs [aria-pressed="true"]'));
}
