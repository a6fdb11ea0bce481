import { weaponTable } from "../../core/tables";
import { isPhoneApp } from "../../platform/phone-bridge";
import { iconButton } from "../buttons";
import { iconMarkup } from "../icons";
import { html, type Markup } from "../markup";
import { backdropPicture, wardenPicture } from "../pictures";
import { mapSize } from "./map-figures";

// biome-ignore format: one row for each
const abilities = [
  { action: "transitioner", key: "F", label: weaponTable.transitioner.name, icon: "Zap", caption: "5-SPEED", countId: "cells-count", count: 3 },
  { action: "grenade", key: "G", label: "Throw grenade", icon: "CircleDashed", caption: "GRENADE", countId: "grenade-count", count: 4 },
  { action: "bomb", key: "B", label: "Plant bomb", icon: "Bomb", caption: "BOMB", countId: "bomb-count", count: 2 },
  { action: "helicopter", key: "H", label: "Call helicopter", icon: "Radar", caption: "GUNSHIP", countId: "heli-count", count: 2 },
  { action: "plane", key: "J", label: "Call air strike", icon: "Plane", caption: "AIR STRIKE", countId: "plane-count", count: 1 },
];

const mapDescription =
  "Tactical minimap: white arrow Rovan, orange circle survivor, amber rectangle convoy, green square evacuation, yellow diamond radio relay, blue cross trauma kit, white cross Warden cure";

const arrow = iconMarkup("ArrowRight");

const topBar = html`
  <header class="top-hud">
    <div class="brand">
      ${iconMarkup("Activity")}
      <div><strong>WRACKFEN <span>HYPERLASH</span></strong><small>DEM-T / CONTAINMENT LOST</small></div>
    </div>
    <div class="wave-readout">
      <strong id="wave-name">WAVE 01</strong><span id="wave-counter">0 / 40</span>
      <div class="track"><i id="wave-fill"></i></div>
      <small id="district-label">RIVERSIDE</small>
      <small id="air-status" hidden><span id="field-status-text"></span><span id="relay-direction" hidden>${arrow}</span></small>
    </div>
    <div class="top-actions">
      <div class="time-block"><strong id="clock">00:00</strong><small id="total-kills">0 ELIMINATED</small></div>
      ${!isPhoneApp && iconButton("phone-app", "Download", "Get the phone app: Android and iPhone", "phone-install")}
      ${iconButton("sound", "Volume2", "Toggle sound")}
      ${iconButton("pause", "Pause", "Pause")}
      ${iconButton("settings", "Settings", "Settings")}
    </div>
  </header>`;

function meter(prefix: string, now: number, maximum: number): Markup {
  return html`
    <strong id="${prefix}-value">${now} / ${maximum}</strong>
    <div id="${prefix}-meter" class="track" role="progressbar" aria-labelledby="${prefix}-label"
      aria-valuemin="0" aria-valuemax="${maximum}" aria-valuenow="${now}"><i id="${prefix}-fill"></i></div>`;
}

const vitals = html`
  <aside class="vitals" aria-label="Survival status">
    <div class="survivor-name"><i class="status-dot"></i><strong>ROVAN</strong><small>DEM-T +</small></div>
    <div id="hp-row" class="vital-row">
      ${iconMarkup("HeartPulse", "on-foot")}${iconMarkup("ShieldHalf", "mounted")}<span id="hp-label">HP</span>
      <span id="divine-status" hidden>${iconMarkup("Zap")}<span id="divine-count"></span></span>
      ${meter("hp", 100, 100)}
    </div>
    <div id="shield-row" class="vital-row">
      ${iconMarkup("Shield", "on-foot")}${iconMarkup("Fuel", "mounted")}<span id="shield-label">SHIELD</span>
      ${meter("shield", 50, 75)}
    </div>
  </aside>`;

const mapPanel = html`
  <aside class="map-panel" aria-label="Tactical map">
    <div class="map-title">${iconMarkup("MapPin")}<span>SECTOR <span id="sector-number">01</span></span><small>LIVE</small></div>
    <canvas id="minimap" width="${mapSize}" height="${mapSize}" role="img" aria-label="${mapDescription}"></canvas>
    <div class="map-legend">
      <span data-map="rovan">${iconMarkup("Navigation2")}Rovan</span>
      <span data-map="survivor" id="map-survivor">${iconMarkup("Circle")}Survivor</span>
      <span data-map="convoy" id="map-convoy" hidden>${iconMarkup("Truck")}Convoy</span>
      <span data-map="cure" id="map-cure" hidden>${iconMarkup("Plus")}Cure link</span>
      <span data-map="evac" id="map-evac">${iconMarkup("Square")}Evac</span>
      <span data-map="relay" id="map-relay">${iconMarkup("Diamond")}Relay</span>
    </div>
    ${iconButton("phone-map", "Expand", "Expand tactical map", "phone-map-toggle")}
  </aside>`;

const tracker = html`
  <aside id="rescue-guide" aria-label="Tracked side quest" hidden>
    <header>
      ${iconMarkup("HeartHandshake")}<span id="objective-category">SIDE QUEST</span>
      <strong id="rescue-distance"></strong><span id="rescue-direction">${arrow}</span>
    </header>
    <div role="status" aria-live="polite" aria-atomic="true"><strong id="rescue-title"></strong><p id="rescue-detail"></p></div>
    <progress id="rescue-progress" max="1" value="0" aria-label="Objective progress" hidden></progress>
    <small id="rescue-reward" hidden></small>
    ${iconButton("phone-objective", "ChevronRight", "View current objective and rewards", "phone-objective-toggle")}
  </aside>`;

