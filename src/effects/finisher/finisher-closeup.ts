import { Group, MathUtils, type Object3D, PerspectiveCamera, Vector3 } from "three";
import type { CombatBeat, FinisherWeapon } from "../../combat/hero/finishers";
import type { PlayerState } from "../../core/run-state";
import type { Triple } from "../../drawing/measures";
import { advanceSawChain } from "../../models/weapons/moving-parts";
import { closeupArm, closeupWeaponModel } from "./closeup-equipment";
import { placeGrip, restingSwing, SaberSweepTrail } from "./closeup-swing";

const lens = { fov: 56, closeFov: 64, near: 0.06, far: 160 } as const; // degrees, m
const glideConfig = { in: 0.16, out: 0.84 } as const; // shares of the beat
/** On the last metres to his eyes the hero has left the picture, and his hands rise into it. */
const arrival = { from: 1.5, handsRise: 0.8 } as const; // m
const gazeConfig = { eyeHeight: 1.68, farAhead: 12, above: 0.32, below: 0.2, sunkAt: 0.8 } as const; // m; times the body's size
const weaponScale = 0.5;

interface ArmPlace {
  at: Triple;
  turn: Triple; // rad
}

interface Hold {
  cut: number; // share of the beat at which the body parts
  trigger: ArmPlace;
  support: ArmPlace;
}

/** The arms come up beside the saw: end on, their sleeves would hide both the hands and the machine. */
const holds: Readonly<Record<FinisherWeapon, Hold>> = {
  chainsaw: {
    cut: 0.54,
    trigger: { at: [0.05, -0.01, -0.02], turn: [0.55, 0, 0.15] },
    support: { at: [-0.13, 0.13, -0.05], turn: [0.55, 0, -0.25] },
  },
  saber: {
    cut: 0.46,
    trigger: { at: [0.05, -0.01, -0.02], turn: [0, 0, 0] },
    support: { at: [-0.04, -0.06, -0.48], turn: [0, 0, 0] },
  },
};

const aim = new Vector3();
const ahead = new Vector3();

/** A finisher seen through the hero's eyes. The root hangs on the camera. */
export class FirstPersonBeat {
  readonly root = new Group();
  readonly camera = new PerspectiveCamera(lens.fov, 1, lens.near, lens.far);
  readonly support = closeupArm(-1);
  readonly trigger = closeupArm(1);
  readonly models: Readonly<Record<FinisherWeapon, Group>> = {
    chainsaw: closeupWeaponModel("chainsaw"),
    saber: closeupWeaponModel("saber"),
  };
  readonly trail = new SaberSweepTrail();
  private readonly grip = new Group();
  private readonly weaponSlot = new Group();
  /** Holds the weapons that are not in hand, for the shaders' warm-up. */
  private readonly spares = new Group();
  private weapon: FinisherWeapon | undefined;
  private sawChain: Object3D | undefined;
  private readonly pose = restingSwing();
  private lastBeat: CombatBeat | undefined;
  private lastRemaining = 0; // s

  constructor() {
    this.root.name = "first-person-combat";
    this.root.visible = this.spares.visible = false;
    this.spares.name = "closeup-equipment-warmup";
    this.spares.add(this.models.chainsaw, this.models.saber);
    this.grip.add(this.weaponSlot, this.support, this.trigger);
    this.root.add(this.grip, this.spares, this.trail.mesh);
    this.camera.add(this.root);
  }

  /** Answers the camera to draw with. */
  update(beat: CombatBeat | undefined, player: PlayerState, followCamera: PerspectiveCamera): PerspectiveCamera {
    if (!beat) {
      this.clear();
      return followCamera;
    }
    const { weapon, remaining, duration } = beat;
    if (weapon !== this.weapon) this.take(weapon);
    if (this.sawChain && beat === this.lastBeat) advanceSawChain(this.sawChain, this.lastRemaining - remaining, true);
    this.lastBeat = beat;
    this.lastRemaining = remaining;

    const progress = 1 - remaining / duration;
    const { in: inside, out } = glideConfig;
    const blend = MathUtils.smootherstep(progress, 0, inside) * (1 - MathUtils.smootherstep(progress, out, 1));
    const away = this.look(beat, progress, blend, player, followCamera);
    this.root.visible = away < arrival.from;
    placeGrip(this.grip, weapon, progress, this.camera.aspect, this.pose);
    this.grip.position.y -= (arrival.handsRise * away) / arrival.from;
    this.support.visible = this.pose.support;
    this.trail.update(progress, this.camera.aspect, weapon === "saber" && this.root.visible);
    return this.camera;
  }

  private take(weapon: FinisherWeapon): void {
    const model = this.models[weapon];
    if (this.weapon) this.spares.add(this.models[this.weapon]);
    this.weaponSlot.add(model);
    model.rotation.y = Math.PI;
    model.scale.setScalar(weaponScale);
    this.weapon = weapon;
    this.sawChain = model.getObjectByName("moving-saw-chain");
    for (const hand of ["trigger", "support"] as const) {
      const { at, turn } = holds[weapon][hand];
      this[hand].position.set(...at);
      this[hand].rotation.set(...turn);
    }
  }

  /** Glides from the follow camera into the hero's head, which watches the body part and sink; answers the metres left. */
  private look(
    { x, z, aimY, size, weapon }: CombatBeat,
    progress: number,
    blend: number,
    player: PlayerState,
    followCamera: PerspectiveCamera,
  ): number {
    const { camera } = this;
    const sunk = MathUtils.smoothstep(progress, holds[weapon].cut, gazeConfig.sunkAt);
    aim.set(x, aimY + size * MathUtils.lerp(gazeConfig.above, -gazeConfig.below, sunk), z);
    followCamera.getWorldDirection(ahead).multiplyScalar(gazeConfig.farAhead).add(followCamera.position);
    camera.position.set(player.x, gazeConfig.eyeHeight, player.z);
    const away = (1 - blend) * camera.position.distanceTo(followCamera.position);
    camera.position.lerpVectors(followCamera.position, camera.position, blend);
    camera.lookAt(ahead.lerp(aim, blend));
    camera.aspect = followCamera.aspect;
    camera.fov = MathUtils.lerp(followCamera.fov, lens.closeFov, blend);
    camera.zoom = MathUtils.lerp(followCamera.zoom, 1, blend);
    camera.updateProjectionMatrix();
    camera.updateMatrixWorld();
    return away;
  }

  clear(): void {
    this.root.visible = false;
    this.lastBeat = undefined;
    this.trail.clear();
  }
}
