import type { RunUpgrades } from "./run-state";
import { isKeyOf, isOneOf } from "./saves/fields";

// The kinds' names are stored in saves: renaming one breaks them.

type Table<Kind extends string, Row> = Readonly<Record<Kind, Readonly<Row>>>;

export const heroDisplayName = "Rovan";

// biome-ignore format: a list
export const weaponKinds = ["rifle", "shotgun", "machinegun", "plasma", "saber", "rocket", "axe", "sword", "mace", "chainsaw", "flamethrower", "transitioner"] as const;
export type WeaponKind = (typeof weaponKinds)[number];

export interface WeaponSpec {
  name: string;
  short: string;
  icon: string;
  color: string;
  damage: number; // per hit, before multipliers
  interval: number; // seconds between shots
  range: number;
  ammo: number; // a full magazine; -1 is unlimited
  melee: boolean;
  description?: string;
}

// biome-ignore format: one row a line
export const weaponTable: Table<WeaponKind, WeaponSpec> = {
  rifle: { name: "Assault rifle", short: "RIFLE", icon: "Crosshair", color: "#dce6df", damage: 36, interval: 0.15, range: 24, ammo: -1, melee: false },
  shotgun: { name: "Breach shotgun", short: "SHOTGUN", icon: "Split", color: "#fac66c", damage: 32, interval: 0.45, range: 20, ammo: 60, melee: false },
  machinegun: { name: "Machine gun", short: "MACHINE GUN", icon: "Crosshair", color: "#f0d65a", damage: 42, interval: 0.065, range: 27, ammo: 360, melee: false },
  plasma: { name: "Plasma repeater", short: "PLASMA", icon: "Zap", color: "#6edafa", damage: 80, interval: 0.1, range: 30, ammo: 240, melee: false },
  saber: { name: "Vobb light saber", short: "LIGHT SABER", icon: "Sword", color: "#89f5ff", damage: 950, interval: 0.38, range: 5.2, ammo: 48, melee: true, description: "A depleted plasma core ignites a sweeping energy blade. 950 damage per cut; slices through front armor. 48 finite strikes. Collect plasma to recharge the repeater." },
  rocket: { name: "Judgment rocket launcher", short: "ROCKET LAUNCHER", icon: "Rocket", color: "#f29279", damage: 840, interval: 0.7, range: 30, ammo: 24, melee: false },
  axe: { name: "Cleaver axe", short: "AXE", icon: "Axe", color: "#e8a77b", damage: 100, interval: 0.65, range: 3.7, ammo: 70, melee: true },
  sword: { name: "Arc blade", short: "SWORD", icon: "Sword", color: "#d8e6e5", damage: 65, interval: 0.22, range: 4, ammo: 150, melee: true },
  mace: { name: "Shock mace", short: "MACE", icon: "Hammer", color: "#c5abe9", damage: 130, interval: 0.75, range: 4.3, ammo: 65, melee: true },
  chainsaw: { name: "Ripper chainsaw", short: "CHAINSAW", icon: "Slice", color: "#f2b04a", damage: 50, interval: 0.07, range: 3.6, ammo: 300, melee: true },
  flamethrower: { name: "Flamethrower", short: "FLAMETHROWER", icon: "Flame", color: "#f78857", damage: 15, interval: 0.065, range: 9, ammo: 350, melee: false },
  transitioner: { name: "5-speed de-transitioner", short: "DE-TRANSITIONER", icon: "Zap", color: "#77f4d0", damage: 85, interval: 0.25, range: 28, ammo: 3, melee: false, description: "At full charge, fifth gear unleashes full de-transition: kills the infected and neutralizes the Dem-T Virus in their remains, preventing further transmission." },
};

export const transitionerGearNames = ["HAMMER", "SHREDDER", "RAIL", "CHAIN STORM", "FULL DE-TRANSITION"] as const;

export function isWeaponKind(value: unknown): value is WeaponKind {
  return isKeyOf(value, weaponTable);
}

// biome-ignore format: a list
export const enemyKinds = ["walker", "runner", "armored", "spitter", "brute", "cycler", "charger", "oskid", "howler", "founder", "boss"] as const;
export type EnemyKind = (typeof enemyKinds)[number];

export interface EnemyKindSpec {
  hp: number;
  speed: number; // m/s
  size: number; // body scale
  damage: number; // per blow; its touch costs a multiple of it each second
  skin: number;
  shirt: number;
  score: number;
}

