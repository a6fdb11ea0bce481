import "./hud.css";
import { angleDifference, bearingTo } from "../../core/geometry";
import type { InteriorAction, InteriorHudService } from "../../core/services/breach-view";
import { enemyKindTable, weaponTable } from "../../core/tables";
import { focusInPlace } from "../../interface/focus";
import { deepenEdge } from "../../interface/hud/red-edge";
import { renderIcons } from "../../interface/icons";
import { html, type Markup } from "../../interface/markup";
import { hideBrokenPictures } from "../../interface/pictures";
import {
  findIn,
  setAttributeIfChanged,
  setDataIfChanged,
  setDisabledIfChanged,
  setHiddenIfChanged,
  setLabelIfChanged,
  setMarkup,
  setStyleIfChanged,
  setTextIfChanged,
} from "../../interface/writers";
import type { BreachView } from "../breach-view";
import { canReload, chestHeight, grazing, isOnlyChoice, isReloading, magazineSize } from "../combat";
import { buildingName } from "../entrance";
import { type InteriorStatus, interiorStatus } from "../objective";
import { distance3, interiorExit } from "../plan";
import { buildingTargets, exitConfig, type InteriorState } from "../record";
import { InteriorInput, letterOf } from "./input";
import { OperationsMenu } from "./menu";

const mils = 13; // of each of the scope's rows
const wound = { opacity: 0.7, fades: 0.8 } as const; // s

interface HudButton {
  action: InteriorAction | "fire";
  icon: string;
  label: string;
  word?: string;
  stocked?: true;
}

// biome-ignore format: one row for each
const combatButtons: readonly HudButton[] = [
  { action: "reload", icon: "refresh-cw", word: "RELOAD", label: "Reload" },
  { action: "scope", icon: "crosshair", word: "SCOPE", label: "Scoped rifle" },
  { action: "weapon", icon: "rotate-ccw", word: "FIREARM", label: "Cycle firearm" },
  { action: "melee", icon: "sword", word: "MELEE", label: "Cycle close-combat weapon" },
  { action: "grenade", icon: "circle-dashed", word: "GRENADE", label: "Throw grenade", stocked: true },
  { action: "bomb", icon: "bomb", word: "BOMB", label: "Place or detonate bomb", stocked: true },
  { action: "crouch", icon: "chevrons-down", word: "CROUCH", label: "Crouch / stand (C)" },
];

function icon(name: string): Markup {
  return html`<i data-breach-icon="${name}"></i>`;
}

function hudButton({ action, icon: name, label, word, stocked }: HudButton, className = ""): Markup {
  return html`
    <button type="button" class="${className}" data-breach-action="${action}" data-key="${letterOf(action)}" title="${label}" aria-label="${label}">
      ${icon(name)}${word && html`<span>${word}</span>`}${stocked && html`<b class="breach-stock"></b>`}
    </button>`;
}

const milRow = html`<div class="breach-mils">${Array.from({ length: mils }, () => html`<i></i>`)}</div>`;

function hudMarkup(subtitle: string, name: string): Markup {
  return html`
    <div class="breach-look" aria-hidden="true"></div>
    <header class="breach-status"><small>${subtitle}</small><strong>${name}</strong><span class="breach-vitals"></span></header>
    <div class="breach-corner">
      <button type="button" data-breach-action="pause" title="Building menus (P / Escape)" aria-label="Building menus" aria-keyshortcuts="P Escape Tab">${icon("menu")}<span>MENU</span></button>
      <span class="breach-ammo"></span>
    </div>
    <div class="breach-reticle" aria-hidden="true"><i></i></div>
    <div class="breach-hit" aria-hidden="true" hidden>×</div>
    <div class="breach-scope" hidden>
      <div class="breach-optic">${milRow}${milRow}<b></b><output class="breach-range" aria-live="off"></output></div>
      <div class="breach-scope-info"><span></span>${hudButton({ action: "zoom", icon: "plus", label: "Change scope zoom" })}</div>
    </div>
    <aside class="breach-order">
      <div class="breach-route">${icon("arrow-up")}<span></span></div>
      <strong></strong>
      <p class="breach-objective-state" aria-live="polite"></p>
      <progress max="1" value="0" hidden></progress>
      <p class="breach-hint" aria-live="polite"></p>
    </aside>
    <nav class="breach-actions" aria-label="Combat">${combatButtons.map((button) => hudButton(button))}</nav>
    <div class="breach-stick" role="group" aria-label="Move"><i></i></div>
    ${hudButton({ action: "fire", icon: "crosshair", word: "FIRE", label: "Fire" }, "breach-fire")}
    <button type="button" class="breach-use" data-breach-action="use" data-key="${letterOf("use")}" hidden>${icon("arrow-right")}<span></span></button>
    <div class="breach-pause" role="dialog" aria-modal="true" aria-label="Building operations" hidden></div>`;
}

