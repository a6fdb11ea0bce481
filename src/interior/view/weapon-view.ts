import {
  ConeGeometry,
  DirectionalLight,
  Group,
  HemisphereLight,
  MathUtils,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  PerspectiveCamera,
  PointLight,
  Scene,
} from "three";
import type { WeaponKind } from "../../core/tables";
import { disposePartTree } from "../../drawing/shapes/parts";
import { animateWeaponAction } from "../../models/weapons/moving-parts";
import { fieldWeaponModel } from "../../models/weapons/weapon-model";
import { isReloading, reloadSeconds } from "../combat";
import type { InteriorState } from "../record";
import { FirstPersonHands, holdOf } from "./hands";
import { WeaponHandling } from "./weapon-handling";

const lens = { fov: 65, near: 0.03, far: 8 } as const; // degrees, m
const modelScale = 0.52;
const timing = { recoil: 0.12, blade: 0.38, saw: 0.16, throwing: 0.45, ignition: 0.4 } as const; // s
const sawEasing = { out: 40, back: 10 } as const; // 1/s
const flashConfig = { whileRecoil: 0.075, spin: 41, light: 5 } as const; // s, rad/s
const holding = { x: 0.23, y: -0.31, z: -0.77, recoil: 0.25 } as const; // m, m/s
const reach = { usual: 1.57, flamethrower: 1.4, rocketHeight: 0.1 } as const; // m along the model

const swings = { blade: timing.blade, saw: timing.saw, gun: 0 } as const;
/** Radians about each axis, on top of the half turn that points a model away. */
const stances = { blade: [0.95, 0.25, 0.12], saw: [0.2, 0.25, 0], gun: [0, 0, 0] } as const;
/** Radians by which a blow lowers the tip. The saw's rises, or the hands would hide its bar for as long as it runs. */
const dips = { blade: 0.7, saw: -0.3, gun: 0.7 } as const;

function halfWave(share: number): number {
  return Math.sin(Math.PI * Math.min(1, share));
}

function muzzleFlash(): Mesh {
  const flash = new Mesh(
    new ConeGeometry(0.065, 0.42, 8).rotateX(-Math.PI / 2),
    new MeshBasicMaterial({ color: "#ffe8ae", transparent: true, opacity: 0.9, depthWrite: false }),
  );
  flash.name = "interior-muzzle-flash";
  flash.position.set(0.25, -0.16, -1.1);
  flash.visible = false;
  return flash;
}

/** The hero's hands and weapon, in the space of a camera that never moves. */
export class WeaponView {
  readonly weaponScene = new Scene();
  readonly weaponCamera = new PerspectiveCamera(lens.fov, 1, lens.near, lens.far);
  readonly weapons = new Group();
  readonly hands = new FirstPersonHands();
  readonly handling = new WeaponHandling();
  readonly muzzle = muzzleFlash();
  readonly lamp = new PointLight("#ffcc80", 0, 5, 2);
  weapon: Object3D | undefined;
  kind: WeaponKind | undefined;
  private blade: Object3D | undefined;
  recoil = 0; // s left
  swing = 0; // s left
  private sweep = 0; // 0..1 of a strike's way across the view
  throwing = 0; // s left
  ignition = 0; // 0..1 of the saber's blade

  constructor() {
    const light = new DirectionalLight("#ffedcf", 3);
    light.position.set(-2, 3, 1);
    this.lamp.position.set(0.25, -0.1, -0.8);
    this.weapons.add(this.hands.root);
    this.weaponScene.add(new HemisphereLight("#e4f3ff", "#56504a", 2.5), light, this.lamp, this.muzzle, this.weapons);
  }

  kickWeapon(kind: WeaponKind): void {
    this.handling.fire(kind);
    this.recoil = timing.recoil;
  }

  /** True for a shot, which leaves a tracer; false for a blow. */
  attack(kind: WeaponKind): boolean {
    this.kickWeapon(kind);
    this.swing = swings[holdOf(kind)];
    return this.swing === 0;
  }

