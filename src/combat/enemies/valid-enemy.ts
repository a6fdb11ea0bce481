import {
  aboveZero,
  isAbsentOr,
  isBoolean,
  isId,
  isNumberIn,
  isOneOf,
  isPointWithin,
  isRecord,
} from "../../core/saves/fields";
import { isEnemyKind } from "../../core/tables";
import { kitConfig } from "../weapons/kits";
import { bossArrivalConfig } from "./boss";
import { type Enemy, isFlankKind } from "./enemy";
import { flankOrderConfig } from "./entourage";
import { exposingAttacks } from "./exposure";
import { recoverSeconds, specialAttacks, summonDisruptionThreshold, wallStunSeconds, windupSeconds } from "./intents";

/** What a stored horde may hold: more, and farther out, than play ever brings about. */
export const storedHorde = { count: 350, extent: 55, intentSeconds: 2 } as const;

type Body = Pick<Enemy, "kind" | "maxHp"> & Record<string, unknown>;

function isSoundBody(value: unknown): value is Body {
  return (
    isRecord(value) &&
    isId(value.id) &&
    isEnemyKind(value.kind) &&
    isPointWithin(value, storedHorde.extent) &&
    isNumberIn(value.maxHp, aboveZero) &&
    isNumberIn(value.hp, aboveZero, Number(value.maxHp)) &&
    isNumberIn(value.angle) &&
    isNumberIn(value.hit) &&
    isNumberIn(value.attack) &&
    isNumberIn(value.seed) &&
    (value.stagger === undefined || isNumberIn(value.stagger, 0, 1))
  );
}

function isValidSuppression(value: unknown): boolean {
  return (
    isRecord(value) &&
    isNumberIn(value.cooldown, aboveZero, kitConfig.pinningCooldown) &&
    isNumberIn(value.time, 0, Math.min(kitConfig.pinningTime, Number(value.cooldown)))
  );
}

function isValidAftershock(value: unknown): boolean {
  return (
    isRecord(value) &&
    isPointWithin(value, storedHorde.extent) &&
    isNumberIn(value.time, aboveZero, bossArrivalConfig.aftershock)
  );
}

function isValidOrder(value: unknown): boolean {
  return (
    isRecord(value) &&
    isId(value.commander) &&
    isPointWithin(value, 46) &&
    isNumberIn(value.time, aboveZero, flankOrderConfig.duration + flankOrderConfig.lead)
  );
}

function isValidMiss({ kind, phase, time, hit, missed, wallStun }: Record<string, unknown>): boolean {
  if (missed === undefined) return wallStun === undefined;
  if (!isBoolean(missed) || phase !== "recover" || !isOneOf(kind, Object.values(exposingAttacks))) return false;
  if (missed && hit) return false;
  if (wallStun === undefined) return true;
  return wallStun === true && kind === "charge" && missed === true && isNumberIn(time, 0, wallStunSeconds);
}

function isValidDisruption({ phase, disruption, interrupted }: Record<string, unknown>, enemy: Body): boolean {
  if (disruption === undefined) return interrupted === undefined;
  const threshold = summonDisruptionThreshold(enemy);
  if (enemy.kind !== "howler" || !isNumberIn(disruption, 0, threshold)) return false;
  return disruption === threshold ? interrupted === true && phase === "recover" : interrupted === undefined;
}

function isValidIntent(intent: unknown, enemy: Body): boolean {
  const kind = specialAttacks[enemy.kind]?.kind;
  if (!kind || !isRecord(intent) || intent.kind !== kind) return false;
  const { phase } = intent;
  const ownSeconds = phase === "windup" ? windupSeconds[kind] : recoverSeconds[kind];
  return (
    (phase === "windup" || phase === "recover" || (phase === "active" && kind === "charge")) &&
    isPointWithin(intent, storedHorde.extent) &&
    isNumberIn(intent.heading) &&
    isNumberIn(intent.time, 0, Math.max(storedHorde.intentSeconds, ownSeconds)) &&
    isBoolean(intent.hit) &&
    isValidMiss(intent) &&
    isValidDisruption(intent, enemy)
  );
}

function isValidEnemy(enemy: unknown): enemy is Enemy {
  return (
    isSoundBody(enemy) &&
    isAbsentOr(enemy.suppression, (suppression) => isFlankKind(enemy) && isValidSuppression(suppression)) &&
    isAbsentOr(enemy.aftershock, (aftershock) => enemy.kind === "boss" && isValidAftershock(aftershock)) &&
    isAbsentOr(enemy.order, (order) => isFlankKind(enemy) && isValidOrder(order)) &&
    isAbsentOr(enemy.intent, (intent) => isValidIntent(intent, enemy))
  );
}

/** Every enemy is sound, and every order comes from a Warden who is there. */
export function isValidHorde(horde: unknown): boolean {
  if (!Array.isArray(horde) || horde.length > storedHorde.count || !horde.every(isValidEnemy)) return false;
  const orders = horde.flatMap((enemy) => enemy.order ?? []);
  return (
    orders.length <= flankOrderConfig.limit &&
    orders.every(({ commander }) => horde.some((enemy) => enemy.id === commander && enemy.kind === "founder"))
  );
}
