import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { packagesInstalled } from "./packages.mjs";

test("an install in a parent folder counts until the lock file asks for something else", () => {
  const parent = mkdtempSync(join(tmpdir(), "setup-"));
  onTestFinished(() => rmSync(parent, { recursive: true }));
  const project = join(parent, "tree");
  for (const folder of [parent, project]) mkdirSync(join(folder, "node_modules"), { recursive: true });
  const list = (file: string, packages: object) => writeFileSync(file, JSON.stringify({ packages }));
  const lock = join(project, "package-lock.json");

  list(lock, { "": {}, engine: { version: "1" }, "other-platform": { version: "1", optional: true } });
  expect(packagesInstalled(project)).toBe(false);
  list(join(parent, "node_modules/.package-lock.json"), { engine: { version: "1" } });
  expect(packagesInstalled(project)).toBe(true);
  list(lock, { "": {}, engine: { version: "2" } });
  expect(packagesInstalled(project)).toBe(false);
});
