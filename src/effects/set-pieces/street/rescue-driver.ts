import {
  BoxGeometry,
  type BufferGeometry,
  type Camera,
  type Group,
  type Material,
  Mesh,
  PerspectiveCamera,
  type Sprite,
  Vector3,
} from "three";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import { driverConfig, driverPosition, type RescueDriver } from "../../../combat/allies/driver";
import { bearingTo, clampNumber, closestOnSegment } from "../../../core/geometry";
import type { RunState } from "../../../core/run-state";
import type { SafeAreaBox } from "../../../core/services/graphics";
import { boxesOverlap, labelBox } from "../../../core/street/label-fit";
import { type Pair, sides, upTo } from "../../../drawing/measures";
import { drawOrder } from "../../../drawing/pools/instance-pool";
import { flatPolygon, flatQuad, signMaterial } from "../../../drawing/shapes/ground-shapes";
import { materialsOf, meshesOf } from "../../../drawing/shapes/meshes";
import { type Brush, fillRect } from "../../../drawing/surfaces/canvas";
import { animateClassicVehicle } from "../../../models/vehicles/animation";
import { buildVehicleModel } from "../../../models/vehicles/vehicle-model";
import { glowMaterial } from "../kit/links";
import { StatePlate, scaleBesideHero, writeLine } from "../kit/plates";
import { SetPiece } from "../kit/set-piece";
import { Walk } from "../kit/walk";

const mint = 0x97f5d3;
const fade = { in: 0.3, out: 0.45 } as const; // s
const laneConfig = { edge: 1.5, width: 0.07, height: 0.065, opacity: 0.55 } as const; // m
const chevrons = { count: 12, first: 2, spacing: 3, height: 0.075 } as const; // m
// biome-ignore format: x and z of the corners
const chevron: readonly Pair[] = [[-0.52, -0.3], [0, 0.28], [0.52, -0.3], [0.52, -0.06], [0, 0.54], [-0.52, -0.06]];

const labelSize = { width: 3.8, height: 0.72, above: 5.4 } as const; // m
const rowHeight = 96; // px
const labelRows = [
  ["DRIVER INCOMING", "KEEP THE MINT LANE CLEAR"],
  ["RESCUE DRIVER", "ONE COVERING PASS"],
  ["DRIVER WAITING", "CLEAR THE CAR'S PATH"],
] as const;

// Shares of the way from the picture's centre to its sides.
const anchorArea = { x: 0.58, y: 0.6 } as const;
const labelArea = { side: 0.9, bottom: -0.65, top: 0.64 } as const;
const labelGap = 0.025;
const labelBoxes = 8;
const otherRoom = 0.8; // m that the other labels are taller than their sprites
const wideScreen = 1.6; // width to height
// biome-ignore format: the order in which they are tried
const labelOffsets: readonly Pair[] = [
  [0, 0], [0, 0.18], [0, -0.18], [0.25, 0], [-0.25, 0], [0.3, 0.18], [-0.3, 0.18], [0, -0.36], [0, 0.36],
  [0.3, -0.18], [-0.3, -0.18],
];

const projected = new Vector3();
const place = new Vector3();

function paintLabel(brush: Brush, row: number): void {
  const [title, note] = labelRows[row];
  fillRect(brush, "#172a26", 0, 0, brush.canvas.width, rowHeight);
  fillRect(brush, "#97f5d3", 0, 0, 6, rowHeight);
  writeLine(brush, title, "bold 33px Arial", "#97f5d3", 38);
  writeLine(brush, note, "23px Arial", "#97f5d3", 75);
}

function laneGeometry(): BufferGeometry {
  const { edge, width, height } = laneConfig;
  const strips = sides.map((side) =>
    flatQuad(width, driverConfig.length).translate(edge * side, height, driverConfig.length / 2),
  );
  const arrows = upTo(chevrons.count).map((index) =>
    flatPolygon(chevron).translate(0, chevrons.height, chevrons.first + chevrons.spacing * index),
  );
  return mergeGeometries([...strips, ...arrows].map((part) => part.toNonIndexed()));
}

/** Gives a model see-through materials of its own, which look like the shared ones. */
function fadingCopies(model: Group): Material[] {
  const copies = new Map<Material, Material>();
  const copyOf = (source: Material): Material => {
    const copy = copies.get(source) ?? source.clone();
    if (copies.has(source)) return copy;
    copy.transparent = true;
    copy.onBeforeCompile = source.onBeforeCompile;
    copy.customProgramCacheKey = () => source.customProgramCacheKey();
    copies.set(source, copy);
    return copy;
  };
  for (const mesh of meshesOf(model)) {
    const own = materialsOf(mesh).map(copyOf);
    mesh.material = Array.isArray(mesh.material) ? own : own[0];
  }
  return [...copies.values()];
}

function buildCar(): Group {
  const car = buildVehicleModel("chevelle");
  car.name = "rescue-driver-car";
  const turret = car.getObjectByName("vehicle-turret");
  if (turret) turret.visible = false;
  return car;
}

/** Whether a label would reach into the corners that the HUD takes. */
function isOverHud({ x, y, w, h }: SafeAreaBox, camera: Camera): boolean {
  const isWide = camera instanceof PerspectiveCamera && camera.aspect > wideScreen;
  if (!isWide) return x + w > 0.25 && y + h > 0.42;
  return (x - w < -0.4 && y + h > 0.38) || (x + w > 0.5 && y + h > -0.2);
}

