import {
  BufferGeometry,
  type Camera,
  CylinderGeometry,
  Line,
  LineBasicMaterial,
  Mesh,
  MeshBasicMaterial,
  OctahedronGeometry,
  PerspectiveCamera,
  RingGeometry,
  Vector3,
} from "three";
import { type Lookout, lookoutConfig, lookoutPerch } from "../../../combat/allies/lookout";
import type { Enemy } from "../../../combat/enemies/enemy";
import { bearingTo, clampNumber, type Point, planarDistance } from "../../../core/geometry";
import type { RunState } from "../../../core/run-state";
import type { SpacePoint } from "../../../core/services/graphics";
import type { Roof } from "../../../core/street/district-layout";
import { enemyKindTable } from "../../../core/tables";
import { drawOrder } from "../../../drawing/pools/instance-pool";
import { signMaterial } from "../../../drawing/shapes/ground-shapes";
import { layBetween } from "../../../drawing/shapes/solids";
import { type Brush, fillRect } from "../../../drawing/surfaces/canvas";
import { createCharacterRig } from "../../../models/people/character-rig";
import { wearFieldKit } from "../../../models/people/field-kit";
import { mergeRigMeshes } from "../../../models/people/rig-merging";
import { poseCharacterRig } from "../../../models/people/walk-pose";
import { fieldWeaponModel } from "../../../models/weapons/weapon-model";
import { glowMaterial } from "../kit/links";
import { StatePlate, scaleBesideHero, writeLine } from "../kit/plates";
import { SetPiece } from "../kit/set-piece";

const rifle = { at: [0.18, 1.504, 0.326], scale: 0.7, kick: 0.13 } as const; // m, m/s
const muzzleAt = [0, 0.04, 1.36] as const; // m, of the unscaled rifle
const flashSeconds = { full: 0.32, reduced: 0.22 } as const;
const trailOpacity = { perSecond: 6, reduced: 0.8 } as const;
const markConfig = { perSize: 1.9, above: 0.5, swell: 0.35 } as const; // m
const labelConfig = { width: 3.2, height: 0.6, above: 2.55 } as const; // m
const leaderConfig = { least: 0.4, from: 2.1 } as const; // m
// Shares of the way from the picture's centre to its sides.
const labelArea = { x: 0.65, y: 0.76 } as const;
const hudCorner = { wider: 1.6, x: -0.2, y: 0.4, away: -0.1 } as const;

const rowHeight = 96; // px
const spentColor = "#b7c1b7";
const readyColor = "#97f5d3";

const muzzle = new Vector3();
const end = new Vector3();

/** Row 0 tells that he is out of shots, any other how many he has. */
function paintLabel(brush: Brush, rounds: number): void {
  const color = rounds === 0 ? spentColor : readyColor;
  fillRect(brush, "#172a26", 0, 0, brush.canvas.width, rowHeight);
  fillRect(brush, color, 0, 0, 6, rowHeight);
  writeLine(brush, rounds === 0 ? "COVER SPENT" : "ROOFTOP COVER", "bold 34px Arial", color, 39);
  const note = rounds === 0 ? "AMMUNITION EMPTY" : `${rounds} / ${lookoutConfig.rounds} SHOTS`;
  writeLine(brush, note, "26px Arial", color, 76);
}

/** In the hero's own kit, which carries its colours already: only the head is merged. */
function buildRig() {
  const rig = createCharacterRig("civilian");
  wearFieldKit(rig);
  mergeRigMeshes({ ...rig, root: rig.head });
  rig.root.name = "rescue-network-lookout";
  return rig;
}

/** The rescued shopkeeper's rifle cover from a roof. */
export class RooftopLookout extends SetPiece {
  readonly rig = buildRig();
  readonly weapon = fieldWeaponModel("rifle");
  readonly plate = new StatePlate(
    [labelConfig.width, labelConfig.height],
    lookoutConfig.rounds + 1,
    rowHeight,
    paintLabel,
  );
  readonly label = this.plate.mesh;
  readonly leader = new Line(
    new BufferGeometry().setFromPoints([new Vector3(), new Vector3()]),
    new LineBasicMaterial({ color: 0x97f5d3, opacity: 0.6, transparent: true, depthWrite: false }),
  );
  readonly mark = new Mesh(new RingGeometry(0.45, 0.53, 4), signMaterial(1, 0x98ffcf));
  readonly trail = new Mesh(
    new CylinderGeometry(0.025, 0.025, 1, 6),
    new MeshBasicMaterial({ color: 0xc4ffe7, transparent: true, toneMapped: false, fog: false }),
  );
  readonly muzzle = new Mesh(new OctahedronGeometry(0.15), glowMaterial(0xffedb7));
  private flash = 0; // s left

