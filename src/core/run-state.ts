import type { Allies } from "../combat/allies/allies";
import type { Defense } from "../combat/allies/defense";
import type { RescueDriver } from "../combat/allies/driver";
import type { Lookout } from "../combat/allies/lookout";
import type { CompanionRecord } from "../combat/companion/companion";
import type { AlleyEncounters } from "../combat/enemies/alley-ambush";
import type { BossArrival } from "../combat/enemies/boss";
import type { Enemy } from "../combat/enemies/enemy";
import type { FuelDrum } from "../combat/hazards/fuel-drums";
import type { GroundFire } from "../combat/hazards/ground-fire";
import type { Scenery } from "../combat/hazards/hazards";
import type { KickRack } from "../combat/hazards/kick-rack";
import type { Shortcut } from "../combat/hazards/service-alley";
import type { FieldSupplies } from "../combat/supplies/field-supplies";
import type { Distraction } from "../combat/support/decoy";
import type { DivinePending } from "../combat/vehicles/divine-rescue";
import { wearVehicle } from "../combat/vehicles/vehicle-wear";
import type { PlayerVehicle } from "../combat/vehicles/vehicles";
import type { KitId } from "../combat/weapons/kits";
import type { PlasmaCombo } from "../combat/weapons/plasma-combo";
import type { BreachRecord } from "../interior/record";
import type { CoastalMission } from "../missions/field/coastal";
import type { OperationMission } from "../missions/field/operation";
import type { RelayMission } from "../missions/field/relay";
import type { SalvageCache } from "../missions/field/salvage";
import type { EscortRecord } from "../missions/kit/escort";
import type { QuestPrizes } from "../missions/prizes";
import type { Brotherhood } from "../missions/rescues/brotherhood";
import type { ConvoyMission } from "../missions/rescues/convoy-road";
import type { FamilyMission } from "../missions/rescues/family";
import type { ShopRescueMission } from "../missions/rescues/shop-rescue";
import type { AfterlightMission } from "../missions/warden/afterlight";
import type { WardenCampaign } from "../missions/warden/campaign";
import type { WardenCureMission } from "../missions/warden/cure";
import type { WardenFinaleMission } from "../missions/warden/finale";
import type { WardenRecoveryMission } from "../missions/warden/recovery";
import type { ResearchMission } from "../missions/warden/research";
import type { TreatmentMission } from "../missions/warden/treatment";
import { clampNumber, type Point } from "./geometry";
import type { DailyOrder } from "./progress/daily";
import type { RecordId } from "./progress/street-records";
import { isKeyOf } from "./saves/fields";
import {
  baseUpgrades,
  districtSpec,
  isWeaponKind,
  lastDistrict,
  type PickupKind,
  type PowerUpId,
  rowAt,
  transitionerGearNames,
  type WeaponKind,
  weaponTable,
} from "./tables";
import type { Difficulty } from "./waves/difficulty";
import type { PacingState } from "./waves/pacing";

export const waveBonus = { health: 12, grenades: 1 } as const;
const secondsPerGear = 2;
export const fixedStep = 1 / 60; // s by which the rules go on, in the street and in buildings
export const timerRounding = 1e-7; // s by which a sum of steps may miss its length

export type RunPhase = "ready" | "playing" | "paused" | "upgrade" | "dead" | "victory";

export interface PlayerState extends Point {
  angle: number;
  hp: number;
  shield: number;
  weapon: WeaponKind;
  ammo: number; // -1 is unlimited
  previousWeapon: WeaponKind; // to go back to after the de-transitioner; inside a building, what he came in with
  previousAmmo: number;
  cells: number; // the de-transitioner's
  transition: number; // its charge, 0 to 8 s
  transitionCooldown: number; // seconds
  grenade: number;
  bombs: number;
  helicopters: number;
  planes: number;
  dodge: number; // seconds until the next one
  vehicle: PlayerVehicle | null;
}

export interface RunUpgrades {
  damage: number; // multiplier
  fireRate: number; // multiplier
  speed: number; // multiplier
  maxHp: number;
  shieldMax: number;
  magnet: number; // pickup reach, m
  regen: number; // health a second
}

export interface Pickup extends Point {
  id: number; // from the counter that also numbers the enemies
  kind: PickupKind;
  age: number; // seconds
  ammoSupply?: true; // the street's one machine-gun supply
  supplyAmmo?: number; // rounds or cells carried; never together with ammoSupply
}

