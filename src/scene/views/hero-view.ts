import { Group, Mesh, type Object3D, ShaderMaterial, SphereGeometry } from "three";
import type { Enemy } from "../../combat/enemies/enemy";
import { planarDistance } from "../../core/geometry";
import { type PlayerState, transitionerStage } from "../../core/run-state";
import { transitionerGearNames, type WeaponKind, weaponTable } from "../../core/tables";
import { ringOverPeople } from "../../drawing/shaders/over-people";
import { groundRing } from "../../drawing/shapes/ground-shapes";
import { isMesh } from "../../drawing/shapes/meshes";
import { disposePartTree, partMaterial } from "../../drawing/shapes/parts";
import type { WeaponPose } from "../../models/motion/combat-motion";
import { advanceSawChain, animateWeaponAction } from "../../models/weapons/moving-parts";
import { fieldWeaponModel } from "../../models/weapons/weapon-model";
import { followHero, shakeCamera } from "../camera/camera-view";
import type { BattlefieldGraphics } from "../graphics";
import { advanceBeat } from "./finisher-view";
import { HeroFigure } from "./hero-figure";
import { renderRide, type ShownRide } from "./ride-view";

// Lengths are metres; rates are per second.
const heroConfig = {
  movingFrom: 0.18, // m/s
  shieldSpin: 0.4,
  ring: { color: 0x7affdf, blessedColor: 0xffe2a0, ridingScale: 2 },
  shadow: { height: 0.025, ridingScale: 2.2 },
  fill: { aside: 1, height: 3.4 },
  flash: { intensity: 5, rate: 28, height: 1.9 },
  beam: { from: 0.9, length: 0.26, width: 0.09, life: 0.045 },
  dust: { onFoot: { gap: 0.25, behind: 0.25 }, riding: { gap: 0.09, behind: 1.3 } },
} as const;
export const gunConfig = {
  scale: 0.7,
  rest: { x: 0.33, y: 1.2, z: 0.4 },
  inHand: { firearmY: 0.154, z: -0.014 },
  kickBack: 0.55,
  actionTravel: 8,
  recoilRate: 22,
  usualRecoil: 0.18,
  reducedRecoil: 0.35,
  chamber: { lit: 0x89ffe0, dark: 0x284d52 },
} as const;

const muzzleRecoil: Readonly<Partial<Record<WeaponKind, number>>> = {
  rifle: 0.13,
  machinegun: 0.1,
  shotgun: 0.23,
  rocket: 0.27,
  plasma: 0.075,
  transitioner: 0.15,
};

const shieldShader = {
  vertexShader: /* glsl */ `
    varying vec3 vNormal;
    varying vec3 vView;
    void main() {
      vec4 seen = modelViewMatrix * vec4(position, 1.0);
      vNormal = normalMatrix * normal;
      vView = -seen.xyz;
      gl_Position = projectionMatrix * seen;
    }
  `,
  fragmentShader: /* glsl */ `
    varying vec3 vNormal;
    varying vec3 vView;
    void main() {
      float edge = pow(max(0.0, 1.0 - abs(dot(normalize(vNormal), normalize(vView)))), 3.0);
      gl_FragColor = vec4(0.4, 0.88, 0.96, 0.32 * edge + 0.015);
    }
  `,
};

/** The model in the hero's hand, and those of its parts that move or light up. */
interface HeldWeapon {
  kind: WeaponKind;
  model: Group;
  sawChain: Object3D | undefined;
  chambers: Mesh[];
}

/** The hero as he is drawn, with his weapon and his ride. The root holds all of it and is in the scene. */
export class HeroView {
  readonly root = new Group();
  readonly player = new Group();
  readonly playerBody = new Group();
  readonly playerGun = new Group();
  readonly selection = groundRing(0.76, 0.82, 40, heroConfig.ring.color, 0.9);
  readonly aimMarker = groundRing(0.4, 0.46, 24, 0xf9e27b, 0.7);
  readonly shield = new Mesh(
    new SphereGeometry(1.25, 24, 12),
    new ShaderMaterial({ ...shieldShader, transparent: true, depthWrite: false }),
  );
  figure: HeroFigure | undefined; // until a rig is worn
  held: HeldWeapon | undefined;
  ride: ShownRide | undefined;
  recoil = 0;
  dustTimer = 0;

