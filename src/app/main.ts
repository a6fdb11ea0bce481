import "./page.css";
import { bootGame, showFatalError } from "./boot";

bootGame()
  .then(async (game) => {
    if (import.meta.env.MODE === "test") (await import("./test-build")).openForTests(game);
  })
  .catch(showFatalError);
