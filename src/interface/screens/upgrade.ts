import { offeredVehicles, vehicleArmor } from "../../combat/vehicles/vehicles";
import { fieldKits, isKitId, type KitId, offeredKits } from "../../combat/weapons/kits";
import type { RunState } from "../../core/run-state";
import {
  isVehicleKind,
  type PowerUpChoice,
  type PowerUpId,
  type VehicleKind,
  vehicleTable,
  weaponTable,
} from "../../core/tables";
import type { MarkerId } from "../../missions/framework";
import { actionButton } from "../buttons";
import { iconMarkup, vehicleIcon } from "../icons";
import { html, type Markup } from "../markup";
import type { GameUi } from "../ui";
import { findIn, setMarkup } from "../writers";
import { stageLine } from "./stage-line";
import { offeredUpgrades, upgradePreview, waveBonusText, waveClearedDispatch } from "./upgrade-preview";

const cardColors = { kit: "#91dacd", vehicle: "#fff1b8" } as const;
const arrow = iconMarkup("ArrowRight");

/** What a card with a list shows of the entry that is chosen: above the list, and below it. */
interface Offer {
  head: Markup;
  terms: Markup;
}

function cardHead(icon: string, kind: string, title: string): Markup {
  return html`<span class="card-head">${iconMarkup(icon)}<small>${kind}</small><strong>${title}</strong></span>`;
}

function upgradeComparison(run: RunState, id: PowerUpId): Markup {
  const { rows, note } = upgradePreview(run, id);
  const lines = rows.map(
    ({ label, before, after }) =>
      html`<span class="comparison-row"><span>${label}</span> <s>${before}</s> <i aria-hidden="true">→</i> <b>${after}</b></span>`,
  );
  return html`<span class="upgrade-comparison">${lines}</span><small class="card-note">${note}</small>`;
}

function upgradeCard(run: RunState, { id, title, icon, color }: PowerUpChoice): Markup {
  return html`
    <button type="button" class="upgrade-card" data-action="upgrade" data-value="${id}" style="--upgrade-color: ${color}">
      ${cardHead(icon, "FIELD UPGRADE", title)}${upgradeComparison(run, id)}<span class="card-action">EQUIP${arrow}</span>
    </button>`;
}

function offerTerms(text: string, detail: string, verb: string, value: string, label: string): Markup {
  return html`
    <p class="card-text">${text}</p><small class="card-note">${detail}</small>
    ${actionButton("upgrade", html`${verb}${arrow}`, { value, label, className: "card-action" })}`;
}

function kitOffer(id: KitId): Offer {
  const { icon, title, text, detail } = fieldKits[id];
  return {
    head: cardHead(icon, "ONE KIT PER GUN / THIS DISTRICT", title),
    terms: offerTerms(text, detail, "INSTALL", `kit:${id}`, `Install ${title}`),
  };
}

function vehicleOffer(kind: VehicleKind, district: number): Offer {
  const { name, duration, detail } = vehicleTable[kind];
  const stats = `${vehicleArmor(kind, district)} ARMOR / ${duration}s POWER`;
  return {
    head: cardHead(vehicleIcon(kind), "ONE-USE FIELD UPGRADE", "REQUISITION"),
    terms: offerTerms(stats, detail, "REQUISITION", `vehicle:${kind}`, `Requisition ${name}`),
  };
}

function offerCard(kind: keyof typeof cardColors, list: Markup, { head, terms }: Offer): Markup {
  return html`
    <div class="upgrade-card ${kind}-card" style="--upgrade-color: ${cardColors[kind]}">
      <div class="offer-head">${head}</div>${list}<div class="offer-terms">${terms}</div>
    </div>`;
}

function kitCard(run: RunState): Markup | undefined {
  const kits = offeredKits(run);
  if (kits.length === 0) return;
  const entries = kits.map((id) => {
    const { weapon, title } = fieldKits[id];
    return html`<option value="${id}">${weaponTable[weapon].short}: ${title}</option>`;
  });
  return offerCard("kit", html`<select data-weapon-kit aria-label="Weapon kit">${entries}</select>`, kitOffer(kits[0]));
}

function vehicleCard(run: RunState): Markup | undefined {
  const kinds = offeredVehicles(run);
  if (kinds.length === 0) return;
  const entries = kinds.map((kind) => html`<option value="${kind}">${vehicleTable[kind].name}</option>`);
  const list = html`<select data-vehicle-upgrade aria-label="Vehicle upgrade">${entries}</select>`;
  return offerCard("vehicle", list, vehicleOffer(kinds[0], run.district));
}

/** The list itself stays, and so keeps the focus. */
function showOffer(card: HTMLElement, { head, terms }: Offer): void {
  setMarkup(findIn(card, ".offer-head"), head);
  setMarkup(findIn(card, ".offer-terms"), terms);
}

export function chooseKit(ui: GameUi, id: string): void {
  if (isKitId(id)) showOffer(findIn(ui.modal, ".kit-card"), kitOffer(id));
}

export function chooseVehicle(ui: GameUi, kind: string): void {
  if (isVehicleKind(kind)) showOffer(findIn(ui.modal, ".vehicle-card"), vehicleOffer(kind, ui.selectedDistrict));
}

export function upgradeScreen(run: RunState, leadsTo?: MarkerId): Markup {
  const [first, second, third] = offeredUpgrades(run.wave).map((choice) => upgradeCard(run, choice));
  return html`
    <section class="upgrade-menu" tabindex="-1" aria-labelledby="upgrade-title">
      <header>
        <p class="eyebrow">WAVE 0${run.wave + 1} COMPLETE</p>${stageLine(run)}
        <h2 id="upgrade-title">CHOOSE YOUR EDGE.</h2>
        <p class="wave-dispatch">${iconMarkup("Radio")}${waveClearedDispatch(run, leadsTo)}</p>
      </header>
      <div class="upgrade-options">${first}${kitCard(run) ?? second}${vehicleCard(run) ?? third}</div>
      <footer class="upgrade-footer"><span>${waveBonusText()}</span><strong>WAVE ${run.wave + 2} INCOMING</strong></footer>
    </section>`;
}