/** The convoy driver's covering pass down a marked lane. */
export class RescueDriverProps extends SetPiece {
  readonly car = buildCar();
  readonly materials = fadingCopies(this.car);
  readonly beacon = new Mesh(new BoxGeometry(0.68, 0.14, 0.24), glowMaterial(0x9af4d6));
  readonly lane = new Mesh(laneGeometry(), signMaterial(laneConfig.opacity, mint));
  readonly plate = new StatePlate([labelSize.width, labelSize.height], labelRows.length, rowHeight, paintLabel);
  readonly label = this.plate.mesh;
  private readonly boxes: readonly SafeAreaBox[] = upTo(labelBoxes).map(() => ({ x: 0, y: 0, w: 0, h: 0 }));
  private readonly own: SafeAreaBox = { x: 0, y: 0, w: 0, h: 0 };
  private readonly drive = new Walk();
  private previous = 0; // m driven
  private ending = 0; // s left of the fade-out
  private shownFor = 0; // s

  constructor() {
    super("rescue-driver");
    this.beacon.name = "rescue-driver-beacon";
    this.beacon.position.set(0, 1.85, -0.3);
    this.car.add(this.beacon);
    this.lane.name = "rescue-driver-lane";
    this.lane.renderOrder = drawOrder.signs;
    this.label.name = "rescue-driver-label";
    this.label.renderOrder = drawOrder.labels;
    Object.assign(this.label.material, { depthTest: false, transparent: true, fog: false });
    this.root.add(this.car, this.lane, this.label);
  }

  update(
    run: RunState | undefined,
    dt: number,
    reduced: boolean,
    camera: Camera,
    otherLabels: readonly Sprite[] = [],
  ): void {
    const driver = run?.driver;
    const step = this.advance(dt);
    if (!run || !driver) {
      this.clear();
      return;
    }
    if (this.isNewRecord(driver)) {
      this.previous = driver.progress;
      this.ending = this.shownFor = 0;
      this.drive.forget();
    }
    const at = driverPosition(driver);
    const isSpent = driver.phase === "spent";
    const hasJustEnded = this.previous < driverConfig.length;
    if (isSpent) this.ending = hasJustEnded ? fade.out : Math.max(0, this.ending - step);
    this.previous = driver.progress;
    this.root.visible = driver.route !== null && driver.phase !== "ready" && (!isSpent || this.ending > 0);
    if (!this.root.visible || !driver.route || !at) return;

    const [start, end] = driver.route;
    const heading = bearingTo(start, end);
    this.car.position.set(at.x, 0, at.z);
    this.car.rotation.y = heading;
    this.drive.update(at, step);
    animateClassicVehicle(this.car, step, this.drive.speed, 0, false, 0, 1, reduced);
    this.shownFor += step;
    const opacity = isSpent ? this.ending / fade.out : Math.min(1, this.shownFor / fade.in);
    for (const material of this.materials) material.opacity = opacity;

    this.beacon.visible = this.lane.visible = this.label.visible = !isSpent;
    if (isSpent) return;
    this.lane.position.set(start.x, 0, start.z);
    this.lane.rotation.y = heading;
    this.showLabel(run, driver, camera);
    this.placeLabel(camera, otherLabels);
  }

  private showLabel({ player }: RunState, driver: RescueDriver, camera: Camera): void {
    const isAnnounced = driver.phase === "warning";
    const anchor = driver.route && isAnnounced ? closestOnSegment(...driver.route, player) : this.car.position;
    this.label.position.set(anchor.x, labelSize.above, anchor.z);
    this.label.quaternion.copy(camera.quaternion);
    this.label.scale.setScalar(scaleBesideHero(camera, this.label.position, player));
    const isHeld = driver.blocked || Boolean(player.vehicle);
    this.plate.show(isHeld ? 2 : isAnnounced ? 0 : 1);
  }

  /** Moves the label to the first free place around its anchor, or hides it for this frame. */
  placeLabel(camera: Camera, otherLabels: readonly Sprite[]): void {
    const { label, own } = this;
    const { x, y, z } = label.position;
    const box = labelBox(camera, x, y, z, labelSize.width * label.scale.x, labelSize.height * label.scale.y);
    const depth = projected.copy(label.position).project(camera).z;
    label.visible = box !== undefined && Math.abs(depth) < 1;
    if (!box || !label.visible) return;
    Object.assign(own, box);
    const baseX = clampNumber(own.x, -anchorArea.x, anchorArea.x);
    const baseY = clampNumber(own.y, -anchorArea.y, anchorArea.y);
    const occupied = this.collectBoxes(camera, otherLabels);
    const { side, bottom, top } = labelArea;
    for (const [right, up] of labelOffsets) {
      own.x = clampNumber(baseX + right, own.w - side, side - own.w);
      own.y = clampNumber(baseY + up, bottom + own.h, top - own.h);
      if (isOverHud(own, camera) || this.isCovered(occupied)) continue;
      label.position.set(own.x, own.y, depth).unproject(camera);
      return;
    }
    label.visible = false;
  }

  /** Fills the boxes with what the other labels cover; answers how many there are. */
  private collectBoxes(camera: Camera, otherLabels: readonly Sprite[]): number {
    let count = 0;
    for (const sprite of otherLabels) {
      if (count === this.boxes.length) break;
      if (!sprite.visible) continue;
      const { x, y, z } = sprite.getWorldPosition(place);
      const box = labelBox(camera, x, y, z, sprite.scale.x, sprite.scale.y + otherRoom);
      if (box) Object.assign(this.boxes[count++], box);
    }
    return count;
  }

  private isCovered(occupied: number): boolean {
    for (let index = 0; index < occupied; index++) {
      if (boxesOverlap(this.own, this.boxes[index], labelGap)) return true;
    }
    return false;
  }
}
