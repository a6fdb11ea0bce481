import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import type { MissionRecap } from "../../src/core/progress/recap";
import type { Tab } from "../../tools/browser/tab";
import { openPage, pressIsOver } from "./open-page";
import { misfits, openScreen, untilPaged, windows } from "./open-screen";

const row = { district: 3, score: 1234567, kills: 4000, rescued: 1, seconds: 900, wave: 5, won: 1 };
const fullBoard = {
  rows: Array(50).fill({ ...row, nickname: "Bartholomew W. Longhorn" }),
  updated: "2026-01-05T10:00:00Z",
};
const recap: MissionRecap = {
  district: 1,
  won: true,
  wave: 5,
  kills: 901,
  score: 84210,
  seconds: 912,
  rescued: ["mechanic"],
  memories: [],
  cure: 0,
  highlight: "rescue",
};
// It passes everybody by itself, at first and after each reset.
const spamCheck = `window.turnstile = {
  render(slot, { callback }) {
    slot.textContent = "CHECK";
    this.reset = () => setTimeout(callback, 100, "token");
    this.reset();
    return "1";
  },
  remove() {},
};`;

/** Plays the server: its replies by route, and what was posted. */
async function serveCommunity(
  page: Page,
): Promise<{ posts: { requestId: string }[]; replies: Record<string, unknown> }> {
  const posts: { requestId: string }[] = [];
  const replies: Record<string, unknown> = { board: fullBoard, meta: { csrf: "c", siteKey: "k" } };
  await page.route(/\/api\.js/, (route) => route.fulfill({ contentType: "text/javascript", body: spamCheck }));
  await page.route(/\/community-api\//, async (route) => {
    const reply = replies[new URL(route.request().url()).searchParams.get("route") ?? ""];
    if (route.request().method() === "POST") posts.push(route.request().postDataJSON());
    if (!reply) await route.abort();
    else
      await route.fulfill({
        status: reply instanceof Error ? 422 : 200,
        json: reply instanceof Error ? { error: reply.message } : reply,
      });
  });
  return { posts, replies };
}

async function openCommunity(tab: Tab): Promise<void> {
  await tab.page.evaluate((last) => window.interfaceFixture.ui.showCommunity("paused", last), recap);
  await tab.page.locator(".community-panel .fitted-body").waitFor();
}

async function turnTo(page: Page, selector: string): Promise<void> {
  await untilPaged(page);
  for (const turn of ["previous", "next"]) {
    const button = page.locator(`[data-page="${turn}"]`);
    while (!(await page.locator(selector).isVisible()) && (await button.isEnabled())) await button.click();
  }
}

test("the board and both forms fit every window", async () => {
  const tab = await openScreen({ size: windows[0] });
  await serveCommunity(tab.page);
  await openCommunity(tab);
  for (const size of windows) {
    await tab.page.setViewportSize(size);
    const tops = new Set<number | undefined>();
    for (const name of ["SCORES", "SUBMIT SCORE", "CONTACT"]) {
      await tab.page.getByRole("button", { name, exact: true }).click();
      await tab.until(() => document.querySelector("tbody tr, .community-check:not(:empty)"));
      const next = tab.page.locator('[data-page="next"]');
      for (;;) {
        const found = (await tab.page.evaluate(misfits)).filter((misfit) => !/community-trap|^input/.test(misfit));
        expect.soft(found, `${name} at ${size.width} px`).toEqual([]);
        const [hasBox, hasButton] = await Promise.all(
          ["checkbox", "submit"].map((type) => tab.page.locator(`[type="${type}"]`).isVisible()),
        );
        expect.soft(hasBox, `${name} at ${size.width} px: box and button on one page`).toBe(hasButton);
        if (await next.isDisabled()) break;
        await next.click();
      }
      tops.add((await tab.page.locator(".community-panel nav").first().boundingBox())?.y);
    }
    expect.soft(tops.size, `places of the tabs at ${size.width} px`).toBe(1);
  }
  expect(tab.errors).toEqual([]);
});

