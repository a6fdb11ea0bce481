import { renderIcons } from "./icons";
import type { Markup } from "./markup";

// The HUD is rewritten many times a second: the `IfChanged` writers leave the page alone when it already agrees.

/** What each element was last told, since the page may say otherwise: it rounds styles, and a translating browser has its own words. */
const told = new WeakMap<Element, Map<string, string>>();

function isNews(element: Element, subject: string, value: string): boolean {
  const known = told.get(element) ?? new Map<string, string>();
  if (known.get(subject) === value) return false;
  told.set(element, known.set(subject, value));
  return true;
}

/** Replaces the element's content, and draws its icons. */
export function setMarkup(element: Element, markup: Markup): void {
  told.get(element)?.delete("text");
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

/** Answers whether it did. */
export function setTextIfChanged(element: Element, text: string): boolean {
  if (!isNews(element, "text", text) || element.textContent === text) return false;
  element.textContent = text;
  return true;
}

/** `property` as the style sheet spells it. */
export function setStyleIfChanged(element: HTMLElement, property: string, value: string): void {
  if (isNews(element, `style ${property}`, value)) element.style.setProperty(property, value);
}

export function setAttributeIfChanged(element: Element, name: string, value: string): void {
  if (isNews(element, name, value) && element.getAttribute(name) !== value) element.setAttribute(name, value);
}

/** The tooltip and the accessible name. */
export function setLabelIfChanged(element: Element, label: string): void {
  setAttributeIfChanged(element, "title", label);
  setAttributeIfChanged(element, "aria-label", label);
}

export function setDisabledIfChanged(element: Element, disabled: boolean): void {
  if (element.hasAttribute("disabled") !== disabled) element.toggleAttribute("disabled", disabled);
}
