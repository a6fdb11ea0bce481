import { applyKillMilestones, milestoneBanner } from "../combat/supplies/milestones";
import { shotInterval } from "../combat/weapons/cadence";
import { ammoHeld, holdWeapon, spendPlasmaCore, syncWeaponRack } from "../combat/weapons/loadout";
import { offHeading, planarDistance } from "../core/geometry";
import { equipWeapon, type RunState } from "../core/run-state";
import { enemyKindTable, isWeaponKind, type WeaponKind, weaponKinds, weaponTable } from "../core/tables";
import type { BreachView } from "./breach-view";
import { standingEye } from "./eye";
import { type InteriorPoint, isOnTerrace, stairHeight } from "./plan";
import { passesWithin, type Ray } from "./rays";
import { createInteriorEnemy, type InteriorEnemy, type InteriorState, maxProjectiles } from "./record";

export const scopeConfig = { reach: 70, damage: 210, interval: 0.8 } as const; // m, s
export const magazineSize = 30;
export const reloadSeconds = 1.15;
const reactions = { flash: 0.22, stagger: 0.35, meleeStagger: 0.65 } as const; // s
const headshot = { scoped: 2, plain: 1.5, height: 1.55 } as const; // factors; m above the feet
const shotgunPellets = 3; // that find their mark
const hitMarker = 0.25; // s

const aimCone = { melee: 0.87, firearm: 0.985, chest: 1.25 } as const; // cosines; m
const aside = 0.6; // m from the line of aim that count at any distance, or the nearest would be the hardest to hit
/** How far behind a surface a target may be and still count as hit. */
export const grazing = { precise: 0.02, perSize: 0.4 } as const; // m
export const chestHeight = 1.3; // m, where a strike lands
const knockback = { reach: 1.3, length: 0.4 } as const; // of the distance to the hero; m
const flame = { reach: 9, halfAngle: 0.5 } as const; // m, rad
const boltSpeeds = { rocket: 18, plasma: 32 } as const; // m/s
const stairRunner = { id: 90, x: 7.8, z: 6 } as const;

function isFirearm(weapon: WeaponKind): boolean {
  return !weaponTable[weapon].melee;
}

function reachOf({ scope }: InteriorState, weapon: WeaponKind): number {
  return scope ? scopeConfig.reach : weaponTable[weapon].range;
}

/** Enemies in the street below can only be hit from the roof. */
function isExposed(enemy: InteriorEnemy, interior: InteriorState): boolean {
  return enemy.hp > 0 && (!enemy.sector || isOnTerrace(interior));
}

const toChest: InteriorPoint = { x: 0, y: 0, z: 0 };

/** Metres to an enemy that stands near enough to the line of aim, or Infinity. */
function distanceInCone(view: BreachView, aim: Ray, enemy: InteriorEnemy, nearest: number): number {
  const { run, interior, walls } = view;
  const { origin, direction } = aim;
  if (!interior) return Infinity;
  toChest.x = enemy.x - interior.x;
  toChest.y = enemy.height + aimCone.chest - interior.y - standingEye;
  toChest.z = enemy.z - interior.z;
  const distance = Math.hypot(toChest.x, toChest.y, toChest.z);
  if (distance >= nearest || distance === 0) return Infinity;
  toChest.x /= distance;
  toChest.y /= distance;
  toChest.z /= distance;
  const cosine = toChest.x * direction.x + toChest.y * direction.y + toChest.z * direction.z;
  const cone = isFirearm(run.player.weapon) ? aimCone.firearm : aimCone.melee;
  if (cosine <= cone && !passesWithin(aside, aim, enemy)) return Infinity;
  const open = distance - grazing.perSize * enemyKindTable[enemy.kind].size;
  if (walls.hit(origin, toChest, distance) < open || walls.hit(origin, direction, distance) < open) return Infinity;
  return distance;
}

/** The enemy that a shot fired now is meant for. */
export function targetEnemy(this: BreachView): InteriorEnemy | undefined {
  const { interior, run, precision } = this;
  if (!interior) return;
  const { weapon } = run.player;
  const reach = reachOf(interior, weapon);
  const aim = this.ray();
  let aimed: InteriorEnemy | undefined;
  let near: InteriorEnemy | undefined;
  let aimedAt = reach;
  let nearAt = reach;
  for (const enemy of interior.enemies) {
    if (!isExposed(enemy, interior)) continue;
    const hit = interior.scope || isFirearm(weapon) ? precision.query(aim.origin, aim.direction, enemy) : undefined;
    if (hit && hit.distance < aimedAt) {
      const open = this.wallHit(aim.origin, aim.direction, hit.distance);
      if (open >= hit.distance - grazing.precise) {
        aimed = enemy;
        aimedAt = hit.distance;
      }
    }
    if (interior.scope || aimed) continue;
    const distance = distanceInCone(this, aim, enemy, nearAt);
    if (distance === Infinity) continue;
    near = enemy;
    nearAt = distance;
  }
  return aimed ?? near;
}

