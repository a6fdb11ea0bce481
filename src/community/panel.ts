import "./community.css";
import type { MissionRecap } from "../core/progress/recap";
import { isDifficulty } from "../core/waves/difficulty";
import { focusInPlace, trapFocus } from "../interface/focus";
import { renderIcons } from "../interface/icons";
import { html, type Markup } from "../interface/markup";
import type { OwnedPanel } from "../interface/panels/on-demand";
import { elementOf } from "../interface/panels/page-parts";
import { findIn, setAttributeIfChanged, setMarkup, setTextIfChanged } from "../interface/writers";
import { isPhoneApp } from "../platform/phone-bridge";
import { type CommunityView, communityPageUrl, communityViews } from "./page-address";
import { boardMarkup, panelMarkup, privacyNotes, scoreForm, tableMarkup, ticketForm } from "./panel-markup";
import { type CommunityResult, trimmed } from "./protocol";
import { askCommunity, CommunityRefusal } from "./requests";
import { checkNickname, eligibleResult, isBoardResponse } from "./result";
import { loadSpamCheck, type SpamCheck } from "./spam-check";

const refreshInterval = 45_000; // ms
const spellingCode = 229;
const receiptForm = /^[0-9a-f]{16}$/;
const appLinks: Record<CommunityView, string> = {
  board: "VIEW ONLINE SCORES",
  score: "SUBMIT THIS SCORE",
  ticket: "CONTACT GAME OWNER",
};

function textOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}

/** Whether the key serves to spell a word, say a Japanese one. Safari tells of the last such key too late, with only its old code. */
function isSpelling({ isComposing, keyCode }: KeyboardEvent): boolean {
  return isComposing || keyCode === spellingCode;
}

/** Leaves an unchanged table alone. A changed one takes over the rows' elements: by them the pager knows the reader's page. */
function updateTable(table: HTMLElement, markup: Markup): void {
  const fresh = elementOf(html`<div>${markup}</div>`);
  if (fresh.textContent === table.textContent) return;
  const shown = table.querySelectorAll("tbody tr");
  for (const [place, row] of fresh.querySelectorAll("tbody tr").entries()) {
    if (place >= shown.length) break;
    shown[place].replaceChildren(...row.childNodes);
    row.replaceWith(shown[place]);
  }
  table.replaceChildren(...fresh.childNodes);
}

/** The score board, the form for the last mission's score and the line to the owner, in one dialog. */
export class CommunityPanel implements OwnedPanel {
  private readonly controller = new AbortController();
  private readonly timer: ReturnType<typeof setInterval>;
  private readonly panel: HTMLElement;
  private readonly content: HTMLElement;
  private readonly status: HTMLElement;
  private readonly result: CommunityResult | null;
  private tab: CommunityView = "board";
  private epoch = 0; // moves on with every view and board; a reply that comes later is dropped
  private spamCheck: SpamCheck | undefined;
  private widget: string | undefined;
  private token = "";
  private refusal = ""; // why the form was not sent
  private csrf = "";
  private siteKey = "";
  private busy = false;
  private requestId: string | undefined; // made when it is sent: a page that came without HTTPS can make none
  private unanswered: string | undefined; // a message that the server may or may not have
  private readonly unsent: Partial<Record<CommunityView, HTMLFormElement | null>> = {}; // forms that were left, or opened anew

  constructor(
    readonly root: HTMLElement,
    readonly record: MissionRecap | undefined,
    readonly close: () => void,
    view: CommunityView = "board",
    returnToApp = false,
  ) {
    this.result = eligibleResult(record);
    setMarkup(root, panelMarkup(returnToApp));
    renderIcons(root, "data-community-icon");
    this.panel = findIn(root, ".community-panel");
    this.content = findIn(root, ".community-content");
    this.status = findIn(root, ".community-status");
    this.panel.addEventListener("click", (event) => this.press(event));
    this.panel.addEventListener("keydown", (event) => this.pressKey(event));
    this.panel.addEventListener("contextmenu", (event) => event.stopPropagation()); // a receipt can be copied
    this.panel.addEventListener("change", ({ target }) => {
      if (target instanceof HTMLSelectElement && this.tab === "board") void this.board();
    });
    this.panel.addEventListener("submit", (event) => {
      event.preventDefault();
      if (event.target instanceof HTMLFormElement) void this.submit(event.target);
    });
    this.timer = setInterval(() => {
      if (this.tab === "board" && document.visibilityState === "visible" && !this.busy) void this.board();
    }, refreshInterval);
    this.show(view);
    focusInPlace(this.panel.querySelector("button"));
  }

