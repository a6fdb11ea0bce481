// Photographs the armoury, Wobbin's card and the icons: npm run tool tools/assets/stills.ts
// With "again", the photographs of the last time under shots/ are used.
import { mkdirSync } from "node:fs";
import sharp from "sharp";
import { vehicleKinds, weaponKinds } from "../../src/core/tables";
import { arsenalImage } from "../../src/interface/panels/dossiers";
import { onFilmSets } from "./films/shoot";
import { downGradient, glow, light, picture } from "./pictures/svg";

const kinds = [...weaponKinds, ...vehicleKinds];
const iconSizes = [32, 180, 192, 512];
const photo = (name: string) => `shots/stills/${name}.png`;

if (!process.argv.includes("again")) {
  await onFilmSets(async (open) => {
    for (const kind of kinds) await (await open(kind))(photo(kind), [1920, 1200]);
    for (const person of ["rovan", "wobbin"]) await (await open(person))(photo(person), [1024, 1024]);
  });
}

for (const folder of ["arsenal", "icons", "portraits"]) mkdirSync(`public/${folder}`, { recursive: true });
const sizes: Record<string, number> = {};
for (const kind of kinds) {
  const path = arsenalImage(kind).replace("./", "public/");
  sizes[path] = (await sharp(photo(kind)).resize(960, 600).webp({ quality: 92, effort: 6 }).toFile(path)).size;
}

const card = "public/portraits/wobbin-card-v1.png";
sizes[card] = (await sharp(photo("wobbin")).resize(512).png({ palette: true, effort: 8 }).toFile(card)).size;

/** Teal night behind his left shoulder, fire behind the other. */
const iconGround = picture(
  1024,
  1024,
  `<defs>${light("teal", "#2f9c8b")}${light("ember", "#ff7433")}</defs><rect width="1024" height="1024" fill="#06100f"/>
  ${glow("teal", 640, 380, 820)}${glow("ember", 150, 900, 620)}`,
);
/** His kit sinks into the dark, so that the face is what is seen. */
const iconDusk = picture(
  1024,
  1024,
  `<defs>${downGradient("dusk", [0.6, "#04080a", 0], [0.9, "#04080a", 0.9])}</defs><rect width="1024" height="1024" fill="url(#dusk)"/>`,
);
const icon = await sharp(Buffer.from(iconGround))
  .composite([{ input: photo("rovan") }, { input: Buffer.from(iconDusk) }])
  .png()
  .toBuffer();
for (const size of iconSizes) {
  const path = `public/icons/rovan-${size}-v1.png`;
  // The smallest shows little more than his face.
  const cut =
    size < 100 ? { left: 152, top: 120, width: 700, height: 700 } : { left: 52, top: 70, width: 900, height: 900 };
  const small = sharp(icon).extract(cut).resize(size).removeAlpha();
  sizes[path] = (await small.png({ palette: size > 200, effort: 8 }).toFile(path)).size;
}
for (const [path, size] of Object.entries(sizes)) console.log(`${path}  ${Math.round(size / 1000)} KB`);
