import { expect, test } from "vitest";
import { alliesFor } from "../../src/combat/allies/allies";
import { homeRoles } from "../../src/core/progress/home-contacts";
import type { PlayerProfile } from "../../src/core/progress/profile";
import { storyEntries, storyTabs } from "../../src/core/progress/story-library";
import { recordIds } from "../../src/core/progress/street-records";
import type { RunState } from "../../src/core/run-state";
import { settingsTabs } from "../../src/core/services/ui";
import type { Tab } from "../../tools/browser/tab";
import { scenes } from "../scenes";
import { pressIsOver } from "./open-page";
import { misfits, openScreen, untilPaged, windows } from "./open-screen";

const topDialog = "#modal-layer > :not([inert])";

/** Turns through the top dialog from the page shown, and answers what `read` finds on each page. */
async function onEveryPage(tab: Tab, read: () => string[] | Promise<string[]>): Promise<string[]> {
  const found: string[] = [];
  const next = tab.page.locator(`${topDialog} [data-page="next"]`);
  for (;;) {
    found.push(...(await tab.page.evaluate(read)));
    if (await next.isDisabled()) return found;
    await next.dispatchEvent("click");
  }
}

/** Runs in the page, like `focusedName`. */
async function topicsInView(): Promise<string[]> {
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  return [...document.querySelectorAll(".field-scroll details:not([hidden]) > summary")].map(
    (topic) => topic.textContent,
  );
}

/** Runs in the page: the block that begins the next page although this one has room for it. */
async function turnedEarly(): Promise<string[]> {
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  const body = document.querySelector("#modal-layer > :not([inert]) .fitted-body");
  const blocks = [...(body?.querySelectorAll(":is(.fitted-body, .page-group) > :not(.page-group)") ?? [])];
  const next = blocks[blocks.findLastIndex((block) => block.checkVisibility()) + 1];
  if (!body || !next) return [];
  const hidden = [...body.querySelectorAll("[hidden]")].filter((element) => element.contains(next));
  for (const element of hidden) element.removeAttribute("hidden");
  const fits = body.scrollHeight <= body.clientHeight + 1;
  for (const element of hidden) element.setAttribute("hidden", "");
  return fits ? [next.textContent] : [];
}

function focusedName(): string | undefined {
  const focused = document.activeElement;
  if (!focused || focused === document.body || !focused.checkVisibility()) return;
  return focused.ariaLabel ?? focused.textContent;
}

const fresh: PlayerProfile = { best: 0, kills: 0, unlocked: 0 };
const full: PlayerProfile = {
  best: 1234567,
  kills: 98765,
  unlocked: 4,
  homeContacts: [...homeRoles],
  memories: [...recordIds],
  wobbinDecoded: 3,
  wardenArchive: "decoded",
  wardenTreatment: "prepared",
  wardenRecovery: "evacuated",
  wardenCure: "cured",
  afterlight: "mapped",
};

test("every page of every menu fits every window", async () => {
  const tab = await openScreen({ settings: { controlMode: "advanced" } });
  const riding: RunState = { ...scenes["ride-car"](), phase: "paused", allies: alliesFor([...homeRoles]) };
  const triumph: RunState = { ...scenes.victory(), kills: 12345, score: 12345678 };
  const runs = [riding, scenes.defeat(), triumph];
  for (const size of windows) {
    await tab.page.setViewportSize(size);
    for (const shown of runs.flatMap((run) => [[run, fresh] as const, [run, full] as const])) {
      await tab.page.evaluate(
        ([run, profile]) => window.interfaceFixture.ui.showPhase(run, profile, true, true),
        shown,
      );
      expect.soft(await onEveryPage(tab, misfits), `${shown[0].phase} at ${size.width} px`).toEqual([]);
    }
    for (const name of settingsTabs) {
      await tab.page.evaluate((shown) => window.interfaceFixture.ui.showSettings("paused", shown), name);
      expect.soft(await onEveryPage(tab, misfits), `${name} at ${size.width} px`).toEqual([]);
      await tab.page.evaluate((shown) => window.interfaceFixture.ui.showSettings("paused", shown), name);
      expect.soft(await onEveryPage(tab, turnedEarly), `${name} at ${size.width} px`).toEqual([]);
    }
  }
  expect(tab.errors).toEqual([]);
});

