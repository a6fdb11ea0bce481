import {
  type Camera,
  DoubleSide,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
  Sprite,
  SpriteMaterial,
  type Texture,
} from "three";
import type { Point } from "../../../core/geometry";
import type { SpacePoint } from "../../../core/services/graphics";
import { labelBox } from "../../../core/street/label-fit";
import type { Pair } from "../../../drawing/measures";
import { drawOrder } from "../../../drawing/pools/instance-pool";
import { openBeforeHero } from "../../../drawing/shaders/hero-window";
import { overPeople } from "../../../drawing/shaders/over-people";
import { type Brush, labelTexture } from "../../../drawing/surfaces/canvas";

const sheetWidth = 512; // px

/** A line of text that stands on `baseline`, around the middle of the canvas's width unless told otherwise. */
export function writeLine(
  brush: Brush,
  text: string,
  font: string,
  color: string,
  baseline: number,
  x = brush.canvas.width / 2,
  maxWidth?: number,
): void {
  brush.font = `${font}, sans-serif`;
  brush.fillStyle = color;
  brush.textAlign = "center";
  brush.textBaseline = "alphabetic";
  brush.fillText(text, x, baseline, maxWidth);
}

/** One row for each state, from the top; `paintRow` paints as if its row were the whole canvas. */
export function rowTexture(
  rows: number,
  height: number,
  paintRow: (brush: Brush, row: number) => void,
  width = sheetWidth,
): Texture {
  return labelTexture(width, rows * height, (brush) => {
    for (let row = 0; row < rows; row++) {
      paintRow(brush, row);
      brush.translate(0, height);
    }
  });
}

/** Makes a plane show one row of a row texture. */
export function cutRow(plane: PlaneGeometry, row: number, rows: number): void {
  const uv = plane.getAttribute("uv");
  const top = (rows - row) / rows;
  const bottom = (rows - row - 1) / rows;
  for (let corner = 0; corner < 4; corner++) uv.setY(corner, corner < 2 ? top : bottom);
  uv.needsUpdate = true;
}

/** An unlit plate that shows one of several texts. */
export class StatePlate {
  readonly mesh: Mesh<PlaneGeometry, MeshBasicMaterial>;
  private row = -1;

  constructor(
    [width, height]: Pair,
    private readonly rows: number,
    rowHeight: number, // px
    paintRow: (brush: Brush, row: number) => void,
  ) {
    const map = rowTexture(rows, rowHeight, paintRow);
    const material = new MeshBasicMaterial({ map, side: DoubleSide, toneMapped: false });
    this.mesh = new Mesh(new PlaneGeometry(width, height), openBeforeHero(material));
  }

  show(row: number): void {
    if (row === this.row) return;
    this.row = row;
    cutRow(this.mesh.geometry, row, this.rows);
  }
}

/** Keeps what is held on screen as small as beside the hero: right at the camera, it would fill the picture. */
export function scaleBesideHero(camera: Camera, { x, y, z }: SpacePoint, hero: Point): number {
  const metreBesideHero = labelBox(camera, hero.x, 0, hero.z, 1, 1)?.h ?? 0;
  const metre = labelBox(camera, x, y, z, 1, 1)?.h ?? Infinity;
  return Math.min(1, metreBesideHero / metre);
}

/** A label that shows one row of a row texture; several may share the texture. */
export class RowLabel {
  readonly sprite: Sprite;
  private readonly map: Texture;

  constructor(
    name: string,
    [width, height]: Pair,
    sheet: Texture,
    private readonly rows: number,
    open: (sign: SpriteMaterial) => SpriteMaterial = openBeforeHero,
  ) {
    this.map = sheet.clone(); // uploaded once all the same
    this.map.repeat.y = 1 / rows;
    const material = new SpriteMaterial({ map: this.map, depthWrite: false, toneMapped: false, fog: false });
    this.sprite = new Sprite(open(material));
    this.sprite.name = name;
    this.sprite.scale.set(width, height, 1);
    this.sprite.renderOrder = drawOrder.labels;
    this.show(0);
  }

  show(row: number): void {
    this.map.offset.y = 1 - (row + 1) / this.rows;
  }
}

/** A label over somebody's head, which nobody before him cuts off. */
export class HeadLabel extends RowLabel {
  constructor(name: string, size: Pair, sheet: Texture, rows: number) {
    super(name, size, sheet, rows, overPeople);
  }
}
