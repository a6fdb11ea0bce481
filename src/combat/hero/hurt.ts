import type { WrackfenGame } from "../../core/game";
import type { Point } from "../../core/geometry";
import { random } from "../../core/random";
import { damagePlayer, type PlayerState, type RunState } from "../../core/run-state";
import type { ScreenPoint } from "../../core/services/graphics";
import type { EnemyKind } from "../../core/tables";
import { difficultyOf } from "../../core/waves/difficulty";
import { notePlayerDamage } from "../../core/waves/pacing";
import { queueBrotherLine } from "../../missions/rescues/brotherhood";
import { allyConfig, useMedic } from "../allies/allies";
import { vehicleArmor } from "../vehicles/vehicles";

// biome-ignore format: a list
const damageSources = ["walker", "runner", "armored", "spitter", "brute", "charger", "howler", "boss", "oskid", "cycler", "aftershock", "charge", "kick", "acid", "slam", "barrel", "wreck", "unknown"] as const;
type LoggedSource = (typeof damageSources)[number];

/** What hit the hero; the Warden never does, and would be logged as "unknown". */
export type DamageSource = LoggedSource | EnemyKind;

const damageSourceLabels: Readonly<Record<LoggedSource, string>> = {
  walker: "Infected contact",
  runner: "Fast infected",
  armored: "Simcoe Grumbalo",
  spitter: "Acid spitter",
  brute: "Dorno Pretzel",
  charger: "Skarn contact",
  howler: "Zumbi",
  boss: "Cycler",
  oskid: "Oskid contact",
  cycler: "Mini Cycler",
  aftershock: "Cycler aftershock",
  charge: "Skarn charge",
  kick: "Oskid / shelf kick",
  acid: "Acid attack",
  slam: "Ground slam",
  barrel: "Fuel barrel blast",
  wreck: "Burning wreck",
  unknown: "Unidentified damage",
};

const damageSourceTips: Readonly<Partial<Record<LoggedSource, string>>> = {
  spitter: "Keep moving across the spitter's aim and avoid its acid warning area.",
  boss: "Move away during Cycler's wind-up; leave room to dodge the follow-up shockwave.",
  cycler: "Give Mini Cycler room during the wind-up, then attack as it recovers.",
  aftershock: "Keep moving after Cycler slams. The follow-up shockwave is a separate attack.",
  charge: "Sidestep a Skarn's charge and attack while it recovers from a wall impact.",
  kick: "Step sideways when Oskid winds up his shelf kick; attack during his recovery.",
  acid: "Move out of the acid warning area rather than holding your firing position.",
  barrel: "Back away from burning fuel barrels before their blast.",
  wreck: "Keep clear of an ignited wreck and its fire.",
};

const generalTips = {
  inside: "Back into a clear room or landing before the crowd closes; use the marked route to keep an exit.",
  street: "Keep an escape route open; move around the crowd instead of backing into a wall.",
} as const;

const logConfig = { seconds: 13, mainShare: 0.6, sourcesNamed: 2 } as const;
const flinchChance = 0.12; // contact hurts in every step, so only some of it flashes and sounds
const leastBlow = 5; // of damage; no touch takes as much in a step, and a single blow always flashes and sounds
const dressingRing = { radius: 1.7, color: 0x8ae6c8, life: 0.55 } as const;

/** The texts of the defeat card. */
export interface DefeatFeedback {
  heading: string;
  detail: string;
  tip: string;
  stock: string;
  shield: string;
}

interface DamageBucket {
  second: number; // -1 while empty
  damage: number[]; // in the order of `damageSources`
}

/** A ring of one bucket a second for each run; never saved. */
const damageLogs = new WeakMap<RunState, DamageBucket[]>();

/** The street's clock stands still while the hero is in a building, whose own clock counts instead. */
function logSecond({ time, breach }: RunState): number {
  const indoors = breach?.phase === "inside" ? (breach.interior?.clock ?? 0) : 0;
  return Math.floor(time + indoors);
}

function damageLog(run: RunState): DamageBucket[] {
  let log = damageLogs.get(run);
  if (!log) {
    log = Array.from({ length: logConfig.seconds }, () => ({ second: -1, damage: damageSources.map(() => 0) }));
    damageLogs.set(run, log);
  }
  return log;
}

