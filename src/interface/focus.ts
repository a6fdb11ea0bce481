const focusable =
  ':is(button, input, select, textarea, summary, a[href], audio[controls], [tabindex="0"]):not(:disabled)';

/** False for what lies on another menu page, behind a reader, or is switched off. */
export function canTakeFocus(element: Element): boolean {
  return element.getClientRects().length > 0 && !element.matches(":disabled, [inert], [inert] *");
}

export function focusInPlace(element: HTMLElement | null | undefined): void {
  element?.focus({ preventScroll: true });
}

/** Keeps a press of Tab going round inside `dialog`, and fetches a focus that lies outside it. */
export function trapFocus(dialog: Element, event: KeyboardEvent): void {
  const controls = [...dialog.querySelectorAll<HTMLElement>(focusable)].filter(canTakeFocus);
  const focused = document.activeElement;
  const ahead = event.shiftKey ? Node.DOCUMENT_POSITION_PRECEDING : Node.DOCUMENT_POSITION_FOLLOWING;
  const isAhead = (control: Element) => Boolean(focused && focused.compareDocumentPosition(control) & ahead);
  if (dialog.contains(focused) && controls.some(isAhead)) return;
  event.preventDefault();
  focusInPlace(controls.at(event.shiftKey ? -1 : 0));
}
