// Runs a TypeScript tool, which Node 20 can't do by itself. The tool finds its arguments in `process.argv.slice(2)`.
import { resolve } from "node:path";
import { runnerImport } from "vite";

const [tool] = process.argv.splice(2, 1);
if (!tool) throw new Error("Name the tool: npm run tool <file> [arguments]");
await runnerImport(resolve(tool));
