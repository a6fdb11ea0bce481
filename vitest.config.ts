import { readdirSync, readFileSync } from "node:fs";
import { dirname, join, relative } from "node:path";
import { defaultExclude, defineConfig } from "vitest/config";
import { parseCLI } from "vitest/node";
import { browserTurns } from "./tools/browser/turn.ts"; // Vite asks for the ending

const minutes = 60_000;
// Vitest doesn't hand `--dir` down to projects.
const { dir } = parseCLI(["vitest", ...process.argv.slice(2)], { allowUnknownOptions: true }).options;

/** A module or a global that a test replaces would stay so for all later files of its worker. */
const replacement = /\bvi\.(mock|doMock|resetModules|stub\w+|useFakeTimers)\(|\bstubCanvas\b/;

/** The long plays in `tests/` do too: files that run alone begin first, so no long one is left for the end. */
function runsAlone(file: string): boolean {
  return dirname(file) === "tests" || replacement.test(readFileSync(file, "utf8"));
}

const alone = ["src", "tests", "tools"]
  .flatMap((folder) => readdirSync(folder, { recursive: true, encoding: "utf8" }).map((file) => join(folder, file)))
  .filter((file) => file.endsWith(".test.ts") && runsAlone(file))
  .map((file) => relative(dir ?? "", file).replaceAll("\\", "/"))
  .filter((file) => !file.startsWith("../"));

const unit = {
  dir,
  exclude: [...defaultExclude, ".work/**", "tests/browser/**"],
  testTimeout: 2 * minutes,
  hookTimeout: 2 * minutes,
};

export default defineConfig({
  test: {
    projects: [
      { test: { ...unit, name: "unit-alone", include: alone } },
      {
        test: {
          ...unit,
          name: "unit-shared",
          include: ["**/*.test.ts"],
          exclude: [...unit.exclude, ...alone],
          isolate: false, // a worker loads the game once for all its files
        },
      },
      {
        test: {
          name: "browser",
          dir,
          include: ["tests/browser/*.test.ts"],
          globalSetup: "tests/browser/build-once.ts",
          maxWorkers: browserTurns,
          sequence: { groupOrder: 1 }, // after the unit tests, which take all cores
          env: { GALLIVM_PERF: "nopt" }, // Mesa compiles a new shader in a third of the time, but draws slower
          testTimeout: 10 * minutes,
          hookTimeout: 30 * minutes, // includes the wait for a turn
        },
      },
    ],
  },
});
