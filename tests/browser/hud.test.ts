import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { settingRanges } from "../../src/core/saves/settings";
import { inSimpleStickZone } from "../../src/interface/stick";
import { radioLines } from "../../src/radio/lines";
import type { TabOptions } from "../../tools/browser/tab";
import { openPage } from "./open-page";

// biome-ignore format: a list of names
const hudBoxes = [
  ".brand", ".wave-readout", ".top-actions", ".vitals", ".map-panel", "#rescue-guide", "#boss-hud", "#toast",
  "#combat-caption", ".loadout", ".stick", ".ability", ".dodge-button", "#fire-button", "#vehicle-action",
  "#simple-action", "#phone-stock",
].join();

async function openHud(options?: TabOptions): Promise<Page> {
  const { page } = await openPage({ path: "fixtures/interface.html", scene: "play", ...options });
  await page.waitForFunction(() => window.interfaceFixture);
  return page;
}

/** Runs in the page: boss bar, tracker, caption, toast and vehicle button, all at once. */
function crowdHud(): void {
  const { ui, run } = window.interfaceFixture;
  const target = { x: 30, z: -20 };
  const points = [{ x: 0, z: 5 }, { x: 0, z: -20 }, target];
  const detail =
    "Stay in the 5m shelter ring for 18 seconds and fight. Nearby infected do not stop the timer. Leave to recover; progress is kept.";
  ui.updateRescue(
    { marker: "relay", step: "hold", title: "Hold the relay ring", detail, target, distance: 39, progress: 0.4 },
    { x: 2000, y: 0 },
    undefined,
    { points, marker: "relay", distance: 55 },
    "1 gunship / up to 25 HP + 35 shield / 350 score",
  );
  ui.combatCaption(
    "rescue-ready",
    0,
    "Rovan, there are people alive in this district. Clear a way and bring them home.",
  );
  ui.toast("FINAL STAND / RESERVES LOADED / MEDKIT MARKED", 1, "reward");
  run.bossArrival = { x: 0, z: 20, time: 2 };
  ui.update(run, "MOTORCYCLE", 0);
  ui.updateSupport(run, 5, 0);
}

function measure(page: Page) {
  return page.$$eval(hudBoxes, (elements) =>
    elements.flatMap((element) => {
      const { left, top, right, bottom, width } = element.getBoundingClientRect();
      const takesTouches = element.matches("button, :has(button)");
      return width > 0 ? [{ name: element.id || element.className, left, top, right, bottom, takesTouches }] : [];
    }),
  );
}

type Edges = Record<"left" | "top" | "right" | "bottom", number>;

function overlap(a: Edges, b: Edges): boolean {
  return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}

test.each([
  [1280, 720, false],
  [1280, 590, false],
  [900, 520, false],
  [700, 500, false],
  [911, 433, false],
  [683, 325, false],
  [640, 800, false],
  [844, 390, true],
  [667, 375, true],
  [390, 844, true],
  [568, 320, true],
  [320, 568, true],
])("at %d x %d a crowded HUD covers neither itself nor the middle of the street", async (width, height, touch) => {
  const page = await openHud({ size: { width, height }, touch });
  const middle = { left: width / 4, right: width * 0.75, top: height / 4, bottom: height * 0.75 };
  const faults: string[] = [];
  const { min, max } = settingRanges.controlScale;
  const layouts = (["simple", "advanced"] as const).flatMap((controlMode) =>
    [false, true].flatMap((leftHanded) =>
      [min, 1, max].map((controlScale) => ({ controlMode, leftHanded, controlScale })),
    ),
  );
  for (const layout of layouts) {
    await page.evaluate((changes) => {
      const { ui } = window.interfaceFixture;
      Object.assign(ui.settings, changes);
      ui.controlLayout();
      ui.clearTransient();
    }, layout);
    await page.evaluate(crowdHud);
    const boxes = await measure(page);
    expect(boxes.map(({ name }) => name)).toEqual(expect.arrayContaining(["boss-hud", "toast", "rescue-guide"]));
    const { controlMode, leftHanded, controlScale } = layout;
    // The largest controls, the smallest phones and low windows can't.
    const keepsMiddle = controlScale <= 1 && (touch ? Math.max(width, height) > 600 : height >= 500);
    for (const [index, box] of boxes.entries()) {
      const fault = (what: string) => faults.push(`${Object.values(layout)}: ${box.name} ${what}`);
      if (box.left < 0 || box.top < 0 || box.right > width || box.bottom > height) fault("leaves the window");
      if (keepsMiddle && overlap(box, middle)) fault("is in the middle");
      for (const other of boxes.slice(index + 1)) if (overlap(box, other)) fault(`meets ${other.name}`);
      const inZone = inSimpleStickZone(leftHanded ? box.right : box.left, box.bottom, width, height, leftHanded);
      if (touch && controlMode === "simple" && box.takesTouches && inZone) fault("takes the stick's touches");
    }
  }
  expect(faults).toEqual([]);
});

