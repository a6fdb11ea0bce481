import { afterEach, expect, test, vi } from "vitest";
import { fullRun } from "../../../tests/full-run";
import { rescueConfig } from "../../missions/kit/escort";
import { createDailyOrder } from "../progress/daily";
import { recapHighlight } from "../progress/recap";
import type { RunState } from "../run-state";
import { SaveStore } from "./save-store";
import { defaultSettings } from "./settings";
import { type KeyValueStorage, memoryStorage, storageKeys } from "./storage";

const freshProfile = '{"best":0,"kills":0,"unlocked":0}';

afterEach(() => vi.restoreAllMocks());

function runOf(fields: Partial<RunState>): RunState {
  return { ...fullRun(), ...fields };
}

function rescuedRun(): RunState {
  const run = fullRun();
  if (run.rescue) Object.assign(run.rescue, { phase: "complete", progress: rescueConfig.seconds, path: [] });
  return run;
}

function fail(): never {
  throw new Error("storage says no");
}

function refuseReads(storage: KeyValueStorage, count: number): void {
  const reading = vi.spyOn(storage, "getItem");
  for (let reads = 0; reads < count; reads++) reading.mockImplementationOnce(fail);
}

/** A store with a profile, a run of score 2 and a backup of score 1. */
function usedStore() {
  const storage = memoryStorage();
  const saves = new SaveStore(storage);
  storage.setItem(storageKeys.profile, '{ "best": 9, "kills": 5, "unlocked": 1 }');
  for (const score of [1, 2]) saves.save(runOf({ score }));
  const texts = () => [storageKeys.profile, storageKeys.run, storageKeys.backup].map((key) => storage.getItem(key));
  /** From now on, nothing but the backup can be written while there is one. */
  const fill = () => {
    const { setItem } = storage;
    storage.setItem = (key, text) =>
      key !== storageKeys.backup && storage.getItem(storageKeys.backup) ? fail() : setItem(key, text);
  };
  return { storage, saves, texts, fill };
}

test("a damaged run falls back to the backup, and never replaces it", () => {
  const { storage, saves } = usedStore();
  vi.spyOn(console, "error").mockReturnValue();
  expect([saves.load(), saves.recovered]).toEqual([runOf({ score: 2 }), false]);
  storage.setItem(storageKeys.run, '{"version":1,"pha');
  expect([saves.load()?.score, saves.recovered]).toEqual([1, true]);
  saves.save(runOf({ score: 3 }));
  expect(saves.read(storageKeys.backup)).toMatchObject({ score: 1 });
  expect([saves.load()?.score, saves.recovered]).toEqual([3, false]);
});

test("an invalid run changes nothing, and each broken rule is logged once", () => {
  const { saves, texts } = usedStore();
  const log = vi.spyOn(console, "error").mockReturnValue();
  const before = texts();
  for (const fields of [{ score: -1 }, { score: -2 }, { wave: 9 }]) expect(saves.save(runOf(fields))).toBe(false);
  expect(texts()).toEqual(before);
  expect(log.mock.calls).toEqual([["Run not saved: invalid score"], ["Run not saved: invalid wave"]]);
});

test("a stored run that the rules no longer allow is refused with its field's name, once", () => {
  const { saves } = usedStore();
  const log = vi.spyOn(console, "error").mockReturnValue();
  const drum = { id: 0, x: 9, z: 9, hp: 56, phase: "sealed", fuse: 0 } as const;
  for (const key of [storageKeys.run, storageKeys.backup]) saves.write(key, runOf({ fuelDrums: [drum] }));
  expect([saves.load(), saves.load(), new SaveStore(memoryStorage()).load()]).toEqual([null, null, null]);
  expect(log.mock.calls).toEqual([["Run not loaded: invalid fuelDrums"]]);
});

test("on a full device the backup makes room for the run, and for the finished run's profile", () => {
  const saving = usedStore();
  saving.fill();
  expect(saving.saves.save(runOf({ score: 3 }))).toBe(true);
  expect([saving.saves.load()?.score, saving.texts()[2]]).toEqual([3, null]);

  const finishing = usedStore();
  finishing.fill();
  expect(finishing.saves.finish(fullRun(), true)).toBe(true);
  expect([finishing.saves.profile().kills, finishing.saves.load()]).toEqual([505, null]);
});

test("a finished run stays stored while the profile can't be written, but only a new page offers it", () => {
  const { storage, saves } = usedStore();
  storage.setItem = fail;
  expect([saves.finish(fullRun(), true), saves.available, saves.load()]).toEqual([false, false, null]);
  expect(new SaveStore(storage).load()?.score).toBe(2);
});

