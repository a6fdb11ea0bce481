import "./page.css";
import { loadCode } from "../drawing/loading/outage";
import { pressOnce } from "../interface/press-once";
import { clickForSecondFingers } from "../interface/presses";
import { bootGame, showFatalError } from "./boot";

pressOnce();
clickForSecondFingers();
bootGame()
  .then(async (game) => {
    if (import.meta.env.MODE === "test") (await loadCode(() => import("./test-build"))).openForTests(game);
  })
  .catch(showFatalError);
window.onload = null; // the page's own notice that nothing has started