/** Runs in the page: the lower right corner of each button that the pause menu always has below its orders. */
async function steadyCorners(): Promise<string[]> {
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  const passing = '[data-action="dismount-menu"], [data-action="fullscreen"]';
  const journal = "details:last-of-type summary";
  return [...document.querySelectorAll<HTMLElement>(`.pause-controls button:not(${passing}), ${journal}`)]
    .filter((button) => button.checkVisibility())
    .map((button) => {
      const { right, bottom } = button.getBoundingClientRect();
      return `${button.dataset.action ?? "journal"} ${Math.round(right)} ${Math.round(bottom)}`;
    });
}

test("what comes and goes in the pause menu moves none of the buttons that are always there", async () => {
  const tab = await openScreen({});
  const bare: RunState = { ...scenes.play(), phase: "paused" };
  const riding: RunState = { ...scenes["ride-car"](), phase: "paused", allies: alliesFor([...homeRoles]) };
  const finale: RunState = { ...scenes["finale-guards"](), phase: "paused" };
  const show = (run: RunState) =>
    tab.page.evaluate(([run, profile]) => window.interfaceFixture.ui.showPhase(run, profile, true, true), [
      run,
      fresh,
    ] as const);
  for (const size of windows) {
    await tab.page.setViewportSize(size);
    const corners: string[][] = [];
    for (const run of [bare, riding, finale]) {
      await show(run);
      corners.push(await onEveryPage(tab, steadyCorners));
    }
    expect(corners[0]).not.toEqual([]);
    expect.soft(corners[1], `riding, at ${size.width} px`).toEqual(corners[0]);
    expect.soft(corners[2], `in the finale, at ${size.width} px`).toEqual(corners[0]);

    await tab.page.evaluate(() => document.documentElement.requestFullscreen());
    await show(bare);
    expect.soft(await onEveryPage(tab, steadyCorners), `in fullscreen, at ${size.width} px`).toEqual(corners[0]);
    await tab.page.evaluate(() => document.exitFullscreen());
  }

  await tab.page.setViewportSize({ width: 412, height: 430 }); // half of a phone, where no page holds them all
  await show(riding);
  expect(await onEveryPage(tab, misfits)).toEqual([]);
});

test("a pause menu that gets too low for its block of buttons stays at these", async () => {
  const tab = await openScreen({ size: { width: 412, height: 520 } });
  const { page } = tab;
  await page.evaluate(([run, profile]) => window.interfaceFixture.ui.showPhase(run, profile, true, true), [
    { ...scenes.play(), phase: "paused" } satisfies RunState,
    fresh,
  ] as const);
  const firstButton = page.locator(".pause-controls button").first();
  await onEveryPage(tab, misfits);
  expect(await firstButton.isVisible()).toBe(true);
  await page.setViewportSize({ width: 412, height: 480 });
  await untilPaged(page);
  expect(await firstButton.isVisible()).toBe(true);
});

test("whoever comes back from a panel, a question or a record finds the page that he left", async () => {
  const { page } = await openScreen({ size: windows[1] });
  const shownPage = async () => {
    await untilPaged(page);
    return page.locator(".menu-pager span").innerText();
  };
  const turn = () => page.getByLabel("Next page").click();
  const show = async (phase: RunState["phase"]) => {
    await page.evaluate(([run, profile]) => window.interfaceFixture.ui.showPhase(run, profile, true, true), [
      { ...scenes.play(), phase },
      fresh,
    ] as const);
    await untilPaged(page);
  };
  const lookAtSettings = async () => {
    await page.evaluate(() => window.interfaceFixture.ui.showSettings("paused", "audio"));
    await untilPaged(page);
    await page.evaluate(() => window.interfaceFixture.ui.closePanel());
    await show("paused");
  };

  await show("paused");
  expect(await shownPage()).toBe("1 / 2");
  await turn();
  await lookAtSettings();
  expect(await shownPage()).toBe("2 / 2");
  await page.evaluate(() => window.interfaceFixture.ui.restartConfirm());
  await show("paused");
  expect(await shownPage()).toBe("2 / 2");
  await show("playing");
  await lookAtSettings();
  expect(await shownPage()).toBe("1 / 2");

  const showRecords = () =>
    page.evaluate((known) => window.interfaceFixture.ui.showStory("paused", 0, known, undefined, "records"), full);
  await showRecords();
  await turn();
  const place = await shownPage();
  await page.evaluate((entry) => window.interfaceFixture.ui.showStoryRecord("paused", entry), storyEntries(full)[2]);
  await untilPaged(page);
  await showRecords();
  expect(await shownPage()).toBe(place);
});

