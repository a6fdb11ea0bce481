import { advance, steer } from "../src/app/quiet/headless";
import { closestOnSegment, pointAlong } from "../src/combat/bearings";
import type { Enemy } from "../src/combat/enemy";
import { chargeReach, telegraphRadius } from "../src/combat/intents";
import { offeredKits } from "../src/combat/kits";
import { offeredVehicles } from "../src/combat/vehicles";
import type { FieldAction } from "../src/core/actions";
import type { WrackfenGame } from "../src/core/game";
import { type Pickup, type Point, planarDistance, type RunState } from "../src/core/run-state";
import { enemyKindTable, isHostile, isVehicleKind, isWeaponKind, lastWave, type PowerUpId } from "../src/core/tables";
import { BreachView } from "../src/interior/breach-view";
import { canEnterBuilding } from "../src/interior/entrance";
import { allMissionsComplete } from "../src/missions/framework";
import { completeMissions } from "./finished-missions";
import { playIndoors } from "./indoor-bot";

const botConfig = {
  thinkEvery: 0.1, // s
  stride: 2.5, // m that he looks ahead
  headings: 16,
  crowdFear: 5, // m from an enemy at which it starts to count
  markFear: 12, // what standing on a danger mark costs, in metres of detour
  fetchReach: 22, // m
  bossRange: 12, // m
} as const;

const upgradeOrder: readonly PowerUpId[] = ["damage", "health", "regen", "damage"];

/** What a busy bot presses, and every how many seconds. */
const habits: readonly { action: FieldAction; every: number }[] = [
  { action: "dodge", every: 5 },
  { action: "cycle-weapon", every: 17 },
  { action: "grenade", every: 11 },
  { action: "bomb", every: 23 },
  { action: "lure", every: 29 },
  { action: "helicopter", every: 37 },
  { action: "plane", every: 43 },
  { action: "transitioner", every: 53 },
];

export interface BotStyle {
  /** Also rides, fires, throws and calls support; otherwise he only moves and picks upgrades. */
  busy?: boolean;
  /** Where he stays when he has nothing to fetch. */
  post?: Point;
  /** Steps round the weapons in the street, and so runs dry. */
  frugal?: boolean;
}

function markDanger(enemy: Enemy, spot: Point): boolean {
  const { intent, aftershock } = enemy;
  if (aftershock && planarDistance(aftershock, spot) < telegraphRadius(enemy) + 1) return true;
  if (!intent || intent.phase === "recover" || intent.kind === "summon") return false;
  if (intent.kind === "acid" || intent.kind === "slam")
    return planarDistance(intent, spot) < telegraphRadius(enemy) + 1;
  return planarDistance(closestOnSegment(enemy, pointAlong(enemy, intent.heading, chargeReach), spot), spot) < 2;
}

function dangerAt(run: RunState, spot: Point): number {
  let danger = 0;
  for (const enemy of run.zombies) {
    const closeness = botConfig.crowdFear + enemyKindTable[enemy.kind].size - planarDistance(enemy, spot);
    if (closeness > 0 && isHostile(enemy)) danger += closeness ** 2 / 8;
    if (markDanger(enemy, spot)) danger += botConfig.markFear;
  }
  for (const drum of run.fuelDrums ?? [])
    if (drum.phase === "burning") danger += Math.max(0, 10 - planarDistance(drum, spot));
  return danger;
}

/** While a building opens, frames do nothing. */
async function buildingOpened(game: WrackfenGame): Promise<void> {
  while (game.breachOpening) await new Promise((resolve) => setTimeout(resolve));
}

/** Plays a headless game with nothing but the player's own controls. */
export class Bot {
  private ticks = 0;

  constructor(
    readonly game: WrackfenGame,
    public style: BotStyle = {},
  ) {}