test("a storage that always throws gives defaults and refusals", () => {
  const saves = new SaveStore({ getItem: fail, setItem: fail, removeItem: fail });
  expect([saves.load(), saves.settings(), JSON.stringify(saves.profile())]).toEqual([
    null,
    defaultSettings,
    freshProfile,
  ]);
  expect([saves.save(fullRun()), saves.startFresh(), saves.finish(fullRun(), false)]).toEqual([false, false, false]);
});

test("a profile that can't be read for a moment is not lost", () => {
  const { storage, saves } = usedStore();
  const { getItem } = storage;
  storage.getItem = (key) => (key === storageKeys.profile ? fail() : getItem(key));
  expect(saves.profile()).toMatchObject({ best: 9, unlocked: 1 });
  expect(saves.rememberWobbin(1)).toBe(true);
  const late = new SaveStore(storage);
  expect([late.profile().best, late.rememberWobbin(2)]).toEqual([0, false]);
  storage.getItem = getItem;
  expect(late.profile()).toMatchObject({ best: 9, unlocked: 1, wobbinDecoded: 2 });
});

test("what a full device refuses of a run's progress holds, and is written with the next run's first save", () => {
  const { storage, saves } = usedStore();
  const fullDevice = vi.spyOn(storage, "setItem").mockImplementation(fail);
  const steps = [saves.rememberResearch("decoded"), saves.rememberTreatment("prepared"), saves.save(rescuedRun())];
  expect(steps).toEqual([false, false, false]);
  const earned = { wardenTreatment: "prepared", homeContacts: ["mechanic"] };
  expect(saves.profile()).toMatchObject(earned);
  fullDevice.mockRestore();

  new SaveStore(storage).rememberWobbin(1); // in another tab
  expect(saves.save(fullRun())).toBe(true);
  expect(new SaveStore(storage).profile()).toMatchObject({ ...earned, best: 9, wobbinDecoded: 1 });
});

test("a run that has earned nothing yet is saved, whatever becomes of the profile", () => {
  const { storage, saves } = usedStore();
  storage.setItem(storageKeys.profile, freshProfile);
  const { setItem } = storage;
  storage.setItem = (key, text) => (key === storageKeys.profile ? fail() : setItem(key, text));
  expect(saves.save(runOf({ score: 3, wardenCampaign: undefined }))).toBe(true);
  expect(saves.read(storageKeys.backup)).toMatchObject({ score: 2 });
});

test("on a device without a byte to spare, the backup makes room for what a run has earned", () => {
  const { storage, saves, texts } = usedStore();
  const { setItem } = storage;
  const size = () => texts().join("").length;
  const room = size();
  storage.setItem = (key, text) => {
    if (size() - (storage.getItem(key)?.length ?? 0) + text.length > room) fail();
    setItem(key, text);
  };
  expect([saves.rememberWobbin(2), saves.save(runOf({ score: 3 }))]).toEqual([false, true]);
  expect([new SaveStore(storage).profile().wobbinDecoded, saves.load()?.score]).toEqual([2, 3]);
});

test("an ended run is reported as stored only when it is counted and gone, and is counted once", () => {
  const { storage, saves } = usedStore();
  const { setItem, removeItem } = storage;
  storage.setItem = fail;
  expect(saves.finish(fullRun(), true)).toBe(false);
  storage.setItem = setItem;
  saves.settle();
  expect([saves.profile().kills, saves.load()]).toEqual([505, null]);

  saves.save(fullRun());
  storage.removeItem = fail;
  expect([saves.finish(fullRun(), true), saves.profile().kills, saves.load()]).toEqual([false, 1005, null]);
  storage.removeItem = removeItem;
  expect([saves.settle(), saves.profile().kills]).toEqual([true, 1005]);
  expect(new SaveStore(storage).load()).toBeNull();
});

test("a refused result is tried until it is recorded, whatever is asked in between", () => {
  const { storage, saves } = usedStore();
  const killsAfter = (between: () => unknown) => {
    const fullDevice = vi.spyOn(storage, "setItem").mockImplementation(fail);
    saves.finish(fullRun(), true);
    between();
    fullDevice.mockRestore();
    saves.settle();
    return saves.profile().kills;
  };
  expect(killsAfter(() => saves.settle())).toBe(505);
  saves.save(fullRun());
  expect(killsAfter(() => saves.load())).toBe(1005);
});

