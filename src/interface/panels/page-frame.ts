import { canTakeFocus, focusInPlace } from "../focus";
import { html } from "../markup";
import { findIn, setDisabledIfChanged, setTextIfChanged } from "../writers";
import { foldGuideTopics } from "./guide-topics";
import { elementOf, pageIcon } from "./page-parts";

const slack = 1; // px by which a page may exceed the body

const headParts =
  ".menu-title, .arsenal-header, .field-tabs, .deployment-top, .eyebrow, header, h2, .community-panel > nav, .community-status";
const footParts = `.field-footer, .upgrade-footer, .deployment-actions, .deployment-bottom, .result-menu > .button-row,
  button.primary-button:is([data-action="resume"], [data-action="restart"], [data-action="next-district"])`;
/** Their children are paged instead of themselves. */
const groups = `[role="tabpanel"], .field-scroll, .quickstart-guide, .control-guide, .simple-guide, .guide-topic-body,
  .story-chapters, .story-entries, .upgrade-options, .community-content, .community-form, .community-table,
  .mission-status, .mission-recap, .garage-ledger, .garage-allies, ul, ol, table, tbody`;
/** Paged like a group only where no page holds all of it. */
const keptTogether = ".pause-controls";
const unpaged = "[hidden], .community-trap, .sr-only, script, thead";

const turnByKey: Partial<Record<string, number>> = { ArrowLeft: -1, ArrowRight: 1 };

const barMarkup = html`
  <nav class="menu-pager" aria-label="Menu pages">
    <button type="button" data-page="previous" aria-label="Previous page" title="Previous page">${pageIcon("chevron-left")}</button>
    <span role="status" aria-live="polite"></span>
    <button type="button" data-page="next" aria-label="Next page" title="Next page">${pageIcon("chevron-right")}</button>
  </nav>`;

/** One panel, rebuilt into head, body, pager bar and foot, whose body shows a page of whole blocks at a time. */
export class MenuPageFrame {
  current = 0; // the page shown
  private readonly body = elementOf(html`<div class="fitted-body"></div>`);
  private readonly nav = elementOf(barMarkup);
  private readonly previous = findIn(this.nav, '[data-page="previous"]');
  private readonly next = findIn(this.nav, '[data-page="next"]');
  private readonly ownedHidden = new Set<Element>();
  private leaves: Element[] = [];
  private containers: Element[] = [];
  private pages: Element[][] = [[]];
  private validating = false;

  constructor(
    private readonly panel: HTMLElement,
    notify: () => void,
  ) {
    this.build();
    this.previous.addEventListener("click", () => this.show(this.current - 1, true));
    this.next.addEventListener("click", () => this.show(this.current + 1, true));
    panel.addEventListener("keydown", (event) => this.turnWithKey(event));
    panel.addEventListener("invalid", (event) => this.showInvalid(event), true);
    this.body.addEventListener("load", notify, true);
  }

  /** Cuts the pages anew. In view stays the block that began the shown page, or the field that is written in. */
  refresh(): void {
    const focused = this.focusedElement();
    const kept = focused?.matches("input, textarea") ? focused : this.pages[this.current].at(0);
    this.restore();
    this.leaves = [];
    this.containers = [];
    this.collect(this.body);
    this.letScroll(false);
    const { classList } = this.panel;
    classList.remove("several-pages"); // some panels hide the bar of a single page, which then has more room
    classList.toggle("several-pages", this.leaves.length > 1 && this.overflows());
    this.pages = this.cutPages();
    this.show(kept ? this.pageOf(kept) : 0);
    if (focused) this.returnFocus(focused);
  }

  /** Shows again what this frame hid, and nothing else. */
  restore(): void {
    for (const element of this.ownedHidden) this.hide(element, false);
  }

  private build(): void {
    const { panel, body } = this;
    const focused = this.focusedElement(); // moving an element takes its focus away
    const head = elementOf(html`<div class="fitted-head"></div>`);
    const foot = elementOf(html`<div class="fitted-foot"></div>`);
    foldGuideTopics(panel);
    // Sorted before any is moved: some are known by their parent.
    const heading = [...panel.children].filter((child) => child.matches(headParts));
    const footing = [...panel.children].filter((child) => child.matches(footParts));
    foot.append(...footing);
    head.append(...heading);
    body.append(...panel.childNodes);
    panel.append(head, body, this.nav, foot);
    panel.classList.add("fitted-menu");
    panel.tabIndex = -1;
    if (focused) this.returnFocus(focused);
  }