test("a board that loads anew leaves the reader on his page, and an unchanged table alone", async () => {
  const tab = await openScreen({ size: windows[0] });
  const { page } = tab;
  const { replies } = await serveCommunity(page);
  await openCommunity(tab);
  await tab.until(() => document.querySelector("tbody tr"));
  await turnTo(page, "tbody tr:nth-child(30)");
  const place = await page.locator(".menu-pager span").innerText();
  const name = page.locator("tbody tr:nth-child(30) td:nth-child(2)");
  const shown = await name.elementHandle();
  const refresh = async () => {
    const loaded = page.waitForResponse(/route=board/);
    await page.evaluate(() => document.querySelector<HTMLElement>('[data-community="refresh"]')?.click());
    await (await loaded).finished();
    await tab.until(() => document.querySelector(".community-status")?.textContent?.startsWith("Updated"));
  };
  await refresh();
  expect(await shown?.evaluate((cell) => cell.isConnected)).toBe(true);
  replies.board = { ...fullBoard, rows: fullBoard.rows.with(29, { ...row, nickname: "Newcomer" }) };
  await refresh();
  await untilPaged(page);
  expect(await name.innerText()).toContain("Newcomer");
  expect([await name.isVisible(), await page.locator(".menu-pager span").innerText()]).toEqual([true, place]);
});

test("a message that found no answer keeps its number until it changes, and a refusal is seen where one presses", async () => {
  const tab = await openScreen({ size: windows[2] });
  const { page } = tab;
  page.setDefaultTimeout(20_000);
  const { posts, replies } = await serveCommunity(page);
  await openCommunity(tab);
  await page.getByRole("button", { name: "CONTACT" }).click();
  await turnTo(page, "textarea");
  await page.locator("textarea").fill("The bridge is out.");
  await page.setViewportSize({ width: 667, height: 300 });
  await turnTo(page, '[type="checkbox"]');
  await page.locator('[type="checkbox"]').check();
  const send = async () => {
    await turnTo(page, '[type="submit"]');
    const sent = posts.length;
    await page.locator('[type="submit"]').click();
    await expect.poll(() => posts.length, { timeout: 20_000 }).toBe(sent + 1);
    await tab.until(() => document.querySelector('[type="submit"]:enabled, .community-receipt'));
  };
  await send();
  await send();
  replies.ticket = new Error("Wait a moment before sending.");
  await turnTo(page, "textarea");
  await page.locator("textarea").focus();
  for (const held of ["Enter", "Enter", "Space", "Space"]) await page.keyboard.down(held);
  for (const held of ["Enter", "Space"]) await page.keyboard.up(held);
  expect(await page.locator("textarea").inputValue()).toBe("The bridge is out.\n\n  ");
  await page.locator("textarea").fill("The bridge is out again.");
  await page.locator("textarea").dispatchEvent("keydown", { key: "Escape", isComposing: true }); // ends a word, not the form
  await send();
  expect(await page.locator(".community-status").innerText()).toBe("Wait a moment before sending.");
  expect(await page.locator(".community-status").isVisible()).toBe(true);
  replies.ticket = { receipt: "0123456789abcdef", status: "received" };
  await send();
  expect(await page.locator(".community-receipt").innerText()).toContain("Receipt: 0123456789abcdef.");
  const [first, again, changed, last] = posts.map(({ requestId }) => requestId);
  expect([again === first, changed === first, last === changed]).toEqual([true, false, true]);

  await turnTo(page, "summary");
  await page.locator("summary").click();
  await page.locator(".fitted-reader").waitFor();
  for (let held = 0; held < 3; held++) await page.keyboard.down("Escape");
  expect(await page.locator(".fitted-reader").count()).toBe(0);
  expect(await page.evaluate(() => window.interfaceFixture.actions)).toEqual([]);
  await page.keyboard.up("Escape");
  await page.keyboard.press("Escape"); // a hand that presses twice
  expect(await page.evaluate(() => window.interfaceFixture.actions)).toEqual([]);
  await pressIsOver(page);
  await page.keyboard.press("Escape");
  expect(await page.evaluate(() => window.interfaceFixture.actions)).toEqual([["close-panel"]]);
});