test("a refused result outlasts the next run, and is recorded with that one's as soon as a save goes through", () => {
  const { storage, saves } = usedStore();
  const { setItem } = storage;
  const refusal = vi.spyOn(storage, "setItem").mockImplementation((key, text) => {
    if (key === storageKeys.profile) fail();
    setItem(key, text);
  });
  saves.finish(runOf({ district: 2 }), true);
  saves.save(runOf({ score: 7 }));
  expect(saves.load()?.score).toBe(7);
  expect(saves.finish(runOf({ score: 7 }), false)).toBe(false);
  refusal.mockRestore();
  saves.save(runOf({ score: 8 }));
  const later = new SaveStore(storage);
  expect(later.profile()).toMatchObject({ kills: 1005, unlocked: 3, lastMission: { won: false } });
  expect(later.load()?.score).toBe(8);
});

test("a result recorded late leaves a run alone that another tab has begun since", () => {
  const { storage, saves } = usedStore();
  const fullDevice = vi.spyOn(storage, "setItem").mockImplementation(fail);
  saves.finish(fullRun(), true);
  fullDevice.mockRestore();
  new SaveStore(storage).save(runOf({ score: 7 }));
  saves.settle();
  expect([saves.profile().kills, saves.load()?.score]).toEqual([505, 7]);
});

test.each([
  [1, true],
  [2, true],
  [3, false],
  [5, false],
])("a run that ends while %i reads fail is counted once and never offered again", (reads, recorded) => {
  const { storage } = usedStore();
  const saves = new SaveStore(storage);
  expect([saves.load()?.score, saves.profile().kills]).toEqual([2, 5]);
  refuseReads(storage, reads);
  expect([saves.finish(fullRun(), false), saves.load()]).toEqual([recorded, null]);
  if (!recorded) expect(saves.settle()).toBe(true);
  expect([saves.profile().kills, saves.load(), new SaveStore(storage).load()]).toEqual([505, null, null]);
});

test.each([0, 2])("a run's end spares the run that another tab has begun, also after %i failed reads", (reads) => {
  const { storage, saves } = usedStore();
  new SaveStore(storage).save(runOf({ score: 7 }));
  refuseReads(storage, reads);
  expect([saves.finish(fullRun(), false), saves.load()?.score]).toEqual([true, 7]);

  vi.spyOn(console, "error").mockReturnValue();
  storage.setItem(storageKeys.run, "{"); // the other run's backup would be the ended one
  expect(saves.load()).toBeNull();
});

test("the end of a run that could never be stored spares another tab's", () => {
  const { storage } = usedStore();
  storage.removeItem(storageKeys.run);
  storage.removeItem(storageKeys.backup);
  const saves = new SaveStore(storage);
  expect([saves.load(), saves.profile().kills]).toEqual([null, 5]);
  new SaveStore(storage).save(runOf({ score: 7 }));
  expect([saves.finish(fullRun(), false), saves.load()?.score]).toEqual([true, 7]);
});

test("a run that was resumed from its backup and ends at once is gone", () => {
  const { storage, saves } = usedStore();
  vi.spyOn(console, "error").mockReturnValue();
  storage.setItem(storageKeys.run, "{");
  expect([saves.load()?.score, saves.finish(fullRun(), false)]).toEqual([1, true]);
  expect([saves.load(), new SaveStore(storage).load()]).toEqual([null, null]);
});

test("one failed read doesn't send the player back to the backup", () => {
  const { storage } = usedStore();
  refuseReads(storage, 1);
  const saves = new SaveStore(storage);
  expect([saves.load()?.score, saves.recovered]).toEqual([2, false]);
});

test("an ended run isn't offered from a backup that could not be removed", () => {
  const { storage, saves } = usedStore();
  const { removeItem } = storage;
  vi.spyOn(storage, "removeItem").mockImplementationOnce(removeItem).mockImplementationOnce(fail);
  expect([saves.finish(fullRun(), false), saves.load()]).toEqual([false, null]);
  expect([saves.settle(), new SaveStore(storage).load()]).toEqual([true, null]);
});

test("a fresh start happens whole or not at all", () => {
  const { storage, saves, texts } = usedStore();
  const before = texts();
  const { removeItem } = storage;
  const removal = vi.spyOn(storage, "removeItem").mockImplementationOnce(removeItem).mockImplementationOnce(fail);
  expect([saves.startFresh(), saves.available, texts()]).toEqual([false, false, before]);
  removal.mockImplementationOnce(() => {}); // reports no failure, and removes nothing
  expect([saves.startFresh(), texts()]).toEqual([false, before]);
  expect([saves.startFresh(), saves.available, texts()]).toEqual([true, true, [freshProfile, null, null]]);
});

