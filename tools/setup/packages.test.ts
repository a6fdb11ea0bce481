import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { packagesInstalled } from "./packages.mjs";

test("an install above the project counts when it has all that the lock file asks for, and the bundler's binary", () => {
  const parent = mkdtempSync(join(tmpdir(), "setup-"));
  onTestFinished(() => rmSync(parent, { recursive: true }));
  const project = join(parent, "tree");
  for (const folder of [parent, project]) mkdirSync(join(folder, "node_modules"), { recursive: true });
  const list = (file: string, packages: object) => writeFileSync(file, JSON.stringify({ packages }));
  const lock = join(project, "package-lock.json");
  const installed = join(parent, "node_modules/.package-lock.json");
  const bundler = { "node_modules/@rolldown/binding-this-platform": { version: "1", optional: true } };

  list(lock, { "": {}, engine: { version: "1" }, ...bundler, "other-platform": { version: "1", optional: true } });
  expect(packagesInstalled(project)).toBe(false);
  list(installed, { engine: { version: "1" } });
  expect(packagesInstalled(project)).toBe(false);
  list(installed, { engine: { version: "1" }, ...bundler });
  expect(packagesInstalled(project)).toBe(true);
  list(lock, { "": {}, engine: { version: "2" } });
  expect(packagesInstalled(project)).toBe(false);
});
