import { type Group, Vector3 } from "three";
import { vehicleHandling } from "../../combat/vehicles/handling";
import { vehicleArmor } from "../../combat/vehicles/vehicles";
import type { PlayerState } from "../../core/run-state";
import { isClassicGarageVehicle, isGarageVehicle, type VehicleKind } from "../../core/tables";
import { animateClassicVehicle, animateRoadCar } from "../../models/vehicles/animation";
import { animateHeavyVehicle, turnHull } from "../../models/vehicles/heavy/heavy-animation";
import { buildVehicleModel } from "../../models/vehicles/vehicle-model";
import { engineSmokePoint } from "../../models/vehicles/wear";
import type { BattlefieldGraphics } from "../graphics";

const smokeConfig = { gap: 0.42, gapLostToSmoke: 0.22, lowQualityGap: 1.8 } as const; // s, s, factor

/** The vehicle that is drawn under the hero. */
export interface ShownRide {
  kind: VehicleKind;
  model: Group;
  wearTimer: number; // seconds to the next puff of smoke
}

const enginePosition = new Vector3();

/** Models share their geometry and materials with a cache, so the old one is only taken off. */
export function dropRide({ hero, vehicleWear, layers }: BattlefieldGraphics): void {
  vehicleWear.release();
  layers.tireTrails.clear();
  hero.ride?.model.removeFromParent();
  hero.ride = undefined;
}

function swapRide(graphics: BattlefieldGraphics, { vehicle, x, z, angle }: PlayerState): void {
  const { hero, vehicleWear, motion } = graphics;
  dropRide(graphics);
  if (!vehicle) return; // on foot he runs on as fast as he came
  motion.update(x, z, angle, 0); // begins anew: the leap into a ride would lean it and spin its wheels
  const { kind } = vehicle;
  hero.ride = { kind, model: buildVehicleModel(kind), wearTimer: 0 };
  hero.ride.model.rotation.y = angle;
  hero.player.add(hero.ride.model);
  vehicleWear.attach(hero.ride.model);
}

function animateRide(
  graphics: BattlefieldGraphics,
  { kind, model }: ShownRide,
  heading: number,
  dt: number,
  armor: number,
): void {
  const { hero, reduced, settings } = graphics;
  const { speed, forward, turnRate } = graphics.motion;
  const aimYaw = hero.aimYaw();
  if (kind === "tank" || kind === "mech") {
    turnHull(model, heading, dt);
    const turretYaw = heading - model.rotation.y + (settings.controlMode === "simple" ? aimYaw : 0);
    animateHeavyVehicle(model, dt, speed, forward, turnRate, turretYaw, hero.recoil, reduced);
    return;
  }
  model.rotation.y = heading;
  if (isClassicGarageVehicle(kind)) {
    animateClassicVehicle(model, dt, speed, aimYaw, true, turnRate, armor, reduced);
  } else if (isGarageVehicle(kind)) {
    animateRoadCar(model, dt, speed, aimYaw, turnRate, reduced);
  }
}

function smokeEngine({ layers, lowQuality, reduced }: BattlefieldGraphics, ride: ShownRide, smoke: number): void {
  ride.wearTimer =
    (smokeConfig.gap - smokeConfig.gapLostToSmoke * smoke) * (lowQuality ? smokeConfig.lowQualityGap : 1);
  if (reduced) return;
  const { x, y, z } = ride.model.localToWorld(enginePosition.fromArray(engineSmokePoint(ride.kind)));
  layers.blastClouds.engineSmoke(x, y, z, smoke);
}

/** The ridden vehicle with its moving parts, its wear, smoke and tire marks. */
export function renderRide(graphics: BattlefieldGraphics, player: PlayerState, dt: number, active: boolean): void {
  const { hero, motion, layers, reduced } = graphics;
  const { vehicle, x, z, angle } = player;
  if (vehicle?.kind !== hero.ride?.kind) swapRide(graphics, player);
  const { ride } = hero;
  const armor = vehicle ? vehicle.armor / vehicleArmor(vehicle.kind, graphics.district) : 1;
  const roadCar = ride !== undefined && vehicleHandling[ride.kind] !== undefined;
  layers.tireTrails.update(dt, x, z, angle, motion.speed, motion.turnRate, roadCar, reduced);
  if (ride) {
    animateRide(graphics, ride, angle, dt, armor);
    ride.wearTimer -= dt;
  }
  const { smoke } = graphics.vehicleWear.update(armor);
  if (ride && active && smoke > 0 && ride.wearTimer <= 0) smokeEngine(graphics, ride, smoke);
}
