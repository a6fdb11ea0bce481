import { type Material, MeshStandardMaterial } from "three";
import { shopSigns } from "../../../core/street/shop-signs";
import { type Pair, upTo } from "../../../drawing/measures";
import {
  fillDisc,
  fillPolygon,
  paintCells,
  paintScuffs,
  type Scuffs,
  strokePath,
  traceLine,
} from "../../../drawing/surfaces/atlas";
import { type Brush, fillLabel, fillRect, paintTexture } from "../../../drawing/surfaces/canvas";

export type ShopKind = "garage" | "hardware" | "pharmacy" | "market" | "billiards";

/** By shop index. */
export const shopKinds: readonly ShopKind[] = [
  "garage",
  "hardware",
  "pharmacy",
  "market",
  "market",
  "billiards",
  "billiards",
  "garage",
  "hardware",
];

/** The cell of the interiors' atlas that each trade shows in its windows. */
export const interiorCells: Record<ShopKind, number> = { garage: 0, hardware: 0, pharmacy: 1, market: 2, billiards: 3 };

// biome-ignore format: by shop index
const signColors = ["#722e27", "#244b44", "#ddd9c9", "#31563c", "#632d2d", "#204437", "#232d35", "#453e3b", "#3d5149"];
const signScuffs: Scuffs = { count: 200, pale: "#dddac433", dark: "#17231b33", paleEvery: 3, lengths: 11 };
const rowHeight = 1024 / shopSigns.length;
const goodsColors = ["#9b9a7a", "#677c77", "#aa8760", "#626458", "#864e45"] as const;

// biome-ignore format: outlines
const roomShapes: Record<"wall" | "lampCone" | "cue", readonly Pair[]> = {
  wall: [[0, 0], [70, 35], [70, 205], [0, 256]],
  lampCone: [[200, 25], [308, 25], [385, 205], [120, 205]],
  cue: [[148, 155], [340, 120]],
};

function paintEightBall(brush: Brush, y: number): void {
  fillDisc(brush, "#111614", 63, y, 32);
  fillDisc(brush, "#e4ddc4", 63, y, 17);
  fillLabel(brush, "8", "900 28px Arial", "#17211c", 63, y + 2);
}

function paintSignRow(brush: Brush, row: number): void {
  const top = row * rowHeight;
  const middle = top + 0.53 * rowHeight;
  const ink = shopKinds[row] === "pharmacy" ? "#364f49" : "#e4ddc4";
  const hasEmblem = shopKinds[row] === "billiards";
  fillRect(brush, signColors[row], 0, top, 1024, rowHeight);
  for (const y of [top + 10, top + rowHeight - 13]) fillRect(brush, ink, 15, y, 994, 3);
  if (hasEmblem) paintEightBall(brush, middle);
  fillLabel(brush, shopSigns[row], "900 63px Arial", ink, hasEmblem ? 546 : 512, middle, hasEmblem ? 856 : 948);
  paintScuffs(brush, signScuffs, (chip) => [(173 * chip + 41 * row) % 1024, top + ((29 * chip) % (rowHeight - 4))]);
}

/** One row for each shop. */
export function shopSignAtlas(): Material {
  const map = paintTexture(1024, 1024, (brush) => {
    for (const row of shopSigns.keys()) paintSignRow(brush, row);
  });
  return new MeshStandardMaterial({ name: "riverside-business-sign-atlas", map, roughness: 0.87, metalness: 0.08 });
}

function paintRoom(brush: Brush): void {
  const shade = brush.createLinearGradient(0, 0, 0, 256);
  shade.addColorStop(0, "#101615");
  shade.addColorStop(0.55, "#34403b");
  shade.addColorStop(1, "#59605a");
  brush.fillStyle = shade;
  brush.fillRect(0, 0, 512, 256);
  const rightWall = roomShapes.wall.map(([x, y]): Pair => [512 - x, y]);
  fillPolygon(brush, "#0e1515", roomShapes.wall);
  fillPolygon(brush, "#202a2a", rightWall);
  fillRect(brush, "#d9c79a", 200, 22, 108, 3);
  fillPolygon(brush, "#d9c79a0d", roomShapes.lampCone);
}

function goodsColor(cell: number, shelf: number, item: number): string {
  if (cell === interiorCells.pharmacy) return item % 3 === 0 ? "#6b817d" : "#a7b6af";
  return goodsColors[((item + shelf + cell) * 3) % goodsColors.length];
}

function paintShelves(brush: Brush, cell: number): void {
  for (const shelf of upTo(3)) {
    const y = 55 + 45 * shelf;
    fillRect(brush, "#121c1b", 88, y, 338, 9);
    for (const item of upTo(12)) {
      const x = 93 + 27 * item;
      const height = 12 + ((7 * item + 3 * shelf) % 18);
      fillRect(brush, goodsColor(cell, shelf, item), x, y - height, 13 + 3 * (item % 3), height);
      fillRect(brush, "#c9c9b54d", x + 2, y - height + 3, 8, 4);
    }
    fillRect(brush, "#838475", 84, y, 346, 3);
  }
  fillRect(brush, cell === interiorCells.market ? "#694e3e" : "#3c4b45", 105, 174, 176, 45);
  fillRect(brush, "#9a9b84", 99, 171, 186, 6);
}

function paintBilliardTable(brush: Brush): void {
  for (const legX of [128, 368]) fillRect(brush, "#111b19", legX, 180, 16, 40);
  fillRect(brush, "#111b19", 112, 145, 288, 38);
  fillRect(brush, "#978060", 115, 136, 281, 36);
  fillRect(brush, "#386f50", 121, 140, 269, 28);
  traceLine(brush, roomShapes.cue);
  strokePath(brush, "#bba17a", 2);
  fillDisc(brush, "#d5d1b9", 214, 157, 3);
  fillDisc(brush, "#c3a348", 286, 150, 3);
  fillDisc(brush, "#992f30", 322, 159, 3);
}

/** Four rooms to be seen through display windows. */
export function shopInteriorMaterial(): Material {
  const map = paintTexture(1024, 512, (brush) =>
    paintCells(brush, [512, 256], 0, (cell) => {
      paintRoom(brush);
      if (cell === interiorCells.billiards) paintBilliardTable(brush);
      else paintShelves(brush, cell);
      for (const speck of upTo(80)) {
        fillRect(brush, "#0c15134a", (173 * speck) % 512, (79 * speck) % 256, 1 + (speck % 5), 1 + (speck % 3));
      }
    }),
  );
  // The painted room glows a little by its own lamp, or an awning's shadow would leave the window black.
  const glow = { emissive: 0xa2aaa2, emissiveMap: map, emissiveIntensity: 0.9 };
  return new MeshStandardMaterial({ name: "recessed-shop-interiors", map, color: 0xa2aaa2, ...glow });
}
