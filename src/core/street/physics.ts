import { type Body, Box, Circle, type Contact, type ContactImpulse, Polygon, type Shape, World } from "planck";
import { bodyRadius, distanceToHero, type Enemy } from "../../combat/enemies/enemy";
import { NavigationNeighborhood } from "../../combat/enemies/steering";
import { fuelDrumConfig, placeFuelDrums } from "../../combat/hazards/fuel-drums";
import { placeSceneryHazards } from "../../combat/hazards/hazard-sites";
import { ensureScenery } from "../../combat/hazards/hazards";
import { findKickRack } from "../../combat/hazards/kick-rack";
import { findServiceAlley, serviceAlleyWalls } from "../../combat/hazards/service-alley";
import { wearVehicle } from "../../combat/vehicles/vehicle-wear";
import { wallCrashDamage } from "../../combat/vehicles/vehicles";
import { RescueNavigator } from "../../missions/guidance/routes";
import { gateBarrier, parkedTransport } from "../../missions/rescues/convoy-road";
import type { WrackfenGame } from "../game";
import { type Point, planarDistance } from "../geometry";
import { mergeRecordIds, recordSites } from "../progress/street-records";
import { isGarageVehicle, isHostile, type VehicleFootprint, type VehicleKind, vehicleFootprint } from "../tables";
import { AccessGrid } from "./access-grid";
import { collisionBits } from "./collision-bits";
import { isWithinAny, type Obstacle, townEdge } from "./district-layout";
import { shortenRoundContacts } from "./round-contacts";
import type { ShotSurface } from "./wall-sight";

// The world is the street seen from above: its y is the street's z.

const physicsConfig = {
  velocityIterations: 6,
  positionIterations: 2,
  freeExtent: 46, // m from the centre
  sightSlack: 0.05, // m
  targetSlack: 0.5, // m: an enemy pressed against a wall still counts as seen
} as const;
const heroBody = { radius: 0.48, ridingRadius: 1.15, density: 12 } as const;
const enemyBody = { density: 1, bossDensity: 10, damping: 0.8 } as const;
const wallCrash = { impulse: 1, cooldown: 0.65 } as const;

const boundary = townEdge + 0.5;
const boundaryWalls: readonly Obstacle[] = [
  { x: 0, z: -boundary, w: 100, d: 1 },
  { x: 0, z: boundary, w: 100, d: 1 },
  { x: -boundary, z: 0, w: 1, d: 100 },
  { x: boundary, z: 0, w: 1, d: 100 },
];

shortenRoundContacts();

/** Builds the street of the current run afresh. The hero stands on foot until `updatePlayerFixture` is called. */
export function buildPhysics(this: WrackfenGame): void {
  this.kickPush.time = 0;
  layOutAlleys(this);
  layOutHazards(this);
  this.refreshStreetAccess();
  layOutRecords(this);
  this.ramContacts.clear();
  this.wallHitCooldown = 0;
  buildWorld(this);
}

function layOutAlleys(game: WrackfenGame): void {
  const { obstacles } = game.graphics;
  const { shortcut, kickRack } = game.state;
  game.shortcutWorking = false;
  game.shortcutLayout = shortcut && !game.practice ? findServiceAlley(obstacles) : undefined;
  game.shortcutWalls = shortcut && game.shortcutLayout ? serviceAlleyWalls(game.shortcutLayout, shortcut.open) : [];
  game.kickRackLayout = kickRack && !game.practice ? findKickRack(obstacles) : undefined;
  game.kickRackWarned = false;
  game.kickRackExplained = false;
}

function layOutHazards(game: WrackfenGame): void {
  const run = game.state;
  if (game.practice) run.fuelDrums = [];
  run.fuelDrums ??= placeFuelDrums(new AccessGrid(streetWalls(game)), run.player);
  const side = 2 * fuelDrumConfig.halfWidth;
  game.fuelObstacles = run.fuelDrums.map(({ x, z }) => ({ x, z, w: side, d: side }));
  game.fuelAim = null;
  game.fuelScanAt = 0;
  game.fuelThreats.clear();
  game.fuelBaitExplained = false;
  game.hazardSites = placeSceneryHazards(game.graphics.obstacles);
  if (!game.practice) ensureScenery(run, game.hazardSites);
}

function layOutRecords(game: WrackfenGame): void {
  const run = game.state;
  const known = game.saves.profile().memories;
  run.memories = mergeRecordIds(run.memories, known);
  game.memorySavePending = run.memories.some((id) => !known?.includes(id));
  game.memoryDiscovery.reset();
  game.memoryLocations = game.practice ? [] : recordSites(run.district, game.graphics.obstacles, game.supplyAccess);
}

