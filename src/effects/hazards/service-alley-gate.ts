import { BoxGeometry, CylinderGeometry, Group, Mesh, MeshBasicMaterial, PlaneGeometry, Vector3 } from "three";
import type { CompanionRecord } from "../../combat/companion/companion";
import {
  type ServiceAlleyLayout,
  type Shortcut,
  shortcutConfig,
  shortcutPanel,
} from "../../combat/hazards/service-alley";
import { clampNumber } from "../../core/geometry";
import { quarterTurn, sides, upTo } from "../../drawing/measures";
import { onBothFaces } from "../../drawing/shapes/merging";
import { type ColoredBox, layBetween, mergeBoxes } from "../../drawing/shapes/solids";
import { type Brush, fillLabel, fillRect, labelTexture } from "../../drawing/surfaces/canvas";
import { ruinedSurfaceMaterial } from "../../drawing/surfaces/surface-materials";

const { opening, seconds: repairSeconds } = shortcutConfig;
const leafConfig = { height: 2.2, rollSeconds: 0.65, squeeze: 0.96 } as const; // m, s, share
const signConfig = { width: 2.6, height: 0.65, y: 2.8, out: 0.24 } as const; // m
const meterConfig = { length: 1.8, shortest: 0.001, y: 2.42, out: 0.245, color: 0x92efd1 } as const; // m
const linkConfig = { radius: 0.018, fromHeight: 0.85, toHeight: 1.03, color: 0x91f0d2 } as const; // m
const fencePaint = { beam: 0x58635f, wall: 0x64716e, rail: 0xaab2a8, bar: 0x899991, post: 0xb5bdb2 } as const;

const signSheet = { width: 512, row: 128, stripe: 8, background: "#172725" } as const; // px
const signRows = [
  { title: "SERVICE ALLEY", note: "CIRCUIT OFFLINE", color: "#edcc73" },
  { title: "ALLEY OPEN", note: "STACK HANDS", color: "#96efd4" },
] as const;

const leafBoxes: readonly ColoredBox[] = [
  [0x6e7b77, [opening, leafConfig.height, 0.12], [0, leafConfig.height / 2, 0]],
  [0xd0b364, [opening, 0.16, 0.25], [0, 0.08, 0]],
  ...upTo(11).map(
    (slat): ColoredBox => [slat % 3 === 0 ? 0x454f4c : 0x96a19a, [opening, 0.045, 0.055], [0, 0.1 + 0.2 * slat, 0.085]],
  ),
];

/** The part of the frame that is the same in every alley. */
const portalBoxes: readonly ColoredBox[] = [
  [fencePaint.beam, [2.8, 0.35, 0.45], [0, 3.25, 0]],
  [fencePaint.beam, [2.6, 0.24, 0.38], [0, 2.3, 0]],
  ...sides.flatMap((side): ColoredBox[] => [
    [fencePaint.post, [0.16, 3, 0.34], [1.27 * side, 1.5, 0]], // 1 cm into the opening, or the fence's ends would flicker
    [0x243c3b, [0.36, 0.48, 0.16], [1.5, 0.95, 0.28 * side]], // repair panel
    [0xd8b865, [0.22, 0.12, 0.025], [1.5, 1.06, 0.37 * side]],
  ]),
];

const from = new Vector3();
const to = new Vector3();

/** The fence on one side of the opening. */
function wingBoxes(width: number, side: number): ColoredBox[] {
  const length = (width - opening) / 2;
  const at = (share: number) => side * (opening / 2 + length * share);
  return [
    [fencePaint.wall, [length, 1.1, 0.4], [at(0.5), 0.55, 0]],
    [fencePaint.rail, [length, 0.12, 0.16], [at(0.5), 2.14, 0]],
    ...upTo(4).map((bar): ColoredBox => [fencePaint.bar, [0.065, 1.05, 0.09], [at((bar + 0.5) / 4), 1.62, 0]]),
  ];
}

/** The fence from the gate back to the first building. */
function backWallBoxes({ x, width, backs }: ServiceAlleyLayout): ColoredBox[] {
  const depth = x - backs[0];
  return [
    [fencePaint.wall, [0.4, 1.1, depth + 0.4], [width / 2, 0.55, -depth / 2]],
    [fencePaint.rail, [0.16, 0.12, depth + 0.4], [width / 2, 2.14, -depth / 2]],
    ...upTo(6).map(
      (bar): ColoredBox => [fencePaint.bar, [0.09, 1.05, 0.065], [width / 2, 1.62, (-depth * (bar + 0.5)) / 6]],
    ),
  ];
}

