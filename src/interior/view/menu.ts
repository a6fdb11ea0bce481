import "./menu.css";
import { ammoHeld } from "../../combat/weapons/loadout";
import type { RunState } from "../../core/run-state";
import { type GameSettings, type SettingsOfType, settingChoices, settingRanges } from "../../core/saves/settings";
import type { InteriorAction } from "../../core/services/breach-view";
import { type WeaponKind, weaponTable } from "../../core/tables";
import { focusInPlace } from "../../interface/focus";
import { renderIcons } from "../../interface/icons";
import { html, type Markup, type MarkupValue } from "../../interface/markup";
import { arsenalImage } from "../../interface/panels/dossiers";
import { defeatFeedbackMarkup } from "../../interface/screens/result";
import { findIn, setDisabledIfChanged, setLabelIfChanged, setMarkup, setTextIfChanged } from "../../interface/writers";
import { touchQuery } from "../../platform/window";
import { carriedWeapons, scopeConfig } from "../combat";
import { buildingName } from "../entrance";
import { scopeZooms } from "../eye";
import type { InteriorStatus } from "../objective";
import { isUpstairs } from "../plan";
import { drawFloorPlan, planSize } from "./floor-plan";

const tabs = ["mission", "loadout", "controls", "look", "audio"] as const;
type MenuTab = (typeof tabs)[number];

/** The scoped rifle is a way to hold the rifle, not a weapon of its own. */
type CarriedKind = WeaponKind | "sniper";
const scopedRifle = { name: "Scoped rifle", damage: scopeConfig.damage, range: scopeConfig.reach } as const;

const touchBindings = {
  "Move / crouch": "Stick / down chevrons",
  "Look up / down / turn": "Swipe view / drag fire",
  "Fire / strike": "Fire control",
  "Precision rifle": "Crosshair / manual fire",
  "Firearm / melee": "Circular arrow / blade",
  Explosives: "Grenade / bomb",
} as const;

const keyboardBindings = {
  "Move / crouch": "W A S D / C",
  "Turn / forward": "Left-right / up-down arrows",
  "Look / elevation": "Mouse / Page Up-Down",
  "Scope / zoom": "F or right-click / Z",
  "Fire / firearm / melee": "Click or Space / Q / V",
  "Menus / reload": "Esc or P / R",
} as const;

function icon(name: string): Markup {
  return html`<i data-operations-icon="${name}"></i>`;
}

function commandButton(action: InteriorAction, iconName: string, text: string): Markup {
  return html`<button type="button" data-breach-action="${action}">${icon(iconName)}<span>${text}</span></button>`;
}

function pairs(values: Record<string, string | number>): Markup {
  const rows = Object.entries(values).map(([name, value]) => html`<div><dt>${name}</dt><dd>${value}</dd></div>`);
  return html`<dl class="operations-pairs">${rows}</dl>`;
}

function checkbox(settings: Readonly<GameSettings>, key: SettingsOfType<boolean>, text: string): Markup {
  return html`
    <label class="setting-row">
      <span>${text}</span>
      <input type="checkbox" data-breach-setting="${key}"${settings[key] && html` checked`}>
      <i class="switch" aria-hidden="true"></i>
    </label>`;
}

function range(settings: Readonly<GameSettings>, key: SettingsOfType<number>, text: string, step: number): Markup {
  const { min, max } = settingRanges[key];
  return html`
    <label class="setting-row">
      <span>${text}</span>
      <input type="range" data-breach-setting="${key}" min="${min}" max="${max}" step="${step}" value="${settings[key]}" aria-label="${text}">
    </label>`;
}

function selector(text: string, attribute: Markup, options: MarkupValue): Markup {
  return html`<label class="setting-row"><span>${text}</span><select ${attribute} aria-label="${text}">${options}</select></label>`;
}

function settingsGrid(rows: MarkupValue): Markup {
  return html`<div class="operations-settings">${rows}</div>`;
}