test("the story library and its records fit every window", async () => {
  const tab = await openScreen({});
  const records = storyEntries(full).filter(({ text }) => text);
  const longest = records.reduce((a, b) => ((a.text ?? "").length > (b.text ?? "").length ? a : b));
  const replayed = records.find(({ radio }) => radio) ?? longest;
  const tabsTop = () => tab.page.locator(".story-tabs").evaluate((tabs) => tabs.getBoundingClientRect().top);
  for (const size of windows) {
    await tab.page.setViewportSize(size);
    const tops = new Set<number>();
    for (const profile of [fresh, full]) {
      for (const name of storyTabs) {
        await tab.page.evaluate(
          ([shown, known]) => {
            const { ui, run } = window.interfaceFixture;
            ui.showStory("paused", 1, known, run, shown);
          },
          [name, profile] as const,
        );
        expect.soft(await onEveryPage(tab, misfits), `${name} at ${size.width} px`).toEqual([]);
        tops.add(await tabsTop());
      }
    }
    expect.soft(tops.size, `places of the tabs at ${size.width} px`).toBe(1);
    for (const entry of [longest, replayed]) {
      await tab.page.evaluate((shown) => window.interfaceFixture.ui.showStoryRecord("paused", shown), entry);
      expect.soft(await onEveryPage(tab, misfits), `${entry.id} at ${size.width} px`).toEqual([]);
    }
  }
  expect(tab.errors).toEqual([]);
});

/** Runs in the page: steps through the armoury's category and answers the texts that are cut off and the tabs that leap. */
function cutDossiers(): string[] {
  const press = (selector: string) => document.querySelector<HTMLElement>(selector)?.click();
  const tabsPlace = () => {
    const { left = 0, top = 0 } = document.querySelector(".equipment-tabs")?.getBoundingClientRect() ?? {};
    return `${Math.round(left)} ${Math.round(top)}`;
  };
  const cut: string[] = [];
  const first = document.querySelector("h2")?.textContent;
  do {
    const place = tabsPlace();
    for (const tab of [0, 1, 2]) {
      press(`[data-equipment-tab="${tab}"]`);
      if (tabsPlace() !== place) cut.push(`${document.querySelector("h2")?.textContent} ${tab}: tabs`);
      for (const element of document.querySelectorAll(".equipment-browser *")) {
        const spill = Math.max(element.scrollHeight - element.clientHeight, element.scrollWidth - element.clientWidth);
        if (spill > 1 && element.matches(".equipment-browser-item, [role='tabpanel'], button, h2")) {
          cut.push(`${document.querySelector("h2")?.textContent} ${tab}: ${element.className || element.localName}`);
        }
      }
    }
    press('[data-browse="1"]');
  } while (document.querySelector("h2")?.textContent !== first);
  return cut;
}

test("the armoury shows every dossier whole in every window", async () => {
  const tab = await openScreen({});
  for (const size of [...windows, { width: 820, height: 1180 }]) {
    await tab.page.setViewportSize(size);
    await tab.page.evaluate(() => {
      const { ui, run } = window.interfaceFixture;
      ui.showArmory("paused", run);
      ui.armoryReserve("rocket", 9, true);
    });
    for (const category of ["WEAPONS", "VEHICLES"]) {
      await tab.page.getByText(category).click();
      expect.soft(await tab.page.evaluate(cutDossiers), `${category} at ${size.width} px`).toEqual([]);
      expect.soft(await tab.page.evaluate(misfits), `${category} at ${size.width} px`).toEqual([]);
    }
  }
  expect(tab.errors).toEqual([]);
});

