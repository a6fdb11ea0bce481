import { expect, test } from "vitest";
import { addEnemy, person, quietRun, relayIn, seatIn } from "../../tests/radio-fixtures";
import type { RunState } from "../core/run-state";
import type { InteriorState } from "../interior/record";
import { type RadioLineId, radioLineIds } from "./catalogue";
import { voiceLineRelevant } from "./relevance";

const fitting = (run: RunState) => radioLineIds.filter((id) => voiceLineRelevant(id, run));

test.each<[RadioLineId, (run: RunState) => unknown]>([
  ["charge-warning", (run) => addEnemy(run, "charger", 27)],
  ["low-health", (run) => Object.assign(run.player, { hp: 49 })],
  ["armor-low", (run) => seatIn(run, "tank")],
  ["boss-cycler", (run) => addEnemy(run, "boss", 40)],
  ["shelf-kick", (run) => addEnemy(run, "oskid", 40)],
  ["vobb-blade", (run) => Object.assign(run.player, { weapon: "saber" })],
  ["wobbin-cover", (run) => Object.assign(run, { companion: { phase: "active" } })],
  ["mustang-entry", (run) => seatIn(run, "bullitt")],
  ["brother-marrek-engine", (run) => seatIn(run, "motorcycle")],
  ["brother-marrek-return", (run) => Object.assign(run, { driver: { phase: "driving" } })],
  ["survivor-found", (run) => Object.assign(run, { rescue: person("waiting") })],
  ["survivor-wait", (run) => Object.assign(run, { rescue: person("escort") })],
  ["relay-started", (run) => Object.assign(run, { relay: relayIn("linking") })],
  ["family-together", (run) => Object.assign(run, { family: { phase: "escort" } })],
  ["brother-family-wait", (run) => Object.assign(run, { family: { members: [person("escort"), person("waiting")] } })],
])("%s fits only once its subject is there", (id, bringAbout) => {
  const run = quietRun();
  expect(voiceLineRelevant(id, run)).toBe(false);
  bringAbout(run);
  expect(voiceLineRelevant(id, run)).toBe(true);
});

test("whoever stands at the exit needs no bringing there", () => {
  const run = quietRun();
  run.rescue = person("escort", 9);
  expect(voiceLineRelevant("survivor-following", run)).toBe(true);
  Object.assign(run.rescue, run.rescue.exit);
  expect(voiceLineRelevant("survivor-following", run)).toBe(false);
});

test("Wobbin isn't asked to look after Marrek once he is safe", () => {
  const run = quietRun();
  Object.assign(run, { companion: { phase: "active" }, rescue: person("escort") });
  expect(voiceLineRelevant("wobbin-rovan-ask-marrek", run)).toBe(true);
  run.rescue = person("complete");
  expect(voiceLineRelevant("wobbin-rovan-ask-marrek", run)).toBe(false);
});

test("the Cycler is warned of before he comes, but nobody warns of the dead or the distant", () => {
  const run = quietRun();
  expect(voiceLineRelevant("boss-warning", run)).toBe(true);
  run.bossSpawned = true;
  addEnemy(run, "boss", 29);
  addEnemy(run, "boss", 5).hp = 0;
  expect(voiceLineRelevant("boss-warning", run)).toBe(false);
});

test("only the finale's last words are heard in the reunion and outlast the run, and nothing outlasts the hero", () => {
  const run = quietRun();
  run.phase = "victory";
  expect(fitting(run)).toEqual([]);
  run.wardenFinale = {
    phase: "complete",
    relays: [run.player, run.player],
    relay: 2,
    progress: 0,
    guards: [],
    blocked: "",
  };
  const lastWords = ["cure-confirmed", "warden-safe", "wobbin-rovan-thanks", "wobbin-stack"];
  expect(fitting(run).sort()).toEqual(lastWords);
  run.phase = "playing";
  expect(fitting(run)).toContain("horde");
  run.wardenFinale.reunion = 2;
  expect(fitting(run).sort()).toEqual(lastWords);
  run.player.hp = 0;
  expect(fitting(run)).toEqual([]);
});

const fallen = (count: number) => Array.from({ length: count }, () => ({ sector: true, hp: 0 }));

test.each<[Partial<Record<keyof InteriorState, unknown>>, string[]]>([
  [{}, ["enter"]],
  [{ powered: true, objective: 3, enemies: fallen(3) }, ["enter", "power", "roof"]],
  [{ powered: true, objective: 3, enemies: fallen(4), secured: true }, ["power", "clear"]],
  [{ failed: true }, []],
  [{ personal: undefined }, []],
])("inside a building only the lab's lines fit: %#", (lab, steps) => {
  const run = quietRun();
  expect(voiceLineRelevant("brother-lab-enter", run)).toBe(false);
  Object.assign(run, { breach: { phase: "inside", interior: { personal: true, objective: 0, enemies: [], ...lab } } });
  expect(fitting(run)).toEqual(steps.map((step) => `brother-lab-${step}`));
});
