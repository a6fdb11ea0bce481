import {
  Color,
  CylinderGeometry,
  DirectionalLight,
  Fog,
  Group,
  HemisphereLight,
  MathUtils,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  PerspectiveCamera,
  PointLight,
  Scene,
  SphereGeometry,
  TorusGeometry,
  Vector3,
  type WebGLRenderer,
} from "three";
import { type CompanionRecord, createCompanion, largestSeed } from "../../combat/companion/companion";
import { bearingTo } from "../../core/geometry";
import type { RunState } from "../../core/run-state";
import type { GameSettings } from "../../core/saves/settings";
import type { InteriorSceneService } from "../../core/services/breach-view";
import { districts, type WeaponKind, weaponKinds } from "../../core/tables";
import { compileInPortions, drawOnce, warmTextures } from "../../drawing/loading/warming";
import { InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { heroInView } from "../../drawing/shaders/hero-window";
import { disposePartTree } from "../../drawing/shapes/parts";
import { FlamethrowerStream } from "../../effects/weapons/flame-stream";
import { CompanionModel } from "../../models/companion/companion-model";
import type { FieldCharacters } from "../../models/crowd/characters";
import type { BorrowedFinisher, InteriorCast } from "../../models/crowd/interior-cast";
import { type CharacterRig, createCharacterRig } from "../../models/people/character-rig";
import { mergeRigMeshes } from "../../models/people/rig-merging";
import { poseCharacterRig, soleHeight } from "../../models/people/walk-pose";
import { fieldWeaponModel } from "../../models/weapons/weapon-model";
import type { BattlefieldGraphics } from "../../scene/graphics";
import { scopedFov, standingEye } from "../eye";
import { interiorObjective } from "../objective";
import { distance3, type InteriorPoint, interiorExit, isOnStairs } from "../plan";
import { type InteriorEnemy, type InteriorProjectile, type InteriorState, maxProjectiles } from "../record";
import { treadHeight } from "../solids";
import { BrothersTeam } from "./brothers";
import { build, interiorPalettes } from "./building";
import { ContactShadows } from "./contact-shadows";
import { errandModel } from "./errands";
import { ImpactBursts } from "./impact-bursts";
import { passingSize } from "./passing-size";
import { RouteArrows } from "./route-arrows";
import { Tracers } from "./tracers";
import { WeaponView } from "./weapon-view";

const lens = { fov: 82, near: 0.04, far: 130 } as const; // degrees, m
const haze = { near: 45, far: 110, usual: "#9cacae", blackwater: "#2c393d", portDover: "#667b83" } as const; // m
const skies = [haze.usual, haze.usual, haze.blackwater, haze.portDover, haze.usual] as const;
const reflections = 0.6;
const lampHeights = [2.9, 7.1] as const; // m, one for each floor
const bob = { pace: 10, height: 0.015 } as const; // rad/s, m
const markerConfig = { lift: 0.04, spin: 0.6 } as const; // m, rad/s
const caseRocking = { angle: 0.07, pace: 0.5 } as const; // rad, rad/s
const patientConfig = { pace: 4, near: 2 } as const; // rad/s, m
const companionAside = 1.1; // m
const walkedThrough = 0.5; // m
const flameReach = 9; // m
/** Where a jet's first flame stands before its stream's own origin. */
const jet = { height: 1.06, ahead: 0.85 } as const; // m
const projectileSizes: Readonly<Record<InteriorProjectile["kind"], number>> = { rocket: 1.8, grenade: 1.6, plasma: 1 };
const mineLift = 0.06; // m

function halfAngle({ fov }: PerspectiveCamera): number {
  return MathUtils.degToRad(fov / 2);
}

function addLights(scene: Scene, district: number): void {
  const sun = new DirectionalLight("#ffe8c3", 2.8);
  sun.position.set(-6, 15, -15);
  scene.add(new HemisphereLight("#dbeaf0", "#5c5c4e", 1.35), sun);
  for (const height of lampHeights) {
    const lamp = new PointLight(interiorPalettes[district].light, 14, 18, 2);
    lamp.position.set(-4, height, -4);
    scene.add(lamp);
  }
}

function objectiveRing(): Mesh {
  const ring = new Mesh(
    new TorusGeometry(0.42, 0.035, 8, 28).rotateX(Math.PI / 2),
    new MeshBasicMaterial({ color: "#a6ffe3" }),
  );
  ring.name = "interior-objective-marker";
  return ring;
}

/** What the street lends while nobody sees it. */
type Lent = Pick<BattlefieldGraphics, "renderer" | "interiorCharacters" | "settings" | "scene">;

/** The building in first person. It mirrors the run and decides nothing. */
export class InteriorScene implements InteriorSceneService {
  scopeZoom = 4;
  eyeHeight: number = standingEye;
  walking = 0;
  routeTarget: Readonly<InteriorPoint> = interiorExit;

  readonly scene = new Scene();
  readonly camera = new PerspectiveCamera(lens.fov, 1, lens.near, lens.far);
  readonly weaponView = new WeaponView();
  /** All that the scene has made itself. */
  readonly owned = new Group();
  readonly items = new Map<number, Group>();
  readonly build = build;

  private readonly renderer: WebGLRenderer;
  private readonly characters: FieldCharacters;
  private readonly settings: GameSettings;
  readonly cast: InteriorCast;
  readonly finishers: BorrowedFinisher;
  private finishedVictim: number | undefined;
  private readonly visibleEnemies: InteriorEnemy[] = [];

  private readonly companion = new CompanionModel(false);
  private readonly friend: CompanionRecord = createCompanion(0, 1 + Math.floor(Math.random() * largestSeed), 3);
  private readonly companionContact = { x: 0, y: 0, z: 0 };
  private readonly patient: CharacterRig;
  private readonly brothers: BrothersTeam;
  private readonly people: readonly CharacterRig[];
  private readonly contact: ContactShadows;

  private readonly marker = objectiveRing();
  private readonly errand: Group | undefined; // until the hero has it
  private readonly routeArrows = new RouteArrows();
  private readonly flames = new FlamethrowerStream();
  private readonly tracers = new Tracers();
  private readonly bursts = new ImpactBursts();
  private readonly projectiles = new InstancePool({
    name: "interior-projectiles",
    geometry: new SphereGeometry(0.055, 8, 6),
    material: new MeshBasicMaterial({ color: "#7be5ff" }),
    capacity: maxProjectiles,
  });
  private readonly mines = new InstancePool({
    name: "interior-bombs",
    geometry: new CylinderGeometry(0.13, 0.17, 0.07, 12),
    material: new MeshStandardMaterial({ color: "#757c62", emissive: "#863426", emissiveIntensity: 0.4 }),
    capacity: 4,
  });

  private clock = 0; // s
  private disposed = false;
  private readonly from = new Vector3();
  private readonly to = new Vector3();

  constructor(
    private readonly street: Lent,
    district: number,
    name: string,
  ) {
    const { renderer, interiorCharacters, settings } = street;
    this.renderer = renderer;
    this.characters = interiorCharacters;
    this.settings = settings;
    this.scene.background = new Color(skies[district]);
    this.scene.fog = new Fog(skies[district], haze.near, haze.far);
    this.scene.environmentIntensity = reflections;
    addLights(this.scene, district);

    this.cast = interiorCharacters.createInteriorCast(district);
    this.contact = new ContactShadows(district);
    this.finishers = interiorCharacters.borrowInteriorFinisher();
    const isPatientHere = district === districts.riverside;
    this.patient = createCharacterRig("civilian", isPatientHere);
    this.patient.root.name = "interior-survivor";
    this.patient.root.visible = isPatientHere;
    mergeRigMeshes(this.patient);
    this.scene.add(this.owned, this.cast.root, this.finishers.root, this.companion.root, this.patient.root);

    this.build(district, name);
    this.errand = errandModel(district);
    if (this.errand) this.owned.add(this.errand);
    this.brothers = new BrothersTeam(district);
    this.people = [...(isPatientHere ? [this.patient] : []), ...this.brothers.people.map(({ rig }) => rig)];
    this.owned.add(
      this.brothers.root,
      this.marker,
      this.routeArrows.mesh,
      this.contact.mesh,
      this.flames.mesh,
      this.tracers.mesh,
      this.bursts.burst.mesh,
      this.bursts.flash,
      this.projectiles.mesh,
      this.mines.mesh,
    );
  }

  async prepare(run: RunState): Promise<void> {
    await this.weaponView.hands.prepare();
    if (this.disposed) return;
    this.update(run, 0);
    const { renderer, scene, camera } = this;
    const { weaponScene, weaponCamera } = this.weaponView;
    const { finisherWarmup } = this.characters;
    const formerParent = finisherWarmup.parent;
    const weapons = new Group().add(...weaponKinds.map(fieldWeaponModel));
    weaponScene.add(weapons);
    scene.add(finisherWarmup);
    try {
      await compileInPortions(renderer, scene.children, camera, scene);
      await compileInPortions(renderer, weaponScene.children, weaponCamera, weaponScene);
      await warmTextures(renderer, scene);
      await warmTextures(renderer, weaponScene);
      await drawOnce(renderer, scene, camera);
      await drawOnce(renderer, weaponScene, weaponCamera);
    } finally {
      weapons.removeFromParent();
      disposePartTree(weapons);
      finisherWarmup.removeFromParent();
      formerParent?.add(finisherWarmup);
    }
  }

  update(run: RunState, dt: number): void {
    const interior = run.breach?.interior;
    if (!interior) return;
    this.clock += dt;
    const { clock } = this;
    const { reducedMotion } = this.settings;
    this.characters.reducedMotion = reducedMotion; // the street, which sets it, stands still
    // Read anew, since a lost context takes the old one along.
    this.scene.environment = this.weaponView.weaponScene.environment = this.street.scene.environment;
    this.aimCamera(interior);
    this.weaponView.update(interior, run.player.weapon, dt, clock, this.walking, reducedMotion);

    this.aimFlames();
    this.showEnemies(interior, dt);
    this.showPatient(interior);
    this.brothers.update(interior, clock, reducedMotion);
    // They aren't solid, and he would look out of their heads.
    for (const { root } of this.people) root.visible = distance3(interior, root.position) > walkedThrough;
    this.showObjective(run);
    if (this.errand) this.errand.visible = !interior.secured;
    this.routeArrows.update(interior, this.routeTarget);
    this.showItems(interior);
    this.showCompanion(interior, dt);
    this.contact.update(this.visibleEnemies, this.people, this.companionContact);
    this.showExplosives(interior);
    this.tracers.update(dt);
    this.bursts.update(dt, this.camera.position);
  }

  draw(): void {
    const { renderer, weaponView } = this;
    const { autoClear } = renderer;
    renderer.info.autoReset = false; // so that the counts cover both scenes
    renderer.info.reset();
    heroInView.value.w = 0; // nobody hides him from his own eyes
    renderer.setRenderTarget(null);
    renderer.render(this.scene, this.camera);
    if (!weaponView.weapons.visible) return;
    renderer.clearDepth();
    renderer.autoClear = false;
    try {
      renderer.render(weaponView.weaponScene, weaponView.weaponCamera);
    } finally {
      renderer.autoClear = autoClear;
    }
  }

  shot(kind: WeaponKind, from: Readonly<InteriorPoint>, to: Readonly<InteriorPoint>, hit: boolean): void {
    const { weaponView } = this;
    if (weaponView.attack(kind)) {
      if (weaponView.weapons.visible) this.findMuzzle(this.from);
      else this.from.copy(from);
      this.tracers.add(this.from, this.to.copy(to), kind === "plasma" ? "plasma" : "bullet");
    }
    if (hit) this.bursts.hit(to, kind === "saber" ? "energy" : "blood");
  }

  explosion(at: Readonly<InteriorPoint>, reach: number): void {
    this.bursts.explode(at, reach);
  }

  flame(): void {
    this.flames.emit(0, 0, 0, flameReach, this.settings.quality === "low");
  }

  /** With reduced motion the body stays with the cast: a finisher would take it and end at once. */
  finish(enemy: InteriorEnemy, weapon: WeaponKind): void {
    if (this.settings.reducedMotion || !this.finishers.begin(enemy, weapon)) return;
    this.finishedVictim = enemy.id;
  }

  kickWeapon(kind: WeaponKind): void {
    this.weaponView.kickWeapon(kind);
  }

  throwGrenade(): void {
    this.weaponView.throwGrenade();
  }

  lookMotion(yaw: number, pitch: number): void {
    this.weaponView.handling.look(yaw, pitch);
  }

  dispose(): void {
    if (this.disposed) return;
    this.disposed = true;
    this.brothers.dispose();
    this.finishers.release();
    this.cast.dispose();
    this.companion.dispose();
    this.weaponView.dispose();
    this.tracers.dispose();
    disposePartTree(this.patient.root);
    disposePartTree(this.owned);
    this.scene.clear();
  }

  private aimCamera({ x, y, z, yaw, pitch, scope }: InteriorState): void {
    const { camera, settings, weaponView } = this;
    const aspect = innerWidth / innerHeight;
    const fov = scope ? scopedFov(settings.fpsFov, this.scopeZoom) : settings.fpsFov;
    if (camera.aspect !== aspect || camera.fov !== fov) {
      camera.aspect = weaponView.weaponCamera.aspect = aspect;
      camera.fov = fov;
      camera.updateProjectionMatrix();
      weaponView.weaponCamera.updateProjectionMatrix();
    }
    const bobbing = settings.fpsBob && !settings.reducedMotion && !scope;
    const lift = bobbing ? Math.sin(bob.pace * this.clock) * bob.height * this.walking : 0;
    camera.position.set(x, y + this.eyeHeight + lift, z);
    camera.rotation.set(pitch, yaw, 0, "YXZ");
    camera.updateMatrixWorld();
  }

  private showEnemies({ enemies }: InteriorState, dt: number): void {
    const { visibleEnemies, finishers, settings } = this;
    if (enemies.some(({ id, hp }) => id === this.finishedVictim && hp > 0)) {
      finishers.clear();
      this.finishedVictim = undefined;
    }
    finishers.update(dt, settings.reducedMotion);
    this.flames.update(dt, settings.reducedMotion);
    visibleEnemies.length = 0;
    for (const enemy of enemies) if (enemy.id !== this.finishedVictim) visibleEnemies.push(enemy);
    this.cast.update(visibleEnemies, dt);
  }

  /** Where the muzzle seems to be among the things of the room, which another lens shows. */
  private findMuzzle(at: Vector3): void {
    const { weaponView, camera } = this;
    const wider = Math.tan(halfAngle(camera)) / Math.tan(halfAngle(weaponView.weaponCamera));
    const { x, y, z } = weaponView.muzzle.position;
    at.set(x * wider, y * wider, z).applyMatrix4(camera.matrixWorld);
  }

  /** The flames leave the muzzle for what the hero looks at, and go with the weapon when he raises the scope. */
  private aimFlames(): void {
    if (!this.weaponView.weapons.visible) this.flames.clear();
    const { mesh } = this.flames;
    this.findMuzzle(mesh.position);
    mesh.lookAt(this.to.set(0, 0, -flameReach).applyMatrix4(this.camera.matrixWorld));
    mesh.translateY(-jet.height).translateZ(-jet.ahead);
  }

  private showPatient(interior: InteriorState): void {
    const { root } = this.patient;
    const { patient, joined } = interior;
    root.position.set(patient.x, patient.y - soleHeight, patient.z);
    root.rotation.y = bearingTo(patient, interior);
    const walking = joined && distance3(interior, patient) > patientConfig.near;
    poseCharacterRig(this.patient, patientConfig.pace * this.clock, walking);
  }

  private showObjective(run: RunState): void {
    const objective = interiorObjective(run);
    if (!objective) return;
    const { x, y, z } = objective.point;
    this.marker.position.set(x, y + markerConfig.lift, z);
    this.marker.rotation.y = markerConfig.spin * this.clock;
  }

  private showItems({ items }: InteriorState): void {
    for (const { id, x, y, z, taken } of items) {
      const group = this.items.get(id);
      if (!group) continue;
      group.visible = !taken;
      group.position.set(x, y, z);
      group.rotation.y = caseRocking.angle * Math.sin(caseRocking.pace * this.clock);
    }
  }

  private showCompanion(interior: InteriorState, dt: number): void {
    const { x, y, z, yaw, work } = interior;
    const { friend, companion, companionContact } = this;
    friend.phase = "active";
    friend.x = x + companionAside * Math.cos(yaw);
    friend.z = z - companionAside * Math.sin(yaw);
    friend.angle = yaw + Math.PI;
    friend.remaining = 1;
    friend.attacks = 0;
    friend.repairing = work > 0;
    companion.update(friend, dt, this.settings.reducedMotion, interior);
    companion.body.rotation.y = friend.angle; // at once: turning after the hero, he would swing into view
    companion.root.position.y = y;
    companionContact.x = friend.x;
    companionContact.y = y;
    companionContact.z = friend.z;
  }

  private showExplosives({ projectiles, mines }: InteriorState): void {
    this.projectiles.begin();
    for (const { x, y, z, kind } of projectiles) {
      const size = projectileSizes[kind] * passingSize(this.camera.position, x, y, z);
      this.projectiles.add(poseAt(x, y, z, size));
    }
    this.projectiles.end();
    this.mines.begin();
    for (const { x, y, z } of mines) {
      const ground = isOnStairs({ x, z }) ? treadHeight(y) : y;
      this.mines.add(poseAt(x, ground + mineLift, z));
    }
    this.mines.end();
  }
}