test("the armoury is browsed by keys, and marks what the run has", async () => {
  const tab = await openScreen({ size: windows[0] });
  const { page } = tab;
  const item = page.locator(".equipment-browser-item");
  await page.evaluate(() => {
    const { ui, run } = window.interfaceFixture;
    ui.showArmory("paused", { ...run, phase: "paused", district: 1, weaponKits: ["rifle-heavy"] });
  });
  const focusArrives = () => tab.until(() => document.activeElement?.textContent === "WEAPONS");
  await focusArrives();
  expect(await page.locator("figcaption").innerText()).toBe("RANK 1 / RANGED / EQUIPPED");
  await item.getByRole("tab", { name: "Overview" }).press("ArrowLeft");
  expect(await item.getByRole("heading", { level: 3 }).allInnerTexts()).toEqual([
    "FIELD KIT / LINEBREAKER",
    "INSTALLED / HEAVY RECEIVER",
  ]);
  await page.getByText("VEHICLES").press("Enter");
  expect(await item.innerText()).toMatch(/Emberwake \/ Blessed Ride[\s\S]*Armor\s+680/);
  await page.keyboard.press("ArrowLeft");
  expect(await item.getAttribute("data-vehicle")).toBe("mech");

  await page.evaluate(() => window.interfaceFixture.ui.showArmory("ready", window.interfaceFixture.run));
  expect(await item.getAttribute("data-weapon")).toBe("transitioner");
  await focusArrives();
  await page.keyboard.press("ArrowLeft");
  expect(await page.locator(".equipment-browser-footer").innerText()).toBe("12 / 12");
  expect(await item.getAttribute("data-weapon")).toBe("axe");
});

test("the library counts what is new, and a record's replay obeys the sound, ends with it, and leads back", async () => {
  const tab = await openScreen({ size: windows[0] });
  const marks = () => tab.page.locator(".story-tabs button").allInnerTexts();
  const profile: PlayerProfile = { ...fresh, unlocked: 3, wobbinDecoded: 1, homeContacts: ["mechanic"] };
  await tab.page.evaluate((known) => {
    const { ui, run } = window.interfaceFixture;
    ui.showStory("paused", 0, known, run, "records");
  }, profile);
  expect(await marks()).toEqual(["Scenes\n1", "Records\n1", "Wobbin\n3", "Mission"]);
  await tab.page.evaluate((known) => {
    const { ui, run } = window.interfaceFixture;
    ui.storyRead("brother-marrek", { ...known, storySeen: ["brother-marrek"] }, run);
  }, profile);
  expect(await marks()).toEqual(["Scenes\n1", "Records", "Wobbin\n3", "Mission"]);
  expect(await tab.page.getByText("NEW").count()).toBe(0);

  const replay = await tab.page.evaluateHandle(
    (entry) => {
      const { ui } = window.interfaceFixture;
      ui.showStoryRecord("paused", entry);
      return ui.storyAudio;
    },
    storyEntries(profile).find(({ id }) => id === "signal-1") ?? storyEntries(profile)[0],
  );
  const state = () => replay.evaluate((audio) => audio && [audio.paused, audio.muted]);
  expect(await state()).toEqual([true, false]);
  await replay.evaluate((audio) => audio?.play());
  await tab.page.evaluate(() => {
    const { ui } = window.interfaceFixture;
    Object.assign(ui.settings, { sound: false });
    ui.soundIcon();
  });
  expect(await state()).toEqual([false, true]);
  expect(await tab.page.evaluate(() => window.interfaceFixture.ui.closeNote())).toBe(true);
  expect(await tab.page.evaluate(() => window.interfaceFixture.actions)).toEqual([["story-tab"]]);
  await tab.page.evaluate(() => window.interfaceFixture.ui.closePanel());
  expect(await state()).toEqual([true, true]);
});

