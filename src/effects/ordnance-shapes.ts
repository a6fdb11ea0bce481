import { type BufferGeometry, CylinderGeometry, SphereGeometry } from "three";
import { mergeGeometries } from "three/addons/utils/BufferGeometryUtils.js";
import { quarterTurn, sides } from "../scene/town/pieces";
import { type ColoredBox, mergeBoxes, painted } from "./kit/solids";

const paint = { shell: 0x7f8c55, band: 0xf2d04b, steel: 0xc9cfc6, stick: 0xf0662e, strap: 0x353d3d } as const;

/** A banded ball with a lever, about its centre. The same shape is thrown and lies on its crate. */
export function grenadeGeometry(): BufferGeometry {
  return mergeGeometries([
    painted(new SphereGeometry(0.28, 12, 8), paint.shell),
    painted(new CylinderGeometry(0.265, 0.29, 0.1, 12, 1, true).translate(0, 0.07, 0), paint.band),
    painted(new CylinderGeometry(0.08, 0.1, 0.14, 8).translate(0, 0.31, 0), paint.steel),
    mergeBoxes([
      [paint.steel, [0.34, 0.04, 0.09], [0.14, 0.38, 0]],
      [paint.steel, [0.04, 0.3, 0.09], [0.31, 0.25, 0]],
    ]),
  ]);
}

/** Three bright sticks, strapped under a timer, about their centre: a dark charge is lost on asphalt. */
export function bombGeometry(): BufferGeometry {
  const stick = (z: number) => new CylinderGeometry(0.125, 0.125, 0.9, 10).rotateZ(quarterTurn).translate(0, 0, z);
  return mergeGeometries([
    ...[-0.22, 0, 0.22].map((z) => painted(stick(z), paint.stick)),
    mergeBoxes([
      ...sides.map((end): ColoredBox => [paint.strap, [0.07, 0.27, 0.71], [0.29 * end, 0, 0]]),
      [paint.strap, [0.24, 0.1, 0.4], [0, 0.14, 0]],
      [paint.band, [0.14, 0.02, 0.26], [0, 0.195, 0]],
    ]),
  ]);
}
