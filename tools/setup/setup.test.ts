import { spawnSync } from "node:child_process";
import { expect, test } from "vitest";

test.each([
  ["20.18.3", 1],
  ["20.19.0", 0],
  ["21.7.3", 1],
  ["22.11.0", 1],
  ["22.12.0", 0],
  ["24.0.0", 0],
])("Node %s ends the set-up with %i, and installs nothing", (node, ending) => {
  const other = `data:text/javascript,Object.defineProperty(process, 'versions', { value: { node: '${node}' } })`;
  const { status, stdout, stderr } = spawnSync(process.execPath, ["--import", other, "tools/setup/setup.mjs"], {
    encoding: "utf8",
    env: { ...process.env, PATH: "" }, // finds no npm
  });
  expect([status, stdout]).toEqual([ending, ""]);
  if (ending) expect(stderr).toMatch(/needs Node 20\.19 or newer, but not/);
});
