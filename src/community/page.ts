import "./page.css";
import { MenuPager } from "../interface/panels/pager";
import { pressOnce } from "../interface/press-once";
import { findIn } from "../interface/writers";
import { communityReturnUrl, parseCommunityHash } from "./page-address";
import { CommunityPanel } from "./panel";

const layer = findIn(document, "#modal-layer");
let panel: CommunityPanel | undefined;

/** Shows what the address asks for, and takes the mission's result out of the address bar. */
export function mountCommunityPage(): void {
  const { view, record, returnToApp: isFromApp } = parseCommunityHash(location.hash);
  const returnToApp = location.hash ? isFromApp === true : history.state?.returnToApp === true;
  history.replaceState({ returnToApp }, "", location.pathname + location.search);
  panel?.dispose();
  const close = () => location.assign(returnToApp ? communityReturnUrl : "../");
  panel = new CommunityPanel(layer, record, close, view, returnToApp);
}

pressOnce();
new MenuPager(layer);
mountCommunityPage();
addEventListener("hashchange", mountCommunityPage);
