import { RepeatWrapping, SRGBColorSpace, Texture } from "three";
import { loadPicture } from "../loading/outage";

export interface ScanSet {
  map: Texture;
  normalMap: Texture;
  roughnessMap: Texture;
}

/** What stands in for a file that failed, so that its surfaces keep their plain colour instead of turning black. */
const neutralPixels = {
  color: [255, 255, 255],
  roughness: [255, 255, 255],
  normal: [128, 128, 255],
  atlas: [128, 128, 128],
} as const;

type TextureRole = keyof typeof neutralPixels;

const asphaltRepeat = 55; // a tile every two metres of the ground

const pendingLoads = new Set<Promise<void>>();
const sharedTextures = new Map<string, Texture>();

/** Answers at once; the picture follows, or a neutral pixel and a warning. */
export function loadTexture(url: string, role: TextureRole): Texture {
  const texture = new Texture<TexImageSource>();
  if (role === "color" || role === "atlas") texture.colorSpace = SRGBColorSpace;
  const load = loadPicture(url)
    .catch((error) => {
      console.warn(`Field texture unavailable: ${url}`, error);
      return new ImageData(Uint8ClampedArray.of(...neutralPixels[role], 255), 1);
    })
    .then((image) => {
      texture.image = image;
      texture.needsUpdate = true;
    })
    .finally(() => pendingLoads.delete(load));
  pendingLoads.add(load);
  return texture;
}

/** Also waits for the loads that start meanwhile. */
export async function awaitTextures(): Promise<void> {
  while (pendingLoads.size > 0) await Promise.all(pendingLoads);
}

/** Loaded on first use and kept while the page is open. */
function sharedTexture(file: string, role: TextureRole, repeat = 1): Texture {
  const known = sharedTextures.get(file);
  if (known) return known;
  const texture = loadTexture(`./textures/${file}`, role);
  if (role !== "atlas") texture.wrapS = texture.wrapT = RepeatWrapping;
  texture.repeat.setScalar(repeat);
  texture.anisotropy = 8;
  texture.userData.sharedAsset = true;
  sharedTextures.set(file, texture);
  return texture;
}

/** Those in whose place a neutral pixel stands. */
export function plainTextures(): [file: string, texture: Texture][] {
  return [...sharedTextures].filter(([, { image }]) => image instanceof ImageData);
}

/** Asks once more for the pictures that could not be had. Never rejects. */
export function recallTextures(): Promise<unknown> {
  return Promise.allSettled(
    plainTextures().map(async ([file, texture]) => {
      const picture = await loadPicture(`./textures/${file}`);
      texture.dispose(); // the GPU's copy has one pixel
      texture.image = picture;
      texture.needsUpdate = true;
    }),
  );
}

/** Many are read only by shaders, so that no material names them. */
export function filedTextures(): Iterable<Texture> {
  return sharedTextures.values();
}

function scans(name: string, repeat?: number): ScanSet {
  return {
    map: sharedTexture(`scans/${name}_diff_1k.jpg`, "color", repeat),
    normalMap: sharedTexture(`scans/${name}_nor_gl_1k.jpg`, "normal", repeat),
    roughnessMap: sharedTexture(`scans/${name}_rough_1k.jpg`, "roughness", repeat),
  };
}

export function scanSet(kind: string): ScanSet {
  return scans(kind === "brick" ? "broken_brick_wall" : "concrete_layers_02");
}

export function wornAsphaltScans(): ScanSet {
  return scans("worn_asphalt", asphaltRepeat);
}

export function urbanAtlas(): Texture {
  return sharedTexture("urban-material-atlas-v1-lossless.webp", "atlas");
}
