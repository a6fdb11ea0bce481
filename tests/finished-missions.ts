import type { Point } from "../src/core/geometry";
import type { RunState } from "../src/core/run-state";
import { createInterior } from "../src/interior/record";
import { type MissionKey, missionChecklist } from "../src/missions/framework";
import { createFollower, type EscortRecord } from "../src/missions/kit/escort";

const west: Point = { x: -20, z: 0 };
const east: Point = { x: 20, z: 0 };
const exit: Point = { x: 0, z: 20 };

function evacuated(): EscortRecord {
  return { ...createFollower(exit.x, exit.z, exit), phase: "complete", progress: 4 };
}

const receiver = { phase: "complete", cache: west, terminal: east, progress: 8, blocked: "" } as const;

/** Each mission as its completion leaves it, in any district that has it. */
const finished: { [Key in MissionKey]: (run: RunState) => NonNullable<RunState[Key]> } = {
  relay: () => ({ ...east, phase: "complete", progress: 12, remaining: 20, jammed: false }),
  rescue: evacuated,
  family: ({ brotherhood }) => ({
    phase: "complete",
    members: [evacuated(), evacuated()],
    progress: 4,
    ...(brotherhood && { roles: true }),
  }),
  shopRescue: () => ({
    door: west,
    patient: evacuated(),
    phase: "complete",
    choice: "quiet",
    progress: 7,
    wobbinWork: 0,
    alarm: 0,
    alertIds: [],
  }),
  convoy: () => ({
    phase: "complete",
    ...exit,
    angle: 0,
    route: [west, east, exit],
    next: 3,
    progress: 4,
    blocked: "",
    gate: { progress: 6, open: true },
  }),
  detour: () => ({
    ...west,
    phase: "complete",
    tracked: false,
    progress: 6,
    alarm: 0,
    ids: [],
    reward: { machinegun: 90, rocket: 3, score: 750 },
  }),
  research: () => ({ ...receiver }),
  treatment: () => ({ ...west, phase: "complete", stage: 3, progress: 0, blocked: "" }),
  wardenRecovery: () => ({ commander: 1, phase: "complete", contact: 2, patient: evacuated() }),
  wardenCure: () => ({ phase: "complete", power: west, terminal: east, progress: 3, blocked: "" }),
  afterlight: () => ({
    phase: "complete",
    sites: [west, east, exit, { x: 0, z: 0 }],
    index: 3,
    progress: 8,
    blocked: "",
  }),
  coastal: () => ({
    phase: "complete",
    beacon: west,
    shore: exit,
    progress: 14,
    blocked: "",
    memory: "delivered",
    announced: true,
    voyage: "sailed",
  }),
  operation: ({ district }) => {
    const kind = district === 0 || district === 4 ? "shelter" : "blackout";
    const progress = kind === "shelter" ? 18 : 6;
    return { kind, phase: "complete", supplies: west, site: exit, progress, blocked: "", announced: true };
  },
  wardenPursuit: () => ({ ...receiver }),
  wardenFinale: () => ({
    phase: "complete",
    relays: [west, east],
    relay: 2,
    progress: 0,
    commander: 1,
    guards: [],
    guardsResolved: true,
    blocked: "",
  }),
  breach: ({ district }) => ({
    version: 1,
    district,
    phase: "complete",
    door: west,
    rewarded: true,
    interior: { ...createInterior(district, false), secured: true },
  }),
};

/** Completes every mission that the district has assigned so far. The last wave has them all. */
export function completeMissions(run: RunState): RunState {
  for (const { id } of missionChecklist(run)) Object.assign(run, { [id]: finished[id](run) });
  return run;
}
