import {
  type Camera,
  Frustum,
  Group,
  Matrix4,
  type Object3D,
  type Scene,
  Sphere,
  Vector3,
  type WebGLRenderer,
} from "three";
import type { Enemy } from "../../combat/enemies/enemy";
import type { WeaponKind } from "../../core/tables";
import { settledValue } from "../../drawing/loading/asset-queue";
import { zeroDelay } from "../../drawing/loading/warming";
import { safeStep } from "../../drawing/pools/time-step";
import { AlleyFinishers, type FinisherImpact } from "../finisher/alley-finishers";
import type { WeaponPose } from "../motion/combat-motion";
import { smoothLookYaw, smoothStride } from "../motion/easing";
import { GazeYaw } from "../motion/gaze-yaw";
import type { MotionSampler } from "../motion/motion-sampler";
import type { CharacterRig } from "../people/character-rig";
import { updateFaceLife } from "../people/heads/face-life";
import { poseHero } from "../people/hero-pose";
import {
  loadPortraits,
  loadRovan,
  loadWarden,
  type Person,
  type PersonSkin,
  settleFace,
} from "../people/street-people";
import { poseWarden } from "../people/warden";
import { loadStreetCar } from "../vehicles/cars/street-car";
import { type CrowdModel, loadCrowdSet, loadEquipmentSet } from "./assets";
import { type CrowdBatch, createCrowdBatch } from "./batch";
import { type CrowdFamily, crowdFamilies, crowdFamily } from "./families";
import type { CrowdGait } from "./gait";
import { borrowInteriorFinisher, createInteriorCast } from "./interior-cast";
import { enemyTransform } from "./placing";
import { HitReactions } from "./reactions";
import { advanceRemains, death, type RemainsRecord } from "./remains";
import { render } from "./street-crowd";

/** In the order in which they are built, each with how many are drawn at once. */
const batchCapacities: readonly (readonly [CrowdFamily, number])[] = [
  ["zombie", 374],
  ["brute", 374],
  ["ribcage", 374],
  ["bulwark", 374],
  ["charger", 374],
  ["howler", 374],
  ["colossus", 374],
  ["oskid", 25],
  ["cycler", 25],
];
const usualSpeed = 4; // m/s, of a hero whose motion nobody samples

/** Every person and infected of the street. While `ready` is false the street draws primitive figures. */
export class FieldCharacters {
  readonly root = new Group();
  readonly survivor = new Group();
  readonly finishers = new AlleyFinishers();
  finisherSources: (CrowdModel & { family: CrowdFamily })[] = [];
  finisherPreparation: Promise<void> | undefined;
  ready = false;
  error = "";
  reducedMotion = false;
  speaking = false;

  rig: CharacterRig | undefined;
  rovanFace: Object3D | undefined;
  rovanSkin: PersonSkin | undefined;
  animation: "Run" | "Run_Gun" | "Idle" | "Idle_Gun" = "Idle_Gun";
  stride = 0;
  lookYaw = 0; // rad

  warden: CharacterRig | undefined;
  wardenFace: Object3D | undefined;
  wardenSkin: PersonSkin | undefined;
  readonly wardenGaze = new GazeYaw();
  wardenSeen: number | undefined;

  readonly crowds = new Map<CrowdFamily, CrowdBatch>();
  readonly gait = new Map<number, CrowdGait>();
  readonly reactions = new HitReactions();
  remains: RemainsRecord[] = []; // oldest first
  clock = 0; // s
  previousRender = 0;
  elapsed = 0; // s, between the last two crowds drawn
  frame = 0;
  visibleCount = 0;
  pictureHeight = Infinity; // pixels; a film never tells it, and so gets all triangles
  readonly frustum = new Frustum();
  readonly projection = new Matrix4();
  readonly bounds = new Sphere();

  readonly render = render;
  readonly enemyTransform = enemyTransform;
  readonly death = death;
  readonly advanceRemains = advanceRemains;
  readonly createInteriorCast = createInteriorCast;
  readonly borrowInteriorFinisher = borrowInteriorFinisher;

  private readonly handPoint = new Vector3();

  constructor() {
    this.root.add(this.finishers.root);
  }

  /** Never fails: a failure lands in `error`, brings nobody, and leaves room for another try. */
  async load(): Promise<void> {
    this.error = "";
    try {
      const [rovanPortrait, wardenPortrait] = await loadPortraits();
      const crowdSets = Promise.allSettled([loadCrowdSet(), loadEquipmentSet(), loadStreetCar()]);
      const men = await Promise.all([loadRovan(rovanPortrait), loadWarden(wardenPortrait)]);
      const [crowd, equipment, car] = await crowdSets;
      const [bodies, gear] = [settledValue(crowd), settledValue(equipment)];
      settledValue(car);
      this.welcome(...men);
      for (const [family, capacity] of batchCapacities) {
        const body = bodies.get(family);
        if (body) this.addCrowd(family, body, gear.get(family === "cycler" ? "brute" : family), capacity);
        await zeroDelay();
      }
      this.clearRemains(); // of those who fell while they were primitive figures
      this.ready = true;
    } catch (error) {
      this.error = String(error);
      console.warn("Character assets unavailable", error);
    }
  }