  constructor() {
    super("rescue-rooftop-lookout");
    this.rig.root.add(this.weapon);
    this.weapon.scale.setScalar(rifle.scale);
    this.label.name = "lookout-ammunition";
    this.label.renderOrder = this.leader.renderOrder = drawOrder.labels;
    this.leader.frustumCulled = false;
    this.mark.name = "lookout-marked-target";
    this.mark.renderOrder = drawOrder.signs;
    this.trail.name = "lookout-shot-trail";
    this.trail.renderOrder = drawOrder.light;
    this.muzzle.name = "lookout-muzzle-flash";
    this.root.add(this.rig.root, this.label, this.leader, this.mark, this.trail, this.muzzle);
  }

  update(run: RunState | undefined, roofs: readonly Roof[], dt: number, reduced: boolean, camera: Camera): void {
    const lookout = run?.lookout;
    const roof = lookout && lookout.roof !== null ? roofs[lookout.roof] : undefined;
    this.root.visible = roof !== undefined;
    if (!run || !lookout || !roof) {
      this.flash = 0;
      return;
    }
    this.flash = Math.max(0, this.flash - this.advance(dt));
    const perch = lookoutPerch(roof);
    const target = run.zombies.find(({ id, hp }) => id === lookout.target && hp > 0);
    this.poseRig(perch, target ?? run.player, reduced);
    this.placeLabel(perch, run.player, camera);
    this.plate.show(lookout.rounds);
    this.markTarget(run, lookout, target, camera, reduced);
    this.showShot(reduced);
  }

  /** Shows a shot from the rifle's muzzle to that point. */
  shot(target: SpacePoint, reduced: boolean): void {
    const { rig, weapon, trail } = this;
    rig.root.rotation.y = bearingTo(rig.root.position, target);
    rig.root.updateWorldMatrix(true, true);
    weapon.localToWorld(muzzle.set(...muzzleAt));
    trail.scale.y = layBetween(trail, muzzle, end.copy(target));
    this.muzzle.position.copy(muzzle);
    this.flash = reduced ? flashSeconds.reduced : flashSeconds.full;
    this.showShot(reduced);
  }

  private showShot(reduced: boolean): void {
    const { flash, trail } = this;
    trail.visible = flash > 0;
    trail.material.opacity = reduced ? trailOpacity.reduced : Math.min(1, trailOpacity.perSecond * flash);
    this.muzzle.visible = flash > 0 && !reduced;
  }

  private poseRig({ x, y, z }: SpacePoint, aim: Point, reduced: boolean): void {
    const { root } = this.rig;
    poseCharacterRig(this.rig, reduced ? 0 : this.time, false, true);
    root.position.set(x, y, z);
    // A shot ends his aim at once, but its flash and its trail still hang before the muzzle.
    if (this.flash === 0) root.rotation.y = bearingTo(root.position, aim);
    const [right, up, ahead] = rifle.at;
    this.weapon.position.set(right, up, ahead - (reduced ? 0 : rifle.kick * this.flash));
  }

  /** Over his head, but on screen and out of the HUD's corner; then a line leads back to him. */
  private placeLabel(perch: SpacePoint, hero: Point, camera: Camera): void {
    const { label, leader } = this;
    const { position } = label;
    label.quaternion.copy(camera.quaternion);
    position.set(perch.x, perch.y + labelConfig.above, perch.z).project(camera);
    position.x = clampNumber(position.x, -labelArea.x, labelArea.x);
    position.y = clampNumber(position.y, -labelArea.y, labelArea.y);
    const isWide = camera instanceof PerspectiveCamera && camera.aspect > hudCorner.wider;
    if (isWide && position.x < hudCorner.x && position.y > hudCorner.y) {
      position.x = hudCorner.away;
      position.y = hudCorner.y;
    }
    position.unproject(camera);
    label.scale.setScalar(scaleBesideHero(camera, position, hero));
    leader.visible = planarDistance(position, perch) > leaderConfig.least;
    if (!leader.visible) return;
    const ends = leader.geometry.getAttribute("position");
    ends.setXYZ(0, perch.x, perch.y + leaderConfig.from, perch.z);
    ends.setXYZ(1, position.x, position.y, position.z);
    ends.needsUpdate = true;
  }

  private markTarget(
    run: RunState,
    { aim }: Lookout,
    target: Enemy | undefined,
    camera: Camera,
    reduced: boolean,
  ): void {
    const { mark } = this;
    mark.visible = target !== undefined && !run.divinePending && !run.player.vehicle;
    if (!target) return;
    const height = markConfig.perSize * enemyKindTable[target.kind].size + markConfig.above;
    mark.position.set(target.x, height, target.z);
    mark.quaternion.copy(camera.quaternion);
    mark.scale.setScalar(reduced ? 1 : 1 + (aim / lookoutConfig.aim) * markConfig.swell);
  }
}