  /** Plays that long, or until the run ends. He goes into every building whose door he comes to. */
  async play(seconds: number): Promise<void> {
    const { game } = this;
    for (let left = Math.round(seconds / botConfig.thinkEvery); left > 0 && !game.completed; left--) {
      if (canEnterBuilding(game.state)) game.action("breach-enter");
      await buildingOpened(game);
      if (game.breachView instanceof BreachView) playIndoors(game.breachView);
      else this.playStreet();
      advance(game, botConfig.thinkEvery);
    }
  }

  private playStreet(): void {
    const { game } = this;
    // He doesn't know missions yet: the last wave finds them done.
    if (game.state.wave === lastWave && !allMissionsComplete(game.state)) completeMissions(game.state);
    if (game.state.phase === "upgrade") game.action("upgrade", this.upgrade());
    steer(game, this.way(this.goal()), this.style.busy);
    if (this.style.busy) this.pressButtons();
  }

  private upgrade(): string {
    const run = this.game.state;
    const rides = offeredVehicles(run);
    const kits = offeredKits(run);
    if (this.style.busy && rides.includes("motorcycle")) return "vehicle:motorcycle";
    if (this.style.busy && rides.length > 0) return `vehicle:${rides[this.ticks % rides.length]}`;
    if (this.style.busy && kits.length > 0) return `kit:${kits[this.ticks % kits.length]}`;
    return upgradeOrder[run.wave];
  }

  private pressButtons(): void {
    this.ticks++;
    if (this.game.nearbyVehicle && !this.game.state.player.vehicle) this.game.action("vehicle");
    for (const { action, every } of habits) if (this.ticks % (every * 10) === 0) this.game.action(action);
  }

  private wants({ kind }: Pickup): boolean {
    const { player, upgrades } = this.game.state;
    if (isVehicleKind(kind)) return this.style.busy === true && !player.vehicle;
    if (isWeaponKind(kind)) return !this.style.frugal;
    if (kind === "health") return player.hp < 0.7 * upgrades.maxHp;
    return kind !== "shield" || player.shield < 0.5 * upgrades.shieldMax;
  }

  private goal(): Point {
    const { player, pickups, zombies } = this.game.state;
    const post = this.style.post ?? { x: 0, z: 5 };
    const detour = (pickup: Pickup) => planarDistance(player, pickup) / (pickup.kind === "health" ? 3 : 1);
    const [fetch] = pickups
      .filter((pickup) => this.wants(pickup) && planarDistance(post, pickup) < botConfig.fetchReach)
      .sort((a, b) => detour(a) - detour(b));
    const boss = zombies.find((enemy) => enemy.kind === "boss");
    return fetch ?? (boss && planarDistance(boss, player) > botConfig.bossRange ? boss : post);
  }

  /** The open heading that best trades the way to the goal against danger; none when he stands best where he is. */
  private way(goal: Point): Point {
    const { state: run, supplyAccess: grid } = this.game;
    const hero = run.player;
    const waypoint = grid.route(hero, goal)?.[1] ?? goal;
    const stride = Math.max(0.5, Math.min(botConfig.stride, planarDistance(hero, waypoint) + dangerAt(run, hero)));
    const shunned = run.pickups.filter(({ kind }) => this.style.frugal && isWeaponKind(kind));
    const cost = (spot: Point) =>
      dangerAt(run, spot) +
      planarDistance(spot, waypoint) +
      botConfig.markFear * shunned.filter((pickup) => planarDistance(pickup, spot) < botConfig.stride).length;
    let best: Point = hero;
    let least = cost(hero);
    for (let turn = 0; turn < botConfig.headings; turn++) {
      const spot = pointAlong(hero, (2 * Math.PI * turn) / botConfig.headings, stride);
      if (!grid.clearRoute(hero, spot, 0.4) || cost(spot) >= least) continue;
      best = spot;
      least = cost(spot);
    }
    return { x: (best.x - hero.x) / stride, z: (best.z - hero.z) / stride };
  }
}