  /** Takes the two men in, standing; the Warden hides until he is met. */
  private welcome(rovan: Person, warden: Person): void {
    this.rig = rovan.rig;
    this.rovanFace = rovan.face;
    this.rovanSkin = rovan.skin;
    this.survivor.add(rovan.rig.root);
    poseHero(rovan.rig, 0, false, false);
    rovan.skin.update();

    this.warden = warden.rig;
    this.wardenFace = warden.face;
    this.wardenSkin = warden.skin;
    this.root.add(warden.rig.root);
    poseWarden(warden.rig, 0, 0, 0);
    warden.skin.update();
    warden.rig.root.visible = false;
  }

  addCrowd(family: CrowdFamily, body: CrowdModel, gear: CrowdModel | undefined, capacity: number): void {
    const batch = createCrowdBatch(body, gear, capacity);
    this.crowds.set(family, batch);
    this.root.add(batch.mesh, ...(batch.equipment ? [batch.equipment] : []));
    if (family !== "colossus") this.finisherSources.push({ family, ...body });
  }

  animate(
    dt: number,
    moving: boolean,
    melee: boolean,
    motion: MotionSampler | undefined,
    recoil = 0,
    weapon: WeaponKind = "rifle",
    aimYaw = 0,
    pose?: WeaponPose,
  ): void {
    const step = safeStep(dt);
    const { rig, reducedMotion } = this;
    this.clock += step;
    if (this.rovanFace) updateFaceLife(this.rovanFace, step, reducedMotion, this.speaking);
    if (this.wardenFace) updateFaceLife(this.wardenFace, step, reducedMotion);
    this.reactions.update(step);
    this.advanceRemains(step);
    if (melee) this.animation = moving ? "Run" : "Idle";
    else this.animation = moving ? "Run_Gun" : "Idle_Gun";
    this.stride = smoothStride(this.stride, moving, motion?.speed ?? usualSpeed, step);
    this.lookYaw = smoothLookYaw(this.lookYaw, melee ? 0 : aimYaw, step, reducedMotion);
    if (!rig || step === 0) return;
    const { clock, stride, lookYaw } = this;
    poseHero(rig, clock, moving, melee, { motion, stride, recoil, reducedMotion, weapon, lookYaw, meleePose: pose });
    this.rovanSkin?.update(step, moving, reducedMotion);
  }

  /** Where the hero's hand holds a weapon, in the parent's space. Good until the next call. */
  handOffset(parent: Object3D): Vector3 | undefined {
    if (!this.rig) return;
    this.survivor.updateWorldMatrix(true, true);
    return parent.worldToLocal(this.rig.hand.getWorldPosition(this.handPoint));
  }

  clearRemains(): void {
    this.finishers.clear();
    this.remains = [];
    this.gait.clear();
    this.reactions.clear();
    this.wardenSeen = undefined;
    this.wardenGaze.reset();
    this.stride = this.lookYaw = 0;
    this.rovanSkin?.reset?.();
    this.wardenSkin?.reset?.();
    for (const face of [this.rovanFace, this.wardenFace]) if (face) settleFace(face);
  }

  /** Hands a fresh body to the finisher; false leaves it lying. */
  finishAlleyKill(enemy: Enemy, weapon: WeaponKind): boolean {
    const body = this.remains.find(({ zombie, purged }) => zombie.id === enemy.id && !purged);
    if (!body || !this.finishers.begin(crowdFamily(enemy.kind), enemy, weapon, body.heading)) return false;
    this.remains = this.remains.filter((other) => other !== body);
    return true;
  }

  takeFinisherImpact(): FinisherImpact | undefined {
    return this.finishers.takeImpact();
  }

  private async registerFinishers(): Promise<void> {
    for (const { family, geometry, material } of this.finisherSources) {
      await this.finishers.register(family, geometry, material);
    }
    this.finisherSources = [];
  }

  /** Cuts the bodies for the finisher, a family at a time. Callers share one run. */
  prepareFinisherGeometry(): Promise<void> {
    this.finisherPreparation ??= this.registerFinishers().finally(() => {
      this.finisherPreparation = undefined;
    });
    return this.finisherPreparation;
  }

  prepareFinishers(renderer: WebGLRenderer, camera: Camera, scene: Scene): Promise<void> {
    return this.finishers.prepareShadows(renderer, camera, scene);
  }

  get finisherWarmup(): Group {
    return this.finishers.warmup;
  }

  get alleyCounterReady(): boolean {
    return this.ready && this.finishers.readyForCounter("zombie");
  }

  diagnostics() {
    const { ready, error, animation, clock, crowds, visibleCount, remains, finishers, rovanSkin, wardenSkin } = this;
    const bodies = [...crowds.values()].map(({ mesh }) => mesh.geometry.userData);
    const gear = [...crowds.values()].flatMap(({ equipment }) => equipment?.geometry.userData ?? []);
    return {
      ready,
      error,
      animation,
      clock,
      batches: crowds.size,
      visible: visibleCount,
      remains: remains.length,
      finishers: finishers.diagnostics(),
      style: "field-characters-v6",
      rovanSkin: rovanSkin?.diagnostics(),
      wardenSkin: wardenSkin?.diagnostics(),
      wardenVisible: this.warden?.root.visible === true,
      anatomicalFamilies: bodies.filter(({ anatomicalVersion }) => anatomicalVersion === 3).length,
      refinedFamilies: bodies.filter(({ fieldDetailVersion }) => fieldDetailVersion >= 4).length,
      refinedEquipment: gear.filter(({ fieldGearVersion }) => fieldGearVersion === 3).length,
      authoredFamilies: crowdFamilies.length,
      equipmentBatches: gear.length,
    };
  }
}
