import { type AllyCard, allyCards, allyConfig } from "../../combat/allies/allies";
import { defenseCards } from "../../combat/allies/defense";
import { driverCards } from "../../combat/allies/driver";
import { lookoutCards } from "../../combat/allies/lookout";
import { isOutOfAmmo } from "../../combat/supplies/supply-needs";
import type { PlayerProfile } from "../../core/progress/profile";
import type { RunState } from "../../core/run-state";
import { districtSpec } from "../../core/tables";
import { type MissionCard, requiredMissions } from "../../missions/cards";
import { type ChecklistEntry, type MarkerId, missionChecklist, missionStatus } from "../../missions/framework";
import { isMarkerActive } from "../../missions/guidance/guidance";
import { missionTable } from "../../missions/mission-list";
import { keeperReserve, stationConfig } from "../../missions/rescues/brotherhood";
import { textButton } from "../buttons";
import { disclosure } from "../disclosure";
import { iconMarkup } from "../icons";
import { html, type Markup } from "../markup";

function order(title: string, done: boolean, markWhileOpen: string): Markup {
  const mark = done ? "DONE" : markWhileOpen;
  return html`<li class="district-order" data-done="${String(done)}" data-mark="${mark}"><span>${title}</span><b>${mark}</b></li>`;
}

function missionOrder(run: RunState, { id, title, done }: ChecklistEntry): Markup {
  return order(title, done, isMarkerActive(run, missionTable[id].marker) ? "READY" : "PENDING");
}

export function districtOrders(run: RunState, leadsTo?: MarkerId): Markup {
  const { next, remaining } = missionStatus(run, leadsTo);
  const waves = districtSpec(run.district).quotas.length;
  return html`
    <section class="mission-status" aria-label="District completion checklist">
      <h3>DISTRICT ORDERS</h3>
      <p class="menu-note">${next}</p>
      <ol>
        ${order("Clear all five waves", run.wave === waves - 1 && remaining === 0, `WAVE ${run.wave + 1}/${waves}`)}
        ${missionChecklist(run).map((entry) => missionOrder(run, entry))}
        ${order("Defeat the Cycler", run.bossDefeated, "FINAL")}
      </ol>
      ${isOutOfAmmo(run) && html`<p class="menu-note">Rifle ammunition is unlimited. Marked crates replenish reserves. Limited heavy-ammo and medical deliveries respond to shortages; they do not refill the whole loadout.</p>`}
    </section>`;
}

function missionCard({ id, title, state, status, detail, reward, progress }: MissionCard, open: boolean): Markup {
  const complete = state === "complete";
  return html`
    <article class="mission-card" data-objective="${id}" data-state="${state}">
      <h3>${iconMarkup(id === "relay" ? "Radio" : "HeartHandshake")}${title}${complete && iconMarkup("Check")}</h3>
      <small>${status}</small>
      <p>${detail}</p>
      ${state === "active" && html`<progress max="1" value="${progress}" aria-label="${title} completion"></progress>`}
      <b>${complete ? "EARNED" : "REWARD"} / ${reward}</b>
      ${open && textButton("track-objective", "TRACK & RESUME", { icon: "MapPin", value: id })}
    </article>`;
}

export function requiredMissionNotes(run: RunState, profile: PlayerProfile): Markup {
  const isOpen = (card: MissionCard) => isMarkerActive(run, card.id);
  const rank = (card: MissionCard) => {
    if (isOpen(card)) return card.state === "active" ? 0 : 1;
    return card.state === "complete" ? 3 : 2;
  };
  const cards = requiredMissions(run, profile).sort((a, b) => rank(a) - rank(b));
  const content = html`
    <p class="menu-note">Finish every assigned mission to reclaim the district. Track one for its map route and next step. Anyone following you takes priority. Future locked story leads become required when assigned. Prizes are awarded once.</p>
    ${cards.map((card) => missionCard(card, isOpen(card)))}`;
  return disclosure("ClipboardList", "REQUIRED MISSIONS & REWARDS", content, `${cards.filter(isOpen).length} OPEN`);
}

function brotherCards({ brotherhood, allies }: RunState): AllyCard[] {
  const cards: AllyCard[] = [];
  if (brotherhood && brotherhood.keeper !== "locked") {
    cards.push({
      name: "Marrek / Brother's Keeper",
      detail:
        brotherhood.keeper === "ready"
          ? `One ${keeperReserve.armor}-armor motorcycle reserve at low armor. Does not refuel or prevent divine rescue.`
          : "Bike reserve spent this mission.",
    });
  }
  if (brotherhood?.station) {
    cards.push({
      name: "Dakko / Field station",
      detail:
        allies?.medic === "ready"
          ? `Mint cross on map. On foot below ${100 * stationConfig.need}% HP: up to ${allyConfig.heal} health, using the existing single dressing.`
          : "The dressing has been used. No extra refill.",
    });
  }
  return cards;
}

export function fieldAllyNotes(run: RunState): Markup | undefined {
  const cards = [
    ...allyCards(run.allies),
    ...lookoutCards(run.lookout),
    ...driverCards(run.driver),
    ...defenseCards(run.defense),
    ...brotherCards(run),
  ];
  if (cards.length === 0) return;
  const content = html`
    ${cards.map(({ name, detail }) => html`<p><strong>${name}</strong> / ${detail}</p>`)}
    <p class="menu-note">One benefit each per mission. Continuing keeps spent benefits spent.</p>`;
  return disclosure("HeartHandshake", "FIELD ALLIES", content);
}
