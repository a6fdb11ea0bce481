import type { WrackfenGame } from "../../core/game";
import { bearingTo, distanceAhead, distanceAside, type Point, planarDistance, pointAlong } from "../../core/geometry";
import type { PlayerState } from "../../core/run-state";
import { heroSees } from "../../core/street/physics";
import { isOnScreen } from "../../core/street/street-view";
import { enemyKindTable, isHostile, vehicleTable, type WeaponKind, weaponTable } from "../../core/tables";
import { distanceToHero, type Enemy, hitRadius } from "../enemies/enemy";
import { drumAimConfig, type FuelDrum, fuelDrumConfig, pickFuelDrumTarget } from "../hazards/fuel-drums";
import { hazardTable } from "../hazards/hazard-sites";
import { isUnspent } from "../hazards/hazards";
import { plasmaBoltWidth } from "./firing";
import { plainRocket } from "./kits";

const aimConfig = {
  minDistance: 0.01, // m
  laneWidth: 0.2, // m, a bullet's
  coneCosine: Math.cos(Math.PI / 9), // around the aim stick
  offStickCost: 5, // in ranges, for a right angle
  loyalty: 0.72, // the current target counts as this much nearer
  stickReach: 20, // m
  ahead: 12, // m
} as const;

/** How large the infected are drawn, arms and all; a shot must pass nearer. */
const bodyConfig = { radius: 0.5, height: 2 } as const; // m, at size 1

/** An enemy closer than the reach counts as so much nearer still. */
const urgency = { touching: { reach: 2.8, weight: 0.38 }, attacking: { reach: 9, weight: 0.56 } } as const;

/** Enemies this close take the aim off the boss, unless the shot at him hits them too. */
const closeThreat = { touching: 3.4, attacking: 8 } as const; // m

const fuelAimConfig = { scan: 0.35, height: 1.1 } as const; // s, m
const drumWeapons: readonly WeaponKind[] = ["rifle", "machinegun", "shotgun", "plasma", "rocket"];

type Visible = (enemy: Enemy) => boolean;

function aimRange({ vehicle, weapon }: PlayerState): number {
  return vehicle ? vehicleTable[vehicle.kind].range : weaponTable[weapon].range;
}

function isAttacking({ intent }: Enemy): boolean {
  return intent !== undefined && intent.phase !== "recover" && intent.kind !== "summon";
}

function urgencyWeight(enemy: Enemy, distance: number): number {
  if (distance < urgency.touching.reach) return urgency.touching.weight;
  return distance < urgency.attacking.reach && isAttacking(enemy) ? urgency.attacking.weight : 1;
}

/** The most pressing enemy in range; with a direction, only within a narrow cone around it. */
export function pickAimTarget(
  hero: Point,
  enemies: readonly Enemy[],
  range: number,
  current: number | null,
  visible: Visible,
  direction?: Point,
): Enemy | undefined {
  let best: Enemy | undefined;
  let bestScore = Infinity;
  for (const enemy of enemies) {
    const distance = distanceToHero(enemy, hero);
    if (distance < aimConfig.minDistance || distance > range || !isHostile(enemy)) continue;
    const cosine = direction ? cosineTo(hero, direction, enemy) : 1;
    if (cosine < aimConfig.coneCosine) continue;
    const weight = urgencyWeight(enemy, distance) * (enemy.id === current ? aimConfig.loyalty : 1);
    const score = distance * weight + (1 - cosine) * range * aimConfig.offStickCost;
    // Sight is the dear test, so only an enemy that would win pays for it.
    if (!(score < bestScore && visible(enemy))) continue;
    best = enemy;
    bestScore = score;
  }
  return best;
}

function cosineTo(from: Point, direction: Point, target: Point): number {
  const along = (target.x - from.x) * direction.x + (target.z - from.z) * direction.z;
  return along / (planarDistance(from, target) * Math.hypot(direction.x, direction.z));
}

function isCloseThreat(hero: Point, enemy: Enemy): boolean {
  return isHostile(enemy) && distanceToHero(enemy, hero) < closeThreat[isAttacking(enemy) ? "attacking" : "touching"];
}

