import "./page.css";
import { clickForSecondFingers } from "../interface/presses";
import { bootGame, showFatalError } from "./boot";

clickForSecondFingers();
bootGame()
  .then(async (game) => {
    if (import.meta.env.MODE === "test") (await import("./test-build")).openForTests(game);
  })
  .catch(showFatalError);
