import type { Allies } from "../combat/allies/allies";
import { forgetDamageLog } from "../combat/hero/hurt";
import { syncWeaponRack } from "../combat/weapons/loadout";
import { spendCell } from "../combat/weapons/transitioner";
import { type Point, planarDistance } from "../core/geometry";
import { type PlayerState, type RunState, type RunUpgrades, restoreWeapon, type WeaponRack } from "../core/run-state";
import { districts, type EnemyKind, enemyKindTable } from "../core/tables";
import { queueBrotherLine } from "../missions/rescues/brotherhood";
import type { RadioLineId } from "../radio/catalogue";
import { distance3, type InteriorPoint, interiorExit, rifleCasePoint, storey } from "./plan";

export interface InteriorEnemy {
  id: number;
  kind: EnemyKind;
  x: number;
  z: number;
  height: number; // of the floor under it
  angle: number;
  hp: number;
  maxHp: number;
  hit: number; // seconds of hit flash left
  attack: number; // seconds until it may strike again
  seed: number;
  awake: boolean;
  fall: number; // seconds since its death
  sector?: true; // down in the street, shot from the roof
  stagger?: number; // seconds left
  strike?: number; // seconds of wind-up left
}

export interface InteriorItem extends InteriorPoint {
  id: number;
  kind: "tool" | "health" | "shield" | "sniper" | "ammo";
  taken: boolean;
}

export const projectileKinds = ["grenade", "rocket", "plasma"] as const;

export interface InteriorProjectile extends InteriorPoint {
  vx: number;
  vy: number;
  vz: number;
  age: number; // seconds
  kind: (typeof projectileKinds)[number];
}

export const maxProjectiles = 24; // in flight at once

export interface InteriorMine extends InteriorPoint {
  armed: number; // seconds since it was placed
}

/** Everything inside the building; its own point is the hero's feet. */
export interface InteriorState extends InteriorPoint {
  yaw: number; // 0 looks towards -z
  pitch: number;
  clock: number; // seconds played inside
  objective: number; // index of the current step
  work: number; // seconds held on that step
  secured: boolean;
  scope: boolean;
  sniperAmmo: number;
  clip: number;
  reload: number; // seconds left
  cooldown: number; // seconds left
  invulnerable: number; // seconds left
  enemies: InteriorEnemy[];
  items: InteriorItem[];
  projectiles: InteriorProjectile[];
  mines: InteriorMine[];
  patient: InteriorPoint;
  joined: boolean;
  kills: number;
  shots: number;
  wave: number; // 1 once the stair runner has been sent
  failed: boolean;
  hint: string;
  personal?: true; // the brothers' lab
  powered?: boolean;
  crossing?: number; // 0..1 of the brothers' way below the roof
}

/** What a failed attempt is rolled back to. */
export interface BreachCheckpoint {
  interior: InteriorState;
  player: PlayerState;
  rack?: WeaponRack;
  upgrades?: RunUpgrades;
  killMilestones?: RunState["killMilestones"];
  plasmaCoreSpent?: boolean;
  allies?: Allies;
  kills: number;
  waveKills: number;
  score: number;
}

/** The district's building operation. */
export interface BreachRecord {
  version: 1;
  district: number;
  phase: "available" | "inside" | "complete";
  door: Point; // on the street
  interior?: InteriorState;
  checkpoint?: BreachCheckpoint;
  rewarded?: true;
}

export interface BuildingTarget {
  name: string;
  subtitle: string;
  goal: string; // the title of a single objective; `interiorObjective` names those of a building with several
  color: number;
  reply: RadioLineId; // said when the hero is back on the street
}

// biome-ignore format: one row a district
export const buildingTargets: readonly BuildingTarget[] = [
  { name: "Vobb's Hardware", subtitle: "RIVERSIDE / STOCKROOM RESCUE", goal: "Reach Emrick in the upstairs stockroom", color: 0x7ccdb2, reply: "survivor-following" },
  { name: "Ironworks Control", subtitle: "IRONWORKS / HIS MAKER'S TRANSMITTER", goal: "Recover the transmitter from the control room", color: 0xeac478, reply: "archive-carried" },
  { name: "Blackwater Field Lab", subtitle: "BLACKWATER / PROTOTYPE", goal: "Prepare Dakko's three treatment cycles", color: 0x73cce4, reply: "maker-prototype" },
  { name: "Harbour Listening Station", subtitle: "PORT DOVER / SHORE TRANSMISSION", goal: "Cover the boat crew from the rooftop", color: 0x91c5d4, reply: "maker-shore" },
  { name: "The Maker's Lodge", subtitle: "TURKEY POINT / COMMAND NETWORK", goal: "Disable three command circuits", color: 0xc6dfa0, reply: "wobbin-maker" },
];

