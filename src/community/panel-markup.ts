import { districtSpec } from "../core/tables";
import { difficulties, difficultyPresets } from "../core/waves/difficulty";
import { html, type Markup } from "../interface/markup";
import type { CommunityView } from "./page-address";
import { boardFilters, type CommunityBoard, type CommunityResult, communityLimits, ticketCategories } from "./protocol";

export function icon(name: string): Markup {
  return html`<i data-community-icon="${name}" aria-hidden="true"></i>`;
}

const viewButtons: Record<CommunityView, Markup> = {
  board: html`${icon("trophy")}SCORES`,
  score: html`${icon("send")}SUBMIT SCORE`,
  ticket: html`${icon("message-square")}CONTACT`,
};

const notes = [
  "Playing does not require an account or a submission. Only nicknames and approved mission results are public. Scores are player-reported, not verified competition. One best result per community browser identity, difficulty and period is shown. Names are not reserved identities.",
  "Contact messages and optional reply emails go only to the owner's private inbox, not the scoreboard. They expire after 30 days. Pending scores expire after 30 days; approved scores remain until removed. Keep your receipt when requesting removal.",
  "Community uses a session cookie and, after submitting, a 90-day browser identity cookie for duplicate prevention. Daily hashed network identifiers enforce limits. Cloudflare Turnstile checks forms for spam when you open a submission form. This does not enable visitor analytics.",
  "Optional game analytics is separate and off by default. On the production game website, Controls & Settings > Display offers equal Off and On choices. Playing never requires consent. Only after opt-in, Google Analytics processes connection and basic browser information for visits, returning-browser estimates, approximate country/region, referral site, device category and numeric stage outcomes. It receives no names, scores, contact messages or saves from the game. Page addresses exclude queries and fragments; referrals include only the origin.",
  "Analytics cookies are limited to this game host, use the wf_game prefix and expire within 60 days without renewal. Turn Off to stop future collection and remove those cookies; game saves and community cookies remain. Already collected data is not erased by turning Off. Google Signals, advertising personalization, user-provided data, enhanced measurement and granular city/device collection are disabled. User/event retention is two months, with reset on new activity disabled; aggregate reports may last longer. Analytics is excluded from the native app, development and automated QA. Declining, blockers and cleared cookies reduce the accuracy of reports.",
];

export const privacyNotes = html`
  <details class="field-notes"><summary><span>Privacy &amp; fair play</span>${icon("chevron-down")}</summary>${notes.map((note) => html`<p>${note}</p>`)}</details>`;

export function panelMarkup(returnToApp: boolean): Markup {
  const [closeName, closeIcon] = returnToApp ? ["Return to game", "arrow-left"] : ["Close community", "x"];
  return html`
    <section class="panel community-panel" role="dialog" aria-modal="true" aria-labelledby="community-title">
      <header class="menu-title">
        <div>
          <span class="eyebrow">RESCUE NETWORK</span>
          <h2 id="community-title">COMMUNITY</h2>
        </div>
        <button type="button" class="icon-button" data-community="close" title="${closeName}" aria-label="${closeName}">${icon(closeIcon)}</button>
      </header>
      <nav aria-label="Community views">
        ${Object.entries(viewButtons).map(
          ([view, content]) =>
            html`<button type="button" data-community="${view}" aria-pressed="false">${content}</button>`,
        )}
      </nav>
      <p class="community-status" role="status" aria-live="polite"></p>
      <div class="community-content"></div>
      ${
        returnToApp &&
        html`
        <footer class="field-footer reader-return">
          <button type="button" data-community="close">${icon("arrow-left")}RETURN TO GAME</button>
        </footer>`
      }
    </section>`;
}

function list(label: string, name: string, options: Record<string, string>, selected?: string): Markup {
  return html`
    <label>${label}
      <select name="${name}">
        ${Object.entries(options).map(
          ([value, text]) => html`<option value="${value}"${value === selected && html` selected`}>${text}</option>`,
        )}
      </select>
    </label>`;
}

const difficultyNames = Object.fromEntries(difficulties.map((key) => [key, difficultyPresets[key].name]));
const [week, allTime] = boardFilters.period;
const [byScore, byRescued] = boardFilters.metric;

export const boardMarkup = html`
  <div class="community-filters">
    ${list("Difficulty", "difficulty", difficultyNames, "survival")}
    ${list("Period", "period", { [week]: "This week", [allTime]: "All time" })}
    ${list("Ranking", "metric", { [byScore]: "Score", [byRescued]: "People rescued" })}
    <button type="button" class="icon-button" data-community="refresh" title="Refresh scores" aria-label="Refresh scores">${icon("refresh-cw")}</button>
  </div>
  <p class="menu-note">Approved community scores. Weekly board starts Monday, UTC.</p>
  <div class="community-table"></div>`;

export function tableMarkup({ rows }: CommunityBoard): Markup {
  if (rows.length === 0) return html`<p>No approved scores in this board yet.</p>`;
  return html`
    <table>
      <caption class="sr-only">Community rankings</caption>
      <thead><tr><th scope="col">Rank</th><th scope="col">Player</th><th scope="col">Score</th><th scope="col">Rescued</th></tr></thead>
      <tbody>
        ${rows.map(
          ({ nickname, district, wave, score, rescued }, index) => html`
          <tr>
            <td>${index + 1}</td>
            <td>${nickname}<small>${districtSpec(district).name} / wave ${wave}</small></td>
            <td>${score.toLocaleString()}</td>
            <td>${rescued}</td>
          </tr>`,
        )}
      </tbody>
    </table>`;
}

function formMarkup(fields: Markup, note: string, consent: string, submit: string): Markup {
  return html`
    <form class="community-form">
      ${fields}
      <label class="community-trap" aria-hidden="true">Website<input name="website" tabindex="-1" autocomplete="off"></label>
      <div class="community-send">
        <p class="menu-note">${note}</p>
        <label class="community-consent"><input type="checkbox" required><span>${consent}</span></label>
        <div class="community-check"></div>
        <button type="submit" class="primary-button" disabled>${submit}</button>
      </div>
    </form>`;
}

export function scoreForm({ score, rescued, district, difficulty }: CommunityResult): Markup {
  const [shortest, longest] = communityLimits.nickname;
  return formMarkup(
    html`
      <p class="community-result"><strong>${score.toLocaleString()} score / ${rescued} rescued</strong><br>${districtSpec(district).name} / ${difficultyPresets[difficulty].name}</p>
      <label>Public nickname<input name="nickname" required minlength="${shortest}" maxlength="${longest}" autocomplete="nickname"></label>`,
    "Only your latest finished mission is submitted. Scores wait for owner approval.",
    "I agree to publish this nickname and result after approval.",
    "SUBMIT FOR REVIEW",
  );
}

const [bug, question, idea] = ticketCategories;
const [shortestMessage, longestMessage] = communityLimits.message;

export const ticketForm = formMarkup(
  html`
    ${list("Topic", "category", { [bug]: "Bug report", [question]: "Question", [idea]: "Idea" })}
    <label>Message<textarea name="message" rows="5" required minlength="${shortestMessage}" maxlength="${longestMessage}"></textarea></label>
    <label>Reply email (optional)<input type="email" name="email" maxlength="${communityLimits.email[1]}" autocomplete="email"></label>`,
  "Private to the owner. No links or attachments. Up to three messages per day.",
  "Send this message and any reply address to the game owner.",
  "SEND PRIVATE MESSAGE",
);
