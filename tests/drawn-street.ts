import { readFile } from "node:fs/promises";
import { vi } from "vitest";
import { createHeadlessGame, type HeadlessOptions } from "../src/app/quiet/headless";
import type { WrackfenGame } from "../src/core/game";
import { touchQuery } from "../src/platform/window";
import { BattlefieldGraphics } from "../src/scene/graphics";
import { buildStreet } from "../src/scene/stage";
import { stubCanvas } from "./blank-canvas";

export interface DrawnStreet {
  game: WrackfenGame;
  graphics: BattlefieldGraphics;
}

export interface DrawnWindow {
  width: number;
  height: number;
  /** The game takes a small window for a phone's only on a touch screen. */
  touch?: boolean;
}

const ignore = () => {};
const create = () => ({});

/** What three asks of a graphics card. This one says that it is lost, or all would be prepared on it first. */
const cardAnswers: Partial<Record<string | symbol, unknown>> = {
  isContextLost: () => true,
  getContextAttributes: create,
  getExtension: listeningCard,
  getShaderPrecisionFormat: () => ({ precision: 23 }),
  getParameter: (name: unknown) => (name === "VERSION" ? "WebGL 2.0" : []),
};

/** Takes every call and draws nothing. Its constants are their own names. */
function listeningCard(): object {
  return new Proxy(cardAnswers, {
    get(answers, name) {
      const text = String(name);
      return answers[name] ?? (text === text.toUpperCase() ? text : text.startsWith("create") ? create : ignore);
    },
  });
}

function pageElement() {
  return {
    dataset: {},
    style: {},
    setAttribute: ignore,
    addEventListener: ignore,
    append: ignore,
    getContext: listeningCard,
  };
}

/** As much of a page as the street's renderer asks for. */
function stubPage({ width, height, touch = false }: DrawnWindow): void {
  stubCanvas();
  Object.assign(document, { body: pageElement(), createElementNS: pageElement });
  vi.stubGlobal("window", globalThis);
  vi.stubGlobal("self", globalThis);
  vi.stubGlobal("innerWidth", width);
  vi.stubGlobal("innerHeight", height);
  vi.stubGlobal("devicePixelRatio", 1);
  vi.stubGlobal("addEventListener", ignore);
  vi.stubGlobal("matchMedia", (query: string) => ({ matches: touch && query === touchQuery }));
  for (const name of ["HTMLImageElement", "HTMLCanvasElement", "ImageData"]) vi.stubGlobal(name, class {});
  vi.stubGlobal(
    "ResizeObserver",
    class {
      observe = ignore;
    },
  );
  vi.stubGlobal("createImageBitmap", async () => ({ width: 1, height: 1, close: ignore }));
  vi.stubGlobal("fetch", async (file: string) => new Response(await readFile(`public/${file.split("?")[0]}`)));
}

/** A headless game with the player's own pictures: the real renderer, models and camera, on a card that only listens. */
export async function openDrawnStreet(options: HeadlessOptions, window: DrawnWindow): Promise<DrawnStreet> {
  stubPage(window);
  const street = await buildStreet(options.district ?? 0);
  const game = createHeadlessGame({
    ...options,
    graphics: (settings) => new BattlefieldGraphics(document.body, settings, street),
    // A headless hero is steered by directions on the ground.
    watch: { page: window, graphics: { preparing: false, movementVector: (x, z) => ({ x, z }) } },
  });
  const { graphics } = game;
  if (!(graphics instanceof BattlefieldGraphics)) throw new Error("The street isn't drawn");
  await Promise.all([graphics.charactersReady, graphics.aircraftReady]);
  if (graphics.characters.error) throw new Error(graphics.characters.error);
  await graphics.characters.prepareFinisherGeometry();
  return { game, graphics };
}
