// The set pieces of missions and allies side by side, as the street's camera sees them.
import type { CompanionRecord } from "../src/combat/companion";
import type { RunState } from "../src/core/run-state";
import { dayConditions } from "../src/scene/day-cycle";
import type { Tab } from "./browser/tab";
import { type Exhibit, exhibit, type Stage, showSheet } from "./effects-sheet";

/** Puts records into the run; a point in them is counted from the tile's own. */
type Records = Partial<RunState>;

let night = 0;
while (dayConditions(night, 0).daylight > 0.05) night++;

const records: Stage<{ run: Records; wide?: boolean }> = ({ state }, spot, { run, wide }) => {
  const moved = (value: unknown): unknown => {
    if (Array.isArray(value)) return value.map(moved);
    if (typeof value !== "object" || value === null) return value;
    const entries = Object.entries(value).map(([name, field]) => {
      if (name === "x" && typeof field === "number") return [name, field + spot.x];
      if (name === "z" && typeof field === "number") return [name, field + spot.z];
      return [name, moved(field)];
    });
    return Object.fromEntries(entries);
  };
  Object.assign(state, moved(run));
  return { ...spot, wide };
};

/** A relay that has just ended; one that was never seen at work would not be drawn. */
const endedRelay: Stage<RunState["relay"]> = ({ state, graphics }, spot, relay) => {
  if (!relay) return;
  state.relay = { ...relay, ...spot, phase: "linking" };
  graphics.renderRelay(state.relay, 0);
  state.relay.phase = "complete";
  return { ...spot, wide: true };
};

const here = { x: 0, z: 0 };
const aside = { x: 3.2, z: -2 };
const relay = { ...here, phase: "linking", progress: 7, remaining: 20, jammed: false } as const;
const companion: CompanionRecord = {
  phase: "active",
  ...{ seed: 1, nextAt: 0, remaining: 9, phaseTime: 0, think: 0, cooldown: 0, chatter: 0, attacks: 0 },
  ...{ x: 2.4, z: 1.6, angle: -2, orbit: 0, goal: here, visits: 1, decoded: 0, signal: 0, curing: true },
};
const patient = { ...here, angle: 0, exit: aside, phase: "waiting", path: [], progress: 0, blocked: "" } as const;
const walker = { x: 0, z: 0, angle: 0.6, hp: 1, maxHp: 1, hit: 0, attack: 9, seed: 0 } as const;
const warden = { ...walker, id: 1, kind: "founder" } as const;
const research = { phase: "cache", cache: here, terminal: here, progress: 1, blocked: "" } as const;
const treatment = { phase: "active", ...here, stage: 1, progress: 2, blocked: "" } as const;
const cure = { phase: "power", power: here, terminal: aside, progress: 3, blocked: "" } as const;
const finale = { relays: [here, aside], relay: 0, progress: 2, guards: [2, 3], blocked: "", commander: 1 } as const;

const stations: Readonly<Record<string, { run: object; wide?: boolean }>> = {
  "research case": { run: { research } },
  "research terminal under threat": { run: { research: { ...research, phase: "uplink", blocked: "threat" } } },
  "shelter under defence": {
    run: {
      wave: 2,
      operation: { kind: "shelter", phase: "work", supplies: here, site: here, progress: 9, blocked: "" },
    },
  },
  treatment: { run: { treatment } },
  "treatment, held": { run: { treatment: { ...treatment, stage: 2, blocked: "distance" } } },
  "treatment by night": { run: { treatment, time: night } },
  "Warden treated": {
    run: { zombies: [warden], companion, wardenRecovery: { commander: 1, phase: "contact", contact: 1.2, patient } },
    wide: true,
  },
  "Warden escorted": {
    run: { zombies: [warden], wardenRecovery: { commander: 1, phase: "escort", contact: 2, patient } },
    wide: true,
  },
  "cure, power": { run: { wardenCure: cure }, wide: true },
  "cure, uplink": { run: { companion, wardenCure: { ...cure, phase: "uplink", terminal: here, power: aside } } },
  "cure, done": { run: { wardenCure: { ...cure, phase: "complete" } }, wide: true },
  "last rescue, relays": { run: { wardenFinale: { ...finale, phase: "relays" } }, wide: true },
  "last rescue, guards": {
    run: {
      zombies: [warden, { ...walker, id: 2, kind: "armored", x: 2 }, { ...walker, id: 3, kind: "walker", x: -2 }],
      wardenFinale: { ...finale, phase: "breach" },
    },
  },
  "relay drone, waiting": { run: { relay: { ...relay, phase: "available", progress: 0 } }, wide: true },
  "relay drone, linking": { run: { relay }, wide: true },
  "relay drone, blocked by night": { run: { relay: { ...relay, jammed: true }, time: night }, wide: true },
};

/** A row is a tile. */
const exhibits: readonly Exhibit[] = [
  ...Object.entries(stations).map(([name, detail]): Exhibit => [name, exhibit(records, detail)]),
  ["relay drone, done", exhibit(endedRelay, relay)],
];

/** Leaves the tab showing nothing but the sheet. */
export function showSetPieces(tab: Tab): Promise<void> {
  return showSheet(tab, exhibits);
}