/** One shot or strike of whatever the hero holds. */
export function fire(this: BreachView): void {
  const { interior, run } = this;
  if (!interior || !hasRounds(this, interior)) return;
  const { weapon } = run.player;
  spendShot(run, interior, this.shotIn);
  if (interior.scope && interior.wave === 0) sendStairRunner(this, interior);
  this.screen.scene.update(run, 0); // so that the tracer starts at the muzzle
  const aim = this.ray();
  if (weapon === "rocket" || weapon === "plasma") {
    this.screen.scene.kickWeapon(weapon);
    launch(interior, aim.origin, flightDirection(this, aim), weapon);
    this.host.audio.weaponShot(weapon);
  } else if (weapon === "flamethrower") {
    burnAhead(this, interior, aim);
  } else shootOrStrike(this, interior, aim);
}

/** Whether there is something to fire; if not, the hero helps himself. */
function hasRounds(view: BreachView, interior: InteriorState): boolean {
  const { run, host } = view;
  if (run.player.ammo === 0) {
    if (spendPlasmaCore(run)) {
      view.lastWeapon = "saber";
      host.audio.energyBlade(true);
      host.say("vobb-blade");
    } else cycleInteriorWeapon(run);
    return false;
  }
  if (interior.scope) {
    if (interior.sniperAmmo > 0) return true;
    interior.scope = false;
    interior.hint = "PRECISION ROUNDS EXHAUSTED / CARRIED WEAPONS READY";
    return false;
  }
  if (!isFirearm(run.player.weapon) || interior.clip > 0) return true;
  interior.reload = reloadSeconds;
  return false;
}

function spendShot(run: RunState, interior: InteriorState, left: number): void {
  const { player, upgrades } = run;
  const interval = interior.scope ? scopeConfig.interval : weaponTable[player.weapon].interval;
  interior.cooldown = shotInterval(interval, upgrades.fireRate, left);
  interior.shots++;
  if (interior.scope) interior.sniperAmmo--;
  else {
    if (player.ammo > 0) player.ammo--;
    if (isFirearm(player.weapon)) interior.clip--;
  }
  syncWeaponRack(run);
}

/** The first scoped shot is heard on the stairs. */
function sendStairRunner({ host }: BreachView, interior: InteriorState): void {
  const { id, x, z } = stairRunner;
  const height = stairHeight(x, z, 0);
  interior.wave = 1;
  interior.enemies.push({ ...createInteriorEnemy(id, "runner", x, z, height), awake: true });
  interior.hint = `FOOTSTEPS / SOMEONE IS COMING ${interior.y > height ? "UP" : "DOWN"} THE STAIRS`;
  host.audio.noiseBurst(0.15, 0.07, 600);
}

/** To the chest of whom a bullet would hit, since bolts and rockets fly past a head. Straight on where the chest is hidden. */
function flightDirection(view: BreachView, { origin, direction }: Ray): Readonly<InteriorPoint> {
  const target = view.targetEnemy();
  if (!target) return direction;
  const x = target.x - origin.x;
  const y = target.height + chestHeight - origin.y;
  const z = target.z - origin.z;
  const distance = Math.hypot(x, y, z);
  const toChest = { x: x / distance, y: y / distance, z: z / distance };
  const open = distance - grazing.perSize * enemyKindTable[target.kind].size;
  return view.wallHit(origin, toChest, distance) < open ? direction : toChest;
}

function launch(
  { projectiles }: InteriorState,
  origin: Readonly<InteriorPoint>,
  direction: Readonly<InteriorPoint>,
  kind: keyof typeof boltSpeeds,
): void {
  if (projectiles.length >= maxProjectiles) return;
  const speed = boltSpeeds[kind];
  const velocity = { vx: direction.x * speed, vy: direction.y * speed, vz: direction.z * speed };
  projectiles.push({ ...origin, ...velocity, age: 0, kind });
}