test("the manual shows each topic once, and keeps the reader's place and the focus", async () => {
  const tab = await openScreen({ size: windows[2], settings: { controlMode: "advanced" } });
  const { page } = tab;
  const focused = () => page.evaluate(focusedName);
  await page.evaluate(() => window.interfaceFixture.ui.showSettings("ready"));
  const firstPage = await page.evaluate(topicsInView);
  expect(await focused()).toBe("Controls");
  const topics = await onEveryPage(tab, topicsInView);
  expect([topics.length, new Set(topics).size]).toEqual([40, 40]);
  expect(await focused()).toBe("Previous page");

  const [place] = await page.evaluate(topicsInView);
  expect(firstPage).not.toContain(place);
  for (const height of [300, 720]) {
    await page.setViewportSize({ width: 667, height });
    expect(await page.evaluate(topicsInView)).toContain(place);
    expect(await focused()).toBeDefined();
  }

  const gunship = page.locator("summary", { hasText: "Gunship" });
  while (!(await gunship.isVisible())) await page.getByLabel("Previous page").click();
  await gunship.press("Enter");
  await page.getByText("The helicopter attacks").waitFor();
  await page.keyboard.press("Shift+Tab");
  expect(await focused()).toBe("Back to guide");
  await page.keyboard.press("Escape");
  expect(await focused()).toBe("Gunship");

  await page.keyboard.press("Enter");
  await page.getByText("The helicopter attacks").waitFor();
  await page.evaluate(() => window.interfaceFixture.ui.showSettings("ready", "audio"));
  await page.getByLabel("Combat subtitles").click();
  await page.getByLabel("Music").press("ArrowLeft");
  await page.keyboard.press("Escape");
  expect(await page.evaluate(() => window.interfaceFixture.actions)).toEqual([
    ["setting", "dialogueCaptions:false"],
    ["setting", "musicVolume:0.65"],
    ["close-panel"],
  ]);

  await page.evaluate(() => {
    const { ui, actions } = window.interfaceFixture;
    ui.analytics = { available: true, enabled: false, nextVisit: false, setConsent: () => false, observePhase() {} };
    ui.showSettings("ready", "display");
    actions.length = 0;
  });
  await onEveryPage(tab, topicsInView); // the choice is on the last one
  await page.getByLabel("On", { exact: true }).click();
  await pressIsOver(page);
  await page.keyboard.press("Escape");
  expect(await page.evaluate(() => window.interfaceFixture.actions)).toEqual([["close-panel"]]);
});

/** Runs in the page: the lessons whose card leaves the window, or covers the control it speaks of or a read-out. */
async function hiddenLessons(): Promise<string[]> {
  await new Promise(requestAnimationFrame); // only then does the page hear of its new size
  const { ui } = window.interfaceFixture;
  const found: string[] = [];
  for (let lesson = 0; !found.length || document.querySelector('[data-action="practice-next"]'); lesson++) {
    ui.showLesson(lesson);
    const card = ui.el("rovan-coach").getBoundingClientRect();
    const isInside = card.left >= 0 && card.top >= 0 && card.right <= innerWidth && card.bottom <= innerHeight;
    const isCovered = [...document.querySelectorAll(".practice-target, .top-actions button, .vitals")].some(
      (control) => {
        const { left, top, right, bottom } = control.getBoundingClientRect();
        return (
          control.checkVisibility({ checkVisibilityCSS: true }) &&
          left < card.right &&
          right > card.left &&
          top < card.bottom &&
          bottom > card.top
        );
      },
    );
    found.push(isInside && !isCovered ? "free" : ui.el("rovan-coach").textContent);
  }
  return found;
}

test("the coach's card leaves free what it teaches, in every window", async () => {
  for (const controlMode of ["simple", "advanced"] as const) {
    const tab = await openScreen({ scene: "play", size: windows[0], touch: true, settings: { controlMode } });
    for (const size of windows) {
      await tab.page.setViewportSize(size);
      const lessons = await tab.page.evaluate(hiddenLessons);
      expect(lessons.length).toBeGreaterThan(3);
      expect
        .soft(
          lessons.filter((lesson) => lesson !== "free"),
          `${controlMode} at ${size.width} px`,
        )
        .toEqual([]);
    }
  }
});

test.each([
  { touch: true, words: ["movement stick", "same stick"] },
  { touch: false, words: ["WASD", "same keys"] },
])("the first simple lessons speak of what moves the hero here: $words", async ({ touch, words }) => {
  const { page } = await openScreen({ scene: "play", size: windows[0], touch, settings: { controlMode: "simple" } });
  for (const [lesson, word] of words.entries()) {
    await page.evaluate((index) => window.interfaceFixture.ui.showLesson(index), lesson);
    expect(await page.locator("#rovan-coach").innerText()).toContain(word);
  }
});

