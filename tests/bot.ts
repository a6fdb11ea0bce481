import { advance, steer } from "../src/app/quiet/headless";
import type { Enemy } from "../src/combat/enemies/enemy";
import { chargeReach, telegraphRadius } from "../src/combat/enemies/intents";
import { ammoObjective } from "../src/combat/supplies/supply-hints";
import { offeredVehicles, type PlayerVehicle } from "../src/combat/vehicles/vehicles";
import { offeredKits } from "../src/combat/weapons/kits";
import type { FieldAction } from "../src/core/commands/actions";
import { contextAction, nearbyVehicleLabel } from "../src/core/commands/context-action";
import type { WrackfenGame } from "../src/core/game";
import { closestOnSegment, type Point, planarDistance, pointAlong } from "../src/core/geometry";
import type { Pickup, RunState } from "../src/core/run-state";
import {
  enemyKindTable,
  isHostile,
  isVehicleKind,
  isWeaponKind,
  type PowerUpId,
  vehicleTable,
} from "../src/core/tables";
import { BreachView } from "../src/interior/breach-view";
import type { MarkerId, ObjectiveCard, ObjectiveStep } from "../src/missions/framework";
import type { GuidanceRoute } from "../src/missions/guidance/routes";
import { playIndoors } from "./indoor-bot";

const botConfig = {
  thinkEvery: 0.1, // s
  stride: 2.5, // m that he looks ahead
  headings: 16,
  elbowRoom: 0.4, // m
  crowdFear: 5, // m from an enemy at which it starts to count
  markFear: 12, // what standing on a danger mark costs, in metres of detour
  fetchReach: 22, // m
  bossRange: 12, // m
} as const;

/** How he carries out an order. */
const orderConfig = {
  dismount: 8, // m from where he is wanted on foot
  joyride: 12, // s
  courage: 0.3, // share of the danger that he minds on his way
  steadfastness: 0.06, // and while he holds a place
  holdPull: 3,
} as const;

/** What the tracker offers when nobody is waiting for him. */
const pastimes: readonly MarkerId[] = ["memory", "shortcut"];

const standing: readonly ObjectiveStep[] = ["hold", "cover"];