/** Runs in the page: the Warden arrives, and goes once round the hero; answers the boxes of the pointer, degree by degree. */
function leadPointerRound(feet: { x: number; y: number }): Edges[] {
  const { ui } = window.interfaceFixture;
  ui.bossBearing(null, feet);
  ui.wardenArrival(); // his card can stand under the map
  ui.threatSafeAreas.invalidate();
  return Array.from({ length: 361 }, (_, degrees) => {
    const angle = (degrees * Math.PI) / 180;
    ui.wardenContact({ x: 9000 * Math.cos(angle), y: 9000 * Math.sin(angle) }, 88, "playing");
    const { left, top, right, bottom } = ui.el("warden-contact").getBoundingClientRect();
    return { left, top, right, bottom };
  });
}

test.each([
  [1280, 720, "advanced", false, 110],
  [844, 390, "simple", true, 60],
  [390, 664, "simple", true, 60],
  [568, 320, "simple", true, 20],
] as const)("at %d x %d the Warden's pointer covers neither hero nor panels, and never hops", async (...row) => {
  const [width, height, controlMode, touch, below] = row; // the camera sinks him to show the Cycler as well
  const page = await openHud({ size: { width, height }, touch, settings: { controlMode } });
  await page.evaluate(crowdHud);
  const [x, y] = [width / 2, height / 2 + below];
  const round = await page.evaluate(leadPointerRound, { x, y });
  const hero = { name: "hero", left: x - 10, top: y - 54, right: x + 10, bottom: y };
  const panels = ["vitals", "rescue-guide", "map-panel", "combat-caption", "loadout", "phone-stock"];
  const boxes = [hero, ...(await measure(page)).filter(({ name }) => panels.includes(name))];
  expect(boxes.filter((box) => round.some((place) => overlap(place, box)))).toEqual([]);
  const steps = round.slice(1).map(({ left, top }, i) => Math.hypot(left - round[i].left, top - round[i].top));
  expect(Math.max(...steps)).toBeLessThan(80);
});

test.each([
  [1280, 590],
  [640, 360],
])("at %d x %d a mouse's window keeps all that the HUD says", async (width, height) => {
  const page = await openHud({ size: { width, height } });
  await page.evaluate(() => {
    const { ui } = window.interfaceFixture;
    Object.assign(ui.settings, { controlMode: "advanced" });
    ui.controlLayout();
  });
  await page.evaluate(crowdHud);
  for (const part of [
    "#rescue-detail",
    "#rescue-reward",
    ".map-panel .map-legend",
    ".time-block",
    "#district-label",
    "#air-status",
    '[data-action="sound"]',
  ])
    expect(await page.locator(part).first().isVisible(), part).toBe(true);
});