function paintSigns(brush: Brush): void {
  const { width, row, stripe, background } = signSheet;
  signRows.forEach(({ title, note, color }, index) => {
    const top = index * row;
    fillRect(brush, background, 0, top, width, row);
    fillRect(brush, color, 0, top, stripe, row);
    fillLabel(brush, title, "bold 34px Arial", color, width / 2, top + 52);
    fillLabel(brush, note, "24px Arial", color, width / 2, top + 91);
  });
}

function isSameAlley(one: ServiceAlleyLayout, other: ServiceAlleyLayout): boolean {
  const sameBacks = one.backs[0] === other.backs[0] && one.backs[1] === other.backs[1];
  return sameBacks && one.x === other.x && one.z === other.z && one.width === other.width;
}

/** The fenced alley and the roll gate that Wobbin repairs. Its own x runs along the gate, toward the world's -z. */
export class ServiceAlleyGate {
  readonly root = new Group();
  private readonly steel = ruinedSurfaceMaterial(0xffffff, "steel", 0.6, true);
  readonly frame = new Mesh(mergeBoxes(portalBoxes), this.steel);
  readonly leaf = new Mesh(mergeBoxes(leafBoxes), this.steel);
  readonly signTexture = labelTexture(signSheet.width, signRows.length * signSheet.row, paintSigns);
  private readonly signs = new Mesh(
    onBothFaces(new PlaneGeometry(signConfig.width, signConfig.height).translate(0, signConfig.y, signConfig.out)),
    new MeshBasicMaterial({ map: this.signTexture }),
  );
  readonly meter = new Mesh(
    onBothFaces(new BoxGeometry(1, 0.055, 0.022).translate(0, meterConfig.y, meterConfig.out)),
    new MeshBasicMaterial({ color: meterConfig.color }),
  );
  readonly link = new Mesh(
    new CylinderGeometry(linkConfig.radius, linkConfig.radius, 1, 5),
    new MeshBasicMaterial({ color: linkConfig.color }),
  );
  private layout: ServiceAlleyLayout | undefined;

  constructor() {
    this.root.name = "wobbin-service-alley";
    this.root.rotation.y = quarterTurn;
    this.root.visible = this.link.visible = false;
    this.root.add(this.frame, this.leaf, this.signs, this.meter, this.link);
    this.steel.vertexColors = true;
    this.frame.castShadow = this.leaf.castShadow = true;
    this.signTexture.repeat.y = 1 / signRows.length;
  }

  update(
    shortcut: Shortcut | undefined,
    layout: ServiceAlleyLayout | undefined,
    companion: CompanionRecord | undefined,
    working: boolean,
  ): void {
    this.root.visible = shortcut !== undefined && layout !== undefined;
    if (!shortcut || !layout) return;
    this.configure(layout);
    this.rollLeaf(shortcut);
    this.fillMeter(shortcut.progress);
    this.signTexture.offset.y = shortcut.open ? 0 : 1 / signRows.length;
    this.link.visible = working && companion !== undefined && !shortcut.open;
    if (companion && this.link.visible) this.stretchLink(layout, companion);
  }

  private configure(layout: ServiceAlleyLayout): void {
    if (this.layout && isSameAlley(this.layout, layout)) return;
    this.layout = structuredClone(layout);
    this.root.position.set(layout.x, 0, layout.z);
    const wings = sides.flatMap((side) => wingBoxes(layout.width, side));
    this.frame.geometry.dispose();
    this.frame.geometry = mergeBoxes([...portalBoxes, ...wings, ...backWallBoxes(layout)]);
  }

  /** The gate goes up in the last moments of the repair. */
  private rollLeaf({ open, progress }: Shortcut): void {
    const { height, rollSeconds, squeeze } = leafConfig;
    const rolled = open ? 1 : clampNumber(1 - (repairSeconds - progress) / rollSeconds, 0, 1);
    this.leaf.scale.y = 1 - squeeze * rolled;
    this.leaf.position.y = height * squeeze * rolled;
  }

  private fillMeter(progress: number): void {
    const { length, shortest } = meterConfig;
    const filled = Math.max(shortest, (length * progress) / repairSeconds);
    this.meter.scale.x = filled;
    this.meter.position.x = (filled - length) / 2;
  }

  private stretchLink(layout: ServiceAlleyLayout, companion: CompanionRecord): void {
    const { panel } = shortcutPanel(layout, companion);
    this.root.worldToLocal(from.set(companion.x, linkConfig.fromHeight, companion.z));
    this.root.worldToLocal(to.set(panel.x, linkConfig.toHeight, panel.z));
    this.link.scale.y = layBetween(this.link, from, to);
  }
}
