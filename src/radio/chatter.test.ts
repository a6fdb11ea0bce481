import { expect, test } from "vitest";
import { addEnemy, person, quietRun, seatIn } from "../../tests/radio-fixtures";
import type { RunState } from "../core/run-state";
import type { RadioLineId } from "./catalogue";
import { RadioDialogue } from "./dialogue";

interface Escort {
  record: Partial<RunState>;
  enemies: number; // all 10 m east of the hero
  riding?: true;
}

const specialist = (x: number): Partial<RunState> => ({ rescue: person("escort", x) });
const family = (second: "escort" | "waiting"): Partial<RunState> => ({
  family: { phase: "escort", members: [person("escort", 2), person(second, 3)], progress: 0 },
});

function convoy(x: number): Partial<RunState> {
  const at = { x, z: 0 };
  return { convoy: { ...at, phase: "escort", angle: 0, route: [at, { x, z: 30 }], next: 1, progress: 0, blocked: "" } };
}

test.each<[string, Escort, RadioLineId | undefined]>([
  ["a straggler", { record: specialist(9), enemies: 0 }, "survivor-wait"],
  ["a distant convoy", { record: convoy(13), enemies: 1 }, undefined],
  ["a threatened convoy", { record: convoy(11), enemies: 1 }, "survivor-cover"],
  ["a threat seen from a ride", { record: specialist(7.5), enemies: 1, riding: true }, undefined],
  ["a pressed family", { record: family("escort"), enemies: 3 }, "family-together"],
  ["half a family", { record: family("waiting"), enemies: 3 }, undefined],
  ["a pressed specialist", { record: specialist(2), enemies: 3 }, "survivor-cover"],
  ["an escort in a crowd", { record: { ...convoy(2), district: 1, kills: 35 }, enemies: 9 }, "keep-fighting"],
])("what is said of %s", (_, { record, enemies, riding }, line) => {
  const run = { ...quietRun(), ...record };
  for (let i = 0; i < enemies; i++) addEnemy(run, "walker", 10);
  if (riding) seatIn(run, "car");
  const dialogue = new RadioDialogue();
  dialogue.update(run, () => true);
  expect([...dialogue.calls.keys()]).toEqual(line ? [line] : []);
});