test("a phone's tracker shows the line that tells what to do: at a place to get off, and where to lead a follower", async () => {
  const page = await openHud({ size: { width: 568, height: 320 }, touch: true });
  for (const [now, line] of [
    [{ step: "vehicle", distance: 40 }, "The cache"],
    [{ step: "vehicle", distance: 4 }, "Exit your ride."],
    [{ step: "fetch", distance: 4 }, "The cache"],
    [{ step: "meet", distance: 40, title: "Meet Corrick / 1/2 following" }, "Meet Corrick / 1/2 following"],
    [{ step: "escort", distance: 40, title: "Bring him home", detail: "Lead him to EVAC." }, "Lead him to EVAC."],
    [{ step: "escort", distance: 4, title: "Join them", detail: "You both need to be inside." }, "Join them"],
  ] as const) {
    await page.evaluate((changes) => {
      const cache = { marker: "detour", target: { x: 0, z: 0 }, progress: null } as const;
      const texts = { title: "The cache", detail: "Exit your ride." };
      window.interfaceFixture.ui.updateRescue({ ...cache, ...texts, ...changes });
    }, now);
    expect((await page.locator("#rescue-guide [role=status]").innerText()).trim()).toBe(line);
  }
});

test("infected who run through a ring don't make the tracker flicker between two orders", async () => {
  const page = await openHud();
  await page.clock.install({ time: 0 });
  await page.clock.pauseAt(60_000);
  const orders: string[] = [];
  for (const step of ["hold", "cover", "hold", "hold", "cover", "cover"] as const) {
    await page.evaluate((now) => {
      const ring = { marker: "relay", detail: "", target: { x: 0, z: 0 }, distance: 2, progress: null } as const;
      window.interfaceFixture.ui.updateRescue({ ...ring, step: now, title: now });
    }, step);
    orders.push(await page.locator("#rescue-title").innerText());
    await page.clock.runFor(500);
  }
  expect(orders).toEqual(["hold", "cover", "cover", "hold", "hold", "cover"]);
});

test("once the last wave's quota is met, its readout counts the tasks that the district still waits for", async () => {
  const page = await openHud();
  const readouts = await page.evaluate(() => {
    const { ui, run } = window.interfaceFixture;
    return [419, 420, 1604].map((waveKills) => {
      ui.update(Object.assign(run, { wave: 4, waveKills }), null, 0);
      return document.querySelector("#wave-counter")?.textContent;
    });
  });
  expect(readouts).toEqual(["419/420", "TASKS 0/7", "TASKS 0/7"]);
});

test("the pause menu sends the player to where the tracker led him, also from a walk for ammunition", async () => {
  const page = await openHud({ scene: "relay" });
  const orders = await page.evaluate(() => {
    const { ui, run, profile } = window.interfaceFixture;
    Object.assign(run, { phase: "paused", wave: 4, waveKills: 9999 });
    const way = { step: "fetch", title: "", detail: "", target: { x: 0, z: 5 }, distance: 9, progress: null } as const;
    ui.updateRescue({ ...way, marker: "operation" }, undefined, undefined, null, "650 score");
    ui.updateRescue({ ...way, marker: "ammo" });
    ui.showPhase(run, profile, false);
    return document.querySelector(".mission-status")?.textContent;
  });
  expect(orders).toContain("Next: Secure the street shelter.");
});

test("in low windows the door's button hides neither the hero nor a subtitle", async () => {
  const tab = await openPage({ undrawn: true, scene: "building-door" });
  const longest = Object.values(radioLines).reduce((a, b) => (b.line.length > a.line.length ? b : a)).line;
  for (const [width, height] of [
    [911, 433],
    [640, 320],
  ]) {
    await tab.page.setViewportSize({ width, height });
    await tab.play(0.2);
    const hidden = await tab.page.evaluate((line) => {
      const { state, settings, graphics, ui } = window.game;
      const feet = graphics.screenPoint(state.player.x, state.player.z).y;
      const hero = { top: feet - 0.15 * innerHeight, bottom: feet };
      return (["simple", "advanced"] as const).flatMap((controlMode) => {
        settings.controlMode = controlMode;
        ui.controlLayout();
        ui.combatCaption("rescue-ready", 0, line);
        const [button, caption] = [".breach-entry", "#combat-caption"].map((part) => {
          const { top = 0, bottom = 0 } = document.querySelector(part)?.getBoundingClientRect() ?? {};
          return { top, bottom };
        });
        if (button.bottom === 0) return ["the button itself"];
        return Object.entries({ hero, caption }).flatMap(([name, box]) =>
          button.top < box.bottom && box.top < button.bottom ? [`${name}, ${controlMode}`] : [],
        );
      });
    }, longest);
    expect(hidden, `${width} x ${height}`).toEqual([]);
  }
});