export type BlastKind = "grenade" | "bomb" | "air" | "acid" | "slam" | "rocket";

export interface Blast extends Point {
  time: number; // fuse left, seconds
  radius: number;
  damage: number;
  kind: BlastKind;
  // A blast that flies to its point has all three of these.
  fromX?: number;
  fromZ?: number;
  duration?: number;
  focused?: true; // rockets only
}

export interface AirTarget extends Point {
  angle: number;
}

/** Rounds left in each carried weapon. */
export type WeaponRack = Partial<Record<WeaponKind, number>>;

/** The game's own fields that a checkpoint must carry. */
export interface RunRuntime {
  secondaryWeapon: WeaponKind;
  secondaryAmmo: number;
  heliTime: number; // seconds left
  planeTime: number;
  airTarget: AirTarget;
  blasts: Blast[];
}

/** One district, from its first wave to its end. Stored whole as JSON: plain data, no shared references. */
export interface RunState {
  difficulty?: Difficulty; // a stored run without one counts as "survival"
  wardenSingleVisit?: true;
  version: 1;
  phase: RunPhase;
  district: number;
  wave: number;
  waveKills: number;
  kills: number;
  score: number;
  time: number; // seconds of play
  bossSpawned: boolean;
  bossDefeated: boolean;
  player: PlayerState;
  upgrades: RunUpgrades;
  zombies: Enemy[];
  pickups: Pickup[];
  lastVehicleWave?: number; // -2 is never; older saves lack it

  // From here on, an absent field is an absent feature.
  runtime?: RunRuntime;
  pacing?: PacingState;
  daily?: DailyOrder;
  memories?: RecordId[];
  missionMemories?: RecordId[]; // those of the memories that were found in this run

  weaponRack?: WeaponRack;
  plasmaCoreSpent?: true;
  plasmaCombo?: PlasmaCombo;
  killMilestones?: number[];
  weaponKits?: KitId[];
  distraction?: Distraction;
  fieldSupplies?: FieldSupplies;
  ammoResupplyAt?: number;

  alleyEncounters?: AlleyEncounters;
  oskidSpawned?: boolean;
  bossArrival?: BossArrival;
  bossReservesGranted?: true;
  finaleAidStaged?: true;
  founderSpawned?: boolean;
  wardenNextAt?: number; // only in older saves, where he came more than once
  wardenLeaveAt?: number;

  fuelDrums?: FuelDrum[];
  divinePending?: DivinePending;
  groundFire?: GroundFire;
  scenery?: Scenery;
  shortcut?: Shortcut;
  kickRack?: KickRack;

  companion?: CompanionRecord;
  lookout?: Lookout;
  driver?: RescueDriver;
  defense?: Defense;
  allies?: Allies;

  brotherhood?: Brotherhood;
  relay?: RelayMission;
  rescue?: EscortRecord;
  family?: FamilyMission;
  shopRescue?: ShopRescueMission;
  questPrizes?: QuestPrizes;
  wardenCampaign?: WardenCampaign;
  wardenCampaignNotice?: true;
  research?: ResearchMission;
  wardenPursuit?: ResearchMission;
  treatment?: TreatmentMission;
  wardenAwaited?: true; // in the older story, once there is a treatment for him
  wardenRecovery?: WardenRecoveryMission;
  wardenCure?: WardenCureMission;
  afterlight?: AfterlightMission;
  wardenFinale?: WardenFinaleMission;
  coastal?: CoastalMission;
  operation?: OperationMission;
  detour?: SalvageCache;
  convoy?: ConvoyMission;
  breach?: BreachRecord;
  breachCampaign?: true;
}

export function createRun(district = 0, difficulty: Difficulty = "survival"): RunState {
  return {
    difficulty,
    wardenSingleVisit: true,
    version: 1,
    phase: "ready",
    district: clampNumber(district, 0, lastDistrict),
    wave: 0,
    waveKills: 0,
    kills: 0,
    score: 0,
    time: 0,
    bossSpawned: false,
    bossDefeated: false,
    player: createPlayer(),
    upgrades: { ...baseUpgrades },
    zombies: [],
    pickups: [],
    lastVehicleWave: -2,
  };
}