  private get isDisposed(): boolean {
    return this.controller.signal.aborted;
  }

  private press({ target }: Event): void {
    const name = target instanceof Element && target.closest<HTMLElement>("[data-community]")?.dataset.community;
    const view = communityViews.find((known) => known === name);
    if (view) this.show(view);
    else if (name === "refresh") void this.board();
    else if (name === "close") this.close();
  }

  private pressKey(event: KeyboardEvent): void {
    event.stopPropagation();
    if (isSpelling(event)) return;
    if (event.key === "Tab") trapFocus(this.panel, event);
    else if (event.key === "Escape") this.close();
  }

  request(query: Record<string, string>, body?: object): Promise<Record<string, unknown>> {
    return askCommunity(query, this.controller.signal, body, this.csrf);
  }

  message(text: string): void {
    if (!this.isDisposed) setTextIfChanged(this.status, text);
  }

  removeWidget(): void {
    if (this.widget !== undefined) this.spamCheck?.remove(this.widget);
    this.widget = undefined;
    this.token = "";
  }

  /** The notes are written anew, too: the pager stays with what it shows, and would open the next view at its end. */
  private fill(content: Markup): void {
    setMarkup(this.content, html`${content}${privacyNotes}`);
    renderIcons(this.content, "data-community-icon");
  }

  show(tab: CommunityView): void {
    if (this.busy) return;
    this.unsent[this.tab] = this.content.querySelector("form");
    this.tab = tab;
    this.epoch++;
    this.removeWidget();
    this.refusal = "";
    this.message("");
    for (const view of communityViews) {
      setAttributeIfChanged(findIn(this.panel, `nav [data-community="${view}"]`), "aria-pressed", String(view === tab));
    }
    if (isPhoneApp) {
      this.showInApp(tab);
    } else if (tab === "board") {
      this.fill(boardMarkup);
      void this.board();
    } else if (tab === "score" && !this.result) {
      this.fill(
        html`<p>No eligible finished mission yet. Complete a run of at least 30 seconds, then return here. Practice does not count.</p>`,
      );
    } else {
      this.fill(this.result && tab === "score" ? scoreForm(this.result) : ticketForm);
      const form = this.unsent[tab];
      if (form) this.putBack(form);
      void this.prepareForm(tab);
    }
  }

  /** The form itself, not a copy of its texts: browsers hold only what was typed to a field's shortest length. */
  private putBack(form: HTMLFormElement): void {
    findIn(this.content, "form").replaceWith(form);
    form.website.value = ""; // a browser may have filled this trap, and every try would be refused
    this.takeToken("");
  }

  /** The phone app asks the server nothing; its players see the site's own page. */
  private showInApp(tab: CommunityView): void {
    if (tab === "score" && !this.result) {
      this.fill(html`<p>Finish a mission of at least 30 seconds to submit its score.</p>`);
      return;
    }
    const address = communityPageUrl(tab, this.record, true);
    this.fill(html`
      <p>Internet required. Close the online screen to return to this game.</p>
      <a class="community-link" href="${address}">${appLinks[tab]}</a>`);
    const link = findIn(this.content, "a");
    link.addEventListener("click", (event) => {
      event.preventDefault();
      if (link.getAttribute("aria-disabled") !== "true") void this.openOnline(link, address);
    });
  }

  private async openOnline(link: HTMLElement, address: string): Promise<void> {
    link.setAttribute("aria-disabled", "true");
    try {
      const { openCommunityBrowser } = await import("./app-browser");
      if (this.isDisposed) return;
      await openCommunityBrowser(address, () => {
        if (!this.isDisposed) this.close();
      });
    } catch {
      this.message("Online community could not open. Please try again.");
    } finally {
      link.removeAttribute("aria-disabled");
    }
  }

  private async prepareForm(action: CommunityView): Promise<void> {
    const { epoch } = this;
    this.message("Connecting to spam protection...");
    try {
      const { csrf, siteKey } = await this.request({ route: "meta" });
      if (epoch !== this.epoch) return;
      if (typeof csrf !== "string" || typeof siteKey !== "string") {
        throw new Error("Community configuration is unavailable.");
      }
      // Without HTTPS a browser keeps no session, so the server would refuse whatever is written.
      if (!isSecureContext) throw new Error("Forms need a secure connection. Open the game at its https:// address.");
      Object.assign(this, { csrf, siteKey });
      const spamCheck = await loadSpamCheck();
      if (epoch === this.epoch) this.renderWidget(spamCheck, action);
    } catch (error) {
      if (epoch === this.epoch) this.message(textOf(error));
    }
  }

