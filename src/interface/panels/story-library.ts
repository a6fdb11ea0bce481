import type { PlayerProfile } from "../../core/progress/profile";
import { type StoryEntry, type StoryTab, storyEntries, storyTabs } from "../../core/progress/story-library";
import type { RunPhase, RunState } from "../../core/run-state";
import { districtSpec } from "../../core/tables";
import { storyChapters } from "../../missions/chapters";
import { radioClips } from "../../radio/catalogue";
import { actionButton, iconButton, textButton } from "../buttons";
import { disclosure } from "../disclosure";
import { iconMarkup } from "../icons";
import { html, type Markup } from "../markup";
import type { GameUi } from "../ui";
import { setTextIfChanged } from "../writers";
import { storyDetails } from "./story-details";
import { callSign, storyStatusCards } from "./story-status";

const tabNames: Record<StoryTab, string> = {
  films: "Scenes",
  records: "Records",
  signals: "Wobbin",
  mission: "Mission",
};

function freshIn(entries: readonly StoryEntry[], tab: StoryTab): number {
  return entries.filter((entry) => entry.tab === tab && entry.fresh).length;
}

function tabBar(entries: readonly StoryEntry[], shown: StoryTab): Markup {
  const buttons = storyTabs.map((tab) => {
    const fresh = freshIn(entries, tab);
    const content = html`${tabNames[tab]}${fresh > 0 && html`<b class="story-new">${fresh}</b>`}`;
    return actionButton("story-tab", content, { value: tab, pressed: tab === shown });
  });
  return html`<nav class="story-tabs" aria-label="Story categories">${buttons}</nav>`;
}

function entryIcon({ tab, open, radio }: StoryEntry): string {
  if (!open) return "Lock";
  if (tab === "films") return "Play";
  return radio ? "Radio" : "BookOpen";
}

function entryPicture({ id, image }: StoryEntry): Markup {
  const picture = html`<img src="./${image}" alt="" loading="lazy" width="144" height="96">`;
  const detail = storyDetails[id];
  if (!detail) return html`<span class="story-picture">${picture}</span>`;
  const place = `--zoom: ${detail.zoom}; --middle: ${-100 * detail.x}%, ${-100 * detail.y}%`;
  return html`<span class="story-picture story-detail" style="${place}">${picture}</span>`;
}

function entryButton(entry: StoryEntry): Markup {
  const { id, label, title, hint, open, fresh } = entry;
  const content = html`
    ${entryPicture(entry)}
    <span>
      <small>${open ? label : "Locked"}</small><strong>${title}</strong>${!open && html`<em>${hint}</em>`}
    </span>
    ${fresh && html`<b class="story-new">NEW</b>`}${iconMarkup(entryIcon(entry))}`;
  return actionButton("story-entry", content, { value: id, disabled: !open });
}

function missionTab(district: number, profile: PlayerProfile, run?: RunState): Markup {
  const threads = storyStatusCards(profile, run).map(
    ({ id, title, status, detail }) => html`<p data-thread="${id}">${title} / <b>${status}</b><br>${detail}</p>`,
  );
  const chapters = storyChapters.map(
    ({ title, briefing }, index) => html`
      <section class="${index === district && "current"}">
        <small>0${index + 1} / ${districtSpec(index).name.toUpperCase()}</small>
        <h3>${title}</h3>
        <p>${briefing}</p>
      </section>`,
  );
  return html`
    ${disclosure("Radio", "Rescue network / Story so far", threads)}
    <div class="story-chapters">${chapters}</div>`;
}

export function showStory(
  this: GameUi,
  phase: RunPhase,
  district: number,
  profile: PlayerProfile = { best: 0, kills: 0, unlocked: 0 },
  run?: RunState,
  tab: StoryTab = this.storyTab,
): void {
  const isBack = this.modal.querySelector(".story-record") !== null;
  this.releasePanels();
  this.storyTab = tab;
  this.returnPhase = phase;
  this.storyOpen = true;
  const entries = storyEntries(profile, run);
  const content =
    tab === "mission"
      ? missionTab(district, profile, run)
      : html`<div class="story-entries">${entries.filter((entry) => entry.tab === tab).map(entryButton)}</div>`;
  this.showDialog(html`
    <section class="panel story-menu story-library" aria-label="Rovan story library">
      <header>
        <div class="menu-title">
          <div><p class="eyebrow">${callSign} / ROVAN</p><h2>STORY LIBRARY</h2></div>
          ${iconButton("close-panel", "X", "Close story")}
        </div>
        ${tabBar(entries, tab)}
      </header>
      ${content}
      <footer class="field-footer">${textButton("close-panel", "RETURN TO MISSION", { icon: "ArrowLeft" })}</footer>
    </section>`);
  if (isBack) this.pager.openWhereLeft();
  this.focusModal();
}

/** Takes the marks of an entry that has been opened off the library, without rebuilding it. */
export function storyRead(this: GameUi, id: StoryEntry["id"], profile: PlayerProfile, run: RunState): void {
  this.modal.querySelector(`[data-action="story-entry"][data-value="${id}"] .story-new`)?.remove();
  const entries = storyEntries(profile, run);
  for (const tab of storyTabs) {
    const mark = this.modal.querySelector(`.story-tabs [data-value="${tab}"] .story-new`);
    const fresh = freshIn(entries, tab);
    if (mark && fresh > 0) setTextIfChanged(mark, String(fresh));
    else mark?.remove();
  }
}

export function showStoryRecord(this: GameUi, phase: RunPhase, entry: StoryEntry): void {
  const { tab, title, image, label, issuer = label, text, radio } = entry;
  this.releasePanels();
  this.returnPhase = phase;
  this.storyOpen = true;
  this.showDialog(html`
    <section class="panel story-menu story-record" aria-label="${title}">
      <div class="menu-title">
        <div><p class="eyebrow">${issuer}</p><h2>${title}</h2></div>
        ${iconButton("story-tab", "X", "Return to story library")}
      </div>
      <span class="story-picture"><img src="./${image}" alt="" width="640" height="240"></span>
      <p>${text}</p>
      ${radio && html`<audio controls preload="none" aria-label="Replay ${title}" src="./${radioClips[radio]}"></audio>`}
      <footer class="field-footer">${textButton("story-tab", "STORY LIBRARY", { icon: "ArrowLeft", value: tab })}</footer>
    </section>`);
  this.storyAudio = this.modal.querySelector("audio") ?? undefined;
  tuneReplay(this);
  this.focusModal();
}

/** The replay follows the voices' volume, and is muted with the game. */
export function tuneReplay({ storyAudio, settings }: GameUi): void {
  if (!storyAudio) return;
  storyAudio.volume = settings.volume * settings.voiceVolume;
  storyAudio.muted = !settings.sound;
}
