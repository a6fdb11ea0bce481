import {
  type Camera,
  CylinderGeometry,
  DoubleSide,
  Group,
  MathUtils,
  Mesh,
  type Object3D,
  type Scene,
  Vector3,
  type WebGLRenderer,
} from "three";
import type { Point } from "../../core/geometry";
import { screenLikeTarget } from "../../drawing/loading/warming";
import { drawOrder, InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { makeSlots } from "../../drawing/pools/slots";
import { safeStep } from "../../drawing/pools/time-step";
import { flatRing } from "../../drawing/shapes/ground-shapes";
import { DivineGuardians } from "./divine-guardians";
import { divineMaterial, divineOrder, shaftMaterial } from "./divine-light";
import { boltGeometry, divineStrikePoints } from "./lightning";

const strikeConfig = { bolts: 8, life: 1.3, contactHeight: 0.16, ringHeight: 0.12, glowShare: 0.38 } as const; // s, m
const arrivalConfig = { grows: 0.55, height: 14, top: 1.4, foot: 0.6 } as const; // s, m
const rehearsal = { x: 0, z: 5, radius: 24 } as const; // m

function holdsLight(object: Object3D): boolean {
  return object.getObjectByProperty("isLight", true) !== undefined;
}

/** The divine rescue: the column of its arrival, the lightning and the guardians. It runs on real time. */
export class DivineIntervention {
  readonly root = new Group();
  readonly angels = new DivineGuardians();
  readonly core = new InstancePool({
    geometry: boltGeometry(0.07),
    material: divineMaterial(0xecf7ff, { name: "divine_lightning" }),
    capacity: strikeConfig.bolts,
    order: divineOrder.core,
  });
  readonly glow = new InstancePool({
    geometry: boltGeometry(0.21),
    material: shaftMaterial(0xffd47b, { name: "divine_lightning_glow", opacity: 0.35 }),
    capacity: strikeConfig.bolts,
    order: divineOrder.glow,
  });
  readonly contacts = new InstancePool({
    geometry: flatRing(0.78, 36),
    material: this.glow.mesh.material,
    capacity: strikeConfig.bolts,
    order: divineOrder.contacts,
  });
  readonly ring = new Mesh(flatRing(0.975, 64), divineMaterial(0xffe3a0, { opacity: 0.6, depthTest: true }));
  readonly arrival = new Mesh(
    new CylinderGeometry(arrivalConfig.top, arrivalConfig.foot, arrivalConfig.height, 12, 1, true),
    shaftMaterial(0xffedba, { side: DoubleSide, depthTest: true }),
  );
  private readonly contactPoints = makeSlots(strikeConfig.bolts, () => new Vector3());
  private arrivalAge: number | undefined;
  private life = 0;
  private radius = 10;
  private newborn = false;
  private gpuReady = false;
  private warming: Promise<void> | undefined;

  constructor() {
    const { root, ring, arrival } = this;
    root.name = "divine-intervention";
    root.visible = arrival.visible = false;
    ring.position.y = strikeConfig.ringHeight;
    ring.renderOrder = arrival.renderOrder = drawOrder.light;
    arrival.geometry.translate(0, arrivalConfig.height / 2, 0);
    root.add(this.core.mesh, this.glow.mesh, this.contacts.mesh, ring, arrival, this.angels.root);
  }

  arrive(x: number, z: number): void {
    this.showAt(x, z);
    this.arrivalAge = 0;
  }

  follow(x: number, z: number): void {
    this.angels.follow(x - this.root.position.x, z - this.root.position.z);
  }

  trigger(x: number, z: number, radius: number, targets: readonly Point[], reduced: boolean): void {
    const { core, glow } = this;
    this.endArrival();
    this.showAt(x, z);
    this.radius = radius;
    this.life = strikeConfig.life;
    core.begin();
    glow.begin();
    for (const [index, point] of divineStrikePoints(x, z, radius, targets).entries()) {
      const contact = this.contactPoints[index].set(point.x - x, strikeConfig.contactHeight, point.z - z);
      const bolt = poseAt(contact.x, 0, contact.z, 1, 0.8 + 0.1 * (index % 3), 1);
      bolt.rotation.y = 2.4 * index;
      core.add(bolt);
      glow.add(bolt);
    }
    core.end();
    glow.end();
    this.update(0, reduced);
  }

  flyover(x: number, z: number, radius: number, age = 0): void {
    this.showAt(x, z);
    this.angels.start(0, 0, radius, age);
    this.newborn = true;
  }

  sweep(angel: number, targets: readonly Point[]): void {
    const { position } = this.root;
    const nearRoot = targets.map(({ x, z }) => ({ x: x - position.x, z: z - position.z }));
    this.angels.strike(angel, nearRoot);
  }

  update(dt: number, reduced: boolean, camera?: Camera): void {
    const step = this.newborn ? 0 : safeStep(dt);
    this.newborn = false;
    this.angels.update(step, reduced, camera);
    if (this.arrivalAge !== undefined) this.arrivalAge += step;
    this.life = Math.max(0, this.life - step);
    this.root.visible = this.life > 0 || this.angels.root.visible || this.arrivalAge !== undefined;
    if (!this.root.visible) return;
    this.drawStrike(reduced);
    if (this.arrivalAge !== undefined) this.drawArrival(this.arrivalAge, reduced);
  }

  /** One warm-up at a time: whoever asks meanwhile waits for the same. */
  prepareGpu(renderer: WebGLRenderer, camera: Camera, scene: Scene): Promise<void> {
    this.warming ??= this.warmGpu(renderer, camera, scene).finally(() => {
      this.warming = undefined;
    });
    return this.warming;
  }

  /** Compiles the storm and, unless it is playing, draws it once off screen. */
  async warmGpu(renderer: WebGLRenderer, camera: Camera, scene: Scene): Promise<void> {
    await renderer.compileAsync(this.root, camera, scene);
    if (this.root.visible) return;
    const { autoClear, shadowMap } = renderer;
    const { autoUpdate } = shadowMap;
    const { background } = scene;
    const screen = renderer.getRenderTarget();
    const position = this.root.position.clone();
    // The number of lights is part of a program.
    const bystanders = scene.children.filter((child) => child.visible && !holdsLight(child));
    const target = screenLikeTarget(renderer);
    try {
      for (const child of bystanders) child.visible = false;
      scene.background = null;
      shadowMap.autoUpdate = false;
      renderer.autoClear = true;
      renderer.setRenderTarget(target);
      this.rehearse(camera);
      renderer.render(scene, camera);
      this.gpuReady = true;
    } finally {
      this.clear();
      this.root.position.copy(position);
      for (const child of bystanders) child.visible = true;
      scene.background = background;
      shadowMap.autoUpdate = autoUpdate;
      renderer.autoClear = autoClear;
      renderer.setRenderTarget(screen);
      target.dispose();
    }
  }

  clear(): void {
    this.life = 0;
    this.endArrival();
    this.newborn = this.root.visible = false;
    this.angels.clear();
  }

  diagnostics() {
    const { root, core, life, radius, gpuReady } = this;
    return {
      active: root.visible,
      gpuReady,
      bolts: root.visible && core.mesh.visible ? core.count : 0,
      boltOpacity: core.mesh.material.opacity,
      life,
      radius,
      guardians: this.angels.diagnostics(),
      lightning: life > 0,
    };
  }

  dispose(): void {
    this.clear();
    for (const owner of [this.angels, this.core, this.glow, this.contacts]) owner.dispose();
    for (const { geometry, material } of [this.ring, this.arrival]) {
      geometry.dispose();
      material.dispose();
    }
  }

  private showAt(x: number, z: number): void {
    this.root.position.set(x, 0, z);
    this.root.visible = true;
  }

  private endArrival(): void {
    this.arrivalAge = undefined;
    this.arrival.visible = false;
  }

  /** Everything at once, a beam too. */
  private rehearse(camera: Camera): void {
    const { x, z, radius } = rehearsal;
    this.trigger(x, z, radius, [], false);
    this.flyover(x, z, radius);
    this.sweep(0, [rehearsal]);
    this.update(0, false, camera);
    this.arrival.visible = true;
  }

  private drawStrike(reduced: boolean): void {
    const { core, glow, contacts, ring } = this;
    core.mesh.visible = ring.visible = this.life > 0;
    glow.mesh.visible = contacts.mesh.visible = this.life > 0 && !reduced;
    const progress = 1 - this.life / strikeConfig.life;
    const flare = reduced ? 0.4 : 0.7 + 0.3 * Math.exp(-(((progress - 0.33) / 0.16) ** 2));
    core.mesh.material.opacity = flare * (1 - MathUtils.smoothstep(progress, 0.58, 1));
    glow.mesh.material.opacity = core.mesh.material.opacity * strikeConfig.glowShare;
    contacts.begin();
    for (const { x, y, z } of this.contactPoints) contacts.add(poseAt(x, y, z, 0.7 + 3.2 * progress));
    contacts.end();
    ring.scale.setScalar(this.radius * (reduced ? 1 : 1 - 0.75 * (1 - progress) ** 3));
    ring.material.opacity = (reduced ? 0.35 : 0.7) * (1 - progress);
  }

  private drawArrival(age: number, reduced: boolean): void {
    const { arrival, ring } = this;
    const grown = Math.min(1, age / arrivalConfig.grows);
    arrival.visible = !reduced;
    arrival.material.opacity = 0.08 + 0.18 * grown;
    arrival.scale.setScalar(1 + Math.min(0.3, 0.4 * age));
    ring.visible = true;
    ring.scale.setScalar(2 + 3 * grown);
    ring.material.opacity = 0.35;
  }
}
