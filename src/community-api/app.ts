import { realpathSync } from "node:fs";
import { join } from "node:path";
import { constants } from "node:zlib";
import compression from "compression";
import express, { type ErrorRequestHandler, type Express, type Request, type Response } from "express";
import { fieldOf, isIntegerIn } from "../core/saves/fields";
import { isConfiguration } from "./config";
import { tagByContent } from "./content-tag";
import { desk, deskPath } from "./desk";
import deskStyle from "./desk.css?raw";
import { type Door, endpoint } from "./endpoint";
import { Sessions } from "./identity";

const serverPaths = /^\/community-api(\/|$)/i;
// The usual effort and window save a hundredth of a first visit's bytes, and take over a gigabyte once a class opens the game.
const brotli = { params: { [constants.BROTLI_PARAM_QUALITY]: 3, [constants.BROTLI_PARAM_LGWIN]: 16 } };

/** The bare status: the library's own page would show the server's paths. */
const answerFailure: ErrorRequestHandler = (error, _request, response, next) => {
  if (response.headersSent) {
    next(error);
    return;
  }
  const status = fieldOf(error, "status");
  response.sendStatus(isIntegerIn(status, 400, 499) ? Number(status) : 500);
};

/** The music is plain samples, which pack well, unlike every other sound. A part of a file must stay what was asked for. */
function isPacked(request: Request, response: Response): boolean {
  if (request.headers.range) return false;
  return response.getHeader("Content-Type") === "audio/wav" || compression.filter(request, response);
}

/** The built site and the community, as one listener. A test may hand in a clock in milliseconds. */
export function communityApp(webRoot: string, clock: () => number = Date.now): Express {
  const door: Door = {
    webRoot: realpathSync(webRoot),
    sessions: new Sessions(),
    now: () => Math.floor(clock() / 1000),
  };
  const app = express();
  app.set("case sensitive routing", true).set("strict routing", true).set("query parser", "simple").set("etag", false);
  app.disable("x-powered-by");
  app.all("/community-api/", (request, response) => endpoint(door, request, response));
  app.all(deskPath, (request, response) => desk(door, request, response));
  app.get("/community-api/desk.css", (_request, response) => {
    response.type("css").send(deskStyle);
  });
  app.use((request, response, next) => {
    if (serverPaths.test(request.path) || isConfiguration(door.webRoot, request.path)) response.status(404).end();
    else next();
  });
  app.use(compression({ filter: isPacked, brotli }));
  // The build puts a hash into these names alone.
  app.use("/assets", express.static(join(door.webRoot, "assets"), { immutable: true, maxAge: "1y" }));
  app.use(express.static(door.webRoot, { dotfiles: "ignore", setHeaders: tagByContent }));
  app.use((_request, response) => {
    response.sendStatus(404);
  });
  app.use(answerFailure);
  return app;
}
