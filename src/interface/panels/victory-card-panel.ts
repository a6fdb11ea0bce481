import { peopleRescued } from "../../core/progress/home-contacts";
import type { MissionRecap } from "../../core/progress/recap";
import { districtSpec } from "../../core/tables";
import { withLoadLimit } from "../../drawing/loading/asset-queue";
import { isAppleBrowser, isOnAppleHomeScreen } from "../../platform/devices";
import { focusInPlace } from "../focus";
import { renderIcons } from "../icons";
import { html } from "../markup";
import { findIn, setDisabledIfChanged, setHiddenIfChanged, setMarkup, setTextIfChanged } from "../writers";
import type { OwnedPanel } from "./on-demand";

const card = { width: 1200, height: 800 };
const frame = { width: 675, height: 800 }; // the hero's part, on the left
const dog = { x: 430, y: 490, size: 255 };
const textLeft = 720;
const colours = {
  panel: "#15211f",
  title: "#ed554b",
  stage: "#e8f2e8",
  outcome: "#8af0cb",
  value: "#f1efde",
  label: "#b8c6bd",
  motto: "#f3d97b",
} as const;
const heroPicture = "./portraits/rovan-emberwake.png";
const dogPicture = "./portraits/wobbin-card-v1.png";
const pictureType = "image/png";

async function pictureAt(address: string): Promise<HTMLImageElement | undefined> {
  const picture = new Image();
  picture.src = address;
  return withLoadLimit(picture.decode(), address).then(
    () => picture,
    () => undefined,
  );
}

/** The card as PNG data. A picture that can't be had, or that stalls, is left out. */
export async function renderVictoryCard(recap: MissionRecap): Promise<Blob> {
  const canvas = document.createElement("canvas");
  Object.assign(canvas, card);
  const context = canvas.getContext("2d");
  if (!context) throw new Error("Card unavailable");
  const [hero, wobbin] = await Promise.all([pictureAt(heroPicture), pictureAt(dogPicture)]);
  const write = (text: string, y: number, colour: keyof typeof colours, font: string) => {
    context.fillStyle = colours[colour];
    context.font = `${font} Arial, sans-serif`;
    context.fillText(text, textLeft, y);
  };

  context.fillStyle = colours.panel;
  context.fillRect(0, 0, card.width, card.height);
  if (hero) {
    const { naturalWidth: width, naturalHeight: height } = hero;
    const crop = Math.min(width, (height * frame.width) / frame.height);
    context.drawImage(hero, width - crop, 0, crop, height, 0, 0, frame.width, frame.height);
  }
  context.fillRect(frame.width, 0, card.width - frame.width, card.height);
  write("WRACKFEN", 83, "title", "900 42px");
  write("HYPERLASH", 125, "title", "900 36px");
  write(`STAGE ${recap.district + 1} / ${districtSpec(recap.district).name.toUpperCase()}`, 192, "stage", "bold 23px");
  write(recap.won ? "DISTRICT RECLAIMED" : "EMBERWAKE / FIELD RECORD", 230, "outcome", "bold 19px");
  const figures = {
    "ZOMBIES ELIMINATED": recap.kills,
    SCORE: recap.score,
    "DISTRICT SURVIVORS": peopleRescued(recap.rescued),
  };
  for (const [index, [label, value]] of Object.entries(figures).entries()) {
    const y = 310 + 115 * index;
    write(value.toLocaleString("en-CA"), y, "value", "bold 49px");
    write(label, y + 28, "label", "16px");
  }
  if (wobbin) context.drawImage(wobbin, dog.x, dog.y, dog.size, dog.size);
  write("STACK HANDS", 714, "motto", "bold 32px");

  return new Promise((resolve, reject) => {
    canvas.toBlob((data) => (data ? resolve(data) : reject(new Error("Card unavailable"))), pictureType);
  });
}

