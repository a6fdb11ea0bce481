import type { BufferGeometry } from "three";
import type { Triple } from "../../../drawing/measures";
import { strand } from "../tubes";
import { bell, gridSurface } from "./head-surface";

type EarSide = -1 | 1;

const shellGrid = { rows: 14, columns: 24 } as const;

/** Towards the back of the head and upwards from the ear's middle. */
const helixLine = [
  [-0.011, 0.03],
  [0.008, 0.029],
  [0.017, 0.016],
  [0.017, -0.002],
  [0.01, -0.022],
  [0.002, -0.031],
  [-0.007, -0.025],
] as const;

/** The mirror image in x, still facing outwards. */
function mirrorGeometry(geometry: BufferGeometry): BufferGeometry {
  geometry.scale(-1, 1, 1);
  const { index } = geometry;
  if (!index) throw new Error("Only an indexed geometry can be mirrored");
  for (let corner = 0; corner < index.count; corner += 3) {
    const second = index.getX(corner + 1);
    index.setX(corner + 1, index.getX(corner + 2));
    index.setX(corner + 2, second);
  }
  return geometry;
}

function earShell(foot: number, halfHeight: number): BufferGeometry {
  const { rows, columns } = shellGrid;
  return gridSurface(rows, columns, (row, column) => {
    const polar = Math.PI * (1 - row / rows);
    const round = (2 * Math.PI * column) / columns;
    const [height, reach] = [Math.cos(polar), Math.sin(polar)];
    const bowl = bell(height, -0.05, 0.48) * Math.max(0, Math.sin(round));
    return [
      foot + reach * (0.01 + 0.004 * height) - 0.0035 * bowl,
      0.159 + halfHeight * height,
      -0.008 + Math.cos(round) * reach * (0.016 + 0.002 * height),
      column / columns,
      1 - row / rows,
    ];
  });
}

/** The shell, its rim and the ridge inside. */
export function buildEarGeometry(side: EarSide, slim: boolean): BufferGeometry[] {
  const foot = slim ? 0.125 : 0.127;
  const rim = helixLine.map(([back, up]): Triple => [foot + 0.01 + 0.08 * up, 0.159 + up, back - 0.006]);
  const ridge: Triple[] = [
    [foot + 0.009, 0.18, 0.003],
    [foot + 0.011, 0.169, -0.002],
    [foot + 0.008, 0.155, 0.002],
    [foot + 0.005, 0.148, 0.004],
  ];
  const pieces = [earShell(foot, slim ? 0.031 : 0.034), strand(rim, 0.0023, 20, 5), strand(ridge, 0.0018, 10, 5)];
  return side === 1 ? pieces : pieces.map(mirrorGeometry);
}
