import { focusInPlace, trapFocus } from "../focus";
import { html, type Markup } from "../markup";
import { findIn } from "../writers";
import { MenuPageFrame } from "./page-frame";
import { elementOf, pageIcon } from "./page-parts";

const pagedPanels = ".pause-menu, .result-menu, .field-menu, .story-menu, .community-panel, .fitted-reader";

/** A disclosure's content, lent to a small dialog of its own. */
interface Reader {
  panel: HTMLElement;
  details: HTMLDetailsElement;
  nodes: Node[];
  summary: HTMLElement; // takes the focus back
  behind: Element[]; // inert while the reader is open
}

function readerMarkup(title: string): Markup {
  return html`
    <section class="panel fitted-reader" role="dialog" aria-modal="true" aria-label="${title}">
      <header class="menu-title">
        <h2>${title}</h2>
        <button type="button" class="icon-button" aria-label="Close field notes" title="Close field notes">${pageIcon("x")}</button>
      </header>
      <footer class="field-footer reader-return">
        <button type="button" aria-label="Back to guide">${pageIcon("arrow-left")}BACK</button>
      </footer>
    </section>`;
}

function nameOf(panel: Element): string {
  return panel.getAttribute("aria-label") ?? ""; // only the result is named by its heading
}

function isInPagerBar({ target }: MutationRecord): boolean {
  return target instanceof Element && target.closest(".menu-pager") !== null;
}

/** Watches a dialog layer, cuts every menu in it into pages that fit, and opens its disclosures as readers. */
export class MenuPager {
  private readonly frames = new Map<HTMLElement, MenuPageFrame>();
  /** At once, since a frame of the game may have brought the menu: the next one would come after it was seen. */
  private readonly mutations = new MutationObserver((records) => {
    if (!records.every(isInPagerBar)) this.refresh();
  });
  private scheduled = 0;
  private reader: Reader | undefined;
  /** The page on which each menu was left, by its name, until the fight goes on. */
  private readonly leftAt = new Map<string, number>();

  constructor(private readonly root: HTMLElement) {
    this.observe();
    this.nameDialogs();
    new MutationObserver(() => this.nameDialogs()).observe(root, { childList: true });
    new ResizeObserver(() => this.schedule()).observe(root);
    root.addEventListener("toggle", (event) => this.catchOpening(event), true);
    // On the window, since a click beside the reader leaves the focus outside the layer.
    addEventListener("keydown", (event) => this.pressInReader(event), true);
  }

  private observe(): void {
    this.mutations.observe(this.root, { subtree: true, childList: true, attributeFilter: ["aria-selected", "open"] });
  }

  /** Tells the style sheets which dialogs are open, by their classes: not every browser has `:has`. */
  private nameDialogs(): void {
    document.body.dataset.dialogs = Array.from(this.root.children, ({ className }) => className).join(" ");
  }

  private schedule(): void {
    this.scheduled ||= requestAnimationFrame(() => {
      this.scheduled = 0;
      this.refresh();
    });
  }

  private refresh(): void {
    this.mutations.disconnect();
    if (this.reader && !this.reader.details.isConnected) this.removeReader(this.reader);
    for (const panel of this.frames.keys()) if (!panel.isConnected) this.dropFrame(panel);
    if (!this.root.hasChildNodes()) this.leftAt.clear();
    for (const panel of this.root.querySelectorAll<HTMLElement>(pagedPanels)) {
      const frame = this.frames.get(panel) ?? new MenuPageFrame(panel, () => this.schedule());
      this.frames.set(panel, frame);
      frame.refresh();
    }
    this.observe();
  }

  private dropFrame(panel: HTMLElement): void {
    const frame = this.frames.get(panel);
    if (!frame) return;
    this.leftAt.set(nameOf(panel), frame.current);
    frame.restore();
    this.frames.delete(panel);
  }

  /** For a menu that was written anew because the player comes back to it. */
  openWhereLeft(): void {
    this.refresh();
    for (const [panel, frame] of this.frames) frame.show(this.leftAt.get(nameOf(panel)) ?? 0);
  }

  private catchOpening({ target }: Event): void {
    if (target instanceof HTMLDetailsElement && target.open) this.openReader(target);
  }

  private pressInReader(event: KeyboardEvent): void {
    if (!this.reader || (event.key !== "Escape" && event.key !== "Tab")) return;
    event.stopImmediatePropagation();
    if (event.key === "Tab") trapFocus(this.reader.panel, event);
    else this.closeReader();
  }

  private openReader(details: HTMLDetailsElement): void {
    details.open = false;
    if (this.reader?.details === details) return;
    // A disclosure inside a reader is out of sight once that has closed.
    const outerSummary = this.reader?.panel.contains(details) ? this.reader.summary : undefined;
    this.closeReader();
    const summary = details.querySelector<HTMLElement>(":scope > summary");
    if (!summary) return;

    const panel = elementOf(
      readerMarkup(summary.getAttribute("aria-label") || summary.textContent.trim() || "Field notes"),
    );
    for (const button of panel.querySelectorAll("button")) button.addEventListener("click", () => this.closeReader());
    const nodes = [...details.childNodes].filter((node) => node !== summary);
    findIn(panel, "footer").before(...nodes);
    const behind = [...this.root.querySelectorAll(":scope > :not([inert])")];
    for (const element of behind) element.toggleAttribute("inert", true);
    this.root.append(panel);
    this.reader = { panel, details, nodes, summary: outerSummary ?? summary, behind };
    focusInPlace(findIn(panel, "button"));
  }

  /** False when no reader is open. */
  closeReader(): boolean {
    const { reader } = this;
    if (!reader) return false;
    this.removeReader(reader);
    reader.details.append(...reader.nodes);
    focusInPlace(reader.summary);
    return true;
  }

  private removeReader({ panel, behind }: Reader): void {
    this.reader = undefined;
    this.dropFrame(panel);
    panel.remove();
    for (const element of behind) element.removeAttribute("inert");
  }
}
