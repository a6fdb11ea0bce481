import type { WrackfenGame } from "./game";
import { notBuilt } from "./not-built";

export function playIntro(this: WrackfenGame, muted?: boolean, storyId?: string, departure = false): void {
  notBuilt("playIntro");
}

export function finishIntro(this: WrackfenGame): void {
  notBuilt("finishIntro");
}

export function enterFullscreen(this: WrackfenGame): void {
  notBuilt("enterFullscreen");
}
