import {
  BoxGeometry,
  BufferAttribute,
  type BufferGeometry,
  Color,
  CylinderGeometry,
  Group,
  type InstancedMesh,
  MathUtils,
  Mesh,
  type MeshBasicMaterial,
  Object3D,
  RingGeometry,
} from "three";
import { quarterTurn, sides, upTo } from "../../drawing/measures";
import { drawOrder } from "../../drawing/pools/instance-pool";
import { longestStep, safeStep } from "../../drawing/pools/time-step";
import { flatRing, markMaterial } from "../../drawing/shapes/ground-shapes";
import { instancePool } from "../../drawing/shapes/meshes";
import { addBox, addShape } from "../../drawing/shapes/placing";
import { ruinedSurfaceMaterial } from "../../drawing/surfaces/surface-materials";
import { BlastClouds } from "../../effects/fire/blast-clouds";
import { FlamethrowerStream } from "../../effects/weapons/flame-stream";

/** Where the shelf stands, and so where the kick goes. */
export const shelfPoint = { x: 0, z: 2.6 } as const;

const pieceCount = 20;
const flameBursts = { count: 6, reach: 2.8 } as const; // m
const ringConfig = { seconds: 0.55, size: 0.5, growth: 7, opacity: 0.65, fading: 1.2 } as const;
const goldenAngle = 2.39996;
const colors = { metal: 0x59676a, wood: 0xa5784e, canister: 0xa8483c, box: 0x7d8b83 } as const;

function buildShelf(): Group {
  const shelf = new Group();
  shelf.name = "breakaway-shelf";
  shelf.position.z = shelfPoint.z;
  const metal = ruinedSurfaceMaterial(colors.metal, "steel", 0.65, true);
  const wood = ruinedSurfaceMaterial(colors.wood, "concrete", 0.65);
  for (const x of sides) for (const z of sides) addBox(shelf, metal, [0.075, 1.64, 0.075], [0.7 * x, 0.82, 0.25 * z]);
  for (const y of [0.24, 0.85, 1.46]) addBox(shelf, wood, [1.6, 0.085, 0.66], [0, y, 0]);
  addBox(shelf, ruinedSurfaceMaterial(colors.box, "steel", 0.65, true), [0.48, 0.34, 0.44], [0.35, 1.67, 0]);
  const can = ruinedSurfaceMaterial(colors.canister, "steel", 0.65, true);
  addShape(shelf, new CylinderGeometry(0.17, 0.18, 0.43, 20), can, [1, 1, 1], [-0.35, 1.72, 0]).receiveShadow = false;
  return shelf;
}

function buildFragments(): InstancedMesh {
  const surface = ruinedSurfaceMaterial(0xffffff, "concrete", 0.65);
  const fragments = instancePool(new BoxGeometry(), surface, pieceCount, true);
  fragments.castShadow = fragments.receiveShadow = true;
  const [metal, wood] = [new Color(colors.metal), new Color(colors.wood)];
  for (const piece of upTo(pieceCount)) fragments.setColorAt(piece, piece % 4 === 0 ? metal : wood);
  return fragments;
}

/** A disc of radius 1 whose rim fades out. */
function sootDisc(): BufferGeometry {
  const disc = new RingGeometry(0, 1, 40, 6);
  const { position } = disc.attributes;
  const soot = new Float32Array(4 * position.count).fill(1);
  for (let vertex = 0; vertex < position.count; vertex++) {
    const radius = Math.hypot(position.getX(vertex), position.getY(vertex));
    soot[4 * vertex + 3] = 1 - MathUtils.smoothstep(radius, 0.45, 1);
  }
  return disc.setAttribute("color", new BufferAttribute(soot, 4)).rotateX(-quarterTurn);
}

function buildMark(
  shape: BufferGeometry,
  material: MeshBasicMaterial,
  y: number,
): Mesh<BufferGeometry, MeshBasicMaterial> {
  const mark = new Mesh(shape, material);
  mark.position.set(shelfPoint.x, y, shelfPoint.z);
  return mark;
}

/** The shelf that the Oskid kicks to pieces, and what flies off it. */
export class ShelfBreakEffect {
  readonly root = new Group();
  readonly shelf = buildShelf();
  readonly clouds = new BlastClouds();
  readonly flames = new FlamethrowerStream();
  readonly fragments = buildFragments();
  readonly ring = buildMark(flatRing(0.92, 48), markMaterial(0, 0xffe3ad), 0.035);
  readonly scorch = buildMark(sootDisc(), markMaterial(0.6, 0x14110f), 0.025);
  private readonly pose = new Object3D();
  elapsed = -1; // s since the strike; -1 before it

  constructor() {
    this.root.name = "oskid-impact";
    this.scorch.material.vertexColors = true;
    this.scorch.scale.setScalar(1.2);
    this.scorch.renderOrder = drawOrder.stains;
    this.ring.renderOrder = drawOrder.signs;
    this.root.add(this.shelf, this.clouds.mesh, this.flames.mesh, this.fragments, this.ring, this.scorch);
    this.reset();
  }

  reset(): void {
    this.elapsed = -1;
    this.shelf.visible = true;
    this.fragments.count = 0;
    this.clouds.clear();
    this.flames.clear();
    this.ring.visible = this.scorch.visible = false;
  }

  strike(reduced: boolean): void {
    this.elapsed = 0;
    this.shelf.visible = false;
    this.scorch.visible = true;
    if (reduced) return;
    const { x, z } = shelfPoint;
    this.clouds.emit(x, z, false);
    for (const burst of upTo(flameBursts.count)) this.flames.emit(x, z, (burst * Math.PI) / 3, flameBursts.reach);
  }

  update(dt: number, reduced: boolean): void {
    const step = safeStep(dt, longestStep);
    this.clouds.update(step);
    this.flames.update(step, reduced);
    if (this.elapsed < 0) return;
    this.elapsed += step;
    const { seconds, size, growth, opacity, fading } = ringConfig;
    this.ring.visible = !reduced && this.elapsed < seconds;
    this.ring.scale.setScalar(size + growth * this.elapsed);
    this.ring.material.opacity = Math.max(0, opacity - fading * this.elapsed);
    this.fragments.count = pieceCount;
    for (let piece = 0; piece < pieceCount; piece++) this.poseFragment(piece, reduced);
    this.fragments.instanceMatrix.needsUpdate = true;
  }

  /** A piece flies up, tumbles and comes to lie flat; with reduced motion it lies there at once. */
  private poseFragment(piece: number, reduced: boolean): void {
    const { pose, elapsed } = this;
    const angle = piece * goldenAngle;
    const spread = 1.2 + (piece % 5) * 0.4;
    const travel = reduced ? 2 : Math.min(2, elapsed);
    const floor = 0.05 + (piece % 3) * 0.018;
    const flight = 0.4 + (piece % 4) * 0.33 + (2 + (piece % 3)) * elapsed - 4 * elapsed ** 2;
    const height = reduced ? floor : Math.max(floor, flight);
    pose.position.set(
      shelfPoint.x + Math.sin(angle) * spread * travel,
      height,
      shelfPoint.z + (1.5 + 2 * Math.abs(Math.cos(angle))) * travel,
    );
    pose.rotation.set(height > floor ? elapsed * ((piece % 3) + 1) : 0, 0.65 * piece + 0.4 * travel, 0);
    if (piece % 4 === 0) pose.scale.set(0.06, 0.06, 0.65);
    else pose.scale.set(0.35 + (piece % 3) * 0.16, 0.06, 0.16);
    pose.updateMatrix();
    this.fragments.setMatrixAt(piece, pose.matrix);
  }
}
