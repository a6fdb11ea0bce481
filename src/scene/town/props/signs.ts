import { DoubleSide, Mesh, MeshBasicMaterial, type Object3D, PlaneGeometry } from "three";
import { quarterTurn, sides, type Triple } from "../../../drawing/measures";
import { thinBeforeHero } from "../../../drawing/shaders/hero-window";
import { addBox, addCylinder, place } from "../../../drawing/shapes/placing";
import { fillLabel, fillRect, paintTexture } from "../../../drawing/surfaces/canvas";
import type { TownBuild } from "../town-build";

const frameColor = 0x455a60;

export interface Sign {
  text: string;
  at: Triple;
  width: number;
  background?: string;
  foreground?: string;
  /** 0 faces +z, half a turn -z. */
  heading?: number;
  /** Lies face up. */
  flat?: boolean;
}

export function paintedSign(root: Object3D, sign: Sign): void {
  const { text, at, width, background = "#183c40", foreground = "#eef2df", heading, flat = false } = sign;
  const map = paintTexture(512, 128, (brush) => {
    fillRect(brush, background, 0, 0, 512, 128);
    fillRect(brush, foreground, 0, 0, 12, 128);
    fillLabel(brush, text, "900 45px Arial", foreground, 260, 68, 464);
  });
  const paint = new MeshBasicMaterial({ map, side: DoubleSide });
  const board = new Mesh(new PlaneGeometry(width, width / 4), flat ? paint : thinBeforeHero(paint));
  board.name = "painted-sign";
  if (flat) board.rotation.x = -quarterTurn;
  place(root, board, at, heading);
}

/** A sign on a steel panel. */
export function addSignBoard({ root, statics, thinMaterial }: TownBuild, sign: Sign): void {
  const {
    at: [x, y, z],
    width,
    heading = 0,
  } = sign;
  paintedSign(root, sign);
  addBox(
    statics,
    thinMaterial(frameColor, true),
    [width + 0.12, width / 4 + 0.12, 0.08],
    [x, y, z - 0.06 * Math.cos(heading)],
  );
}

export function addSignOnPosts(town: TownBuild, sign: Sign): void {
  const {
    at: [x, y, z],
    width,
  } = sign;
  addSignBoard(town, sign);
  for (const side of sides) {
    addCylinder(town.statics, town.thinMaterial(frameColor, true), 0.06, y + 0.4, [
      x + side * (width / 2 - 0.25),
      y / 2 - 0.2, // sunk, to reach the lake too
      z - 0.14,
    ]);
  }
}
