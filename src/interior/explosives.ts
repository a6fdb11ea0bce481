import { planarDistance } from "../core/geometry";
import type { RunState } from "../core/run-state";
import { weaponTable } from "../core/tables";
import type { BreachView } from "./breach-view";
import { damageInteriorEnemy } from "./combat";
import { ceilingOver, distance3, floorUnder, type InteriorPoint } from "./plan";
import { type InteriorEnemy, type InteriorProjectile, type InteriorState, maxProjectiles } from "./record";

const blastConfig = { body: 0.7, felt: 5.5, feltWithin: 12 } as const; // m
const blasts = {
  plasma: { radius: 1.5, damage: weaponTable.plasma.damage },
  rocket: { radius: 5, damage: weaponTable.rocket.damage },
  grenade: { radius: 5.5, damage: 420 },
} as const;
const mine = { radius: 6, damage: 550, trigger: 2.5, arming: 1, longest: 2 } as const; // m, s

const flight = {
  gravity: 9.8,
  fuse: 1.6,
  longest: 3, // s
  short: 0.05, // m before what it struck, so that the blast sees the room
  contact: 0.7, // m
  chest: 1, // m
  top: 12, // m
  farthest: 48, // m
} as const;
const grenadeConfig = { radius: 0.12, bounce: 0.35, slide: 0.7, below: 0.12, speed: 12, lift: 4.8, pitch: 7 } as const;

/** Hurts every enemy that a blast reaches and sees; never the hero. */
export function explode(this: BreachView, at: Readonly<InteriorPoint>, radius: number, damage: number): void {
  const { interior, run, physics, screen, host } = this;
  if (!interior) return;
  const ground = { x: at.x, y: floorUnder(at), z: at.z };
  for (const enemy of interior.enemies) {
    const { x, z, height } = enemy;
    if (enemy.hp <= 0 || Math.hypot(x - at.x, height + blastConfig.body - at.y, z - at.z) > radius) continue;
    if (!enemy.sector && !physics.blastReaches(ground, { x, y: height, z })) continue;
    damageInteriorEnemy(run, enemy, damage * run.upgrades.damage);
  }
  screen.scene.explosion(at, radius);
  host.audio.explosion(true);
  if (radius >= blastConfig.felt && distance3(at, interior) <= blastConfig.feltWithin) host.impact();
}

/** Moves a grenade on, off floors, ceilings and walls. */
function tumble(view: BreachView, grenade: InteriorProjectile, dt: number): void {
  const { radius, bounce, slide } = grenadeConfig;
  const { x, z } = grenade;
  const speed = Math.hypot(grenade.vx, grenade.vz);
  const sideways = { x: grenade.vx / (speed || 1), y: 0, z: grenade.vz / (speed || 1) };
  const strikes = speed > 0 && view.wallHit(grenade, sideways, speed * dt) < speed * dt;
  const floor = floorUnder(grenade) + radius;
  const ceiling = ceilingOver(grenade) - radius;
  grenade.x += grenade.vx * dt;
  grenade.y += grenade.vy * dt;
  grenade.z += grenade.vz * dt;
  grenade.vy -= flight.gravity * dt;
  if (strikes) {
    grenade.x = x;
    grenade.z = z;
    grenade.vx *= -bounce;
    grenade.vz *= -bounce;
  }
  if (grenade.y > ceiling) {
    grenade.y = ceiling;
    grenade.vy = -Math.abs(grenade.vy) * bounce;
  } else if (grenade.y < floor) {
    grenade.y = floor;
    grenade.vy = Math.abs(grenade.vy) * bounce;
    grenade.vx *= slide;
    grenade.vz *= slide;
  }
}

/** Moves a rocket or a bolt on; true when it struck something. */
function fly(view: BreachView, bolt: InteriorProjectile, enemies: readonly InteriorEnemy[], dt: number): boolean {
  const speed = Math.hypot(bolt.vx, bolt.vy, bolt.vz);
  const travel = speed * dt;
  const direction = { x: bolt.vx / (speed || 1), y: bolt.vy / (speed || 1), z: bolt.vz / (speed || 1) };
  const open = view.wallHit(bolt, direction, travel);
  const struck = open < travel;
  const length = struck ? Math.max(0, open - flight.short) : travel;
  bolt.x += direction.x * length;
  bolt.y += direction.y * length;
  bolt.z += direction.z * length;
  return struck || enemies.some((enemy) => enemy.hp > 0 && distanceToChest(bolt, enemy) <= flight.contact);
}

function distanceToChest(at: Readonly<InteriorPoint>, { x, z, height }: InteriorEnemy): number {
  return Math.hypot(x - at.x, height + flight.chest - at.y, z - at.z);
}

