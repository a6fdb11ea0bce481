import { WrackfenGame } from "../core/game";
import { pageStorage } from "./storage";
import { surroundings } from "./surroundings";

const game = new WrackfenGame(surroundings, pageStorage());

if (import.meta.env.MODE === "test") {
  void import("./test-build").then(({ openForTests }) => openForTests(game));
}