const messages = html`
  <div class="hud-messages">
    <div id="boss-hud" hidden>
      ${iconMarkup("Skull")}<strong id="boss-title">THE CYCLER</strong>
      <span id="boss-bearing" aria-hidden="true" hidden>${arrow}</span><span id="boss-value"></span>
      <div class="track"><i id="boss-fill"></i></div>
    </div>
    <div class="hud-cards">
      <aside id="kill-reward" role="status" aria-live="polite" aria-atomic="true" hidden>
        <span>POWER UP</span><strong id="kill-count"></strong><b id="kill-prize"></b><small id="kill-next"></small>
      </aside>
      <aside id="warden-arrival" role="status" hidden>
        ${wardenPicture("The ice-blue-eyed Warden")}<strong>THE WARDEN</strong><small>COMMANDING THE HORDE</small>
      </aside>
    </div>
    <aside id="divine-cue" role="status" hidden>
      <strong>DIVINE INTERVENTION</strong><span id="divine-line">TIME IS SLOWING</span>
      <em id="divine-voice" hidden></em><i aria-hidden="true"></i>
    </aside>
    <div class="hud-line"><div id="wave-banner" aria-live="polite"></div><div id="toast" role="status"></div></div>
    <div id="combat-caption" role="status" hidden><strong id="caption-speaker"></strong> <span id="caption-line"></span></div>
  </div>
  <div id="warden-contact" hidden>
    <span id="warden-arrow" class="warden-arrow">${arrow}</span><strong>WARDEN</strong><small id="warden-distance"></small>
  </div>`;

const loadout = html`
  <div class="loadout">
    <div class="weapon-heading"><span id="weapon-rarity">STANDARD ISSUE</span><span id="weapon-ammo">UNLIMITED</span></div>
    <div class="weapon-main">
      <button type="button" id="weapon-icon" data-action="cycle-weapon" title="Next weapon" aria-label="Next weapon">${iconMarkup("Crosshair")}</button>
      <div><strong id="weapon-name">ASSAULT RIFLE</strong><small id="weapon-detail">5.56 / AUTOMATIC</small></div>
      ${iconButton("secondary", "Slice", "Equip chainsaw", "weapon-switch")}
    </div>
    <div id="transition-track">${[1, 2, 3, 4, 5].map((gear) => html`<span data-gear="${gear}">${gear}</span>`)}</div>
  </div>`;

function abilityButton({ action, key, label, icon, caption, countId, count }: (typeof abilities)[number]): Markup {
  return html`
    <button type="button" id="${action}-button" class="ability${action === "transitioner" && " legendary"}" data-action="${action}" data-key="${key}" title="${label}" aria-label="${label}">
      ${iconMarkup(icon)}<span>${caption}</span><b id="${countId}">${count}</b>
    </button>`;
}

const controls = html`
  <div class="left-controls">
    <div id="move-stick" class="stick" aria-label="Move"><div class="stick-ring"></div><div class="stick-knob"></div></div>
  </div>
  ${loadout}
  <nav class="ability-bar" aria-label="Combat abilities">${abilities.map(abilityButton)}</nav>
  <div class="right-controls">
    <button type="button" id="dodge-button" class="dodge-button" data-action="dodge" data-key="SPACE" title="Dodge" aria-label="Dodge">${iconMarkup("ChevronsRight")}<b id="dodge-count"></b></button>
    <div id="aim-stick" class="stick aim-stick" aria-label="Aim and fire">
      <div class="stick-ring"></div><div class="stick-knob">${iconMarkup("Crosshair")}</div>
    </div>
    <button type="button" id="fire-button" aria-label="Fire">${iconMarkup("Crosshair")}</button>
  </div>
  <button type="button" id="vehicle-action" class="vehicle-action" data-action="vehicle" hidden>${iconMarkup("Bot")}<span>ENTER EXO SUIT</span></button>
  <button type="button" id="simple-action" data-action="context" aria-label="Activate 5-speed de-transitioner">${iconMarkup("Zap")}<span>5-SPEED</span></button>`;

const phoneStock = html`
  <div id="phone-stock" aria-label="Automatic support reserves" hidden>
    <span>${iconMarkup("CircleDashed")}<b id="phone-grenades"></b></span>
    <span>${iconMarkup("Bomb")}<b id="phone-bombs"></b></span>
    <span>${iconMarkup("Radar")}<b id="phone-heli"></b></span>
    <span>${iconMarkup("Plane")}<b id="phone-plane"></b></span>
  </div>`;

/** Everything in `#ui`, as it stands before the first refresh. */
export const hudMarkup = html`
  <div class="hero-backdrop" aria-hidden="true">${backdropPicture}</div>
  <div id="damage-vignette"></div>
  ${topBar}<div class="hud-status">${vitals}${tracker}</div>${mapPanel}${messages}${controls}
  <aside id="rovan-coach" aria-live="polite" hidden></aside>
  <div id="modal-layer"></div>
  ${phoneStock}
  <div id="save-status" role="status" hidden>SAVING UNAVAILABLE</div>
  <div id="graphics-status" role="alert" hidden>
    <strong>GRAPHICS INTERRUPTED</strong><span>Mission paused. Waiting for graphics recovery.</span>
  </div>`;
