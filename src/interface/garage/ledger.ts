import { alliesFor, allyCards } from "../../combat/allies/allies";
import { createDriver, driverCards } from "../../combat/allies/driver";
import { createLookout, lookoutCards } from "../../combat/allies/lookout";
import { type BadgeId, badgeTitles } from "../../core/progress/badges";
import type { HomeRole } from "../../core/progress/home-contacts";
import type { PlayerProfile } from "../../core/progress/profile";
import type { MissionRecap } from "../../core/progress/recap";
import { wobbinLog } from "../../core/progress/story-library";
import { districtSpec } from "../../core/tables";
import { afterlightMessage } from "../../missions/warden/afterlight";
import { disclosure } from "../disclosure";
import { iconMarkup } from "../icons";
import { html, type Markup } from "../markup";
import { homeRolesLine } from "../screens/home-roles";
import { missionSummary } from "../screens/result";

const engineerGrid = {
  name: "Engineer grid",
  detail: "Two electrical discharges on a clear street in each new mission.",
};

/** What the people at home give a fresh mission. */
function benefits(contacts: readonly HomeRole[]): Markup | undefined {
  const cards = [
    ...allyCards(alliesFor(contacts)),
    ...lookoutCards(createLookout(contacts)),
    ...driverCards(createDriver(contacts)),
    ...(contacts.includes("engineer") ? [engineerGrid] : []),
  ];
  if (cards.length === 0) return;
  return html`
    <div class="garage-allies">
      <h3>NEXT NEW MISSION</h3>
      ${cards.map(({ name, detail }) => html`<p><b>${name}</b> / ${detail}</p>`)}
      <p class="menu-note">Saved missions keep their own remaining benefits.</p>
    </div>`;
}

function lastMissionMarkup(recap: MissionRecap | undefined): Markup {
  if (!recap) return html`<p>No completed mission yet.</p>`;
  const outcome = recap.won ? "RECLAIMED" : "SIGNAL LOST";
  return html`<p><b>${districtSpec(recap.district).name} / ${outcome}</b></p>${missionSummary(recap)}`;
}

function afterlightResearch(isMapped: boolean): Markup {
  return html`
    <section aria-label="Afterlight research">
      <h3>AFTERLIGHT / ${isMapped ? "SIGNAL MAPPED" : "WORKSHOP REQUEST"}</h3>
      <p>${afterlightMessage(isMapped)}</p>
    </section>`;
}

function logMarkup(profile: PlayerProfile): Markup {
  const entries = wobbinLog(profile);
  const lines = entries.map(({ title, text, open }) =>
    open ? html`<p><b>${title}</b><br>${text}</p>` : html`<p>SIGNAL NOT DECODED</p>`,
  );
  const decoded = entries.filter(({ open }) => open).length;
  return disclosure("Bot", `WOBBIN'S LOG / ${decoded} OF ${entries.length}`, lines, undefined, "field-records");
}

function badgeMarkup(earned: readonly BadgeId[]): Markup {
  const ids = new Set<string>(earned);
  const badges = Object.entries(badgeTitles).map(
    ([id, title]) =>
      html`<li data-earned="${String(ids.has(id))}">${iconMarkup(ids.has(id) ? "Check" : "Lock")}${title}</li>`,
  );
  const list = html`<ul class="garage-badges">${badges}</ul>`;
  return disclosure("Trophy", `RESCUE RECORDS / ${earned.length}`, list, undefined, "field-records");
}

/** Who is home, what that is good for, and what has been achieved. */
export function garageLedger(profile: PlayerProfile): Markup {
  const { homeContacts = [], badges = [], lastMission, wardenCure, afterlight } = profile;
  const isMakerHome = wardenCure === "cured";
  return html`
    <div class="garage-ledger">
      ${isMakerHome && html`<p>His maker is home. Wobbin has someone to stack hands with again.</p>`}
      ${benefits(homeContacts)}
      ${homeContacts.length > 0 ? homeRolesLine(homeContacts) : html`<p>The spare seats are still empty.</p>`}
      ${homeContacts.includes("convoy") && html`<p>Six convoy passengers are safe. One checks in at the garage.</p>`}
      ${lastMissionMarkup(lastMission)}
      ${isMakerHome && afterlightResearch(afterlight === "mapped")}
      ${logMarkup(profile)}${badgeMarkup(badges)}
    </div>`;
}