const frame = html`
  <div class="operations-box">
    <header>
      <div><small>BUILDING OPERATION</small><h2>OPERATIONS</h2></div>
      <button type="button" class="icon-button" data-breach-action="resume">${icon("x")}</button>
    </header>
    <div class="operations-tabs" role="tablist" aria-label="Building menus">
      ${tabs.map((tab) => html`<button type="button" role="tab" id="building-tab-${tab}" data-operations-tab="${tab}" aria-controls="building-page">${tab.toUpperCase()}</button>`)}
    </div>
    <div id="building-page" role="tabpanel"></div>
    <footer>
      ${commandButton("resume", "play", "Resume")}
      ${commandButton("save", "save", "Save")}
      ${commandButton("save-exit", "log-out", "Save & base")}
      ${commandButton("retreat", "arrow-left", "Retreat")}
    </footer>
    <output aria-live="polite"></output>
  </div>`;

/** The pause dialog inside a building. */
export class OperationsMenu {
  tab: MenuTab = "mission";
  position = 0; // of the weapon that the loadout shows
  touch = matchMedia(touchQuery).matches; // which bindings are listed
  private readonly page: HTMLElement;
  private readonly output: HTMLElement;

  constructor(
    readonly root: HTMLElement,
    private readonly run: () => RunState,
    private readonly settings: Readonly<GameSettings>,
    private readonly status: () => Readonly<InteriorStatus>,
    private readonly action: (name: InteriorAction) => void,
    private readonly zoom: () => number,
  ) {
    setMarkup(root, frame);
    this.page = findIn(root, "#building-page");
    this.output = findIn(root, "output");
    root.addEventListener("click", (event) => this.press(event));
    findIn(root, "[role=tablist]").addEventListener("keydown", (event) => this.browseTabs(event));
    this.render();
  }

  /** What is carried, in the order of the weapon table. */
  get loadout(): readonly CarriedKind[] {
    const run = this.run();
    const carried = carriedWeapons(run);
    return run.breach?.interior?.sniperAmmo ? [...carried, "sniper"] : carried;
  }

  show(tab: MenuTab = "mission"): void {
    this.tab = tab;
    if (tab === "loadout") this.position = Math.max(0, this.loadout.indexOf(this.inHand));
    this.render();
  }

  /** The outcome of a save. */
  report(text: string): void {
    setTextIfChanged(this.output, text);
  }

  render(): void {
    const { root, page, tab } = this;
    for (const button of root.querySelectorAll<HTMLElement>("[data-operations-tab]")) {
      const isOpen = button.dataset.operationsTab === tab;
      button.setAttribute("aria-selected", String(isOpen));
      button.tabIndex = isOpen ? 0 : -1;
    }
    page.setAttribute("aria-labelledby", `building-tab-${tab}`);
    page.dataset.page = tab === "mission" && this.hasFailed ? "defeat" : tab;
    setMarkup(page, this.pages[tab]());
    const zoomSelector = page.querySelector<HTMLSelectElement>("[data-breach-zoom]");
    if (zoomSelector) zoomSelector.value = String(this.zoom());
    renderIcons(root, "data-operations-icon");
    this.update();
  }

  /** What changes while the dialog is open. */
  update(): void {
    const { root, hasFailed, settings } = this;
    setTextIfChanged(findIn(root, "h2"), hasFailed ? "REGROUP AT CHECKPOINT" : "OPERATIONS");
    for (const button of root.querySelectorAll("[data-breach-action=resume]")) {
      setLabelIfChanged(button, hasFailed ? "Retry checkpoint" : "Resume mission");
      const text = button.querySelector("span");
      if (text) setTextIfChanged(text, hasFailed ? "Retry" : "Resume");
    }
    setDisabledIfChanged(findIn(root, "[data-breach-action=retreat]"), hasFailed);
    const control = root.querySelector(".operations-explosives");
    if (control) {
      const isSimple = settings.controlMode === "simple";
      setTextIfChanged(control, isSimple ? "CROWD EXPLOSIVES / AUTOMATIC" : "EXPLOSIVES / MANUAL");
    }
    if (this.tab === "mission" && !hasFailed) this.updateMission();
  }

