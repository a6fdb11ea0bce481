import type { Object3D, Vector3 } from "three";
import type { Enemy } from "../../combat/enemies/enemy";
import type { PlayerState } from "../../core/run-state";
import { heroInView } from "../../drawing/shaders/hero-window";
import type { BattlefieldGraphics } from "../graphics";
import { isDivineHeld } from "../views/finisher-view";
import type { CameraContext } from "./camera-framing";

const shotConfig = {
  cutawayFromLift: 0.4, // from its first step, which is lower, he is seen without
  shakeRate: 16,
  shakeReach: 0.45,
  stableArmor: 25,
  stableSeconds: 12,
} as const;

const chestHeight = 1.25; // m
const ridingWindow = 0.4;

const context: CameraContext = {
  automatic: true,
  zombies: [],
  obstacles: [],
  divine: false,
  health: 0,
  vehicleStable: true,
};

function positionIfShown(object: Object3D): Vector3 | undefined {
  return object.visible ? object.position : undefined;
}

function cameraContext(graphics: BattlefieldGraphics, player: PlayerState, enemies: readonly Enemy[]): CameraContext {
  const { coastalPickup } = graphics.layers;
  const { vehicle } = player;
  context.automatic = graphics.settings.automaticCamera;
  context.zombies = enemies;
  context.helicopter = positionIfShown(graphics.support.helicopter);
  context.plane = positionIfShown(graphics.support.plane);
  context.rescueCraft = coastalPickup.root.visible ? coastalPickup.craft.position : undefined;
  context.divine = isDivineHeld(graphics);
  context.obstacles = graphics.world.cameraObstacles;
  context.screens = graphics.world.screens;
  context.objective = context.automatic ? graphics.cameraObjective : undefined;
  context.beat = graphics.combatBeats.active;
  context.health = player.hp;
  context.vehicleStable =
    !vehicle || (vehicle.armor > shotConfig.stableArmor && vehicle.time > shotConfig.stableSeconds);
  return context;
}

/** The hero has to stay beside the convoy's transport, so it opens. If the camera rose over it, too, the view would sway. */
function openTransport(graphics: BattlefieldGraphics, player: PlayerState, dt: number): void {
  const { camera, cutaway, transportCutaway, firstPersonBeat, layers, reduced } = graphics;
  const { cutPlayer, cutEye } = cutaway.uniforms;
  const { root, transport } = layers.convoy;
  const canOpen = root.visible && !firstPersonBeat.root.visible;
  const opens = canOpen && transport.hides(cutPlayer.value, cutEye.value);
  transportCutaway.update(camera, player, undefined, opens, dt, reduced);
}

/** Places the follow camera, and with it the cutaways and the sun's shadows. */
export function followHero(
  graphics: BattlefieldGraphics,
  player: PlayerState,
  enemies: readonly Enemy[],
  moving: boolean,
  dt: number,
): void {
  const { camera, combatCamera, cutaway, firstPersonBeat, reduced } = graphics;
  const street = cameraContext(graphics, player, enemies);
  combatCamera.update(camera, player.x, player.z, dt, player.vehicle !== null, moving, reduced, street);
  graphics.activeCamera = firstPersonBeat.update(graphics.combatBeats.active, player, camera);
  const opens = combatCamera.visibility.lift > shotConfig.cutawayFromLift && !firstPersonBeat.root.visible;
  cutaway.update(camera, player, graphics.cameraObjective, opens, dt, reduced);
  openTransport(graphics, player, dt);
  heroInView.value.set(player.x, chestHeight, player.z, player.vehicle ? ridingWindow : 1);
  graphics.lights.centreShadows(combatCamera.focus);
}

/** The shake dies down whether it is shown or not. */
export function shakeCamera(graphics: BattlefieldGraphics, dt: number, active: boolean): void {
  const { camera } = graphics;
  graphics.shake *= Math.exp(-shotConfig.shakeRate * dt);
  if (!active || !graphics.settings.shake || graphics.reduced) return;
  const reach = graphics.shake * shotConfig.shakeReach;
  camera.position.x += (Math.random() - 0.5) * reach;
  camera.position.z += (Math.random() - 0.5) * reach;
  camera.updateMatrixWorld();
}
