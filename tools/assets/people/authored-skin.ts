// The skin of the heads in the two men's model files: the game's own head surface, finer, with a jaw over a neck, and with
// lids and lips that part. Lengths are metres from the base of the neck.
import { type BufferGeometry, Float32BufferAttribute, Vector3 } from "three";
import { clampNumber } from "../../../src/core/geometry";
import { sides, upTo } from "../../../src/drawing/measures";
import { mergeIndexed } from "../../../src/drawing/shapes/merging";
import { buildEarGeometry } from "../../../src/models/people/heads/ear";
import { expressionNames } from "../../../src/models/people/heads/face-life";
import { bell, gridSurface, piecewise } from "../../../src/models/people/heads/head-surface";
import {
  eyePlace,
  headHeight,
  headPoint,
  headRing,
  mouthHeight,
  type PersonIdentity,
} from "../../../src/models/people/heads/sculpted-head";
import { ellipsoid } from "../../../src/models/people/tubes";
import { mix, ramp } from "../textures/fields";
import { eyeShape, faceLooks, finerDepth, lids, lipEdges } from "./face-features";

/** How a face is held: each from 0 to 1. Left is the man's own arm-l, at -x. */
export interface Expression {
  blinkLeft: number;
  blinkRight: number;
  jaw: number;
  brow: number;
}

export const atRest: Expression = { blinkLeft: 0, blinkRight: 0, jaw: 0, brow: 0 };
const expressions: Readonly<Record<(typeof expressionNames)[number], Expression>> = {
  "blink-left": { ...atRest, blinkLeft: 1 },
  "blink-right": { ...atRest, blinkRight: 1 },
  "jaw-open": { ...atRest, jaw: 1 },
  "brow-focus": { ...atRest, brow: 1 },
};
const finestOffset = 1 / 16384; // m; coarser steps compress better

const neck = { bottom: -0.05, width: 0.068, depth: 0.05, back: 0.025 } as const;
const skull = { middle: 0.235, back: 0.01, radii: [0.13, 0.144, 0.108] } as const;
/** Where the jaw ends above the neck, by the degrees from the front. */
const jawLine = [
  [0, 0.01],
  [30, 0.014],
  [50, 0.026],
  [70, 0.052],
  [88, 0.098],
  [110, 0.108],
  [180, 0.1],
] as const;
const profiles = {
  rovan: { nose: 0.011, chin: 0.004, jaw: 0 },
  warden: { nose: 0.006, chin: 0.008, jaw: 0.004 },
} as const;

export const degreesFromFront = (angle: number): number => (Math.abs(angle) * 180) / Math.PI;

/** Evenly spaced stations on each stretch, without the last one's end. */
export function stations(...stretches: readonly [from: number, to: number, step: number][]): number[] {
  return stretches.flatMap(([from, to, step]) => {
    const count = Math.round((to - from) / step);
    return upTo(count).map((index) => from + ((to - from) * index) / count);
  });
}

/** Angles all the way round, from those of one half. */
export function bothWays(halfTurn: readonly number[]): number[] {
  const angles = [...halfTurn, Math.PI];
  return [
    ...angles
      .slice(1)
      .reverse()
      .map((angle) => -angle),
    ...angles,
  ];
}

const slit = 0.0002; // between the rows on either side of a shut eye or mouth

/** Rows are closest around the mouth and the eyes. */
function rowHeights(coarseness: number): number[] {
  const rows = (from: number, to: number, step: number) => stations([from, to, step * coarseness]);
  return [
    ...[...rows(neck.bottom, 0.06, 0.01), ...rows(0.06, 0.085, 0.0035), ...rows(0.085, mouthHeight - slit, 0.0022)],
    ...[mouthHeight - slit, mouthHeight],
    ...[...rows(mouthHeight + slit, 0.115, 0.0022), ...rows(0.115, 0.155, 0.0033), ...rows(0.155, 0.18, 0.005)],
    ...rows(0.18, eyePlace.height - slit, 0.0017),
    ...[eyePlace.height - slit, eyePlace.height],
    ...[...rows(eyePlace.height + slit, 0.211, 0.0017), ...rows(0.211, 0.235, 0.004), ...rows(0.235, 0.36, 0.0125)],
    ...[0.367, headHeight],
  ];
}

/** 0 on the head and 1 on the neck, which the jaw overhangs. */
export function neckShare(angle: number, y: number): number {
  const jaw = piecewise(jawLine, degreesFromFront(angle));
  return ramp(jaw + 0.006, jaw - 0.034, y);
}

