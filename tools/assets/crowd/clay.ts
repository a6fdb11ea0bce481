// What a sculptor works with: lumps, hollows, stains and hard pieces, set in the modelled body's own metres.
import type { BufferGeometry } from "three";
import { mergeVertices } from "three/addons/utils/BufferGeometryUtils.js";
import { drum, ellipsoid, type Lump, type Paint, roundedBlock, taperedCapsule } from "./field";
import { type BoneName, boneNames, type Joints, type Side, sides, type Triple } from "./skeleton";

/**
 * The names lumps can hang on. The three that `Joint` adds serve only as places to measure from.
 */
type Bone = "pelvis" | "belly" | "chest" | "neck" | "head" | "arm" | "fore" | "hand" | "thigh" | "calf" | "foot";
type Joint = Bone | "fingers" | "ball" | "toes";

/** Colour on the skin that fades out towards the edge of an egg-shaped spot. */
export interface Stain {
  at: Triple;
  radii: Triple;
  paint: Paint;
  strength: number;
  /** Through torn cloth. */
  bare?: number;
}

/** A closed piece of its own: an eye, a tooth, a horn. */
export interface HardPiece {
  /**
   * `paints` and `positions` hold three numbers for each vertex, in the same order, and
   * `triangles` counts in vertices.
   */
  bone: BoneName;
  paints: Float32Array;
  positions: Float32Array;
  triangles: Uint32Array;
}

/** Where the mesh keeps more of its vertices: `gain` times as careful within the radius. */
export interface Care {
  at: Triple;
  radius: number;
  gain: number;
}

/**
 * Whatever is given here replaces the clay's current setting for one lump only.
 */
interface Finish {
  blend?: number;
  paint?: Paint;
  bare?: number;
}

/** Places are written for the +x side, and `both` repeats them for the other. */
export class Clay {
  readonly lumps: Lump[] = [];
  readonly stains: Stain[] = [];
  readonly pieces: HardPiece[] = [];
  readonly cares: Care[] = [];
  /**
   * These three are the current settings, copied into a lump as it is added. Changing them later
   * leaves earlier lumps alone.
   */
  paint: Paint = [1, 1, 1];
  bare = 1;
  blend = 0.03; // m
  /**
   * While undefined, work counts as the +x side with the L joints.
   */
  private side: Side | undefined;
  private setting = { from: [0, 0, 0] as Triple, to: [0, 0, 0] as Triple, size: 1 };

  constructor(readonly joints: Joints) {}

  /**
   * Runs `build` twice, so it should do nothing that must happen once. The side is cleared
   * afterwards and not put back, so a call inside another `both` or `only` would leave the rest of
   * the outer one without its side.
   */
  both(build: (side: Side) => void): void {
    for (const side of sides) {
      this.side = side;
      build(side);
    }
    this.side = undefined;
  }

  only(side: Side, build: () => void): void {
    this.side = side;
    build();
    this.side = undefined;
  }

  /** Builds what is written around `from` at another place and in another size. */
  moved(from: Triple, to: Triple, size: number, build: () => void): void {
    const before = this.setting;
    // An inner `moved` replaces the outer setting and does not add to it; the outer one returns
    // afterwards. Blends are not scaled by `size`.
    this.setting = { from, to, size };
    build();
    this.setting = before;
  }

  /** A joint's place, moved. */
  at(joint: Joint, [x, y, z]: Triple = [0, 0, 0]): Triple {
    const place = this.joints[this.named(joint)];
    // The answer is in +x terms on either side, because `placed` mirrors it later. A right arm at
    // x -0.37 moved by 0.025 gives 0.395 here and ends at -0.395, so a positive x offset means
    // outwards on both. `moved` is not applied yet either.
    return [place.x * this.outwards + x, place.y + y, place.z + z];
  }

  /** A place on the way from one joint to the next, moved. */
  along(from: Joint, to: Joint, share: number, [x, y, z]: Triple = [0, 0, 0]): Triple {
    const [a, b] = [this.at(from), this.at(to)];
    // `share` is not held between 0 and 1. Values outside carry on along the line beyond the
    // joints.
    return [a[0] + (b[0] - a[0]) * share + x, a[1] + (b[1] - a[1]) * share + y, a[2] + (b[2] - a[2]) * share + z];
  }

  limb(
    bone: Bone,
    from: Triple,
    to: Triple,
    start: number,
    end: number,
    flat?: number,
    across?: Triple,
    finish?: Finish,
  ): void {
    const { size } = this.setting;
    // A direction and not a place, so it is mirrored but neither moved nor scaled.
    const direction = across && this.mirrored(across);
    const shape = taperedCapsule(this.placed(from), this.placed(to), start * size, end * size, flat, direction);
    this.add(bone, shape, finish);
  }

  ball(bone: Bone, at: Triple, radii: Triple, turn?: Triple, finish?: Finish): void {
    this.add(bone, ellipsoid(this.placed(at), this.sized(radii), this.mirroredTurn(turn)), finish);
  }