test.each([
  [null, {}],
  [[true], {}],
  [
    { volume: 3, controlScale: 0.2, fpsFov: 120 },
    { volume: 1, controlScale: 0.9, fpsFov: 100 },
  ],
  [{ quality: "ultra", difficulty: "hard", shake: 0, volume: "1", fpsFov: true, cheat: true, toString: true }, {}],
  [
    { quality: "low", difficulty: "story", shake: false },
    { quality: "low", difficulty: "story", shake: false },
  ],
])("the stored settings %j", (stored, kept) => {
  const saves = new SaveStore(memoryStorage());
  saves.write(storageKeys.settings, stored);
  expect(saves.settings()).toEqual({ ...defaultSettings, ...kept });
});

test.each([
  [{ unlocked: 9, best: -20, kills: "7", badges: ["nope"], memories: [], wobbinDecoded: 4 }, { unlocked: 4 }],
  [{ wardenArchive: "carrying", wardenTreatment: "prepared" }, { wardenArchive: "carrying" }],
  [{ wardenArchive: "decoded", wardenRecovery: "evacuated", wardenCure: "cured" }, { wardenArchive: "decoded" }],
  [{ memories: ["quarro-bench", "quarro-receipt"] }, { memories: ["quarro-receipt", "quarro-bench"] }],
])("the stored profile %j", (stored, kept) => {
  const saves = new SaveStore(memoryStorage());
  saves.write(storageKeys.profile, stored);
  expect(saves.profile()).toStrictEqual({ best: 0, kills: 0, unlocked: 0, ...kept });
});

test("the Warden's story is remembered in order, and never goes back", () => {
  const saves = new SaveStore(memoryStorage());
  const steps = [
    () => saves.rememberResearch("decoded"),
    () => saves.rememberTreatment("prepared"),
    () => saves.rememberWardenRecovery(),
    () => saves.rememberCure(),
    () => saves.rememberAfterlight(),
  ];
  steps.forEach((step, index) => {
    for (const later of steps.slice(index + 1)) expect(later()).toBe(false);
    expect(step()).toBe(true);
  });
  saves.rememberResearch("carrying");
  saves.rememberTreatment("medic-safe");
  for (const stage of [2, 1, 4]) saves.rememberWobbin(stage);
  expect(saves.profile()).toMatchObject({ afterlight: "mapped", wobbinDecoded: 2 });
});

test("a rescue reaches the profile with the next save", () => {
  const { saves } = usedStore();
  expect(saves.save(rescuedRun())).toBe(true);
  expect(saves.profile()).toMatchObject({ homeContacts: ["mechanic"], best: 9 });
});

test("finished runs add up in the profile", () => {
  const { saves } = usedStore();
  saves.finish(runOf({ district: 2, wave: 0, missionMemories: undefined }), false);
  const { lastMission, unlocked } = saves.profile();
  expect([unlocked, lastMission && recapHighlight(lastMission)]).toEqual([1, "Held the line through wave 1."]);
  saves.finish(rescuedRun(), true);
  expect(saves.profile()).toMatchObject({
    best: 1234.5,
    kills: 1005,
    badges: ["firstRescue", "riverside"],
    memories: ["quarro-receipt"],
    lastMission: { won: true, wave: 5, score: 1234, seconds: 100, rescued: ["mechanic"], highlight: "rescue" },
  });
  for (const [district, reached] of [
    [2, 3],
    [4, 4],
    [0, 4],
  ]) {
    saves.finish(runOf({ district }), true);
    expect(saves.profile().unlocked).toBe(reached);
  }
});

test("whoever has cured the Warden gets the badge, also when that run was left unfinished", () => {
  const { saves } = usedStore();
  saves.rememberResearch("decoded");
  saves.rememberTreatment("prepared");
  saves.rememberWardenRecovery();
  saves.rememberCure();
  saves.finish(runOf({ district: 4 }), false);
  expect(saves.profile().badges).toEqual(["maker"]);
});

test("the last twenty field orders are kept", () => {
  const { saves } = usedStore();
  const days = Array.from({ length: 21 }, (_, index) => `2030-01-${10 + index}`);
  for (const day of days) {
    const run = { ...rescuedRun(), daily: createDailyOrder(0, day) };
    if (run.relay) run.relay.phase = "complete";
    saves.finish(run, true);
  }
  expect(saves.profile().dailyWins).toEqual(days.slice(1).map((day) => `${day}:0`));
});

test("only an open story entry can be marked seen", () => {
  const { saves } = usedStore();
  expect([saves.markStorySeen("quarro-receipt"), saves.markStorySeen("nonsense")]).toEqual([false, false]);
  for (let times = 0; times < 2; times++) expect(saves.markStorySeen("quarro-receipt", fullRun())).toBe(true);
  expect(saves.profile().storySeen).toEqual(["quarro-receipt"]);
});
