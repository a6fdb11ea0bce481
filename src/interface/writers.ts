import { renderIcons } from "./icons";
import type { Markup } from "./markup";

// The HUD is rewritten many times a second: the `IfChanged` writers leave the page alone when it already agrees.

/** Replaces the element's content, and draws its icons. */
export function setMarkup(element: Element, markup: Markup): void {
  element.innerHTML = markup.toString();
  renderIcons(element);
}

/** An element that our own markup is known to hold. */
export function findIn(root: ParentNode, selector: string): HTMLElement {
  const element = root.querySelector<HTMLElement>(selector);
  if (!element) throw new Error(`The page has no ${selector}.`);
  return element;
}

export function setHiddenIfChanged(element: HTMLElement, hidden: boolean): void {
  if (element.hidden !== hidden) element.hidden = hidden;
}

export function setDataIfChanged(element: HTMLElement, key: string, value: string): void {
  if (element.dataset[key] !== value) element.dataset[key] = value;
}

export function setTextIfChanged(element: Element, text: string): void {
  if (element.textContent !== text) element.textContent = text;
}

/** The page rounds what it reads back, so a fraction is compared with what was last written. */
const writtenStyles = new WeakMap<HTMLElement, Map<string, string>>();

/** `property` as the style sheet spells it. */
export function setStyleIfChanged(element: HTMLElement, property: string, value: string): void {
  const written = writtenStyles.get(element) ?? new Map<string, string>();
  if (written.get(property) === value) return;
  writtenStyles.set(element, written.set(property, value));
  element.style.setProperty(property, value);
}

export function setAttributeIfChanged(element: Element, name: string, value: string): void {
  if (element.getAttribute(name) !== value) element.setAttribute(name, value);
}

/** The tooltip and the accessible name. */
export function setLabelIfChanged(element: Element, label: string): void {
  setAttributeIfChanged(element, "title", label);
  setAttributeIfChanged(element, "aria-label", label);
}

export function setDisabledIfChanged(element: Element, disabled: boolean): void {
  if (element.hasAttribute("disabled") !== disabled) element.toggleAttribute("disabled", disabled);
}
