import { useMedic } from "../combat/allies/allies";
import { advanceStrike } from "../combat/enemies/melee-strike";
import { type DamageSource, recordDamage } from "../combat/hero/hurt";
import { bearingTo, clampNumber, type Point, planarDistance } from "../core/geometry";
import { damagePlayer, type RunState } from "../core/run-state";
import { isWithinAny } from "../core/street/district-layout";
import { districts, enemyKindTable } from "../core/tables";
import { difficultyOf } from "../core/waves/difficulty";
import { queueBrotherLine } from "../missions/rescues/brotherhood";
import type { BreachView } from "./breach-view";
import { fillMagazine, isReloading } from "./combat";
import { clearedThreats, coveredThreats, haveBrothersSetOut } from "./crossing";
import { advanceMines, chooseAutoExplosive } from "./explosives";
import { steepestPitch } from "./eye";
import { takeInteriorItem } from "./items";
import { advanceInteriorWork, interiorObjective } from "./objective";
import { crossingWay, distance3, type InteriorPoint, streetCargo } from "./plan";
import type { InteriorEnemy, InteriorState } from "./record";

const heroConfig = { pace: 4.4, scopedPace: 2.1, fastest: 1.3, keyTurn: 1.9, reach: 1.2 } as const; // m/s, rad/s, m
const shelter = { hit: 0.6, dressing: 0.8 } as const; // s
const support = { every: 0.35, pause: 14 } as const; // s
const saveEvery = 8; // s

const enemyConfig = { wakes: 10, halts: 1.5, strikes: 1.9, fastest: 3, longestFall: 3 } as const; // m, m/s, s
const strikeMargin = 0.1; // m
const survivor = { pace: 3.7, keeps: 2 } as const; // m/s, m
/** The street's infected make for the boat crew, or for the brothers. */
const streetDrift = {
  sway: 0.45,
  pace: 0.35,
  farthest: -39,
  girth: 0.4,
  spacing: 0.9,
  towards: { x: 0, z: -42 },
} as const; // m/s, m
const crossingConfig = { pace: 0.4, halts: 1.1, rate: 0.22 } as const; // m/s and m of the infected, 1/s of the brothers

/** One step of 1/60 s; the rules rely on its order. */
export function step(this: BreachView, dt: number): void {
  const { interior, run } = this;
  if (!interior) return;
  countTime(this, interior, dt);
  turnByKeys(this, interior, dt);
  walk(this, interior, dt);
  finishReload(run, interior, dt);
  collectItems(this, interior);
  noticeWeapon(this, interior);
  pullTrigger(this, interior);
  supportWithExplosives(this);
  for (const enemy of interior.enemies) moveEnemy(this, interior, enemy, dt);
  this.physics.separate(interior.enemies, dt);
  advanceCrossing(interior, dt);
  if (interior.joined && distance3(interior.patient, interior) > survivor.keeps) {
    this.physics.advance(interior.patient, interior, survivor.pace, dt);
  }
  this.advanceProjectiles(dt);
  advanceMines(this, interior, dt);
  advanceObjective(this, interior, dt);
  noticeOrder(this, interior);
  if (this.savedIn >= saveEvery && !interior.failed) {
    this.savedIn = 0;
    this.host.save();
  }
  if (interior.failed) this.pause();
}

function countTime(view: BreachView, interior: InteriorState, dt: number): void {
  interior.clock += dt;
  view.savedIn += dt;
  view.shotIn = interior.cooldown - dt;
  interior.cooldown = Math.max(0, view.shotIn);
  interior.invulnerable = Math.max(0, interior.invulnerable - dt);
  view.hitIn = Math.max(0, view.hitIn - dt);
  view.supportIn = Math.max(0, view.supportIn - dt);
}

/** -1, 0 or 1: which of two opposite keys is held. */
function held({ keys }: BreachView, plus: string, minus: string): number {
  return Number(keys.has(plus)) - Number(keys.has(minus));
}

function turnByKeys(view: BreachView, interior: InteriorState, dt: number): void {
  const zoom = interior.scope ? view.scopeZoom : 1;
  const turn = (dt * heroConfig.keyTurn * view.host.settings.fpsSensitivity) / zoom;
  interior.yaw += held(view, "ArrowLeft", "ArrowRight") * turn;
  const pitch = interior.pitch + held(view, "PageUp", "PageDown") * turn;
  interior.pitch = clampNumber(pitch, -steepestPitch, steepestPitch);
}

