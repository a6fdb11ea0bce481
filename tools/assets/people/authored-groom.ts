// The hair and the beard of the two men's model files, as a thick surface over the skin. Lengths are metres.
import { type BufferGeometry, Float32BufferAttribute, Vector3 } from "three";
import { clampNumber } from "../../../src/core/geometry";
import { upTo } from "../../../src/drawing/measures";
import { bell, gridSurface, piecewise } from "../../../src/models/people/heads/head-surface";
import { headHeight, headPoint, headRing, type PersonIdentity } from "../../../src/models/people/heads/sculpted-head";
import { mix, ramp } from "../textures/fields";
import {
  addExpressions,
  atRest,
  bothWays,
  degreesFromFront,
  type Expression,
  facePoint,
  mergeExpressive,
  neckShare,
  skinNormal,
  stations,
} from "./authored-skin";
import { beardCover, faceLooks } from "./face-features";

/** `aside` is the distance from the middle of the picture, and `degrees` from the front. */
interface HairPlace {
  angle: number;
  degrees: number;
  aside: number;
  y: number;
}

interface GroomPatch {
  cover: (place: HairPlace) => number;
  thickness: (place: HairPlace) => number;
  /** Half-axes of a ball that the hair fills where the skull is flatter. */
  crown?: readonly [x: number, y: number, z: number];
}

const pictureWidth = 0.46;
const crownMiddle = new Vector3(0, 0.235, -0.01);

/** Where the hair ends beside and behind the ears, by the degrees from the front. */
const sideHair: Readonly<Record<PersonIdentity, readonly (readonly [number, number])[]>> = {
  rovan: [
    [62, 0.215],
    [70, 0.172],
    [80, 0.165],
    [86, 0.197],
    [101, 0.198],
    [110, 0.135],
    [125, 0.12],
    [180, 0.113],
  ],
  warden: [
    [62, 0.225],
    [70, 0.202],
    [80, 0.192],
    [86, 0.202],
    [101, 0.202],
    [112, 0.155],
    [125, 0.135],
    [180, 0.128],
  ],
};

function scalp(identity: PersonIdentity, { degrees, aside, y }: HairPlace): number {
  const front = faceLooks[identity].hairline(aside);
  const line = mix(front, piecewise(sideHair[identity], degrees), ramp(50, 64, degrees));
  // It begins on bare skin, below the painted hair, which its edge would cut.
  const lower = 0.009 + 0.005 * ramp(0.07, 0.1, aside);
  return ramp(line - 0.006 - lower, line + 0.012 - lower, y);
}

/** Locks that run back from the forehead and down behind the ears: -1 to 1. */
function lock({ angle, y }: HairPlace, count: number): number {
  return Math.sin(count * (Math.hypot(angle, 0.3) + 3 * y) + 1.7 * Math.sin(21 * y + 2 * angle)) * ramp(0.372, 0.33, y);
}

const grooms: Readonly<Record<PersonIdentity, readonly GroomPatch[]>> = {
  rovan: [
    {
      cover: (place) => scalp("rovan", place),
      thickness: (place) => {
        const top = ramp(0.255, 0.325, place.y);
        return (
          0.0055 +
          0.009 * top * bell(place.angle, 0.2, 0.9) * ramp(0.374, 0.345, place.y) +
          (0.001 + 0.0014 * top) * lock(place, 9)
        );
      },
      crown: [0.136, 0.15, 0.114],
    },
    {
      cover: ({ angle, degrees, aside, y }) => {
        const jaw = mix(beardCover(aside, y), ramp(0.172, 0.15, y), ramp(52, 66, degrees));
        return jaw * ramp(95, 80, degrees) * (1 - neckShare(angle, y));
      },
      thickness: (place) =>
        0.003 + 0.006 * ramp(0.11, 0.05, place.y) * ramp(0.1, 0.03, place.aside) + 0.0005 * lock(place, 23),
    },
  ],
  warden: [
    {
      cover: (place) => scalp("warden", place),
      thickness: (place) => 0.003 + 0.0007 * lock(place, 11),
      crown: [0.132, 0.146, 0.11],
    },
  ],
};

