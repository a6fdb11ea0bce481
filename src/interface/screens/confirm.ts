import type { DeployAction } from "../../core/commands/actions";
import { actionButton, primaryButton } from "../buttons";
import { html, type Markup } from "../markup";
import type { GameUi } from "../ui";

interface Question {
  question: string;
  consequence: string;
  confirm: Markup;
  /** The button that takes the focus; without one, the first. */
  focus?: string;
}

function ask(ui: GameUi, { question, consequence, confirm, focus }: Question): void {
  ui.showDialog(html`
    <section class="panel confirm-sheet" role="alertdialog" aria-modal="true" aria-label="${question}">
      <h2>${question}</h2>
      <p>${consequence}</p>
      <div class="button-row">${confirm}${actionButton("cancel-restart", "CANCEL")}</div>
    </section>`);
  ui.armAfterPause({ isFight: false }); // whoever goes on tapping the button that asks must not answer the question
  ui.focusModal(focus);
}

const cancelButton = '[data-action="cancel-restart"]';

export function restartConfirm(this: GameUi): void {
  ask(this, {
    question: "RESTART MISSION?",
    consequence:
      "This mission restarts. Story discoveries and rescued allies stay. For a completely fresh story, return to base and choose NEW GAME.",
    confirm: primaryButton("restart", "RESTART", { icon: "RotateCcw" }),
  });
}

export function newGameConfirm(this: GameUi): void {
  ask(this, {
    question: "START A NEW GAME?",
    consequence: "This erases the saved run, districts, badges, rescued allies and story on this device.",
    confirm: primaryButton("new-game", "NEW GAME", { icon: "RotateCcw", value: "confirmed" }),
    focus: cancelButton,
  });
}

export function deployConfirm(this: GameUi, order: DeployAction): void {
  ask(this, {
    question: "START A NEW MISSION?",
    consequence: "This replaces the saved run on this device. Story discoveries and rescued allies stay.",
    confirm: primaryButton(order, "DEPLOY", { icon: "Play", value: "confirmed" }),
    focus: cancelButton,
  });
}
