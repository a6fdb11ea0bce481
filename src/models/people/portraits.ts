import { type Group, SRGBColorSpace, Texture } from "three";
import { loadPicture } from "../../drawing/loading/outage";
import { buildLikenessHead } from "./heads/likeness-head";

/** Where the two men's face pictures lie. */
export const heroPortraitPath = "/portraits/rovan-face-v2.png";
export const wardenPortraitPath = "/portraits/warden-field-face-v2.png";

const portraitConfig = { placeholder: "#a87860", anisotropy: 4 } as const;

function portraitTexture(picture?: TexImageSource): Texture {
  const texture = new Texture<TexImageSource | undefined>(picture);
  texture.colorSpace = SRGBColorSpace;
  texture.anisotropy = portraitConfig.anisotropy;
  texture.userData.sharedAsset = true;
  texture.needsUpdate = picture !== undefined;
  return texture;
}

/** Plain skin. There is none where no page runs, as in the scripts that write model files. */
function placeholderPicture(): HTMLCanvasElement | undefined {
  if (typeof document === "undefined") return;
  const canvas = document.createElement("canvas");
  canvas.width = canvas.height = 2;
  const brush = canvas.getContext("2d");
  if (brush) {
    brush.fillStyle = portraitConfig.placeholder;
    brush.fillRect(0, 0, 2, 2);
  }
  return canvas;
}

const heroPortrait = portraitTexture(placeholderPicture());
let heroLoad: Promise<Texture> | undefined;

async function fillHeroPortrait(): Promise<Texture> {
  const picture = await loadPicture(`.${heroPortraitPath}`);
  heroPortrait.dispose(); // the GPU's copy has the placeholder's size
  heroPortrait.image = picture;
  heroPortrait.needsUpdate = true;
  return heroPortrait;
}

/** One texture for all of the hero's heads, which wear plain skin until it is there. A failed load can be tried again. */
export function loadHeroPortrait(): Promise<Texture> {
  heroLoad ??= fillHeroPortrait().catch((error) => {
    heroLoad = undefined;
    throw error;
  });
  return heroLoad;
}

export async function loadWardenPortrait(): Promise<Texture> {
  return portraitTexture(await loadPicture(`.${wardenPortraitPath}`));
}

/** The motorcycle's rider gets his face as soon as any load of it succeeds. */
export function riderLikenessHead(): Group {
  loadHeroPortrait().catch(() => {});
  return buildLikenessHead(heroPortrait, true);
}
