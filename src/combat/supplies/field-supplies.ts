import type { WrackfenGame } from "../../core/game";
import { type Point, planarDistance, pointAlong } from "../../core/geometry";
import { dailyRandom } from "../../core/progress/daily";
import { isFighting, type Pickup, type RunState } from "../../core/run-state";
import type { AccessGrid } from "../../core/street/access-grid";
import { isOnScreen } from "../../core/street/street-view";
import { type PickupKind, pickupDisplay, type WeaponKind, weaponTable } from "../../core/tables";
import { difficultyOf } from "../../core/waves/difficulty";
import { ammoHeld, holdWeapon, syncWeaponRack } from "../weapons/loadout";
import { canAddPickup, evictPickup, neededDrop } from "./pickups";
import {
  ammoWeapons,
  bossAmmoKinds,
  type HeavyAmmoKind,
  hasRoomFor,
  heavyAmmoKinds,
  isKindAmong,
  isLateStage,
  isLowOnHealth,
  isNeededAmmoPickup,
  isReliefStage,
  isShortOfHeavyAmmo,
  neededHeavyKinds,
  needsCell,
  needsHeavyAmmo,
  needsMedkit,
  needsMgCrate,
  needsShield,
  supplyClock,
} from "./supply-needs";
import { type DropZone, findSupplySpot, isSupplyReachable, type SpotSearch } from "./supply-spots";

/** The run times of the last deliveries; 0 means none yet. */
export interface FieldSupplies {
  weaponAt: number;
  medicalAt: number;
  cellAt: number;
  shieldAt?: number;
  rotation: number; // place in the heavy-ammunition rotation
}

interface SupplyLine extends DropZone {
  nextId: () => number;
}

type Cargo = Pick<Pickup, "kind" | "supplyAmmo" | "ammoSupply">;
type MovedClass = "recovery" | "weapon";

const directorConfig = {
  review: 3, // s between looks at the hero's needs
  viewHeight: 0.6, // m
  spareDistance: 9, // m from the hero, for a drop that is no emergency
  spentShield: 0.2, // share below which a lying shield is brought nearer
} as const;

// Different first bearings keep the items of one delivery apart.
const searches = {
  medkit: { radii: [5, 7, 9], offset: 0 },
  shield: { radii: [7, 9, 5], offset: 10 },
  heavyAmmo: { radii: [6, 8, 4], offset: 0 },
  cell: { radii: [6, 8, 4], offset: 6 },
  mgCrate: { radii: [7, 5, 9], offset: 0 },
  recovery: { radii: [5, 7, 9], offset: 0 },
  weapon: { radii: [5, 7, 9], offset: 8 },
  finaleMedkit: { radii: [7], offset: 0 },
  finaleWeapon: { radii: [9], offset: 6 },
} as const satisfies Record<string, SpotSearch>;

const lateAmmoRotation: readonly HeavyAmmoKind[] = ["plasma", "plasma", "rocket"];
const finaleConfig = { machinegun: 180, rocket: 8, spacing: 2 } as const; // rounds, rounds, m
const finaleWeapons: readonly WeaponKind[] = ["rocket", "plasma", "transitioner"];
const lightWeapons: readonly WeaponKind[] = ["rifle", "shotgun", "machinegun"];

function fieldSuppliesFor(run: RunState): FieldSupplies {
  const shieldClock = run.fieldSupplies ? run.time : 0;
  run.fieldSupplies ??= { weaponAt: 0, medicalAt: 0, cellAt: 0, rotation: 0 };
  if (run.district >= 1) run.fieldSupplies.shieldAt ??= shieldClock;
  return run.fieldSupplies;
}

function lying(run: RunState, kind: PickupKind): Pickup | undefined {
  return run.pickups.find((pickup) => pickup.kind === kind);
}

function liesInReach(run: RunState, zone: DropZone, kinds: readonly PickupKind[]): boolean {
  return run.pickups.some((pickup) => kinds.includes(pickup.kind) && isSupplyReachable(run, pickup, zone));
}

function unfilledHeavyKinds(run: RunState): HeavyAmmoKind[] {
  return neededHeavyKinds(run).filter((kind) => hasRoomFor(run, kind));
}

function movePickup(pickup: Pickup, spot: Point): void {
  pickup.x = spot.x;
  pickup.z = spot.z;
  pickup.age = 0;
}

/** Brings the one of its kind that lies somewhere, or else a new one if room can be made. */
function laySupply(run: RunState, cargo: Cargo, spot: Point, nextId: () => number): boolean {
  const stray = lying(run, cargo.kind);
  if (stray) {
    movePickup(stray, spot);
    return true;
  }
  run.pickups = evictPickup(run.pickups, cargo.kind, run.player);
  if (!canAddPickup(run.pickups, cargo.kind)) return false;
  run.pickups.push({ id: nextId(), ...cargo, ...spot, age: 0 });
  return true;
}

function stageSupply(run: RunState, cargo: Cargo, search: SpotSearch, line: SupplyLine): boolean {
  const spot = findSupplySpot(run, line, search);
  return spot !== undefined && laySupply(run, cargo, spot, line.nextId);
}