function streetWalls(game: WrackfenGame): Obstacle[] {
  return [...game.graphics.obstacles, ...game.shortcutWalls, ...game.kickRackWalls];
}

function buildWorld(game: WrackfenGame): void {
  const run = game.state;
  const world = new World({ gravity: { x: 0, y: 0 } });
  world.on("post-solve", (contact, impulse) => wearOnWallCrash(game, contact, impulse));
  game.physics = world;
  game.convoyBody = undefined;
  game.convoyGateBody = undefined;

  const addWall = (box: Obstacle) => addStaticBox(world, box, "wall");
  game.graphics.obstacles.forEach(addWall);
  for (const drum of game.fuelObstacles) addStaticBox(world, drum, "fuel");
  const gate = game.shortcutWalls.map(addWall).at(-1);
  game.shortcutBody = run.shortcut?.open ? undefined : gate;
  game.kickRackBody = game.kickRackWalls.map(addWall).at(0);
  boundaryWalls.forEach(addWall);

  const position = { x: run.player.x, y: run.player.z };
  game.playerBody = world.createDynamicBody({ position, fixedRotation: true, userData: "player" });
  fitHero(game.playerBody, heroShape());
  game.enemyBodies.clear();
  for (const enemy of run.zombies) game.createEnemyBody(enemy);
}

function addStaticBox(world: World, box: Obstacle, mark: "wall" | "fuel"): Body {
  const body = world.createBody({ position: { x: box.x, y: box.z }, userData: mark });
  body.createFixture(new Box(box.w / 2, box.d / 2), { friction: 0, filterCategoryBits: collisionBits[mark] });
  return body;
}

/** 1 for a ride that meets a wall squarely, and hardly anything for one that scrapes along it. */
function headOn(course: number, contact: Contact): number {
  const normal = contact.getWorldManifold(null)?.normal;
  return normal ? Math.abs(normal.x * Math.cos(course) + normal.y * Math.sin(course)) : 1;
}

function wearOnWallCrash(game: WrackfenGame, contact: Contact, impulse: ContactImpulse): void {
  const { vehicle } = game.state.player;
  if (!vehicle || game.practice || game.wallHitCooldown > 0) return;
  const first = contact.getFixtureA().getBody();
  const second = contact.getFixtureB().getBody();
  if (first !== game.playerBody && second !== game.playerBody) return;
  if (first.getUserData() !== "wall" && second.getUserData() !== "wall") return;
  if (!impulse.normalImpulses.some((push) => push > wallCrash.impulse)) return;
  const damage = wallCrashDamage(game.impactSpeed * headOn(game.impactCourse, contact));
  if (damage <= 0) return;
  wearVehicle(vehicle, damage);
  game.wallHitCooldown = wallCrash.cooldown;
  game.audio.hurt();
}

/** Renews sight, walking grid, routes and minimap; call it whenever a wall or a gate comes or goes. */
export function refreshStreetAccess(this: WrackfenGame): void {
  const { convoy } = this.state;
  const mapped = [...this.graphics.obstacles, ...this.fuelObstacles, ...this.shortcutWalls, ...this.kickRackWalls];
  if (convoy?.gate && !convoy.gate.open) mapped.push(gateBarrier(convoy));
  const boxes = convoy?.phase === "complete" ? [...mapped, parkedTransport(convoy)] : mapped;
  this.wallSight.setWalls([...streetWalls(this), ...boundaryWalls]);
  this.navigationObstacles = boxes;
  this.navigationNeighborhood = new NavigationNeighborhood(boxes);
  this.supplyAccess = new AccessGrid(boxes);
  this.rescueNavigator = new RescueNavigator(this.supplyAccess);
  this.missionFocus.clear();
  this.ui.setMap(mapped, this.graphics.roofs);
}

function heroShape(ride?: VehicleKind): Shape {
  if (!ride) return new Circle(heroBody.radius);
  if (!isGarageVehicle(ride)) return new Circle(heroBody.ridingRadius);
  return rideHull(vehicleFootprint(ride));
}

/** As long and as wide as the ride, but round at both ends: a flat nose stops dead at a post that it merely brushes. */
function rideHull({ halfWidth, halfLength }: VehicleFootprint): Polygon {
  const nose = [0, 1, 2, 3, 4].map((step) => {
    const bearing = (step * Math.PI) / 4;
    return { x: Math.cos(bearing) * halfWidth, y: halfLength - halfWidth + Math.sin(bearing) * halfWidth };
  });
  return new Polygon([...nose, ...nose.map(({ x, y }) => ({ x: -x, y: -y }))]);
}

