import type { KeyValueStorage } from "../core/save-store";

/** The game plays on without keeping anything. */
const nullStorage: KeyValueStorage = { getItem: () => null, setItem() {}, removeItem() {} };

/** Merely touching the local storage throws where the browser forbids it. */
export function pageStorage(): KeyValueStorage {
  try {
    return localStorage ?? nullStorage;
  } catch {
    return nullStorage;
  }
}
