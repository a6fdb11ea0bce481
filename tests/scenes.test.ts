import { expect, test } from "vitest";
import { brokenRule } from "../src/core/saves/valid-run";
import { scenes } from "./scenes";

test.each([
  ["start", "ready", 0],
  ["play", "playing", 0],
  ["turkey-point", "playing", 4],
  ["horde", "playing", 0],
  ["boss", "playing", 0],
  ["pause", "paused", 0],
  ["upgrade", "upgrade", 0],
  ["defeat", "dead", 0],
  ["victory", "victory", 0],
])("the scene %s reaches the phase %s", (name, phase, district) => {
  expect(scenes[name]?.()).toMatchObject({ phase, district });
});

const buildings = ["riverside", "ironworks", "blackwater", "lab", "port-dover", "turkey-point"];

test.each<[string, object]>([
  ["ride-motorcycle", { player: { vehicle: { kind: "motorcycle" } } }],
  ["ride-tank", { player: { vehicle: { kind: "tank" } } }],
  ["companion", { companion: { phase: "active", action: expect.anything() } }],
  ["relay", { relay: { phase: "linking" } }],
  ["rescue-workshop", { rescue: { phase: "escort", task: { workshop: true } } }],
  ["rescue-shutter", { rescue: { phase: "escort", task: { kind: "shutter" } } }],
  ["rescue-medic", { rescue: { phase: "escort", task: { collected: true } } }],
  ["brothers", { family: { members: [{ phase: "escort" }, { phase: "waiting" }] } }],
  ["stockroom", { shopRescue: { phase: "sealed", choice: "quiet" } }],
  ["operation-shelter", { operation: { phase: "work", kind: "shelter" } }],
  ["operation-lighthouse", { operation: { phase: "work", kind: "blackout" } }],
  ["cache", { detour: { phase: "opening" } }],
  ["landing", { coastal: { phase: "evacuate", blocked: "" } }],
  ["landing-refuge", { coastal: { phase: "evacuate", blocked: "" } }],
  ["convoy", { convoy: { phase: "escort", gate: { open: false, progress: expect.any(Number) } } }],
  ["research", { research: { phase: "uplink", blocked: "" } }],
  ["treatment-lab", { treatment: { phase: "active", blocked: "" } }],
  ["recovery", { wardenRecovery: { phase: "contact" }, companion: { phase: "active" } }],
  ["cure", { wardenCure: { phase: "uplink", blocked: "" }, companion: { curing: true } }],
  ["afterlight", { afterlight: { phase: "survey", blocked: "" } }],
  ["pursuit", { wardenPursuit: { phase: "cache", blocked: "" } }],
  ["finale-relay", { wardenFinale: { phase: "relays", blocked: "" } }],
  ["finale-guards", { wardenFinale: { phase: "breach", guards: { length: 6 } } }],
  ["finale-connection", { wardenFinale: { phase: "connect", blocked: "" } }],
  ["reunion", { wardenFinale: { phase: "complete", reunion: expect.any(Number) } }],
  ["divine", { divinePending: { stage: 0 } }],
  ["building-door", { breach: { phase: "available" } }],
  ...buildings.map((name): [string, object] => [`building-${name}`, { breach: { phase: "inside" } }]),
])("the scene %s can be restored", (name, shown) => {
  const run = scenes[name]();
  expect(run).toMatchObject(shown);
  expect(brokenRule(run)).toBeUndefined();
});