/** The controls and read-outs over the interior's picture. From `show` on it hides the street's interface. */
export class InteriorHud implements InteriorHudService {
  readonly root = document.createElement("section");
  readonly menu: OperationsMenu;
  private readonly input: InteriorInput;
  private readonly listening = new AbortController();
  private readonly cache = new Map<string, HTMLElement>();
  private vitality = 0; // health and shield at the last refresh
  private struckAt = Number.NEGATIVE_INFINITY; // by the interior's clock

  constructor(readonly view: BreachView) {
    const { root } = this;
    const { run, host } = view;
    if (!run.breach) throw new Error("The hero is in no building");
    const name = buildingName(run.breach);
    root.className = "breach-hud";
    root.setAttribute("aria-label", `${name} first-person mission`);
    root.dataset.look = "drag";
    root.hidden = true;
    hideBrokenPictures(root);
    setMarkup(root, hudMarkup(buildingTargets[run.district].subtitle, name));
    document.body.append(root);
    const dialog = this.el(".breach-pause");
    this.menu = new OperationsMenu(
      dialog,
      () => view.run,
      host.settings,
      () => this.status,
      (action) => view.action(action),
      () => view.scopeZoom,
    );
    renderIcons(root, "data-breach-icon");
    this.input = new InteriorInput(view, {
      root,
      dialog,
      onSetting: () => this.applySettings(),
      signal: this.listening.signal,
    });
  }

  show(): void {
    this.root.hidden = false;
    document.body.dataset.breach = "true";
    if (this.view.paused) this.openMenu();
  }

  openMenu(): void {
    const { root } = this.menu;
    const hasFallen = this.view.interior?.failed;
    // Whoever goes on firing, by mouse, finger or key, must not retry before he has seen why he fell.
    if (hasFallen && root.hidden) this.input.armAfterPause();
    if (root.hidden) this.report(""); // a page that hides pauses again, and must not wipe what the first pause said
    this.menu.show();
    this.refreshPause();
    focusInPlace(root.querySelector<HTMLElement>(hasFallen ? ".defeat-feedback" : "[data-breach-action=resume]"));
  }

  report(text: string): void {
    this.menu.report(text);
  }

  caption(text = "", speaker = ""): void {
    const { root } = this;
    let caption = root.querySelector<HTMLElement>(".breach-caption");
    if (!caption) {
      caption = document.createElement("p");
      caption.className = "breach-caption";
      caption.setAttribute("aria-live", "polite");
      root.append(caption);
    }
    setDataIfChanged(caption, "speaker", speaker);
    setTextIfChanged(caption, text);
  }

  releasePointer(): void {
    this.input.releasePointer();
  }

  dispose(): void {
    this.listening.abort();
    this.root.remove();
    document.body.removeAttribute("data-breach");
  }

  refresh(): void {
    const { interior } = this.view;
    if (!interior) return;
    this.refreshReadouts(interior);
    this.refreshOrder(interior);
    this.refreshScope(interior);
    this.refreshButtons(interior);
    this.refreshPause();
  }

  private get status(): InteriorStatus {
    const { run, routePoint, soughtCase } = this.view;
    return interiorStatus(run, routePoint, soughtCase);
  }

  private el(selector: string): HTMLElement {
    const element = this.cache.get(selector) ?? findIn(this.root, selector);
    this.cache.set(selector, element);
    return element;
  }

  private text(selector: string, text: string): void {
    setTextIfChanged(this.el(selector), text);
  }

  private shown(selector: string, shown: boolean): void {
    setHiddenIfChanged(this.el(selector), !shown);
  }

  private applySettings(): void {
    const { host } = this.view;
    if (!host.settings.dialogueCaptions) this.caption();
    host.saveSettings();
    host.audio.update();
    this.refresh();
  }

  private refreshReadouts(interior: InteriorState): void {
    const { scope, sniperAmmo, clip } = interior;
    const { run, hitIn, hitText, host } = this.view;
    const { hp, shield, weapon, ammo } = run.player;
    setDataIfChanged(this.root, "handed", host.settings.leftHanded ? "left" : "right");
    setDataIfChanged(this.root, "reduced", String(host.settings.reducedMotion));
    this.text(".breach-vitals", `HP ${Math.ceil(hp)}  /  SHIELD ${Math.ceil(shield)}  /  ${run.kills} KILLS`);
    this.reddenEdge(hp + shield, interior);

    const { short, melee } = weaponTable[weapon];
    const inClip = Math.min(clip, ammo < 0 ? magazineSize : ammo);
    const rounds = melee ? String(ammo) : `${inClip} / ${ammo < 0 ? "UNLIMITED" : ammo}`;
    this.text(
      ".breach-ammo",
      scope ? `SCOPED RIFLE / ${sniperAmmo}` : `${short} / ${isReloading(weapon, interior) ? "RELOADING" : rounds}`,
    );
    this.shown(".breach-hit", hitIn > 0);
    setDataIfChanged(this.root, "hit", hitText.toLowerCase());
  }

