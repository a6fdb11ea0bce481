import { canEnterBuilding } from "../../interior/record";
import type { WrackfenGame } from "../game";
import type { InteriorAction } from "../services/breach-view";
import type { ActionName } from "./actions";
import type { Command } from "./command";
import { fieldCommands } from "./field";
import { filmCommands, panelCommands } from "./panels";
import { pauseOrders } from "./pause-orders";
import { practiceCommands, runCommands } from "./run";
import { isSecondPress } from "./second-press";
import { settingCommands } from "./settings";

const commands: Record<ActionName, Command> = {
  ...fieldCommands,
  ...runCommands,
  ...pauseOrders,
  ...panelCommands,
  ...practiceCommands,
  ...filmCommands,
  ...settingCommands,
};

/** All that reaches the view inside a building. */
const interiorActions: Partial<Record<ActionName, InteriorAction>> = {
  pause: "pause",
  resume: "resume",
  "save-game": "save",
  "save-exit": "save-exit",
};

type Actions = readonly ActionName[];
const heldByFinisher: Actions = ["grenade", "bomb", "helicopter", "plane", "transitioner", "dodge", "lure"];
const askForFullscreen: Actions = ["deploy", "continue", "resume", "practice", "counterplay"];
const notInPractice: Actions = ["deploy", "continue", "select-district", "upgrade", "next-district", "replay-intro"];
const leavePractice: Actions = ["save-exit", "home", "restart", "restart-confirm"];

/** The one way in for every key, button and automatic order. Commands chain by calling it again. */
export function action(this: WrackfenGame, name: ActionName, value?: string): void {
  this.presentationFrames.invalidate();
  if (this.page.filmShowing || this.contextLost || this.deploymentBusy || this.breachOpening) return;
  if (this.breachView && this.state.breach?.phase === "inside") {
    const passedOn = interiorActions[name];
    if (passedOn) this.breachView.action(passedOn);
    return;
  }
  if (isSecondPress(this, name)) return;
  if (heldByFinisher.includes(name) && this.graphics.finisherProtection(this.state)?.freeze) return;
  if (askForFullscreen.includes(name)) this.enterFullscreen();
  if (this.practice && notInPractice.includes(name)) return;
  commands[meaningOf(this, name)](this, value);
}

/** At a building's door and in practice, some actions stand for another. */
function meaningOf(game: WrackfenGame, name: ActionName): ActionName {
  if (name === "vehicle" && canEnterBuilding(game.state)) return "breach-enter";
  return game.practice && leavePractice.includes(name) ? "practice-exit" : name;
}
