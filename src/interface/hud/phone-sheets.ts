import { iconButton, primaryButton } from "../buttons";
import { html, type Markup } from "../markup";
import type { GameUi } from "../ui";
import { findIn } from "../writers";
import { brushOf, mapSize } from "./map-figures";

function sheet(className: string, title: string, closeLabel: string, content: Markup): Markup {
  return html`
    <section class="panel phone-sheet ${className}" role="dialog" aria-label="${title}" aria-modal="true">
      <header class="menu-title"><h2>${title.toUpperCase()}</h2>${iconButton("resume", "X", closeLabel)}</header>
      ${content}${primaryButton("resume", "RESUME", { icon: "Play" })}
    </section>`;
}

function showMapSheet(ui: GameUi): void {
  const content = html`
    <canvas width="${mapSize}" height="${mapSize}" role="img" aria-label="Current district map"></canvas>
    <div class="map-legend phone-large-legend"></div>`;
  ui.showDialog(sheet("phone-tactical-map", "Tactical map", "Close map and resume", content));
  brushOf(findIn(ui.modal, "canvas")).drawImage(brushOf(ui.el("minimap")).canvas, 0, 0);
  const legend = findIn(ui.modal, ".map-legend");
  for (const entry of findIn(ui.root, ".map-panel .map-legend").children) legend.append(entry.cloneNode(true));
  for (const entry of legend.children) entry.removeAttribute("id");
}

/** All that the tracker knows, also the lines for which a phone has no room. */
function showObjectiveSheet(ui: GameUi): void {
  const line = (id: string) => !ui.el(id).hidden && ui.el(id).textContent;
  const reward = line("rescue-reward");
  const bar = ui.el("rescue-progress");
  const content = html`
    <section class="phone-objective-brief" aria-label="Current objective" data-marker="${ui.el("rescue-guide").dataset.marker}">
      <p class="eyebrow">${line("objective-category")}</p>
      <h3>${line("rescue-title")}</h3>
      <p>${line("rescue-detail")}</p>
      ${reward && html`<small>${reward}</small>`}
      ${!bar.hidden && html`<progress max="1" value="${bar.getAttribute("value")}" aria-label="${bar.getAttribute("aria-label")}"></progress>`}
    </section>`;
  ui.showDialog(sheet("phone-objective-sheet", "Current objective", "Close objective and resume", content));
}

/** Takes the place of the pause screen. */
export function showPhoneSheet(this: GameUi, kind: "phone-map" | "phone-objective"): void {
  if (kind === "phone-map") showMapSheet(this);
  else showObjectiveSheet(this);
  this.focusModal(".primary-button");
}