  private reddenEdge(vitality: number, interior: InteriorState): void {
    const { clock, yaw } = interior;
    if (vitality < this.vitality) this.struckAt = clock;
    this.vitality = vitality;
    if (clock < this.struckAt) this.struckAt = Number.NEGATIVE_INFINITY; // a retry has set the clock back
    const since = clock - this.struckAt;
    const isFresh = since < wound.fades && !this.view.paused;
    setStyleIfChanged(this.root, "--redness", String(isFresh ? wound.opacity * (1 - since / wound.fades) : 0));
    const { attacker } = this.view;
    if (!isFresh || !attacker) return;
    // Ahead is up and behind is down, also while the hero turns.
    const toTheLeft = angleDifference(bearingTo(interior, attacker), yaw + Math.PI);
    deepenEdge(this.root, -Math.sin(toTheLeft), -Math.cos(toTheLeft));
  }

  private refreshOrder(interior: InteriorState): void {
    const { view } = this;
    const { title, direction, distance, floor, turn, status, progress } = this.status;
    this.text(".breach-order strong", title);
    this.text(".breach-route span", `${direction} / ${distance}m / ${floor}`);
    setStyleIfChanged(this.el(".breach-route .icon"), "rotate", `${turn.toFixed(2)}rad`);
    this.text(".breach-objective-state", status);
    this.text(".breach-hint", view.hint);

    this.shown(".breach-order progress", interior.work > 0);
    setAttributeIfChanged(this.el(".breach-order progress"), "value", String(progress));

    this.shown(".breach-use", !view.paused && distance3(interior, interiorExit) <= exitConfig.reach);
    this.text(".breach-use span", interior.secured ? "Return to street" : "Leave building");
  }

  private refreshScope({ scope, sniperAmmo, cooldown, reload }: InteriorState): void {
    this.shown(".breach-scope", scope);
    this.shown(".breach-reticle", !scope);
    if (!scope) return;
    this.text(".breach-range", this.rangeReading());
    const state = cooldown > 0 || reload > 0 ? "CYCLING BOLT" : "READY";
    this.text(".breach-scope-info span", `${this.view.scopeZoom}x / ${sniperAmmo} ROUNDS / ${state}`);
  }

  /** The metres to who is aimed at, unless a wall is in between. */
  private rangeReading(): string {
    const { view } = this;
    if (view.hitIn > 0) return view.hitText;
    const target = view.targetEnemy();
    if (!target) return "-- m";
    const { origin, direction } = view.ray();
    const chest = { x: target.x, y: target.height + chestHeight, z: target.z };
    const distance = distance3(origin, chest);
    const slack = grazing.perSize * enemyKindTable[target.kind].size;
    const isClear = view.wallHit(origin, direction, distance) >= distance - slack;
    return isClear ? `${Math.round(distance)} m` : "-- m";
  }

  private refreshButtons(interior: InteriorState): void {
    const { scope, sniperAmmo, mines } = interior;
    const { stance, run } = this.view;
    const { grenade, bombs } = run.player;
    const rifle = this.button("scope");
    setAttributeIfChanged(rifle, "aria-pressed", String(scope));
    const rounds = `Scoped rifle / ${sniperAmmo} precision rounds / F or right-click`;
    setAttributeIfChanged(rifle, "title", sniperAmmo > 0 ? rounds : "Locate scoped rifle case");

    const isLoaded = !canReload(run, interior);
    setDisabledIfChanged(this.button("reload"), isLoaded);
    setDisabledIfChanged(this.button("weapon"), isLoaded && isOnlyChoice(run, false)); // taken anew, a gun is full
    setDisabledIfChanged(this.button("melee"), isOnlyChoice(run, true));

    const crouch = this.button("crouch");
    setAttributeIfChanged(crouch, "aria-pressed", String(stance.crouched));
    setLabelIfChanged(crouch, stance.crouched ? "Stand (C)" : "Crouch (C)");
    this.text(".breach-actions [data-breach-action=crouch] span", stance.crouched ? "STAND" : "CROUCH");

    this.stock("grenade", grenade, `Throw grenade / ${grenade} remaining`);
    const bombLabel = mines.length > 0 ? "Detonate placed bombs" : `Place bomb / ${bombs} remaining`;
    this.stock("bomb", mines.length || bombs, bombLabel);
    // The hero stands on it, and the last one's count stays the same.
    setAttributeIfChanged(this.button("bomb"), "aria-pressed", String(mines.length > 0));
  }

  private button(action: InteriorAction): HTMLElement {
    return this.el(`.breach-actions [data-breach-action=${action}]`);
  }

  private stock(action: InteriorAction, count: number, label: string): void {
    const button = this.button(action);
    this.text(`.breach-actions [data-breach-action=${action}] .breach-stock`, String(count));
    setLabelIfChanged(button, label);
    setDisabledIfChanged(button, count === 0);
  }

  private refreshPause(): void {
    const { root, menu, view } = this;
    const { paused } = view;
    setDataIfChanged(document.body, "phase", view.run.phase); // the street's keys go by it
    setHiddenIfChanged(menu.root, !paused);
    for (const part of root.children) {
      if (part !== menu.root && part.hasAttribute("inert") !== paused) part.toggleAttribute("inert", paused);
    }
    if (paused) menu.update();
  }
}
