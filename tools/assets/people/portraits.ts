// Paints the two faces that the street models wear, the same bytes each time: npm run tool tools/assets/people/portraits.ts
import sharp from "sharp";
import { tileSize } from "../textures/fields";
import { paintFace } from "./face";

const files = {
  rovan: "public/portraits/rovan-face-v2.png",
  warden: "public/portraits/warden-field-face-v2.png",
} as const;

for (const identity of ["rovan", "warden"] as const) {
  const path = files[identity];
  const image = sharp(paintFace(identity), { raw: { width: tileSize, height: tileSize, channels: 3 } });
  const { size } = await image.png({ palette: true, dither: 0.6, effort: 7 }).toFile(path);
  console.log(`${path}  ${Math.round(size / 1000)} KB`);
}