function burnAhead(view: BreachView, interior: InteriorState, aim: Ray): void {
  const { run, physics, screen, host } = view;
  const { direction } = aim;
  const nozzle = { x: interior.x, z: interior.z, angle: Math.atan2(direction.x, direction.z) };
  for (const enemy of interior.enemies) {
    if (enemy.hp <= 0 || enemy.sector || planarDistance(enemy, interior) > flame.reach) continue;
    if (offHeading(nozzle, enemy) >= flame.halfAngle && !passesWithin(aside, aim, enemy)) continue;
    if (!physics.sight(interior, { x: enemy.x, y: enemy.height, z: enemy.z })) continue;
    damageInteriorEnemy(run, enemy, weaponTable.flamethrower.damage * run.upgrades.damage);
  }
  screen.scene.flame();
  host.audio.noiseBurst(0.08, 0.36, 1800);
}

function shootOrStrike(view: BreachView, interior: InteriorState, { origin, direction }: Ray): void {
  const { run, screen } = view;
  const { weapon } = run.player;
  const target = view.targetEnemy();
  const reach = reachOf(interior, weapon);
  const open = view.wallHit(origin, direction, reach);
  const end = {
    x: origin.x + direction.x * open,
    y: origin.y + direction.y * open,
    z: origin.z + direction.z * open,
  };
  const impact = target && findImpact(view, interior, target, reach, open);
  if (target && impact) {
    Object.assign(end, impact.point);
    landHit(view, interior, target, impact.head);
  }
  screen.scene.shot(weapon, origin, end, impact !== undefined);
  playShot(view, interior, weapon, impact !== undefined);
}

interface Impact {
  point: InteriorPoint;
  head: boolean;
}

/** Where a shot meets its target, unless a wall or the distance is in the way. */
function findImpact(
  { run, precision, aim: { origin, direction } }: BreachView,
  { scope }: InteriorState,
  target: InteriorEnemy,
  reach: number,
  open: number,
): Impact | undefined {
  const firearm = isFirearm(run.player.weapon);
  const precise = firearm ? precision.query(origin, direction, target) : undefined;
  if (scope && !precise) return;
  const point = precise ? { ...precise.point } : { x: target.x, y: target.height + chestHeight, z: target.z };
  const distance = Math.hypot(point.x - origin.x, point.y - origin.y, point.z - origin.z);
  const slack = scope ? grazing.precise : grazing.perSize * enemyKindTable[target.kind].size;
  if (distance >= reach || distance >= open + slack) return;
  if (scope) return { point, head: precise?.headshot === true };
  const climb = direction.y / Math.hypot(direction.x, direction.z);
  const height = origin.y + climb * planarDistance(origin, target);
  return { point, head: firearm && height > target.height + headshot.height };
}

function landHit(view: BreachView, interior: InteriorState, target: InteriorEnemy, head: boolean): void {
  const { run, host, screen } = view;
  const { weapon } = run.player;
  const { damage, melee } = weaponTable[weapon];
  const base = interior.scope ? scopeConfig.damage : damage * (weapon === "shotgun" ? shotgunPellets : 1);
  const bonus = interior.scope ? headshot.scoped : headshot.plain;
  const died = damageInteriorEnemy(run, target, base * (head ? bonus : 1) * run.upgrades.damage);
  view.hitIn = hitMarker;
  view.hitText = head ? "HEADSHOT" : died ? "ELIMINATED" : "HIT";
  host.audio.hit(target.kind === "armored");
  if (!melee) return;
  if (died) screen.scene.finish(target, weapon);
  target.stagger = reactions.meleeStagger;
  knockBack(view, interior, target);
}

function knockBack({ physics }: BreachView, hero: InteriorPoint, enemy: InteriorEnemy): void {
  const spot = { x: enemy.x, y: enemy.height, z: enemy.z };
  const { reach, length } = knockback;
  const beyond = { x: enemy.x + reach * (enemy.x - hero.x), z: enemy.z + reach * (enemy.z - hero.z) };
  physics.nudge(spot, beyond, length);
  enemy.x = spot.x;
  enemy.z = spot.z;
  enemy.height = spot.y;
}

function playShot({ host: { audio } }: BreachView, { scope }: InteriorState, weapon: WeaponKind, landed: boolean) {
  if (weapon === "chainsaw") {
    audio.noiseBurst(0.09, landed ? 0.16 : 0.09, 1450);
    audio.tone(95, 0.08, 0.055, "sawtooth", 160);
  } else if (!isFirearm(weapon)) {
    audio.alleyFinish(weapon, landed);
    if (landed && weapon === "saber") audio.energyBlade(false);
  } else {
    audio.weaponShot(weapon === "machinegun" ? weapon : "rifle");
    if (scope) audio.tone(145, 0.09, 0.05, "triangle", 75);
  }
}

