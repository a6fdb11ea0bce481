// Makes the town's surface images, the same bytes each time: npm run tool tools/assets/textures.ts
import { mkdir, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import sharp from "sharp";
import { seededRandom } from "../../src/core/random";
import { wornAsphalt } from "./textures/asphalt";
import { brickWall } from "./textures/brick";
import { layeredConcrete } from "./textures/concrete";
import { tileSize } from "./textures/fields";
import { flakingPlaster } from "./textures/plaster";
import { wornSteel } from "./textures/steel";
import { renderSurface } from "./textures/surface";

const folder = "public/textures";
const jpegConfig = { byteLimit: 300_000, bestQuality: 90, roughnessQuality: 74, worstQuality: 50 } as const;
// The shader leaves out a rim of each quadrant: `rim` texels of the tile's own repeat fill it, so what it reads tiles.
const atlasConfig = { byteLimit: 1_500_000, quadrant: 512, rim: 6 } as const;
const previewConfig = { byteLimit: 300_000, tile: 256 } as const; // the ground of the encounter preview

const imageOf = (texels: Uint8ClampedArray) =>
  sharp(texels, { raw: { width: tileSize, height: tileSize, channels: 3 } });

async function save(name: string, bytes: Buffer, byteLimit: number): Promise<void> {
  if (bytes.length >= byteLimit) throw new Error(`${name} takes ${bytes.length} bytes; the limit is ${byteLimit}`);
  const path = join(folder, name);
  await mkdir(dirname(path), { recursive: true });
  await writeFile(path, bytes);
  console.log(`${path}  ${Math.round(bytes.length / 1000)} KB`);
}

/** The best JPEG within the limit. Colour keeps its full resolution: a normal map's x and y live in it. */
async function encodeJpeg(texels: Uint8ClampedArray, quality: number): Promise<Buffer> {
  const bytes = await imageOf(texels).jpeg({ quality, mozjpeg: true, chromaSubsampling: "4:4:4" }).toBuffer();
  const isLast = bytes.length < jpegConfig.byteLimit || quality <= jpegConfig.worstQuality;
  return isLast ? bytes : encodeJpeg(texels, quality - 2);
}

/** Joins four tiles in reading order. Each colour may be off by 2 of 255, which saves two fifths of the bytes. */
async function encodeAtlas(tiles: Uint8ClampedArray[]): Promise<Buffer> {
  const { quadrant, rim } = atlasConfig;
  const quadrants = tiles.map(async (tile) => {
    const rimmed = imageOf(tile).extend({ top: rim, bottom: rim, left: rim, right: rim, extendWith: "repeat" });
    // A pipeline of its own, since sharp always resizes before it extends.
    return sharp(await rimmed.png().toBuffer())
      .resize(quadrant)
      .toBuffer();
  });
  return sharp(await Promise.all(quadrants), { join: { across: 2 } })
    .webp({ nearLossless: true, quality: 60 })
    .toBuffer();
}

const brick = renderSurface(brickWall(seededRandom(11)));
const concrete = renderSurface(layeredConcrete(seededRandom(23), "kept"));
const wornConcrete = renderSurface(layeredConcrete(seededRandom(23), "worn"));
const asphalt = renderSurface(wornAsphalt(seededRandom(37)));
const steel = renderSurface(wornSteel(seededRandom(41)));
const plaster = renderSurface(flakingPlaster(seededRandom(53)));

const scanSets = { broken_brick_wall: brick, concrete_layers_02: concrete, worn_asphalt: asphalt };
for (const [set, maps] of Object.entries(scanSets))
  for (const [kind, texels] of Object.entries(maps)) {
    const quality = kind === "rough" ? jpegConfig.roughnessQuality : jpegConfig.bestQuality;
    await save(`scans/${set}_${kind}_1k.jpg`, await encodeJpeg(texels, quality), jpegConfig.byteLimit);
  }

const atlas = await encodeAtlas([wornConcrete.diff, brick.diff, steel.diff, plaster.diff]);
await save("urban-material-atlas-v1-lossless.webp", atlas, atlasConfig.byteLimit);

// The preview lays its picture 5 m wide, so that holds two tiles each way.
const previewGround = await imageOf(asphalt.diff)
  .resize(previewConfig.tile)
  .extend({ right: previewConfig.tile, bottom: previewConfig.tile, extendWith: "repeat" })
  .png({ palette: true })
  .toBuffer();
await save("weathered-asphalt.png", previewGround, previewConfig.byteLimit);
