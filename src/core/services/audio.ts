import type { RadioLineId } from "../../radio/catalogue";
import type { RunState } from "../run-state";
import type { EnemyKind, WeaponKind } from "../tables";

export type Waveform = "sine" | "triangle" | "square" | "sawtooth";

/** No id ends the caption; a `part` above 0 is the hero's reply; `text` is what an alternative take says. */
export type CaptionHandler = (id: RadioLineId | null, part?: number, text?: string) => void;

interface Mixer {
  /** Absent until the first `unlock`. */
  readonly context: { readonly state: string } | undefined;
  /** Rejects when sound cannot start. */
  unlock(): Promise<void>;
  /** For every press: starts sound that doesn't run, whatever its state says. Rejects like `unlock`. */
  wake(): Promise<void>;
  /** Gives the device back until the next `wake`. */
  rest(): void;
  /** Applies changed settings. */
  update(): void;
  /** For every frame in which the line is free for it; loads it once. */
  loadMusic(): void;
  updateCombat(run: RunState, dt: number, active: boolean): void;
}

interface Radio {
  readonly rovanSpeaking: boolean;
  readonly divineVoiceActive: boolean;
  setCaptionHandler(handler: CaptionHandler): void;
  /** True when the line was queued; `allowed` is asked again when its turn comes. */
  radioCall(id: RadioLineId, delay?: number, allowed?: () => boolean): boolean;
  stopRadio(): void;
  pauseRadio(): void;
  resumeRadio(): void;
  updateShelfKick(): void;
  /** Loads the divine voice ahead; never rejects. */
  prepareDivine(): Promise<void>;
  divineVoice(delay?: number): boolean;
}

interface SoundEffects {
  tone(hertz: number, seconds: number, gain: number, wave?: Waveform, endHertz?: number): void;
  noiseBurst(seconds: number, gain: number, lowpassHertz: number): void;
  shot(heavy?: boolean): void;
  weaponShot(weapon: WeaponKind): void;
  energyBlade(ignite?: boolean): void;
  updateBlade(active: boolean, ignite?: boolean): void;
  stopBlade(): void;
  flameJet(): void;
  shift(gear: number): void;
  hit(armored?: boolean): void;
  alleyFinish(weapon: WeaponKind, strong: boolean): void;
  enemyAlert(kind: EnemyKind): void;
  enemyCrash(): void;
  engine(active: boolean, speed: number, topSpeed: number, baseHertz?: number): void;
  stopEngine(): void;
  explosion(big?: boolean): void;
  fuelExplosion(): void;
  blessing(strong?: boolean): void;
  divineArrival(): void;
  divineThunder(): void;
  stopDivineThunder(): void;
  hurt(): void;
  pickup(): void;
  notify(): void;
  rescueJoined(): void;
  rescueSafe(): void;
  rescueDriver(started?: boolean): void;
  stockroomAlarm(): void;
}

/** The sound engine, as the rules know it. Every call is safe before `unlock`. */
export interface AudioService extends Mixer, Radio, SoundEffects {}