function createPlayer(): PlayerState {
  return {
    x: 0,
    z: 5,
    angle: Math.PI,
    hp: 100,
    shield: 50,
    weapon: "rifle",
    ammo: -1,
    previousWeapon: "rifle",
    previousAmmo: -1,
    cells: 3,
    transition: 0,
    transitionCooldown: 0,
    grenade: 4,
    bombs: 2,
    helicopters: 2,
    planes: 1,
    dodge: 0,
    vehicle: null,
  };
}

export function killQuota(district: number, wave: number): number {
  return rowAt(districtSpec(district).quotas, wave);
}

const powerUpEffects: Record<PowerUpId, (run: RunState) => void> = {
  damage({ upgrades }) {
    upgrades.damage *= 1.25;
  },
  fireRate({ upgrades }) {
    upgrades.fireRate *= 1.2;
  },
  shield({ upgrades, player }) {
    upgrades.shieldMax += 35;
    player.shield = upgrades.shieldMax;
  },
  health({ upgrades, player }) {
    upgrades.maxHp += 30;
    player.hp = upgrades.maxHp;
  },
  speed({ upgrades }) {
    upgrades.speed = Math.min(1.7, upgrades.speed * 1.12);
  },
  transitioner({ player }) {
    player.cells += 2;
  },
  air({ player }) {
    player.helicopters += 1;
    player.planes += 1;
  },
  regen({ upgrades }) {
    upgrades.regen += 1;
  },
};

export function isPowerUpId(value: unknown): value is PowerUpId {
  return isKeyOf(value, powerUpEffects);
}

/** A choice that is no power-up changes nothing. */
export function applyUpgrade(run: RunState, choice: string): void {
  if (isPowerUpId(choice)) powerUpEffects[choice](run);
}

/** Follows every upgrade pick, vehicles and field kits included. */
export function grantWaveBonus({ player, upgrades }: RunState): void {
  player.hp = Math.min(upgrades.maxHp, player.hp + waveBonus.health);
  player.grenade += waveBonus.grenades;
}

/** Answers the health lost. A ridden vehicle takes the whole blow, otherwise the shield goes first. */
export function damagePlayer(player: PlayerState, damage: number): number {
  const amount = Number.isFinite(damage) ? Math.max(0, damage) : 0;
  if (player.vehicle) {
    wearVehicle(player.vehicle, amount);
    return 0;
  }
  const absorbed = Math.min(player.shield, amount);
  const lost = Math.min(player.hp, amount - absorbed);
  player.shield -= absorbed;
  player.hp -= lost;
  return lost;
}

/** The de-transitioner's gear, 0 to 4, after so many seconds of charge. */
export function transitionerStage(charge: number): number {
  return clampNumber(Math.floor(charge / secondsPerGear), 0, transitionerGearNames.length - 1);
}

export function canArmTransitioner({ cells, transitionCooldown, weapon }: PlayerState): boolean {
  return cells > 0 && transitionCooldown <= 0 && weapon !== "transitioner";
}

/** Takes a weapon in hand, fully loaded; false when the de-transitioner can't be armed. */
export function equipWeapon(player: PlayerState, kind: WeaponKind): boolean {
  if (kind === "transitioner") {
    if (!canArmTransitioner(player)) return false;
    player.previousWeapon = player.weapon;
    player.previousAmmo = player.ammo;
  } else {
    player.ammo = weaponTable[kind].ammo;
  }
  player.weapon = kind;
  player.transition = 0;
  return true;
}

/** Back from the de-transitioner to the weapon held before, or to the rifle if that one is of no use. */
export function restoreWeapon(player: PlayerState): void {
  const { previousWeapon, previousAmmo } = player;
  const usable = isWeaponKind(previousWeapon) && previousWeapon !== "transitioner" && previousAmmo !== 0;
  player.weapon = usable ? previousWeapon : "rifle";
  player.ammo = usable ? previousAmmo : weaponTable.rifle.ammo;
  player.transition = 0;
}

/** The hero is alive and the street runs at its own pace. */
export function isFighting(run: RunState): boolean {
  return run.phase === "playing" && run.player.hp > 0 && !run.divinePending;
}

/** The time that holds, fuses and ticks may count in one step: at most 0.1 s, and none of a bad step. */
export function ruleStep(dt: number): number {
  return Number.isFinite(dt) ? clampNumber(dt, 0, 0.1) : 0;
}

/** `Object.assign` for a stored record: a misspelt field or phase doesn't compile. */
export function amend<Target extends object>(record: Target, fields: Partial<Target>): void {
  Object.assign(record, fields);
}