function nextHeavyKind(run: RunState, rotation: number): HeavyAmmoKind | undefined {
  const strays = run.pickups.filter((pickup) => isNeededAmmoPickup(run, pickup)).map((pickup) => pickup.kind);
  const stray =
    strays.find((kind) => isKindAmong(kind, bossAmmoKinds)) ?? strays.find((kind) => isKindAmong(kind, heavyAmmoKinds));
  if (stray) return stray;
  const order = isLateStage(run) ? lateAmmoRotation : heavyAmmoKinds;
  const unfilled = unfilledHeavyKinds(run);
  const queue = [...order.slice(rotation), ...order.slice(0, rotation)].filter((kind) => unfilled.includes(kind));
  const empty = isLateStage(run) ? undefined : queue.find((kind) => ammoHeld(run, kind) <= 0);
  return empty ?? queue.at(0);
}

// Due: the hero is short of it, its clock has run, and none lies within his reach.

function isMedkitDue(run: RunState, zone: DropZone): boolean {
  return needsMedkit(run) && !liesInReach(run, zone, ["health"]);
}

function isShieldDue(run: RunState, zone: DropZone): boolean {
  return needsShield(run) && !liesInReach(run, zone, ["shield"]);
}

function isHeavyAmmoDue(run: RunState, zone: DropZone): boolean {
  return needsHeavyAmmo(run) && !liesInReach(run, zone, unfilledHeavyKinds(run));
}

function isCellDue(run: RunState, zone: DropZone): boolean {
  return needsCell(run) && !liesInReach(run, zone, ["transitioner"]);
}

function needsSupplyReview(run: RunState, zone: DropZone): boolean {
  if (run.player.vehicle) return false;
  return isHeavyAmmoDue(run, zone) || isMedkitDue(run, zone) || isCellDue(run, zone) || isShieldDue(run, zone);
}

// Each of these lays its item when it is due, and answers what the toast calls it.

function placeMedkit(run: RunState, clocks: FieldSupplies, line: SupplyLine): string | undefined {
  if (!isMedkitDue(run, line) || !stageSupply(run, { kind: "health" }, searches.medkit, line)) return;
  clocks.medicalAt = run.time;
  return "MEDKIT";
}

function placeShield(run: RunState, clocks: FieldSupplies, line: SupplyLine): string | undefined {
  if (!isShieldDue(run, line) || !stageSupply(run, { kind: "shield" }, searches.shield, line)) return;
  clocks.shieldAt = run.time;
  return "SHIELD";
}

function placeHeavyAmmo(run: RunState, clocks: FieldSupplies, line: SupplyLine): string | undefined {
  const kind = isHeavyAmmoDue(run, line) && nextHeavyKind(run, clocks.rotation);
  if (!kind || !stageSupply(run, { kind, supplyAmmo: supplyClock.ammo[kind] }, searches.heavyAmmo, line)) return;
  const served = isLateStage(run) ? clocks.rotation : heavyAmmoKinds.indexOf(kind);
  clocks.rotation = (served + 1) % heavyAmmoKinds.length;
  clocks.weaponAt = run.time;
  return weaponTable[kind].short;
}

function placeCell(run: RunState, clocks: FieldSupplies, line: SupplyLine): string | undefined {
  if (!isCellDue(run, line) || !stageSupply(run, { kind: "transitioner", supplyAmmo: 1 }, searches.cell, line)) return;
  clocks.cellAt = run.time;
  return "1 DE-TRANSITIONER CELL";
}

function placeMgCrate(run: RunState, line: SupplyLine): string | undefined {
  if (!needsMgCrate(run) || liesInReach(run, line, ammoWeapons)) return;
  if (!stageSupply(run, { kind: "machinegun", ammoSupply: true }, searches.mgCrate, line)) return;
  run.ammoResupplyAt = run.time;
  return "MG AMMO";
}

/** Lays all that is due, and answers the items' names. */
function deliverSupplies(run: RunState, line: SupplyLine): string[] {
  if (run.player.vehicle) return [];
  const clocks = fieldSuppliesFor(run);
  const medkit = placeMedkit(run, clocks, line);
  const heavyAmmo = placeHeavyAmmo(run, clocks, line);
  const cell = placeCell(run, clocks, line);
  const shield = placeShield(run, clocks, line);
  const crate = heavyAmmo || cell ? undefined : placeMgCrate(run, line);
  return [medkit, shield, heavyAmmo, cell, crate].filter((item) => item !== undefined);
}

/** What the hero badly needs of a class, the most urgent first. */
function urgentKinds(run: RunState, movedClass: MovedClass): PickupKind[] {
  const kinds: PickupKind[] = [];
  if (movedClass === "recovery") {
    if (isLowOnHealth(run)) kinds.push("health");
    if (run.player.shield < directorConfig.spentShield * run.upgrades.shieldMax) kinds.push("shield");
  } else {
    if (run.player.cells === 0) kinds.push("transitioner");
    if (isShortOfHeavyAmmo(run)) kinds.push(...unfilledHeavyKinds(run));
  }
  return kinds;
}