export const entryConfig = { reach: 3, shelter: 2 } as const; // m from the door; s
/** How near to the exit the hero must be, and Emrick to him. */
export const exitConfig = { reach: 2.5, escort: 4 } as const; // m
const seedStep = 0.618;

interface Placement {
  id: number;
  kind: EnemyKind;
  x: number;
  z: number;
  height?: number;
}

const residents: readonly Placement[] = [
  { id: 1, kind: "walker", x: -8, z: 6 },
  { id: 2, kind: "runner", x: 2, z: 3 },
  { id: 3, kind: "walker", x: -7, z: -7 },
  { id: 4, kind: "walker", x: 3, z: -9 },
  { id: 5, kind: "runner", x: -6, z: 5, height: storey },
  { id: 6, kind: "walker", x: 2, z: 2, height: storey },
  { id: 7, kind: "armored", x: -6, z: -9, height: storey },
  { id: 8, kind: "runner", x: 3, z: -9, height: storey },
];

/** From the third district on. */
const reinforcements: readonly Placement[] = [
  { id: 9, kind: "armored", x: -7, z: -9 },
  { id: 10, kind: "runner", x: 3, z: 8, height: storey },
];

/** Down in the street, in sight of the roof. */
const streetTargets: readonly Placement[] = Array.from({ length: 6 }, (_, index) => ({
  id: 40 + index,
  kind: index === 5 ? "armored" : "walker",
  x: -8 + 3.2 * index,
  z: index % 2 === 0 ? -31 : -35,
}));

/** The kind that each case's number stands for. */
export const itemKinds: readonly InteriorItem["kind"][] = ["tool", "health", "shield", "sniper", "ammo"];

const casePoints: readonly Readonly<InteriorPoint>[] = [
  { x: -8, y: 0, z: 3 },
  { x: 3, y: 0, z: -8 },
  { x: 3, y: storey, z: 6 },
  rifleCasePoint,
  { x: -8, y: storey, z: -9 },
];
/** The lab keeps a cabinet where the medical case stands elsewhere. */
const labMedicalCase: Readonly<InteriorPoint> = { x: 3.2, y: 0, z: -6.7 };

export function createBreach(district: number, door: Point): BreachRecord {
  return { version: 1, district, phase: "available", door: { x: door.x, z: door.z } };
}

const asleep = { angle: 0, hit: 0, attack: 0, awake: false, fall: 0 } as const;

export function createInteriorEnemy(
  id: number,
  kind: EnemyKind,
  x: number,
  z: number,
  height = 0,
  sector = false,
): InteriorEnemy {
  const { hp } = enemyKindTable[kind];
  const seed = (id * seedStep) % 1;
  const enemy: InteriorEnemy = { ...asleep, id, kind, x, z, height, hp, maxHp: hp, seed };
  return sector ? { ...enemy, sector } : enemy;
}

function placeEnemies(district: number): InteriorEnemy[] {
  const place = (sector: boolean) => (spot: Placement) => {
    const kind = district === districts.riverside && spot.kind === "armored" ? "walker" : spot.kind;
    return createInteriorEnemy(spot.id, kind, spot.x, spot.z, spot.height, sector);
  };
  const inside = district < districts.blackwater ? residents : [...residents, ...reinforcements];
  return [...inside.map(place(false)), ...streetTargets.map(place(true))];
}

function placeItems(district: number): InteriorItem[] {
  return itemKinds.map((kind, index) => {
    const point = district === districts.blackwater && kind === "health" ? labMedicalCase : casePoints[index];
    return { id: index + 1, kind, ...point, taken: false };
  });
}