  private renderWidget(spamCheck: SpamCheck, action: CommunityView): void {
    const { epoch } = this;
    const take = (token: string, message: string) => {
      if (epoch !== this.epoch) return;
      this.takeToken(token);
      this.message(message);
    };
    this.spamCheck = spamCheck;
    this.widget = spamCheck.render(findIn(this.content, ".community-check"), {
      sitekey: this.siteKey,
      action,
      theme: "dark",
      size: "compact",
      callback: (token) => take(token, this.refusal), // it may pass by itself, before the player has read why
      "expired-callback": () => take("", "Spam check expired. Please complete it again."),
      "error-callback": () => take("", "Spam check failed. Reopen this form to retry."),
    });
  }

  private takeToken(token: string): void {
    this.token = token;
    const button = this.content.querySelector<HTMLButtonElement>('[type="submit"]');
    if (button) button.disabled = !token || this.busy;
  }

  async board(): Promise<void> {
    if (this.tab !== "board" || this.isDisposed || isPhoneApp) return;
    const epoch = ++this.epoch;
    const table = findIn(this.content, ".community-table");
    const chosen = (name: string) => this.content.querySelector<HTMLSelectElement>(`[name="${name}"]`)?.value ?? "";
    const difficulty = chosen("difficulty");
    this.message("Loading scores...");
    try {
      const reply: unknown = await this.request({
        route: "board",
        difficulty: isDifficulty(difficulty) ? difficulty : "survival",
        period: chosen("period"),
        metric: chosen("metric"),
      });
      if (epoch !== this.epoch) return;
      if (!isBoardResponse(reply)) throw new Error("The scoreboard response could not be read.");
      updateTable(table, tableMarkup(reply));
      const time = new Date(reply.updated).toLocaleTimeString([], { hour: "2-digit", minute: "2-digit" });
      this.message(`Updated ${time}`);
    } catch (error) {
      if (epoch !== this.epoch) return;
      setMarkup(table, html``);
      this.message(textOf(error));
    }
  }

  /** The open form as the server takes it. */
  private submissionOf(form: HTMLFormElement): Record<string, unknown> {
    const fields = new FormData(form);
    const field = (name: string) => String(fields.get(name) ?? "");
    const common = { token: this.token, website: field("website") };
    if (this.tab === "score") return { ...common, nickname: trimmed(field("nickname")), result: this.result };
    const ticket = { category: field("category"), message: field("message"), email: field("email") };
    // The server knows a message by its id: it would drop a changed one that came under the same.
    const text = JSON.stringify(ticket);
    if (this.unanswered !== undefined && this.unanswered !== text) this.renewRequest();
    this.requestId ??= crypto.randomUUID();
    return { ...common, ...ticket, requestId: this.requestId };
  }

  private renewRequest(): void {
    this.requestId = undefined;
    this.unanswered = undefined;
  }

  async submit(form: HTMLFormElement): Promise<void> {
    if (this.busy || !form.reportValidity() || !this.token) return;
    const { tab } = this;
    const body = this.submissionOf(form);
    this.refusal = tab === "score" ? checkNickname(String(body.nickname)) : "";
    if (this.refusal) {
      this.message(this.refusal);
      return;
    }
    this.busy = true;
    focusInPlace(this.panel); // the pressed button can't keep the focus, and no key may reach the game
    this.takeToken(this.token);
    this.message("Sending...");
    try {
      const { receipt, status } = await this.request({ route: tab }, body);
      if (this.isDisposed) return;
      if (typeof receipt !== "string" || !receiptForm.test(receipt)) {
        throw new Error("Receipt unavailable. Please retry this form.");
      }
      this.removeWidget();
      const outcome = status === "approved" ? "already approved" : "received for review";
      const text = tab === "score" ? `Score ${outcome}` : "Message received privately";
      // The form alone: whoever reads the notes meanwhile goes on reading.
      form.replaceWith(elementOf(html`<p class="community-receipt">${text}. Receipt: ${receipt}.</p>`));
      this.message("");
      if (tab === "ticket") this.renewRequest();
    } catch (error) {
      if (tab === "ticket" && !(error instanceof CommunityRefusal)) {
        const { category, message, email } = body;
        this.unanswered = JSON.stringify({ category, message, email });
      }
      this.refusal = textOf(error);
      this.message(this.refusal);
      this.takeToken("");
      if (this.widget !== undefined) this.spamCheck?.reset(this.widget);
    } finally {
      this.busy = false;
    }
  }

  dispose(): void {
    this.epoch++;
    clearInterval(this.timer);
    this.controller.abort();
    this.removeWidget();
  }
}