test("refreshing an unchanged run leaves the page alone", async () => {
  const page = await openHud();
  await page.evaluate(crowdHud);
  const changes = await page.evaluate(() => {
    const { ui, run } = window.interfaceFixture;
    ui.divineCue(null);
    const watcher = new MutationObserver(() => {});
    watcher.observe(document.body, { subtree: true, attributes: true, childList: true, characterData: true });
    for (let turn = 0; turn < 20; turn++) {
      ui.update(run, "MOTORCYCLE", 0.08);
      ui.updateSupport(run, 5, 0);
      ui.divineCue(null);
    }
    return watcher.takeRecords().map(({ target, attributeName }) => `${target.nodeName} ${attributeName}`);
  });
  expect(changes).toEqual([]);
});

/** Answers what the line of toasts and banners says after so many milliseconds of a clock that stands still meanwhile. */
async function watchLine() {
  const page = await openHud({ size: { width: 1280, height: 720 } });
  await page.clock.install({ time: 0 });
  await page.clock.pauseAt(60_000);
  const lineAfter = async (milliseconds: number) => {
    await page.clock.runFor(milliseconds);
    return (await page.locator(".hud-line > .visible").allTextContents()).join();
  };
  return { page, lineAfter };
}

test("rewards take turns on the toast line, and return after a warning or a banner; a toast outlasts what hides it", async () => {
  const { page, lineAfter } = await watchLine();
  await page.evaluate(() => {
    const { ui } = window.interfaceFixture;
    for (const text of ["A", "B", "B", "C"]) ui.toast(text, 0, "reward");
    ui.toast("DROPPED");
  });
  expect([await lineAfter(4499), await lineAfter(1)]).toEqual(["A", "B"]);
  await page.evaluate(() => window.interfaceFixture.ui.toast("WARNING", 1));
  expect([await lineAfter(2499), await lineAfter(1), await lineAfter(4499), await lineAfter(1)]).toEqual([
    "WARNING",
    "B",
    "B",
    "C",
  ]);
  await page.evaluate(() => window.interfaceFixture.ui.banner("WAVE"));
  expect([await lineAfter(2499), await lineAfter(1), await lineAfter(4500)]).toEqual(["WAVE", "C", ""]);

  await page.evaluate(() => {
    const { ui } = window.interfaceFixture;
    ui.toast("RESTORED");
    ui.fieldPreparation(true);
  });
  await lineAfter(9000);
  const endPreparation = () => page.evaluate(() => window.interfaceFixture.ui.fieldPreparation(false)); // in every frame
  await page.evaluate(() => Object.assign(document.body.dataset, { alleyCloseup: "true" }));
  await endPreparation();
  await lineAfter(9000);
  await page.evaluate(() => Object.assign(document.body.dataset, { alleyCloseup: "false" }));
  await endPreparation();
  expect([await lineAfter(2499), await lineAfter(1)]).toEqual(["RESTORED", ""]);

  await page.evaluate(() => {
    const { ui, run, profile } = window.interfaceFixture;
    document.body.dataset.alleyCloseup = "true";
    run.phase = "paused"; // in the middle of it
    ui.showPhase(run, profile, true, true);
    ui.toast("GAME SAVED");
  });
  await endPreparation();
  expect(await page.locator("#toast").isVisible()).toBe(true);
  expect([await lineAfter(2499), await lineAfter(1)]).toEqual(["GAME SAVED", ""]);
});