/** "founder" is the Warden, "boss" the district's Cycler, "cycler" the lesser Mini Cycler. */
export const enemyKindTable: Table<EnemyKind, EnemyKindSpec> = {
  walker: { hp: 68, speed: 2.1, size: 1, damage: 10, skin: 0x99aa6d, shirt: 0x697c6e, score: 10 },
  runner: { hp: 44, speed: 4.7, size: 0.88, damage: 8, skin: 0xb4b878, shirt: 0x9c6a58, score: 15 },
  armored: { hp: 400, speed: 1.7, size: 1.3, damage: 17, skin: 0x83936d, shirt: 0x455766, score: 45 },
  spitter: { hp: 200, speed: 1.65, size: 1.2, damage: 24, skin: 0xb2be55, shirt: 0x827f55, score: 40 },
  brute: { hp: 1200, speed: 1.55, size: 2.1, damage: 32, skin: 0x829460, shirt: 0x815b64, score: 150 },
  cycler: { hp: 950, speed: 1.9, size: 1.85, damage: 29, skin: 0x96977a, shirt: 0x5e6964, score: 125 },
  charger: { hp: 850, speed: 2.5, size: 1.65, damage: 30, skin: 0x92857b, shirt: 0x55413c, score: 110 },
  oskid: { hp: 1150, speed: 1.85, size: 1.7, damage: 34, skin: 0xa48b78, shirt: 0x783d43, score: 180 },
  howler: { hp: 650, speed: 1.85, size: 1.35, damage: 15, skin: 0x9b8c85, shirt: 0x51474d, score: 100 },
  founder: { hp: 2600, speed: 1.7, size: 1.3, damage: 26, skin: 0xa7aaa0, shirt: 0x20252b, score: 1500 },
  boss: { hp: 10000, speed: 1.5, size: 3.3, damage: 45, skin: 0x879957, shirt: 0x6a525d, score: 2500 },
};

const heavyKinds: ReadonlySet<EnemyKind> = new Set(["boss", "brute", "cycler", "charger", "armored", "oskid"]);

export function isEnemyKind(value: unknown): value is EnemyKind {
  return isKeyOf(value, enemyKindTable);
}

/** Alive, and not the Warden. */
export function isHostile(enemy: { kind: EnemyKind; hp?: number }): boolean {
  return enemy.kind !== "founder" && (enemy.hp === undefined || enemy.hp > 0);
}

export function isHeavy(kind: EnemyKind): boolean {
  return heavyKinds.has(kind);
}

/** The horde's rank and file: any number may come at once, and noise draws them away. */
export function isCommonKind(kind: EnemyKind): boolean {
  return kind === "walker" || kind === "runner";
}

const ponyCars = ["mustang", "darkhorse", "bullitt"] as const;
const classicGarageVehicles = ["motorcycle", "chevelle", "corvette", "caddy"] as const;

/** The vehicles with a model, footprint and boost speed of their own. */
const garageVehicles = [...ponyCars, "r8", ...classicGarageVehicles] as const;
export type GarageVehicleKind = (typeof garageVehicles)[number];

export const vehicleKinds = ["car", "tank", "mech", ...garageVehicles] as const;
export type VehicleKind = (typeof vehicleKinds)[number];

export interface VehicleSpec {
  name: string;
  armor: number; // the motorcycle's real armour comes from its blessing
  duration: number; // seconds of power per ride
  speed: number; // m/s
  boostSpeed: number;
  range: number; // of its guns
  ramDps: number;
  road: boolean; // steers like a car
  detail: string;
}

