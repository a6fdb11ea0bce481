import { expect, test, vi } from "vitest";
import { addEnemy, person, quietRun, seatIn } from "../../tests/radio-fixtures";
import type { RunState } from "../core/run-state";
import { type EscortPoint, escortPoints, threatensEscort } from "../missions/escort";
import type { RadioLineId } from "./catalogue";
import { RadioDialogue } from "./dialogue";

vi.mock("../missions/escort", { spy: true });

const walking = (x: number): EscortPoint => ({ kind: "person", point: { x, z: 0 } });
const driving = (x: number): EscortPoint => ({ kind: "transport", point: { x, z: 0 } });

interface Escort {
  escorts: EscortPoint[];
  enemies: number;
  threatened?: true;
  record?: Partial<RunState>;
  riding?: true;
}

const family: RunState["family"] = { phase: "escort", members: [person("escort"), person("escort")], progress: 0 };

test.each<[string, Escort, RadioLineId | undefined]>([
  ["a straggler", { escorts: [walking(9)], enemies: 0 }, "survivor-wait"],
  ["a distant convoy", { escorts: [driving(13)], enemies: 1, threatened: true }, undefined],
  ["a threatened convoy", { escorts: [driving(11)], enemies: 1, threatened: true }, "survivor-cover"],
  ["a threat seen from a ride", { escorts: [walking(3)], enemies: 1, threatened: true, riding: true }, undefined],
  ["a pressed family", { escorts: [walking(2), walking(3)], enemies: 3, record: { family } }, "family-together"],
  ["half a family", { escorts: [walking(2)], enemies: 3, record: { family } }, undefined],
  [
    "a pressed specialist",
    { escorts: [walking(2)], enemies: 3, record: { rescue: person("escort") } },
    "survivor-cover",
  ],
  ["an escort in a crowd", { escorts: [driving(2)], enemies: 9, record: { district: 1, kills: 35 } }, "keep-fighting"],
])("what is said of %s", (_, { escorts, enemies, threatened = false, record, riding }, line) => {
  vi.mocked(escortPoints).mockReturnValue(escorts);
  vi.mocked(threatensEscort).mockImplementation((_enemy, guarded) => threatened && guarded.length > 0);
  const run = { ...quietRun(), ...record };
  for (let i = 0; i < enemies; i++) addEnemy(run, "walker", 10);
  if (riding) seatIn(run, "car");
  const dialogue = new RadioDialogue();
  dialogue.update(run, () => true);
  expect([...dialogue.calls.keys()]).toEqual(line ? [line] : []);
});
