import { signalTexts } from "../../../combat/companion/companion-reactions";
import { streetRecords } from "../../../core/progress/street-records";
import { campaignSummary } from "../../../missions/warden/campaign";
import { wardenCureMessage } from "../../../missions/warden/cure";
import { recoveryHelpText } from "../../../missions/warden/recovery";
import { researchConfig } from "../../../missions/warden/research";
import { treatmentMessage } from "../../../missions/warden/treatment";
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

const jammerStage = 2;
const wardenStage = 3;

function signalStatus({ wardenCure, wardenRecovery, wobbinDecoded }: GameUi): string {
  if (wardenCure === "cured") return "Stack hands. His maker is himself again.";
  if (wardenRecovery === "evacuated") return "Stack hands. His maker made it home.";
  return signalTexts[wobbinDecoded] ?? signalTexts[0];
}

/** What the search for the Warden needs next, outside a campaign. */
function wardenNext({ wardenArchive, wardenTreatment, wardenRecovery, wardenCure }: GameUi): string {
  if (wardenRecovery === "evacuated") return wardenCureMessage(wardenCure === "cured");
  if (wardenTreatment === "prepared") return recoveryHelpText();
  if (wardenArchive === "decoded") return treatmentMessage(wardenTreatment);
  if (wardenArchive === "carrying") {
    return `Research secured. Find the violet uplink from wave 2; hold it clear for ${researchConfig.uplinkSeconds} seconds.`;
  }
  return "From wave 2, recover the violet research case on foot. Then secure its uplink. Use Required Missions & Rewards to track the route.";
}

/** Wobbin's signal as far as it is decoded, and where it leads. */
export function signalJournal(ui: GameUi): Markup {
  const { wobbinDecoded, wardenCampaign } = ui;
  const text = [
    html`<p>${signalStatus(ui)}</p>`,
    html`<p>Wobbin is a friend who goes his own way. He is not the rescue relay's drone. He turns up for short visits, and fights with lasers, shocks and ramming. He needs no button and no supplies.</p>`,
    html`<p>His visits help translate his signal, and the translation carries over between missions.</p>`,
    wobbinDecoded >= jammerStage &&
      html`<p>He now jams signals: once a visit, he can break up to three flanking orders nearby. It costs him two attacks and some battery. Blue-white arcs mark the lost links.</p>`,
    wardenCampaign
      ? html`<p>${campaignSummary(wardenCampaign)}</p>`
      : wobbinDecoded >= wardenStage && html`<p>${wardenNext(ui)}</p>`,
  ];
  return disclosure("Bot", "Wobbin / Signal fragments", text, undefined, "wobbin-journal");
}