// biome-ignore format: one row a line
export const vehicleTable: Table<VehicleKind, VehicleSpec> = {
  car: { name: "Armored Interceptor", armor: 260, duration: 35, speed: 11, boostSpeed: 19, range: 26, ramDps: 1400, road: true, detail: "ARMORED / AUTOCANNON" },
  tank: { name: "Battle Tank", armor: 900, duration: 35, speed: 3.8, boostSpeed: 19, range: 25, ramDps: 0, road: false, detail: "HEAVY / EXPLOSIVE SHELLS" },
  mech: { name: "Exo Assault Suit", armor: 680, duration: 35, speed: 5.5, boostSpeed: 19, range: 26, ramDps: 0, road: false, detail: "EXO / RAPID FIRE" },
  mustang: { name: "Black Mustang", armor: 600, duration: 50, speed: 12.5, boostSpeed: 22, range: 18, ramDps: 2300, road: true, detail: "BLACK / BREACH CANNONS" },
  darkhorse: { name: "2015 Mustang / Dark Horse", armor: 600, duration: 50, speed: 12.5, boostSpeed: 22, range: 18, ramDps: 2300, road: true, detail: "WHITE / DARK HORSE CUSTOM / BREACH CANNONS" },
  bullitt: { name: "2010 Mustang / Bullitt", armor: 600, duration: 50, speed: 12.5, boostSpeed: 22, range: 18, ramDps: 2300, road: true, detail: "HIGHLAND GREEN / BULLITT CUSTOM / BREACH CANNONS" },
  r8: { name: "Audi R8 Carbon", armor: 420, duration: 45, speed: 15, boostSpeed: 27, range: 29, ramDps: 1100, road: true, detail: "WHITE CARBON / TWIN PULSE" },
  motorcycle: { name: "Emberwake / Blessed Ride", armor: 960, duration: 55, speed: 16.5, boostSpeed: 28, range: 28, ramDps: 600, road: true, detail: "BLESSED BY GOD / LIGHT RAYS + HOLY CHAIN + DIVINE RESCUE" },
  chevelle: { name: "1970 Chevelle Reborn", armor: 720, duration: 55, speed: 11.5, boostSpeed: 21, range: 20, ramDps: 2500, road: true, detail: "RESTOMOD / TWIN SCATTERGUNS" },
  corvette: { name: "1972 Corvette Stingray", armor: 380, duration: 50, speed: 15.5, boostSpeed: 27.5, range: 30, ramDps: 1050, road: true, detail: "C3 / PIERCING LANCE" },
  caddy: { name: "1960s Caddy", armor: 820, duration: 50, speed: 9.8, boostSpeed: 17.5, range: 24, ramDps: 2600, road: true, detail: "CLASSIC CRUISER / TWIN AUTOCANNONS" },
};

export interface VehicleFootprint {
  readonly halfWidth: number;
  readonly halfLength: number;
}

const usualFootprint: VehicleFootprint = { halfWidth: 1.12, halfLength: 2.3 };
const ownFootprints: Partial<Record<VehicleKind, VehicleFootprint>> = {
  motorcycle: { halfWidth: 0.48, halfLength: 1.46 },
  chevelle: { halfWidth: 1.16, halfLength: 2.55 },
  corvette: { halfWidth: 1.12, halfLength: 2.42 },
  caddy: { halfWidth: 1.28, halfLength: 3.08 },
};

export function vehicleFootprint(kind: VehicleKind): VehicleFootprint {
  return ownFootprints[kind] ?? usualFootprint;
}

export function isVehicleKind(value: unknown): value is VehicleKind {
  return isKeyOf(value, vehicleTable);
}

export function isPonyCar(value: unknown): value is (typeof ponyCars)[number] {
  return isOneOf(value, ponyCars);
}

export function isGarageVehicle(value: unknown): value is GarageVehicleKind {
  return isOneOf(value, garageVehicles);
}

export function isClassicGarageVehicle(value: unknown): value is (typeof classicGarageVehicles)[number] {
  return isOneOf(value, classicGarageVehicles);
}

export const supplyKinds = ["health", "shield", "grenade", "bomb", "helicopter", "plane"] as const;
export type SupplyKind = (typeof supplyKinds)[number];
export type PickupKind = WeaponKind | SupplyKind | VehicleKind;

export interface PickupKindSpec {
  label: string;
  icon: string;
  color: string;
}

export const pickupKindTable: Table<SupplyKind | VehicleKind, PickupKindSpec> = {
  health: { label: "MEDKIT", icon: "HeartPulse", color: "#f57676" },
  shield: { label: "SHIELD", icon: "Shield", color: "#72d9ee" },
  grenade: { label: "GRENADES", icon: "CircleDashed", color: "#e6d367" },
  bomb: { label: "BOMB", icon: "Bomb", color: "#f3ab65" },
  helicopter: { label: "GUNSHIP", icon: "Radar", color: "#abd9d5" },
  plane: { label: "AIR STRIKE", icon: "Plane", color: "#c8d6ef" },
  car: { label: "INTERCEPTOR", icon: "CarFront", color: "#e2bb59" },
  mustang: { label: "BLACK MUSTANG", icon: "CarFront", color: "#e9b36c" },
  darkhorse: { label: "WHITE DARK HORSE / 2015", icon: "CarFront", color: "#e7edf0" },
  bullitt: { label: "GREEN BULLITT / 2010", icon: "CarFront", color: "#83b392" },
  r8: { label: "AUDI R8 CARBON", icon: "CarFront", color: "#ace9f7" },
  motorcycle: { label: "BLESSED MOTORCYCLE", icon: "Bike", color: "#fff1b8" },
  chevelle: { label: "1970 CHEVELLE", icon: "CarFront", color: "#ed9c99" },
  corvette: { label: "1972 CORVETTE", icon: "CarFront", color: "#efd989" },
  caddy: { label: "1960s CADDY", icon: "CarFront", color: "#8edbd1" },
  tank: { label: "BATTLE TANK", icon: "ShieldHalf", color: "#acd285" },
  mech: { label: "EXO SUIT", icon: "Bot", color: "#80e2d4" },
};

