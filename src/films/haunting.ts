import { clampNumber, smoothstep } from "../core/geometry";

export interface HauntingFade {
  opacity: number;
  echo: number; // the opacity of the drifting second image
  offset: number;
}

/** What shows the workshop: its picture, the film that pans over it, or either in a tall window. */
export type HauntingMode = "still" | "portrait-poster" | "landscape-film" | "portrait-film";

const wardenPicture = "./portraits/warden-ice-blue-v2.png";
const filmSeconds = 13;
/** The framed photo in the workshop's picture, as shares of its width and height. */
const photo = { x: 0.904, y: 0.133, width: 0.049, height: 0.113 } as const;
/** Shares of the shot; each appearance lasts `lasting`. */
const appearances = [
  { start: 0.12, peak: 0.64 },
  { start: 0.57, peak: 0.85 },
] as const;
const fadeConfig = { lasting: 0.3, in: 0.28, outFrom: 0.55, out: 0.45, echo: 0.55, drift: 1.8, reduced: 0.8 } as const;
const echoShift = 0.017; // of the photo's width

/** How much of the Warden shows in the photo. */
export function hauntingFade(seconds: number, duration = filmSeconds, reduced = false): HauntingFade {
  const progress = seconds / duration;
  const shown =
    Number.isFinite(seconds) &&
    duration > 0 &&
    appearances.find(({ start }) => progress >= start && progress - start <= fadeConfig.lasting);
  if (!shown) return { opacity: 0, echo: 0, offset: 0 };
  const course = (progress - shown.start) / fadeConfig.lasting;
  const envelope =
    smoothstep(course / fadeConfig.in) * (1 - smoothstep((course - fadeConfig.outFrom) / fadeConfig.out));
  const opacity = envelope * shown.peak;
  if (reduced) return { opacity: opacity * fadeConfig.reduced, echo: 0, offset: 0 };
  return { opacity, echo: opacity * fadeConfig.echo, offset: Math.sin(course * Math.PI) * fadeConfig.drift };
}

/** The window that the film's camera cuts from the workshop's picture, as shares of it: left edge, width and height. */
export function workshopCamera(mode: HauntingMode, seconds: number): { left: number; across: number; down: number } {
  if (mode === "still") return { left: 0, across: 1, down: 1 };
  const portrait = mode !== "landscape-film";
  const aspect = portrait ? 9 / 16 : 16 / 9;
  const time = clampNumber(seconds / filmSeconds, 0, 1);
  const zoom = portrait ? 1.005 : 1.015 + 0.035 * smoothstep(time);
  const height = Math.max(2, (2 * aspect) / 1.5);
  const width = 1.5 * height;
  const shift = portrait ? 0.095 * width * zoom : Math.sin(time * Math.PI) * 0.012;
  const across = (width * zoom) / (2 * aspect);
  return { left: 0.5 + shift / (2 * aspect) - across / 2, across, down: (height * zoom) / 2 };
}

/** Where the photo lies in a box that shows the workshop, in the box's pixels. */
export function hauntingFrame(
  boxWidth: number,
  boxHeight: number,
  naturalWidth: number,
  naturalHeight: number,
  mode: HauntingMode,
  seconds: number,
  cover = false,
): { x: number; y: number; width: number; height: number; visible: boolean } {
  const scales = [boxWidth / naturalWidth, boxHeight / naturalHeight];
  const scale = cover ? Math.max(...scales) : Math.min(...scales);
  const shownWidth = naturalWidth * scale;
  const shownHeight = naturalHeight * scale;
  const { left, across, down } = workshopCamera(mode, seconds);
  const x = (boxWidth - shownWidth) / 2 + (left + photo.x * across) * shownWidth;
  const y = (boxHeight - shownHeight) / 2 + photo.y * down * shownHeight;
  const width = photo.width * across * shownWidth;
  const height = photo.height * down * shownHeight;
  const visible = x >= 0 && y >= 0 && x + width <= boxWidth && y + height <= boxHeight;
  return { x, y, width, height, visible };
}

function naturalSize(media: HTMLImageElement | HTMLVideoElement): [width: number, height: number] {
  if (media instanceof HTMLVideoElement) return [media.videoWidth, media.videoHeight];
  return [media.naturalWidth, media.naturalHeight];
}

/** The Warden's face in the photo on the workshop's wall, laid over the picture or film that shows it. */
export class GarageHaunting {
  private readonly root = document.createElement("div");
  private readonly photoLayer = this.addLayer("photo");
  private readonly echoLayer = this.addLayer("echo");
  private loaded = false;
  private bounds = { x: 0, y: 0, width: 0, height: 0, cover: false };
  private readonly observer = new ResizeObserver(() => this.measure());

  constructor(
    readonly media: HTMLImageElement | HTMLVideoElement,
    private readonly reduced: boolean,
  ) {
    this.root.className = "garage-haunting";
    this.root.setAttribute("aria-hidden", "true");
    this.root.hidden = true;
    media.parentElement?.append(this.root);
    this.measure();
    this.observer.observe(media);
  }

  update(seconds: number, duration: number, mode: HauntingMode): void {
    const { root, media, bounds } = this;
    const [naturalWidth, naturalHeight] = naturalSize(media);
    const fade = hauntingFade(seconds, duration, this.reduced);
    const ready = this.loaded && naturalWidth > 0 && naturalHeight > 0 && !media.hidden;
    root.hidden = !ready || fade.opacity <= 0;
    if (root.hidden) return;
    const { width, height, cover } = bounds;
    const frame = hauntingFrame(width, height, naturalWidth, naturalHeight, mode, seconds, cover);
    root.hidden = !frame.visible;
    Object.assign(root.style, {
      left: `${bounds.x + frame.x}px`,
      top: `${bounds.y + frame.y}px`,
      width: `${frame.width}px`,
      height: `${frame.height}px`,
    });
    this.photoLayer.style.opacity = String(fade.opacity);
    this.echoLayer.style.opacity = String(fade.echo);
    this.echoLayer.style.transform = `translateX(${fade.offset * echoShift * frame.width}px)`;
  }

  dispose(): void {
    this.observer.disconnect();
    this.root.remove();
  }

  private addLayer(name: string): HTMLElement {
    const layer = document.createElement("div");
    layer.className = `garage-haunting-${name}`;
    const picture = new Image();
    picture.alt = "";
    picture.onload = () => {
      this.loaded = true;
    };
    picture.src = wardenPicture;
    layer.append(picture);
    this.root.append(layer);
    return layer;
  }

  private measure(): void {
    const { offsetLeft, offsetTop, clientWidth, clientHeight } = this.media;
    const cover = getComputedStyle(this.media).objectFit === "cover";
    this.bounds = { x: offsetLeft, y: offsetTop, width: clientWidth, height: clientHeight, cover };
  }
}
