import { expect, test, vi } from "vitest";
import { createEmptyStreet, standEnemy } from "../../tests/empty-street";
import { advance, createHeadlessGame } from "../app/quiet/headless";
import type { AudioService } from "../core/services/audio";

test("a spoken line may sound only while its run goes on and its caller's condition holds", () => {
  const radioCall = vi.fn<AudioService["radioCall"]>(() => true);
  const game = createEmptyStreet({ watch: { audio: { radioCall } } });
  let wanted = true;
  expect([1, 2].map(() => game.speak("support", () => wanted))).toEqual([true, false]);
  const maySound = radioCall.mock.lastCall?.[2];
  expect(maySound?.()).toBe(true);
  wanted = false;
  expect(maySound?.()).toBe(false);
  wanted = true;
  game.state = structuredClone(game.state);
  expect(maySound?.()).toBe(false);

  game.pause();
  expect(game.speak("airstrike")).toBe(false);
});

test("a cooldown counts from when the line is heard, however long it waited", () => {
  const setCaptionHandler = vi.fn();
  const game = createHeadlessGame({ watch: { audio: { radioCall: () => true, setCaptionHandler } } });
  const speakAt = (time: number) => {
    game.state.time = time;
    return game.speak("wobbin-maker");
  };
  expect(speakAt(0)).toBe(true);
  game.state.time = 40;
  setCaptionHandler.mock.calls[0][0]("wobbin-maker");
  expect([speakAt(89), speakAt(90)]).toEqual([false, true]);
});

test("an air strike's call is dropped once its bombs have fallen, unless it has begun and its reply is still to come", () => {
  const radioCall = vi.fn<AudioService["radioCall"]>(() => true);
  const game = createHeadlessGame({ watch: { audio: { radioCall } } });
  const fitsAfterStrike = (begun: boolean) => {
    game.state.time += 60;
    game.state.player.planes = 1;
    game.action("plane");
    if (begun) game.dialogue.heard("airstrike", game.state.time);
    game.planeTime = 0;
    game.blasts = [];
    return radioCall.mock.lastCall?.[2]?.();
  };
  expect([true, false].map(fitsAfterStrike)).toEqual([true, false]);
});

test("no gunship's call begins in the reunion, but one that has begun before it keeps Rovan's reply", () => {
  const radioCall = vi.fn<AudioService["radioCall"]>(() => true);
  const game = createHeadlessGame({ watch: { audio: { radioCall } } });
  game.speak("support");
  const fits = () => radioCall.mock.lastCall?.[2]?.();
  const { player } = game.state;
  game.state.wardenFinale = {
    phase: "complete",
    relays: [player, player],
    relay: 2,
    progress: 0,
    guards: [],
    blocked: "",
    reunion: 4,
  };
  expect(fits()).toBe(false);
  game.dialogue.heard("support", game.state.time);
  expect(fits()).toBe(true);
});

test("the fifth gear is called out during its pulse, or not at all", () => {
  const radioCall = vi.fn<AudioService["radioCall"]>(() => true);
  const game = createEmptyStreet({ watch: { audio: { radioCall } } });
  game.hyperlash();
  const maySound = radioCall.mock.calls.find(([line]) => line === "full-detransition")?.[2];
  expect(maySound?.()).toBe(true);
  game.state.time += 6;
  expect(maySound?.()).toBe(false);
});

test("Rovan speaks of a dark alley only in one", () => {
  const radioCall = vi.fn<AudioService["radioCall"]>(() => true);
  let alleyView = true;
  const graphics = {
    get alleyView() {
      return alleyView;
    },
  };
  const game = createEmptyStreet({ watch: { audio: { radioCall }, graphics } });
  advance(game, 10);
  const maySound = radioCall.mock.calls.find(([line]) => line === "alley-quip")?.[2];
  expect(maySound?.()).toBe(true);
  alleyView = false;
  expect(maySound?.()).toBe(false);
});

test.each([
  ["sees", { x: 0, z: -8 }, true],
  ["can't make out yet", { x: 0, z: -16 }, false],
  ["has behind the picture's edge", { x: 0, z: 11 }, false],
])("the radio speaks of a shield that the player %s: %j, %s", (_, { x, z }, expected) => {
  const said: string[] = [];
  const radioCall: AudioService["radioCall"] = (id, _delay, allowed) => allowed?.() === true && said.push(id) > 0;
  const game = createEmptyStreet({ watch: { audio: { radioCall } } });
  const { player } = game.state;
  standEnemy(game, "armored", { x: player.x + x, z: player.z + z });
  advance(game, 7);
  expect(said.includes("armored-warning")).toBe(expected);
});

test("a shield's warning that waits for its turn is heard while the carrier is in the picture", () => {
  let maySound: (() => boolean) | undefined;
  const radioCall: AudioService["radioCall"] = (id, _delay, allowed) => {
    if (id !== "armored-warning" || !allowed?.()) return false;
    maySound = allowed;
    return true;
  };
  const game = createEmptyStreet({ watch: { audio: { radioCall } } });
  const { player } = game.state;
  const carrier = standEnemy(game, "armored", { x: player.x, z: player.z - 8 });
  advance(game, 7);
  const heardAt = (metres: number) => {
    carrier.z = player.z + metres;
    return maySound?.();
  };
  expect([heardAt(-8), heardAt(-16), heardAt(11)]).toEqual([true, true, false]);
});
