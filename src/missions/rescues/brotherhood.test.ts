import { expect, test, vi } from "vitest";
import { createEmptyStreet, createStillStreet, mountRide, placeHero } from "../../../tests/empty-street";
import { completeMissions } from "../../../tests/finished-missions";
import { RadioBench } from "../../../tests/radio-bench";
import { createDriver, driverConfig } from "../../combat/allies/driver";
import type { HomeRole } from "../../core/progress/home-contacts";
import { createRun } from "../../core/run-state";
import type { AudioService, CaptionHandler } from "../../core/services/audio";
import {
  type BrotherLineId,
  createBrotherhood,
  homeContactMessages,
  isValidBrotherhood,
  markBrotherHome,
  placeMedicStation,
  queueBrotherLine,
} from "./brotherhood";

test("the brothers who are home come along, and Marrek's reserve with him", () => {
  expect(createBrotherhood()).toMatchObject({ home: [], keeper: "locked", nextAt: 12 });
  const run = createRun();
  run.brotherhood = createBrotherhood(["ranger", "family", "engineer"]);
  expect(run.brotherhood).toMatchObject({ home: ["engineer", "family"], keeper: "locked" });
  markBrotherHome(run, "mechanic");
  expect(run.brotherhood.keeper).toBe("ready");
  run.brotherhood.keeper = "used";
  markBrotherHome(run, "mechanic");
  expect(run.brotherhood).toMatchObject({ home: ["engineer", "family", "mechanic"], keeper: "used" });
});

test("a line is queued once in a run, and not without the brothers", () => {
  const run = createRun();
  expect(queueBrotherLine(run, "brother-family-home")).toBe(false);
  run.brotherhood = createBrotherhood();
  const queue = () => queueBrotherLine(run, "brother-family-home");
  expect([queue(), queue()]).toEqual([true, false]);
  run.brotherhood.pending = [];
  expect([queue(), run.brotherhood.pending]).toEqual([false, []]);
  expect(isValidBrotherhood(JSON.parse(JSON.stringify(run.brotherhood)))).toBe(true);
});

test.each<[boolean, object]>([
  [true, { home: ["medic"], station: { x: 39, z: 0 } }],
  [false, { station: { x: 0, z: 0 } }],
  [false, { home: ["medic"], station: { x: 40, z: 0 } }],
  [false, { keeper: "used" }],
  [false, { home: ["medic", "medic"] }],
  [false, { home: ["ranger"] }],
  [false, { pending: ["brother-family-home"] }],
  [false, { seen: ["wobbin-chirp"] }],
  [false, { nextAt: 61 }],
])("%s is the answer to %j", (sound, fields) => {
  expect(isValidBrotherhood({ ...createBrotherhood(), ...fields })).toBe(sound);
});

/** A street with the brothers home, whose radio takes every line. */
function streetWithBrothers(homeContacts: HomeRole[], district = 0) {
  const said: string[] = [];
  const { game, toasts } = createStillStreet({ district, profile: { homeContacts } });
  vi.spyOn(game.audio, "radioCall").mockImplementation((id) => said.push(id) > 0);
  return { game, run: game.state, toasts, said };
}

test("Marrek's reserve saves a motorcycle that is about to give out, once", () => {
  const { game, run, toasts } = streetWithBrothers(["mechanic"]);
  mountRide(game, "motorcycle");
  const ride = run.player.vehicle;
  if (!ride) throw new Error("No ride");
  const armorAfterFrame = (armor: number) => {
    ride.armor = armor;
    game.updateBrotherhood(0.1);
    return ride.armor;
  };
  expect([80, 70, 70].map(armorAfterFrame)).toEqual([80, 94, 70]);
  expect(toasts).toEqual(["MARREK / BROTHER'S KEEPER / +24 BIKE ARMOR / RESERVE SPENT"]);
});

test("Dakko's station stands beside the exit on the last shores and holds one dressing", () => {
  const { game, run, toasts } = streetWithBrothers(["medic"], 3);
  placeMedicStation(run, game.supplyAccess);
  expect(run.brotherhood?.station).toBeUndefined();
  completeMissions(run);
  placeMedicStation(run, game.supplyAccess);
  const station = run.brotherhood?.station;
  if (!station) throw new Error("No station");
  placeHero(game, station);
  const healthAfterFrame = (share: number) => {
    run.player.hp = share * run.upgrades.maxHp;
    game.updateBrotherhood(0.1);
    return run.player.hp;
  };
  expect([0.7, 0.6, 0.6].map(healthAfterFrame)).toEqual([70, 95, 60]);
  expect(toasts).toEqual(["DAKKO / FIELD STATION / +35 HP / DRESSING USED"]);
  expect(run.brotherhood?.pending).toEqual(["brother-dakko-return"]);
});

