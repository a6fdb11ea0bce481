import { notBuilt } from "../../core/not-built";
import type { InteriorHudService } from "../../core/services/breach-view";
import type { BreachView } from "../breach-view";

/** The controls and read-outs over the interior's picture. It hides the street's interface while it exists. */
export class InteriorHud implements InteriorHudService {
  readonly root = document.createElement("section");

  constructor(readonly view: BreachView) {
    this.root.className = "breach-hud";
    this.root.hidden = true;
    document.body.append(this.root);
    document.body.dataset.breach = "true";
  }

  show(): void {
    this.root.hidden = false;
  }

  refresh(): void {
    notBuilt("InteriorHud.refresh");
  }

  openMenu(): void {
    notBuilt("InteriorHud.openMenu");
  }

  report(text: string): void {
    notBuilt("InteriorHud.report");
  }

  caption(text?: string): void {
    notBuilt("InteriorHud.caption");
  }

  releasePointer(): void {
    notBuilt("InteriorHud.releasePointer");
  }

  dispose(): void {
    this.root.remove();
    document.body.removeAttribute("data-breach");
  }
}
