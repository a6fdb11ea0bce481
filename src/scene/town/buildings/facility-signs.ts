import { type Material, MeshStandardMaterial, type PlaneGeometry } from "three";
import { stepsBelow } from "../../../drawing/measures";
import { atlasPlane, fillPolygon, frameRect, paintScuffs, type Scuffs } from "../../../drawing/surfaces/atlas";
import { type Brush, fillLabel, fillRect, paintTexture } from "../../../drawing/surfaces/canvas";

interface FacilitySign {
  name: string;
  color: string;
  ink?: string;
}

const paleInk = "#e6e5d8";
const darkInk = "#35474c";

/** By district, then by facility slot. */
export const facilitySigns: Record<number, readonly FacilitySign[]> = {
  1: [
    { name: "VELLORAN FREIGHT", color: "#793b33" },
    { name: "QUARRO TOOL & DIE", color: "#335250" },
    { name: "STEEL / 09", color: "#4c5357" },
    { name: "IRONWORKS FOUNDRY", color: "#62533b" },
    { name: "FABRICATION", color: "#3b4c50" },
    { name: "POWER HOUSE", color: "#555f59" },
  ],
  2: [
    { name: "DEM-T RESEARCH", color: "#d6dcda", ink: darkInk },
    { name: "BLACKWATER COMMAND", color: "#334e53" },
    { name: "FIELD TRIAGE", color: "#e3ded3", ink: darkInk },
    { name: "CONTAINMENT / 03", color: "#574546" },
    { name: "DECONTAMINATION", color: "#3c605e" },
    { name: "SIGNAL STATION", color: "#4f5965" },
  ],
};

/** The atlas rows below the names. */
export const hazardRow = 6;
export const windowBandRow = 7;

const rowHeight = 128;
const signScuffs: Scuffs = { count: 230, pale: "#e7e2cb35", dark: "#182b3030", paleEvery: 3, lengths: 12 };

/** The four corner buildings have a name each; the other eight share two. */
export function facilitySlot(sx: number, sz: number, buildingSlot: number): number {
  return buildingSlot === 0 ? (sz < 0 ? 0 : 2) + Number(sx > 0) : 3 + buildingSlot;
}

function paintName(brush: Brush, { name, color, ink = paleInk }: FacilitySign, row: number): void {
  const top = row * rowHeight;
  fillRect(brush, color, 0, top, 1024, rowHeight);
  for (const x of [16, 1003]) fillRect(brush, ink, x, top + 12, 5, 104);
  fillLabel(brush, name, "900 61px Arial", ink, 512, top + 66, 946);
  paintScuffs(brush, signScuffs, (chip) => [(137 * chip + 19 * row) % 1010, top + ((41 * chip) % 122)]);
}

function paintHazardStripes(brush: Brush): void {
  const top = hazardRow * rowHeight;
  const bottom = top + rowHeight;
  fillRect(brush, "#d0ae59", 0, top, 1024, rowHeight);
  for (const x of stepsBelow(-128, 1100, 128)) {
    fillPolygon(brush, "#26393c", [
      [x, top],
      [x + 64, top],
      [x + 192, bottom],
      [x + 128, bottom],
    ]);
  }
}

function paintWindowBand(brush: Brush): void {
  fillRect(brush, "#142b34", 0, windowBandRow * rowHeight, 1024, rowHeight);
  for (const x of stepsBelow(36, 1024, 96)) {
    frameRect(brush, "#83a9a7", 3, [x, 918], [58, 68]);
    fillRect(brush, x % 3 === 0 ? "#547271" : "#39575d", x + 5, 923, 48, 26);
  }
  for (const y of [900, 1018]) fillRect(brush, "#b0c4bb", 0, y, 1024, 4);
}

export function facilitySignAtlas(district: number): Material {
  const map = paintTexture(1024, 1024, (brush) => {
    for (const [row, sign] of facilitySigns[district].entries()) paintName(brush, sign, row);
    paintHazardStripes(brush);
    paintWindowBand(brush);
  });
  return new MeshStandardMaterial({ name: "district-facility-sign-atlas", map, roughness: 0.83, metalness: 0.15 });
}

export function atlasRowPlane(width: number, height: number, row: number): PlaneGeometry {
  return atlasPlane(width, height, [0.015, 0.97], [(7 - row + 0.04) / 8, 0.92 / 8]);
}
