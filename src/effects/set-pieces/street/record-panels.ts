import {
  BoxGeometry,
  type BufferGeometry,
  Group,
  Mesh,
  type MeshBasicMaterial,
  MeshStandardMaterial,
  PlaneGeometry,
} from "three";
import {
  type RecordId,
  type RecordSite,
  recordIds,
  type StreetRecord,
  streetRecords,
} from "../../../core/progress/street-records";
import { upTo } from "../../../drawing/measures";
import { assemble, box, mirrored } from "../../../drawing/shapes/pieces";
import { type Brush, fillRect, labelTexture } from "../../../drawing/surfaces/canvas";
import { applyBodyFinish } from "../../../models/vehicles/surface-patches";
import { glowMaterial } from "../kit/links";
import { writeLine } from "../kit/plates";
import { SetPiece } from "../kit/set-piece";

const slotCount = 2;
const panelHeight = 1.42; // m
const lampColors = { found: 0x506761, waiting: 0x8ff3d3 } as const;
const pageSize = { width: 0.69, height: 0.87, out: 0.049 } as const; // m
const atlas = { columns: 2, rows: 3, page: 256 } as const; // px
// biome-ignore format: y and width in pixels
const ruledLines = [[125, 190], [142, 156], [159, 190], [176, 156]] as const;
const ink = { paper: "#e3e4d7", header: "#293b3d", issuer: "#f4f5e9", label: "#273b3c", rule: "#758381" } as const;
const stamp = "#7b4640";

const frame = new MeshStandardMaterial({ name: "record-frame", color: 0x627878, metalness: 0.6, roughness: 0.67 });
applyBodyFinish(frame);

function paintPage(brush: Brush, { issuer, label }: StreetRecord): void {
  fillRect(brush, ink.paper, 0, 0, atlas.page, atlas.page);
  fillRect(brush, ink.header, 14, 16, 228, 48);
  writeLine(brush, issuer, "bold 16px Arial", ink.issuer, 45, 128, 220);
  writeLine(brush, label, "bold 19px Arial", ink.label, 98, 128, 222);
  for (const [y, width] of ruledLines) fillRect(brush, ink.rule, 28, y, width, 3);
  fillRect(brush, stamp, 124, 205, 106, 30);
  writeLine(brush, "ARCHIVE", "bold 15px Arial", ink.paper, 226, 177);
}

function paintAtlas(brush: Brush): void {
  streetRecords.forEach((record, index) => {
    brush.save();
    brush.translate(atlas.page * (index % atlas.columns), atlas.page * Math.floor(index / atlas.columns));
    paintPage(brush, record);
    brush.restore();
  });
}

/** A sheet of paper that shows one page of the atlas. */
function pageGeometry(index: number): BufferGeometry {
  const page = new PlaneGeometry(pageSize.width, pageSize.height);
  const uv = page.getAttribute("uv");
  const column = index % atlas.columns;
  const row = Math.floor(index / atlas.columns);
  for (let corner = 0; corner < uv.count; corner++) {
    uv.setXY(corner, (column + uv.getX(corner)) / atlas.columns, 1 - (row + 1 - uv.getY(corner)) / atlas.rows);
  }
  return page;
}

function buildFrame(): Group {
  return assemble(
    new Group(),
    box(frame, [0.88, 1.08, 0.07], [0, 0, 0]),
    box(frame, [0.3, 0.09, 0.12], [0, 0.5, 0.05]),
    [0.52, -0.52].map((y) => box(frame, [0.92, 0.05, 0.12], [0, y, 0.03])),
    mirrored([box(frame, [0.05, 1.08, 0.12], [0.435, 0, 0.03])]),
  );
}

interface Slot {
  root: Group;
  page: Mesh;
  light: Mesh<BufferGeometry, MeshBasicMaterial>;
  id: RecordId | undefined; // whose page it shows
}

function buildSlot(paper: MeshStandardMaterial, firstPage: BufferGeometry): Slot {
  const page = new Mesh(firstPage, paper);
  page.position.z = pageSize.out;
  page.receiveShadow = true;
  const light = new Mesh(new BoxGeometry(0.18, 0.035, 0.025), glowMaterial(lampColors.waiting));
  light.position.set(0.23, -0.49, 0.14);
  const root = new Group().add(buildFrame(), page, light);
  return { root, page, light, id: undefined };
}

/** The district's street records on their walls, each with a lamp that goes dim once it is read. */
export class ArchiveRecordPanels extends SetPiece {
  private readonly pages = streetRecords.map((_, index) => pageGeometry(index));
  readonly slots: readonly Slot[];

  constructor() {
    super("before-outbreak-records");
    const map = labelTexture(atlas.columns * atlas.page, atlas.rows * atlas.page, paintAtlas);
    const paper = new MeshStandardMaterial({ map, roughness: 0.95 });
    this.slots = upTo(slotCount).map(() => buildSlot(paper, this.pages[0]));
    this.root.add(...this.slots.map(({ root }) => root));
  }

  update(sites: readonly RecordSite[], collected: readonly RecordId[] | undefined, visible: boolean): void {
    this.root.visible = visible && sites.length > 0;
    if (!this.root.visible) return;
    this.slots.forEach((slot, index) => {
      const site = sites.at(index);
      slot.root.visible = site !== undefined;
      if (!site) return;
      const { id, panel } = site;
      slot.root.position.set(panel.x, panelHeight, panel.z);
      if (slot.id !== id) slot.page.geometry = this.pages[recordIds.indexOf(id)];
      slot.id = id;
      slot.light.material.color.setHex(collected?.includes(id) ? lampColors.found : lampColors.waiting);
    });
  }
}
