import { isValidWardenCampaign, mergeWardenCampaign, type WardenCampaign } from "../../missions/warden/campaign";
import { addFinishedRun, addProgress, isSignalStage, type PlayerProfile, sanitizeProfile } from "../progress/profile";
import { storyEntries } from "../progress/story-library";
import { isValidRecordIds, mergeRecordIds, type RecordId } from "../progress/street-records";
import type { RunState } from "../run-state";
import { type GameSettings, storedSettings } from "./settings";
import { type KeyValueStorage, parseRecord, readRecord, storageKeys } from "./storage";
import { brokenRule, isValidRun } from "./valid-run";

/** Keeps run, backup, settings and profile on the device; no call throws. */
export class SaveStore {
  available = true; // the last write went through
  runStored = true; // the last save of a run went through, whatever was written since
  recovered = false; // the last load came from the backup
  private validatedPrimary: string | null | undefined; // the run's text as last loaded or written, which needs no second check
  private ownText: string | null = null; // the stored run as this page last found or left it; any other is another tab's
  private profileText: string | null | undefined; // as last read or written; undefined until a read has succeeded
  private owed: ((profile: PlayerProfile) => void)[] = []; // earned, and not in the stored profile yet
  private endedText: string | null | undefined; // the stored run's text when the last run ended; undefined once it is gone
  private readonly logged = new Set<string>();

  constructor(readonly storage: KeyValueStorage) {}

  /** False when even a successful write is gone with the page. */
  get persistent(): boolean {
    return this.storage.persistent !== false;
  }

  /** True when another tab has saved a run since this page stored its own, or has ended that one. */
  get isOvertaken(): boolean {
    if (!this.runStored) return false;
    const stored = this.readRaw(storageKeys.run);
    return stored !== this.ownText && (stored === null || this.validPrimary() !== undefined);
  }

  read(key: string): unknown {
    return readRecord(this.storage, key);
  }

  write(key: string, value: unknown): boolean {
    return this.attempt(() => this.storage.setItem(key, JSON.stringify(value)));
  }

  writeRaw(key: string, text: string): boolean {
    return this.attempt(() => this.storage.setItem(key, text));
  }

  /** True when the run is stored and the profile knows what it has earned so far. An invalid run is never written. */
  save(run: RunState): boolean {
    const rule = brokenRule(run);
    if (rule) {
      this.runStored = false;
      this.logOnce(`Run not saved: invalid ${rule}`);
      return false;
    }
    this.settle(); // at the first chance: a crash would lose what waits
    const written = this.writeRun(run);
    this.runStored = written;
    this.earn((profile) => addProgress(profile, run));
    return this.writeOwed(written) && written;
  }

  /** The stored run, unless it has ended: then it only waits to be counted and removed. */
  load(): RunState | null {
    this.recovered = false;
    const stored = this.readRaw(storageKeys.run);
    if (this.mayHaveEnded(stored)) return null;
    if (stored !== undefined) this.ownText = stored;
    const run = this.parseRun(stored);
    if (run) {
      this.validatedPrimary = stored;
      return run;
    }
    const backup = this.parseRun(this.readRaw(storageKeys.backup));
    this.recovered = backup !== null;
    return backup;
  }

  /** False when a run is still stored. */
  clear(): boolean {
    this.validatedPrimary = undefined;
    return [storageKeys.run, storageKeys.backup].map((key) => this.remove(key)).every(Boolean);
  }

  /** Wipes profile, run and backup together or not at all. */
  startFresh(): boolean {
    const fresh = new Map([
      [storageKeys.profile, JSON.stringify(sanitizeProfile(null))],
      [storageKeys.run, null],
      [storageKeys.backup, null],
    ]);
    const before = new Map<string, string | null>();
    const wiped = this.attempt(() => {
      for (const key of fresh.keys()) before.set(key, this.storage.getItem(key));
      for (const [key, text] of fresh) this.put(key, text);
      for (const [key, text] of fresh) {
        if (this.storage.getItem(key) !== text) throw new Error("Fresh start not persisted");
      }
    });
    if (wiped) {
      this.validatedPrimary = undefined;
      this.profileText = fresh.get(storageKeys.profile);
      this.owed = [];
      this.recovered = false;
    } else {
      for (const [key, text] of before) this.attempt(() => this.put(key, text));
    }
    this.available = wiped;
    return wiped;
  }

  settings(): GameSettings {
    return storedSettings(this.storage);
  }

  saveSettings(settings: GameSettings): boolean {
    return this.write(storageKeys.settings, settings);
  }

  /**
   * All that the player has earned, stored or not. A failed read answers what was last known, or the next save would
   * write an empty profile over the real one.
   */
  profile(): PlayerProfile {
    try {
      this.profileText = this.storage.getItem(storageKeys.profile);
    } catch {}
    const profile = sanitizeProfile(parseRecord(this.profileText));
    for (const add of this.owed) add(profile);
    return profile;
  }

  /** Folds an ended run into the profile and removes it; false when either failed. It goes only once it is counted. */
  finish(run: RunState, won: boolean): boolean {
    this.owed.push((profile) => addFinishedRun(profile, run, won));
    this.endedText = this.ownText;
    return this.settle();
  }

  /** Another try to store what was earned and to remove the run that ended last; false when either failed. */
  settle(): boolean {
    const hasEnded = this.endedText !== undefined;
    if (!this.writeOwed(hasEnded) || (hasEnded && !this.removeEnded())) return false;
    this.endedText = undefined;
    return true;
  }

