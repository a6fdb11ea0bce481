import { hostilesNear } from "../../combat/enemies/crowds";
import { type Enemy, isLurable } from "../../combat/enemies/enemy";
import { syncWeaponRack } from "../../combat/weapons/loadout";
import type { WrackfenGame } from "../../core/game";
import { type Point, planarDistance } from "../../core/geometry";
import { isFighting, type RunState, ruleStep } from "../../core/run-state";
import {
  isBoolean,
  isId,
  isIntegerIn,
  isNumberIn,
  isOneOf,
  isPointWithin,
  isRecord,
  isSetOf,
} from "../../core/saves/fields";
import type { AccessGrid } from "../../core/street/access-grid";
import type { Sight } from "../../core/street/sight";
import { weaponTable } from "../../core/tables";
import { centralStreet, type ObjectiveCard } from "../framework";
import { escortPoints } from "../kit/escort";
import { addProgress, canFollowCards, cardTo, isThreatened, workSight } from "../kit/work";

/** A cache of ammunition whose alarm draws the infected. */
export interface SalvageCache {
  x: number;
  z: number;
  phase: "dormant" | "available" | "opening" | "complete";
  tracked: boolean;
  progress: number; // seconds held
  alarm: number; // seconds left
  ids: number[]; // the enemies that the alarm drew
  reward?: { machinegun: number; rocket: number; score: number };
}

export const detourConfig = {
  seconds: 6,
  alarm: 10,
  hear: 20,
  limit: 6,
  radius: 1.8,
  threat: 3.5,
  machinegun: 90,
  rocket: 3,
  score: 750,
} as const;

/** The ends of the long street; each district begins with another. */
const cacheSpots: readonly Point[] = [-34, 34, -28, 28].map((z) => ({ x: 0, z }));

const cachePlan = { stray: 5, clearing: 2, extent: 45 } as const; // m
const cacheWave = 3; // counts from 0
const salvaged = ["machinegun", "rocket"] as const;
const overflowScore = { machinegun: 2, rocket: 40 } as const; // for each round that the hero can't carry

type SalvageEvent = "found" | "alarm" | "reward";

export function planDetour(district: number, access: AccessGrid): SalvageCache | undefined {
  for (let step = 0; step < cacheSpots.length; step++) {
    const spot = cacheSpots[(district + step) % cacheSpots.length];
    const place = access.place(spot.x, spot.z);
    if (!place || planarDistance(place, spot) > cachePlan.stray) continue;
    if (!access.clearRoute(place, place, cachePlan.clearing) || !access.route(centralStreet, place)) continue;
    return { x: place.x, z: place.z, phase: "dormant", tracked: false, progress: 0, alarm: 0, ids: [] };
  }
}

/** What doesn't fit the hero's reserves becomes score. */
export function grantSalvageReward(run: RunState, cache: SalvageCache): void {
  const { player } = run;
  const rack = syncWeaponRack(run);
  const reward = { machinegun: 0, rocket: 0, score: detourConfig.score };
  for (const kind of salvaged) {
    const held = rack[kind] ?? 0;
    const granted = Math.min(detourConfig[kind], weaponTable[kind].ammo - held);
    const rounds = held + granted;
    rack[kind] = rounds;
    if (player.weapon === kind) player.ammo = rounds;
    else if (player.weapon === "transitioner" && player.previousWeapon === kind) player.previousAmmo = rounds;
    reward[kind] = granted;
    reward.score += overflowScore[kind] * (detourConfig[kind] - granted);
  }
  cache.reward = reward;
  run.score += reward.score;
}

function canWorkOnCache(run: RunState, cache: SalvageCache, clear: Sight): boolean {
  const { player } = run;
  return (
    !player.vehicle &&
    planarDistance(player, cache) <= detourConfig.radius &&
    escortPoints(run).length === 0 &&
    clear(player, cache) &&
    !isThreatened(run, player, detourConfig.threat, clear)
  );
}

function soundCacheAlarm({ zombies, player }: RunState, cache: SalvageCache, clear: Sight): void {
  cache.phase = "opening";
  cache.alarm = detourConfig.alarm;
  cache.ids = hostilesNear(cache, zombies, detourConfig.hear, clear)
    .filter((enemy) => isLurable(enemy, player))
    .slice(0, detourConfig.limit)
    .map(({ id }) => id);
}

