import type { RadioLineId } from "../../radio/catalogue";
import type { RunState } from "../run-state";
import type { GameSettings } from "../settings";

/** What the game does for the view inside a building; the page adds the renderer and the sound engine. */
export interface BreachGameHost {
  run(): RunState;
  readonly settings: GameSettings;
  /** True when the checkpoint was stored. */
  save(): boolean;
  saveSettings(): void;
  say(line: RadioLineId): void;
  impact(): void;
  leave(secured: boolean): void;
  saveExit(): void;
}

export type InteriorAction = "pause" | "resume" | "save" | "save-exit";

/** The first-person view, which takes over the frame while the hero is inside. */
export interface BreachViewService {
  /** Resolves when the interior can be drawn without a stall; the view stays hidden until `show`. */
  prepare(): Promise<void>;
  show(): void;
  tick(dt: number): void;
  pause(): void;
  action(name: InteriorAction): void;
  /** No text ends the caption. */
  caption(text?: string): void;
  dispose(): void;
}
