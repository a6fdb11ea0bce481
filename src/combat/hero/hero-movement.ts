import type { WrackfenGame } from "../../core/game";
import { bearingTo, type Point } from "../../core/geometry";
import type { PlayerState, RunState } from "../../core/run-state";
import { alignRideBody, heroTouchesWall } from "../../core/street/physics";
import { isGarageVehicle, vehicleTable } from "../../core/tables";
import { kickPushVelocity } from "../enemies/intents";
import { scrapeShare, slide, steerMotorcycle, stepVehicleHandling, vehicleHandling } from "../vehicles/handling";

const heroSpeed = { walk: 5.6, dodge: 19 } as const; // m/s
const crowdPush = 0.5; // m/s; only a boss pushes a standing ride faster
const wallGrip = 0.3; // share of a step's motion that a motorcycle turns back into its heading

const velocity = { x: 0, y: 0 };

function setVelocity(game: WrackfenGame, x: number, z: number): void {
  velocity.x = x;
  velocity.y = z;
  game.playerBody.setLinearVelocity(velocity);
}

/** Sets the hero's velocity from a running dodge, else from the input by way of his ride's steering. */
export function moveHero(game: WrackfenGame, dt: number): void {
  if (game.dodgeDuration > 0) {
    game.dodgeDuration -= dt;
    const speed = dodgeSpeed(game.state);
    setVelocity(game, game.dodgeVector.x * speed, game.dodgeVector.z * speed);
    return;
  }
  const { player, upgrades } = game.state;
  const { direction } = game.input;
  const wish = game.graphics.movementVector(direction.x, direction.z);
  const speed = (player.vehicle ? vehicleTable[player.vehicle.kind].speed : heroSpeed.walk) * upgrades.speed;
  const steered = steerRide(game, wish, speed, dt);
  if (steered) {
    player.angle = steered.angle;
    setVelocity(game, steered.x, steered.z);
  } else {
    setVelocity(game, wish.x * speed, wish.z * speed);
  }
}

function dodgeSpeed({ player, upgrades }: RunState): number {
  const kind = player.vehicle?.kind;
  return kind && isGarageVehicle(kind) ? vehicleTable[kind].boostSpeed * upgrades.speed : heroSpeed.dodge;
}

/** Velocity and heading of a ride that has inertia; nothing on foot, in the tank and in the mech. */
function steerRide(
  game: WrackfenGame,
  wish: Point,
  speed: number,
  dt: number,
): (Point & { angle: number }) | undefined {
  const { vehicle, angle } = game.state.player;
  if (!vehicle) return;
  let { x, y: z } = game.playerBody.getLinearVelocity();
  const scrapes = heroTouchesWall(game);
  const forward = Math.sin(angle) * x + Math.cos(angle) * z;
  if (scrapes && forward <= 0 && Math.hypot(x, z) < crowdPush) {
    x = z = 0; // or the push would pass for a slide along the wall, and choke the engine for as long as it lasts
  }
  const share = scrapes ? scrapeShare(angle, x, z) : 1;
  const topSpeed = speed * share;
  if (vehicle.kind === "motorcycle") {
    const ridden = steerMotorcycle(angle, x, z, wish.x, wish.z, topSpeed, dt);
    // Only a wall makes it slide: straight on it would be stopped anew in every step, and stick.
    return share < 1 ? slide(x, z, ridden.angle, ridden.speed, wallGrip) : ridden;
  }
  if (!vehicleHandling[vehicle.kind]) return;
  return stepVehicleHandling(vehicle.kind, angle, x, z, wish.x, wish.z, topSpeed, dt);
}

/** Turns the hero to a point, unless a road vehicle's steering owns his heading. */
export function faceAim(player: PlayerState, aim: Point): void {
  if (player.vehicle && vehicleTable[player.vehicle.kind].road) return;
  player.angle = bearingTo(player, aim);
}

export function turnHero(game: WrackfenGame): void {
  faceAim(game.state.player, game.aimPoint);
  alignRideBody(game);
}

/** Adds what is left of a landed kick to the hero's velocity. */
export function shoveHero(game: WrackfenGame, dt: number): void {
  const { kickPush, state } = game;
  if (kickPush.time <= 0) return;
  if (!game.graphics.finisherProtection(state)) {
    const push = kickPushVelocity(kickPush.heading, kickPush.time, state.player.vehicle !== null);
    const { x, y: z } = game.playerBody.getLinearVelocity();
    setVelocity(game, x + push.x, z + push.z);
  }
  kickPush.time = Math.max(0, kickPush.time - dt);
}
