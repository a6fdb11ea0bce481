import { spawnSync } from "node:child_process";
import { expect, test } from "vitest";

test("a Node that is too old is told so, and nothing is installed", () => {
  const old = "data:text/javascript,Object.defineProperty(process, 'versions', { value: { node: '20.9.0' } })";
  const { status, stdout, stderr } = spawnSync(process.execPath, ["--import", old, "tools/setup/setup.mjs"], {
    encoding: "utf8",
  });
  expect([status, stdout]).toEqual([1, ""]);
  expect(stderr).toMatch(/needs Node 20\.19 or newer/);
});
