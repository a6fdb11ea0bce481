import { streetRecords } from "../../../core/street-records";
import { disclosure } from "../../disclosure";
import { html, type Markup } from "../../markup";
import type { GameUi } from "../../ui";

/** The papers from before the outbreak that have been found, in the run or in an earlier one. */
export function memoryJournal(this: GameUi): Markup {
  const found = streetRecords.filter(({ id }) => this.memories.includes(id));
  const content = found.map(
    ({ id, title, issuer, text }) => html`
      <section data-memory="${id}"><h3>${title}</h3><small>${issuer}</small><p>${text}</p></section>`,
  );
  return disclosure(
    "BookOpen",
    `Before the outbreak / ${found.length} of ${streetRecords.length}`,
    found.length > 0
      ? content
      : html`<p>No records recovered yet. Velloran and Quarro left traces of life before the outbreak.</p>`,
  );
}