test("a form with mistakes on both pages leads to the first, also after a look at the board", async () => {
  const tab = await openScreen({ size: windows[4] });
  const { page } = tab;
  await serveCommunity(page);
  await openCommunity(tab);
  await page.getByRole("button", { name: "CONTACT" }).click();
  await turnTo(page, '[type="submit"]');
  await page.locator('[type="submit"]').click(); // neither written nor ticked
  expect(await page.locator("textarea:focus").isVisible()).toBe(true);
  await page.keyboard.type("Too short");
  for (const name of ["SCORES", "CONTACT"]) await page.getByRole("button", { name, exact: true }).click();
  await turnTo(page, '[type="submit"]');
  await page.locator('[type="submit"]').click();
  expect(await page.locator("textarea:focus").isVisible()).toBe(true);
});

test("without HTTPS a form says that it can't be sent, and the board still shows", async () => {
  const { page } = await openScreen({
    size: windows[4],
    prepare: async (empty) => {
      await empty.addInitScript(() => Object.defineProperty(window, "isSecureContext", { value: false }));
    },
  });
  await serveCommunity(page);
  await page.evaluate(() => window.interfaceFixture.ui.showCommunity("paused"));
  await page.getByText("Bartholomew").first().waitFor();
  await page.getByRole("button", { name: "CONTACT" }).click();
  await page.getByText("Forms need a secure connection.").waitFor();
  expect(await page.locator('[type="submit"]').isDisabled()).toBe(true);
});

test("on the page of its own, too, a long Escape or a double click closes the notes, but not the message", async () => {
  const { page } = await openPage({ path: "community/#view=ticket", size: windows[0] });
  const notes = page.locator(".fitted-reader");
  const openNotes = async () => {
    await turnTo(page, "summary");
    await page.locator("summary").click();
    await notes.waitFor();
    await pressIsOver(page);
  };
  await page.locator("textarea").fill("The bridge is out.");
  await openNotes();
  for (let held = 0; held < 3; held++) await page.keyboard.down("Escape");
  expect(await notes.count()).toBe(0);
  await openNotes();
  await page.getByLabel("Close field notes").dblclick();
  expect(await notes.count()).toBe(0);
  expect(await page.locator("textarea").inputValue()).toBe("The bridge is out.");
});

test("a keyboard that halves the window leaves the message in view and in hand, and a look at the board keeps it", async () => {
  const tab = await openScreen({ size: windows[4] });
  const { page } = tab;
  await serveCommunity(page);
  await openCommunity(tab);
  await page.getByRole("button", { name: "CONTACT" }).click();
  await page.locator("textarea").click();
  await page.keyboard.type("The bridge");
  await page.setViewportSize({ width: 390, height: 332 });
  await untilPaged(page);
  await page.keyboard.type(" is out.");
  expect(await page.locator("textarea").isVisible()).toBe(true);
  expect(await page.locator("textarea").inputValue()).toBe("The bridge is out.");
  for (const name of ["SCORES", "CONTACT"]) await page.getByRole("button", { name, exact: true }).click();
  expect(await page.locator("textarea").inputValue()).toBe("The bridge is out.");
});

test("a panel left before its code came opens once, and a copy without a server says so", async () => {
  const tab = await openScreen({ size: windows[0] });
  await tab.page.evaluate(() => {
    const { ui } = window.interfaceFixture;
    ui.showCommunity("ready");
    ui.closePanel();
    ui.showCommunity("ready");
  });
  await tab.page
    .getByText("Community is not available on this copy yet. Your game and local save still work.")
    .waitFor();
  expect(await tab.page.locator(".community-panel").count()).toBe(1);
});