function fitHero(body: Body, shape: Shape): void {
  const worn = body.getFixtureList();
  if (worn) body.destroyFixture(worn);
  body.createFixture(shape, { density: heroBody.density, friction: 0, filterCategoryBits: collisionBits.hero });
}

/** Gives the hero's body the shape of his ride, or his own. */
export function updatePlayerFixture(this: WrackfenGame): void {
  fitHero(this.playerBody, heroShape(this.state.player.vehicle?.kind));
  this.playerBody.setAngle(0);
  alignRideBody(this);
}

/** Lays a garage vehicle's hull along the heading; every other shape is round. */
export function alignRideBody(game: WrackfenGame): void {
  const { vehicle, angle } = game.state.player;
  // A heading turns from z towards x, a body from x towards z.
  if (vehicle && isGarageVehicle(vehicle.kind)) game.playerBody.setAngle(-angle);
}

/** Fuel drums count too, and the convoy's transport: it never moves while the hero rides. */
export function heroTouchesWall(game: WrackfenGame): boolean {
  for (let edge = game.playerBody.getContactList(); edge; edge = edge.next) {
    if (edge.contact.isTouching() && !edge.other?.isDynamic()) return true;
  }
  return false;
}

export function createEnemyBody(this: WrackfenGame, enemy: Enemy): void {
  const body = this.physics.createDynamicBody({
    position: { x: enemy.x, y: enemy.z },
    fixedRotation: true,
    linearDamping: enemyBody.damping,
    userData: enemy.id,
  });
  body.createFixture(new Circle(bodyRadius(enemy.kind)), {
    density: enemy.kind === "boss" ? enemyBody.bossDensity : enemyBody.density,
    friction: 0,
    filterCategoryBits: collisionBits.enemy,
    filterMaskBits: enemy.kind === "founder" ? collisionBits.wall : collisionBits.all,
  });
  this.enemyBodies.set(enemy.id, body);
}

/** Steps the world and writes where everybody ended up into the run. */
export function advanceBodies(game: WrackfenGame, dt: number): void {
  const velocity = game.playerBody.getLinearVelocity();
  game.impactSpeed = Math.hypot(velocity.x, velocity.y);
  game.impactCourse = Math.atan2(velocity.y, velocity.x);
  game.physics.step(dt, physicsConfig.velocityIterations, physicsConfig.positionIterations);
  followBody(game.state.player, game.playerBody);
  // Entered once a step, a `for…of` here stays unoptimised for long and allocates a record for every enemy.
  game.state.zombies.forEach((enemy) => {
    const body = game.enemyBodies.get(enemy.id);
    if (body) followBody(enemy, body);
  });
}

function followBody(point: Point, body: Body): void {
  const { x, y } = body.getPosition();
  point.x = x;
  point.z = y;
}

export function isFree(this: WrackfenGame, x: number, z: number, margin = 0.7): boolean {
  const { freeExtent } = physicsConfig;
  return Math.abs(x) < freeExtent && Math.abs(z) < freeExtent && !isWithinAny(this.navigationObstacles, x, z, margin);
}

/** Metres from the first point to the first wall on the way to the second, or the whole way. */
export function wallDistance(
  this: WrackfenGame,
  x1: number,
  z1: number,
  x2: number,
  z2: number,
  surface?: ShotSurface,
  ignored?: Obstacle,
): number {
  return this.wallSight.distance(x1, z1, x2, z2, surface, ignored);
}

export function fuelSight(this: WrackfenGame, a: Point, b: Point): boolean {
  return this.wallDistance(a.x, a.z, b.x, b.z) >= planarDistance(a, b) - physicsConfig.sightSlack;
}

/** No wall stands between the hero and a target. */
export function heroSees(game: WrackfenGame, target: Point, slack: number = physicsConfig.targetSlack): boolean {
  const { player } = game.state;
  const open = game.wallDistance(player.x, player.z, target.x, target.z);
  return open >= planarDistance(player, target) - slack;
}

/** The live hostiles closer to the hero than `reach` with no wall between. */
export function hostilesInSight(game: WrackfenGame, reach: number): Enemy[] {
  const { player, zombies } = game.state;
  return zombies.filter((enemy) => distanceToHero(enemy, player) < reach && isHostile(enemy) && heroSees(game, enemy));
}
