import { type Camera, Group, Mesh, MeshStandardMaterial, PlaneGeometry } from "three";
import { angleDifference, bearingTo, type Point, planarDistance } from "../../../core/geometry";
import type { RunState } from "../../../core/run-state";
import { sides, upTo } from "../../../drawing/measures";
import { drawOrder } from "../../../drawing/pools/instance-pool";
import { openBeforeHero } from "../../../drawing/shaders/hero-window";
import { signMaterial } from "../../../drawing/shapes/ground-shapes";
import { assemble, box, rod } from "../../../drawing/shapes/pieces";
import { type Brush, fillRect } from "../../../drawing/surfaces/canvas";
import { rescueConfig } from "../../../missions/kit/escort";
import { type ShopRescueMission, shopEntryPoints, shopRescueConfig } from "../../../missions/rescues/shop-rescue";
import { poseCharacterRig } from "../../../models/people/walk-pose";
import { applyBodyFinish } from "../../../models/vehicles/surface-patches";
import { createCivilian, greet, standOnStreet, swingArms } from "../kit/people";
import { cutRow, rowTexture, writeLine } from "../kit/plates";
import { ReliefBanner } from "../kit/relief-banner";
import { SetPiece } from "../kit/set-piece";
import { arcSegments, fillArc, layAt, stationRing } from "../kit/signals";
import { SavedClock, Walk, wayHome } from "../kit/walk";
import { ReunionMoment } from "./reunion";

const entryColors = { quiet: 0x91efc8, force: 0xffc46f } as const;
const entries = ["quiet", "force"] as const;
const labelWithin = 12; // m
const shutterConfig = { slats: 12, foot: 0.16, step: 0.21, rolled: 0.16, raised: 2.16 } as const; // m, share
const exitArcScale = 1.8;
const alarmConfig = { period: 1.3, opacity: 0.42, steady: 0.35, out: 1.1 } as const; // s, m
const home = { x: 1.1, z: -1.1, facing: 0.7 } as const; // m from the exit, rad
const turnRate = 7; // 1/s

const rowHeight = 96; // px
const labelRows = [
  { title: "STOCKROOM", note: "EMRICK INSIDE", ink: "#eff2e9", size: [3.4, 0.6375] },
  { title: `QUIET / ${shopRescueConfig.quiet}s`, note: "BYPASS ALARM", ink: "#91efc8", size: [2.5, 0.46875] },
  { title: `FORCE / ${shopRescueConfig.force}s`, note: "SOUNDS ALARM", ink: "#ffc46f", size: [2.5, 0.46875] },
  { title: "EMRICK", note: "FOLLOWING ROVAN", ink: "#eff2e9", size: [2.5, 0.46875] },
] as const;

const dark = new MeshStandardMaterial({ name: "stockroom-frame", color: 0x222d30, metalness: 0.3, roughness: 0.7 });
const slatPaint = new MeshStandardMaterial({
  name: "stockroom-slats",
  color: 0x626e70,
  metalness: 0.4,
  roughness: 0.78,
});
for (const material of [dark, slatPaint]) applyBodyFinish(material);

function paintLabel(brush: Brush, row: number): void {
  const { title, note, ink } = labelRows[row];
  fillRect(brush, "#172325", 0, 0, brush.canvas.width, rowHeight);
  writeLine(brush, title, "bold 36px Arial", ink, 40);
  writeLine(brush, note, "24px Arial", ink, 75);
}

function buildLabels(): Mesh[] {
  const material = openBeforeHero(signMaterial(1));
  material.map = rowTexture(labelRows.length, rowHeight, paintLabel);
  return labelRows.map(({ size }, row) => {
    const plane = new PlaneGeometry(...size);
    cutRow(plane, row, labelRows.length);
    const label = new Mesh(plane, material);
    label.name = `stockroom-label-${row}`;
    label.renderOrder = drawOrder.labels;
    return label;
  });
}

/** A portal that reaches back to the wall; its door stands a little before it. */
function buildFrame(): Group {
  const [depth, z] = [0.7, -0.1];
  return assemble(
    new Group(),
    box(dark, [2.8, 2.55, 0.08], [0, 1.39, 0]),
    box(dark, [3.12, 0.2, depth], [0, 2.76, z]),
    box(dark, [3, 0.14, 0.65], [0, 0.07, 0.2]),
    sides.flatMap((side) => [
      box(dark, [0.17, 2.8, depth], [1.48 * side, 1.4, z]),
      box(dark, [0.36, 1.4, depth], [1.9 * side, 0.7, z]),
    ]),
  );
}

function buildShutter(): Group {
  const { slats, foot, step } = shutterConfig;
  const shutter = assemble(
    new Group(),
    upTo(slats).map((slat) => box(slatPaint, [2.78, 0.195, 0.16], [0, foot + step * slat, 0.12])),
    rod(dark, 0.025, [-0.3, 0.42, 0.23], [0.3, 0.42, 0.23]),
  );
  shutter.name = "stockroom-shutter";
  return shutter;
}

/** The sealed stockroom with its two ways in, and its shopkeeper on the way home. */
export class StockroomRescueProps extends SetPiece {
  readonly shutter = buildShutter();
  readonly facade = new Group().add(buildFrame(), this.shutter);
  readonly controls = entries.map((entry) => {
    const { radius } = shopRescueConfig;
    return stationRing([radius - 0.05, radius], entryColors[entry], 0.9, 0.07, 40);
  });
  readonly labels = buildLabels();
  readonly rig = createCivilian("rescued-shopkeeper");
  readonly contact = stationRing([0.64, 0.7], 0xffc783, 0.9, 0.06, 32);
  readonly progress = stationRing([1, 1.09], 0xe9f3d8, 0.95, 0.08, arcSegments);
  readonly alarm = stationRing([1.5, 1.55], 0xffc46f, 0.4, 0.085);
  readonly relief = new ReliefBanner("STOCKROOM REOPENED", "SUPPLIES SENT");
  readonly reunion = new ReunionMoment();
  private readonly walk = new Walk();
  private readonly saved = new SavedClock();
  private facing = 0; // rad

