// The set pieces of missions and allies side by side, as the street's camera sees them.

import type { RescueDriver } from "../src/combat/allies/driver";
import { type CompanionRecord, createCompanion } from "../src/combat/companion/companion";
import type { RunState } from "../src/core/run-state";
import { upTo } from "../src/drawing/measures";
import type { CoastalMission } from "../src/missions/field/coastal";
import type { EscortRecord } from "../src/missions/kit/escort";
import type { ShopRescueMission } from "../src/missions/rescues/shop-rescue";
import { dayConditions } from "../src/scene/light/day-cycle";
import type { Tab } from "./browser/tab";
import { type Exhibit, exhibit, type Stage, showSheet } from "./effects-sheet";

/** Puts records into the run; a point in them is counted from the tile's own. */
type Records = Partial<RunState>;

const night = upTo(600).find((second) => dayConditions(second, 0).daylight < 0.15);
const lakeNoon = upTo(600).find((second) => dayConditions(second, 3).daylight > 0.9);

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
  state.breachCampaign = undefined; // no building keeps the story's stations hidden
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

/** On the real walls of the district. */
const recordPanel: Stage<{ site: number; isFound: boolean }> = ({ state, memoryLocations }, _, { site, isFound }) => {
  const { id, panel } = memoryLocations[site];
  state.memories = isFound ? [id] : [];
  return { ...panel, angle: 0 };
};

/** On the nearest roof whose corner the camera sees over the parapet. */
const lookout: Stage<number> = ({ state, graphics }, spot, rounds) => {
  const away = ({ x, z }: { x: number; z: number }) => Math.hypot(x - spot.x, z - spot.z) + (z > 0 || x > 0 ? 99 : 0);
  const nearest = graphics.roofs.reduce((best, roof, at, roofs) => (away(roof) < away(roofs[best]) ? at : best), 0);
  const { x, z, w, d } = graphics.roofs[nearest];
  state.lookout = { rounds, roof: nearest, target: 1, aim: 0.8, cooldown: 0 };
  const quarry = { x: x + w / 2 + 3, z: z + d / 2 + 3 };
  state.zombies = [{ id: 1, kind: "brute", ...quarry, angle: 0, hp: 1, maxHp: 1, hit: 0, attack: 9, seed: 0 }];
  return { ...quarry, wide: true };
};

/** Off the lakeshore. A boat that leaves was seen boarding, and has sailed for three seconds. */
const launch: Stage<{ phase: CoastalMission["phase"]; progress: number; time?: number }> = (game, _, detail) => {
  const { state, graphics } = game;
  const { phase, progress, time = state.time } = detail;
  const coastal: CoastalMission = {
    phase: "evacuate",
    beacon: { x: 0, z: 20 },
    shore: { x: 0, z: 38 },
    progress,
    blocked: "",
    memory: "decoded",
    voyage: "boarding",
  };
  graphics.renderResearch(undefined, 0, undefined, coastal);
  coastal.phase = phase;
  for (let step = 0; step < 30; step++) graphics.renderResearch(undefined, 0.1, undefined, coastal);
  Object.assign(state, { coastal, time, wave: 4 });
  return { x: 0, z: 44, wide: true };
};

/** His car has faded in. */
const driver: Stage<Pick<RescueDriver, "phase" | "progress">> = ({ state, graphics }, { x, z }, record) => {
  const route: RescueDriver["route"] = [
    { x, z: z + 20 },
    { x, z: z - 20 },
  ];
  state.driver = { ...record, route, warning: 0, scan: 0, blocked: false, hitIds: [] };
  for (let step = 0; step < 4; step++) graphics.renderDriver(state, 0.1);
  return { x, z, wide: true };
};

/** The specialist a moment after he was saved: a record that was never seen under escort would show no flare. */
const saved: Stage<{ rescue: EscortRecord; seconds: number }> = ({ state, graphics }, spot, { rescue, seconds }) => {
  const near = { x: spot.x + rescue.x, z: spot.z + rescue.z };
  state.rescue = { ...rescue, ...near, exit: spot, phase: "escort" };
  graphics.renderSurvivor(state.rescue, 0.1, undefined, state);
  Object.assign(state.rescue, { phase: "complete", progress: 4 });
  for (let step = 0; step < 10 * seconds; step++) graphics.renderSurvivor(state.rescue, 0.1, undefined, state);
  return { ...spot, wide: true };
};

