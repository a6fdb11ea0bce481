import type { AnalyticsService } from "../../core/services/analytics";
import { html, type Markup } from "../markup";
import { findIn, setTextIfChanged } from "../writers";

function statusOf({ nextVisit, enabled }: AnalyticsService, off: string): string {
  if (nextVisit) return "On for your next visit.";
  return enabled ? "On." : off;
}

/** The player's choice among the display settings; nothing where no analytics can run. */
export function analyticsSettingsMarkup(analytics: AnalyticsService): Markup {
  if (!analytics.available) return html``;
  const choice = (name: string, value: "on" | "off") => html`
    <label><input type="radio" name="game-analytics" data-game-analytics value="${value}"${analytics.enabled === (value === "on") && html` checked`}>${name}</label>`;
  return html`
    <fieldset class="game-analytics" aria-describedby="game-analytics-note">
      <legend>Optional game analytics</legend>
      <p class="menu-note" id="game-analytics-note">Off by default. On shares visits, region, referral site, device type and stage results with Google. Cookies recognize returning browsers for 60 days. No names, scores or saves. Play works either way.</p>
      <div class="button-row">${choice("Off", "off")}${choice("On", "on")}</div>
      <p role="status" data-analytics-status>${statusOf(analytics, "Off.")}</p>
    </fieldset>`;
}

/** Takes the pressed choice; the radios then show what holds. */
export function chooseAnalytics(analytics: AnalyticsService, field: HTMLInputElement): void {
  analytics.setConsent(field.value === "on");
  const group = field.closest(".game-analytics");
  if (!group) return;
  for (const radio of group.querySelectorAll<HTMLInputElement>("[data-game-analytics]")) {
    radio.checked = (radio.value === "on") === analytics.enabled;
  }
  const off = "Off. If preferences cannot be saved, analytics stays off.";
  setTextIfChanged(findIn(group, "[data-analytics-status]"), statusOf(analytics, off));
}