  constructor() {
    this.figure = new HeroFigure();
    this.shield.position.y = 0.9;
    this.aimMarker.visible = false;
    ringOverPeople(this.selection.material);
    this.playerBody.add(this.figure.root, this.playerGun);
    this.player.add(this.playerBody, this.selection, this.shield);
    this.root.add(this.player, this.aimMarker);
  }

  get currentWeapon(): WeaponKind {
    return this.held?.kind ?? "rifle";
  }

  wearRig(rig: Object3D): void {
    if (this.figure) disposePartTree(this.figure.root);
    this.figure = undefined;
    this.playerBody.clear().add(rig, this.playerGun);
  }

  settleWeapon(): void {
    this.recoil = 0;
    this.playerGun.rotation.set(0, 0, 0);
  }

  /** The aim marker's bearing, from the body's heading. */
  aimYaw(): number {
    const aim = this.aimMarker.position;
    const { x, z } = this.player.position;
    return Math.atan2(aim.x - x, aim.z - z) - this.playerBody.rotation.y;
  }
}

function syncWeapon({ hero, saberMotion, preparation }: BattlefieldGraphics, kind: WeaponKind): HeldWeapon {
  if (hero.held?.kind === kind) return hero.held;
  if (hero.held) preparation.release(hero.held.model);
  const model = fieldWeaponModel(kind);
  model.scale.setScalar(gunConfig.scale);
  hero.playerGun.clear().add(model);
  if (kind === "saber") saberMotion.bind(model);
  else saberMotion.clear();
  const chambers = transitionerGearNames.flatMap((_, gear) => model.getObjectByName(`charge-${gear}`) ?? []);
  hero.held = {
    kind,
    model,
    sawChain: model.getObjectByName("moving-saw-chain"),
    chambers: chambers.filter(isMesh),
  };
  return hero.held;
}

function placeHero({ hero, lights, crowd }: BattlefieldGraphics, player: PlayerState, dt: number): void {
  const { ring, shadow, fill, flash } = heroConfig;
  const { x, z, angle, vehicle } = player;
  hero.player.position.set(x, 0, z);
  hero.playerBody.rotation.y = angle;
  hero.playerBody.visible = !vehicle;
  hero.shield.visible = player.shield > 0 && !vehicle;
  hero.shield.rotation.y += heroConfig.shieldSpin * dt;
  hero.selection.scale.setScalar(vehicle ? ring.ridingScale : 1);
  hero.selection.material.color.setHex(vehicle?.kind === "motorcycle" ? ring.blessedColor : ring.color);
  lights.heroFill.position.set(x + fill.aside, fill.height, z + fill.aside);
  lights.flash.position.set(x + Math.sin(angle), flash.height, z + Math.cos(angle));
  crowd.castShadow(0, player, shadow.height, vehicle ? shadow.ridingScale : 1);
}

function animateWeapon(graphics: BattlefieldGraphics, player: PlayerState, dt: number): WeaponPose {
  const { hero, reduced } = graphics;
  const { rest, kickBack, chamber } = gunConfig;
  const { model, sawChain, chambers } = syncWeapon(graphics, player.weapon);
  const pose = graphics.combatMotion.update(dt, player.weapon, reduced);
  graphics.saberMotion.update(dt, reduced);
  animateWeaponAction(model, pose.recoil * gunConfig.actionTravel, 0, reduced);
  if (sawChain) advanceSawChain(sawChain, dt, pose.swing > 0, reduced);
  hero.recoil *= Math.exp(-gunConfig.recoilRate * dt);
  hero.playerGun.position.set(rest.x, rest.y, rest.z - kickBack * pose.recoil);
  hero.playerGun.rotation.set(pose.pitch, pose.yaw, pose.roll);
  graphics.lights.flash.intensity *= Math.exp(-heroConfig.flash.rate * dt);
  const stage = transitionerStage(player.transition);
  chambers.forEach((mesh, gear) => {
    mesh.material = partMaterial(gear <= stage ? chamber.lit : chamber.dark);
  });
  return pose;
}

