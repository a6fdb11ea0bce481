import { WrackfenGame } from "../../core/game";
import type { Point } from "../../core/geometry";
import type { PlayerProfile } from "../../core/progress/profile";
import { seedRandom } from "../../core/random";
import { SaveStore } from "../../core/saves/save-store";
import type { GameSettings } from "../../core/saves/settings";
import { type KeyValueStorage, memoryStorage, storageKeys } from "../../core/saves/storage";
import type { AudioService } from "../../core/services/audio";
import type { BreachDoorService } from "../../core/services/breach-door";
import type { GraphicsService } from "../../core/services/graphics";
import type { HapticsService } from "../../core/services/haptics";
import type { Page } from "../../core/services/page";
import type { Surroundings } from "../../core/services/surroundings";
import type { UiService } from "../../core/services/ui";
import type { Difficulty } from "../../core/waves/difficulty";
import { quietGraphics } from "./graphics";
import { quietPage } from "./page";
import { QuietInput, quietAudio, quietBreachDoor, quietHaptics, quietUi } from "./services";

const framesPerSecond = 60;
const firstTimestamp = 1000; // ms; to the frame loop, 0 means "no frame yet"

/** Members that replace the quiet ones: calls to watch, or other answers. */
interface Watched {
  page?: Partial<Page>;
  haptics?: Partial<HapticsService>;
  graphics?: Partial<GraphicsService>;
  ui?: Partial<UiService>;
  audio?: Partial<AudioService>;
  breachDoor?: Partial<BreachDoorService>;
}

export interface HeadlessOptions {
  district?: number;
  difficulty?: Difficulty;
  seed?: number;
  settings?: Partial<GameSettings>;
  profile?: Partial<PlayerProfile>;
  /** An earlier game's storage, to come back to its saves. */
  storage?: KeyValueStorage;
  /** False stays on the start screen, and so leaves a stored run alone. */
  started?: boolean;
  /** Other pictures than the quiet ones. */
  graphics?: Surroundings["graphics"];
  watch?: Watched;
}

interface Controls {
  clock: number; // ms
  readonly input: QuietInput;
}

const controlsByGame = new WeakMap<WrackfenGame, Controls>();

function controlsOf(game: WrackfenGame): Controls {
  const controls = controlsByGame.get(game);
  if (!controls) throw new Error("Only a headless game can be driven by hand");
  return controls;
}

/** Copies descriptors, so that a getter stays live and may replace a getter. */
function replacing<Service>(service: Service, members: Partial<Service> = {}): Service {
  return Object.defineProperties(service, Object.getOwnPropertyDescriptors(members));
}

function quietSurroundings(controls: Controls, { graphics, watch = {} }: HeadlessOptions): Surroundings {
  const now = () => controls.clock;
  const page = replacing(quietPage(now), watch.page);
  return {
    page,
    haptics: () => replacing(quietHaptics(), watch.haptics),
    graphics: (settings) => replacing(graphics?.(settings) ?? quietGraphics(settings, page), watch.graphics),
    ui: () => replacing(quietUi(), watch.ui),
    audio: () => replacing(quietAudio(), watch.audio),
    input: () => controls.input,
    breachDoor: () => replacing(quietBreachDoor(), watch.breachDoor),
  };
}

/** The real game without screen or sound, at the start of a run. The same options play the same run. */
export function createHeadlessGame(options: HeadlessOptions = {}): WrackfenGame {
  const { district = 0, seed = 1, storage = memoryStorage(), started = true } = options;
  seedRandom(seed);
  const saves = new SaveStore(storage);
  if (options.profile) storage.setItem(storageKeys.profile, JSON.stringify({ ...saves.profile(), ...options.profile }));
  const settings = { ...saves.settings(), ...options.settings };
  const controls = { clock: firstTimestamp, input: new QuietInput() };
  const game = new WrackfenGame(quietSurroundings(controls, options), storage, { settings });
  controlsByGame.set(game, controls);
  game.reset(district, started, options.difficulty);
  runFrame(game, 0); // the first frame never steps
  return game;
}

/** One frame, that many milliseconds after the last. Throws what the frame threw, which the game would only log. */
export function runFrame(game: WrackfenGame, milliseconds: number): void {
  const controls = controlsOf(game);
  controls.clock += milliseconds;
  game.frame(controls.clock);
  for (const error of game.frameErrors.values()) throw error;
}

/** Plays for that long, one step a frame. */
export function advance(game: WrackfenGame, seconds: number): void {
  for (let frames = Math.round(seconds * framesPerSecond); frames > 0; frames--) runFrame(game, 1000 / framesPerSecond);
}

/** Holds a direction on the ground, and the trigger, until the next call or until the game resets its input. */
export function steer(game: WrackfenGame, direction: Point, firing = false): void {
  const { input } = controlsOf(game);
  const excess = Math.max(1, Math.hypot(direction.x, direction.z));
  input.direction.x = direction.x / excess;
  input.direction.z = direction.z / excess;
  input.firing = firing;
}