test("a banner is read to its end, and only what matters for longer waits behind it; a gear's gives way", async () => {
  const { page, lineAfter } = await watchLine();
  await page.evaluate(() => {
    const { ui } = window.interfaceFixture;
    ui.banner("SPEED 2", undefined, "gear");
    ui.banner("WAVE 03");
    ui.toast("RESCUE", 1);
    ui.toast("FUEL IGNITED");
    ui.toast("CLEAR THE RING", 1, "warning");
    ui.toast("CAR INCOMING", 1, "companion");
    ui.toast("SHELTER", 1);
    ui.banner("SPEED 3", undefined, "gear");
  });
  expect([await lineAfter(2499), await lineAfter(1)]).toEqual(["WAVE 03", "RESCUE"]);
  await page.evaluate(() => window.interfaceFixture.ui.banner("SPEED 4", undefined, "gear"));
  expect([await lineAfter(2499), await lineAfter(1), await lineAfter(2500)]).toEqual(["RESCUE", "SHELTER", ""]);
  await page.evaluate(() => {
    const { ui } = window.interfaceFixture;
    ui.banner("SPEED 2", undefined, "gear");
    ui.toast("FUEL IGNITED");
  });
  expect([await lineAfter(0), await lineAfter(2500)]).toEqual(["FUEL IGNITED", ""]);
});

test("what companions say takes the line only where it is seen, and gives it back when the tracker appears", async () => {
  const { page, lineAfter } = await watchLine();
  const track = (isTracked: boolean) =>
    page.evaluate((isTracked) => {
      const { ui, run } = window.interfaceFixture;
      ui.show("rescue-guide", isTracked);
      ui.update(run, null, 0);
    }, isTracked);
  const talk = () =>
    page.evaluate(() => {
      const { ui } = window.interfaceFixture;
      ui.toast("SIGNAL FRAGMENT");
      ui.toast("ROOFTOP COVER", 1, "companion");
      ui.toast("SHELTER", 0, "reward");
    });
  await track(true);
  await talk();
  expect([await lineAfter(2499), await lineAfter(1), await lineAfter(4500)]).toEqual([
    "SIGNAL FRAGMENT",
    "SHELTER",
    "",
  ]);
  await track(false);
  await talk();
  expect(await lineAfter(1000)).toBe("ROOFTOP COVER");
  await track(true);
  expect([await lineAfter(0), await lineAfter(4499), await lineAfter(1)]).toEqual(["SHELTER", "SHELTER", ""]);
});

test("milestone cards wait for a phone's banner and Warden card, show one after the other, and end with their run", async () => {
  const page = await openHud();
  const cards = await page.evaluate(() => {
    const { ui, run } = window.interfaceFixture;
    const cardAfter = (refreshes: number, shown = run) => {
      for (let turn = 0; turn < refreshes; turn++) ui.updateKillReward(shown, 1);
      const card = ui.el("kill-reward");
      return card.hidden ? "" : [...card.children].map((line) => line.textContent).join(" | ");
    };
    for (const kills of [4000, 4000, 10000]) ui.killReward(run, kills);
    ui.phoneFocus = true;
    ui.banner("WAVE 03");
    const behindBanner = cardAfter(1);
    ui.wardenArrival();
    ui.wardenContact({ x: 100, y: 100 }, 5, "playing");
    const behindWarden = cardAfter(1);
    ui.phoneFocus = false;
    return [behindBanner, behindWarden, cardAfter(44), cardAfter(4), cardAfter(1, { ...run })];
  });
  expect(cards).toEqual([
    "",
    "",
    "POWER UP | 4,000 ELIMINATED | +12% ATTACK POWER | NEXT POWER UP / 5,000",
    "POWER UP | 10,000 ELIMINATED | +10% FIRE RATE + FULL SHIELD | ALL DISTRICT MILESTONES EARNED",
    "",
  ]);
});

