import {
  type Camera,
  CylinderGeometry,
  Group,
  MathUtils,
  type MeshBasicMaterial,
  Object3D,
  TorusGeometry,
  Vector3,
} from "three";
import { divineStormSeconds } from "../../combat/vehicles/divine-rescue";
import type { Point } from "../../core/geometry";
import { quarterTurn } from "../../drawing/measures";
import { InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { ageSlot, freeAll, makeSlots } from "../../drawing/pools/slots";
import { safeStep } from "../../drawing/pools/time-step";
import { patchShader } from "../../drawing/shaders/shader-patch";
import { divineMaterial, divineOrder, shaftMaterial } from "./divine-light";
import { guardianBodyGeometry, guardianWingGeometry } from "./guardian-figure";

const guardianCount = 2;
const flightConfig = { scale: 0.88, lapRate: 1.7, flapRate: 4.2, followRate: 10, widest: 5.5 } as const; // per s, m
const fadeConfig = { in: 0.12, out: 0.7 } as const; // s
const beamConfig = { each: 6, life: 0.9, landsAt: 0.35 } as const; // s, m
const figureConfig = { centre: 1.35, halfWidth: 3.6, halfHeight: 2.1, halo: 2.68 } as const; // m at scale 1
/** In device coordinates: a guardian's largest half size, and the part of the view that the HUD leaves him. */
const frameConfig = { halfWidth: 0.3, halfHeight: 0.31, side: 0.93, bottom: -0.64, top: 0.54 } as const;
const beamSource = new Vector3(0, 1.6, 0.25);
const shoulders = new Vector3(0, 1.82, -0.12);

const guardian = new Object3D();
const wing = new Object3D();
const rootAt = new Vector3();
const centre = new Vector3();
const seen = new Vector3();
const probe = new Vector3();

function ivoryMaterial(time: { value: number }, motion: { value: number }): MeshBasicMaterial {
  return patchShader(divineMaterial(0xffffff, { name: "divine_guardians", vertexColors: true }), {
    key: "guardian-sculpt-cloth-v1",
    uniforms: { clothTime: time, clothMotion: motion },
    vertex: {
      head: "attribute float flutter; uniform float clothTime; uniform float clothMotion;",
      begin_vertex: /* glsl */ `
        transformed.z += 0.075 * flutter * clothMotion * sin(3.2 * clothTime + 4.0 * position.y + 2.4 * position.x);
        transformed.x += 0.028 * flutter * clothMotion * cos(2.5 * clothTime + 3.0 * position.y);`,
    },
  });
}

/** How far on the screen a step from the guardian's centre along one of the camera's axes goes. */
function screenReach(camera: Camera, axis: 0 | 1, metres: number): number {
  probe.setFromMatrixColumn(camera.matrixWorld, axis).multiplyScalar(metres).add(centre).project(camera);
  return Math.abs(probe.getComponent(axis) - seen.getComponent(axis));
}

/** The two winged figures that circle the hero after the strike, and their beams. */
export class DivineGuardians {
  readonly root = new Group();
  private readonly clothTime = { value: 0 };
  private readonly clothMotion = { value: 1 };
  private readonly ivory = ivoryMaterial(this.clothTime, this.clothMotion);
  readonly bodies = new InstancePool({
    geometry: guardianBodyGeometry(),
    material: this.ivory,
    capacity: guardianCount,
    order: divineOrder.guardians,
  });
  readonly wings = new InstancePool({
    geometry: guardianWingGeometry(),
    material: this.ivory,
    capacity: 2 * guardianCount,
    order: divineOrder.wings,
  });
  readonly halos = new InstancePool({
    geometry: new TorusGeometry(0.24, 0.014, 6, 32).rotateX(quarterTurn).translate(0, figureConfig.halo, 0),
    material: divineMaterial(0xffd77a),
    capacity: guardianCount,
    order: divineOrder.guardians,
  });
  readonly beams = new InstancePool({
    geometry: new CylinderGeometry(0.075, 0.14, 1, 6).translate(0, 0.5, 0),
    material: shaftMaterial(0xffefb9, { opacity: 0.8 }),
    capacity: guardianCount * beamConfig.each,
    order: divineOrder.beams,
  });
  readonly targets = makeSlots(this.beams.capacity, () => ({ x: 0, z: 0, life: 0, angel: 0 }));
  private readonly pools = [this.bodies, this.wings, this.halos, this.beams];
  private readonly origins = makeSlots(guardianCount, () => new Vector3());
  private readonly flightCenter = new Vector3();
  private readonly followTarget = new Vector3();
  private age = 0;
  private active = false;
  private radius = 16;

  constructor() {
    this.root.name = "divine-guardians";
    this.root.visible = false;
    this.root.add(...this.pools.map(({ mesh }) => mesh));
  }

  start(x: number, z: number, radius: number, age = 0): void {
    this.root.position.set(x, 0, z);
    this.radius = radius;
    this.age = safeStep(age);
    this.active = this.root.visible = true;
    this.flightCenter.set(0, 0, 0);
    this.followTarget.set(0, 0, 0);
    freeAll(this.targets);
  }

  follow(x: number, z: number): void {
    this.followTarget.set(x, 0, z).sub(this.root.position);
  }

  /** Lights one guardian's beams, spread evenly over the list. */
  strike(angel: number, targets: readonly Point[]): void {
    const count = Math.min(beamConfig.each, targets.length);
    for (let index = 0; index < count; index++) {
      const { x, z } = targets[Math.floor((index * targets.length) / count)];
      const beam = this.targets[angel * beamConfig.each + index];
      beam.x = x - this.root.position.x;
      beam.z = z - this.root.position.z;
      beam.life = beamConfig.life;
      beam.angel = angel;
    }
  }

  update(dt: number, reduced: boolean, camera?: Camera): void {
    if (!this.active) return;
    const step = safeStep(dt);
    this.age += step;
    this.active = this.root.visible = this.age < divineStormSeconds;
    if (!this.active) return;
    const opacity = Math.min(1, 0.5 + this.age / fadeConfig.in, (divineStormSeconds - this.age) / fadeConfig.out);
    this.ivory.opacity = this.halos.mesh.material.opacity = opacity;
    this.clothTime.value = this.age;
    this.clothMotion.value = reduced ? 0 : 1;
    this.flightCenter.lerp(this.followTarget, 1 - Math.exp(-flightConfig.followRate * step));
    for (const pool of this.pools) pool.begin();
    for (let angel = 0; angel < guardianCount; angel++) {
      this.poseGuardian(angel, reduced);
      if (camera) this.frameGuardian(camera);
      this.drawGuardian(angel, reduced);
    }
    this.drawBeams(step, reduced);
    for (const pool of this.pools) pool.end();
  }

  clear(): void {
    this.active = this.root.visible = false;
    freeAll(this.targets);
    for (const pool of this.pools) pool.clear();
  }

  diagnostics() {
    const { visible } = this.root;
    return {
      active: this.active,
      angels: visible ? guardianCount : 0,
      beams: visible ? this.beams.count : 0,
      age: this.age,
      positions: this.origins.map((origin) => origin.toArray()),
    };
  }

  dispose(): void {
    this.clear();
    for (const pool of this.pools) pool.dispose();
  }

  /** Opposite each other on an ellipse that lies square to the follow camera. */
  private poseGuardian(angel: number, reduced: boolean): void {
    if (reduced) {
      const side = angel === 0 ? 1 : -1;
      guardian.position.set(2.64 * side + 1.4, 1.5, 2.6 - 1.425 * side);
      guardian.rotation.set(0, 0.5, 0);
    } else {
      const phase = flightConfig.lapRate * this.age + angel * Math.PI;
      const swing = Math.sin(phase);
      const across = Math.min(flightConfig.widest, 0.3 * this.radius) * Math.cos(phase);
      const near = 3.6 * swing + 1.5;
      guardian.position.set(0.88 * across + 0.475 * near, 1.35 + 0.4 * swing, 0.88 * near - 0.475 * across);
      guardian.rotation.set(-0.15, 0.5 + 0.45 * swing, -0.15 * swing);
    }
    guardian.position.add(this.flightCenter);
    guardian.scale.setScalar(flightConfig.scale);
  }

  /** Shrinks the posed guardian about his centre and moves him, until he is whole in the view. */
  private frameGuardian(camera: Camera): void {
    const { side, bottom, top } = frameConfig;
    const scale = guardian.scale.x;
    camera.updateMatrixWorld();
    centre.copy(guardian.position).add(this.root.getWorldPosition(rootAt));
    centre.y += figureConfig.centre * scale;
    seen.copy(centre).project(camera);
    const halfWidth = screenReach(camera, 0, figureConfig.halfWidth * scale);
    const halfHeight = screenReach(camera, 1, figureConfig.halfHeight * scale);
    const shrink = Math.min(1, frameConfig.halfWidth / halfWidth, frameConfig.halfHeight / halfHeight);
    guardian.scale.setScalar(scale * shrink);
    guardian.position.y += figureConfig.centre * scale * (1 - shrink);
    seen.x = MathUtils.clamp(seen.x, halfWidth * shrink - side, side - halfWidth * shrink);
    seen.y = MathUtils.clamp(seen.y, bottom + halfHeight * shrink, top - halfHeight * shrink);
    guardian.position.add(seen.unproject(camera).sub(centre));
  }

  private drawGuardian(angel: number, reduced: boolean): void {
    this.bodies.add(guardian);
    this.halos.add(guardian);
    this.origins[angel].copy(beamSource).applyMatrix4(guardian.matrix);
    const flap = reduced ? 0 : Math.sin(flightConfig.flapRate * this.age - 0.7 * angel);
    for (let half = 0; half < 2; half++) {
      // Rolled last and about the shoulders, so that both wings beat together and stay on the back.
      wing.rotation.set(0, half * Math.PI + 0.13 * flap, (half === 0 ? 0.24 : -0.24) * flap, "ZYX");
      wing.quaternion.premultiply(guardian.quaternion);
      wing.position.copy(shoulders).applyMatrix4(guardian.matrix);
      wing.scale.copy(guardian.scale);
      this.wings.add(wing);
    }
  }

  private drawBeams(step: number, reduced: boolean): void {
    for (const target of this.targets) {
      if (!ageSlot(target, step) || reduced) continue;
      const beam = poseAt(target.x, beamConfig.landsAt, target.z, target.life / beamConfig.life);
      beam.scale.y = probe.subVectors(this.origins[target.angel], beam.position).length();
      beam.quaternion.setFromUnitVectors(Object3D.DEFAULT_UP, probe.normalize());
      this.beams.add(beam);
    }
  }
}
