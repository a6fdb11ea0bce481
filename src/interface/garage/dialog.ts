import { peopleRescued } from "../../core/progress/home-contacts";
import type { PlayerProfile } from "../../core/progress/profile";
import { recordIds } from "../../core/progress/street-records";
import type { RunPhase } from "../../core/run-state";
import { isMotionReduced } from "../../platform/window";
import { actionButton, iconButton } from "../buttons";
import { disclosure } from "../disclosure";
import { html, type Markup } from "../markup";
import { fetchPanel, type OwnedPanel } from "../panels/on-demand";
import type { GameUi } from "../ui";
import { findIn, setAttributeIfChanged, setMarkup } from "../writers";
import { garageLedger } from "./ledger";

export type GarageFocus = "room" | "bench" | "map";

/** The live room in the garage's dialog. */
export interface GarageRoom extends OwnedPanel {
  setFocus(focus: GarageFocus): void;
  diagnostics(): { geometries: number; textures: number; drawCalls: number; elapsed: number; figures: string[] };
}

const views = [
  { focus: "room", label: "ROOM", icon: "Users" },
  { focus: "bench", label: "WOBBIN", icon: "Bot" },
  { focus: "map", label: "MAP", icon: "MapPin" },
] as const satisfies readonly { focus: GarageFocus; label: string; icon: string }[];

function wardenLine({ wardenCure, wardenRecovery }: PlayerProfile): string {
  if (wardenCure === "cured") return "WARDEN / CURED";
  return wardenRecovery === "evacuated" ? "WARDEN / IN TREATMENT" : "WARDEN / SIGNAL UNKNOWN";
}

export function garageMarkup(profile: PlayerProfile): Markup {
  const { homeContacts = [], memories = [] } = profile;
  return html`
    <section class="living-garage" role="dialog" aria-modal="true" aria-label="The garage">
      <header>
        <div><p class="eyebrow">BETWEEN MISSIONS</p><h2>THE GARAGE</h2></div>
        ${iconButton("close-panel", "X", "Return to deployment")}
      </header>
      <div class="garage-stage"></div>
      <footer>
        <nav aria-label="Garage views">
          ${views.map(({ focus, label, icon }) => actionButton(`garage-${focus}`, label, { icon, pressed: false }))}
        </nav>
        <p class="garage-register">
          <span>${peopleRescued(homeContacts)} PEOPLE SAFE</span>
          <span>${memories.length} / ${recordIds.length} RECORDS</span>
          <span>${wardenLine(profile)}</span>
        </p>
        ${disclosure("ClipboardList", "RESIDENTS & LAST MISSION", garageLedger(profile))}
      </footer>
    </section>`;
}

export function showGarage(this: GameUi, phase: RunPhase, profile: PlayerProfile): void {
  this.releasePanels();
  this.clearTransient();
  this.returnPhase = phase;
  this.storyOpen = true;
  this.showDialog(garageMarkup(profile));
  this.garageFocus("room");
  this.focusModal();
  const stage = findIn(this.modal, ".garage-stage");
  const showFallback = () => {
    setMarkup(
      stage,
      html`<p>The garage view is unavailable on this device. Your residents and mission record are below.</p>`,
    );
  };
  fetchPanel(
    this,
    () => import("./diorama"),
    ({ GarageDiorama }) => {
      try {
        const { settings } = this;
        this.garage = new GarageDiorama(stage, profile, isMotionReduced(settings), settings.quality === "low");
        this.garage.setFocus(chosenView(this));
      } catch (error) {
        console.warn("The garage's room can't be drawn.", error);
        showFallback();
      }
    },
    showFallback,
  );
}

/** The view may be chosen before the room is there. */
function chosenView({ modal }: GameUi): GarageFocus {
  const pressed = modal.querySelector<HTMLElement>('.living-garage nav [aria-pressed="true"]')?.dataset.action;
  return views.find(({ focus }) => pressed === `garage-${focus}`)?.focus ?? "room";
}

export function garageFocus(this: GameUi, focus: GarageFocus): void {
  this.garage?.setFocus(focus);
  for (const button of this.modal.querySelectorAll<HTMLElement>(".living-garage nav button")) {
    const chosen = button.dataset.action === `garage-${focus}`;
    button.classList.toggle("selected", chosen);
    setAttributeIfChanged(button, "aria-pressed", String(chosen));
  }
}

export function disposeGarage(this: GameUi): void {
  this.garage?.dispose();
  this.garage = undefined;
}