  /** Spares another tab's run, whose first save has made the ended one its backup. */
  private removeEnded(): boolean {
    const stored = this.readRaw(storageKeys.run);
    if (stored === undefined) return false;
    if (this.mayHaveEnded(stored)) return this.clear();
    return this.readRaw(storageKeys.backup) !== this.endedText || this.remove(storageKeys.backup);
  }

  /** False once another run is stored, perhaps by another tab. Without a text, the backup may still be the ended run's. */
  private mayHaveEnded(stored: string | null | undefined): boolean {
    return this.endedText !== undefined && (!stored || stored === this.endedText);
  }

  /** False for an entry that is still locked. */
  markStorySeen(id: string, run?: RunState): boolean {
    const entry = storyEntries(this.profile(), run).find((entry) => entry.id === id && entry.open);
    if (!entry) return false;
    return this.remember(({ storySeen = [] }) => ({ storySeen: [...new Set(storySeen).add(entry.id)] }));
  }

  rememberMemories(ids: RecordId[]): boolean {
    return isValidRecordIds(ids) && this.remember(({ memories }) => ({ memories: mergeRecordIds(memories, ids) }));
  }

  rememberWobbin(stage: number): boolean {
    if (!isSignalStage(stage)) return false;
    return this.remember(({ wobbinDecoded = 0 }) => ({ wobbinDecoded: Math.max(wobbinDecoded, stage) }));
  }

  rememberResearch(stage: "carrying" | "decoded"): boolean {
    return this.remember(({ wardenArchive }) => ({ wardenArchive: wardenArchive === "decoded" ? "decoded" : stage }));
  }

  rememberTreatment(stage: "medic-safe" | "prepared"): boolean {
    if (this.profile().wardenArchive !== "decoded") return false;
    return this.remember(({ wardenTreatment }) => ({
      wardenTreatment: wardenTreatment === "prepared" ? "prepared" : stage,
    }));
  }

  rememberWardenRecovery(): boolean {
    return this.profile().wardenTreatment === "prepared" && this.remember(() => ({ wardenRecovery: "evacuated" }));
  }

  rememberCure(): boolean {
    return this.profile().wardenRecovery === "evacuated" && this.remember(() => ({ wardenCure: "cured" }));
  }

  rememberAfterlight(): boolean {
    return this.profile().wardenCure === "cured" && this.remember(() => ({ afterlight: "mapped" }));
  }

  rememberCampaign(campaign: WardenCampaign): boolean {
    if (!isValidWardenCampaign(campaign)) return false;
    return this.remember(({ wardenCampaign }) => ({ wardenCampaign: mergeWardenCampaign(wardenCampaign, campaign) }));
  }

  private remember(change: (profile: PlayerProfile) => Partial<PlayerProfile>): boolean {
    this.earn((profile) => Object.assign(profile, change(profile)));
    return this.writeOwed();
  }

  /** A run tells of the same progress with every save; only what is new is owed. */
  private earn(add: (profile: PlayerProfile) => void): void {
    const profile = this.profile();
    profile.homeContacts ??= []; // a run that brought nobody home adds an empty list, which is nothing new
    const known = JSON.stringify(profile);
    add(profile);
    if (JSON.stringify(profile) !== known) this.owed.push(add);
  }

  /** Never over a profile that could not be read once. */
  private writeOwed(mayDropBackup = false): boolean {
    if (this.owed.length === 0) return true;
    return this.attempt(() => {
      const profile = this.profile();
      if (this.profileText === undefined) throw new Error("Profile not read");
      const text = JSON.stringify(profile);
      this.storage.setItem(storageKeys.profile, text);
      this.profileText = text;
      this.owed = [];
    }, mayDropBackup);
  }

  private writeRun(run: RunState): boolean {
    const previous = this.validPrimary();
    if (previous) this.writeRaw(storageKeys.backup, previous);
    return this.attempt(() => {
      const text = JSON.stringify(run);
      this.storage.setItem(storageKeys.run, text);
      this.validatedPrimary = text;
      this.ownText = text;
    }, previous !== undefined);
  }

  /** The stored run's text, if it could be loaded. */
  private validPrimary(): string | undefined {
    const text = this.readRaw(storageKeys.run);
    if (text && (text === this.validatedPrimary || isValidRun(parseRecord(text)))) return text;
  }

  /** Says in the console why a stored run is refused: a change of the rules may refuse every player's. */
  private parseRun(text: string | null | undefined): RunState | null {
    const run = parseRecord(text);
    if (isValidRun(run)) return run;
    if (text) this.logOnce(`Run not loaded: invalid ${brokenRule(run)}`);
    return null;
  }

  private logOnce(problem: string): void {
    if (!this.logged.has(problem)) console.error(problem);
    this.logged.add(problem);
  }

  /** Undefined when the storage refuses twice; a single refusal must not bring an older run back. */
  private readRaw(key: string): string | null | undefined {
    for (let tries = 0; tries < 2; tries++) {
      try {
        return this.storage.getItem(key);
      } catch {}
    }
  }

  private put(key: string, text: string | null): void {
    if (text === null) this.storage.removeItem(key);
    else this.storage.setItem(key, text);
  }

  private remove(key: string): boolean {
    try {
      this.storage.removeItem(key);
      return true;
    } catch {
      this.available = false;
      return false;
    }
  }

  /** On a full device the backup's room may be all that a write lacks. */
  private attempt(work: () => void, mayDropBackup = false): boolean {
    try {
      work();
      this.available = true;
      return true;
    } catch {
      this.available = false;
    }
    if (!mayDropBackup) return false;
    this.remove(storageKeys.backup);
    return this.attempt(work);
  }
}
