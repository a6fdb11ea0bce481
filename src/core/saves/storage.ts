// Apart from the save store, which brings every rule with it: start-up reads the settings before the game has loaded.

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

/** Null for a text that is absent or broken. */
export function parseRecord(text: string | null | undefined): unknown {
  try {
    return JSON.parse(text ?? "null");
  } catch {
    return null;
  }
}

/** Null for a record that is absent, broken or out of reach. */
export function readRecord(storage: KeyValueStorage, key: string): unknown {
  try {
    return parseRecord(storage.getItem(key));
  } catch {
    return null;
  }
}
