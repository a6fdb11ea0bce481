import { actionButton, primaryButton } from "../buttons";
import { html, type Markup } from "../markup";
import type { GameUi } from "../ui";

function confirmSheet(question: string, consequence: string, confirm: Markup): Markup {
  return html`
    <section class="panel confirm-sheet" role="alertdialog" aria-modal="true" aria-label="${question}">
      <h2>${question}</h2>
      <p>${consequence}</p>
      <div class="button-row">${confirm}${actionButton("cancel-restart", "CANCEL")}</div>
    </section>`;
}

export function restartConfirm(this: GameUi): void {
  this.showDialog(
    confirmSheet(
      "RESTART MISSION?",
      "This mission restarts. Story discoveries and rescued allies stay. For a completely fresh story, return to base and choose NEW GAME.",
      primaryButton("restart", "RESTART", { icon: "RotateCcw" }),
    ),
  );
  this.focusModal();
}

export function newGameConfirm(this: GameUi): void {
  this.showDialog(
    confirmSheet(
      "START A NEW GAME?",
      "This erases the saved run, best score, districts, badges and story on this device.",
      primaryButton("new-game", "NEW GAME", { icon: "RotateCcw", value: "confirmed" }),
    ),
  );
  this.armAfterPause(); // a double tap on NEW GAME must not answer the question
  this.focusModal('[data-action="cancel-restart"]');
}