/** Takes the corners off the head above the temples. */
function roundSkull(point: Vector3): void {
  const [x, y] = [point.x / skull.radii[0], (point.y - skull.middle) / skull.radii[1]];
  const beyond = Math.hypot(x, y, (point.z + skull.back) / skull.radii[2]);
  const share = beyond > 1 ? ramp(0.235, 0.29, point.y) * ramp(0.055, 0.095, Math.abs(point.x)) : 0;
  point.x *= mix(1, 1 / beyond, share);
  point.z = mix(point.z, (point.z + skull.back) / beyond - skull.back, share);
}

/** Skin over the skull, lips shut and eyes without an opening. */
function skinPoint(identity: PersonIdentity, angle: number, y: number): Vector3 {
  const look = faceLooks[identity];
  const { nose, chin } = profiles[identity];
  const { x, z } = headPoint(identity, headRing(identity, Math.max(0, y)), angle);
  const front = Math.max(0, Math.cos(angle)) ** 3;
  const shorterNose = nose * bell(x, 0, 0.019) * bell(y, 0.15, 0.02);
  const chinTip = chin * bell(x, 0, 0.034) * bell(y, 0.034, 0.02);
  const point = new Vector3(x, y, z + front * (finerDepth(x, y, look) - shorterNose + chinTip));
  roundSkull(point);
  const intoNeck = neckShare(angle, y);
  point.x = mix(point.x, Math.sin(angle) * neck.width, intoNeck);
  point.z = mix(point.z, Math.cos(angle) * neck.depth - neck.back, intoNeck);
  return point;
}

export function skinNormal(identity: PersonIdentity, angle: number, y: number): Vector3 {
  const [turn, rise] = [0.012, 0.0011];
  const low = clampNumber(y - rise, neck.bottom, headHeight - 0.0025);
  const across = skinPoint(identity, angle + turn, low + rise).sub(skinPoint(identity, angle - turn, low + rise));
  return across.cross(skinPoint(identity, angle, low + 2 * rise).sub(skinPoint(identity, angle, low))).normalize();
}

/** The front of an eyeball, which follows the face's own bend. */
export function eyeDepth(identity: PersonIdentity, x: number, y: number): number {
  const { halfWidth, frontDepth } = headRing(identity, eyePlace.height);
  const [dx, dy] = [(Math.abs(x) - eyePlace.aside) / 0.018, (y - eyePlace.height) / 0.012];
  return frontDepth * Math.sqrt(Math.max(0, 1 - (x / halfWidth) ** 2)) - 0.0045 + 0.003 * (1 - dx * dx - dy * dy);
}

/** Where the lids' edges lie at a place along the eye, above its middle. */
export function lidEdges(x: number, { blinkLeft, blinkRight }: Expression): { upper: number; lower: number } {
  const along = (Math.abs(x) - eyePlace.aside) / eyeShape.halfWidth;
  if (Math.abs(along) >= 1) return { upper: 0, lower: 0 };
  const { upper, lower } = lids(along);
  const meeting = 0.7 * lower;
  const shut = x < 0 ? blinkLeft : blinkRight;
  return { upper: mix(upper, meeting, shut), lower: mix(lower, meeting, shut) };
}

/** Opens the slits of the eyes, and the skin around them follows less and less. */
function openEyes(identity: PersonIdentity, point: Vector3, expression: Expression): void {
  const level = point.y - eyePlace.height;
  if (Math.abs(level) > 0.016) return;
  const { upper, lower } = lidEdges(point.x, expression);
  const along = Math.abs(Math.abs(point.x) - eyePlace.aside) / eyeShape.halfWidth;
  const isBehindEye = Math.abs(level) < slit / 2;
  if (isBehindEye) point.y += (upper + lower) / 2;
  else point.y += level > 0 ? upper * ramp(0.0155, 0, level) : lower * ramp(-0.0145, 0, level);
  const ball = eyeDepth(identity, point.x, point.y);
  const onLid = ramp(1.3, 0.95, along) * ramp(0.011, 0.002, Math.abs(level));
  if (isBehindEye && along < 1) point.z = ball - 0.004 * ramp(1, 0.8, along);
  else point.z += onLid * Math.max(0, ball + 0.0013 - point.z);
}