  block(bone: Bone, at: Triple, half: Triple, round: number, turn?: Triple, finish?: Finish): void {
    this.add(
      bone,
      roundedBlock(this.placed(at), this.sized(half), round * this.setting.size, this.mirroredTurn(turn)),
      finish,
    );
  }

  drum(bone: Bone, at: Triple, half: Triple, round: number, finish?: Finish): void {
    this.add(bone, drum(this.placed(at), this.sized(half), round * this.setting.size), finish);
  }

  hollow(bone: Bone, at: Triple, radii: Triple, blend = 0.012, turn?: Triple): void {
    const distance = ellipsoid(this.placed(at), this.sized(radii), this.mirroredTurn(turn));
    // `isHollow` comes after the spread because `lump` sets it to false.
    this.lumps.push({ ...this.lump(bone, distance, { blend }), isHollow: true });
  }

  groove(bone: Bone, from: Triple, to: Triple, start: number, end: number, blend = 0.012): void {
    const distance = taperedCapsule(
      this.placed(from),
      this.placed(to),
      start * this.setting.size,
      end * this.setting.size,
    );
    this.lumps.push({ ...this.lump(bone, distance, { blend }), isHollow: true });
  }

  stain(at: Triple, radii: Triple, paint: Paint, strength = 1, bare?: number): void {
    this.stains.push({ at: this.placed(at), radii: this.sized(radii), paint, strength, bare });
  }

  care(at: Triple, radius: number, gain: number): void {
    this.cares.push({ at: this.placed(at), radius: radius * this.setting.size, gain });
  }

  /** The shape is given in place, and so are the points that a paint may depend on. */
  piece(bone: Bone, shape: BufferGeometry, paint: Paint | ((x: number, y: number, z: number) => Paint)): void {
    const bare = shape.clone();
    // Vertices along a seam share a place but differ in normal or uv, and welding compares every
    // attribute. Left in, these would keep the seam open.
    for (const name of ["normal", "uv"]) bare.deleteAttribute(name);
    const welded = mergeVertices(bare, 1e-5);
    const positions = Float32Array.from(welded.attributes.position.array);
    const corners = [...(welded.index?.array ?? [])];
    const triangles: number[] = [];
    for (let corner = 0; corner < corners.length; corner += 3) {
      const [a, b, c] = corners.slice(corner, corner + 3);
      // Welding can bring two corners of a thin triangle together, which leaves it without area.
      if (a === b || b === c || a === c) continue;
      // Mirroring turns a triangle inside out, so on the R side two corners are swapped to keep it
      // facing outwards.
      triangles.push(a, ...(this.outwards > 0 ? [b, c] : [c, b]));
    }
    const paints = new Float32Array(positions.length);
    for (let vertex = 0; vertex < positions.length; vertex += 3) {
      const place = positions.subarray(vertex, vertex + 3);
      // Must come before the next line. `place` is a view into `positions`, so the paint would
      // otherwise see the mirrored and moved point, and bands such as those of the cycler's eye
      // would shift.
      paints.set(typeof paint === "function" ? paint(place[0], place[1], place[2]) : paint, vertex);
      positions.set(this.placed([positions[vertex], positions[vertex + 1], positions[vertex + 2]]), vertex);
    }
    this.pieces.push({ bone: this.named(bone) as BoneName, paints, positions, triangles: Uint32Array.from(triangles) });
  }

  private get outwards(): 1 | -1 {
    return this.side === "R" ? -1 : 1;
  }

  private named(joint: Joint): keyof Joints {
    // With side R, "arm" becomes "armR". "head" has no sided joint and stays "head".
    const name = `${joint}${this.side ?? "L"}`;
    return (name in this.joints ? name : joint) as keyof Joints;
  }

  private mirrored([x, y, z]: Triple): Triple {
    return [x * this.outwards, y, z];
  }

  private placed(place: Triple): Triple {
    const { from, to, size } = this.setting;
    const [x, y, z] = this.mirrored(place);
    // Mirrors first and moves second, so `from` and `to` are true body places. With `to` at x
    // -0.03 and size 1.02, points at 0.1 land at 0.072 and -0.132: both sides shift the same way.
    return [to[0] + (x - from[0]) * size, to[1] + (y - from[1]) * size, to[2] + (z - from[2]) * size];
  }

  private sized([x, y, z]: Triple): Triple {
    const { size } = this.setting;
    return [x * size, y * size, z * size];
  }

  private mirroredTurn([x, y, z]: Triple = [0, 0, 0]): Triple {
    // A reflection in x keeps the turn round x and reverses those round y and z.
    return [x, y * this.outwards, z * this.outwards];
  }

  private add(bone: Bone, distance: Lump["distance"], finish?: Finish): void {
    this.lumps.push(this.lump(bone, distance, finish));
  }

  private lump(bone: Bone, distance: Lump["distance"], finish: Finish = {}): Lump {
    const { paint, bare, blend } = this;
    const name = this.named(bone) as BoneName;
    if (!boneNames.includes(name)) throw new Error(`${name} is no bone`);
    // `finish` comes last so that it wins over the current settings. A key present but undefined
    // would win too, so leave out what is not meant.
    return { bone: name, distance, isHollow: false, paint, bare, blend, ...finish };
  }
}
