import type { Waveform } from "../core/services/audio";
import type { EnemyKind, WeaponKind } from "../core/tables";
import type { GameAudio } from "./audio";

type Layer = (audio: GameAudio) => void;

/** A one-shot effect: layers that all start together. */
type Recipe = readonly Layer[];

function tone(from: number, to: number, seconds: number, gain: number, wave?: Waveform): Layer {
  return (audio) => audio.tone(from, seconds, gain, wave, to);
}

function note(hertz: number, seconds: number, gain: number, wave?: Waveform): Layer {
  return tone(hertz, hertz, seconds, gain, wave);
}

function noise(seconds: number, gain: number, lowpassHertz: number): Layer {
  return (audio) => audio.noiseBurst(seconds, gain, lowpassHertz);
}

const hammerClick = tone(1450, 410, 0.018, 0.065, "square");
const boltClick = tone(1800, 500, 0.018, 0.055, "square");

export const recipes = {
  lightShot: [noise(0.07, 0.21, 3400), tone(210, 42, 0.07, 0.19, "triangle"), hammerClick],
  heavyShot: [noise(0.2, 0.52, 1700), tone(125, 42, 0.14, 0.35, "triangle"), hammerClick],
  rifleShot: [noise(0.14, 0.28, 4200), tone(240, 65, 0.12, 0.18, "triangle"), boltClick],
  flameJet: [noise(0.12, 0.3, 1500), noise(0.14, 0.19, 330)],
  hit: [noise(0.035, 0.065, 850)],
  armoredHit: [noise(0.06, 0.13, 4200), tone(2100, 920, 0.065, 0.07)],
  plainFinish: [noise(0.12, 0.1, 280)],
  crash: [noise(0.24, 0.2, 740), noise(0.38, 0.08, 180), tone(110, 32, 0.23, 0.18, "triangle")],
  explosion: [noise(0.4, 0.85, 650), tone(120, 25, 0.4, 0.7)],
  bigExplosion: [noise(0.65, 0.85, 650), tone(85, 25, 0.4, 0.7)],
  fuelExplosion: [noise(0.18, 0.65, 2600), noise(0.85, 0.5, 420), tone(72, 25, 0.7, 0.55)],
  blessing: [tone(660, 990, 0.16, 0.08), note(1320, 0.2, 0.035)],
  strongBlessing: [tone(220, 440, 0.6, 0.22), note(330, 0.8, 0.11)],
  divineArrival: [tone(110, 220, 0.6, 0.12), tone(330, 660, 0.55, 0.08)],
  bladeIgnition: [tone(55, 110, 0.45, 0.12, "triangle"), noise(0.36, 0.12, 4600)],
  hurt: [noise(0.1, 0.3, 700), tone(90, 45, 0.13, 0.15, "triangle")],
  pickup: [note(660, 0.13, 0.18), note(990, 0.22, 0.12)],
  notify: [note(440, 0.2, 0.18), note(660, 0.35, 0.15)],
  rescueJoined: [tone(523.25, 659.25, 0.24, 0.13, "triangle"), note(783.99, 0.38, 0.08)],
  rescueSafe: [note(392, 0.55, 0.1, "triangle"), note(493.88, 0.65, 0.07), note(587.33, 0.8, 0.06)],
  driverHorn: [note(349, 0.3, 0.1, "sawtooth"), note(440, 0.3, 0.07, "triangle")],
  driverStart: [tone(64, 120, 0.75, 0.09, "sawtooth"), noise(0.45, 0.07, 280)],
  alarm: [tone(740, 1080, 0.2, 0.045, "square")],
} satisfies Record<string, Recipe>;

/** Weapons that don't sound like the rifle. */
export const weaponRecipes: Partial<Record<WeaponKind, Recipe>> = {
  plasma: [tone(1500, 260, 0.12, 0.13), noise(0.06, 0.09, 4800)],
  rocket: [noise(0.28, 0.34, 1300), tone(90, 38, 0.2, 0.22, "triangle")],
  machinegun: [noise(0.095, 0.25, 2400), tone(145, 48, 0.085, 0.18, "triangle"), boltClick],
};

const howl = (hertz: number): Recipe => [tone(hertz, 68, 0.85, 0.17, "sawtooth"), noise(0.7, 0.14, 460)];
const growl: Recipe = [tone(68, 34, 0.5, 0.17, "sawtooth"), noise(0.24, 0.15, 280)];

export const alertRecipes: Partial<Record<EnemyKind, Recipe>> = {
  howler: howl(145),
  founder: howl(110),
  charger: [noise(0.35, 0.2, 350), tone(92, 38, 0.45, 0.16, "triangle")],
  brute: growl,
  cycler: growl,
  boss: growl,
};

const edgedFinish = {
  begin: [noise(0.18, 0.08, 3400)],
  impact: [noise(0.2, 0.16, 1400), tone(180, 55, 0.12, 0.07, "triangle")],
};

export const finishRecipes: Partial<Record<WeaponKind, { begin: Recipe; impact: Recipe }>> = {
  chainsaw: {
    begin: [noise(1.9, 0.12, 1450), tone(95, 205, 2.15, 0.12, "sawtooth"), tone(190, 410, 1.85, 0.035, "triangle")],
    impact: [
      noise(0.45, 0.2, 1750),
      tone(110, 45, 0.4, 0.11, "sawtooth"),
      tone(62, 28, 0.42, 0.1, "triangle"),
      tone(360, 105, 0.11, 0.045, "triangle"),
    ],
  },
  mace: {
    begin: [noise(0.16, 0.08, 2200)],
    impact: [noise(0.18, 0.19, 900), tone(125, 38, 0.2, 0.13, "triangle")],
  },
  saber: {
    begin: [(audio) => audio.energyBlade()],
    impact: [noise(0.2, 0.12, 2100), tone(240, 80, 0.18, 0.08, "triangle"), tone(960, 180, 0.23, 0.035)],
  },
  sword: edgedFinish,
  axe: edgedFinish,
};

export function gearRecipe(gear: number): Recipe {
  return [tone(180 + 120 * gear, 500 + 180 * gear, 0.22, 0.26, "sawtooth")];
}

export function playRecipe(audio: GameAudio, recipe: Recipe): void {
  for (const layer of recipe) layer(audio);
}
