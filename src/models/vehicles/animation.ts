/*
 * Moves the parts of a vehicle model for one time step: the sprung body sways, wheels steer and
 * roll, the gun turns, and a motorcycle leans with its rider. The nodes are found by name on a
 * model's first call and kept in a weak map, beside the last speed, the distance travelled and the
 * aura's clock. Nodes that a model lacks are skipped, so cars and bikes share the same steps.
 */
import { MathUtils, type Object3D } from "three";
import { vehicleHandling } from "../../combat/vehicles/handling";
import { clampNumber } from "../../core/geometry";
import { isVehicleKind } from "../../core/tables";
import { sides } from "../../drawing/measures";
import { holdGrip, riderName } from "./bike/rider";
import { aimTurret } from "./gun-mast";

// Rates are per second and limits are radians.
const swayConfig = {
  longestStep: 0.05, // s
  rate: 7,
  hardestPush: 18, // m/s²
  pitch: { gain: 0.002, limit: 0.032 },
  roll: { gain: -0.0024, limit: 0.045 },
  bounce: { perMetre: 3.3, perSpeed: 0.0008, most: 0.008 },
} as const;
const steeringConfig = { gain: 0.09, limit: 0.36, rate: 12, leastSpeed: 0.1 } as const;
const bikeConfig = {
  lean: { gain: -0.012, limit: 0.3, rate: 9 },
  bars: { gain: 0.075, limit: 0.32 },
  riderLean: -0.16, // share of the motorcycle's
  flap: { rate: 1.6, reach: 0.055 },
  scratchedBelow: 0.6, // share of armour
} as const;
const wheelRadius = { road: 0.465, classic: 0.45 } as const; // m

/**
 * Runs once per model, so nodes added or renamed later go unnoticed, and the body's height at that
 * moment becomes its rest height. Taking the current speed as the last one keeps the first step
 * from reading as a sudden push.
 */
function findRig(model: Object3D, speed: number) {
  const node = (name: string): Object3D | undefined => model.getObjectByName(name);
  const kind: unknown = model.userData.vehicleKind;
  const body = node("sprung-body");
  return {
    body,
    bodyHeight: body?.position.y ?? 0,
    softness: (isVehicleKind(kind) ? vehicleHandling[kind]?.pitch : undefined) ?? 1,
    frontWheels: sides.flatMap((side) => node(`steering-${side}-1`) ?? []),
    wheels: model.getObjectsByProperty("name", "wheel"),
    turret: node("vehicle-turret"),
    rider: node(riderName),
    bars: node("motorcycle-steering"),
    forearms: [node("rider-grip-chain-0"), node("rider-grip-chain-1")],
    scratches: node("vehicle-damage"),
    aura: node("blessed-bike-aura"),
    wings: sides.map((side) => node(`blessed-wing-${side}`)),
    groundRing: node("blessed-ground-ring"),
    lastSpeed: speed,
    travel: 0,
    auraTime: 0,
  };
}

/** The moving nodes of one model, and what its motion remembers. */
type Rig = ReturnType<typeof findRig>;

const rigs = new WeakMap<Object3D, Rig>();

function rigOf(model: Object3D, speed: number): Rig {
  const rig = rigs.get(model) ?? findRig(model, speed);
  rigs.set(model, rig);
  return rig;
}

/**
 * Proportional up to the limit: a turn rate of 3 gives the front wheels 0.09 × 3 = 0.27 rad, while
 * 5 would give 0.45 and stops at 0.36.
 */
function response({ gain, limit }: { gain: number; limit: number }, cause: number): number {
  return clampNumber(gain * cause, -limit, limit);
}

function swayVehicleBody(rig: Rig, dt: number, speed: number, turnRate: number, reduced: boolean): void {
  const { longestStep, rate, hardestPush, pitch, roll, bounce } = swayConfig;
  if (!rig.body) return;
  const { rotation, position } = rig.body;
  // The speed is still recorded here, so the body doesn't jolt when full motion returns.
  if (reduced) {
    rig.lastSpeed = speed;
    rotation.x = rotation.z = 0;
    position.y = rig.bodyHeight;
    return;
  }
  // The push below divides by the step, which must not be zero.
  if (dt <= 0) return;
  const step = Math.min(dt, longestStep);
  // Gaining 0.5 m/s in 0.05 s is a push of 10 m/s², which pitches a body of softness 1 by 0.02
  // rad.
  const push = clampNumber((speed - rig.lastSpeed) / step, -hardestPush, hardestPush);
  rig.lastSpeed = speed;
  rig.travel += speed * step;
  rotation.x = MathUtils.damp(rotation.x, response(pitch, push * rig.softness), rate, step);
  rotation.z = MathUtils.damp(rotation.z, response(roll, turnRate * speed * rig.softness), rate, step);
  // The wave follows distance, not time, and its height grows with forward speed up to 0.008 m at
  // 10 m/s. At a standstill the body is at its rest height.
  position.y = rig.bodyHeight + Math.sin(bounce.perMetre * rig.travel) * Math.min(bounce.most, bounce.perSpeed * speed);
}

