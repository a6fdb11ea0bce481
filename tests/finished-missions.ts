import type { Point } from "../src/core/geometry";
import type { RunState } from "../src/core/run-state";
import { createInterior } from "../src/interior/record";
import { coastalConfig } from "../src/missions/field/coastal";
import { operationKind, operationSeconds } from "../src/missions/field/operation";
import { relayConfig } from "../src/missions/field/relay";
import { detourConfig } from "../src/missions/field/salvage";
import { type MissionKey, missionChecklist } from "../src/missions/framework";
import { createFollower, type EscortRecord, rescueConfig } from "../src/missions/kit/escort";
import { convoyConfig } from "../src/missions/rescues/convoy-road";
import { familyConfig } from "../src/missions/rescues/family";
import { shopRescueConfig } from "../src/missions/rescues/shop-rescue";
import { afterlightConfig } from "../src/missions/warden/afterlight";
import { cureConfig } from "../src/missions/warden/cure";
import { recoveryConfig } from "../src/missions/warden/recovery";
import { researchConfig } from "../src/missions/warden/research";
import { treatmentConfig } from "../src/missions/warden/treatment";

const west: Point = { x: -20, z: 0 };
const east: Point = { x: 20, z: 0 };
const exit: Point = { x: 0, z: 20 };

function evacuated(): EscortRecord {
  return { ...createFollower(exit.x, exit.z, exit), phase: "complete", progress: rescueConfig.seconds };
}

const receiver = {
  phase: "complete",
  cache: west,
  terminal: east,
  progress: researchConfig.uplinkSeconds,
  blocked: "",
} as const;

/** Each mission as its completion leaves it, in any district that has it. */
const finished: { [Key in MissionKey]: (run: RunState) => NonNullable<RunState[Key]> } = {
  relay: () => ({ ...east, phase: "complete", progress: relayConfig.seconds, remaining: 20, jammed: false }),
  rescue: evacuated,
  family: ({ brotherhood }) => ({
    phase: "complete",
    members: [evacuated(), evacuated()],
    progress: familyConfig.seconds,
    ...(brotherhood && { roles: true }),
  }),
  shopRescue: () => ({
    door: west,
    patient: evacuated(),
    phase: "complete",
    choice: "quiet",
    progress: shopRescueConfig.quiet,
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
    progress: convoyConfig.seconds,
    blocked: "",
    gate: { progress: convoyConfig.gateSeconds, open: true },
  }),
  detour: () => ({
    ...west,
    phase: "complete",
    tracked: false,
    progress: detourConfig.seconds,
    alarm: 0,
    ids: [],
    reward: { machinegun: detourConfig.machinegun, rocket: detourConfig.rocket, score: detourConfig.score },
  }),
  research: () => ({ ...receiver }),
  treatment: () => ({ ...west, phase: "complete", stage: treatmentConfig.stages, progress: 0, blocked: "" }),
  wardenRecovery: () => ({ commander: 1, phase: "complete", contact: recoveryConfig.seconds, patient: evacuated() }),
  wardenCure: () => ({
    phase: "complete",
    power: west,
    terminal: east,
    progress: cureConfig.confirmSeconds,
    blocked: "",
  }),
  afterlight: () => ({
    phase: "complete",
    sites: [west, east, exit, { x: 0, z: 0 }],
    index: 3,
    progress: afterlightConfig.uplinkSeconds,
    blocked: "",
  }),
  coastal: () => ({
    phase: "complete",
    beacon: west,
    shore: exit,
    progress: coastalConfig.boardingSeconds,
    blocked: "",
    memory: "delivered",
    announced: true,
    voyage: "sailed",
  }),
  operation: ({ district }) => {
    const kind = operationKind(district);
    const progress = operationSeconds({ kind });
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
