import { isValidAllies } from "../combat/allies/allies";
import { isValidMilestones } from "../combat/supplies/milestones";
import {
  haveOwnIds,
  isAbsentOr,
  isBoolean,
  isId,
  isIntegerIn,
  isKeyOf,
  isListOf,
  isNumberIn,
  isOneOf,
  isPointWithin,
  isRecord,
} from "../core/saves/fields";
import { districts, isEnemyKind, isWeaponKind, weaponTable } from "../core/tables";
import { type BreachRecord, type InteriorItem, itemKinds, maxProjectiles, projectileKinds } from "./record";

const stored = {
  door: 40, // m from the street's centre
  street: 45,
  inside: 50, // m from the building's centre
  height: 4.3, // m
  flight: 12,
  heading: 1e9,
  amount: 1e6,
  stock: 1e7,
  score: 1e10,
} as const;

const counters = ["sniperAmmo", "clip", "reload", "cooldown", "invulnerable", "kills", "shots", "wave"] as const;
const flags = ["secured", "scope", "joined", "failed"] as const;
const stocks = ["cells", "grenade", "bombs", "helicopters", "planes"] as const;
const timers = ["transition", "transitionCooldown", "dodge"] as const;
const upgrades = ["damage", "fireRate", "speed", "maxHp", "shieldMax", "magnet", "regen"] as const;
const streetOnly = ["intent", "order", "aftershock", "suppression"] as const;

function isPlace(value: unknown, top: number = stored.height): value is Record<string, unknown> {
  return isRecord(value) && isPointWithin(value, stored.inside) && isNumberIn(value.y, 0, top);
}

function isHeading(value: unknown): boolean {
  return isNumberIn(value, -stored.heading, stored.heading);
}

function isInteriorEnemy(value: unknown): boolean {
  if (!isRecord(value) || !isEnemyKind(value.kind) || isOneOf(value.kind, ["founder", "boss"])) return false;
  return (
    isId(value.id) &&
    isPointWithin(value, stored.inside) &&
    isNumberIn(value.height, 0, stored.height) &&
    isNumberIn(value.maxHp, 1, 1e4) &&
    isNumberIn(value.hp, 0, Number(value.maxHp)) &&
    isNumberIn(value.attack, 0, 5) &&
    isNumberIn(value.hit, 0, 1) &&
    isHeading(value.angle) &&
    isNumberIn(value.seed, 0, 1) &&
    isNumberIn(value.fall, 0, 10) &&
    isBoolean(value.awake) &&
    isAbsentOr(value.sector, (sector) => sector === true) &&
    isAbsentOr(value.stagger, (seconds) => isNumberIn(seconds, 0, 10)) &&
    isAbsentOr(value.strike, (seconds) => isNumberIn(seconds, 0, 0.3)) &&
    streetOnly.every((field) => value[field] === undefined)
  );
}

function isItem(value: unknown): value is InteriorItem {
  return (
    isPlace(value) &&
    isIntegerIn(value.id, 1, itemKinds.length) &&
    value.kind === itemKinds[Number(value.id) - 1] &&
    isBoolean(value.taken)
  );
}

function isProjectile(value: unknown): boolean {
  return (
    isPlace(value, stored.flight) &&
    isOneOf(value.kind, projectileKinds) &&
    [value.vx, value.vy, value.vz].every((speed) => isNumberIn(speed, -100, 100)) &&
    isNumberIn(value.age, 0, 8)
  );
}

function isMine(value: unknown): boolean {
  return isPlace(value) && isNumberIn(value.armed, 0, 5);
}

function fitsLab({ personal, powered, crossing }: Record<string, unknown>, district: number): boolean {
  const inLab = personal === true;
  return (
    isAbsentOr(personal, () => inLab && district === districts.blackwater) &&
    isAbsentOr(powered, (flag) => inLab && isBoolean(flag)) &&
    isAbsentOr(crossing, (share) => inLab && isNumberIn(share, 0, 1))
  );
}

