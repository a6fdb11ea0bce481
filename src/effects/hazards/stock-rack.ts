import { BoxGeometry, Group, MathUtils, Mesh, type Object3D } from "three";
import { type KickRack, type KickRackLayout, kickRackConfig } from "../../combat/hazards/kick-rack";
import { quarterTurn, sides, upTo } from "../../drawing/measures";
import { drawOrder, InstancePool, poseAt } from "../../drawing/pools/instance-pool";
import { safeStep } from "../../drawing/pools/time-step";
import { signMaterial } from "../../drawing/shapes/ground-shapes";
import type { ColoredBox } from "../../drawing/shapes/solids";
import { ruinedSurfaceMaterial } from "../../drawing/surfaces/surface-materials";

const warningConfig = { color: 0xffbc65, opacity: 0.28, y: 0.055, thickness: 0.035, wider: 0.35, depth: 1.15 } as const; // m
const collapseConfig = { inset: 0.12, hop: 0.3, narrowing: 0.78, flattening: 0.65 } as const; // m, shares
const shelfCount = 3;

function shelfParts(width: number, shelf: number): ColoredBox[] {
  const y = 0.2 + 0.55 * shelf;
  const stock = shelf === 1 ? 0x66544c : 0x8a8b76;
  return [
    [0x809890, [width, 0.075, 0.72], [0, y, 0]],
    ...sides.map((side): ColoredBox => [0xc5aa62, [width, 0.09, 0.04], [0, y + 0.06, 0.35 * side]]),
    ...sides.map((side): ColoredBox => [stock, [0.28 * width, 0.37, 0.52], [0.23 * width * side, y + 0.23, 0]]),
  ];
}

/** Uprights, shelves and top rails. A part's place in the list decides how it falls. */
function rackParts(width: number): ColoredBox[] {
  return [
    ...sides.flatMap((end) =>
      sides.map((side): ColoredBox => [0x677d78, [0.09, 1.7, 0.09], [end * (width / 2 - 0.08), 0.88, 0.3 * side]]),
    ),
    ...upTo(shelfCount).flatMap((shelf) => shelfParts(width, shelf)),
    ...sides.map((side): ColoredBox => [0x5c716c, [width, 0.12, 0.065], [0, 1.67, 0.31 * side]]),
  ];
}

/** The parts hop, topple and break up toward both ends, which leaves the middle free to walk through. */
function fallingPose([, size, at]: ColoredBox, index: number, width: number, collapse: number): Object3D {
  const { inset, hop, narrowing, flattening } = collapseConfig;
  const eased = MathUtils.smoothstep(collapse, 0, 1);
  const side = index % 2 === 1 ? 1 : -1;
  const layer = index % 3;
  const pose = poseAt(
    MathUtils.lerp(at[0], side * (width / 2 - inset), eased),
    MathUtils.lerp(at[1], 0.08 + 0.045 * layer, eased) + hop * Math.sin(Math.PI * collapse),
    at[2] + ((index % 5) - 2) * 0.13 * eased,
    size[0] * (1 - narrowing * eased),
    size[1] * (1 - flattening * eased),
    size[2],
  );
  return pose.rotateY(eased * side * (0.2 + 0.14 * layer)).rotateX(eased * quarterTurn);
}

/** The shelf rack that plugs a passage until the Oskid kicks it down. */
export class BreakableStockRack {
  readonly root = new Group();
  readonly pieces = new InstancePool({
    geometry: new BoxGeometry(),
    material: ruinedSurfaceMaterial(0xffffff, "steel", 0.65, true),
    capacity: kickRackConfig.parts,
    tinted: true,
  });
  private readonly warning = new Mesh(
    new BoxGeometry(1, warningConfig.thickness, warningConfig.depth),
    signMaterial(warningConfig.opacity, warningConfig.color),
  );
  private parts: readonly ColoredBox[] = [];
  private width = 0;
  private state: KickRack | undefined;
  private broken = false;
  private elapsed: number = kickRackConfig.settle; // s since the collapse began
  private blend = -1; // the share of the collapse that is drawn; -1 for nothing yet

  constructor() {
    this.root.name = "oskid-breakable-stock-rack";
    this.root.visible = this.warning.visible = false;
    this.root.add(this.pieces.mesh, this.warning);
    this.pieces.mesh.castShadow = this.pieces.mesh.receiveShadow = true;
    this.pieces.mesh.frustumCulled = true;
    this.warning.position.y = warningConfig.y;
    this.warning.renderOrder = drawOrder.signs;
  }

  update(
    rack: KickRack | undefined,
    layout: KickRackLayout | undefined,
    warned: boolean,
    dt: number,
    reduced = false,
  ): void {
    this.root.visible = rack !== undefined && layout !== undefined;
    if (!rack || !layout) return;
    this.configure(layout.w);
    this.root.position.set(layout.x, 0, layout.z);
    this.follow(rack, safeStep(dt));
    this.warning.visible = warned && !rack.broken;
    const fallen = reduced ? 1 : this.elapsed / kickRackConfig.settle;
    this.pose(rack.broken ? fallen : 0);
  }

  clear(): void {
    this.state = undefined;
    this.root.visible = false;
    this.elapsed = kickRackConfig.settle;
  }

  diagnostics() {
    const { root, broken, elapsed, pieces, warning } = this;
    return { visible: root.visible, broken, elapsed, parts: pieces.count, warned: warning.visible };
  }

  private configure(width: number): void {
    if (width === this.width) return;
    this.width = width;
    this.parts = rackParts(width);
    this.warning.scale.x = width + warningConfig.wider;
    this.blend = -1;
  }

  /** Only a rack that was seen standing falls; one that is first seen broken already lies. */
  private follow(rack: KickRack, step: number): void {
    if (rack !== this.state) this.elapsed = kickRackConfig.settle;
    else if (rack.broken && !this.broken) this.elapsed = 0;
    this.state = rack;
    this.broken = rack.broken;
    this.elapsed = Math.min(kickRackConfig.settle, this.elapsed + step);
  }

  private pose(collapse: number): void {
    if (collapse === this.blend) return;
    this.blend = collapse;
    this.pieces.begin();
    for (const [index, part] of this.parts.entries()) {
      this.pieces.add(fallingPose(part, index, this.width, collapse), part[0]);
    }
    this.pieces.end();
    this.pieces.mesh.computeBoundingSphere();
  }
}
