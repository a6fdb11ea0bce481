import type { Point } from "../src/core/geometry";
import { Bot } from "./bot";

const thinkEvery = 100; // ms; the game is never faster than the clock
const slant = Math.sin(Math.PI / 8); // below it, the nearest of the eight ways is a straight one

function press(code: string, held: boolean): void {
  dispatchEvent(new KeyboardEvent(held ? "keydown" : "keyup", { code }));
}

/** Plays the game of a page by its keys, from now on and whenever it is played. Menus are left to the visitor. */
export class PageBot extends Bot {
  constructor(game: ConstructorParameters<typeof Bot>[0]) {
    super(game, { tended: true });
    setInterval(() => {
      const { phase } = game.state;
      if (phase !== "playing" || game.page.filmShowing || game.breachOpening || game.deploymentBusy) return;
      if (this.isAtDoor && !game.breachView) press("KeyE", true);
      else this.think();
    }, thinkEvery);
  }

  protected override hold({ x, z }: Point): void {
    press("KeyD", x > slant);
    press("KeyA", x < -slant);
    press("KeyS", z > slant);
    press("KeyW", z < -slant);
  }
}