  constructor() {
    super("stockroom-rescue");
    this.alarm.name = "stockroom-alarm";
    const { facade, controls, labels, rig, contact, progress, alarm, relief } = this;
    this.root.add(facade, ...controls, ...labels, rig.root, contact, progress, alarm, relief.root);
  }

  update(
    shop: ShopRescueMission | undefined,
    dt: number,
    reduced: boolean,
    camera: Camera,
    hero: Point | undefined,
    run: RunState,
  ): void {
    // Behind a building that has to be secured, he is freed from the inside.
    if (!shop || (run.breachCampaign && shop.phase === "sealed")) {
      this.reunion.update(undefined, false, dt, this.rig.root.position, hero, run);
      this.clear();
      return;
    }
    this.root.visible = true;
    const step = this.advance(dt);
    const { door, patient, phase } = shop;
    if (this.isNewRecord(shop)) {
      this.walk.forget();
      this.saved.forget();
      this.facing = phase === "complete" ? home.facing : patient.angle;
    }
    this.relief.update(phase === "complete", door.x, door.z + 0.32);
    this.showDoor(shop);
    this.showEntries(shop, camera, hero);
    this.showShopkeeper(shop, step, reduced, hero, run);
    this.showFollower(shop, camera);
    this.showProgress(shop);
    this.soundAlarm(shop, reduced);
  }

  private showDoor({ door, phase }: ShopRescueMission): void {
    const isSealed = phase === "sealed";
    this.facade.position.set(door.x, 0, door.z);
    this.shutter.scale.y = isSealed ? 1 : shutterConfig.rolled;
    this.shutter.position.y = isSealed ? 0 : shutterConfig.raised;
    const [name] = this.labels;
    name.visible = isSealed;
    name.position.set(door.x, 3.15, door.z + 0.2);
  }

  private showEntries(shop: ShopRescueMission, camera: Camera, hero: Point | undefined): void {
    const points = shopEntryPoints(shop);
    entries.forEach((entry, index) => {
      const point = points[entry];
      const ring = this.controls[index];
      const label = this.labels[index + 1];
      ring.visible = shop.phase === "sealed";
      layAt(ring, point);
      label.visible = ring.visible && hero !== undefined && planarDistance(hero, point) <= labelWithin;
      label.position.set(point.x, 1.15, point.z);
      label.quaternion.copy(camera.quaternion);
    });
  }

  private showShopkeeper(
    shop: ShopRescueMission,
    step: number,
    reduced: boolean,
    hero: Point | undefined,
    run: RunState,
  ): void {
    const { rig, time } = this;
    const { patient, phase } = shop;
    const { exit } = patient;
    const isDone = phase === "complete";
    rig.root.visible = phase !== "sealed";
    this.saved.update(isDone, step, reduced);
    const way = isDone
      ? wayHome(patient, { x: exit.x + home.x, z: exit.z + home.z }, this.saved.seconds)
      : { ...patient, moving: this.walk.update(patient, step) };
    const isHome = isDone && !way.moving;
    const isWalking = way.moving && !reduced;

    const wave = this.reunion.update(shop, isHome, step, way, hero, run, reduced);
    const rest = isHome ? home.facing : way.angle;
    const wanted = wave > 0 && hero ? bearingTo(way, hero) : rest;
    const turn = isDone && reduced && step > 0 ? 1 : Math.min(1, turnRate * step);
    this.facing += angleDifference(wanted, this.facing) * turn;
    rig.root.rotation.y = this.facing;

    poseCharacterRig(rig, reduced ? 0 : 8 * time, isWalking);
    standOnStreet(rig, way);
    swingArms(rig, isWalking ? 0.3 : 0, 8 * time, -0.2);
    greet(rig, wave);
  }

  private showFollower({ patient, phase }: ShopRescueMission, camera: Camera): void {
    const { contact } = this;
    const name = this.labels[3];
    contact.visible = name.visible = phase === "escort";
    layAt(contact, patient);
    name.position.set(patient.x, 2.5, patient.z);
    name.quaternion.copy(camera.quaternion);
  }

  /** Of the chosen way in, then of the hold at the exit. */
  private showProgress(shop: ShopRescueMission): void {
    const { patient, phase, choice, progress } = shop;
    const arc = this.progress;
    const isSealed = phase === "sealed";
    arc.visible = isSealed ? choice !== null : phase === "escort" && patient.progress > 0;
    if (!arc.visible) return;
    layAt(arc, isSealed && choice ? shopEntryPoints(shop)[choice] : patient.exit);
    arc.scale.setScalar(isSealed ? 1 : exitArcScale);
    fillArc(arc, isSealed && choice ? progress / shopRescueConfig[choice] : patient.progress / rescueConfig.seconds);
  }

  private soundAlarm({ door, alarm }: ShopRescueMission, reduced: boolean): void {
    const { period, opacity, steady, out } = alarmConfig;
    const ring = this.alarm;
    ring.visible = alarm > 0;
    ring.position.x = door.x;
    ring.position.z = door.z + out;
    const age = this.time % period;
    ring.scale.setScalar(reduced ? 1 : 1 + age);
    ring.material.opacity = reduced ? steady : opacity * (1 - age / period);
  }
}