  throwGrenade(): void {
    this.throwing = timing.throwing;
  }

  update(
    interior: InteriorState,
    kind: WeaponKind,
    dt: number,
    clock: number,
    walking: number,
    reduced: boolean,
  ): void {
    this.recoil = Math.max(0, this.recoil - dt);
    this.swing = Math.max(0, this.swing - dt);
    this.throwing = Math.max(0, this.throwing - dt);
    this.weapons.visible = !interior.scope;
    const model = kind === this.kind && this.weapon ? this.weapon : this.draw(kind);
    this.ignition = Math.min(1, this.ignition + dt / timing.ignition);
    const reload = isReloading(kind, interior) ? halfWave(interior.reload / reloadSeconds) : 0;
    this.sweep = this.sweepOn(kind, dt);
    this.hold(model, kind, reload, this.handling.update(dt, walking, kind, reduced));
    this.hands.update(model, kind, reload, this.recoil, halfWave(this.throwing / timing.throwing));
    animateWeaponAction(model, this.recoil / timing.recoil, reload, reduced);
    if (this.blade) this.blade.scale.z = Math.max(0.001, this.ignition);
    this.flash(model, kind, clock);
  }

  dispose(): void {
    this.hands.dispose();
    this.putAway();
    disposePartTree(this.muzzle);
    this.weaponScene.clear();
  }

  private draw(kind: WeaponKind): Object3D {
    this.putAway();
    const model = fieldWeaponModel(kind);
    model.scale.setScalar(modelScale);
    this.weapons.add(model);
    this.weapon = model;
    this.kind = kind;
    this.blade = model.getObjectByName("saber-blade");
    this.ignition = 0;
    return model;
  }

  /** Frees no more than the copy's own: its shapes and materials belong to all weapons of the kind. */
  private putAway(): void {
    if (!this.weapon) return;
    this.weapon.removeFromParent();
    disposePartTree(this.weapon);
    this.weapon = undefined;
  }

  /**
   * Saw and sword strike anew before they are back. Eased, the saw shakes in the hands; a blade is drawn back at its usual
   * pace at most. So neither leaps across the view.
   */
  private sweepOn(kind: WeaponKind, dt: number): number {
    const hold = holdOf(kind);
    const way = halfWave(this.swing / timing.blade);
    if (hold === "blade") return Math.max(way, this.sweep - (Math.PI * dt) / timing.blade);
    if (hold === "gun") return way;
    return MathUtils.damp(this.sweep, way, way > this.sweep ? sawEasing.out : sawEasing.back, dt);
  }

  private hold(model: Object3D, kind: WeaponKind, reload: number, pose: ReturnType<WeaponHandling["update"]>): void {
    const hold = holdOf(kind);
    const [pitch, yaw, roll] = stances[hold];
    const { sweep } = this;
    model.position.set(
      holding.x + pose.x - 0.45 * sweep,
      holding.y + pose.y - 0.12 * reload,
      holding.z + pose.z + holding.recoil * this.recoil,
    );
    model.rotation.set(
      pitch + 0.4 * this.recoil + pose.pitch - dips[hold] * sweep,
      Math.PI + yaw + pose.yaw,
      roll + pose.roll - 0.9 * sweep - 0.4 * reload,
    );
  }

  private flash(model: Object3D, kind: WeaponKind, clock: number): void {
    const { muzzle, lamp } = this;
    const length = kind === "flamethrower" ? reach.flamethrower : reach.usual;
    model.localToWorld(muzzle.position.set(0, kind === "rocket" ? reach.rocketHeight : 0, length));
    lamp.position.copy(muzzle.position);
    muzzle.visible = this.recoil > flashConfig.whileRecoil && this.swing === 0 && this.weapons.visible;
    muzzle.rotation.z = flashConfig.spin * clock;
    lamp.intensity = muzzle.visible ? flashConfig.light : 0;
  }
}
