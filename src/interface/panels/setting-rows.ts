import { type GameSettings, type SettingsOfType, settingChoices, settingRanges } from "../../core/saves/settings";
import { html, type Markup } from "../markup";

const sliderStep = 0.05;

type ChoiceKey = Exclude<keyof typeof settingChoices, "difficulty">;

const choiceTexts: Record<GameSettings[ChoiceKey], string> = {
  simple: "Simple",
  advanced: "Advanced",
  floating: "Floating",
  fixed: "Fixed",
  close: "Close",
  standard: "Standard",
  wide: "Wide",
  high: "High",
  low: "Battery saver",
};

export type SettingRow = (settings: Readonly<GameSettings>) => Markup;

function percent(share: number): string {
  return `${Math.round(share * 100)}%`;
}

export function toggle(key: SettingsOfType<boolean>, text: string): SettingRow {
  return (settings) => html`
    <label class="setting-row">
      <span>${text}</span>
      <input type="checkbox" data-setting="${key}"${settings[key] && html` checked`}>
      <i class="switch" aria-hidden="true"></i>
    </label>`;
}

export function slider(key: SettingsOfType<number>, text: string): SettingRow {
  const { min, max } = settingRanges[key];
  return (settings) => html`
    <label class="setting-row" data-reading="${percent(settings[key])}">
      <span>${text}</span>
      <input type="range" data-setting="${key}" min="${min}" max="${max}" step="${sliderStep}" value="${settings[key]}" aria-label="${text}">
    </label>`;
}

export function choice(key: ChoiceKey, text: string, isLocked?: () => boolean): SettingRow {
  return (settings) => {
    const options = settingChoices[key].map(
      (value) =>
        html`<option value="${value}"${value === settings[key] && html` selected`}>${choiceTexts[value]}</option>`,
    );
    return html`
      <label class="setting-row">
        <span>${text}</span>
        <select data-setting="${key}" aria-label="${text}"${isLocked?.() && html` disabled`}>${options}</select>
      </label>`;
  };
}

/** The number is an attribute: new text would make the pager cut the pages under the dragging finger. */
export function followSlider({ target }: Event): void {
  if (!(target instanceof HTMLInputElement) || target.type !== "range") return;
  target.parentElement?.setAttribute("data-reading", percent(target.valueAsNumber));
}