const panelMarkup = html`
  <section class="victory-card-panel" role="dialog" aria-modal="true" aria-label="Victory card">
    <header>
      <h2>STACK HANDS</h2>
      <button type="button" class="icon-button" data-card="close" title="Return to mission result" aria-label="Return to mission result"><i data-card-icon="x"></i></button>
    </header>
    <div class="card-picture" role="status">DEVELOPING FIELD RECORD</div>
    <footer>
      <button type="button" class="text-button" data-card="save" disabled><i data-card-icon="download"></i>SAVE IMAGE</button>
      <button type="button" class="text-button" data-card="share" hidden><i data-card-icon="share2"></i>SHARE</button>
      <span class="card-status" role="status"></span>
    </footer>
  </section>`;

/** Called off by the player, or pressed twice while the sheet opens. */
const harmlessErrors = ["AbortError", "InvalidStateError"];
const saved = "IMAGE READY";

/** Shows the card, to save as a file or to share. */
export class VictoryCardPanel implements OwnedPanel {
  url: string | undefined; // while the card is shown
  file: File | undefined;
  disposed = false;

  constructor(
    readonly host: HTMLElement,
    private readonly recap: MissionRecap,
    close: () => void,
  ) {
    setMarkup(host, panelMarkup);
    renderIcons(host, "data-card-icon");
    const presses = { close, save: () => this.save(), share: () => void this.share() };
    for (const [name, press] of Object.entries(presses)) this.button(name).addEventListener("click", press);
    focusInPlace(this.button("close"));
    void this.develop();
  }

  private button(name: string): HTMLElement {
    return findIn(this.host, `[data-card="${name}"]`);
  }

  private async develop(): Promise<void> {
    const data = await renderVictoryCard(this.recap).catch((error: unknown) => {
      console.warn("The victory card could not be drawn.", error);
    });
    if (this.disposed) return;
    const block = findIn(this.host, ".card-picture");
    if (!data) {
      setMarkup(
        block,
        html`<p>Card unavailable.<span class="saving-promise"> Your mission result is saved.</span></p>`,
      );
      return;
    }
    const { district, kills, score, rescued } = this.recap;
    const { name } = districtSpec(district);
    const fileName = `wrackfen-${name.toLowerCase().replaceAll(" ", "-")}-${score}.png`;
    this.file = new File([data], fileName, { type: pictureType });
    this.url = URL.createObjectURL(data);
    const description = `Rovan and Wobbin: ${name}, ${kills} eliminated, ${score} score, ${peopleRescued(rescued)} district survivors.`;
    setMarkup(block, html`<img src="${this.url}" alt="${description}">`);
    setDisabledIfChanged(this.button("save"), false);
    const canShare = "share" in navigator && navigator.canShare?.({ files: [this.file] });
    setHiddenIfChanged(this.button("share"), !canShare);
  }

  private report(text: string): void {
    setTextIfChanged(findIn(this.host, ".card-status"), text);
  }

  save(): void {
    if (!this.file || !this.url || this.disposed) return;
    // A download would cover the game there, and nothing leads back. The sheet for sharing saves pictures, too.
    if (isOnAppleHomeScreen() && !this.button("share").hidden) {
      void this.share(saved);
      return;
    }
    Object.assign(document.createElement("a"), { href: this.url, download: this.file.name }).click();
    this.report(saved);
  }

  /** Says `success` once the picture has been handed over. */
  async share(success = ""): Promise<void> {
    if (!this.file || this.disposed) return;
    // Apple's sheet makes a message of the title, and then some apps send that alone.
    const title = isAppleBrowser() ? undefined : "Wrackfen Hyperlash / Stack hands";
    try {
      await navigator.share({ files: [this.file], title });
      if (!this.disposed) this.report(success);
    } catch (error) {
      if (this.disposed) return;
      const isHarmless = error instanceof DOMException && harmlessErrors.includes(error.name);
      this.report(isHarmless ? "" : "Sharing unavailable. Save the image instead.");
    }
  }

  dispose(): void {
    this.disposed = true;
    this.file = undefined;
    if (this.url) URL.revokeObjectURL(this.url);
    this.url = undefined;
  }
}
