import { defeatFeedback } from "../../combat/hero/hurt";
import { badgeTitles, earnedBadges } from "../../core/progress/badges";
import { peopleRescued } from "../../core/progress/home-contacts";
import type { PlayerProfile } from "../../core/progress/profile";
import {
  broughtMakerHome,
  cureEvidenceLabels,
  type MissionRecap,
  missionRecap,
  recapHighlight,
} from "../../core/progress/recap";
import type { RunState } from "../../core/run-state";
import { districts, lastDistrict } from "../../core/tables";
import { difficultyPresets } from "../../core/waves/difficulty";
import { chapterFor } from "../../missions/chapters";
import { isWardenSought } from "../../missions/warden/campaign";
import { primaryButton, textButton } from "../buttons";
import { groupedCount, twoDigits } from "../hud/meters";
import { iconMarkup } from "../icons";
import { html, type Markup } from "../markup";
import { wardenPicture } from "../pictures";
import { homeRolesLine } from "./home-roles";
import { scoresAndStory } from "./scores-and-story";
import { stageLine } from "./stage-line";

function victoryHeading(run: RunState): string {
  if (run.wardenFinale?.phase === "complete") return "HIS MAKER IS HOME.";
  if (run.district !== districts.blackwater) return "DISTRICT RECLAIMED.";
  return isWardenSought(run) ? "THE PROTOTYPE IS SECURED." : "EMBERWAKE REACHES EVERYONE.";
}

export function defeatFeedbackMarkup(run: RunState, portrait?: Markup): Markup {
  const { heading, detail, shield, tip, stock } = defeatFeedback(run);
  return html`
    <section class="defeat-feedback" tabindex="-1" aria-label="Why Rovan fell">
      ${portrait}
      <small>LAST MOMENTS / HEALTH + SHIELD DAMAGE</small>
      <h3>${heading}</h3>
      <p>${detail.replace(/\.$/, "")}. ${shield}.</p>
      <p class="defeat-tip">${tip}</p>
      <p class="defeat-stock">${stock}</p>
    </section>`;
}

function figures(className: string, values: Record<string, string | number>): Markup {
  const entries = Object.entries(values).map(([label, value]) => html`<div><dt>${label}</dt><dd>${value}</dd></div>`);
  return html`<dl class="figures ${className}">${entries}</dl>`;
}

export function missionSummary(recap: MissionRecap): Markup {
  const { difficulty = "survival", rescued, memories, seconds, cure } = recap;
  const facts = {
    "District survivors": peopleRescued(rescued),
    "Records recovered": memories.length,
    "Time in district": `${Math.floor(seconds / 60)}:${twoDigits(seconds % 60)}`,
  };
  return html`
    <section class="mission-recap" aria-label="Mission recap">
      <div class="recap-title"><small>${difficultyPresets[difficulty].name.toUpperCase()}</small><h3>${recapHighlight(recap)}</h3></div>
      ${figures("recap-facts", facts)}
      ${rescued.length > 0 && homeRolesLine(rescued)}
      <p class="menu-note">${cureEvidenceLabels[cure]}</p>
    </section>`;
}

/** A cured campaign holds the maker's badge in every later run too; only the run that cured him shows it. */
function badgesToShow(run: RunState, won: boolean): string[] {
  const ids = earnedBadges(run, won).filter((id) => id !== "maker" || broughtMakerHome(run));
  return ids.map((id) => badgeTitles[id]);
}

function wayOn(run: RunState, won: boolean): Markup {
  const hasNext = won && run.district < lastDistrict;
  if (hasNext) return primaryButton("next-district", "NEXT DISTRICT", { icon: "ArrowRight" });
  return primaryButton("restart", "DEPLOY AGAIN", { icon: won ? "ArrowRight" : "RotateCcw" });
}

export function resultScreen(run: RunState, profile: PlayerProfile): Markup {
  const won = run.phase === "victory";
  const badges = badgesToShow(run, won);
  const stats = { ELIMINATED: groupedCount(run.kills), SCORE: groupedCount(run.score), WAVE: run.wave + 1 };
  const story = won
    ? html`<p class="chapter-ending">${chapterFor(run.district, isWardenSought(run)).ending}</p>`
    : defeatFeedbackMarkup(run, wardenPicture("The Warden, with ice-blue eyes"));
  return html`
    <section class="panel result-menu" data-won="${String(won)}" tabindex="-1" aria-labelledby="result-title">
      <header class="result-title">
        ${won && iconMarkup("Trophy")}
        <div>
          <p class="eyebrow">${won ? "CONTAINMENT RESTORED" : "SIGNAL LOST"}</p>
          <h2 id="result-title">${won ? victoryHeading(run) : "OVERRUN."}</h2>
          ${stageLine(run)}
        </div>
      </header>
      ${story}${figures("result-stats", stats)}${missionSummary(missionRecap(run, won))}
      ${wayOn(run, won)}
      <div class="button-row">
        ${textButton("home", "RETURN TO BASE")}
        ${textButton("garage", "THE GARAGE", { icon: "Hammer" })}
        ${won && textButton("victory-card", "VICTORY CARD", { icon: "Download" })}
      </div>
      ${badges.length > 0 && html`<p class="result-badges">${iconMarkup("Trophy")}${badges.join(" / ")}</p>`}
      ${scoresAndStory(profile, run)}
    </section>`;
}