/** The boss, if a shot at him also covers every close threat. */
function bossFocus(
  hero: Point,
  enemies: readonly Enemy[],
  range: number,
  visible: Visible,
  covers: (boss: Enemy, threat: Enemy) => boolean,
): Enemy | undefined {
  const boss = enemies.find(
    (enemy) => enemy.kind === "boss" && enemy.hp > 0 && planarDistance(hero, enemy) < range && visible(enemy),
  );
  if (!boss) return;
  const isMissed = (enemy: Enemy) =>
    enemy !== boss && isCloseThreat(hero, enemy) && !covers(boss, enemy) && visible(enemy);
  return enemies.some(isMissed) ? undefined : boss;
}

export function rocketBossFocus(
  hero: Point,
  enemies: readonly Enemy[],
  range: number,
  visible: Visible,
): Enemy | undefined {
  return bossFocus(hero, enemies, range, visible, (boss, threat) => planarDistance(boss, threat) <= plainRocket.radius);
}

export function plasmaBossFocus(
  hero: Point,
  enemies: readonly Enemy[],
  range: number,
  visible: Visible,
  laneHalfWidth: number,
): Enemy | undefined {
  const focus = bossFocus(hero, enemies, range, visible, (boss, threat) => {
    const lane = bearingTo(hero, boss);
    const along = distanceAhead(hero, lane, threat);
    return along > 0 && along < range && distanceAside(hero, lane, threat) < laneHalfWidth;
  });
  return focus && planarDistance(hero, focus) > aimConfig.minDistance ? focus : undefined;
}

function chooseTarget(game: WrackfenGame, range: number, direction?: Point): Enemy | undefined {
  const { player, zombies, bossSpawned } = game.state;
  const camera = game.simple ? game.graphics.camera : undefined;
  const visible = (enemy: Enemy) =>
    (!camera || isOnScreen(camera, enemy.x, enemy.z, enemyKindTable[enemy.kind].size)) && heroSees(game, enemy);
  let boss: Enemy | undefined;
  if (bossSpawned && !player.vehicle && !direction) {
    if (player.weapon === "rocket") boss = rocketBossFocus(player, zombies, range, visible);
    if (player.weapon === "plasma")
      boss = plasmaBossFocus(player, zombies, range, visible, hitRadius("boss") + plasmaBoltWidth);
  }
  return boss ?? pickAimTarget(player, zombies, range, game.aimTarget, visible, direction);
}

function aimAt({ aimPoint }: WrackfenGame, { x, z }: Point): void {
  aimPoint.x = x;
  aimPoint.z = z;
}

/** What the player sees under his mouse: the foremost body between the camera and the ground there, or that ground. */
function pointUnderMouse({ state, graphics, hazardSites, input: { mouse } }: WrackfenGame): Point {
  const ground = graphics.groundPoint(mouse.x, mouse.y);
  const eye = graphics.camera.position;
  const towardsEye = bearingTo(ground, eye);
  const sin = Math.sin(towardsEye);
  const cos = Math.cos(towardsEye);
  const hiddenPerHeight = planarDistance(ground, eye) / eye.y;
  const foremost = { x: ground.x, z: ground.z };
  let nearest = -Infinity;
  // Takes numbers, as enemies, drums and hazards are not of one shape (ARCHITECTURE.md).
  const look = (x: number, z: number, radius: number, height: number) => {
    const along = (x - ground.x) * sin + (z - ground.z) * cos;
    if (along <= nearest || along < -radius || along > hiddenPerHeight * height) return;
    if (Math.abs((x - ground.x) * cos - (z - ground.z) * sin) > radius) return;
    foremost.x = x;
    foremost.z = z;
    nearest = along;
  };
  for (const enemy of state.zombies) {
    const { size } = enemyKindTable[enemy.kind];
    if (isHostile(enemy)) look(enemy.x, enemy.z, bodyConfig.radius * size, bodyConfig.height * size);
  }
  for (const drum of state.fuelDrums ?? []) {
    if (drum.phase !== "spent") look(drum.x, drum.z, fuelDrumConfig.bodyRadius, fuelAimConfig.height);
  }
  for (const site of hazardSites) {
    const { hitRadius, height } = hazardTable[site.kind];
    if (isUnspent(state, site)) look(site.x, site.z, hitRadius, height);
  }
  return foremost;
}

