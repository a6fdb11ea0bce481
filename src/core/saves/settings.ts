import { clampNumber } from "../geometry";
import { type Difficulty, difficulties } from "../waves/difficulty";
import { isKeyOf, isOneOf, isRecord } from "./fields";
import { type KeyValueStorage, readRecord, storageKeys } from "./storage";

/** One record for the whole page: every service holds it and reads it live. */
export interface GameSettings {
  cinematicCombat: boolean;
  automaticCamera: boolean;
  cameraDistance: "close" | "standard" | "wide";
  controlMode: "simple" | "advanced";
  sound: boolean;
  volume: number;
  effectsVolume: number;
  musicVolume: number;
  voiceVolume: number;
  dialogueCaptions: boolean;
  storyIntro: boolean;
  reducedMotion: boolean;
  autoAim: boolean;
  autoFire: boolean;
  shake: boolean;
  haptics: boolean;
  quality: "high" | "low";
  touchMode: "floating" | "fixed";
  leftHanded: boolean;
  controlScale: number;
  controlOpacity: number;
  autoRotateWeapons: boolean;
  difficulty: Difficulty;
  fpsSensitivity: number;
  fpsFov: number; // degrees
  fpsBob: boolean;
}

export const defaultSettings: Readonly<GameSettings> = {
  cinematicCombat: true,
  automaticCamera: true,
  cameraDistance: "close",
  controlMode: "simple",
  sound: true,
  volume: 0.7,
  effectsVolume: 1,
  musicVolume: 0.7,
  voiceVolume: 1,
  dialogueCaptions: true,
  storyIntro: true,
  reducedMotion: false,
  autoAim: true,
  autoFire: true,
  shake: true,
  haptics: true,
  quality: "high",
  touchMode: "floating",
  leftHanded: false,
  controlScale: 1,
  controlOpacity: 0.55,
  autoRotateWeapons: true,
  difficulty: "survival",
  fpsSensitivity: 1,
  fpsFov: 82,
  fpsBob: false,
};

export type SettingsOfType<Type> = {
  [Key in keyof GameSettings]: GameSettings[Key] extends Type ? Key : never;
}[keyof GameSettings];

export const settingRanges = {
  volume: { min: 0, max: 1 },
  effectsVolume: { min: 0, max: 1 },
  musicVolume: { min: 0, max: 1 },
  voiceVolume: { min: 0, max: 1 },
  controlScale: { min: 0.9, max: 1.2 },
  controlOpacity: { min: 0.25, max: 0.9 },
  fpsSensitivity: { min: 0.4, max: 2 },
  fpsFov: { min: 65, max: 100 },
} as const satisfies Record<SettingsOfType<number>, { min: number; max: number }>;

export const settingChoices = {
  cameraDistance: ["close", "standard", "wide"],
  controlMode: ["simple", "advanced"],
  quality: ["high", "low"],
  touchMode: ["floating", "fixed"],
  difficulty: difficulties,
} as const satisfies { [Key in SettingsOfType<string>]: readonly GameSettings[Key][] };

function isKey<Table extends object>(key: string, table: Table): key is string & keyof Table {
  return isKeyOf(key, table);
}

function acceptedValue(key: string, value: unknown): unknown {
  if (isKey(key, settingChoices)) return isOneOf(value, settingChoices[key]) ? value : undefined;
  if (!isKey(key, settingRanges)) return isKey(key, defaultSettings) && typeof value === "boolean" ? value : undefined;
  const { min, max } = settingRanges[key];
  return typeof value === "number" && Number.isFinite(value) ? clampNumber(value, min, max) : undefined;
}

/** Takes a value of the setting's own form, a number clamped to its range; false leaves the settings alone. */
export function changeSetting(settings: GameSettings, key: string, value: unknown): boolean {
  const accepted = acceptedValue(key, value);
  if (accepted !== undefined) Object.assign(settings, { [key]: accepted });
  return accepted !== undefined;
}

/** The defaults, with whatever is usable of a stored value. */
function sanitizeSettings(stored: unknown): GameSettings {
  const settings = { ...defaultSettings };
  if (isRecord(stored)) for (const [key, value] of Object.entries(stored)) changeSetting(settings, key, value);
  return settings;
}

export function storedSettings(storage: KeyValueStorage): GameSettings {
  return sanitizeSettings(readRecord(storage, storageKeys.settings));
}
