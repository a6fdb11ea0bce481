import { html, type Markup } from "../interface/markup";
import type { StoredScore, StoredTicket } from "./moderation";

export const deskViews = {
  pending: "Pending scores",
  approved: "Published scores",
  messages: "Private messages",
} as const;
export type DeskView = keyof typeof deskViews;

/** What the desk has to show: to a visitor only a form, once the server is ready for him. */
export interface DeskState {
  error?: string;
  csrf?: string; // once the desk is ready
  inbox?: { view: DeskView; scores: StoredScore[]; tickets: StoredTicket[] }; // for the owner alone
}

function capitalised(word: string): string {
  return word.charAt(0).toUpperCase() + word.slice(1);
}

function timeOf(created: number): string {
  return `${new Date(created * 1000).toISOString().slice(0, 16).replace("T", " ")} UTC`;
}

/** One button, as a form of its own: the page has no script. */
export function control(action: string, id: string, label: string, csrf: string): Markup {
  return html`
    <form method="post">
      <input type="hidden" name="csrf" value="${csrf}">
      <input type="hidden" name="id" value="${id}">
      <button name="action" value="${action}">${label}</button>
    </form>`;
}

function ticketArticle({ id, category, message, email, created, status }: StoredTicket, csrf: string): Markup {
  return html`
    <article>
      <h2>${capitalised(category)} / ${status}</h2>
      <time>${timeOf(created)}</time>
      <p class="message">${message}</p>
      <p>Reply email: ${email || "Not provided"}</p>
      <p>Receipt ${id}</p>
      ${control("resolve", id, "Mark resolved", csrf)}${control("delete-ticket", id, "Delete message", csrf)}
    </article>`;
}

function scoreArticle(row: StoredScore, csrf: string): Markup {
  const { id, nickname, difficulty, district, score, kills, rescued, seconds, wave, created, status } = row;
  return html`
    <article>
      <h2>${nickname}</h2>
      <p>${capitalised(difficulty)}</p>
      <p>${score.toLocaleString("en-US")} score / ${rescued} rescued / ${kills} eliminated</p>
      <p>District ${district + 1} / wave ${wave} / ${seconds} seconds</p>
      <time>${timeOf(created)}</time>
      ${status === "pending" && control("approve", id, "Approve score", csrf)}${control("delete-score", id, "Delete score", csrf)}
    </article>`;
}

function inboxMarkup({ view, scores, tickets }: NonNullable<DeskState["inbox"]>, csrf: string): Markup {
  const empty = { pending: "No pending scores.", approved: "No published scores.", messages: "No messages yet." };
  const links = Object.entries(deskViews).map(
    ([name, label]) => html`<a href="?tab=${name}"${name === view && html` aria-current="page"`}>${label}</a>`,
  );
  const items =
    view === "messages"
      ? tickets.map((ticket) => ticketArticle(ticket, csrf))
      : scores.map((score) => scoreArticle(score, csrf));
  return html`
    <nav aria-label="Inbox views">${links}</nav>
    <p class="note">Scores are player-reported, not verified competition. Approve only suitable nicknames and plausible results. Messages and reply addresses stay private and expire after 30 days. Latest 100 items shown.</p>
    ${items.length > 0 ? items : html`<p>${empty[view]}</p>`}`;
}

function signInForm(csrf: string): Markup {
  return html`
    <form method="post" class="sign-in">
      <input type="hidden" name="csrf" value="${csrf}">
      <label>Owner passphrase
        <input type="password" name="password" required maxlength="256" autocomplete="current-password">
      </label>
      <button name="action" value="login">Sign in</button>
    </form>`;
}

export function deskPage({ error, csrf, inbox }: DeskState): string {
  const body = csrf && (inbox ? inboxMarkup(inbox, csrf) : signInForm(csrf));
  return String(html`<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8">
    <meta name="viewport" content="width=device-width">
    <title>Wrackfen | Private Inbox</title>
    <link rel="stylesheet" href="/community-api/desk.css">
  </head>
  <body>
    <header>
      <div><p>Quinvale / Owner access</p><h1>Community desk</h1></div>
      ${csrf && inbox && control("logout", "", "Sign out", csrf)}
    </header>
    <main>${error && html`<p class="error" role="alert">${error}</p>`}${body}</main>
  </body>
</html>
`);
}