function walk(view: BreachView, interior: InteriorState, dt: number): void {
  const { keys, move, motion, stance, screen, physics, run } = view;
  const ahead = Number(keys.has("KeyW") || keys.has("ArrowUp"));
  const astern = Number(keys.has("KeyS") || keys.has("ArrowDown"));
  screen.scene.eyeHeight = stance.update(dt, view.host.settings.reducedMotion);
  motion.update(move.x + held(view, "KeyD", "KeyA"), move.z + astern - ahead, dt);
  const pace = interior.scope ? heroConfig.scopedPace : heroConfig.pace;
  const speed = pace * stance.speed * Math.min(heroConfig.fastest, run.upgrades.speed);
  const { x, z, yaw } = interior;
  const { right, back } = motion;
  const vx = (right * Math.cos(yaw) + back * Math.sin(yaw)) * speed;
  const vz = (back * Math.cos(yaw) - right * Math.sin(yaw)) * speed;
  physics.move(interior, vx, vz, dt);
  const moved = Math.hypot(interior.x - x, interior.z - z);
  screen.scene.walking = Math.min(1, moved / Math.max(0.001, dt * heroConfig.pace));
}

function finishReload(run: RunState, interior: InteriorState, dt: number): void {
  if (interior.reload <= 0) return;
  interior.reload = Math.max(0, interior.reload - dt);
  if (interior.reload === 0) fillMagazine(run, interior);
}

function collectItems(view: BreachView, interior: InteriorState): void {
  for (const item of interior.items) {
    if (distance3(item, interior) > heroConfig.reach || !takeInteriorItem(view.run, item)) continue;
    if (item.kind === "sniper") view.scopeRequested = false;
    view.host.audio.pickup();
    view.host.save();
  }
}

function noticeWeapon(view: BreachView, interior: InteriorState): void {
  const { weapon } = view.run.player;
  if (weapon === view.lastWeapon) return;
  view.lastWeapon = weapon;
  interior.scope = false;
}

function pullTrigger(view: BreachView, interior: InteriorState): void {
  const { controlMode, autoFire } = view.host.settings;
  const pulled = view.triggerPulled || view.firing || view.keys.has("Space");
  view.triggerPulled = false;
  if (isReloading(view.run.player.weapon, interior) || interior.cooldown > 0) return;
  const byItself = !interior.scope && controlMode === "simple" && autoFire;
  if (pulled || (byItself && view.targetEnemy())) view.fire();
}

function supportWithExplosives(view: BreachView): void {
  if (view.host.settings.controlMode !== "simple" || view.supportIn > 0) return;
  view.supportIn = support.every;
  const choice = chooseAutoExplosive(view.run, (a, b) => view.physics.sight(a, b));
  if (!choice) return;
  view.action(choice);
  view.supportIn = support.pause;
}

const walker: InteriorPoint = { x: 0, y: 0, z: 0 };

function moveEnemy(view: BreachView, interior: InteriorState, enemy: InteriorEnemy, dt: number): void {
  enemy.hit = Math.max(0, enemy.hit - dt);
  if (enemy.stagger) enemy.stagger = Math.max(0, enemy.stagger - dt);
  if (enemy.hp <= 0) enemy.fall = Math.min(enemyConfig.longestFall, enemy.fall + dt);
  else if (enemy.sector) wanderStreet(interior, enemy, dt);
  else hunt(view, interior, enemy, dt);
}

/** None may strike from where the hero can't strike back, as across a cabinet. */
function canStrike({ physics }: BreachView, feet: Readonly<InteriorPoint>, hero: Readonly<InteriorPoint>): boolean {
  return planarDistance(feet, hero) < enemyConfig.strikes && physics.canReach(feet, hero, strikeMargin);
}

function hunt(view: BreachView, interior: InteriorState, enemy: InteriorEnemy, dt: number): void {
  if (planarDistance(enemy, interior) < enemyConfig.wakes || interior.shots > 0) enemy.awake = true;
  if (!enemy.awake) return;
  const { speed, damage } = enemyKindTable[enemy.kind];
  walker.x = enemy.x;
  walker.y = enemy.height;
  walker.z = enemy.z;
  const free = !enemy.stagger && !enemy.strike;
  if (free && (planarDistance(enemy, interior) > enemyConfig.halts || !canStrike(view, walker, interior))) {
    view.physics.advance(walker, interior, Math.min(enemyConfig.fastest, speed), dt, enemy.id);
    enemy.x = walker.x;
    enemy.height = walker.y;
    enemy.z = walker.z;
  }
  enemy.angle = bearingTo(enemy, interior);
  if (!advanceStrike(enemy, dt, canStrike(view, walker, interior))) return;
  if (interior.invulnerable === 0) view.attacker = enemy;
  hurtPlayerInside(view.run, damage, enemy.kind);
  view.host.audio.hit();
}

