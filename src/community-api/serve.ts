// The server of a published site: HOST, PORT, and WF_TLS_CERT with WF_TLS_KEY for HTTPS.
import { createServer } from "node:http";
import { resolve } from "node:path";
import { communityApp } from "./app";
import { createSecureServer } from "./secure-server";

const { HOST, PORT, WF_TLS_CERT, WF_TLS_KEY } = process.env;
const port = Number(PORT || 8080);
const [webRoot = "dist"] = process.argv.slice(2);
const app = communityApp(resolve(webRoot));
const secure = WF_TLS_CERT !== undefined || WF_TLS_KEY !== undefined;
// Never plain HTTP instead of a certificate that can't be read: that ends the start.
const server = secure ? createSecureServer(WF_TLS_CERT ?? "", WF_TLS_KEY ?? "", app) : createServer(app);
server.listen(port, HOST, () => console.log(`Serving on ${secure ? "https" : "http"}, port ${port}`));
