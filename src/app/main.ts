import "./page.css";
import { loadCode } from "../drawing/loading/outage";
import { clickForSecondFingers } from "../interface/presses";
import { bootGame, showFatalError } from "./boot";

clickForSecondFingers();
bootGame()
  .then(async (game) => {
    if (import.meta.env.MODE === "test") (await loadCode(() => import("./test-build"))).openForTests(game);
  })
  .catch(showFatalError);