/** Slides along the cargo and the others. Whoever stands in one of them, as in earlier versions, may leave. */
function walkInStreet({ enemies }: InteriorState, enemy: InteriorEnemy, x: number, z: number): void {
  const isBarred = (to: Point) => isWithinAny(streetCargo, to.x, to.z, streetDrift.girth);
  const isStuck = isBarred(enemy);
  const isFree = (to: Point) =>
    (isStuck || !isBarred(to)) &&
    !enemies.some((other) => {
      if (other === enemy || !other.sector || other.hp <= 0) return false;
      const distance = planarDistance(other, to);
      return distance < streetDrift.spacing && distance < planarDistance(other, enemy);
    });
  if (isFree({ x, z: enemy.z })) enemy.x = x;
  if (isFree({ x: enemy.x, z })) enemy.z = z;
}

function wanderStreet(interior: InteriorState, enemy: InteriorEnemy, dt: number): void {
  const { crossing = 0, clock } = interior;
  let target: Point = streetDrift.towards;
  if (haveBrothersSetOut(interior)) {
    target = { x: crossingWay.from + crossingWay.width * crossing, z: crossingWay.z };
    const brother = { x: target.x, z: clampNumber(enemy.z, crossingWay.z - crossingWay.gap, crossingWay.z) };
    const room = planarDistance(enemy, brother) - crossingConfig.halts;
    const goal = room > 0 ? target : brother; // whom the brothers ran into steps back
    const stride = crossingConfig.pace * dt;
    const share = clampNumber(room, -stride, stride) / Math.max(stride, planarDistance(enemy, goal));
    walkInStreet(interior, enemy, enemy.x + (goal.x - enemy.x) * share, enemy.z + (goal.z - enemy.z) * share);
  } else {
    const x = enemy.x + Math.sin(clock * 0.7 + enemy.seed * 6) * dt * streetDrift.sway;
    walkInStreet(interior, enemy, x, Math.max(streetDrift.farthest, enemy.z - dt * streetDrift.pace));
  }
  enemy.angle = bearingTo(enemy, target);
}

/** The brothers never run ahead of the cover that they get. */
function advanceCrossing(interior: InteriorState, dt: number): void {
  if (!haveBrothersSetOut(interior)) return;
  const covered = clearedThreats(interior) / coveredThreats;
  interior.crossing = Math.min(1, covered, (interior.crossing ?? 0) + dt * crossingConfig.rate);
}

function advanceObjective({ run, host }: BreachView, interior: InteriorState, dt: number): void {
  if (!advanceInteriorWork(run, dt)) return;
  host.audio.notify();
  host.say(interior.secured ? "wobbin-stack" : "wobbin-chirp");
  host.save();
}

/** With the next order the hero no longer looks for the rifle case: it would lead him away for nothing. */
function noticeOrder(view: BreachView, interior: InteriorState): void {
  const { run } = view;
  const order = interiorObjective(run)?.title;
  if (order === view.lastOrder) return;
  view.lastOrder = order;
  view.scopeRequested = false;
  if (!interior.secured) tellOfCover(run, interior);
}

/** Told once: written anew in each step, it would take the place of whatever a press answers. */
function tellOfCover(run: RunState, interior: InteriorState): void {
  if (run.district === districts.portDover && clearedThreats(interior) >= coveredThreats) {
    interior.hint = "BOAT CREW CLEAR / REACH THE UPSTAIRS LISTENING CONSOLE";
  }
  if (haveBrothersSetOut(interior) && interior.crossing === 1) {
    interior.hint = "CORRICK + DAKKO ACROSS / RETURN TO THE LAB CONSOLE";
    queueBrotherLine(run, "brother-lab-clear");
  }
}

/** Every hit that the hero takes in a building. */
export function hurtPlayerInside(run: RunState, amount: number, source: DamageSource = "unknown"): void {
  const interior = run.breach?.interior;
  if (!interior || interior.invulnerable > 0 || interior.failed) return;
  const { hp, shield } = run.player;
  damagePlayer(run.player, amount * difficultyOf(run).damage);
  recordDamage(run, source, hp, shield);
  interior.invulnerable = shelter.hit;
  if (useMedic(run) > 0) {
    interior.invulnerable = shelter.dressing;
    interior.hint = "MEDIC / EMERGENCY DRESSING USED";
  }
  if (run.player.hp > 0) return;
  interior.failed = true;
  interior.scope = false;
}