  private get hasFailed(): boolean {
    return this.run().breach?.interior?.failed === true;
  }

  private get inHand(): CarriedKind {
    const { breach, player } = this.run();
    return breach?.interior?.scope ? "sniper" : player.weapon;
  }

  private updateMission(): void {
    const { page } = this;
    const run = this.run();
    const interior = run.breach?.interior;
    const plan = page.querySelector("canvas")?.getContext("2d");
    if (!interior || !plan) return;
    const status = this.status();
    const floor = isUpstairs(interior.y) ? "UPPER FLOOR" : "GROUND FLOOR";
    setTextIfChanged(findIn(page, "h3"), status.title);
    setTextIfChanged(findIn(page, ".operations-status"), status.status);
    setTextIfChanged(findIn(page, ".operations-floor"), `${floor} / ${status.direction} / ${status.distance}m`);
    drawFloorPlan(plan, run, interior, status.next);
  }

  private press({ target }: Event): void {
    const control =
      target instanceof Element &&
      target.closest<HTMLElement>("[data-operations-tab], [data-loadout-step], [data-equip], [data-control-device]");
    if (!control) return;
    const { operationsTab, loadoutStep, equip, controlDevice } = control.dataset;
    if (operationsTab) {
      this.show(tabs.find((tab) => tab === operationsTab));
      return;
    }
    if (loadoutStep) {
      const count = this.loadout.length;
      this.position = (this.position + Number(loadoutStep) + count) % count;
    } else if (equip) this.action(`equip:${equip}`);
    else this.touch = controlDevice === "touch";
    this.render();
    this.refocus(control.dataset);
  }

  /** The page is new, and so is the button that was pressed. */
  private refocus({ loadoutStep, controlDevice }: DOMStringMap): void {
    const pressed = loadoutStep ? `[data-loadout-step="${loadoutStep}"]` : `[data-control-device="${controlDevice}"]`;
    focusInPlace(this.page.querySelector<HTMLElement>(pressed) ?? this.tabButton);
  }

  private get tabButton(): HTMLElement {
    return findIn(this.root, `#building-tab-${this.tab}`);
  }

  private browseTabs(event: KeyboardEvent): void {
    const open = tabs.indexOf(this.tab);
    const goals: Partial<Record<string, number>> = {
      ArrowLeft: open - 1,
      ArrowRight: (open + 1) % tabs.length,
      Home: 0,
      End: -1,
    };
    const tab = tabs.at(goals[event.key] ?? Number.NaN);
    if (goals[event.key] === undefined || !tab) return;
    event.preventDefault();
    event.stopPropagation();
    this.show(tab);
    focusInPlace(this.tabButton);
  }

  private readonly pages: Record<MenuTab, () => Markup> = {
    mission: () => this.missionPage(),
    loadout: () => this.loadoutPage(),
    controls: () => this.controlsPage(),
    look: () => this.lookPage(),
    audio: () => this.audioPage(),
  };

  private missionPage(): Markup {
    const run = this.run();
    const { breach } = run;
    if (!breach?.interior) return html``;
    if (this.hasFailed) return defeatFeedbackMarkup(run);
    const remaining = breach.interior.enemies.filter(({ hp, sector }) => hp > 0 && !sector).length;
    return html`
      <figure>
        <canvas width="${planSize.width}" height="${planSize.height}" role="img" aria-label="Current floor plan, Rovan, route and objective"></canvas>
        <figcaption>ROVAN / MINT ROUTE / GOLD OBJECTIVE</figcaption>
      </figure>
      <div class="operations-text">
        <small>${buildingName(breach)}</small>
        <h3></h3>
        <p class="operations-status"></p>
        <p class="operations-floor"></p>
        ${pairs({ "Infected remaining": remaining, "Street operation": "HELD" })}
      </div>`;
  }

