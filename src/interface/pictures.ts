import { loadPicture } from "../drawing/loading/outage";
import { html } from "./markup";

export const titlePicture = html`<img src="./branding/wrackfen-hyperlash-white-red-v1.png" alt="Wrackfen Hyperlash" width="2048" height="768">`;
export const backdropPicture = html`<img src="./portraits/rovan-emberwake.png" alt="" fetchpriority="high">`;

export function wardenPicture(description: string) {
  return html`<img src="./portraits/warden-stack-hands-v3.png" alt="${description}" width="1536" height="1024">`;
}

/** The second tries under way, by address: a menu may show one picture many times. */
const secondTries = new Map<string, Promise<boolean>>();

/** Answers whether the picture has come, if need be after an outage. */
function tryAgain(address: string): Promise<boolean> {
  const underWay = secondTries.get(address);
  if (underWay) return underWay;
  const secondTry = loadPicture(address)
    .then(
      () => true,
      () => {
        console.warn(`The picture ${address} did not load.`);
        return false;
      },
    )
    .finally(() => secondTries.delete(address));
  secondTries.set(address, secondTry);
  return secondTry;
}

/** One that an outage keeps away shows once it has come. Its place stays free till then, or buttons would move under a press. */
export function hideBrokenPictures(root: HTMLElement): void {
  const hide = async ({ target }: Event) => {
    if (!(target instanceof HTMLImageElement)) return;
    const { src } = target;
    target.style.visibility = "hidden";
    const hasCome = await tryAgain(src);
    if (target.src !== src) return; // it shows another one by now
    if (hasCome) target.src = src;
    else target.hidden = true;
  };
  const show = ({ target }: Event) => {
    if (target instanceof HTMLImageElement) target.style.visibility = "";
  };
  root.addEventListener("error", hide, true); // neither event bubbles
  root.addEventListener("load", show, true);
}