test("the victory card shows the run, is saved under the district's name, and leaves nothing when closed", async () => {
  const tab = await openScreen({ size: windows[0] });
  const { page } = tab;
  await page.evaluate(() => {
    const { ui, run } = window.interfaceFixture;
    const won = { ...run, phase: "victory" as const, district: 4, kills: 1012, score: 1234567.8 };
    ui.showVictoryCard(won);
    ui.closePanel();
    ui.showVictoryCard(won);
  });
  const picture = page.getByRole("img", {
    name: "Rovan and Wobbin: Turkey Point, 1012 eliminated, 1234567 score, 0 district survivors.",
  });
  await picture.waitFor();
  expect(await picture.evaluate((image: HTMLImageElement) => [image.naturalWidth, image.naturalHeight])).toEqual([
    1200, 800,
  ]);
  const download = page.waitForEvent("download");
  await page.getByText("SAVE IMAGE").click();
  expect((await download).suggestedFilename()).toBe("wrackfen-turkey-point-1234567.png");
  await page.getByText("IMAGE READY").waitFor();
  for (const size of windows) {
    await page.setViewportSize(size);
    expect.soft(await page.evaluate(misfits), `at ${size.width} px`).toEqual([]);
  }

  const address = await picture.getAttribute("src");
  await page.getByRole("button", { name: "Return to mission result" }).click();
  expect(await page.evaluate(() => window.interfaceFixture.actions)).toEqual([["close-panel"]]);
  await page.evaluate(() => window.interfaceFixture.ui.closePanel());
  const isGone = await page.evaluate(
    (url) =>
      fetch(url ?? "").then(
        () => false,
        () => true,
      ),
    address,
  );
  expect(isGone).toBe(true);
});

/** Runs in the page before anything else: passes for the game on an iPhone's Home Screen, and notes what is shared. */
function passForHomeScreen(): void {
  Object.assign(CSS, { supports: () => true });
  const outcomes = ["DataError", "InvalidStateError", "AbortError"];
  const shared: unknown[] = [];
  const iPhone = {
    vendor: "Apple Computer, Inc.",
    standalone: true,
    canShare: () => true,
    async share({ files, title }: ShareData) {
      shared.push([files?.[0].type, title]);
      document.body.dataset.shared = JSON.stringify(shared);
      const outcome = outcomes.shift();
      if (outcome) throw new DOMException("", outcome);
    },
  };
  for (const [name, value] of Object.entries(iPhone)) Object.defineProperty(navigator, name, { value });
}

test("on an iPhone's Home Screen the victory card is saved through the sheet for sharing, which gets the picture alone", async () => {
  const { page } = await openScreen({
    size: windows[1],
    prepare: async (empty) => void (await empty.addInitScript(passForHomeScreen)),
  });
  let downloads = 0;
  page.on("download", () => downloads++);
  await page.evaluate(() => window.interfaceFixture.ui.showVictoryCard(window.interfaceFixture.run));
  const status = page.locator(".card-status");
  for (const text of ["Sharing unavailable. Save the image instead.", "", "", "IMAGE READY"]) {
    await page.getByText("SAVE IMAGE").click();
    await expect.poll(() => status.innerText()).toBe(text);
  }
  const picture = ["image/png", null];
  expect(JSON.parse((await page.getAttribute("body", "data-shared")) ?? "")).toEqual(Array(4).fill(picture));
  expect(downloads).toBe(0);
});

test("no menu speaks of saving while nothing can be saved", async () => {
  const { page } = await openScreen({ scene: "pause", size: windows[0] });
  const menu = page.locator("#modal-layer");
  const expectPromise = async () => {
    for (const fails of [false, true]) {
      await page.evaluate((failed) => window.interfaceFixture.ui.saveStatus(failed), fails);
      expect(/saved|automatically|auto-save/i.test(await menu.innerText())).toBe(!fails);
    }
  };
  await expectPromise();
  await page.evaluate(() => window.interfaceFixture.ui.showSettings("paused", "audio"));
  await expectPromise();
  await page.evaluate(() => {
    const { ui, run } = window.interfaceFixture;
    HTMLCanvasElement.prototype.toBlob = (done) => done(null);
    ui.showVictoryCard(run);
  });
  await page.getByText("Card unavailable.").waitFor();
  await expectPromise();
});

test("a block taller than a page scrolls alone, what a panel hid stays hidden, and an invalid field is shown", async () => {
  const tab = await openScreen({ size: windows[2] });
  const { page } = tab;
  await page.evaluate(() => {
    window.interfaceFixture.ui.modal.innerHTML = `
      <section class="panel story-menu"><form class="community-form">
        <p style="height: 900px">Long</p><p hidden>Secret</p><input required>
      </form></section>`;
  });
  await page.locator(".oversize").press("End");
  await tab.until(() => document.querySelector(".oversize")?.scrollTop);
  await page.evaluate(() => document.forms[0].checkValidity());
  expect(await page.locator(".fitted-menu").innerText()).toBe("2 / 2");
  expect(await page.locator(".oversize").count()).toBe(0);
});
