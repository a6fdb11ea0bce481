import type { EnemyKind, WeaponKind } from "../core/tables";
import type { GameAudio } from "./audio";
import { isAudible } from "./buses";
import { alertRecipes, finishRecipes, gearRecipe, playRecipe, recipes, weaponRecipes } from "./recipes";

/** Least milliseconds between two sounds of a family. */
const spacing = { lastShot: 50, lastHit: 85, lastThreat: 400, lastCrash: 180, lastNotice: 60 } as const;

/** Shots come with whole steps and pictures, so one may sound this many milliseconds early; the next then waits as much longer. */
const earlyShot = 19;

/** A refused call leaves the slot where it was. */
function takeSlot(audio: GameAudio, family: keyof typeof spacing, early = 0): boolean {
  const now = performance.now();
  const due = audio[family] + spacing[family];
  if (now < due - early) return false;
  audio[family] = Math.max(now, due);
  return true;
}

export function shot(this: GameAudio, heavy = false): void {
  if (takeSlot(this, "lastShot", earlyShot)) playRecipe(this, heavy ? recipes.heavyShot : recipes.lightShot);
}

export function weaponShot(this: GameAudio, weapon: WeaponKind): void {
  if (takeSlot(this, "lastShot", earlyShot)) playRecipe(this, weaponRecipes[weapon] ?? recipes.rifleShot);
}

export function hit(this: GameAudio, armored = false): void {
  if (takeSlot(this, "lastHit")) playRecipe(this, armored ? recipes.armoredHit : recipes.hit);
}

/** Missions report together when a wave begins: one chime speaks for all. */
export function notify(this: GameAudio): void {
  if (takeSlot(this, "lastNotice")) playRecipe(this, recipes.notify);
}

/** A kind without a sound takes the slot too. */
export function enemyAlert(this: GameAudio, kind: EnemyKind): void {
  if (takeSlot(this, "lastThreat")) playRecipe(this, alertRecipes[kind] ?? []);
}

export function enemyCrash(this: GameAudio): void {
  if (isAudible(this.settings, "effects") && takeSlot(this, "lastCrash")) playRecipe(this, recipes.crash);
}

/** Called when a finisher begins, and again, `strong`, at its impact. */
export function alleyFinish(this: GameAudio, weapon: WeaponKind, strong: boolean): void {
  playRecipe(this, finishRecipes[weapon]?.[strong ? "impact" : "begin"] ?? recipes.plainFinish);
}

export function shift(this: GameAudio, gear: number): void {
  playRecipe(this, gearRecipe(gear));
}

export function explosion(this: GameAudio, big = false): void {
  playRecipe(this, big ? recipes.bigExplosion : recipes.explosion);
}

export function blessing(this: GameAudio, strong = false): void {
  playRecipe(this, strong ? recipes.strongBlessing : recipes.blessing);
}

export function rescueDriver(this: GameAudio, started = false): void {
  playRecipe(this, started ? recipes.driverStart : recipes.driverHorn);
}

function cue(name: keyof typeof recipes): (this: GameAudio) => void {
  return function () {
    playRecipe(this, recipes[name]);
  };
}

export const flameJet = cue("flameJet");
export const fuelExplosion = cue("fuelExplosion");
export const divineArrival = cue("divineArrival");
export const hurt = cue("hurt");
export const pickup = cue("pickup");
export const rescueJoined = cue("rescueJoined");
export const rescueSafe = cue("rescueSafe");
export const stockroomAlarm = cue("alarm");