/** Beyond what a stored run may hold. */
function isSpent({ x, y, z, age }: InteriorProjectile): boolean {
  return age > flight.longest || y < 0 || y > flight.top || Math.max(Math.abs(x), Math.abs(z)) > flight.farthest;
}

export function advanceProjectiles(this: BreachView, dt: number): void {
  const { interior } = this;
  if (!interior) return;
  const { projectiles, enemies } = interior;
  for (let index = 0; index < projectiles.length; ) {
    const projectile = projectiles[index];
    projectile.age += dt;
    let bursts: boolean;
    if (projectile.kind === "grenade") {
      tumble(this, projectile, dt);
      bursts = projectile.age >= flight.fuse;
    } else bursts = fly(this, projectile, enemies, dt);
    if (!bursts && !isSpent(projectile)) {
      index++;
      continue;
    }
    projectiles.splice(index, 1);
    const { radius, damage } = blasts[projectile.kind];
    this.explode(projectile, radius, damage);
  }
}

/** Arms the placed bombs, and sets off those that an enemy comes near to. */
export function advanceMines(view: BreachView, interior: InteriorState, dt: number): void {
  const { mines, enemies } = interior;
  for (let index = 0; index < mines.length; ) {
    const bomb = mines[index];
    bomb.armed = Math.min(mine.longest, bomb.armed + dt);
    const isNear = ({ hp, sector, x, z, height }: InteriorEnemy) =>
      hp > 0 && !sector && Math.hypot(x - bomb.x, height - bomb.y, z - bomb.z) <= mine.trigger;
    if (bomb.armed <= mine.arming || !enemies.some(isNear)) {
      index++;
      continue;
    }
    mines.splice(index, 1);
    view.explode(bomb, mine.radius, mine.damage);
  }
}

export function throwGrenade(view: BreachView, interior: InteriorState): void {
  const { run, stance, screen, host } = view;
  if (run.player.grenade <= 0 || interior.projectiles.length >= maxProjectiles) return;
  const { speed, lift, pitch, below } = grenadeConfig;
  const { direction } = view.ray();
  run.player.grenade--;
  screen.scene.throwGrenade();
  interior.projectiles.push({
    x: interior.x,
    y: interior.y + stance.height - below,
    z: interior.z,
    vx: direction.x * speed,
    vy: lift + direction.y * pitch,
    vz: direction.z * speed,
    age: 0,
    kind: "grenade",
  });
  host.audio.tone(420, 0.12, 0.06, "triangle", 170);
}

export function placeOrDetonateBomb(view: BreachView, interior: InteriorState): void {
  const { player } = view.run;
  const placed = interior.mines.splice(0);
  for (const bomb of placed) view.explode(bomb, mine.radius, mine.damage);
  if (placed.length > 0 || player.bombs <= 0) return;
  player.bombs--;
  interior.mines.push({ x: interior.x, y: interior.y, z: interior.z, armed: 0 });
  view.host.audio.tone(720, 0.08, 0.08);
}

/** When the simple controls throw or place something by themselves. */
const automatic = {
  reach: 9, // m
  sameFloor: 1, // m
  cone: 0.9, // cosine
  grenadeCrowd: 4,
  steepest: 0.65, // rad
  bombReach: 4, // m
  bombCrowd: 5,
} as const;

type Sight = (a: Readonly<InteriorPoint>, b: Readonly<InteriorPoint>) => boolean;

export function chooseAutoExplosive(run: RunState, sight: Sight): "grenade" | "bomb" | undefined {
  const interior = run.breach?.interior;
  if (!interior || interior.failed || run.phase !== "playing" || interior.scope || interior.reload > 0) return;
  if (interior.mines.length > 0 || interior.projectiles.some(({ kind }) => kind === "grenade")) return;
  const { yaw, pitch, y } = interior;
  const crowd = interior.enemies.filter(
    ({ hp, sector, x, z, height }) =>
      hp > 0 &&
      !sector &&
      Math.abs(height - y) <= automatic.sameFloor &&
      planarDistance({ x, z }, interior) <= automatic.reach &&
      sight(interior, { x, y: height, z }),
  );
  const ahead = crowd.filter((enemy) => {
    const distance = Math.max(0.01, planarDistance(enemy, interior));
    const along = -(enemy.x - interior.x) * Math.sin(yaw) - (enemy.z - interior.z) * Math.cos(yaw);
    return along / distance > automatic.cone;
  });
  const { grenade, bombs } = run.player;
  if (grenade > 0 && ahead.length >= automatic.grenadeCrowd && Math.abs(pitch) < automatic.steepest) return "grenade";
  const close = crowd.filter((enemy) => planarDistance(enemy, interior) <= automatic.bombReach);
  return bombs > 0 && close.length >= automatic.bombCrowd ? "bomb" : undefined;
}
