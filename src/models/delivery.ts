import { MeshoptDecoder } from "three/addons/libs/meshopt_decoder.module.js";
import type { GLTF, GLTFLoader } from "three/addons/loaders/GLTFLoader.js";
import { renewLoadLimits, withLoadLimit } from "../drawing/loading/asset-queue";
import { throughOutage } from "../drawing/loading/outage";
import { isPhoneApp } from "../platform/phone-bridge";
import published from "./model-manifest.json";

const deliveryConfig = { store: "wrackfen-field-models-v1", revisionDigits: 16 } as const;

/** The compressed copy of a model, as it was published. */
export interface ModelManifestEntry {
  file: string;
  bytes: number;
  sha256: string;
}

/** By the uncompressed file's name. Written by tools/assets/manifest.ts. */
export const modelManifest: ReadonlyMap<string, ModelManifestEntry> = new Map(Object.entries(published));

const downloads = new Map<string, Promise<ArrayBuffer>>();
let cacheOpening: Promise<Cache | undefined> | undefined;

/** For a failed cache: the model is then downloaded again, and all else goes on. */
const goOnWithout = (): undefined => undefined;

/** A changed file gets a new address, for every cache on the way. */
function revisionUrl({ file, sha256 }: ModelManifestEntry): string {
  return `./${file}?rev=${sha256.slice(0, deliveryConfig.revisionDigits)}`;
}

async function prune(cache: Cache): Promise<void> {
  const current = [...modelManifest.values()].map((entry) => new URL(revisionUrl(entry), document.baseURI).href);
  const outdated = (await cache.keys()).filter(({ url }) => !current.includes(url));
  await Promise.allSettled(outdated.map((request) => cache.delete(request)));
}

async function openPrunedCache(): Promise<Cache | undefined> {
  if (isPhoneApp || typeof caches === "undefined") return;
  const cache = await caches.open(deliveryConfig.store);
  await prune(cache).catch(goOnWithout);
  return cache;
}

/** Opened once a page, also when that fails. */
export function openModelCache(): Promise<Cache | undefined> {
  cacheOpening ??= openPrunedCache().catch(goOnWithout);
  return cacheOpening;
}

async function isPublished(bytes: ArrayBuffer, entry: ModelManifestEntry): Promise<boolean> {
  if (bytes.byteLength !== entry.bytes) return false;
  if (!crypto.subtle) return true; // a page that came without HTTPS can make no digest
  const digest = new Uint8Array(await crypto.subtle.digest("SHA-256", bytes));
  const digits = Array.from(digest, (byte) => byte.toString(16).padStart(2, "0")).join("");
  return digits === entry.sha256;
}

/** The whole file, however slow the line. Each piece that arrives tells all loads that the line is alive. */
async function download(url: string): Promise<ArrayBuffer> {
  const stall = new AbortController();
  const receive = async (): Promise<ArrayBuffer> => {
    const response = await fetch(url, { signal: stall.signal });
    if (!response.ok) throw new Error(`Model HTTP ${response.status}`);
    const countArrival = new TransformStream<Uint8Array, Uint8Array>({
      transform(piece, rest) {
        renewLoadLimits();
        rest.enqueue(piece);
      },
    });
    return new Response(response.body?.pipeThrough(countArrival)).arrayBuffer();
  };
  try {
    return await withLoadLimit(receive(), url);
  } catch (error) {
    stall.abort(); // or it keeps its connection
    throw error;
  }
}

/** The published bytes, from the store or the network. A damaged stored copy is replaced once. */
export async function fetchVerifiedModel(
  url: string,
  entry: ModelManifestEntry,
  bypassCache = false,
): Promise<ArrayBuffer> {
  const cache = await openModelCache();
  const stored = bypassCache ? undefined : await cache?.match(url).catch(goOnWithout);
  const bytes = await (stored?.arrayBuffer() ?? download(url));
  renewLoadLimits();
  if (await isPublished(bytes, entry)) {
    if (!stored) cache?.put(url, new Response(bytes)).catch(goOnWithout);
    return bytes;
  }
  if (!stored) throw new Error("Model integrity mismatch");
  await cache?.delete(url).catch(goOnWithout);
  return fetchVerifiedModel(url, entry, true);
}

function sharedDownload(entry: ModelManifestEntry): Promise<ArrayBuffer> {
  const url = revisionUrl(entry);
  let bytes = downloads.get(url);
  if (!bytes) {
    bytes = throughOutage(() => fetchVerifiedModel(url, entry)).finally(() => downloads.delete(url));
    downloads.set(url, bytes);
  }
  return bytes;
}

/** Loads a file as it is, however slow the line. */
export function loadPlainModel(loader: GLTFLoader, path: string): Promise<GLTF> {
  return withLoadLimit(loader.loadAsync(path, renewLoadLimits), path);
}

/** Loads the verified compressed copy of `path` if it can, and else the file itself. Run it through `assetQueue`. */
export async function loadDeliveredModel(loader: GLTFLoader, path: string): Promise<GLTF> {
  const folder = path.slice(0, path.lastIndexOf("/") + 1);
  const name = path.slice(folder.length);
  const entry = modelManifest.get(name);
  if (entry && MeshoptDecoder.supported) {
    try {
      return await loader.setMeshoptDecoder(MeshoptDecoder).parseAsync(await sharedDownload(entry), folder);
    } catch (error) {
      console.warn(`Using original model after compressed delivery failure: ${name}`, error);
    }
  }
  return loadPlainModel(loader, path);
}