  private collect(parent: Element): void {
    for (const child of parent.children) {
      if (child.matches(unpaged)) continue;
      if (child.matches(groups) || (child.matches(keptTogether) && child.clientHeight > this.body.clientHeight)) {
        child.classList.add("page-group");
        this.containers.push(child);
        this.collect(child);
      } else {
        this.leaves.push(child);
      }
    }
  }

  /** Every page takes as many blocks as fit, and at least one. */
  private cutPages(): Element[][] {
    const pages: Element[][] = [];
    let start = 0;
    let length = this.leaves.length;
    do {
      const end = this.findPageEnd(start, start + length + 1);
      pages.push(this.leaves.slice(start, end));
      length = end - start;
      start = end;
    } while (start < this.leaves.length);
    return pages;
  }

  /** Each try lays the page out anew: a little more than the page before held, then half of what is left open. */
  private findPageEnd(start: number, firstTry: number): number {
    let fitting = start + 1;
    let tooFar = this.leaves.length + 1;
    for (let end = Math.min(firstTry, this.leaves.length); fitting < end; end = (fitting + tooFar) >> 1) {
      for (const [place, leaf] of this.leaves.entries()) this.hide(leaf, place < start || place >= end);
      if (this.overflows()) tooFar = end;
      else fitting = end;
    }
    return fitting;
  }

  show(index: number, focus = false): void {
    const last = this.pages.length - 1;
    this.current = Math.max(0, Math.min(index, last));
    const page = this.pages[this.current];
    for (const leaf of this.leaves) this.hide(leaf, !page.includes(leaf));
    for (const group of this.containers) this.hide(group, !page.some((leaf) => group.contains(leaf)));
    this.letScroll(this.overflows());
    setTextIfChanged(findIn(this.nav, "span"), `${this.current + 1} / ${last + 1}`);
    setDisabledIfChanged(this.previous, this.current === 0);
    setDisabledIfChanged(this.next, this.current === last);
    if (focus) this.focusBar();
  }

  private hide(element: Element, hidden: boolean): void {
    if (hidden && !element.hasAttribute("hidden")) {
      element.toggleAttribute("hidden", true);
      this.ownedHidden.add(element);
    } else if (!hidden && this.ownedHidden.delete(element)) {
      element.removeAttribute("hidden");
    }
  }

  private overflows(): boolean {
    return this.body.scrollHeight > this.body.clientHeight + slack;
  }

  /** For a block that is taller than a page all by itself; the keyboard can then reach the body to scroll it. */
  private letScroll(scrolls: boolean): void {
    this.body.classList.toggle("oversize", scrolls);
    if (scrolls) this.body.tabIndex = 0;
    else this.body.removeAttribute("tabindex");
  }

  /** -1 for what is on no page; where the block itself has been cut up, the page on which it begins. */
  private pageOf(node: Node): number {
    return this.pages.findIndex((page) => page.some((leaf) => leaf.contains(node) || node.contains(leaf)));
  }

  private turnWithKey(event: KeyboardEvent): void {
    const turn = turnByKey[event.key];
    if (!event.altKey || !turn) return;
    event.preventDefault();
    event.stopPropagation();
    this.show(this.current + turn, true);
  }

  /** A form reports all its invalid fields in one burst; the first one counts. */
  private showInvalid({ target }: Event): void {
    if (this.validating || !(target instanceof Node)) return;
    this.validating = true;
    // A microtask would come between the reports of a pressed button.
    setTimeout(() => {
      this.validating = false;
    }, 0);
    const index = this.pageOf(target);
    if (index >= 0) this.show(index);
  }

  private focusedElement(): HTMLElement | undefined {
    const focused = document.activeElement;
    return focused instanceof HTMLElement && this.panel.contains(focused) ? focused : undefined;
  }

  /** When the element has gone to another page, the bar takes over, so that the keyboard keeps its place. */
  private returnFocus(element: HTMLElement): void {
    if (canTakeFocus(element)) focusInPlace(element);
    if (document.activeElement !== element || !canTakeFocus(element)) this.focusBar();
  }

  private focusBar(): void {
    focusInPlace([this.next, this.previous].find(canTakeFocus) ?? this.panel);
  }
}
