import type { Difficulty } from "./difficulty";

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
