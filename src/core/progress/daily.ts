import { nextSeed, random } from "../random";
import type { RunState } from "../run-state";
import { isIntegerIn, isRecord, isSetOf } from "../saves/fields";
import { lastDistrict } from "../tables";

const orderTag = "wrackfen-field-order"; // stored orders are checked against it: never change it
const goals = ["rescue", "footwork", "signal"] as const;
export const dailyWinsKept = 20;

/** A goal for one district on one day, with chance of its own. */
export interface DailyOrder {
  date: string; // UTC, YYYY-MM-DD
  district: number;
  seed: number;
  state: number;
  goal: (typeof goals)[number];
  usedVehicle: boolean;
}

export function isIsoDate(value: unknown): value is string {
  if (typeof value !== "string" || !/^20\d\d-\d\d-\d\d$/.test(value)) return false;
  const date = new Date(value);
  return !Number.isNaN(date.getTime()) && date.toISOString().startsWith(value);
}

export function hashFnv1a(text: string): number {
  let hash = 2166136261;
  for (let i = 0; i < text.length; i++) hash = Math.imul(hash ^ text.charCodeAt(i), 16777619);
  return hash >>> 0;
}

export function createDailyOrder(district: number, date = new Date().toISOString().slice(0, 10)): DailyOrder {
  if (!isIntegerIn(district, 0, lastDistrict) || !isIsoDate(date)) throw new Error("Invalid daily field order");
  const seed = hashFnv1a(`${orderTag}:${date}:${district}`);
  return { date, district, seed, state: seed, goal: goals[seed % goals.length], usedVehicle: false };
}

export function isValidDailyOrder(value: unknown, district: number): value is DailyOrder {
  if (!isIntegerIn(district, 0, lastDistrict) || !isRecord(value) || !isIsoDate(value.date)) return false;
  const { seed, goal } = createDailyOrder(district, value.date);
  return (
    value.district === district &&
    value.seed === seed &&
    value.goal === goal &&
    isIntegerIn(value.state, 0, 2 ** 32 - 1) &&
    typeof value.usedVehicle === "boolean"
  );
}

/** Chance in [0, 1) for spawns, drops and supplies; a run with an order draws from the order's saved generator. */
export function dailyRandom(run: RunState): number {
  if (!run.daily) return random();
  run.daily.state = nextSeed(run.daily.state);
  return run.daily.state / 2 ** 32;
}

export function dailyGoalMet(run: RunState, won: boolean): boolean {
  if (!won || !isValidDailyOrder(run.daily, run.district)) return false;
  if (run.daily.goal === "footwork") return !run.daily.usedVehicle;
  return (run.daily.goal === "signal" ? run.relay : run.rescue)?.phase === "complete";
}

export function dailyWinKey(order: DailyOrder): string {
  return `${order.date}:${order.district}`;
}

export function isValidDailyWins(value: unknown): value is string[] {
  return isSetOf(
    value,
    dailyWinsKept,
    (key) => typeof key === "string" && /:[0-4]$/.test(key) && isIsoDate(key.slice(0, -2)),
  );
}
