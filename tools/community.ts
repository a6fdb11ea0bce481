// npm run community: the game with its community server, to try out on this machine. Its data stay in try-out/.
import { randomBytes } from "node:crypto";
import { once } from "node:events";
import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import express from "express";
import { build, runnerImport } from "vite";
import { hashPassphrase } from "../src/community-api/passphrase";
import { spamCheckPaths, spamCheckStandIn } from "./community/spam-check";

const home = "127.0.0.1"; // and nowhere else; "localhost" would be another origin
const port = Number(process.env.PORT) || 8080;
const origin = `http://${home}:${port}`;
const folder = resolve("try-out");
const site = join(folder, "site");
const configFile = join(folder, "config");

// First of all: a start that finds its port taken must not touch what is served there.
const app = express();
await once(app.listen(port, home), "listening");

mkdirSync(folder, { recursive: true, mode: 0o700 });
const kept = existsSync(configFile) ? JSON.parse(readFileSync(configFile, "utf8")) : {};
const passphrase = randomBytes(12).toString("base64url");
const configuration = {
  enabled: true,
  hmac_key: randomBytes(48).toString("hex"),
  secret_key: randomBytes(24).toString("hex"),
  site_key: "try-out",
  storage: folder,
  admin_hash: await hashPassphrase(passphrase),
  ...kept,
  origin,
};
writeFileSync(configFile, JSON.stringify(configuration, undefined, 2), { mode: 0o600 });
if (!kept.admin_hash) console.log(`The owner's passphrase, shown only once: ${passphrase}`);

// Read by the build and by the server alike.
process.env.WF_COMMUNITY_CONFIG = configFile;
process.env.VITE_SPAM_SCRIPT_URL = spamCheckPaths.script;
process.env.VITE_SPAM_VERIFY_URL = origin + spamCheckPaths.verify;
await build({ logLevel: "warn", build: { outDir: site } });
const server = await runnerImport<typeof import("../src/community-api/app")>(resolve("src/community-api/app.ts"));

app.use(spamCheckStandIn(configuration.secret_key)).use(server.module.communityApp(site));
console.log(`Play at ${origin}/ and moderate at ${origin}/community-api/admin`);