function animateBody(graphics: BattlefieldGraphics, pose: WeaponPose, dt: number, moving: boolean): void {
  const { hero, characters } = graphics;
  hero.playerBody.position.y = hero.figure?.stride(graphics.time, moving) ?? 0;
  if (!characters.ready) return;
  const { melee } = weaponTable[hero.currentWeapon];
  const aiming = hero.aimMarker.visible && planarDistance(hero.aimMarker.position, hero.player.position) > 0.1;
  characters.animate(
    dt,
    moving,
    melee,
    graphics.motion,
    pose.recoil,
    hero.currentWeapon,
    aiming ? hero.aimYaw() : 0,
    pose,
  );
  const hand = characters.handOffset(hero.playerBody);
  const { firearmY, z } = gunConfig.inHand;
  if (hand) hero.playerGun.position.set(hand.x, hand.y + (melee ? 0 : firearmY), hand.z + z);
}

function kickUpDust({ hero, layers }: BattlefieldGraphics, { x, z, angle, vehicle }: PlayerState): void {
  const { gap, behind } = heroConfig.dust[vehicle ? "riding" : "onFoot"];
  hero.dustTimer = gap;
  layers.blastClouds.dust(x - Math.sin(angle) * behind, z - Math.cos(angle) * behind, vehicle !== null);
}

/** Whether he moves is taken from where he is drawn: pushing against a wall is standing. */
export function renderPlayer(
  this: BattlefieldGraphics,
  player: PlayerState,
  dt: number,
  _movingHint: boolean,
  active = true,
  enemies: readonly Enemy[] = [],
  beatDt = dt,
): void {
  const step = active ? dt : 0;
  this.layers.divineStorm.follow(player.x, player.z);
  this.characters.reducedMotion = this.reduced;
  const heading = this.hero.ride?.model.rotation.y ?? player.angle; // a heavy ride's hull comes round late
  this.motion.update(player.x, player.z, heading, dt, active);
  const moving = this.motion.speed > heroConfig.movingFrom;

  placeHero(this, player, dt);
  animateBody(this, animateWeapon(this, player, step), step, moving);
  renderRide(this, player, step, active);
  this.hero.dustTimer -= step;
  if (moving && this.hero.dustTimer <= 0 && !this.reduced) kickUpDust(this, player);

  advanceBeat(this, player, enemies, beatDt, active);
  followHero(this, player, enemies, moving, active ? beatDt : 0);
  shakeCamera(this, beatDt, active);
}

/** A shot's flash, recoil and casing. */
export function muzzle(this: BattlefieldGraphics, color = 0xffd58b, angle?: number, eject = true): void {
  const { hero, lights, layers, reduced } = this;
  const { x, z } = hero.player.position;
  const weapon = hero.ride ? "machinegun" : hero.currentWeapon;
  const heading = angle ?? hero.playerBody.rotation.y;
  hero.recoil = (muzzleRecoil[weapon] ?? gunConfig.usualRecoil) * (reduced ? gunConfig.reducedRecoil : 1);
  lights.flash.color.setHex(color);
  lights.flash.intensity = heroConfig.flash.intensity;
  if (!layers.ballistics.muzzle(weapon, x, z, heading, color, reduced)) {
    const { from, length, width, life } = heroConfig.beam;
    const sin = Math.sin(heading);
    const cos = Math.cos(heading);
    const to = from + length;
    this.beam(x + sin * from, z + cos * from, x + sin * to, z + cos * to, color, width, life);
  }
  if (eject) layers.ejections.emit(weapon, x, z, heading, this.lowQuality, reduced);
}