/** The alarm outlasts the work. */
export function advanceSalvage(run: RunState, dt: number, clear: Sight): SalvageEvent | undefined {
  const { detour: cache } = run;
  const step = ruleStep(dt);
  if (!cache || !isFighting(run) || step === 0) return;
  if (cache.phase === "dormant") {
    if (run.wave < cacheWave) return;
    cache.phase = "available";
    return "found";
  }
  cache.alarm = Math.max(0, cache.alarm - step);
  if (cache.alarm === 0) cache.ids = [];
  if (cache.phase === "complete" || !canWorkOnCache(run, cache, clear)) return;
  if (cache.phase === "available") {
    soundCacheAlarm(run, cache, clear);
    return "alarm";
  }
  if (!addProgress(cache, step, detourConfig.seconds)) return;
  cache.phase = "complete";
  cache.tracked = false;
  grantSalvageReward(run, cache);
  return "reward";
}

/** Where the alarm draws an enemy. */
export function detourAlarmTarget({ detour: cache, player }: RunState, enemy: Enemy): Point | undefined {
  if (cache && cache.alarm > 0 && cache.ids.includes(enemy.id) && isLurable(enemy, player)) return cache;
}

export function detourReward({ reward }: SalvageCache): string {
  const { machinegun, rocket, score } = reward ?? detourConfig;
  return `${machinegun} MG rounds / ${rocket} rockets / ${score} score`;
}

export function salvageObjective(run: RunState): ObjectiveCard | null {
  const { detour: cache, player } = run;
  if (!cache || cache.phase === "dormant" || cache.phase === "complete" || !canFollowCards(run)) return null;
  const { seconds, radius, machinegun, rocket } = detourConfig;
  const texts = { marker: "detour", title: "Recover the salvage cache", seconds } as const;
  if (player.vehicle) {
    return cardTo(run, cache, { ...texts, step: "vehicle", detail: "Exit your ride to open the cache." });
  }
  if (planarDistance(player, cache) <= radius) {
    const detail = `Hold here for ${detourConfig.seconds} clear seconds. Step away to fight; progress stays.`;
    return cardTo(run, cache, { ...texts, step: "hold", detail }, cache.progress / seconds);
  }
  const detail = `Follow the amber cache marker. Reward: ${machinegun} MG rounds and ${rocket} rockets. The alarm draws nearby infected.`;
  return cardTo(run, cache, { ...texts, step: "fetch", detail });
}

function isPaidOut(reward: unknown): boolean {
  if (!isRecord(reward) || !salvaged.every((kind) => isIntegerIn(reward[kind], 0, detourConfig[kind]))) return false;
  const overflow = salvaged.map((kind) => overflowScore[kind] * (detourConfig[kind] - Number(reward[kind])));
  return reward.score === overflow.reduce((sum, score) => sum + score, detourConfig.score);
}

export function isValidSalvage(value: unknown): value is SalvageCache {
  if (!isRecord(value) || !isPointWithin(value, cachePlan.extent) || !isBoolean(value.tracked)) return false;
  const { phase, tracked, progress, alarm, ids, reward } = value;
  const { seconds, alarm: longest, limit } = detourConfig;
  if (!isNumberIn(progress, 0, seconds) || !isNumberIn(alarm, 0, longest)) return false;
  if (!isSetOf(ids, alarm === 0 ? 0 : limit, isId)) return false;
  if (phase === "complete") return !tracked && progress === seconds && isPaidOut(reward);
  if (reward !== undefined) return false;
  if (phase === "opening") return progress !== seconds;
  return isOneOf(phase, ["dormant", "available"]) && progress === 0 && alarm === 0 && !(phase === "dormant" && tracked);
}

const salvageReports: Record<SalvageEvent, (game: WrackfenGame, cache: SalvageCache) => void> = {
  found({ ui, audio }) {
    const { machinegun, rocket } = detourConfig;
    ui.toast(`REQUIRED SALVAGE / ${machinegun} MG ROUNDS + ${rocket} ROCKETS / ALARM RISK`, 1);
    audio.notify();
  },
  alarm({ ui, audio }) {
    ui.toast("CACHE ALARM / CLEAR THE RING TO FINISH");
    audio.stockroomAlarm();
  },
  reward({ ui, audio }, cache) {
    ui.toast(`SALVAGE SECURED / ${detourReward(cache).toUpperCase()}`, 1, "reward");
    audio.pickup();
  },
};

export function updateSalvage(this: WrackfenGame, dt: number): void {
  const { detour: cache } = this.state;
  if (this.practice || this.divineMoment || !cache) return;
  const onStreet = workSight(this);
  const event = advanceSalvage(this.state, dt, (from, to) => onStreet(from, to) && this.fuelSight(from, to));
  if (!event) return;
  salvageReports[event](this, cache);
  this.saveCheckpoint();
}
