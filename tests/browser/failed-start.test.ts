import { expect, test } from "vitest";
import { brokenCode, openPage, setHidden } from "./open-page";

test("the placard shows without renderer or physics, and a failed start says what to try", async () => {
  const { page } = await openPage({ early: true });
  const entry = await page.evaluate(async () => (await fetch(document.scripts[0].src)).text());
  expect(entry).not.toMatch(/WebGLRenderer|m_fixtureList/);
  const gameCode = new Promise<() => void>((held) =>
    page.route("**/open-game-*.js", (route) => held(() => route.fulfill(brokenCode))),
  );
  await page.reload({ waitUntil: "commit" });
  const failLoad = await gameCode;
  await page.evaluate(setHidden, true); // ends the film
  expect(await page.textContent(".launch-wait")).toBe("Loading battlefield");
  failLoad();
  expect(await page.textContent(".fatal-error")).toContain("The battlefield could not start.");
  expect(await page.locator(".launch-wait").count()).toBe(0);
});

test.each([
  ["too new for the browser", { ...brokenCode, body: "class { static {" }],
  ["gone from the server", { status: 404 }],
])("when the game's code is %s, the page says what to try", async (_, answer) => {
  const { page } = await openPage({ early: true });
  await page.route("**/index-*.js", (route) => route.fulfill(answer));
  await page.reload({ waitUntil: "commit" });
  expect(await page.textContent(".fatal-error")).toContain("The battlefield could not start.");
});

test.each([
  ["Chrome", () => Reflect.deleteProperty(window, "structuredClone")],
  ["Firefox", () => Reflect.deleteProperty(Array.prototype, "findLast")],
])("a %s that reads the code and is too old for the game says so at once", async (_, age) => {
  const { page } = await openPage({ early: true });
  await page.addInitScript(age);
  await page.reload({ waitUntil: "commit" });
  expect(await page.textContent(".fatal-error")).toContain("The battlefield could not start.");
  expect(await page.locator("#studio-intro").count()).toBe(0);
});