/** Where the stick points in the picture, seen from the hero: over the ground, which lies slanted there. */
function stickDirection({ graphics, input: { aim }, state: { player } }: WrackfenGame): Point {
  const feet = graphics.screenPoint(player.x, player.z);
  const { x, z } = graphics.groundPoint(feet.x + aim.x, feet.y + aim.z);
  return { x: x - player.x, z: z - player.z };
}

/** Chooses this step's target and the point that the hero turns to: by stick, by mouse or by himself. */
export function findAim(this: WrackfenGame): void {
  const { player, phase } = this.state;
  const { aim: stick, mouse } = this.input;
  const range = aimRange(player);
  const reach = Math.max(aimConfig.stickReach, range);
  const autoAim = this.simple || this.settings.autoAim;
  const direction = !this.simple && stick.active ? stickDirection(this) : undefined;
  const byMouse = !this.simple && !direction && mouse.active && (mouse.down || !autoAim);
  const target = autoAim ? chooseTarget(this, range, direction) : undefined;

  if (byMouse) aimAt(this, pointUnderMouse(this));
  else if (target) aimAt(this, target);
  else if (direction) aimAlong(this, Math.atan2(direction.x, direction.z), reach);
  else if (!autoAim) aimAlong(this, player.angle, reach, aimConfig.ahead);

  this.fuelAim = chooseDrum(this, range);
  this.aimTarget = target && !this.fuelAim ? target.id : null;
  if (this.fuelAim) aimAt(this, this.fuelAim);
  const marked = phase === "playing" && !this.simple && (mouse.down || !autoAim || stick.active);
  this.graphics.setAim(this.aimPoint.x, this.aimPoint.z, marked);
}

/** Neither a stick nor a heading tells a distance: what bursts at the aim point bursts at the first enemy on the way. */
function aimAlong(game: WrackfenGame, heading: number, reach: number, clearReach = reach): void {
  const { player, zombies } = game.state;
  const lane = game.shotTargets.collect(zombies, player.x, player.z, heading, reach, aimConfig.laneWidth);
  const first = lane.find(({ enemy }) => heroSees(game, enemy));
  aimAt(game, pointAlong(player, heading, first?.along ?? clearReach));
}

/** With simple controls the hero shoots a drum in a crowd by himself, while nothing is upon him. */
function chooseDrum(game: WrackfenGame, range: number): FuelDrum | null {
  const run = game.state;
  const armed = !run.player.vehicle && drumWeapons.includes(run.player.weapon);
  if (!game.simple || game.practice || game.divineControlsLocked || !armed) return null;
  let drum = game.fuelAim ?? undefined;
  if (run.time >= game.fuelScanAt) {
    game.fuelScanAt = run.time + fuelAimConfig.scan;
    const onScreen = ({ x, z }: FuelDrum) => isOnScreen(game.graphics.camera, x, z, fuelAimConfig.height);
    drum = pickFuelDrumTarget(run, range, (from, to) => game.fuelSight(from, to), onScreen);
  }
  return drum && isSafeToShoot(game, drum, range) ? drum : null;
}

function isSafeToShoot(game: WrackfenGame, drum: FuelDrum, range: number): boolean {
  const { player, zombies } = game.state;
  const distance = planarDistance(player, drum);
  if (drum.phase !== "sealed" || distance < drumAimConfig.safeDistance || distance > range) return false;
  const isUponHero = (enemy: Enemy) => isHostile(enemy) && distanceToHero(enemy, player) <= drumAimConfig.pressed;
  return game.fuelSight(player, drum) && !zombies.some(isUponHero);
}

/** Something is worth a shot; with auto-aim only the aimed enemy counts. */
export function hasTarget(this: WrackfenGame): boolean {
  if (this.fuelAim) return true;
  const { player, zombies } = this.state;
  const range = aimRange(player);
  const aimedOnly = this.simple || this.settings.autoAim;
  return zombies.some((enemy) => {
    if ((aimedOnly && enemy.id !== this.aimTarget) || !isHostile(enemy)) return false;
    return planarDistance(player, enemy) < range && heroSees(this, enemy);
  });
}
