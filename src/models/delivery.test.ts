import { readFile } from "node:fs/promises";
import { GLTFLoader } from "three/addons/loaders/GLTFLoader.js";
import { afterEach, expect, test, vi } from "vitest";
import { listCompressedModels } from "../../tools/assets/models/manifest";
import manifest from "./model-manifest.json";

const page = "https://game.test/play/";
const carUrl = `./models/car-meshopt.glb?rev=${manifest["car.glb"].sha256.slice(0, 16)}`;
const carKey = new URL(carUrl, page).href;
const sound = new Uint8Array(await readFile("public/models/car-meshopt.glb"));
const damaged = sound.with(-1, sound[sound.length - 1] ^ 1);

type Bytes = Uint8Array<ArrayBuffer>;

function storeOver(files: Map<string, Bytes>) {
  return {
    keys: async () => [...files.keys()].map((url) => ({ url })),
    match: async (url: string) => (files.has(carKey) && url === carUrl ? new Response(files.get(carKey)) : undefined),
    put: async (url: string, copy: Response) =>
      files.set(new URL(url, page).href, new Uint8Array(await copy.arrayBuffer())),
    delete: async (key: string | Request) => files.delete(typeof key === "string" ? new URL(key, page).href : key.url),
  };
}

/** A fresh page, whose server answers as told and whose direct loads never end unless a test says so. */
async function visit(serve: () => Response, files = new Map<string, Bytes>()) {
  const fetch = vi.fn(async (url: string) => serve());
  vi.stubGlobal("fetch", fetch);
  vi.stubGlobal("document", { baseURI: page });
  vi.stubGlobal("caches", { open: async () => storeOver(files) });
  vi.resetModules();
  const { loadDeliveredModel } = await import("./delivery");
  const loader = new GLTFLoader();
  const direct = vi.spyOn(loader, "loadAsync").mockReturnValue(new Promise(() => {}));
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  return { fetch, files, direct, warn, load: (name = "car.glb") => loadDeliveredModel(loader, `./models/${name}`) };
}

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test("the manifest lists the published files as they are", async () => {
  expect(manifest).toEqual(await listCompressedModels());
});

test("callers share one download, and the next visit needs none", async () => {
  const first = await visit(() => new Response(sound));
  const [one, other] = await Promise.all([first.load(), first.load()]);
  expect(one.scene).not.toBe(other.scene);
  expect(first.fetch.mock.calls.map(([url]) => url)).toEqual([carUrl]);
  await vi.waitFor(() => expect(first.files.has(carKey)).toBe(true));
  const second = await visit(() => new Response(sound), first.files);
  expect((await second.load()).scene.children).toHaveLength(1);
  expect(second.fetch).not.toHaveBeenCalled();
});

test("a damaged stored copy is replaced without a word, and an older build's files go", async () => {
  const stored = new Map([
    [carKey, damaged],
    [`${page}models/car-meshopt.glb?rev=0`, sound],
  ]);
  const { load, warn } = await visit(() => new Response(sound), stored);
  await load();
  await vi.waitFor(() =>
    expect([...stored].map(([url, bytes]) => [url, bytes.at(-1)])).toEqual([[carKey, sound.at(-1)]]),
  );
  expect(warn).not.toHaveBeenCalled();
});

test("a store that doesn't open is done without", async () => {
  const { load, fetch } = await visit(() => new Response(sound));
  const open = vi.fn(() => Promise.reject(new Error("denied")));
  vi.stubGlobal("caches", { open });
  await load();
  await load();
  expect([open.mock.calls.length, fetch.mock.calls.length]).toEqual([1, 2]);
});

test.each([
  ["Model integrity mismatch", () => new Response(damaged)],
  ["Model HTTP 404", () => new Response("", { status: 404 })],
])("after %s the plain file is loaded, and nothing is stored", async (message, serve) => {
  const { load, direct, warn, files } = await visit(serve);
  direct.mockRejectedValue(new Error("the plain file's answer"));
  await expect(load()).rejects.toThrow("the plain file's answer");
  expect(direct.mock.calls.map(([path]) => path)).toEqual(["./models/car.glb"]);
  expect(warn.mock.calls).toEqual([
    ["Using original model after compressed delivery failure: car.glb", new Error(message)],
  ]);
  expect(files.size).toBe(0);
});

test.each([
  [20_000, 0],
  [40_000, 1],
])("an outage of %i ms makes %i plain loads", async (outage, plainLoads) => {
  let isBack = false;
  const { load, direct } = await visit(() => {
    if (!isBack) throw new TypeError("Failed to fetch");
    return new Response(sound);
  });
  vi.useFakeTimers();
  void load();
  await vi.advanceTimersByTimeAsync(outage);
  isBack = true;
  await vi.advanceTimersByTimeAsync(5000);
  expect(direct).toHaveBeenCalledTimes(plainLoads);
});

test("a page that can make no digests goes by a model's length", async () => {
  vi.stubGlobal("crypto", {});
  const { load, direct } = await visit(() => new Response(sound));
  expect((await load()).scene.children).toHaveLength(1);
  expect(direct).not.toHaveBeenCalled();
});

test("an unlisted file is loaded directly, and given up when it stalls", async () => {
  const { load, fetch } = await visit(() => new Response(sound));
  vi.useFakeTimers();
  const outcome = load("hands.glb").catch(String);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await outcome).toMatch("hands.glb timed out");
  expect(fetch).not.toHaveBeenCalled();
});
