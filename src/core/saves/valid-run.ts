import { isValidAllies } from "../../combat/allies/allies";
import { isValidDefense } from "../../combat/allies/defense";
import { isValidDriver } from "../../combat/allies/driver";
import { isValidLookout } from "../../combat/allies/lookout";
import { isValidCompanion } from "../../combat/companion/valid-companion";
import { isValidHorde } from "../../combat/enemies/valid-enemy";
import { isValidGroundFire } from "../../combat/hazards/ground-fire";
import { isValidScenery } from "../../combat/hazards/hazards";
import { isValidKickRack } from "../../combat/hazards/kick-rack";
import { isValidShortcut } from "../../combat/hazards/service-alley";
import { isValidPlayer, isValidRack, isValidUpgrades, isValidVehicle } from "../../combat/hero/valid-hero";
import { isValidMilestones } from "../../combat/supplies/milestones";
import { isValidDecoy } from "../../combat/support/decoy";
import { isValidKitList } from "../../combat/weapons/kits";
import { missionRules } from "../../missions/valid-missions";
import { isValidDailyOrder } from "../progress/daily";
import { isValidRecordIds, type RecordId } from "../progress/street-records";
import { killQuota, type RunPhase, type RunState } from "../run-state";
import { lastDistrict, lastWave } from "../tables";
import { isDifficulty } from "../waves/difficulty";
import { isValidPacing } from "../waves/pacing";
import { fieldOf, haveOwnIds, isAbsentOr, isBoolean, isIntegerIn, isNumberIn, isOneOf, isRecord } from "./fields";
import {
  isValidAlleyEncounters,
  isValidBossArrival,
  isValidDivinePending,
  isValidFieldSupplies,
  isValidFuelDrums,
  isValidPickups,
  isValidPlasmaCombo,
  isValidRuntime,
} from "./valid-street";

export const savedPhases: readonly RunPhase[] = ["playing", "paused", "upgrade"];

const coreRules = {
  version: (value) => value === 1,
  phase: (value, run) => isOneOf(value, savedPhases) && (value !== "upgrade" || run.wave !== lastWave),
  district: (value) => isIntegerIn(value, 0, lastDistrict),
  wave: (value) => isIntegerIn(value, 0, lastWave),
  time: (value) => isNumberIn(value, 0),
  kills: (value) => isIntegerIn(value),
  waveKills: (value) => isIntegerIn(value),
  score: (value) => isNumberIn(value, 0),
  bossSpawned: isBoolean,
  bossDefeated: isBoolean,
} satisfies Partial<Record<keyof RunState, (value: unknown, run: Record<string, unknown>) => boolean>>;

/** A run whose core fields are sound, and of whose other fields nothing is known yet. */
export type StoredRun = Pick<RunState, keyof typeof coreRules> & Record<string, unknown>;
export type FieldRule = (value: unknown, run: StoredRun) => boolean;

const requiredRules = {
  upgrades: isValidUpgrades,
  player: (player, run) =>
    isValidPlayer(player, run.upgrades) && isValidVehicle(fieldOf(player, "vehicle"), run.allies),
  zombies: isValidHorde,
  pickups: (pickups, run) => isValidPickups(pickups) && haveOwnIds(run.zombies, pickups),
} satisfies Record<string, FieldRule>;

type OptionalField = Exclude<keyof RunState, keyof typeof coreRules | keyof typeof requiredRules>;

/** Asked only of a field that is present. A new field of the run doesn't compile without its row. */
const optionalRules: Record<OptionalField, FieldRule> = {
  difficulty: isDifficulty,
  runtime: isValidRuntime,
  pacing: (pacing, run) => isValidPacing(pacing, run.wave),
  daily: (order, run) => isValidDailyOrder(order, run.district),
  memories: isValidRecordIds,
  missionMemories: (ids, run) => isValidRecordIds(ids) && holdsRecords(run, ids),
  lastVehicleWave: (wave, run) => isIntegerIn(wave, -2, run.wave),

  weaponRack: isValidRack,
  plasmaCoreSpent: isBoolean,
  plasmaCombo: (combo, run) => isValidPlasmaCombo(combo, run.time),
  killMilestones: (list, run) => isValidMilestones(list, run.kills),
  weaponKits: isValidKitList,
  distraction: isValidDecoy,
  fieldSupplies: (supplies, run) => isValidFieldSupplies(supplies, run.time),
  ammoResupplyAt: (at, run) => isNumberIn(at, 0, run.time),

  alleyEncounters: isValidAlleyEncounters,
  oskidSpawned: isBoolean,
  bossArrival: (arrival, run) => isValidBossArrival(arrival) && isBossAwaited(run),
  bossReservesGranted: (flag, run) => flag === true && run.bossSpawned,
  finaleAidStaged: (flag, run) => flag === true && run.bossSpawned,
  founderSpawned: isBoolean,
  wardenSingleVisit: (flag) => flag === true,
  wardenNextAt: (at) => isNumberIn(at, 0),
  wardenLeaveAt: (at) => isNumberIn(at, 0),

  fuelDrums: isValidFuelDrums,
  divinePending: (pending, run) =>
    isValidDivinePending(pending) && run.phase !== "upgrade" && fieldOf(run.player, "vehicle") === null,
  groundFire: isValidGroundFire,
  scenery: isValidScenery,
  shortcut: isValidShortcut,
  kickRack: isValidKickRack,

  companion: (companion, run) =>
    isValidCompanion(companion) &&
    (!companion.personality?.originSeen || holdsRecords(run, ["velloran-work-order"])) &&
    (!companion.curing || isOneOf(fieldOf(run.wardenCure, "phase"), ["uplink", "confirm"])),
  lookout: isValidLookout,
  driver: isValidDriver,
  defense: isValidDefense,
  allies: isValidAllies,

  ...missionRules,
};

function holdsRecords({ memories }: StoredRun, ids: RecordId[]): boolean {
  return isValidRecordIds(memories) && ids.every((id) => memories.includes(id));
}

function isBossAwaited({ district, wave, waveKills, bossSpawned, bossDefeated }: StoredRun): boolean {
  return wave === lastWave && waveKills >= killQuota(district, wave) && !bossSpawned && !bossDefeated;
}

function brokenCoreRule(run: Record<string, unknown>): string | undefined {
  return Object.entries(coreRules).find(([field, rule]) => !rule(run[field], run))?.[0];
}

function hasSoundCore(run: Record<string, unknown>): run is StoredRun {
  return brokenCoreRule(run) === undefined;
}

/** The first field that keeps a value from being a storable run. Never repairs, never throws. */
export function brokenRule(run: unknown): string | undefined {
  if (!isRecord(run)) return "run";
  if (!hasSoundCore(run)) return brokenCoreRule(run);
  for (const [field, rule] of Object.entries(requiredRules)) {
    if (!rule(run[field], run)) return field;
  }
  for (const [field, rule] of Object.entries(optionalRules)) {
    if (!isAbsentOr(run[field], (value) => rule(value, run))) return field;
  }
}

/** The only gate between stored text and the game. */
export function isValidRun(value: unknown): value is RunState {
  return brokenRule(value) === undefined;
}
