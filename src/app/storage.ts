import { type KeyValueStorage, memoryStorage, storageKeys } from "../core/saves/storage";

/** Where the browser forbids local storage, merely touching it throws; the game then remembers until the page closes. */
export function pageStorage(): KeyValueStorage {
  try {
    localStorage.getItem(storageKeys.profile);
    return localStorage;
  } catch {
    return { ...memoryStorage(), persistent: false };
  }
}
