import { readFileSync, watchFile } from "node:fs";
import type { RequestListener } from "node:http";
import { createServer, type Server } from "node:https";

const watching = { interval: 1000, persistent: false } as const; // ms

/** Takes up a renewed certificate while it runs. One that can't be read at the start is an error. */
export function createSecureServer(certificateFile: string, keyFile: string, app: RequestListener): Server {
  const certificate = () => ({ cert: readFileSync(certificateFile), key: readFileSync(keyFile) });
  const server = createServer(certificate(), app);
  const renew = () => {
    try {
      server.setSecureContext(certificate());
      console.log("The renewed certificate is in use");
    } catch (error) {
      // Also between the writing of the two files, which don't fit each other then.
      console.error("The old certificate stays in use:", String(error));
    }
  };
  for (const file of [certificateFile, keyFile]) watchFile(file, watching, renew);
  return server;
}
