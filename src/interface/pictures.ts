import { html } from "./markup";

export const titlePicture = html`<img src="./branding/wrackfen-hyperlash-white-red-v1.png" alt="Wrackfen Hyperlash" width="2048" height="768">`;
export const backdropPicture = html`<img src="./portraits/rovan-emberwake.png" alt="" fetchpriority="high">`;

export function wardenPicture(description: string) {
  return html`<img src="./portraits/warden-stack-hands-v3.png" alt="${description}" width="1536" height="1024">`;
}

export function hideBrokenPictures(root: HTMLElement): void {
  const hide = ({ target }: Event) => {
    if (!(target instanceof HTMLImageElement)) return;
    target.hidden = true;
    console.warn(`The picture ${target.src} did not load.`);
  };
  root.addEventListener("error", hide, true); // load errors don't bubble
}
