import type { WardenCampaign } from "../missions/campaign";
import { notBuilt } from "./not-built";
import type { PlayerProfile } from "./profile";
import type { RunState } from "./run-state";
import { defaultSettings, type GameSettings } from "./settings";
import type { RecordId } from "./street-records";

export const storageKeys = {
  run: "wrackfen.run.v1",
  backup: "wrackfen.run.backup.v1",
  settings: "wrackfen.settings.v1",
  profile: "wrackfen.profile.v1",
} as const;

export interface KeyValueStorage {
  readonly persistent?: boolean; // false when it forgets everything with the page
  getItem(key: string): string | null;
  setItem(key: string, text: string): void;
  removeItem(key: string): void;
}

export function memoryStorage(): KeyValueStorage {
  const texts = new Map<string, string>();
  return {
    getItem: (key) => texts.get(key) ?? null,
    setItem: (key, text) => texts.set(key, text),
    removeItem: (key) => texts.delete(key),
  };
}

/** Keeps run, backup, settings and profile on the device; no call throws. */
export class SaveStore {
  available = true;
  recovered = false;

  constructor(readonly storage: KeyValueStorage) {}

  save(run: RunState): boolean {
    return notBuilt("save", false);
  }

  load(): RunState | null {
    return notBuilt("load", null);
  }

  startFresh(): boolean {
    return notBuilt("startFresh", false);
  }

  settings(): GameSettings {
    return notBuilt("settings", { ...defaultSettings });
  }

  saveSettings(settings: GameSettings): void {
    notBuilt("saveSettings");
  }

  profile(): PlayerProfile {
    return notBuilt("profile", { best: 0, kills: 0, unlocked: 0 });
  }

  finish(run: RunState, won: boolean): boolean {
    return notBuilt("finish", false);
  }

  markStorySeen(id: string, run?: RunState): boolean {
    return notBuilt("markStorySeen", false);
  }

  rememberMemories(ids: RecordId[]): boolean {
    return notBuilt("rememberMemories", false);
  }

  rememberWobbin(stage: number): boolean {
    return notBuilt("rememberWobbin", false);
  }

  rememberCampaign(campaign: WardenCampaign): boolean {
    return notBuilt("rememberCampaign", false);
  }
}