/** Moves one badly needed item that lies out of reach to a safe spot, and answers it. */
function relocateSupply(run: RunState, zone: DropZone, movedClass: MovedClass): Pickup | undefined {
  if (run.player.vehicle || !isReliefStage(run)) return;
  for (const kind of urgentKinds(run, movedClass)) {
    const stray = lying(run, kind);
    if (!stray || liesInReach(run, zone, [kind])) continue;
    const spot = findSupplySpot(run, zone, searches[movedClass]);
    if (!spot) return;
    movePickup(stray, spot);
    return stray;
  }
}

function addReserve(run: RunState, kind: "machinegun" | "rocket"): number {
  const { player } = run;
  const rounds = Math.min(weaponTable[kind].ammo, Math.max(0, ammoHeld(run, kind)) + finaleConfig[kind]);
  syncWeaponRack(run)[kind] = rounds;
  if (player.weapon === kind) player.ammo = rounds;
  if (player.weapon === "transitioner" && player.previousWeapon === kind) player.previousAmmo = rounds;
  return rounds;
}

/** Tops up machine gun and rockets for the boss, and answers the new counts. */
export function grantBossReserves(run: RunState): { machinegun: number; rocket: number } {
  const { player } = run;
  const machinegun = addReserve(run, "machinegun");
  const rocket = addReserve(run, "rocket");
  if (!player.vehicle && lightWeapons.includes(player.weapon)) holdWeapon(run, "rocket", rocket);
  return { machinegun, rocket };
}

/** Lays a medkit for the boss fight and brings the best lying weapon near, off screen if it must be. */
export function stageFinaleAid(
  run: RunState,
  grid: AccessGrid,
  nextId: () => number,
  visible: (point: Point) => boolean,
): { kit: boolean; weapon?: WeaponKind } {
  const findSpot = (search: SpotSearch) =>
    findSupplySpot(run, { grid, visible }, search) ?? findSupplySpot(run, { grid, visible: () => true }, search);
  const kitSpot = findSpot(searches.finaleMedkit);
  const kit = kitSpot !== undefined && laySupply(run, { kind: "health" }, kitSpot, nextId);
  const weapon = finaleWeapons.find((kind) => lying(run, kind));
  const pickup = weapon && lying(run, weapon);
  const weaponSpot = findSpot(searches.finaleWeapon);
  if (!pickup || !weaponSpot) return { kit };
  if (!kitSpot || planarDistance(kitSpot, weaponSpot) > finaleConfig.spacing) movePickup(pickup, weaponSpot);
  return { kit, weapon };
}

function supplyLine(game: WrackfenGame): SupplyLine {
  return {
    grid: game.supplyAccess,
    nextId: () => game.nextId++,
    visible: ({ x, z }) => isOnScreen(game.graphics.camera, x, z, directorConfig.viewHeight),
  };
}

function relocateStrays(game: WrackfenGame): void {
  const zone = supplyLine(game);
  const moved = [relocateSupply(game.state, zone, "recovery"), relocateSupply(game.state, zone, "weapon")];
  const labels = moved.flatMap((pickup) => (pickup ? pickupDisplay(pickup.kind).label : []));
  game.supplyRelocationIn = labels.length > 0 ? supplyClock.relocationCooldown : directorConfig.review;
  if (labels.length === 0) return;
  game.ui.toast(`${labels.join(" + ")} / RECOVERY ROUTE MARKED`, 1);
  game.saveCheckpoint();
}

function dropSpare(game: WrackfenGame): void {
  const run = game.state;
  const kind = neededDrop(run, dailyRandom(run), false);
  if (!kind) return;
  const { x, z } = pointAlong(run.player, dailyRandom(run) * 2 * Math.PI, directorConfig.spareDistance);
  game.addPickup(kind, x, z);
}

function runDelivery(game: WrackfenGame): void {
  const run = game.state;
  const line = supplyLine(game);
  game.dropTimer = 0;
  game.supplyReviewIn = directorConfig.review;
  const items = deliverSupplies(run, line);
  if (items.length > 0) {
    game.ui.toast(`FIELD SUPPLIES / ${items.join(" + ")} / MARKED`);
    game.audio.notify();
    game.saveCheckpoint();
  }
  if (needsSupplyReview(run, line)) game.dropTimer = difficultyOf(run).resupply - directorConfig.review;
  else if (items.length === 0) dropSpare(game);
}

/** Delivers once a resupply interval, and sooner when a review finds something due. */
export function updateFieldSupplies(this: WrackfenGame, dt: number): void {
  const run = this.state;
  if (this.practice || !isFighting(run)) return;
  this.supplyRelocationIn -= dt;
  if (this.supplyRelocationIn <= 0) relocateStrays(this);

  const { resupply } = difficultyOf(run);
  this.supplyReviewIn -= dt;
  if (this.dropTimer < resupply && this.supplyReviewIn <= 0) {
    this.supplyReviewIn = directorConfig.review;
    if (needsSupplyReview(run, supplyLine(this))) this.dropTimer = resupply;
  }
  if (this.dropTimer >= resupply) runDelivery(this);
}
