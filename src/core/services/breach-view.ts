import type { BreachView } from "../../interior/breach-view";
import type { InteriorPoint } from "../../interior/plan";
import type { InteriorEnemy } from "../../interior/record";
import type { RadioLineId } from "../../radio/catalogue";
import type { RunState } from "../run-state";
import type { GameSettings } from "../saves/settings";
import type { WeaponKind } from "../tables";
import type { AudioService } from "./audio";
import type { GraphicsService } from "./graphics";
import type { Page } from "./page";

/** What the game lends the view inside a building, and does for it. */
export interface BreachHost {
  /** The current run: ask for it at every use. */
  run(): RunState;
  readonly settings: GameSettings;
  readonly audio: AudioService;
  readonly graphics: GraphicsService;
  readonly page: Page;
  /** True when the checkpoint was stored. */
  save(): boolean;
  /** False when what is stored is gone with the page. */
  readonly persistent: boolean;
  saveSettings(): void;
  say(line: RadioLineId): void;
  impact(): void;
  leave(secured: boolean): void;
  saveExit(): void;
  /** Whether the pause key has just paused or resumed: a trembling hand presses it twice. */
  isSecondPress(): boolean;
  /** The pause key has paused or resumed. */
  rememberPress(): void;
}

/** Orders that also hold while the building is paused. */
export type StandingOrder = "pause" | "resume" | "save" | "save-exit" | "retreat";

/** What the hero does while the building runs. */
export type HeroMove = "use" | "reload" | "scope" | "zoom" | "weapon" | "melee" | "grenade" | "bomb" | "crouch";

/** Every command inside a building; "equip:" goes with the weapon's kind. */
export type InteriorAction = StandingOrder | HeroMove | `equip:${string}`;

/** The first-person view, as the street's game knows it: it takes over the frame while the hero is inside. */
export interface BreachViewService {
  /** Resolves when the interior can be drawn without a stall; the view stays hidden until `show`. */
  prepare(): Promise<void>;
  show(): void;
  tick(dt: number): void;
  pause(): void;
  action(name: InteriorAction): void;
  /** No text ends the caption. */
  caption(text?: string, speaker?: string): void;
  dispose(): void;
}

/** The interior's picture. The rules set its fields before each `update`. */
export interface InteriorSceneService {
  scopeZoom: number;
  eyeHeight: number; // m above the floor
  walking: number; // 0..1 of the full pace
  routeTarget: Readonly<InteriorPoint>; // another record at every refresh
  /** Resolves when nothing is left to load, compile or upload. */
  prepare(run: RunState): Promise<void>;
  update(run: RunState, dt: number): void;
  draw(): void;
  shot(weapon: WeaponKind, from: Readonly<InteriorPoint>, to: Readonly<InteriorPoint>, hit: boolean): void;
  explosion(at: Readonly<InteriorPoint>, reach: number): void;
  flame(): void;
  finish(enemy: InteriorEnemy, weapon: WeaponKind): void;
  kickWeapon(weapon: WeaponKind): void;
  throwGrenade(): void;
  lookMotion(yaw: number, pitch: number): void;
  dispose(): void;
}

/** The controls and read-outs over the picture, with the pause dialog. */
export interface InteriorHudService {
  show(): void;
  refresh(): void;
  /** Opens the pause dialog on the mission tab, with the keyboard on its first button. */
  openMenu(): void;
  /** The pause dialog's line of output. */
  report(text: string): void;
  caption(text?: string, speaker?: string): void;
  /** Gives back the mouse pointer, if the look layer holds it. */
  releasePointer(): void;
  dispose(): void;
}

/** All that a building shows. It is told what happens, and no rule asks it anything. */
export interface BreachScreen {
  readonly scene: InteriorSceneService;
  readonly hud: InteriorHudService;
}

/** Makes the screen of a view, whose fields it reads live and whose input it writes. */
export type BreachScreenMaker = (view: BreachView) => BreachScreen;
