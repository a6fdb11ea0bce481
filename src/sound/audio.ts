// This loads with the page's entry: nothing that it imports may bring the renderer or the physics along.

import type { GameSettings } from "../core/saves/settings";
import type { AudioService, CaptionHandler } from "../core/services/audio";
import { type BladeHum, energyBlade, stopBlade, updateBlade } from "./blade";
import { type CombatMood, type CombatScore, loadMusic, updateCombat } from "./combat-score";
import * as effects from "./effects";
import { applyMix, rest, type SoundGraph, unlock, update, wake } from "./mixer";
import { engine, type MotorDrone, stopEngine } from "./motor";
import { openingSoundtrack } from "./opening-soundtrack";
import { divineVoice, pauseRadio, prepareDivine, radioCall, resumeRadio, stopRadio } from "./radio-calls";
import type { RadioQueue } from "./radio-queue";
import { noiseBurst, tone } from "./synth";
import { divineThunder, stopDivineThunder } from "./thunder";

/** The page's one sound engine, as a table of contents: each method lives in its thing's own file. */
export class GameAudio implements AudioService {
  // The mixer
  graph: SoundGraph | undefined; // built by the first `unlock`
  divineMix = false;
  speechMix = false;
  clock = { time: -1, since: 0 }; // where a press found it, in s, and when it was first seen there, in ms of the page
  readonly unlock = unlock;
  readonly wake = wake;
  readonly rest = rest;
  readonly update = update;
  readonly applyMix = applyMix;

  // The radio
  radio: RadioQueue | undefined;
  readonly radioCall = radioCall;
  readonly stopRadio = stopRadio;
  readonly pauseRadio = pauseRadio;
  readonly resumeRadio = resumeRadio;
  readonly prepareDivine = prepareDivine;
  readonly divineVoice = divineVoice;

  // Music
  musicFrom = 0; // the page time in ms from which it may be asked for
  combatScore: CombatScore | undefined;
  combatMood: CombatMood = "travel";
  moodIn = 0; // s until the mood is chosen again
  readonly loadMusic = loadMusic;
  readonly updateCombat = updateCombat;

  // Films
  readonly openingSoundtrack = openingSoundtrack;

  // One-shot effects, and the page time in ms at which each rate-limited family last sounded or was due
  lastShot = 0;
  lastHit = 0;
  lastThreat = 0;
  lastCrash = -1000;
  lastNotice = 0;
  readonly tone = tone;
  readonly noiseBurst = noiseBurst;
  readonly shot = effects.shot;
  readonly weaponShot = effects.weaponShot;
  readonly flameJet = effects.flameJet;
  readonly shift = effects.shift;
  readonly hit = effects.hit;
  readonly alleyFinish = effects.alleyFinish;
  readonly enemyAlert = effects.enemyAlert;
  readonly enemyCrash = effects.enemyCrash;
  readonly explosion = effects.explosion;
  readonly fuelExplosion = effects.fuelExplosion;
  readonly blessing = effects.blessing;
  readonly divineArrival = effects.divineArrival;
  readonly hurt = effects.hurt;
  readonly pickup = effects.pickup;
  readonly notify = effects.notify;
  readonly rescueJoined = effects.rescueJoined;
  readonly rescueSafe = effects.rescueSafe;
  readonly rescueDriver = effects.rescueDriver;
  readonly stockroomAlarm = effects.stockroomAlarm;

  // Sounds that last across frames
  blade: BladeHum | undefined;
  bladeLit = false; // since the saber was drawn
  motor: MotorDrone | undefined;
  thunderStop: (() => void) | undefined;
  readonly updateBlade = updateBlade;
  readonly energyBlade = energyBlade;
  readonly stopBlade = stopBlade;
  readonly engine = engine;
  readonly stopEngine = stopEngine;
  readonly divineThunder = divineThunder;
  readonly stopDivineThunder = stopDivineThunder;

  constructor(
    readonly settings: GameSettings,
    public caption: CaptionHandler = () => {},
  ) {}

  get context(): AudioContext | undefined {
    return this.graph?.context;
  }

  get rovanSpeaking(): boolean {
    return this.radio?.rovanSpeaking ?? false;
  }

  get divineVoiceActive(): boolean {
    return this.radio?.active("divine-rescue") ?? false;
  }

  setCaptionHandler(handler: CaptionHandler): void {
    this.caption = handler;
  }

  /** Oskid's shout waits in the radio queue like any line, so a frame has nothing to do for it. */
  updateShelfKick(): void {}
}