/** A fresh building; `brothers` makes Blackwater's the lab that Corrick and Dakko cross to. */
export function createInterior(district: number, brothers: boolean): InteriorState {
  const interior: InteriorState = {
    ...interiorExit,
    yaw: 0,
    pitch: 0,
    clock: 0,
    objective: 0,
    work: 0,
    secured: false,
    scope: false,
    sniperAmmo: 0,
    clip: 30,
    reload: 0,
    cooldown: 0,
    invulnerable: entryConfig.shelter,
    enemies: placeEnemies(district),
    items: placeItems(district),
    projectiles: [],
    mines: [],
    patient: { x: -7, y: storey, z: -4.7 },
    joined: false,
    kills: 0,
    shots: 0,
    wave: 0,
    failed: false,
    hint: "",
  };
  return brothers && district === districts.blackwater
    ? { ...interior, personal: true, powered: false, crossing: 0 }
    : interior;
}

/** The de-transitioner stays outside, and breaking off its charge has its price. */
function layDownTransitioner({ player }: RunState): void {
  if (player.weapon !== "transitioner") return;
  if (player.transition > 0) spendCell(player);
  restoreWeapon(player);
}

function stowReserve(run: RunState): void {
  const rack = syncWeaponRack(run);
  const { secondaryWeapon, secondaryAmmo = 0 } = run.runtime ?? {};
  if (secondaryWeapon && secondaryAmmo > 0) rack[secondaryWeapon] ??= secondaryAmmo;
}

export function canEnterBuilding(run: RunState): boolean {
  const { breach, player } = run;
  if (breach?.phase !== "available" || run.phase !== "playing" || run.divinePending) return false;
  return player.hp > 0 && !player.vehicle && planarDistance(player, breach.door) < entryConfig.reach;
}

/** Takes the hero from the street into the building; false, and nothing changed, when he can't go in. */
export function enterBreach(run: RunState): boolean {
  const { breach, player } = run;
  if (!breach || !canEnterBuilding(run)) return false;
  layDownTransitioner(run);
  player.previousWeapon = player.weapon;
  if (!breach.interior) {
    const brothers = run.brotherhood !== undefined;
    breach.interior = createInterior(run.district, brothers);
    stowReserve(run);
    if (breach.interior.personal) queueBrotherLine(run, "brother-lab-enter");
  }
  breach.interior.scope = false; // he may come back with another weapon in hand
  saveBreachCheckpoint(run); // at every entry, or a retry would take back what was won in the street
  breach.phase = "inside";
  return true;
}

/** Keeps the run as it is now for a retry. */
export function saveBreachCheckpoint(run: RunState): void {
  const { breach, player, weaponRack, upgrades, killMilestones, plasmaCoreSpent, allies } = run;
  if (!breach?.interior) return;
  const { kills, waveKills, score } = run;
  breach.checkpoint = structuredClone({
    interior: breach.interior,
    player: { ...player, hp: Math.max(1, player.hp) }, // less than one point would bar the run from being stored
    rack: weaponRack ?? {},
    upgrades,
    ...(killMilestones && { killMilestones }),
    ...(plasmaCoreSpent && { plasmaCoreSpent }),
    ...(allies && { allies }),
    kills,
    waveKills,
    score,
  });
}

/** Rolls a failed attempt back to its checkpoint. */
export function retryBreach(run: RunState): boolean {
  const { breach } = run;
  if (!breach?.checkpoint || !breach.interior?.failed) return false;
  const { interior, rack, upgrades, allies, ...kept } = structuredClone(breach.checkpoint);
  breach.interior = { ...interior, failed: false, invulnerable: entryConfig.shelter };
  breach.phase = "inside";
  Object.assign(run, { killMilestones: undefined, plasmaCoreSpent: undefined }, kept);
  if (rack) run.weaponRack = rack;
  if (upgrades) run.upgrades = upgrades;
  if (allies) run.allies = allies;
  forgetDamageLog(run);
  return true;
}

/** Leaves with the objective secured; false while something or somebody is still missing at the exit. */
export function completeBuilding({ breach, district }: RunState): boolean {
  const interior = breach?.interior;
  if (!interior || breach.phase !== "inside" || !interior.secured || interior.failed) return false;
  if (distance3(interior, interiorExit) > exitConfig.reach) return false;
  if (district === districts.riverside && distance3(interior, interior.patient) > exitConfig.escort) return false;
  breach.phase = "complete";
  return true;
}
