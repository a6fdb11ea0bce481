import { expect, test, vi } from "vitest";
import {
  createStillStreet,
  enterWave,
  placeHero,
  playStorable,
  playUntil,
  reopen,
  standEnemy,
} from "../../../tests/empty-street";
import { createHeadlessGame } from "../../app/quiet/headless";
import { memoryStorage } from "../../core/saves/storage";
import { coastalObjective, isValidCoastal } from "./coastal";

test("only the lakeshore has a landing, and a run stored without one gets it", () => {
  const missions = [2, 3, 4].map((district) => createHeadlessGame({ district }).state.coastal);
  expect(missions[0]).toBeUndefined();
  expect(missions.slice(1)).toMatchObject([
    { beacon: { x: 0, z: 20 }, shore: { x: 0, z: 38 } },
    { beacon: { x: -20, z: 0 }, shore: { x: 0, z: 38 } },
  ]);
  const storage = memoryStorage();
  const game = createHeadlessGame({ district: 3, storage });
  game.state.coastal = undefined;
  game.saveCheckpoint();
  expect(reopen(storage).state.coastal).toMatchObject({ phase: "beacon", memory: "sealed", voyage: "waiting" });
});

test.each([
  [3, ["charger", "runner", "runner"], "PIER AMBUSH / REACH THE BOAT LANDING", [1, 0, 0], "GUNSHIP FLARE +1"],
  [
    4,
    ["cycler", "spitter"],
    "MARSH COUNTERATTACK / REACH THE REFUGE",
    [0, 45, 1],
    "RANGER CACHE / SHIELD +45 / GRENADE +1",
  ],
])("district %i: the beacon, the memory, the landing and the boats", (district, guards, ambush, prize, reward) => {
  const { game, toasts } = createStillStreet({ district });
  const run = game.state;
  const { coastal, player } = run;
  if (!coastal) throw new Error("No coast");
  placeHero(game, coastal.beacon);
  playStorable(game, 1);
  expect([coastal.progress, coastalObjective(run)]).toEqual([0, null]);
  enterWave(game, 2);
  expect(playUntil(game, () => coastal.phase === "decode")).toBeCloseTo(5, 1);
  expect(game.tracked.coast).toBe(true);
  expect(playUntil(game, () => coastal.phase === "shore")).toBeCloseTo(6, 1);
  expect(run.zombies.map(({ kind }) => kind)).toEqual(guards);
  run.zombies = [];

  const radioCall = vi.spyOn(game.audio, "radioCall");
  placeHero(game, { x: coastal.shore.x, z: coastal.shore.z - 4 });
  expect(playUntil(game, () => coastal.phase === "evacuate")).toBeCloseTo(7, 1);
  expect(run.zombies.map(({ kind }) => kind)).toEqual(guards);
  run.zombies = [];
  game.playerInvulnerable = 60;
  standEnemy(game, "walker", coastal.shore);
  expect(coastalObjective(run)).toMatchObject({ step: "hold", seconds: 14, title: "Cover the boarding crew" });
  const mayCallBoarding = radioCall.mock.calls.find(([line]) => line === "coast-boarding")?.[2];
  expect(mayCallBoarding?.()).toBe(true);
  Object.assign(player, { shield: 0, helicopters: 0, grenade: 0 });
  const { score } = run;
  expect(playUntil(game, () => coastal.phase === "complete", 20)).toBeCloseTo(14, 1);
  expect(mayCallBoarding?.()).toBe(false);
  expect([player.helicopters, Math.round(player.shield), player.grenade]).toEqual(prize);
  expect([run.score - score, game.tracked.coast]).toEqual([900, false]);
  expect(toasts.filter((text) => /MEMORY|AMBUSH|MARSH|EVACUATION/.test(text))).toEqual([
    "WOBBIN / MEMORY FRAGMENT FOUND / HOLD THE TEAL SIGNAL",
    ambush,
    "EVACUATION / COVER THE CREW / STAY IN THE 7M LANDING RING",
    `LAKESHORE EVACUATION OPEN / +900 / ${reward}`,
  ]);
});

const sites = { beacon: { x: 0, z: 20 }, shore: { x: 0, z: 38 }, progress: 0, blocked: "" };
const sealed = { ...sites, phase: "beacon", memory: "sealed", announced: false, voyage: "waiting" };

test.each<[boolean, object]>([
  [true, sealed],
  [true, { ...sites, phase: "shore" }],
  [true, { ...sites, phase: "complete", progress: 7 }],
  [true, { ...sealed, phase: "complete", progress: 14, memory: "delivered", voyage: "sailed" }],
  [false, { ...sealed, phase: "complete", progress: 7, memory: "delivered", voyage: "sailed" }],
  [false, { ...sites, phase: "decode" }],
  [false, { ...sites, phase: "evacuate", memory: "decoded" }],
  [false, { ...sites, phase: "beacon", voyage: "waiting" }],
  [false, { ...sealed, memory: "decoded" }],
  [false, { ...sealed, progress: 5 }],
  [false, { ...sealed, phase: "constructor" }],
  [false, { ...sealed, shore: { x: 0, z: 34 } }],
])("%s: %j can be stored", (valid, record) => {
  expect(isValidCoastal(record)).toBe(valid);
});