/** True when the enemy died of it. */
export function damageInteriorEnemy(run: RunState, enemy: InteriorEnemy, amount: number): boolean {
  const interior = run.breach?.interior;
  if (!interior || enemy.hp <= 0 || !Number.isFinite(amount) || amount <= 0) return false;
  enemy.hp = Math.max(0, enemy.hp - amount);
  enemy.hit = reactions.flash;
  enemy.stagger = reactions.stagger;
  enemy.awake = true;
  enemy.strike = undefined;
  if (enemy.hp > 0) return false;
  interior.kills++;
  run.kills++;
  run.waveKills++;
  run.score += enemyKindTable[enemy.kind].score;
  for (const count of applyKillMilestones(run)) interior.hint = `POWER UP / ${milestoneBanner(count)}`;
  return true;
}

/** What can be taken in hand inside, in the order of the weapon table. */
export function carriedWeapons(run: RunState): WeaponKind[] {
  return weaponKinds.filter((kind) => kind !== "transitioner" && (kind === "rifle" || ammoHeld(run, kind) > 0));
}

/** Whether a cycle would only come back to the weapon in hand. */
export function isOnlyChoice(run: RunState, melee: boolean): boolean {
  const carried = carriedWeapons(run).filter((kind) => weaponTable[kind].melee === melee);
  return carried.length === 1 && carried[0] === run.player.weapon && !run.breach?.interior?.scope;
}

/** Takes the next carried firearm, or close-combat weapon, in hand. */
export function cycleInteriorWeapon(run: RunState, melee = false): void {
  const interior = run.breach?.interior;
  if (!interior) return;
  const carried = carriedWeapons(run).filter((kind) => weaponTable[kind].melee === melee);
  if (carried.length === 0) interior.hint = "Find the marked tool case downstairs";
  else equipInteriorWeapon(run, carried[(carried.indexOf(run.player.weapon) + 1) % carried.length]);
}

/** Takes a carried weapon in hand with a full magazine; false when it is not carried or has run dry. */
export function equipInteriorWeapon(run: RunState, kind: WeaponKind): boolean {
  const interior = run.breach?.interior;
  if (!interior || !isWeaponKind(kind) || kind === "transitioner") return false;
  const stock = syncWeaponRack(run)[kind] ?? 0;
  if (kind !== "rifle" && stock <= 0) return false;
  equipWeapon(run.player, kind);
  if (kind !== "rifle") run.player.ammo = stock;
  fillMagazine(run, interior);
  interior.scope = false;
  return true;
}

export function fillMagazine({ player }: RunState, interior: InteriorState): void {
  interior.clip = player.ammo < 0 ? magazineSize : Math.min(magazineSize, player.ammo);
}

/** A blade that is drawn during a reload strikes at once. */
export function isReloading(weapon: WeaponKind, { reload }: InteriorState): boolean {
  return reload > 0 && isFirearm(weapon);
}

export function canReload({ player }: RunState, { reload, clip }: InteriorState): boolean {
  return reload === 0 && clip < magazineSize && isFirearm(player.weapon);
}

export function reload({ run }: BreachView, interior: InteriorState): void {
  if (canReload(run, interior)) interior.reload = reloadSeconds;
}

/** Gives back what the scoped rifle took the place of, with its magazine as it was. */
export function lowerScope({ run, laidAside }: BreachView, interior: InteriorState): void {
  if (!interior.scope) return;
  interior.scope = false;
  const stock = syncWeaponRack(run)[laidAside] ?? 0;
  if (stock > 0) holdWeapon(run, laidAside, stock);
}

/** Raises the scoped rifle, or says where to find its rounds. */
export function toggleScope(view: BreachView, interior: InteriorState): void {
  const { run } = view;
  if (interior.scope) lowerScope(view, interior);
  else if (interior.sniperAmmo > 0) {
    view.laidAside = run.player.weapon;
    syncWeaponRack(run);
    equipWeapon(run.player, "rifle");
    view.lastWeapon = "rifle";
    interior.scope = true;
  } else {
    view.scopeRequested = interior.items.some(({ kind, taken }) => kind === "sniper" && !taken);
    interior.hint = view.scopeRequested
      ? "SCOPED RIFLE CASE / FOLLOW THE MINT ROUTE"
      : "PRECISION ROUNDS EXHAUSTED / SWITCH TO YOUR CARRIED WEAPONS";
  }
}
