// Paints the title, the start screen's backdrop and the Warden: npm run tool tools/assets/pictures.ts
import { mkdir } from "node:fs/promises";
import { dirname, join } from "node:path";
import sharp from "sharp";
import { backdrop, hoveringDog } from "./pictures/backdrop";
import { title } from "./pictures/title";
import { iceBlueWarden, warden } from "./pictures/warden";

const drawings = {
  "branding/wrackfen-hyperlash-white-red-v1.png": title,
  "portraits/rovan-emberwake.png": backdrop,
  "portraits/wobbin-hovering-v1.png": hoveringDog,
  "portraits/warden-stack-hands-v3.png": warden,
  "portraits/warden-ice-blue-v2.png": iceBlueWarden,
};

for (const [name, draw] of Object.entries(drawings)) {
  const path = join("public", name);
  await mkdir(dirname(path), { recursive: true });
  const { size } = await sharp(Buffer.from(draw())).png({ palette: true, dither: 1, effort: 7 }).toFile(path);
  console.log(`${path}  ${Math.round(size / 1000)} KB`);
}
