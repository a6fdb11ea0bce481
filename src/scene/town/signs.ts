import { DoubleSide, Mesh, MeshBasicMaterial, type Object3D, PlaneGeometry } from "three";
import { fillLabel, fillRect, paintTexture } from "./canvas";
import { place, quarterTurn, type Triple } from "./pieces";

export interface Sign {
  text: string;
  at: Triple;
  width: number;
  background?: string;
  foreground?: string;
  /** Lies face up instead of facing +z. */
  flat?: boolean;
}

export function paintedSign(root: Object3D, sign: Sign): void {
  const { text, at, width, background = "#183c40", foreground = "#eef2df", flat = false } = sign;
  const map = paintTexture(512, 128, (brush) => {
    fillRect(brush, background, 0, 0, 512, 128);
    fillRect(brush, foreground, 0, 0, 12, 128);
    fillLabel(brush, text, "900 45px Arial", foreground, 260, 68, 464);
  });
  const board = new Mesh(new PlaneGeometry(width, width / 4), new MeshBasicMaterial({ map, side: DoubleSide }));
  board.name = "painted-sign";
  if (flat) board.rotation.x = -quarterTurn;
  place(root, board, at);
}