/** How far the jaw carries a point: all of the lower lip and none of the upper, but the cheeks only in part. */
function jawShare(x: number, y: number, z: number): number {
  const open = clampNumber(1 - (x / 0.035) ** 2, 0, 1) * ramp(0.02, 0.06, z);
  const fromMouth = y - mouthHeight;
  const lip = Math.abs(fromMouth) < slit / 2 ? 0.5 : Number(fromMouth < 0);
  return mix(ramp(0.135, 0.07, y), lip, open) * ramp(-0.03, 0.07, z) * ramp(-0.03, 0.01, y);
}

/** A point of the face in an expression, by where it lies while all is shut. */
export function facePoint(identity: PersonIdentity, angle: number, y: number, expression: Expression): Vector3 {
  const point = skinPoint(identity, angle, y);
  if (Math.cos(angle) <= 0) return point;
  const aside = Math.abs(point.x);
  const jaw = expression.jaw * jawShare(point.x, y, point.z);
  const fromMouth = Math.abs(y - mouthHeight);
  point.y += (lipEdges(aside, faceLooks[identity]).line - mouthHeight) * ramp(0.012, 0, fromMouth);
  if (fromMouth < slit / 2) point.z -= 0.011 * ramp(0.035, 0.02, aside);
  openEyes(identity, point, expression);
  const brow = expression.brow * bell(y, 0.217, 0.012) * bell(aside, 0.025, 0.03);
  point.x *= 1 - 0.05 * brow;
  point.y -= 0.0125 * jaw + 0.0035 * brow;
  point.z -= 0.0035 * jaw;
  return point;
}

/** Adds the four morph targets to a surface whose points can be asked for in any expression. */
export function addExpressions(
  geometry: BufferGeometry,
  pointIn: (vertex: number, expression: Expression) => Vector3,
): BufferGeometry {
  const vertices = upTo(geometry.attributes.position.count);
  geometry.morphTargetsRelative = true;
  geometry.morphAttributes.position = expressionNames.map((name) => {
    const offsets = vertices.flatMap((vertex) => {
      const moved = pointIn(vertex, expressions[name]).sub(pointIn(vertex, atRest));
      return moved.toArray().map((offset) => Math.round(offset / finestOffset) * finestOffset);
    });
    return new Float32BufferAttribute(offsets, 3);
  });
  return geometry;
}

/** Joins surfaces that all have the four expressions. */
export function mergeExpressive(pieces: BufferGeometry[]): BufferGeometry {
  const whole = mergeIndexed(pieces);
  if (!whole) throw new Error("The head's pieces do not merge");
  whole.morphTargetsRelative = true;
  return whole;
}

/** An ear that sits on the head in front and stands off behind. */
function earPieces(identity: PersonIdentity, side: -1 | 1): BufferGeometry[] {
  const slim = identity === "warden";
  const pieces = [
    ...buildEarGeometry(side, slim),
    ellipsoid([0.007, 0.009, 0.008], 12, 8).translate(0.132 * side, 0.135, -0.002),
  ];
  const root = [0.127 * side, 0, 0.008] as const;
  const inward = (slim ? -0.009 : -0.005) * side;
  for (const piece of pieces) {
    piece.translate(-root[0], 0, -root[2]).rotateY(0.42 * side);
    piece.translate(root[0] + inward, 0, root[2]);
    addExpressions(piece, () => new Vector3());
  }
  return pieces;
}

export function authoredFace(identity: PersonIdentity, coarseness: number): BufferGeometry {
  const rows = rowHeights(coarseness);
  const angles = bothWays(stations([0, 0.62, 0.028 * coarseness], [0.62, 1.3, 0.07 * coarseness], [1.3, Math.PI, 0.2]));
  const places = rows.flatMap((y) => angles.map((angle) => ({ angle, y })));
  const geometry = gridSurface(rows.length - 1, angles.length - 1, (row, column) => {
    const [y, angle] = [rows[row], angles[column]];
    const point = facePoint(identity, angle, y, atRest);
    const ring = headRing(identity, clampNumber(point.y, 0, headHeight));
    return [point.x, point.y, point.z, headPoint(identity, ring, angle).u, 1 - ring.pictureRow];
  });
  // Taken from the shut face: the folds behind lids and lips would crease it.
  const normals = places.flatMap(({ angle, y }) => skinNormal(identity, angle, y).toArray());
  geometry.setAttribute("normal", new Float32BufferAttribute(normals, 3));
  addExpressions(geometry, (vertex, expression) => {
    const { angle, y } = places[vertex];
    return facePoint(identity, angle, y, expression);
  });
  return mergeExpressive([geometry, ...sides.flatMap((side) => earPieces(identity, side))]);
}
