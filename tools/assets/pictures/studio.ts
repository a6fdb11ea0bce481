import sharp from "sharp";
import { studioFlareAt } from "../films/timings";
import type { Size } from "../films/video";
import { downGradient, glow, light, patches, picture } from "./svg";
import { warden } from "./warden";

const ground = "#03080b";
const eyes = [680, 856] as const; // x in the Warden's picture
const wardenSize = { width: 1536, height: 1000, eyeLine: 281 } as const; // without its lit lower edge
const hazeWidth = 2400;

interface Layers {
  warden: string;
  haze: string;
}

async function dataUrl(svg: string, [width, height]: Size): Promise<string> {
  const image = await sharp(Buffer.from(svg)).extract({ left: 0, top: 0, width, height }).png().toBuffer();
  return `data:image/png;base64,${image.toString("base64")}`;
}

/** Drawn once; the film only moves and lights them. */
export async function studioLayers(): Promise<Layers> {
  const haze = picture(
    hazeWidth,
    600,
    `<defs>${patches("mist", "0.0032 0.009", 2.4, 0.42, 9)}${downGradient("fall", [0, "#7fa9bd", 0], [0.5, "#7fa9bd", 0.9], [1, "#7fa9bd", 0])}</defs>
    <rect width="${hazeWidth}" height="600" fill="url(#fall)" filter="url(#mist)"/>`,
  );
  return {
    warden: await dataUrl(warden(), [wardenSize.width, wardenSize.height]),
    haze: await dataUrl(haze, [hazeWidth, 600]),
  };
}

/** How bright the Warden's eyes are: they smoulder, flare, and stay awake. */
function flareAt(seconds: number): number {
  const since = seconds - studioFlareAt;
  if (since < -0.4) return 0.05;
  if (since < 0) return 0.05 + 0.95 * ((since + 0.4) / 0.4) ** 3;
  return 0.3 + 0.7 * Math.exp(-1.7 * since);
}

/** One frame: a slow push towards him, over the studio's name. */
export function studioFrame(layers: Layers, [width, height]: Size, seconds: number): string {
  const isTall = height > width;
  const scale = (isTall ? 0.8 : 0.45) * (1 + 0.012 * seconds);
  const centre = height * (isTall ? 0.36 : 0.355);
  const left = width / 2 - (scale * wardenSize.width) / 2;
  const top = centre - scale * 0.46 * wardenSize.height;
  const flare = flareAt(seconds);
  const eyeLine = top + scale * wardenSize.eyeLine;
  const lights = eyes.map((x) => glow("eye", left + scale * x, eyeLine, 150 * scale * (0.5 + flare), undefined, flare));
  const drift = 26 * seconds;
  const type = isTall ? 46 : 44;
  const nameAt = height * (isTall ? 0.74 : 0.72);
  const mist = (x: number, y: number, opacity: number) =>
    `<image href="${layers.haze}" x="${x}" y="${y}" width="${hazeWidth}" height="${0.7 * height}" preserveAspectRatio="none" opacity="${opacity}"/>`;
  return picture(
    width,
    height,
    `<defs>${light("eye", "#9fdcff")}
      ${downGradient("floor", [0, ground, 0], [0.6, ground, 0.95], [1, ground])}</defs>
    <rect width="${width}" height="${height}" fill="${ground}"/>
    <image href="${layers.warden}" x="${left}" y="${top}" width="${scale * wardenSize.width}" height="${scale * wardenSize.height}"/>
    ${mist(-300 - drift, 0.25 * height, 0.22)}${mist(-1100 + 1.6 * drift, 0.4 * height, 0.18)}
    ${lights.join("")}${glow("eye", width / 2, eyeLine, 640 * scale * flare, 7 * scale, flare)}
    <rect y="${nameAt - 2.6 * type}" width="${width}" height="${height - nameAt + 2.6 * type}" fill="url(#floor)"/>
    <g fill="#e8eef0" font-family="Liberation Sans, Arial" text-anchor="middle">
      <text x="${width / 2 + 0.14 * type}" y="${nameAt}" font-size="${type}" font-weight="700" letter-spacing="${0.28 * type}">QUINVALE</text>
      <text x="${width / 2 + 0.2 * type}" y="${nameAt + 0.72 * type}" font-size="${0.4 * type}" letter-spacing="${0.4 * type}" fill="#8fb4c4">STUDIO</text>
    </g>`,
  );
}
