import { defaultExclude, defineConfig } from "vitest/config";
import { parseCLI } from "vitest/node";

const minutes = 60_000;
// Vitest doesn't hand `--dir` down to projects.
const { dir } = parseCLI(["vitest", ...process.argv.slice(2)], { allowUnknownOptions: true }).options;

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: "unit",
          dir,
          include: ["**/*.test.ts"],
          exclude: [...defaultExclude, ".work/**", "tests/browser/**"],
          testTimeout: 2 * minutes,
          hookTimeout: 2 * minutes,
        },
      },
      {
        test: {
          name: "browser",
          dir,
          include: ["tests/browser/*.test.ts"],
          globalSetup: "tests/browser/build-once.ts",
          fileParallelism: false,
          sequence: { groupOrder: 1 }, // after the unit tests: software drawing takes all cores
          testTimeout: 10 * minutes,
          hookTimeout: 30 * minutes, // includes the wait for a turn
        },
      },
    ],
  },
});
