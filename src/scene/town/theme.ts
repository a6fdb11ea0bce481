import { rowAt } from "../../core/tables";

export interface DistrictTheme {
  sky: number;
  sun: number;
  ground: string; // the roads, as a canvas colour
  paving: string;
  walls: readonly [number, number, number];
  accent: number;
}

// biome-ignore format: one district a line
const districtThemes: readonly DistrictTheme[] = [
  { sky: 0xa9b8bd, sun: 0xffedda, ground: "#3e4849", paving: "#858a85", walls: [0x9c8e85, 0x94988d, 0xb4b0a0], accent: 0x496958 },
  { sky: 0xaebdc3, sun: 0xffd0a3, ground: "#343b40", paving: "#858d90", walls: [0x90675f, 0x687c84, 0xaaa596], accent: 0xdfac52 },
  { sky: 0xaabdc9, sun: 0xe7f4ff, ground: "#303c48", paving: "#899da6", walls: [0xa8b5b8, 0x628c91, 0x818c9c], accent: 0x67c6d3 },
  { sky: 0xabc6c8, sun: 0xffdfaa, ground: "#4a5655", paving: "#87958e", walls: [0x9ba7a0, 0xb7b3a0, 0x758d8e], accent: 0x76c6c4 },
  { sky: 0xb4c9bf, sun: 0xffe1a9, ground: "#49564d", paving: "#8c9785", walls: [0x9d9d85, 0x789285, 0xb1ab93], accent: 0xe2c577 },
];

export function districtTheme(district: number): DistrictTheme {
  return rowAt(districtThemes, district);
}
