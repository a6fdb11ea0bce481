import { fieldKits, hasKit, isKitId } from "../../combat/weapons/kits";
import { weaponRankLine, weaponRanks } from "../../combat/weapons/loadout";
import type { RunPhase, RunState } from "../../core/run-state";
import { isWeaponKind, type VehicleKind, vehicleTable, type WeaponKind, weaponTable } from "../../core/tables";
import { actionButton } from "../buttons";
import { renderIcons } from "../icons";
import { html, type Markup } from "../markup";
import type { GameUi } from "../ui";
import { findIn, setAttributeIfChanged, setMarkup, setTextIfChanged } from "../writers";
import { equipmentNote, vehicleDossier, vehicleOrder, weaponDossier, wireDossierTabs } from "./dossiers";

type Category = "weapons" | "vehicles";

const weaponOrder = Object.keys(weaponTable)
  .filter(isWeaponKind)
  .sort((a, b) => weaponRanks[b] - weaponRanks[a]);
const stepByKey: Partial<Record<string, number>> = { ArrowLeft: -1, ArrowRight: 1 };

function icon(name: "x" | "chevron-left" | "chevron-right"): Markup {
  return html`<i data-equipment-icon="${name}"></i>`;
}

const browserMarkup = html`
  <section class="equipment-reader equipment-browser" role="dialog" aria-modal="true" aria-label="Armoury">
    <header>
      <nav aria-label="Equipment category">
        <button type="button" data-category="weapons" aria-pressed="true">WEAPONS</button>
        <button type="button" data-category="vehicles" aria-pressed="false">VEHICLES</button>
      </nav>
      <button type="button" class="icon-button" data-action="close-panel" aria-label="Close armoury" title="Close armoury">${icon("x")}</button>
    </header>
    <div class="equipment-browser-item"></div>
    <footer class="equipment-browser-footer">
      <nav aria-label="Browse equipment">
        <button type="button" class="icon-button" data-browse="-1" aria-label="Previous equipment" title="Previous equipment">${icon("chevron-left")}</button>
        <span role="status"></span>
        <button type="button" class="icon-button" data-browse="1" aria-label="Next equipment" title="Next equipment">${icon("chevron-right")}</button>
      </nav>
    </footer>
  </section>`;

/** Shows every weapon and vehicle, one at a time; without a run, nothing is equipped or installed. */
class EquipmentBrowser {
  private readonly host: HTMLElement;
  private readonly item: HTMLElement;
  private category: Category = "weapons";
  private readonly positions: Record<Category, number>;

  constructor(
    layer: HTMLElement,
    private readonly run?: RunState,
    private readonly district = 0,
  ) {
    this.positions = { weapons: run ? weaponOrder.indexOf(run.player.weapon) : 0, vehicles: 0 };
    setMarkup(layer, browserMarkup);
    renderIcons(layer, "data-equipment-icon");
    this.host = findIn(layer, ".equipment-browser");
    this.item = findIn(layer, ".equipment-browser-item");
    this.host.addEventListener("click", (event) => this.press(event));
    this.host.addEventListener("keydown", (event) => this.browseWithKey(event));
    this.render();
  }

  private press({ target }: Event): void {
    if (!(target instanceof HTMLElement)) return;
    const { category, browse } = target.dataset;
    if (browse) this.browse(Number(browse));
    if (category !== "weapons" && category !== "vehicles") return;
    this.category = category;
    for (const button of this.host.querySelectorAll("[data-category]")) {
      setAttributeIfChanged(button, "aria-pressed", String(button === target));
    }
    this.render();
  }

  private browseWithKey(event: KeyboardEvent): void {
    const step = stepByKey[event.key];
    if (!step || (event.target instanceof Element && event.target.closest('[role="tablist"]'))) return;
    event.preventDefault();
    event.stopPropagation();
    this.browse(step);
  }

  private get ids(): readonly (WeaponKind | VehicleKind)[] {
    return this.category === "weapons" ? weaponOrder : vehicleOrder;
  }

  private browse(step: number): void {
    const count = this.ids.length;
    this.positions[this.category] = (this.positions[this.category] + step + count) % count;
    this.render();
  }

  private render(): void {
    const position = this.positions[this.category];
    if (this.category === "weapons") this.showWeapon(weaponOrder[position]);
    else this.showVehicle(vehicleOrder[position]);
    wireDossierTabs(this.item);
    setTextIfChanged(findIn(this.host, '[role="status"]'), `${position + 1} / ${this.ids.length}`);
  }

  private showWeapon(kind: WeaponKind): void {
    delete this.item.dataset.vehicle;
    this.item.dataset.weapon = kind;
    setMarkup(this.item, html`<h2>${weaponTable[kind].name}</h2>${weaponDossier(kind)}`);
    if (this.run?.player.weapon === kind) {
      setMarkup(findIn(this.item, "figcaption"), html`${weaponRankLine(kind)} <b>/ EQUIPPED</b>`);
    }
    const kits = Object.keys(fieldKits)
      .filter(isKitId)
      .filter((id) => fieldKits[id].weapon === kind);
    if (kits.length === 0) return;
    const notes = kits.map((id) => {
      const { title, text, detail } = fieldKits[id];
      const state = this.run && hasKit(this.run, id) ? "INSTALLED" : "FIELD KIT";
      return equipmentNote(`${state} / ${title}`, `${text} ${detail}`);
    });
    setMarkup(findIn(this.item, '[data-equipment-page="2"]'), html`${notes}`);
  }

  private showVehicle(kind: VehicleKind): void {
    delete this.item.dataset.weapon;
    this.item.dataset.vehicle = kind;
    const district = this.run?.district ?? this.district;
    setMarkup(this.item, html`<h2>${vehicleTable[kind].name}</h2>${vehicleDossier(kind, district)}`);
  }
}

export function showArmory(this: GameUi, phase: RunPhase, run: RunState): void {
  this.releasePanels();
  this.clearTransient();
  this.returnPhase = phase;
  this.armoryOpen = true;
  this.showDialog(html``);
  new EquipmentBrowser(this.modal, phase === "ready" ? undefined : run, this.selectedDistrict);
  this.focusModal();
}

/** Offers to fight on with the weapon in reserve. */
export function armoryReserve(this: GameUi, weapon: WeaponKind, ammo: number, enabled: boolean): void {
  const { icon: weaponIcon, name } = weaponTable[weapon];
  const content = html`<span>Reserve: ${name}<small>${ammo < 0 ? "Unlimited" : `${ammo} remaining`}</small></span>`;
  const button = actionButton("equip-reserve", content, { icon: weaponIcon, disabled: !enabled || ammo === 0 });
  const footer = findIn(this.modal, ".equipment-browser-footer");
  footer.insertAdjacentHTML("beforeend", button.toString());
  renderIcons(footer);
}
