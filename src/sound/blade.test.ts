import { afterEach, expect, test, vi } from "vitest";
import { createEmptyStreet, mountRide, standEnemy } from "../../tests/empty-street";
import { advance, createHeadlessGame } from "../app/quiet/headless";
import type { WrackfenGame } from "../core/game";
import { equipWeapon } from "../core/run-state";
import { defaultSettings } from "../core/saves/settings";
import { memoryStorage } from "../core/saves/storage";
import { BreachView } from "../interior/breach-view";
import { equipInteriorWeapon } from "../interior/combat";
import { createBreach } from "../interior/record";
import { GameAudio } from "./audio";

afterEach(() => void vi.unstubAllGlobals());

/** Any part of the sound graph: it takes every call and plays nothing. */
const node: object = new Proxy(class {}, {
  get: (_, name) => (name === Symbol.toPrimitive ? () => 0 : node),
  construct: () => node,
  apply: () => node,
});

/** The saber of a sound engine that runs unheard, and how often it has ignited since the last question. */
function listenToSaber() {
  for (const kind of ["GainNode", "OscillatorNode", "BiquadFilterNode", "AudioBufferSourceNode"]) {
    vi.stubGlobal(kind, node);
  }
  vi.stubGlobal("AudioScheduledSourceNode", class {});
  const sound = new GameAudio({ ...defaultSettings });
  const context = { state: "running", currentTime: 0 };
  sound.graph = Object.assign(Object.create(null), { context, effects: node, noise: { duration: 1 } });
  const tone = vi.spyOn(sound, "tone").mockReturnValue();
  const audio = {
    updateBlade: sound.updateBlade.bind(sound),
    energyBlade: sound.energyBlade.bind(sound),
    stopBlade: sound.stopBlade.bind(sound),
    alleyFinish: sound.alleyFinish.bind(sound),
  };
  const ignitionsIn = (game: WrackfenGame) => {
    tone.mockClear();
    advance(game, 0.5);
    return tone.mock.calls.filter(([hertz, , , , endHertz]) => hertz === 55 && endHertz === 110).length;
  };
  return { audio, ignitionsIn };
}

test("a saber ignites once each time that it is drawn, also when it strikes at once", async () => {
  const { audio, ignitionsIn } = listenToSaber();
  let filmShowing = false;
  const page = {
    get filmShowing() {
      return filmShowing;
    },
  };
  const storage = memoryStorage();
  const game = createEmptyStreet({ storage, settings: { autoRotateWeapons: false }, watch: { audio, page } });
  const run = game.state;
  const { player } = run;
  standEnemy(game, "walker", { x: player.x, z: player.z - 1.2 });
  run.breachCampaign = true;
  run.breach = createBreach(run.district, player);
  mountRide(game, "car");
  equipWeapon(player, "saber");

  const strikeInside = () => {
    equipInteriorWeapon(run, "saber");
    if (game.breachView instanceof BreachView) game.breachView.firing = true;
  };
  const moments: [moment: string, ignitions: number, begin: () => unknown][] = [
    ["on a ride", 0, () => {}],
    ["beside an enemy", 1, () => game.exitVehicle()],
    ["in a pause", 0, () => game.pause()],
    ["after a pause", 0, () => game.resume()],
    ["in a film", 0, () => (filmShowing = true)],
    ["after a film", 0, () => (filmShowing = false)],
    ["without a picture", 0, () => (game.contextLost = true)],
    ["with the picture back", 0, () => (game.contextLost = false)],
    ["put away", 0, () => equipWeapon(player, "axe")],
    ["drawn again", 1, () => equipWeapon(player, "saber")],
    ["in a building", 0, () => game.openBreach()],
    ["in its pause", 0, () => game.action("pause")],
    ["after its pause", 0, () => game.breachView?.action("resume")],
    ["put away inside", 0, () => equipInteriorWeapon(run, "rifle")],
    ["drawn inside", 1, strikeInside],
  ];
  for (const [moment, ignitions, begin] of moments) {
    await begin();
    expect(ignitionsIn(game), moment).toBe(ignitions);
  }

  game.saveCheckpoint();
  const later = listenToSaber();
  const reloaded = createHeadlessGame({ storage, started: false, watch: { audio: later.audio } });
  reloaded.continueRun();
  await vi.waitFor(() => expect(reloaded.breachOpening).toBe(false));
  expect(later.ignitionsIn(reloaded), "in the menu of a loaded run").toBe(0);
  reloaded.breachView?.action("resume");
  expect(later.ignitionsIn(reloaded), "in a loaded run").toBe(1);
  reloaded.breachView?.action("retreat");
  expect(later.ignitionsIn(reloaded), "back in the street").toBe(0);
});