test("the map has hero, boss, pickup and route where the street has them", async () => {
  const page = await openHud({ scene: "boss" });
  await page.evaluate(crowdHud);
  const colors = await page.evaluate(() => {
    const { ui, run } = window.interfaceFixture;
    Object.assign(run.player, { x: 0, z: 0, angle: 0 });
    run.zombies = run.zombies.filter(({ kind }) => kind === "boss").map((boss) => ({ ...boss, x: -25, z: 25 }));
    run.relay = undefined; // its mark lies on the route
    run.pickups = [{ id: 1, kind: "rocket", x: 25, z: 12.5, age: 0 }];
    ui.drawMap(run);
    const brush = document.querySelector("canvas")?.getContext("2d");
    const colorAt = (x: number, y: number) =>
      [...(brush?.getImageData(x, y, 1, 1).data.slice(0, 3) ?? [])].map((part) => part.toString(16)).join("");
    const row = (y: number) => [85, 86, 87, 88, 89, 90].filter((x) => colorAt(x, y) === "ffffff").length;
    const heroTapersDown = row(85) > row(89);
    return {
      hero: colorAt(88, 88),
      heroTapersDown,
      boss: colorAt(44, 132),
      pickup: colorAt(132, 110),
      route: [68, 69, 70, 71].map((y) => colorAt(88, y)),
    };
  });
  expect(colors).toEqual({
    hero: "ffffff",
    heroTapersDown: true,
    boss: "f86d73",
    pickup: "e8cf76",
    route: expect.arrayContaining(["ffc783"]),
  });
});

/** Runs in the page: what moves after a costly kill, and then on the upgrade screen. */
function movingParts(): string[] {
  const { ui, run, profile } = window.interfaceFixture;
  run.player.hp = 15;
  run.kills++;
  run.waveKills++;
  ui.update(run, null, 0);
  ui.showPhase({ ...run, phase: "upgrade" }, profile, false, true);
  return document.getAnimations().flatMap((animation) => {
    const moved = animation.effect instanceof KeyframeEffect ? animation.effect.target : null;
    return moved && !(animation instanceof CSSTransition) ? [moved.id || moved.classList[0]] : [];
  });
}

test("low health, a kill and fresh upgrades are noticed by their motion, unless the game's own setting stills it", async () => {
  const moving = await (await openHud()).evaluate(movingParts);
  expect(moving).toEqual(expect.arrayContaining(["hp-value", "hp-meter", "wave-counter", "upgrade-card"]));
  const calm = await openHud({ settings: { reducedMotion: true } });
  expect(await calm.evaluate(movingParts)).toEqual([]);
});

test("words that a browser has translated stay until the HUD has new ones", async () => {
  const page = await openHud();
  const texts = await page.evaluate(() => {
    const { ui, run } = window.interfaceFixture;
    const name = ui.el("wave-name");
    const dodge = ui.el("dodge-button");
    const words = () => [name.textContent, dodge.title];
    run.wave = 1;
    ui.update(run, null, 0);
    name.innerHTML = "<font><font>VAGUE 2/5</font></font>";
    dodge.title = "Esquiver";
    ui.update(run, null, 0);
    const translated = words();
    run.wave = 2;
    run.player.vehicle = { kind: "mustang", armor: 100, time: 10 };
    ui.update(run, null, 0);
    return [translated, words()];
  });
  expect(texts).toEqual([
    ["VAGUE 2/5", "Esquiver"],
    ["WAVE 3/5", "Boost"],
  ]);
});

test("a browser that translates into Arabic, and turns the page about, leaves each control on its side", async () => {
  const page = await openHud({ size: { width: 844, height: 390 }, touch: true });
  const places = await measure(page);
  await page.evaluate(() => {
    document.documentElement.dir = "rtl";
  });
  expect(await measure(page)).toEqual(places);
});

