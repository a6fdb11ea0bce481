/*
 * Moves the tank and the exo suit frame by frame through the named nodes that their builders leave
 * in the model. The first call for a model looks the nodes up and keeps them in a rig, together
 * with the gait phase and the belt travel that carry over between frames. Nodes that a model lacks
 * are passed over, so both vehicles share one path. Hull and turret are turned apart: turnHull
 * offsets the turret against the hull, and animateHeavyVehicle then eases it towards its yaw.
 */
import { InstancedMesh, MathUtils, type Object3D } from "three";
import { angleDifference, clampNumber } from "../../../core/geometry";
import { sides } from "../../../drawing/measures";
import { exoSuitConfig } from "./exo-suit";
import { beltLength, layTrackBelt } from "./track-belt";

const heavyConfig = {
  longestStep: 0.05, // s
  rate: 14, // 1/s
  recoil: { gain: 1.25, most: 0.24 }, // m
  beltTurn: 0.8, // m of belt for a radian of turn
  hullTurn: 3, // rad/s
} as const;
const gaitConfig = {
  fullStrideAt: 5, // m/s
  perMetre: 2.1, // rad of gait
  fastest: 18, // rad/s
  swing: 0.34, // rad
  kneeBend: 0.4, // rad
  lift: 0.09, // m
} as const;

function findRig(model: Object3D) {
  const node = (name: string): Object3D | undefined => model.getObjectByName(name);
  return {
    phase: 0,
    turret: node("heavy-turret"),
    barrel: node("heavy-barrel"),
    legs: sides.map((side) => ({
      hip: node(`heavy-leg${side}`),
      knee: node(`heavy-knee${side}`),
      foot: node(`heavy-foot${side}`),
    })),
    tracks: sides.flatMap((side) => {
      const belt = node(`track-belt${side}`);
      return belt instanceof InstancedMesh ? { belt, side, travel: 0 } : [];
    }),
  };
}

type Rig = ReturnType<typeof findRig>;

/**
 * Found once per model and dropped along with it. A node added or replaced after the first frame
 * is not noticed.
 */
const rigs = new WeakMap<Object3D, Rig>();

function rigOf(model: Object3D): Rig {
  const rig = rigs.get(model) ?? findRig(model);
  rigs.set(model, rig);
  return rig;
}

function poseLegs({ legs, phase }: Rig, step: number, stride: number): void {
  const { swing, kneeBend, lift } = gaitConfig;
  legs.forEach(({ hip, knee, foot }, index) => {
    if (!hip || !knee) return;
    // The legs go half a turn apart. Positive hip angles put the foot behind, so it travels back
    // while the cosine is positive and is lifted on the way ahead. At full stride and a phase of
    // 3π/2 the targets are -0.34 for the hip and 0.4 for the knee.
    const sin = Math.sin(phase + index * Math.PI);
    const cos = Math.cos(phase + index * Math.PI);
    hip.rotation.x = MathUtils.damp(hip.rotation.x, swing * stride * sin, heavyConfig.rate, step);
    hip.position.y = exoSuitConfig.hipHeight + lift * stride * Math.max(0, -cos); // while it swings ahead
    knee.rotation.x = MathUtils.damp(knee.rotation.x, kneeBend * stride * Math.max(0, -sin), heavyConfig.rate, step);
    if (foot) foot.rotation.x = -(hip.rotation.x + knee.rotation.x); // keeps the sole level
  });
}

function advanceGait(rig: Rig, step: number, speed: number, forward: number): void {
  const pace = Math.min(gaitConfig.fastest, gaitConfig.perMetre * Math.abs(speed));
  rig.phase = (rig.phase + step * (forward < 0 ? -pace : pace)) % (2 * Math.PI);
}

function runBelts({ tracks }: Rig, step: number, forward: number, turnRate: number): void {
  for (const track of tracks) {
    // A turn slows one belt and speeds the other: at 2 m/s ahead and 1 rad/s, side 1 runs at 1.2
    // m/s and side -1 at 2.8.
    track.travel = (track.travel + step * (forward - track.side * heavyConfig.beltTurn * turnRate)) % beltLength;
    layTrackBelt(track.belt, track.travel);
  }
}

/** Brings the hull round to a heading, which leaps from target to target. The guns keep their direction over it. */
export function turnHull(model: Object3D, heading: number, dt: number): void {
  const { turret } = rigOf(model);
  const reach = heavyConfig.hullTurn * dt;
  const turn = clampNumber(angleDifference(heading, model.rotation.y), -reach, reach);
  model.rotation.y += turn;
  if (turret) turret.rotation.y -= turn;
}

/** The tank's and the exo suit's turret, guns, belts and legs. */
export function animateHeavyVehicle(
  model: Object3D,
  dt: number,
  speed: number,
  forward: number,
  turnRate: number,
  turretYaw: number,
  recoil: number,
  reduced: boolean,
): void {
  // A NaN let in here would stay in the phase and the travel for all later frames.
  if (!Number.isFinite(dt) || dt <= 0) return;
  const rig = rigOf(model);
  const { turret, barrel } = rig;
  const { longestStep, rate, recoil: kick } = heavyConfig;
  const step = Math.min(dt, longestStep);
  // The gap is damped and not the angle itself, so angleDifference decides which way round the
  // turret goes. The longest step, 0.05 s, closes about half of the gap.
  if (turret) turret.rotation.y += MathUtils.damp(0, angleDifference(turretYaw, turret.rotation.y), rate, step);
  if (barrel) barrel.position.z = reduced ? 0 : -clampNumber(kick.gain * recoil, 0, kick.most);
  if (!reduced) {
    advanceGait(rig, step, speed, forward);
    runBelts(rig, step, forward, turnRate);
  }
  poseLegs(rig, step, reduced ? 0 : Math.min(1, Math.abs(speed) / gaitConfig.fullStrideAt));
}
