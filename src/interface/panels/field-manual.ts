import { divineRescueConfig, rescueReach } from "../../combat/vehicles/divine-rescue";
import { blessingTiers } from "../../combat/vehicles/vehicles";
import { actionButton } from "../buttons";
import { disclosure } from "../disclosure";
import { iconMarkup } from "../icons";
import { html, type Markup } from "../markup";
import { isPractice } from "../page-state";
import type { GameUi } from "../ui";
import { type ControlTopic, controlGuide } from "./manual/controls";
import { fieldGuide } from "./manual/enemies";
import { signalJournal } from "./manual/journals";
import { rescueFigures, tiers } from "./manual/numbers";
import { groundSupportGuide, quickGuide } from "./manual/quick-reference";
import { topicMarkup } from "./manual/topic";
import {
  afterlightTopic,
  alleyTopic,
  earlyTopics,
  lateTopics,
  loadoutTopic,
  nextStep,
  relayTopic,
  rescueTopics,
} from "./manual/topics";
import { replayIntroButton } from "./replay-intro";

function practiceButton(name: string): Markup {
  if (isPractice()) return actionButton("practice", "RESUME PRACTICE", { icon: "Play" });
  return actionButton("practice", name, { icon: "Gamepad2" });
}

function quickStart(isSimple: boolean): Markup {
  if (!isSimple) return html`<h3>AUTOMATIC SUPPORT / SIMPLE MODE</h3>`;
  // Each step carries its number: the list's own count would start over on every page.
  const steps = quickGuide.map(
    ({ name, detail }, index) => html`<li data-step="${index + 1}"><strong>${name}</strong><p>${detail}</p></li>`,
  );
  return html`<h3>SIMPLE MODE / QUICK START</h3><ol>${steps}</ol>`;
}

function namedParagraphs(rows: readonly { name: string; detail: string }[], mark: string): Markup[] {
  return rows.map(({ name, detail }) => html`<p><strong>${name}${mark}</strong> ${detail}</p>`);
}

function quickReference({ settings, wardenCure }: GameUi): Markup {
  return html`
    <section class="quickstart-guide" aria-label="Gameplay quick reference">
      ${topicMarkup(nextStep)}${quickStart(settings.controlMode === "simple")}
      ${disclosure("Bomb", "Grenades, bombs & ground circles", namedParagraphs(groundSupportGuide, "."))}
      ${earlyTopics.map(topicMarkup)}${wardenCure === "cured" && topicMarkup(afterlightTopic)}${lateTopics.map(topicMarkup)}
    </section>`;
}

/** A section that the pager folds into a topic; what a keyboard does is hidden on touch screens. */
function simpleTopic(icon: string, name: string, text: readonly string[], keyboard?: string): Markup {
  return html`
    <section>
      ${iconMarkup(icon)}<h3>${name}</h3>
      ${text.map((paragraph) => html`<p>${paragraph}</p>`)}
      ${keyboard && html`<p class="keyboard-hint">${keyboard}</p>`}
    </section>`;
}

function earnYourRide(): Markup {
  const { reaches, swept } = rescueFigures;
  return html`
    <section>
      ${iconMarkup("Bike")}<h3>Earn your ride</h3>
      <p>Rides are offered after waves 2, 3 and 4: one at a time, with a full wave between them.</p>
      <p>The blessed bike has ${tiers(blessingTiers, "armor")} armor, by district. Its rays hit for ${tiers(blessingTiers, "rayDamage")}, and every ${tiers(blessingTiers, "pulseCooldown")} s a pulse hits for ${tiers(blessingTiers, "pulseDamage")}.</p>
      <h4>Divine Intervention</h4>
      <p>If its armor or fuel runs out while Rovan rides, lightning cleanses every infected within ${reaches} m, and ${rescueReach.inDanger} m farther at critical health. Two angels then cleanse up to ${swept} more within another ${divineRescueConfig.outerReach} m, heavies first.</p>
      <h4>5-speed de-transitioner</h4>
      <p>One cell takes Rovan through all five gears.</p>
    </section>`;
}

function simpleGuide(): Markup {
  return html`
    <div class="simple-guide">
      ${simpleTopic("Footprints", "Move", ["Drag the stick. Rovan aims, fires and collects by himself."], "Keyboard: WASD or arrows.")}
      ${simpleTopic(
        "Zap",
        "Context action",
        ["The large button is RIDE near a vehicle, EXIT while you ride and 5-SPEED on foot."],
        "Keyboard: Space or E.",
      )}
      ${simpleTopic(
        "Radar",
        "Backup is automatic",
        [
          "Rovan calls backup when crowds or heavy zombies approach. Collect air support during combat to launch it immediately, or open MENU to request a saved gunship or air strike.",
        ],
        "Keyboard: H for gunship, J for air strike.",
      )}
      ${earnYourRide()}
    </div>
    ${practiceButton("TRY IT WITH ROVAN")}`;
}

function controlTopic({ icon, name, key, touch, detail }: ControlTopic): Markup {
  return html`
    <div class="guide-row">
      ${iconMarkup(icon)}
      <div>
        <h3>${name}</h3>
        <kbd>${key}</kbd>
        <p class="guide-touch">${touch}</p>
        ${detail.map((paragraph) => html`<p>${paragraph}</p>`)}
      </div>
    </div>`;
}

function advancedGuide(): Markup {
  return html`
    <p>Rovan's field manual. Practice uses the real controls, with no damage or changes to your saved mission.</p>
    ${practiceButton("TRAIN WITH ROVAN")}
    <div class="control-guide">${controlGuide.map(controlTopic)}</div>
    ${replayIntroButton()}`;
}

/** The content of the Controls tab, topic by topic; the pager shows the titles and opens one at a time. */
export function fieldManual(ui: GameUi): Markup {
  return html`
    ${quickReference(ui)}${rescueTopics.map(topicMarkup)}${ui.memoryJournal()}${topicMarkup(alleyTopic)}
    ${disclosure("Skull", "Special enemies", namedParagraphs(fieldGuide, ":"))}${topicMarkup(relayTopic)}
    ${ui.settings.controlMode === "simple" ? simpleGuide() : advancedGuide()}
    ${actionButton("counterplay", "PRACTICE ENEMY COUNTERS", { icon: "Shield" })}
    ${signalJournal(ui)}
    <section class="rotation-guide">
      ${iconMarkup(loadoutTopic.icon)}<h3>${loadoutTopic.name}</h3>
      ${loadoutTopic.text.map((paragraph) => html`<p>${paragraph}</p>`)}
    </section>`;
}
