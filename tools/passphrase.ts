// npm run passphrase: the hash of a passphrase for the community's configuration. What is typed is not shown.
import { createInterface } from "node:readline/promises";
import { Writable } from "node:stream";
import { hashPassphrase, longestPassphrase } from "../src/community-api/passphrase";

const silence = new Writable({ write: (_chunk, _encoding, done) => done() });
const terminal = createInterface({ input: process.stdin, output: silence, terminal: process.stdin.isTTY });
if (process.stdin.isTTY) console.error("Type the owner's passphrase, then press Enter.");
const [line = ""] = await new Promise<string[]>((done) => {
  terminal.once("line", (text) => done([text]));
  terminal.once("close", () => done([]));
});
terminal.close();
const bytes = Buffer.byteLength(line);
if (bytes < 1 || bytes > longestPassphrase) {
  console.error(`A passphrase has 1 to ${longestPassphrase} bytes.`);
  process.exitCode = 1;
} else {
  console.log(await hashPassphrase(line));
}