/** On the wall of the building that the district's plan tries first. */
const stockroom: Stage<{ shop: Partial<ShopRescueMission>; time?: number }> = ({ state, graphics }, _, detail) => {
  const { shop, time = state.time } = detail;
  const building = graphics.obstacles.find(({ x, z, w }) => x === -38 && z === -22 && w > 10);
  if (!building) return;
  const door = { x: building.x, z: building.z + building.d / 2 + 0.4 };
  const exit = { x: door.x + 3, z: door.z + 7 };
  const patient: EscortRecord = {
    x: door.x,
    z: door.z + 2,
    angle: 0.4,
    exit,
    path: [],
    progress: 0,
    blocked: "",
    phase: shop.phase === "complete" ? "complete" : "escort",
  };
  const sealed = { phase: "sealed", choice: null, progress: 0, wobbinWork: 0, alarm: 0, alertIds: [] } as const;
  state.breachCampaign = undefined; // in a run with buildings it is opened from the inside
  Object.assign(state, { time, shopRescue: { ...sealed, door, patient, ...shop } });
  return { x: door.x + 1, z: door.z + 2, wide: true };
};

const here = { x: 0, z: 0 };
const aside = { x: 3.2, z: -2 };
const relay = { ...here, phase: "linking", progress: 7, remaining: 20, jammed: false } as const;
const companion: CompanionRecord = {
  ...createCompanion(0, 1),
  phase: "active",
  remaining: 9,
  x: 2.4,
  z: 1.6,
  angle: -2,
  visits: 1,
  curing: true,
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
  "cure, done by night": { run: { time: night, wardenCure: { ...cure, phase: "complete" } }, wide: true },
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

const route = [{ x: 0, z: 3 }, here, { x: 0, z: -9 }] as const;
const convoy = { phase: "waiting", ...route[0], angle: Math.PI, route, next: 1, progress: 0, blocked: "" } as const;
const defense = { ...here, charges: 2, phase: "ready", time: 0, scan: 0 } as const;
const detour = { ...here, phase: "available", tracked: false, progress: 0, alarm: 0, ids: [] } as const;
const brotherhood = { version: 1, home: ["medic"], keeper: "locked", seen: [], pending: [], nextAt: 9 } as const;
const task = { kind: "power", workshop: true } as const;

const street: Readonly<Record<string, { run: object; wide?: boolean }>> = {
  "convoy, waiting": { run: { convoy: { ...convoy, gate: { progress: 0, open: false } } }, wide: true },
  "convoy at its gate": {
    run: { convoy: { ...convoy, phase: "escort", gate: { progress: 4, open: false } } },
    wide: true,
  },
  "convoy, done by night": {
    run: { time: night, convoy: { ...convoy, phase: "complete", next: 3, gate: { progress: 6, open: true } } },
    wide: true,
  },
  "grid at rest": { run: { defense }, wide: true },
  "grid discharging by night": {
    run: { time: night, defense: { ...defense, phase: "discharge", charges: 1, time: 0.6 } },
    wide: true,
  },
  salvage: { run: { detour } },
  "salvage, done by night": { run: { time: night, detour: { ...detour, phase: "complete" } } },
  "brother's workshop": { run: { brotherhood, rescue: { ...patient, phase: "escort", exit: here, task } } },
  "brother's field station": { run: { brotherhood: { ...brotherhood, station: here }, allies: { medic: "ready" } } },
};

const survivor: EscortRecord = {
  x: 1.2,
  z: 1,
  angle: -2.2,
  exit: here,
  path: [],
  progress: 0,
  blocked: "",
  phase: "escort",
};
const power = { kind: "power" } as const;
const shutter = { kind: "shutter" } as const;
const kitLeft = { kind: "medical", kit: { x: -2, z: 1 }, collected: false } as const;
const helper = { ...companion, x: -1.3, z: 0.25, repairing: true, curing: false };
const siblings = [
  { ...survivor, x: -1, z: 0.6, angle: 0.4 },
  { ...survivor, x: 1, z: 1, angle: -0.4 },
];
const family = { phase: "escort", members: siblings, progress: 0, roles: true } as const;
const waiting = siblings.map((member) => ({ ...member, phase: "waiting", exit: aside }));
const reunited = siblings.map((member) => ({ ...member, phase: "complete", progress: 4 }));

const rescues: Readonly<Record<string, { run: object; wide?: boolean }>> = {
  "specialist, waiting": { run: { rescue: { ...survivor, phase: "waiting", exit: { x: 9, z: 0 } } } },
  "specialist, taking cover": { run: { rescue: { ...survivor, blocked: "threat" } }, wide: true },
  "specialist at the generator, with Wobbin": {
    run: { rescue: { ...survivor, task: power, progress: 2, x: -0.5, z: 0.4 }, companion: helper },
    wide: true,
  },
  "specialist at the shutter": { run: { rescue: { ...survivor, task: shutter, progress: 2 } }, wide: true },
  "specialist without his kit": { run: { rescue: { ...survivor, task: kitLeft } }, wide: true },
  "specialist at the shutter, done": {
    run: { rescue: { ...survivor, task: shutter, phase: "complete", progress: 4 } },
    wide: true,
  },
  "specialist with his kit, done by night": {
    run: { time: night, rescue: { ...survivor, task: kitLeft, phase: "complete", progress: 4 } },
    wide: true,
  },
  "family, waiting": { run: { family: { ...family, phase: "waiting", members: waiting } }, wide: true },
  "family at the exit": {
    run: { rescue: { ...survivor, phase: "complete", progress: 4 }, family: { ...family, progress: 1 } },
    wide: true,
  },
  "family reunited": {
    run: {
      rescue: { ...survivor, phase: "complete", progress: 4 },
      family: { phase: "complete", members: reunited, progress: 4 },
    },
    wide: true,
  },
};

/** A row is a tile. */
const exhibits: readonly Exhibit[] = [
  ...Object.entries(stations).map(([name, detail]): Exhibit => [name, exhibit(records, detail)]),
  ["relay drone, done", exhibit(endedRelay, relay)],
  ...Object.entries(street).map(([name, detail]): Exhibit => [name, exhibit(records, detail)]),
  ...Object.entries(rescues).map(([name, detail]): Exhibit => [name, exhibit(records, detail)]),
  ["specialist saved", exhibit(saved, { rescue: { ...survivor, task: power }, seconds: 1 })],
  ["stockroom, sealed", exhibit(stockroom, { shop: { choice: "force", progress: 1 } })],
  ["stockroom, opened", exhibit(stockroom, { shop: { phase: "escort", choice: "force", progress: 2, alarm: 5 } })],
  [
    "stockroom, done by night",
    exhibit(stockroom, { shop: { phase: "complete", choice: "quiet", progress: 7 }, time: night }),
  ],
  ["driver announced", exhibit(driver, { phase: "warning", progress: 0 })],
  ["driver under way", exhibit(driver, { phase: "driving", progress: 21 })],
  ["lookout", exhibit(lookout, 7)],
  ["lookout, spent", exhibit(lookout, 0)],
  ["street record", exhibit(recordPanel, { site: 0, isFound: false })],
  ["street record, read", exhibit(recordPanel, { site: 1, isFound: true })],
];

const lakeExhibits: readonly Exhibit[] = [
  ["launch coming in", exhibit(launch, { phase: "shore", progress: 3.5, time: lakeNoon })],
  ["launch boarding", exhibit(launch, { phase: "evacuate", progress: 10, time: lakeNoon })],
  ["launch leaving", exhibit(launch, { phase: "complete", progress: 14, time: lakeNoon })],
  ["launch boarding at dusk", exhibit(launch, { phase: "evacuate", progress: 5 })],
];

/** Leaves the tab showing nothing but the sheet. */
export function showSetPieces(tab: Tab): Promise<void> {
  return showSheet(tab, exhibits);
}

/** The same for what only a district with a lake has. */
export function showLakePieces(tab: Tab): Promise<void> {
  return showSheet(tab, lakeExhibits);
}