test("the brothers' lines come one at a time, and wait until they fit", () => {
  const { game, run, said } = streetWithBrothers(["mechanic"]);
  mountRide(game, "motorcycle");
  game.speakRide();
  expect(said).toEqual(["blessed-ride"]);
  queueBrotherLine(run, "brother-family-home");
  run.player.vehicle = null;
  const linesAfter = (seconds: number) => {
    said.length = 0;
    for (let tenths = 0; tenths < 10 * seconds; tenths++) game.updateBrotherhood(0.1);
    return [...said];
  };
  expect(linesAfter(11)).toEqual([]);
  expect(linesAfter(2)).toEqual(["brother-family-home"]);
  mountRide(game, "motorcycle");
  expect(linesAfter(10)).toEqual([]);
  expect(linesAfter(2)).toEqual(["brother-marrek-engine"]);
  expect(run.brotherhood?.pending).toEqual([]);
});

/** A street with Marrek home and the real radio, on which every line lasts 3 s. The log reads "second line". */
function streetWithRadio() {
  const log: string[] = [];
  let tellGame: CaptionHandler | undefined;
  const bench: RadioBench = new RadioBench(
    (id, ...caption) => {
      tellGame?.(id, ...caption);
      if (id) log.push(`${bench.currentTime.toFixed(0)} ${id}`);
    },
    () => 3,
  );
  const audio: Partial<AudioService> = {
    setCaptionHandler: (handler) => {
      tellGame = handler;
    },
    radioCall: (id, delay, allowed = () => true) => bench.queue.play(id, allowed, delay),
  };
  const game = createEmptyStreet({ profile: { homeContacts: ["mechanic", "convoy"] }, watch: { audio } });
  const listen = async (seconds: number) => {
    for (let tenths = 0; tenths < 10 * seconds; tenths++) {
      game.updateBrotherhood(0.1);
      await bench.pass(0.1);
    }
  };
  return { game, log, listen };
}

test.each<{ away: number; meanwhile: BrotherLineId[]; heard: string[] }>([
  { away: 10, meanwhile: [], heard: ["23 brother-marrek-engine"] },
  { away: 1, meanwhile: ["brother-family-home"], heard: ["18 brother-marrek-engine", "25 brother-family-home"] },
])("after $away s off the bike the line about it is heard once, back on it: $heard", async (ride) => {
  const { game, log, listen } = streetWithRadio();
  queueBrotherLine(game.state, "brother-marrek-engine");
  mountRide(game, "motorcycle");
  await listen(11);
  game.speak("survivor-safe");
  await listen(2);
  game.state.player.vehicle = null;
  for (const line of ride.meanwhile) queueBrotherLine(game.state, line);
  await listen(ride.away);
  mountRide(game, "motorcycle");
  await listen(40);
  expect(log).toEqual(["11 survivor-safe", ...ride.heard]);
});

test("Marrek is hailed before all that waits, as soon as the line that sounded as he came is over", async () => {
  const { game, log, listen } = streetWithRadio();
  const driver = createDriver(["convoy", "mechanic"], true) ?? expect.unreachable();
  game.state.driver = driver;
  await listen(20);
  for (const line of ["survivor-safe", "convoy-safe"] as const) game.speak(line);
  driver.phase = "driving";
  queueBrotherLine(game.state, "brother-marrek-return");
  await listen(driverConfig.length / driverConfig.speed);
  driver.phase = "spent";
  await listen(10);
  expect(log).toEqual(["20 survivor-safe", "24 brother-marrek-return", "31 convoy-safe"]);
});

test("a silent radio queues no engine line", () => {
  const { game, run } = streetWithBrothers(["mechanic"]);
  game.settings.voiceVolume = 0;
  mountRide(game, "motorcycle");
  game.speakRide();
  expect(run.brotherhood?.seen).toEqual([]);
});

test("the garage shows a note of each brother who is home", () => {
  const notes = homeContactMessages(["ranger", "family", "shopkeeper"]);
  expect(notes.map(({ name, role }) => [name, role])).toEqual([
    ["Marrek", "ranger"],
    ["Corrick", "engineer"],
    ["Dakko", "medic"],
  ]);
});
