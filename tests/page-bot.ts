import type { Point } from "../src/core/geometry";
import { BreachView } from "../src/interior/breach-view";
import { lookDelta } from "../src/interior/eye";
import { Bot } from "./bot";
import { playIndoors } from "./indoor-bot";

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

/** What two thumbs do until the next thought. */
export interface ThumbOrder {
  stick: string; // its selector
  push: Point; // shares of its reach, to the right and down
  /** Pixels by which the right thumb turns the view, and whether it does so on the fire button. */
  turn?: Point & { firing: boolean };
  /** A control's selector. */
  tap?: string;
}

/** Thinks for a visitor who plays by touch. */
export class ThumbBot extends Bot {
  private push: Point = { x: 0, z: 0 };

  constructor(game: ConstructorParameters<typeof Bot>[0]) {
    super(game, { tended: true });
  }

  next(): ThumbOrder {
    const { game } = this;
    this.push = { x: 0, z: 0 };
    if (game.breachView instanceof BreachView) return orderIndoors(game.breachView);
    const isBusy = game.state.phase !== "playing" || game.breachOpening || game.deploymentBusy;
    if (!isBusy && this.isAtDoor) return { stick: "#move-stick", push: this.push, tap: "#simple-action" };
    if (!isBusy) this.think();
    return { stick: "#move-stick", push: this.push };
  }

  protected override hold({ x, z }: Point): void {
    this.push = { x, z };
  }
}

/** The bot has its hands on a copy of the view, so that nothing but the thumbs moves the real one. */
function orderIndoors(view: BreachView): ThumbOrder {
  const order: ThumbOrder = { stick: ".breach-stick", push: { x: 0, z: 0 } };
  const byMouse = lookDelta(1, 1, 1, false, 1);
  const byThumb = lookDelta(1, 1, 1, false, 1, true, innerWidth, innerHeight);
  const hands: BreachView = Object.create(view, {
    move: { value: order.push },
    firing: { value: false, writable: true },
    look: {
      value: (x: number, y: number) => {
        order.turn = { x: (x * byMouse.yaw) / byThumb.yaw, z: (y * byMouse.pitch) / byThumb.pitch, firing: false };
      },
    },
    action: {
      value: (name: string) => {
        order.tap = `.breach-hud [data-breach-action="${name}"]`;
      },
    },
  });
  playIndoors(hands);
  if (order.turn) order.turn.firing = hands.firing;
  return order;
}
