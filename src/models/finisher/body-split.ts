// The pieces into which each style of weapon cuts a standing body.
import { type Box3, BufferAttribute, type BufferGeometry, DynamicDrawUsage, Plane, Vector3 } from "three";
import type { FinisherStyle } from "../../combat/hero/finishers";
import { plainCopy, weldVertices } from "../../drawing/shapes/merging";
import { dropFarTriangles } from "../crowd/far-triangles";
import { absoluteMorphs, refreshBounds } from "../crowd/frames";
import { axes } from "../crowd/placing";
import { standFrame } from "../crowd/pose";
import { fillAttribute } from "../people/rig-merging";
import { disposePiece, emptyWound, hasVertices, mergePieces, type Piece, splitPiece } from "./slicer";

/** One piece of a cut body. Its geometries lie around its own centre. */
export interface TemplatePart extends Piece {
  role: "upper" | "lower" | "arm" | "head" | "body";
  center: Vector3; // on the whole body
  floor: number; // m, the centre's height when the piece lies on the ground
}

type RolePiece = readonly [role: TemplatePart["role"], piece: Piece];

/** Shares of the body's height, and of how far it reaches to +x. */
const cutPlaces = { waist: 0.54, neck: 0.81, face: 0.88, arm: 0.57, head: 0.31 } as const;
const headConfig = { widest: 0.28, faceWidth: 0.08, margin: 0.06, blindMargin: 0.01, secondNeck: 0.12 } as const; // m, the last a share
const floorConfig = { share: 0.18, least: 0.045 } as const; // of the piece's height; m
/** Where a standing body's belly and chest are: beside its middle line, and above its hips. */
const bellyConfig = { halfWidth: 0.12, from: 0.95 } as const; // m
const middleVariant = 0.5;
const weldTolerance = 1e-6; // joins only what the cuts have parted

/** Uses the piece up. */
function cut(piece: Piece, axis: keyof typeof axes, at: number): [beyond: Piece, before: Piece] {
  return splitPiece(piece, new Plane(axes[axis], -at));
}

function boundsOf(geometry: BufferGeometry) {
  const { boundingBox } = refreshBounds(geometry);
  if (!boundingBox) throw new Error("A piece of a body has no bounds");
  return boundingBox;
}

/** A crowd's body at rest on its feet, without its frames. */
export function standingBody(source: BufferGeometry): BufferGeometry {
  const body = absoluteMorphs(source);
  dropFarTriangles(body);
  for (const name of ["position", "normal"] as const) {
    const stand = body.morphAttributes[name]?.[standFrame];
    if (stand) body.setAttribute(name, stand);
  }
  body.morphAttributes = {};
  fillAttribute(body, "crowdVariant", [middleVariant]);
  return refreshBounds(body);
}

/** A head that was cut above its neck has no wound: it is cut once more, a little higher. */
function finishHead(head: Piece, body: Piece): [head: Piece, body: Piece] {
  if (hasVertices(head.wound) || !hasVertices(head.surface)) return [head, body];
  const { min, max } = boundsOf(head.surface);
  const copy = { surface: plainCopy(head.surface), wound: plainCopy(head.wound) };
  const [top, slice] = cut(copy, "y", min.y + headConfig.secondNeck * (max.y - min.y));
  if (hasVertices(top.wound)) {
    disposePiece(head);
    return [top, mergePieces([body, slice])];
  }
  disposePiece(top);
  disposePiece(slice);
  return [head, body];
}

/** How far the face reaches to the front and to the back. */
function headDepth(skin: BufferGeometry, neck: number, face: number): [back: number, front: number] {
  const { position } = skin.attributes;
  let [back, front] = [Infinity, -Infinity];
  for (let vertex = 0; vertex < position.count; vertex++) {
    const height = position.getY(vertex);
    if (height <= Math.max(neck, face) || Math.abs(position.getX(vertex)) >= headConfig.faceWidth) continue;
    back = Math.min(back, position.getZ(vertex));
    front = Math.max(front, position.getZ(vertex));
  }
  if (front >= back) return [back - headConfig.margin, front + headConfig.margin];
  const { min, max } = boundsOf(skin);
  return [min.z - headConfig.blindMargin, max.z + headConfig.blindMargin];
}