  private amountOf(kind: CarriedKind): string | number {
    const run = this.run();
    if (kind === "sniper") return run.breach?.interior?.sniperAmmo ?? 0;
    return kind === "rifle" ? "UNLIMITED" : ammoHeld(run, kind);
  }

  private loadoutPage(): Markup {
    const { loadout } = this;
    this.position %= loadout.length;
    const kind = loadout[this.position];
    const isScoped = kind === "sniper";
    const weapon = isScoped ? "rifle" : kind;
    const { name, damage, range: reach } = isScoped ? scopedRifle : weaponTable[weapon];
    const isEquipped = kind === this.inHand;
    return html`
      <figure><img src="${arsenalImage(weapon)}" alt="${name}" width="960" height="600"></figure>
      <div class="operations-text">
        <h3>${name}</h3>
        ${pairs({ [weaponTable[weapon].melee ? "Strikes / fuel" : "Rounds"]: this.amountOf(kind), Attack: damage, Range: `${reach} m` })}
        <div class="operations-browser">
          <button type="button" class="icon-button" data-loadout-step="-1" title="Previous carried weapon" aria-label="Previous carried weapon">${icon("chevron-left")}</button>
          <span>${this.position + 1} / ${loadout.length}</span>
          <button type="button" class="icon-button" data-loadout-step="1" title="Next carried weapon" aria-label="Next carried weapon">${icon("chevron-right")}</button>
        </div>
        <button type="button" data-equip="${kind}"${isEquipped && html` disabled`}>${isEquipped ? "Equipped" : isScoped ? "Equip scope" : "Equip"}</button>
      </div>`;
  }

  private controlsPage(): Markup {
    const { settings, touch } = this;
    const device = (name: string, text: string, isCurrent: boolean) =>
      html`<button type="button" data-control-device="${name}" aria-pressed="${String(isCurrent)}">${text}</button>`;
    const modes = settingChoices.controlMode.map(
      (mode) =>
        html`<option value="${mode}"${mode === settings.controlMode && html` selected`}>${mode === "simple" ? "Simple" : "Advanced"}</option>`,
    );
    return html`
      <div class="operations-text">
        <div class="button-row">${device("keyboard", "Keyboard", !touch)}${device("touch", "Touch", touch)}</div>
        ${pairs(touch ? touchBindings : keyboardBindings)}
      </div>
      ${settingsGrid([
        selector("Controls", html`data-breach-setting="controlMode"`, modes),
        checkbox(settings, "autoAim", "Aim assist"),
        checkbox(settings, "autoFire", "Automatic fire"),
        checkbox(settings, "leftHanded", "Left-handed"),
        checkbox(settings, "haptics", "Vibration"),
        html`<p class="operations-explosives"></p>`,
      ])}`;
  }

  private lookPage(): Markup {
    const { settings } = this;
    const zooms = scopeZooms.map((zoom) => html`<option value="${zoom}">${zoom}x</option>`);
    return settingsGrid([
      range(settings, "fpsSensitivity", "Look sensitivity", 0.1),
      range(settings, "fpsFov", "Field of view", 1),
      checkbox(settings, "fpsBob", "Camera movement"),
      checkbox(settings, "reducedMotion", "Reduced motion"),
      checkbox(settings, "dialogueCaptions", "Captions"),
      selector("Scope zoom", html`data-breach-zoom`, zooms),
    ]);
  }

  private audioPage(): Markup {
    const { settings } = this;
    const volumeStep = 0.05;
    return settingsGrid([
      checkbox(settings, "sound", "Sound"),
      range(settings, "volume", "Master volume", volumeStep),
      range(settings, "effectsVolume", "Effects", volumeStep),
      range(settings, "voiceVolume", "Voices", volumeStep),
      range(settings, "musicVolume", "Music", volumeStep),
      checkbox(settings, "dialogueCaptions", "Captions"),
    ]);
  }
}
