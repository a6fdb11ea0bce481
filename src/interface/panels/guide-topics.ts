import { html } from "../markup";
import { findIn } from "../writers";
import { elementOf, pageIcon } from "./page-parts";

const topics = ".guide-row, .rotation-guide, .simple-guide > section";

/** Turns every topic with a heading into a disclosure, so that only its icon and title take room on the page. */
export function foldGuideTopics(panel: Element): void {
  for (const topic of panel.querySelectorAll(topics)) {
    const heading = topic.querySelector("h3");
    if (!heading) continue;
    const details = elementOf(html`
      <details class="field-notes field-intel guide-topic">
        <summary><span>${heading.textContent}</span>${pageIcon("chevron-down")}</summary>
        <div class="guide-topic-body"></div>
      </details>`);
    const icon = topic.querySelector("svg");
    if (icon) findIn(details, "summary").prepend(icon);
    heading.remove();
    const content = [...topic.children].flatMap((child) => (child.matches("div") ? [...child.childNodes] : [child]));
    findIn(details, ".guide-topic-body").append(...content);
    topic.replaceWith(details);
  }
}
