import { MathUtils, type Object3D, Vector3 } from "three";
import { angleDifference, type PlayerState, planarDistance } from "../core/run-state";

const boardingConfig = { seconds: 0.3, farthest: 12 } as const; // s, m

/** A boarded vehicle swings over from where it was parked, instead of jumping to the hero. */
export interface Boarding {
  from: Vector3; // from the hero
  turn: number; // rad from his heading
  age: number; // s
}

/** Nothing when no vehicle of his kind is shown near him, as after loading a run. */
export function startBoarding(pickups: readonly Object3D[], player: PlayerState): Boarding | undefined {
  const away = ({ position }: Object3D) => planarDistance(position, player);
  const [parked] = pickups
    .filter(({ name }) => name === player.vehicle?.kind)
    .sort((one, other) => away(one) - away(other));
  if (!parked || away(parked) > boardingConfig.farthest) return;
  const from = new Vector3(parked.position.x - player.x, 0, parked.position.z - player.z);
  return { from, turn: angleDifference(parked.rotation.y, player.angle), age: 0 };
}

/** Call it once the model has this frame's heading. */
export function advanceBoarding(boarding: Boarding, model: Object3D, dt: number): void {
  boarding.age += dt;
  const left = 1 - MathUtils.smoothstep(boarding.age, 0, boardingConfig.seconds);
  model.position.copy(boarding.from).multiplyScalar(left);
  model.rotation.y += boarding.turn * left;
}