/** Moves a point out to the ball, if it lies within. */
function fillCrown(point: Vector3, [x, y, z]: readonly [number, number, number]): Vector3 {
  const fromMiddle = point.clone().sub(crownMiddle);
  const reach = Math.hypot(fromMiddle.x / x, fromMiddle.y / y, fromMiddle.z / z);
  const share = reach < 1 ? ramp(0.14, 0.24, point.y) : 0;
  return point.clone().lerp(fromMiddle.divideScalar(reach).add(crownMiddle), share);
}

function groomPatch(
  identity: PersonIdentity,
  { cover, thickness, crown }: GroomPatch,
  coarseness: number,
): BufferGeometry {
  const rows = [
    ...stations([-0.03, 0.2, 0.0065 * coarseness], [0.2, 0.355, 0.0075 * coarseness]),
    0.362,
    0.3685,
    0.373,
    headHeight - 0.0003,
  ];
  const angles = bothWays(stations([0, 0.9, 0.06 * coarseness], [0.9, 2.1, 0.05 * coarseness], [2.1, Math.PI, 0.11]));
  const places = rows.flatMap((y) =>
    angles.map((angle) => {
      const { u } = headPoint(identity, headRing(identity, Math.max(0, y)), angle);
      const place = { angle, degrees: degreesFromFront(angle), aside: Math.abs(u - 0.5) * pictureWidth, y };
      const blend = clampNumber(cover(place), 0, 1);
      const skin = facePoint(identity, angle, y, atRest);
      const root = skin.clone().addScaledVector(skinNormal(identity, angle, y), blend > 0 ? 0 : -0.001);
      const full = crown ? fillCrown(skin, crown) : skin.clone();
      const outwards = skinNormal(identity, angle, y).lerp(
        full.clone().sub(crownMiddle).normalize(),
        ramp(0.2, 0.3, y),
      );
      full.addScaledVector(outwards, thickness(place));
      if (y === rows[rows.length - 1]) full.setX(0).setZ(crownMiddle.z);
      return { angle, y, u, blend, offset: root.lerp(full, Math.sqrt(blend)).sub(skin) };
    }),
  );
  const pointIn = (vertex: number, expression: Expression) => {
    const { angle, y, offset } = places[vertex];
    return facePoint(identity, angle, y, expression).add(offset);
  };
  const geometry = gridSurface(rows.length - 1, angles.length - 1, (row, column) => {
    const vertex = row * angles.length + column;
    const { pictureRow } = headRing(identity, Math.max(0, rows[row]));
    return [...pointIn(vertex, atRest).toArray(), places[vertex].u, 1 - pictureRow];
  });
  const blends = places.map(({ blend }) => blend);
  // Thin hair is lit like the skin below it, or its edge would show.
  const { normal } = geometry.attributes;
  places.forEach(({ angle, y, blend }, vertex) => {
    const grown = new Vector3().fromBufferAttribute(normal, vertex);
    const lit = skinNormal(identity, angle, y)
      .lerp(grown, ramp(0.2, 0.9, blend))
      .normalize();
    normal.setXYZ(vertex, lit.x, lit.y, lit.z);
  });
  geometry.setAttribute("_groomblend", new Float32BufferAttribute(blends, 1));
  const faces = Array.from(geometry.index?.array ?? []);
  const grown = upTo(faces.length / 3).flatMap((face) => {
    const corners = faces.slice(3 * face, 3 * face + 3);
    return corners.some((corner) => blends[corner] > 0.05) ? corners : [];
  });
  return addExpressions(geometry.setIndex(grown), pointIn);
}

export function authoredGroom(identity: PersonIdentity, coarseness: number): BufferGeometry {
  return mergeExpressive(grooms[identity].map((patch) => groomPatch(identity, patch, coarseness)));
}
