import { renderIcons } from "../icons";
import { html, type Markup } from "../markup";
import { findIn, setMarkup } from "../writers";

export function pageIcon(name: "chevron-left" | "chevron-right" | "chevron-down" | "arrow-left" | "x"): Markup {
  return html`<i data-page-icon="${name}"></i>`;
}

/** The markup's outer element with its icons drawn, not yet in the page. */
export function elementOf(markup: Markup): HTMLElement {
  const holder = document.createElement("div");
  setMarkup(holder, markup);
  renderIcons(holder, "data-page-icon");
  return findIn(holder, "*");
}