/** Takes the head out from between the shoulders, hump and collar. */
function behead(whole: Piece): [head: Piece, body: Piece] {
  const { min, max } = boundsOf(whole.surface);
  const height = max.y - min.y;
  const neck = min.y + cutPlaces.neck * height;
  const halfWidth = Math.min(headConfig.widest, cutPlaces.head * max.x);
  const [back, front] = headDepth(whole.surface, neck, min.y + cutPlaces.face * height);
  const [above, below] = cut(whole, "y", neck);
  const [ahead, upToFront] = cut(above, "z", front);
  const [column, behind] = cut(upToFront, "z", back);
  const [right, upToRight] = cut(column, "x", halfWidth);
  const [head, left] = cut(upToRight, "x", -halfWidth);
  return finishHead(head, mergePieces([below, right, left, ahead, behind]));
}

function sawApart(whole: Piece): RolePiece[] {
  const { min, max } = boundsOf(whole.surface);
  const heightAt = (share: number) => min.y + share * (max.y - min.y);
  const [above, lower] = cut(whole, "y", heightAt(cutPlaces.waist));
  const [arm, trunk] = cut(above, "x", cutPlaces.arm * max.x);
  const [top, chest] = cut(trunk, "y", heightAt(cutPlaces.neck));
  const [head, upper] = finishHead(top, chest);
  return [
    ["upper", upper],
    ["lower", lower],
    ["arm", arm],
    ["head", head],
  ];
}

const styles: Readonly<Record<FinisherStyle, (whole: Piece) => RolePiece[]>> = {
  chainsaw: sawApart,
  sword: (whole) => {
    const reach = boundsOf(whole.surface).max.x;
    const [head, trunk] = behead(whole);
    const [arm, body] = cut(trunk, "x", cutPlaces.arm * reach);
    return [
      ["body", body],
      ["head", head],
      ["arm", arm],
    ];
  },
  mace: (whole) => {
    const [head, body] = behead(whole);
    const { min, max } = boundsOf(head.surface);
    const quarters = cut(head, "x", 0).flatMap((half) => cut(half, "z", (min.z + max.z) / 2));
    return [["body", body], ...quarters.map((quarter): RolePiece => ["head", quarter])];
  },
};

/** The height of a piece's centre at rest. A trunk falls on its belly, however far its arms reach out. */
function restingHeight(role: TemplatePart["role"], skin: BufferGeometry, { min, max }: Box3, center: Vector3): number {
  const usual = floorConfig.share * (max.y - min.y) + floorConfig.least;
  if (role === "arm" || role === "head") return usual;
  const { position } = skin.attributes;
  let belly = -Infinity;
  for (let vertex = 0; vertex < position.count; vertex++) {
    const isBelly = Math.abs(position.getX(vertex)) < bellyConfig.halfWidth && position.getY(vertex) > bellyConfig.from;
    if (isBelly) belly = Math.max(belly, position.getZ(vertex) - center.z);
  }
  return Math.min(usual, Number.isFinite(belly) ? belly : usual);
}

/** Moves a piece to its own centre; its skin remembers where it was. */
function templatePart([role, { surface: cutSkin, wound }]: RolePiece): TemplatePart {
  const surface = weldVertices(cutSkin, weldTolerance);
  cutSkin.dispose();
  const bounds = boundsOf(surface).clone();
  const center = bounds.getCenter(new Vector3());
  const floor = restingHeight(role, surface, bounds, center);
  const variants = new Float32Array(surface.getAttribute("position").count).fill(middleVariant);
  surface.setAttribute("finisherPosition", surface.getAttribute("position").clone());
  surface.setAttribute("crowdVariant", new BufferAttribute(variants, 1).setUsage(DynamicDrawUsage));
  for (const geometry of [surface, wound]) {
    geometry.translate(-center.x, -center.y, -center.z);
    refreshBounds(geometry);
  }
  return { surface, wound, role, center, floor };
}

export function splitBody(source: BufferGeometry, style: FinisherStyle): TemplatePart[] {
  const pieces = styles[style]({ surface: standingBody(source), wound: emptyWound() });
  for (const [, piece] of pieces) if (!hasVertices(piece.surface)) disposePiece(piece);
  return pieces.filter(([, { surface }]) => hasVertices(surface)).map(templatePart);
}
