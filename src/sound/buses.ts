import type { GameSettings } from "../core/saves/settings";
import type { GameAudio } from "./audio";
import type { SoundGraph } from "./mixer";

const busVolumes = { effects: "effectsVolume", music: "musicVolume", voice: "voiceVolume" } as const;

export type Bus = keyof typeof busVolumes;

/** Whether the settings let anything of a bus through. */
export function isAudible(settings: GameSettings, bus: Bus): boolean {
  return settings.sound && settings.volume > 0 && settings[busVolumes[bus]] > 0;
}

/** The graph, while sound is on and the platform lets it play. */
export function runningGraph({ graph, settings }: GameAudio): SoundGraph | undefined {
  return settings.sound && graph?.context.state === "running" ? graph : undefined;
}

/** The graph, while what is played on this bus would be heard. */
export function audibleGraph(audio: GameAudio, bus: Bus): SoundGraph | undefined {
  return isAudible(audio.settings, bus) ? runningGraph(audio) : undefined;
}