interface Order {
  to: Point;
  /** The next corner of the way that he was shown; otherwise he finds his own. */
  by?: Point;
  /** He stands his ground there. */
  hold: boolean;
}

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
  /** His health is topped up at every thought. */
  tended?: boolean;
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
  private card: ObjectiveCard | null = null;
  private route: GuidanceRoute | null | undefined;

  constructor(
    readonly game: WrackfenGame,
    public style: BotStyle = {},
  ) {
    this.readTracker();
  }

  private readTracker(): void {
    const { ui } = this.game;
    const { updateRescue } = ui;
    Object.assign(ui, {
      updateRescue: (...shown: Parameters<typeof updateRescue>) => {
        [this.card, , , this.route] = shown;
        updateRescue.apply(ui, shown);
      },
    });
  }

  /** The context button offers to enter a building. */
  get isAtDoor(): boolean {
    return contextAction(this.game.state, nearbyVehicleLabel(this.game)).action === "breach-enter";
  }

  /** Plays that long, or until the run ends. He goes into every building whose door he comes to. */
  async play(seconds: number): Promise<void> {
    const { game } = this;
    for (let left = Math.round(seconds / botConfig.thinkEvery); left > 0 && !game.completed; left--) {
      if (this.isAtDoor) game.action("breach-enter");
      await buildingOpened(game);
      this.think();
      advance(game, botConfig.thinkEvery);
    }
  }

  /** Decides anew what he holds and presses. */
  think(): void {
    const { breachView } = this.game;
    if (breachView instanceof BreachView) playIndoors(breachView);
    else this.playStreet();
  }

  /** Holds a direction on the ground, and the trigger. */
  protected hold(direction: Point, firing?: boolean): void {
    steer(this.game, direction, firing);
  }

  private playStreet(): void {
    const { game, style } = this;
    const { player, upgrades } = game.state;
    if (style.tended) player.hp = upgrades.maxHp;
    if (game.state.phase === "upgrade") game.action("upgrade", this.upgrade());
    this.hold(this.way(this.order()), style.busy);
    if (style.busy) this.pressButtons();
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

  /** Nothing is asked of him but to fight. */
  private isAtLeisure(): boolean {
    const { card, game } = this;
    if (!card || pastimes.includes(card.marker)) return true;
    const { target, marker, step } = card;
    const isEnemy = game.state.zombies.some((enemy) => isHostile(enemy) && planarDistance(enemy, target) < 0.1);
    return marker === "mission" && (step === "wait" || isEnemy);
  }

  private pressButtons(): void {
    this.ticks++;
    if (this.isAtLeisure() && this.game.nearbyVehicle && !this.game.state.player.vehicle) this.game.action("vehicle");
    for (const { action, every } of habits) if (this.ticks % (every * 10) === 0) this.game.action(action);
  }

  private wants({ kind }: Pickup): boolean {
    const { player, upgrades } = this.game.state;
    if (isVehicleKind(kind)) return this.style.busy === true && !player.vehicle;
    if (isWeaponKind(kind)) return !this.style.frugal;
    if (kind === "health") return player.hp < 0.7 * upgrades.maxHp;
    return kind !== "shield" || player.shield < 0.5 * upgrades.shieldMax;
  }

  private order(): Order {
    const { card, game } = this;
    if (!card || this.isAtLeisure()) return { to: this.pastime(), hold: false };
    const { player } = game.state;
    const supply = ammoObjective(game.state);
    if (supply) return { to: supply.target, hold: false };
    if (player.vehicle) return { to: this.ride(player.vehicle, card), hold: false };
    if (card.step === "wait") return { to: player, hold: true };
    return { to: card.target, by: this.route?.points[1] ?? card.target, hold: standing.includes(card.step) };
  }

  /** Where he drives: about the street at first, then to where he is wanted, and there he gets off. */
  private ride({ kind, time }: PlayerVehicle, { target, distance, marker }: ObjectiveCard): Point {
    const { dismount, joyride } = orderConfig;
    if (this.style.busy && time > vehicleTable[kind].duration - joyride) return this.pastime();
    if (distance <= dismount && marker !== "ammo") this.game.action("vehicle");
    return target;
  }

  private pastime(): Point {
    const { player, pickups, zombies } = this.game.state;
    const post = this.style.post ?? { x: 0, z: 5 };
    const detour = (pickup: Pickup) => planarDistance(player, pickup) / (pickup.kind === "health" ? 3 : 1);
    const [fetch] = pickups
      .filter((pickup) => this.wants(pickup) && planarDistance(post, pickup) < botConfig.fetchReach)
      .sort((a, b) => detour(a) - detour(b));
    const boss = zombies.find((enemy) => enemy.kind === "boss");
    return fetch ?? (boss && planarDistance(boss, player) > botConfig.bossRange ? boss : post);
  }

  /** For a hero who leans on a wall or a drum, from where every heading looks shut. */
  private stepAway(open: Point): Point {
    const { player: hero } = this.game.state;
    const distance = planarDistance(hero, open) || 1;
    return { x: (open.x - hero.x) / distance, z: (open.z - hero.z) / distance };
  }

  /** The open heading that best trades the way to the goal against danger; none when he stands best where he is. */
  private way({ to, by, hold }: Order): Point {
    const { state: run, supplyAccess: grid } = this.game;
    const hero = run.player;
    if (!grid.clearRoute(hero, hero, botConfig.elbowRoom)) return this.stepAway(grid.place(hero.x, hero.z) ?? hero);
    const { steadfastness, courage, holdPull } = orderConfig;
    const fear = hold ? steadfastness : this.isAtLeisure() ? 1 : courage;
    const pull = hold ? holdPull : 1;
    const waypoint = by ?? grid.route(hero, to)?.[1] ?? to;
    const stride = Math.max(
      0.5,
      Math.min(botConfig.stride, planarDistance(hero, waypoint) + fear * dangerAt(run, hero)),
    );
    const shunned = run.pickups.filter(({ kind }) => this.style.frugal && isWeaponKind(kind));
    const cost = (spot: Point) =>
      fear * dangerAt(run, spot) +
      pull * planarDistance(spot, waypoint) +
      botConfig.markFear * shunned.filter((pickup) => planarDistance(pickup, spot) < botConfig.stride).length;
    let best: Point = hero;
    let least = cost(hero);
    for (let turn = 0; turn < botConfig.headings; turn++) {
      const spot = pointAlong(hero, (2 * Math.PI * turn) / botConfig.headings, stride);
      if (!grid.clearRoute(hero, spot, botConfig.elbowRoom) || cost(spot) >= least) continue;
      best = spot;
      least = cost(spot);
    }
    return { x: (best.x - hero.x) / stride, z: (best.z - hero.z) / stride };
  }
}