function isInterior(value: unknown, district: number): value is Record<string, unknown> {
  return (
    isPlace(value) &&
    fitsLab(value, district) &&
    isHeading(value.yaw) &&
    isNumberIn(value.pitch, -1.4, 1.4) &&
    isNumberIn(value.clock, 0, 1e8) &&
    isIntegerIn(value.objective, 0, value.personal ? 4 : 3) &&
    isNumberIn(value.work, 0, 4) &&
    flags.every((flag) => isBoolean(value[flag])) &&
    typeof value.hint === "string" &&
    value.hint.length <= 180 &&
    counters.every((counter) => isNumberIn(value[counter], 0, stored.amount)) &&
    isListOf(value.enemies, 32, isInteriorEnemy) &&
    haveOwnIds(value.enemies) &&
    isListOf(value.items, itemKinds.length, isItem) &&
    haveOwnIds(value.items) &&
    Array.isArray(value.items) &&
    value.items.length === itemKinds.length &&
    isListOf(value.projectiles, maxProjectiles, isProjectile) &&
    isListOf(value.mines, 4, isMine) &&
    isPlace(value.patient)
  );
}

function isHeroOnFoot(hero: unknown): boolean {
  return (
    isRecord(hero) &&
    hero.vehicle === null &&
    isPointWithin(hero, stored.street) &&
    isHeading(hero.angle) &&
    isNumberIn(hero.hp, 1, 1000) &&
    isNumberIn(hero.shield, 0, 1000) &&
    isWeaponKind(hero.weapon) &&
    isWeaponKind(hero.previousWeapon) &&
    isNumberIn(hero.ammo, -1, stored.stock) &&
    isNumberIn(hero.previousAmmo, -1, stored.stock) &&
    stocks.every((stock) => isIntegerIn(hero[stock], 0, stored.stock)) &&
    timers.every((timer) => isNumberIn(hero[timer], 0, stored.stock))
  );
}

function isRack(rack: unknown): boolean {
  if (!isRecord(rack)) return false;
  return Object.entries(rack).every(
    ([kind, ammo]) => isKeyOf(kind, weaponTable) && isIntegerIn(ammo, -1, stored.stock),
  );
}

function isCheckpoint(value: unknown, district: number): boolean {
  if (!isRecord(value)) return false;
  const { interior, kills } = value;
  return (
    isInterior(interior, district) &&
    interior.failed === false &&
    isHeroOnFoot(value.player) &&
    [kills, value.waveKills, value.score].every((count) => isNumberIn(count, 0, stored.score)) &&
    isAbsentOr(value.rack, isRack) &&
    isAbsentOr(value.allies, isValidAllies) &&
    isAbsentOr(
      value.upgrades,
      (levels) => isRecord(levels) && upgrades.every((upgrade) => isNumberIn(levels[upgrade], 0, 1e4)),
    ) &&
    isAbsentOr(value.killMilestones, (list) => isValidMilestones(list, Number(kills))) &&
    isAbsentOr(value.plasmaCoreSpent, isBoolean)
  );
}

/** One broken field refuses the whole run, and so stops all saving. */
export function isValidBreach(value: unknown, district: number): value is BreachRecord {
  if (!isRecord(value) || value.version !== 1 || value.district !== district) return false;
  const { phase, door, interior, checkpoint, rewarded } = value;
  return (
    isOneOf(phase, ["available", "inside", "complete"]) &&
    isPointWithin(door, stored.door) &&
    isAbsentOr(interior, (state) => isInterior(state, district)) &&
    isAbsentOr(checkpoint, (kept) => isCheckpoint(kept, district)) &&
    (phase === "available" || interior !== undefined) &&
    (phase !== "inside" || checkpoint !== undefined) &&
    (phase !== "complete" || (isRecord(interior) && interior.secured === true)) &&
    isAbsentOr(rewarded, (paid) => paid === true && phase === "complete")
  );
}