/** Logs what the hero has just lost, for the defeat card. */
export function recordDamage(run: RunState, source: DamageSource, hpBefore: number, shieldBefore: number): void {
  const lost = Math.max(0, hpBefore - run.player.hp) + Math.max(0, shieldBefore - run.player.shield);
  const second = logSecond(run);
  if (!Number.isFinite(lost) || lost <= 0 || !Number.isFinite(second)) return;
  const { seconds } = logConfig;
  const bucket = damageLog(run)[((second % seconds) + seconds) % seconds];
  if (bucket.second !== second) {
    bucket.second = second;
    bucket.damage.fill(0);
  }
  bucket.damage[damageSources.indexOf(source === "founder" ? "unknown" : source)] += lost;
}

export function forgetDamageLog(run: RunState): void {
  damageLogs.delete(run);
}

/** What hurt the hero in the last moments, the worst first. */
function recentDamage(run: RunState): { source: LoggedSource; sum: number }[] {
  const now = logSecond(run);
  const recent = damageLog(run).filter(({ second }) => second <= now && second > now - logConfig.seconds);
  return damageSources
    .map((source, slot) => ({ source, sum: recent.reduce((sum, { damage }) => sum + damage[slot], 0) }))
    .filter(({ sum }) => sum > 0)
    .sort((a, b) => b.sum - a.sum);
}

export function defeatFeedback(run: RunState): DefeatFeedback {
  const { cells, grenade, bombs, shield } = run.player;
  const causes = recentDamage(run);
  const total = causes.reduce((sum, cause) => sum + cause.sum, 0);
  const main = causes.find(({ sum }) => sum / total >= logConfig.mainShare)?.source;
  const noMainCause = causes.length > 0 ? "MIXED PRESSURE" : "RECENT DAMAGE UNAVAILABLE";
  const named = causes
    .slice(0, logConfig.sourcesNamed)
    .map(({ source, sum }) => `${damageSourceLabels[source]} ${Math.round(sum)} damage`);
  return {
    heading: main ? damageSourceLabels[main].toUpperCase() : noMainCause,
    detail: named.join(" / ") || "No recent damage was recorded in this session.",
    tip: (main && damageSourceTips[main]) ?? generalTips[run.breach?.phase === "inside" ? "inside" : "street"],
    stock: `Rifle: unlimited / Cells: ${cells} / Grenades: ${grenade} / Bombs: ${bombs}`,
    shield: shield > 0 ? `Shield remaining: ${Math.round(shield)}` : "Shield depleted",
  };
}

/** What the next blow comes out of. */
function pool({ vehicle, hp, shield }: PlayerState): number {
  return vehicle ? vehicle.armor : hp + shield;
}

function fullPool({ player, upgrades, district }: RunState): number {
  return player.vehicle ? vehicleArmor(player.vehicle.kind, district) : upgrades.maxHp + upgrades.shieldMax;
}

/** How a way from the hero looks on the screen now. */
function screenWay({ graphics, state }: WrackfenGame, x: number, z: number): ScreenPoint {
  const { player } = state;
  const hero = graphics.screenPoint(player.x, player.z);
  const end = graphics.screenPoint(player.x + x, player.z + z);
  return { x: end.x - hero.x, y: end.y - hero.y };
}

/** Every hit that the hero takes in the street. The screen's edge is red where it came from, also once the striker ran on. */
export function hurt(
  this: WrackfenGame,
  amount: number,
  source: DamageSource = "unknown",
  from: Readonly<Point> = this.state.player,
): void {
  const run = this.state;
  if (this.practice || this.playerInvulnerable > 0 || this.graphics.finisherProtection(run)) return;
  const { hp, shield } = run.player;
  const before = pool(run.player);
  damagePlayer(run.player, amount * difficultyOf(run).damage);
  recordDamage(run, source, hp, shield);
  notePlayerDamage(run, (before - pool(run.player)) / Math.max(1, fullPool(run)));
  if (Number.isFinite(amount) && amount > 0 && useMedic(run) > 0) announceDressing(this);
  const single = amount >= leastBlow;
  if (random() >= flinchChance && !single) return;
  const [x, z] = [from.x - run.player.x, from.z - run.player.z];
  this.ui.hurt({ single, from: () => screenWay(this, x, z) });
  this.graphics.hitShake();
  this.audio.hurt();
}

function announceDressing(game: WrackfenGame): void {
  const { player } = game.state;
  queueBrotherLine(game.state, "brother-dakko-return");
  game.playerInvulnerable = Math.max(game.playerInvulnerable, allyConfig.grace);
  game.ui.toast(`MEDIC / EMERGENCY DRESSING / +${allyConfig.heal} HP`, 1, "reward");
  game.audio.rescueSafe();
  game.graphics.ring(player.x, player.z, dressingRing.radius, dressingRing.color, dressingRing.life);
  game.requestCheckpoint();
}