test("blow upon blow reddens the screen in full, but no more than three times a second", async () => {
  const page = await openHud();
  const [flashes, deepest] = await page.evaluate(() => {
    const { ui, run } = window.interfaceFixture;
    const redness = () => Number(ui.el("damage-vignette").style.opacity);
    let count = 0;
    let most = 0;
    for (let refresh = 0; refresh < 12; refresh++) {
      const before = redness();
      if (refresh % 2 === 0) ui.hurt({ single: refresh % 4 === 0, from: () => ({ x: (refresh % 4) - 1, y: 0 }) });
      ui.update(run, null, 0.08);
      if (redness() > before) count++;
      most = Math.max(most, redness());
    }
    return [count, most];
  });
  expect(flashes).toBeGreaterThan(0);
  expect(flashes).toBeLessThanOrEqual(3);
  expect(deepest).toBeCloseTo(0.7);
});

test("a single blow shows in full on its own side, however lately a touch on the other has reddened the screen", async () => {
  const page = await openHud();
  const seen = await page.evaluate(() => {
    const { ui, run } = window.interfaceFixture;
    const { style } = ui.el("damage-vignette");
    return [0, 1, 2, 3, 4].map((refreshes) => {
      ui.clearTransient();
      ui.hurt({ single: false, from: () => ({ x: -50, y: 0 }) });
      for (let passed = 0; passed < refreshes; passed++) ui.update(run, null, 0.08);
      ui.hurt({ single: true, from: () => ({ x: 50, y: 0 }) });
      let most = 0;
      for (let refresh = 0; refresh < 6; refresh++) {
        ui.update(run, null, 0.08);
        if (style.getPropertyValue("--struck-from").startsWith("100% 50%"))
          most = Math.max(most, Number(style.opacity));
      }
      return most;
    });
  });
  expect(Math.min(...seen)).toBeCloseTo(0.7);
});

test("a press between a touch and a single blow doesn't make two flashes of one", async () => {
  const page = await openHud();
  const sides = await page.evaluate(() => {
    const { ui, run } = window.interfaceFixture;
    const { style } = ui.el("damage-vignette");
    const seen = new Set<string>();
    const refresh = (dt: number) => {
      ui.update(run, null, dt);
      if (Number(style.opacity) > 0) seen.add(style.getPropertyValue("--struck-from"));
    };
    ui.hurt({ single: false, from: () => ({ x: -50, y: 0 }) });
    refresh(0);
    ui.hurt({ single: true, from: () => ({ x: 50, y: 0 }) });
    refresh(0.08);
    return [...seen];
  });
  expect(sides).toEqual([expect.stringMatching("^100% 50%")]);
});

test("who speaks is captioned to his end, though the Warden arrives or the story ends in victory", async () => {
  const page = await openHud({ scene: "reunion" });
  const caption = await page.evaluate(() => {
    const { ui, run, profile } = window.interfaceFixture;
    ui.combatCaption("cure-confirmed", 1);
    ui.wardenArrival();
    run.phase = "victory"; // while he speaks
    ui.showPhase(run, profile, true, true);
    const line = ui.el("caption-line");
    line.style.pointerEvents = "auto"; // or no point finds it
    const { x, y } = line.getBoundingClientRect();
    return document.elementFromPoint(x + 1, y + 1)?.textContent;
  });
  expect(caption).toBe("You hear that, Wobbin? He remembers you.");
});

test("a contrast theme leaves the bars their colour, and what is chosen differs from what is not", async () => {
  const page = await openHud({ scene: "start" });
  const barColor = () =>
    page.evaluate(() => getComputedStyle(window.interfaceFixture.ui.el("hp-fill")).backgroundColor);
  const plain = await barColor();
  await page.emulateMedia({ forcedColors: "active" });
  expect(await barColor()).toBe(plain);
  const grounds = await page.evaluate(() => {
    const { ui } = window.interfaceFixture;
    const groundOf = (selector: string) => {
      const element = ui.modal.querySelector(selector);
      return element && getComputedStyle(element).backgroundColor;
    };
    const difficulty = ["true", "false"].map((chosen) => groundOf(`.difficulty-choice [aria-pressed="${chosen}"]`));
    ui.showSettings("ready", "display");
    return [difficulty, [groundOf(":checked + .switch"), groundOf(":not(:checked) + .switch")]];
  });
  for (const [chosen, other] of grounds) expect(chosen).not.toBe(other);
});
