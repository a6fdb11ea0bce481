import { notBuilt } from "../../core/not-built";

/** Watches a dialog layer and cuts every menu in it into pages that fit. */
export class MenuPager {
  constructor(readonly root: HTMLElement) {
    notBuilt("MenuPager");
  }
}
