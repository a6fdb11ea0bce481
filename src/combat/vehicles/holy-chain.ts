import type { WrackfenGame } from "../../core/game";
import { type Point, planarDistance } from "../../core/geometry";
import { isFighting, type RunState, ruleStep } from "../../core/run-state";
import { isAbsentOr, isId, isNumberIn, isPointWithin, isRecord } from "../../core/saves/fields";
import type { Sight } from "../../core/street/sight";
import { isOnScreen } from "../../core/street/street-view";
import { enemyKindTable } from "../../core/tables";
import { type Enemy, isComboTarget, staggerEnemy } from "../enemies/enemy";
import { isSpent } from "./vehicles";

interface HolyChainAttack {
  target: number; // enemy id
  x: number; // where the chain ends
  z: number;
  elapsed: number; // seconds since the wind-up began
  struck: boolean;
}

/** The motorcycle's chain of light, which lashes out at heavy kinds by itself. */
export interface HolyChainState {
  cooldown: number; // seconds
  scan: number; // seconds
  attack?: HolyChainAttack;
}

type HolyChainEvent = { kind: "windup"; target: Enemy } | { kind: "strike"; target: Enemy; damage: number };

interface HolyChainTier {
  readonly range: number; // m
  readonly damage: number;
  readonly cooldown: number; // s from one wind-up to the next
}

type OnScreen = (enemy: Enemy) => boolean;

export const holyChainConfig = { windup: 0.32, duration: 0.86, scan: 0.15, initial: 1.2 } as const; // s
const holdConfig = { slack: 0.5, retry: 2, stagger: 0.4 } as const; // m beyond the range, s, s

export const holyChainTiers = [
  { range: 8, damage: 280, cooldown: 8 },
  { range: 9, damage: 420, cooldown: 7 },
  { range: 10, damage: 620, cooldown: 6 },
] as const satisfies readonly HolyChainTier[];

function holyChainTier(district: number): HolyChainTier {
  return holyChainTiers[Math.min(district, holyChainTiers.length - 1)];
}

/** Picks a target, winds up, strikes once and holds on; answers the two moments that are heard. */
export function advanceHolyChain(
  run: RunState,
  dt: number,
  sight: Sight,
  onScreen: OnScreen,
): HolyChainEvent | undefined {
  const { vehicle } = run.player;
  const step = ruleStep(dt);
  if (!isFighting(run) || vehicle?.kind !== "motorcycle" || isSpent(vehicle) || step === 0) return;
  vehicle.chain ??= { cooldown: holyChainConfig.initial, scan: 0 };
  const { chain } = vehicle;
  chain.cooldown = Math.max(0, chain.cooldown - step);
  chain.scan = Math.max(0, chain.scan - step);
  const { attack } = chain;
  if (!attack) return pickTarget(run, chain, sight, onScreen);

  const found = run.zombies.find((enemy) => enemy.id === attack.target && isComboTarget(enemy));
  const target = found && canHold(run, found, sight) && (attack.struck || onScreen(found)) ? found : undefined;
  if (target) {
    attack.x = target.x;
    attack.z = target.z;
  }
  attack.elapsed = Math.min(holyChainConfig.duration, attack.elapsed + step);
  if (attack.struck) {
    if (attack.elapsed >= holyChainConfig.duration || !canHold(run, attack, sight)) chain.attack = undefined;
  } else if (!target) {
    chain.attack = undefined;
    chain.cooldown = Math.min(chain.cooldown, holdConfig.retry);
  } else if (attack.elapsed >= holyChainConfig.windup) {
    attack.struck = true;
    return { kind: "strike", target, damage: holyChainTier(run.district).damage * run.upgrades.damage };
  }
}

function canHold({ player, district }: RunState, end: Point, sight: Sight): boolean {
  return planarDistance(player, end) <= holyChainTier(district).range + holdConfig.slack && sight(player, end);
}

function pickTarget(
  run: RunState,
  chain: HolyChainState,
  sight: Sight,
  onScreen: OnScreen,
): HolyChainEvent | undefined {
  if (chain.cooldown > 0 || chain.scan > 0) return;
  chain.scan = holyChainConfig.scan;
  const { range, cooldown } = holyChainTier(run.district);
  let target: Enemy | undefined;
  let nearest = Infinity;
  for (const enemy of run.zombies) {
    const distance = planarDistance(run.player, enemy);
    if (distance > range || distance >= nearest || !isComboTarget(enemy)) continue;
    if (!onScreen(enemy) || !sight(run.player, enemy)) continue;
    target = enemy;
    nearest = distance;
  }
  if (!target) return;
  chain.cooldown = cooldown;
  chain.attack = { target: target.id, x: target.x, z: target.z, elapsed: 0, struck: false };
  return { kind: "windup", target };
}

function isValidAttack(attack: unknown): boolean {
  return (
    isRecord(attack) &&
    isId(attack.target) &&
    isPointWithin(attack) &&
    isNumberIn(attack.elapsed, 0, holyChainConfig.duration) &&
    attack.struck === isNumberIn(attack.elapsed, holyChainConfig.windup)
  );
}

export function isValidHolyChain(value: unknown): value is HolyChainState {
  return (
    isRecord(value) &&
    isNumberIn(value.cooldown, 0, holyChainTiers[0].cooldown) &&
    isNumberIn(value.scan, 0, holyChainConfig.scan) &&
    isAbsentOr(value.attack, isValidAttack)
  );
}

export function updateHolyChain(this: WrackfenGame, dt: number): void {
  if (this.practice || this.divineControlsLocked) return;
  const onScreen = ({ x, z, kind }: Enemy) => isOnScreen(this.graphics.camera, x, z, enemyKindTable[kind].size);
  const event = advanceHolyChain(this.state, dt, (from, to) => this.fuelSight(from, to), onScreen);
  if (event?.kind === "strike") {
    landStrike(this, event.target, event.damage);
  } else if (event) {
    this.audio.noiseBurst(0.12, 0.06, 3200);
    this.audio.tone(740, 0.24, 0.05, "triangle", 1110);
    this.ui.toast("EMBERWAKE / HOLY CHAIN");
  }
}

function landStrike(game: WrackfenGame, target: Enemy, damage: number): void {
  game.damageEnemy(target, damage, { knockback: true, energy: true });
  if (target.hp > 0 && target.kind !== "boss" && !target.intent) staggerEnemy(target, holdConfig.stagger);
  game.audio.blessing();
  game.requestCheckpoint();
}