function steerFrontWheels(rig: Rig, dt: number, speed: number, turnRate: number, reduced: boolean): void {
  if (dt <= 0) return;
  // Near standstill the wheels ease back to straight. The motorcycle's axles have other names, so
  // its front wheel turns with the bars instead.
  const yaw = reduced || Math.abs(speed) < steeringConfig.leastSpeed ? 0 : response(steeringConfig, turnRate);
  for (const { rotation } of rig.frontWheels) rotation.y = MathUtils.damp(rotation.y, yaw, steeringConfig.rate, dt);
}

function turnWheelsAndGun({ wheels, turret }: Rig, spin: number, turretYaw: number): void {
  for (const wheel of wheels) wheel.rotation.x += spin;
  if (turret) aimTurret(turret, turretYaw);
}

/**
 * The clock runs on while the aura is hidden or motion is reduced. The wings were listed in the
 * order of sides, so the same index gives each its mirrored sign.
 */
function updateBikeAura(rig: Rig, dt: number, visible: boolean, reduced: boolean): void {
  if (!rig.aura) return;
  rig.aura.visible = visible;
  rig.auraTime += dt;
  const flap = reduced ? 0 : Math.sin(bikeConfig.flap.rate * rig.auraTime) * bikeConfig.flap.reach;
  rig.wings.forEach((wing, index) => {
    if (wing) wing.rotation.z = sides[index] * flap;
  });
}

/**
 * The previous roll is read back from the model itself, so setting its rotation.z elsewhere would
 * disturb the easing. A turn rate of 1 at 20 m/s aims for -0.012 × 20 = -0.24 rad.
 */
function leanMotorcycle(model: Object3D, rig: Rig, dt: number, cornering: number, reduced: boolean): void {
  const { lean, riderLean } = bikeConfig;
  const roll = reduced ? 0 : MathUtils.damp(model.rotation.z, response(lean, cornering), lean.rate, dt);
  model.rotation.z = roll;
  if (rig.rider) rig.rider.rotation.z = riderLean * roll;
  if (rig.groundRing) rig.groundRing.rotation.z = -roll; // or half of it would dip under the road
}

function steerMotorcycleBars({ rider, bars, forearms }: Rig, dt: number, turnRate: number): void {
  if (!rider || !bars) return;
  // The bars turn without easing and keep their angle when no time passes. The hands are solved
  // afterwards in either case, since holdGrip reads this rotation.
  if (dt > 0) bars.rotation.y = response(bikeConfig.bars, turnRate);
  forearms.forEach((forearm, index) => {
    if (forearm) holdGrip(rider, bars, forearm, sides[index]);
  });
}

export function animateRoadCar(
  model: Object3D,
  dt: number,
  speed: number,
  turretYaw: number,
  turnRate = 0,
  reduced = false,
): void {
  const rig = rigOf(model, speed);
  swayVehicleBody(rig, dt, speed, turnRate, reduced);
  steerFrontWheels(rig, dt, speed, turnRate, reduced);
  // Distance over radius gives the roll: 9.3 m/s for 0.05 s is 0.465 m, or 1 rad.
  turnWheelsAndGun(rig, (dt * speed) / wheelRadius.road, turretYaw);
}

export function animateClassicVehicle(
  model: Object3D,
  dt: number,
  speed: number,
  turretYaw: number,
  riderVisible = true,
  turnRate = 0,
  armor = 1,
  reduced = false,
): void {
  const rig = rigOf(model, speed);
  swayVehicleBody(rig, dt, speed, turnRate, reduced);
  updateBikeAura(rig, dt, riderVisible, reduced);
  steerFrontWheels(rig, dt, speed, turnRate, reduced);
  turnWheelsAndGun(rig, (dt * speed) / wheelRadius.classic, turretYaw);
  // Only a model with a rider node goes on to lean, turn its bars and show scratches.
  if (!rig.rider) return;
  rig.rider.visible = riderVisible;
  // Leaning comes before the bars, because holdGrip needs the rider's new rotation to place the
  // hands.
  leanMotorcycle(model, rig, dt, turnRate * speed, reduced);
  steerMotorcycleBars(rig, dt, turnRate);
  if (rig.scratches) rig.scratches.visible = armor < bikeConfig.scratchedBelow;
}
