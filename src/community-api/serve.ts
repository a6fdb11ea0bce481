// The server of a published site: HOST, PORT, and WF_TLS_CERT with WF_TLS_KEY for HTTPS.
import { readFileSync } from "node:fs";
import { createServer as createPlainServer } from "node:http";
import { createServer as createSecureServer } from "node:https";
import { resolve } from "node:path";
import { communityApp } from "./app";

const { HOST, PORT = "8080", WF_TLS_CERT, WF_TLS_KEY } = process.env;
const [webRoot = "dist"] = process.argv.slice(2);
const app = communityApp(resolve(webRoot));
const secure = WF_TLS_CERT !== undefined || WF_TLS_KEY !== undefined;
// A certificate that can't be read ends the start: the site must not fall back to plain HTTP.
const server = secure
  ? createSecureServer({ cert: readFileSync(WF_TLS_CERT ?? ""), key: readFileSync(WF_TLS_KEY ?? "") }, app)
  : createPlainServer(app);
server.listen(Number(PORT), HOST, () => console.log(`Serving on ${secure ? "https" : "http"}, port ${PORT}`));