export function isPickupKind(value: unknown): value is PickupKind {
  return isWeaponKind(value) || isKeyOf(value, pickupKindTable);
}

export function pickupDisplay(kind: PickupKind): Readonly<PickupKindSpec>;
export function pickupDisplay(kind: string): Readonly<PickupKindSpec> | undefined;
export function pickupDisplay(kind: string): Readonly<PickupKindSpec> | undefined {
  if (!isPickupKind(kind)) return;
  if (!isWeaponKind(kind)) return pickupKindTable[kind];
  const { short, icon, color } = weaponTable[kind];
  return { label: short, icon, color };
}

export const districts = { riverside: 0, ironworks: 1, blackwater: 2, portDover: 3, turkeyPoint: 4 } as const;

export interface DistrictSpec {
  readonly name: string;
  readonly label: string;
  readonly color: string;
  readonly quotas: readonly number[]; // kills that clear each wave, not cumulative
}

export const districtTable: readonly DistrictSpec[] = [
  { name: "Riverside", label: "RESIDENTIAL QUARANTINE", color: "#bbdfbd", quotas: [95, 150, 225, 300, 420] },
  { name: "Ironworks", label: "INDUSTRIAL EXCLUSION ZONE", color: "#e5bd77", quotas: [140, 210, 290, 380, 500] },
  { name: "Blackwater", label: "MILITARY CONTAINMENT", color: "#a8cadb", quotas: [190, 270, 360, 460, 600] },
  { name: "Port Dover", label: "HARBOR EVACUATION", color: "#b9d8d1", quotas: [170, 240, 320, 420, 550] },
  { name: "Turkey Point", label: "LAKESHORE REFUGE", color: "#d8d2ab", quotas: [180, 250, 335, 440, 570] },
];

export const lastDistrict = districtTable.length - 1;
export const lastWave = 4; // an index: the player sees wave 5

/** The row of a table by district, wave or gear; an index beyond either end gives that end's row. */
export function rowAt<Row>(rows: readonly Row[], index: number): Row {
  return rows[Math.max(0, Math.min(index, rows.length - 1))];
}

/** A table's rows in their written order, each with its key. */
export function rowsOf<Key extends string, Row>(table: Readonly<Record<Key, Row>>): [Key, Row][] {
  const rows: [Key, Row][] = [];
  for (const key in table) rows.push([key, table[key]]);
  return rows;
}

export function districtSpec(district: number): DistrictSpec {
  return rowAt(districtTable, district);
}

export const baseUpgrades: Readonly<RunUpgrades> = {
  damage: 1,
  fireRate: 1,
  speed: 1,
  maxHp: 100,
  shieldMax: 75,
  magnet: 1.6,
  regen: 0,
};

export type PowerUpId = "damage" | "fireRate" | "shield" | "health" | "speed" | "transitioner" | "air" | "regen";

export interface PowerUpChoice {
  id: PowerUpId;
  title: string;
  text: string;
  icon: string;
  color: string;
}

export const powerUpChoices: readonly Readonly<PowerUpChoice>[] = [
  { id: "damage", title: "HARD HITTER", text: "+25% weapon damage", icon: "Crosshair", color: "#f4cf68" },
  { id: "fireRate", title: "RAPID FIRE", text: "+20% fire rate", icon: "ChevronsRight", color: "#edd176" },
  { id: "shield", title: "IRON SHIELD", text: "+35 shield capacity", icon: "Shield", color: "#71dceb" },
  { id: "health", title: "SECOND WIND", text: "+30 health capacity", icon: "HeartPulse", color: "#f19191" },
  { id: "speed", title: "LIGHT FOOTED", text: "+12% movement speed", icon: "Footprints", color: "#addbad" },
  { id: "transitioner", title: "5-SPEED", text: "+2 de-transitioner cells", icon: "Zap", color: "#74efd0" },
  { id: "air", title: "AIR SUPERIORITY", text: "+1 gunship, +1 air strike", icon: "Plane", color: "#bccbe9" },
  { id: "regen", title: "FIELD MEDIC", text: "Recover 1 HP per second", icon: "Activity", color: "#dd9daa" },
];
